import type { ListData } from '../../../ui/lists/ListData.ts';
import { Source } from '../../../ui/Source.ts';
import { type Filter, matches, passes } from './filters.ts';
import type { Model, ModelClass, RecordStore } from './Model.ts';
import { RecordList } from './RecordList.ts';
import { type Comparison, comparisonOf, type Grouper, type Sorter } from './sorting.ts';
import { registerStore } from './storeRegistry.ts';
import type { ListEvents, ListStoreOptions } from './storeTypes.ts';

/** A list of records in memory: found, sorted, grouped and filtered, with notices of every change. */
export class ListStore<out R extends Model = Model> extends Source implements ListData<R>, RecordStore {
  declare readonly events: ListEvents<R>;

  readonly model: ModelClass<R>;
  readonly storeId: string | undefined;
  sortOnLoad: boolean;
  sortOnFilter: boolean;
  filterOnLoad: boolean;
  /** Most significant first. Assigning sorters sorts nothing yet: that's what `sort` and loading do. */
  sorters: Sorter<R>[];
  /** They come before the sorters; the first one names the groups. */
  groupers: Grouper<R>[];

  readonly #list = new RecordList<R>();
  #filters: readonly Filter<R>[];

  constructor(options: ListStoreOptions<R>) {
    super();
    this.model = options.model;
    this.storeId = options.storeId;
    this.sortOnLoad = options.sortOnLoad ?? true;
    this.sortOnFilter = options.sortOnFilter ?? true;
    this.filterOnLoad = options.filterOnLoad ?? true;
    this.sorters = [...(options.sorters ?? [])];
    this.groupers = options.groupField === undefined ? [] : [{ property: options.groupField }];
    this.#filters = options.filters ?? [];
    if (options.storeId !== undefined) this.own(registerStore(options.storeId, this));
  }

  /** The shown records in order. */
  get records(): readonly R[] {
    return this.#list.shown;
  }

  /** The records that a filter hides included. */
  get allRecords(): readonly R[] {
    return this.#list.all;
  }

  getCount(): number {
    return this.records.length;
  }

  getAt(position: number): R | undefined {
    return this.records[position];
  }

  /** The shown records from one position to another, both included. */
  getRange(start = 0, end = this.getCount() - 1): R[] {
    return this.records.slice(start, end + 1);
  }

  indexOf(record: R): number {
    const numbered = record.index - this.pageStart;
    return this.records[numbered] === record ? numbered : this.records.indexOf(record);
  }

  /** Also finds records that a filter hides. */
  getById(id: string): R | undefined {
    return this.#list.getById(id);
  }

  isLoading(): boolean {
    return false;
  }

  /** The position of the first record whose field has this value as a whole, or -1. */
  find(name: string, value: unknown, startIndex = 0, anyMatch = false, caseSensitive = false): number {
    return this.records.findIndex(
      (record, position) => position >= startIndex && matches(record.value(name), value, anyMatch, caseSensitive),
    );
  }

  findRecord(name: string, value: unknown, startIndex = 0, anyMatch = false, caseSensitive = false): R | undefined {
    return this.getAt(this.find(name, value, startIndex, anyMatch, caseSensitive));
  }

  // Records come and go

  /** Adds records at the end. */
  add(records: R | readonly R[]): void {
    this.insert(this.getCount(), records);
  }

  /** Puts a record where the groupers and sorters want it. */
  addSorted(record: R): void {
    const compare = comparisonOf([...this.groupers, ...this.sorters]);
    this.insert(this.records.findLastIndex((other) => compare(other, record) <= 0) + 1, record);
  }

  insert(position: number, records: R | readonly R[]): void {
    const added = listOf(records).filter((record) => !record.stores.includes(this));
    if (added.length === 0) return;
    this.#list.insert(position, added);
    for (const record of added) record.join(this);
    this.#number();
    this.fire('add', this, added, position);
    this.fire('datachanged', this);
  }

  remove(records: R | readonly R[]): void {
    const leaving = new Set(listOf(records).filter((record) => record.stores.includes(this)));
    if (leaving.size === 0) return;
    this.#list.remove(leaving);
    for (const record of leaving) record.unjoin(this);
    this.#number();
    this.fire('remove', this, [...leaving]);
    this.fire('datachanged', this);
  }

  removeAll(silent = false): void {
    for (const record of this.allRecords) record.unjoin(this);
    this.#list.replaceAll([]);
    if (silent) return;
    this.fire('clear', this);
    this.#changed();
  }

  /** Puts a record into the place of another, without a notice. */
  replace(old: R, record: R): void {
    this.#list.replace(old, record);
    old.unjoin(this);
    record.join(this);
    if (record.stores[0] === this) record.index = old.index;
  }

  /** Replaces the list, or adds to it with `addRecords`: there a record takes the place of the one with its id. */
  loadRecords(records: readonly R[], options: { addRecords?: boolean } = {}): void {
    if (options.addRecords) {
      const added = records.filter((record) => {
        const old = this.getById(record.id);
        if (old && old !== record) this.replace(old, record);
        return !old;
      });
      this.#list.insert(this.getCount(), added);
    } else {
      const staying = new Set(records);
      for (const record of this.allRecords) if (!staying.has(record)) record.unjoin(this);
      this.#list.replaceAll(records);
    }
    for (const record of records) record.join(this);
    if (this.filterOnLoad) this.#hide();
    const compare = this.sortOnLoad && this.comparison;
    if (compare) this.#list.sort(compare);
    this.#changed();
  }

  /** Makes records of plain objects, as the server or a table of code gives them, and loads them. */
  loadData(data: readonly object[], append = false): void {
    this.loadRecords(
      data.map((raw) => this.model.from(raw)),
      { addRecords: append },
    );
  }

  // Order and groups

  /** Sorts by the groupers and sorters; given ones replace those that the store has. */
  sort(sorters?: Sorter<R> | readonly Sorter<R>[]): void {
    if (sorters) this.sorters = [...listOf(sorters)];
    if (this.comparison) this.doSort(this.comparison);
  }

  /** Sorts once by a comparison. */
  doSort(compare: Comparison<R>): void {
    this.#list.sort(compare);
    this.#changed();
  }

  /** The name of the record's group; empty without groups. */
  getGroupString(record: R): string {
    const [grouper] = this.groupers;
    if (!grouper) return '';
    return grouper.getGroupString?.(record) ?? String(record.value(grouper.property ?? '') ?? '');
  }

  // Filters

  get filters(): readonly Filter<R>[] {
    return this.#filters;
  }

  getFilterById(id: string): Filter<R> | undefined {
    return this.#filters.find((filter) => filter.id === id);
  }

  /** Adds filters and applies them all. One with the id of another replaces it. */
  filter(filters: Filter<R> | readonly Filter<R>[]): void;
  filter(property: string, value: unknown): void;
  filter(filters: string | Filter<R> | readonly Filter<R>[], value?: unknown): void {
    const next = [...this.#filters];
    for (const filter of typeof filters === 'string' ? [{ property: filters, value }] : listOf(filters)) {
      const place = next.findIndex((other) => other.id !== undefined && other.id === filter.id);
      next.splice(place < 0 ? next.length : place, 1, filter);
    }
    this.#filters = next;
    this.applyFilters();
  }

  /** These filters in place of all others. */
  setFilters(filters: Filter<R> | readonly Filter<R>[]): void;
  setFilters(property: string, value: unknown): void;
  setFilters(filters: string | Filter<R> | readonly Filter<R>[], value?: unknown): void {
    this.#filters = [];
    if (typeof filters === 'string') this.filter(filters, value);
    else this.filter(filters);
  }

  removeFilterById(id: string): void {
    if (!this.getFilterById(id)) return;
    this.#filters = this.#filters.filter((filter) => filter.id !== id);
    this.applyFilters();
  }

  /** Removes all filters; `silent` raises no event. */
  clearFilter(silent = false): void {
    this.#filters = [];
    if (silent) this.#list.hide();
    else this.applyFilters();
  }

  /** Runs after every change of the filters. */
  protected applyFilters(): void {
    if (!this.#hide()) return;
    const compare = this.sortOnFilter && this.comparison;
    if (compare) this.#list.sort(compare);
    this.#changed();
  }

  // What a store on a server does otherwise

  /** The place of the first record in the whole result. */
  protected get pageStart(): number {
    return 0;
  }

  /** The order that is kept here; absent without one. */
  protected get comparison(): Comparison<R> | undefined {
    const sorters = [...this.groupers, ...this.sorters];
    return sorters.length > 0 ? comparisonOf(sorters) : undefined;
  }

  /** The filters that are applied here. */
  protected get localFilters(): readonly Filter<R>[] {
    return this.#filters.filter((filter) => !filter.remoteOnlyFilter);
  }

  // What records report

  afterEdit(record: R, names: readonly string[]): void {
    this.fire('update', this, record, 'edit', names);
  }

  afterCommit(record: R, names: readonly string[]): void {
    this.fire('update', this, record, 'commit', names);
  }

  afterReject(record: R, names: readonly string[]): void {
    this.fire('update', this, record, 'reject', names);
  }

  afterIdChange(): void {
    this.#list.forgetIds();
  }

  afterDestroy(record: R): void {
    this.remove(record);
  }

  #changed(): void {
    this.#number();
    this.fire('datachanged', this);
    this.fire('refresh', this);
  }

  /** Applies the local filters; false when there were and are none. */
  #hide(): boolean {
    const filters = this.localFilters;
    if (filters.length === 0 && !this.#list.isFiltered) return false;
    this.#list.hide(filters.length > 0 ? (record) => filters.every((filter) => passes(record, filter)) : undefined);
    return true;
  }

  /** A record that has left keeps the number it had. */
  #number(): void {
    let index = this.pageStart;
    for (const record of this.records) {
      if (record.stores[0] === this) record.index = index;
      index++;
    }
  }
}

function listOf<T extends object>(items: T | readonly T[]): readonly T[] {
  // an object that is no list is a single item, which the compiler can't see for a generic type
  return Array.isArray(items) ? items : [items as T];
}
