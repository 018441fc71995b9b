import { type Question, Source, type SourceEvents } from '../Source.ts';

/** What a list needs of a record. */
export interface ListRecord {
  /** Any text, an empty one too. */
  readonly id: string;
  /** The place in the whole result, earlier pages included; a record that has left keeps the one it had. */
  index?: number;
  readonly folderId?: string;
}

export interface ListDataEvents<R extends ListRecord = ListRecord> extends SourceEvents {
  beforeload: Question<[data: ListData<R>, operation: unknown]>;
  load: [data: ListData<R>, records: readonly R[], successful: boolean];
  add: [data: ListData<R>, records: readonly R[], position: number];
  remove: [data: ListData<R>, records: readonly R[]];
  /** A record has changed: why, and in which fields. */
  update: [data: ListData<R>, record: R, operation?: string, names?: readonly string[]];
  datachanged: [data: ListData<R>, records?: readonly R[]];
  /** Everything is to be drawn anew. */
  refresh: [data: ListData<R>];
  clear: [data: ListData<R>];
}

/** What a list needs of its store: any source of records with these members and events. */
export interface ListData<R extends ListRecord = ListRecord> extends Source {
  readonly events: ListDataEvents<R>;
  getCount(): number;
  getAt(position: number): R | undefined;
  getById(id: string): R | undefined;
  indexOf(record: R): number;
  /** The records from one position to another, both included; all of them without arguments. */
  getRange(start?: number, end?: number): readonly R[];
  isLoading(): boolean;
  /** Asks again for the same records; with it, a list that failed to load offers to try again. */
  reload?(): unknown;
  /** The name of the record's group. */
  getGroupString?(record: R): string;
  /** From 1. */
  readonly currentPage?: number;
  /** Missing, 0 or less: there are no pages. */
  readonly pageSize?: number;
  /** The folder whose records these are. */
  getFolder?(): { readonly id: string } | undefined;
  /** Another one for each folder, search and filter. */
  readonly listKey?: string;
}

/** A load makes new records: the one that the list holds now in place of this one, if that has left it. */
export function presentRecord<R extends ListRecord>(data: ListData<R> | undefined, record: R): R {
  return (data && data.indexOf(record) < 0 && data.getById(record.id)) || record;
}

/** A plain list in memory. */
export class MemoryList<R extends ListRecord = ListRecord> extends Source implements ListData<R> {
  declare readonly events: ListDataEvents<R>;

  #records: R[];
  readonly #groupOf: ((record: R) => string) | undefined;

  constructor(records: readonly R[] = [], groupOf?: (record: R) => string) {
    super();
    this.#groupOf = groupOf;
    this.#records = [...records];
    this.#number();
  }

  getCount(): number {
    return this.#records.length;
  }

  getAt(position: number): R | undefined {
    return this.#records[position];
  }

  getById(id: string): R | undefined {
    return this.#records.find((record) => record.id === id);
  }

  indexOf(record: R): number {
    const { index = -1 } = record;
    return this.#records[index] === record ? index : this.#records.indexOf(record);
  }

  getRange(start = 0, end = this.#records.length - 1): readonly R[] {
    return this.#records.slice(start, end + 1);
  }

  isLoading(): boolean {
    return false;
  }

  getGroupString(record: R): string {
    return this.#groupOf?.(record) ?? '';
  }

  /** These records in place of all others. */
  loadRecords(records: readonly R[]): void {
    this.#records = [...records];
    this.#number();
    this.fire('datachanged', this);
    this.fire('refresh', this);
    this.fire('load', this, this.#records, true);
  }

  insert(position: number, records: R | readonly R[]): void {
    const added = [records].flat() as R[]; // `flat` doesn't see that a record is no list
    this.#records.splice(position, 0, ...added);
    this.#number();
    this.fire('add', this, added, position);
    this.fire('datachanged', this);
  }

  add(records: R | readonly R[]): void {
    this.insert(this.#records.length, records);
  }

  remove(records: R | readonly R[]): void {
    const leaving = new Set([records].flat() as R[]);
    const removed = this.#records.filter((record) => leaving.has(record));
    if (removed.length === 0) return;
    this.#records = this.#records.filter((record) => !leaving.has(record));
    this.#number();
    this.fire('remove', this, removed);
    this.fire('datachanged', this);
  }

  /** Call it after changing a record in place. */
  changed(record: R, ...names: string[]): void {
    this.fire('update', this, record, 'edit', names);
  }

  #number(): void {
    for (let position = 0; position < this.#records.length; position++) this.#records[position].index = position;
  }
}
