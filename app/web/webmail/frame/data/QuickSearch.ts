import { checkMatches, getStandardizedString } from '../utils/matching.ts';
import type { Filter } from './filters.ts';
import type { Model } from './Model.ts';

export interface SearchField {
  name: string;
  /** The texts of a field that holds several values. */
  getParams?(value: unknown): readonly unknown[];
}

/**
 * The quick search of a store over its loaded records: each word of the text has to occur somewhere in one of the
 * fields.
 *
 *     readonly search = new QuickSearch<Task>([{ name: 'summary' }, { name: 'description' }]);
 *     …
 *     this.search.searchText = text;
 *     this.filter(this.search.filter);
 */
export class QuickSearch<R extends Model = Model> {
  #searchText = '';
  #words: readonly string[] = [];

  /** Goes by its id into the store's filters and out of them again. */
  readonly filter: Filter<R> = {
    id: 'quicksearch',
    filterFn: (record) => containsWords(record, this.fields, this.#words),
  };

  constructor(readonly fields: readonly SearchField[]) {}

  get searchText(): string {
    return this.#searchText;
  }

  set searchText(text: string) {
    this.#searchText = text;
    this.#words = wordsOf(text);
  }
}

/**
 * Whether the record contains all words of a text. A blank text matches nothing: emptying the box resets the search.
 */
export function recordContainText(record: Model, fields: readonly SearchField[], text: string): boolean {
  return containsWords(record, fields, wordsOf(text));
}

function wordsOf(text: string): string[] {
  const standard = getStandardizedString(text);
  return standard === '' ? [] : standard.split(' ');
}

function containsWords(record: Model, fields: readonly SearchField[], words: readonly string[]): boolean {
  let missing = words;
  for (const { name, getParams } of fields) {
    const value = record.value(name);
    for (const text of getParams ? getParams(value) : [value]) {
      if (missing.length === 0) return words.length > 0;
      const standard = getStandardizedString(text);
      if (standard) missing = checkMatches(standard, missing).unmatched;
    }
  }
  return words.length > 0 && missing.length === 0;
}
