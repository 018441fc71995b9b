import type { Model } from './Model.ts';
import type { Comparison } from './sorting.ts';

/**
 * Records in order, found by id, of which some may be hidden. A record that comes in is shown until the next `hide`:
 * the user has just made it.
 */
export class RecordList<out R extends Model> {
  #all: R[] = [];
  /** Absent while nothing is hidden. */
  #shown: R[] | undefined;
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

  /** Also finds hidden records; of several with one id, the first. */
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

  /** Puts records in front of the one that is shown at a position, or at the end. */
  insert(position: number, records: readonly R[]): void {
    const next = this.shown[position];
    this.#all = withInserted(this.#all, next ? this.#all.indexOf(next) : this.#all.length, records);
    if (this.#shown) this.#shown = withInserted(this.#shown, position, records);
    this.#byId = undefined;
  }

  /** The new record takes the place of the old one. */
  replace(old: R, record: R): void {
    for (const list of [this.#all, this.#shown]) {
      const place = list?.indexOf(old) ?? -1;
      if (list && place >= 0) list[place] = record;
    }
    this.#byId = undefined;
  }

  remove(records: ReadonlySet<R>): void {
    this.#all = this.#all.filter((record) => !records.has(record));
    this.#shown = this.#shown?.filter((record) => !records.has(record));
    this.#byId = undefined;
  }

  /** Hides what doesn't pass; without a test everything is shown. */
  hide(passes?: (record: R) => boolean): void {
    this.#shown = passes && this.#all.filter(passes);
  }

  sort(compare: Comparison<R>): void {
    this.#all.sort(compare);
    this.#shown?.sort(compare);
  }
}

function withInserted<R>(list: R[], place: number, records: readonly R[]): R[] {
  if (place < list.length) return list.slice(0, place).concat(records, list.slice(place));
  for (const record of records) list.push(record);
  return list;
}
