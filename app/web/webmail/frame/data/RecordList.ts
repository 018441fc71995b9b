import type { Model } from './Model.ts';
import type { Comparison } from './sorting.ts';

/**
 * Records in order, found by id, of which some may be hidden. A record that comes in is shown until the next `hide`:
 * the user has just made it. Lists that were given out never change.
 */
export class RecordList<out R extends Model> {
  #all: readonly R[] = [];
  /** Absent while nothing is hidden. */
  #shown: readonly R[] | undefined;
  /** Made at the first question; of several records with one id it holds the first. */
  #byId: Map<string, R> | undefined;

  get all(): readonly R[] {
    return this.#all;
  }

  get shown(): readonly R[] {
    return this.#shown ?? this.#all;
  }

  get isFiltered(): boolean {
    return this.#shown !== undefined;
  }

  /** Also finds hidden records. */
  getById(id: string): R | undefined {
    if (!this.#byId) {
      this.#byId = new Map();
      for (const record of this.#all) if (!this.#byId.has(record.id)) this.#byId.set(record.id, record);
    }
    return this.#byId.get(id);
  }

  /** To be called when a record got another id. */
  forgetIds(): void {
    this.#byId = undefined;
  }

  replaceAll(records: readonly R[]): void {
    this.#all = [...records];
    this.#shown = undefined;
    this.#byId = undefined;
  }

  /** Inserts records before the one at a position, or at the end. */
  insert(position: number, records: readonly R[]): void {
    const next = this.shown[position];
    const place = next ? this.#all.indexOf(next) : this.#all.length;
    const insertInto = (list: readonly R[], at: number) => list.slice(0, at).concat(records, list.slice(at));
    this.#all = insertInto(this.#all, place);
    this.#shown &&= insertInto(this.#shown, position);
    for (const record of records) {
      // which of two with the same id comes first is found at the next question
      if (this.#byId?.has(record.id)) this.#byId = undefined;
      this.#byId?.set(record.id, record);
    }
  }

  /** The new record takes the place of the old one. */
  replace(old: R, record: R): void {
    const replaceIn = (list: readonly R[]) => (list.includes(old) ? list.with(list.indexOf(old), record) : list);
    this.#all = replaceIn(this.#all);
    this.#shown &&= replaceIn(this.#shown);
    this.#byId = undefined;
  }

  remove(records: ReadonlySet<R>): void {
    const [first] = records;
    const removeFrom = (list: readonly R[]) =>
      first && records.size === 1 ? withoutOne(list, first) : list.filter((record) => !records.has(record));
    // another record may have the same id
    const hasTwins = this.#byId && this.#byId.size < this.#all.length;
    this.#all = removeFrom(this.#all);
    this.#shown &&= removeFrom(this.#shown);
    if (hasTwins) this.#byId = undefined;
    for (const record of records) this.#byId?.delete(record.id);
  }

  /** Hides what doesn't pass; without a test everything is shown. */
  hide(passes?: (record: R) => boolean): void {
    this.#shown = passes && this.#all.filter(passes);
  }

  sort(compare: Comparison<R>): void {
    this.#all = this.#all.toSorted(compare);
    this.#shown &&= this.#shown.toSorted(compare);
  }
}

function withoutOne<R>(list: readonly R[], record: R): readonly R[] {
  const place = list.indexOf(record);
  return place < 0 ? list : list.toSpliced(place, 1);
}
