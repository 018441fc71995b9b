import { Source } from '../../../ui/Source.ts';
import { type Filter, matches, passes } from './filters.ts';
import type { Model, ModelClass, RecordStore } from './Model.ts';
import { type Action, Operation, type OperationOptions, type RecordProxy } from './Operation.ts';
import { RecordList } from './RecordList.ts';
import { StoreWriter } from './StoreWriter.ts';
import { type Comparison, comparisonOf, type Grouper, type Sorter } from './sorting.ts';
import { registerStore } from './storeRegistry.ts';
import type { LoadOptions, StoreEvents, StoreOptions } from './storeTypes.ts';

/**
 * A list of records that loads, sorts, filters, groups and saves.
 *
 *     const notes = new Store({ model: Note, autoSync: true, sorters: [{ property: 'text' }] });
 *     notes.on('update', (_, note, kind, names) => …);
 *     await notes.load();
 *     notes.getById('n1')?.set('text', 'Milk'); // saved at once
 */
export class Store<out R extends Model = Model> extends Source implements RecordStore {
  declare readonly events: StoreEvents<R>;

  readonly model: ModelClass<R>;
  readonly storeId: string | undefined;
  /** Switched off while changes are not to be written. */
  autoSync: boolean;
  /** From 1; every change of the filters returns to it. */
  currentPage = 1;
  pageSize: number;
  /** How many records the server has for the present filters. */
  totalCount = 0;
  remoteFilter: boolean;
  remoteSort: boolean;
  sortOnLoad: boolean;
  sortOnFilter: boolean;
  filterOnLoad: boolean;
  /** Most significant first. Assigning sorters sorts nothing yet: that's what `sort` and `load` do. */
  sorters: Sorter<R>[];
  /** They come before the sorters; the first one names the groups. */
  groupers: Grouper<R>[];

  #filters: Filter<R>[];
  readonly #proxy: RecordProxy<R> | undefined;
  readonly #list = new RecordList<R>();
  readonly #writer = new StoreWriter<R>(this);
  readonly #reads = new Set<Operation<R>>();

  constructor(options: StoreOptions<R>) {
    super();
    this.model = options.model;
    this.storeId = options.storeId;
    this.autoSync = options.autoSync ?? false;
    this.pageSize = options.pageSize ?? 0;
    this.remoteFilter = options.remoteFilter ?? false;
    this.remoteSort = options.remoteSort ?? false;
    this.sortOnLoad = options.sortOnLoad ?? true;
    this.sortOnFilter = options.sortOnFilter ?? true;
    this.filterOnLoad = options.filterOnLoad ?? true;
    this.sorters = [...(options.sorters ?? [])];
    this.groupers = options.groupField === undefined ? [] : [{ property: options.groupField }];
    this.#filters = [...(options.filters ?? [])];
    this.#proxy = options.proxy;
    if (options.storeId !== undefined) this.own(registerStore(options.storeId, this));
    if (options.delayedLoad) this.after(options.delayedLoad, () => this.doDelayedLoad());
    else if (options.autoLoad) this.after(0, () => void this.load());
  }

  get proxy(): RecordProxy<R> {
    return this.#proxy ?? (this.model.proxy as unknown as RecordProxy<R>); // the class's own proxy
  }

  // Reading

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

  getTotalCount(): number {
    return this.totalCount;
  }

  getAt(position: number): R | undefined {
    return this.records[position];
  }

  /** The shown records from one position to another, both included. */
  getRange(start = 0, end = this.getCount() - 1): R[] {
    return this.records.slice(start, end + 1);
  }

  indexOf(record: R): number {
    const numbered = record.index - this.#pageStart;
    return this.records[numbered] === record ? numbered : this.records.indexOf(record);
  }

  /** Also finds records that a filter hides. */
  getById(id: string): R | undefined {
    return this.#list.getById(id);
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

  isLoading(): boolean {
    return this.#reads.size > 0;
  }

  // Changing the list

  /** Adds records at the end; new ones are saved with the next write. */
  add(records: R | readonly R[]): void {
    this.insert(this.getCount(), records);
  }

  /** Puts a record where the groupers and sorters want it. */
  addSorted(record: R): void {
    const compare = this.#comparison;
    const before = compare ? this.records.findLastIndex((other) => compare(other, record) <= 0) : this.getCount() - 1;
    this.insert(before + 1, record);
  }

  insert(position: number, records: R | readonly R[]): void {
    const added = this.#put(position, [records].flat() as R[]); // `flat` doesn't see that a record is no list
    if (this.autoSync && added.length > 0) void this.sync();
  }

  /** A move takes the records out of the list only; otherwise the next write deletes them on the server. */
  remove(records: R | readonly R[], isMove = false): void {
    const leaving = new Set(([records].flat() as R[]).filter((record) => record.stores.includes(this)));
    if (leaving.size === 0) return;
    const { records: formerly } = this;
    for (const record of leaving) {
      // one that is being created has to go as soon as the server has given it an id
      if (isMove || (record.phantom && !record.sending)) continue;
      this.#writer.removed.set(record, formerly);
      if (this.#writer.isBusy(record)) this.#writer.owe(record);
    }
    this.#list.remove(leaving);
    for (const record of leaving) record.unjoin(this);
    this.#number();
    this.fire('remove', this, [...leaving]);
    this.fire('datachanged', this);
    if (this.autoSync && !isMove) void this.sync();
  }

  /** Empties the list and deletes nothing on the server. */
  removeAll(silent = false): void {
    for (const record of this.#list.all) record.unjoin(this);
    this.#list.replaceAll([]);
    this.#writer.noteReplacement();
    if (silent) return;
    this.fire('clear', this);
    this.fire('datachanged', this);
    this.fire('refresh', this);
  }

  /** Puts a record into the place of another. */
  replace(old: R, record: R): void {
    this.#list.replace(old, record);
    old.unjoin(this);
    record.join(this);
    if (record.stores[0] === this) record.index = old.index;
  }

  /** Takes a record back whose removal failed. */
  putBack(record: R, position: number): void {
    this.#put(position, [record]);
  }

  // Order and groups

  /** Sorts by the groupers and sorters; given ones replace those that the store has. A remote sort loads. */
  sort(sorters?: Sorter<R> | readonly Sorter<R>[]): void {
    if (sorters) this.sorters = [sorters].flat() as Sorter<R>[];
    if (this.remoteSort) void this.load();
    else if (this.#comparison) this.doSort(this.#comparison);
  }

  /** Sorts once by a comparison. */
  doSort(compare: Comparison<R>): void {
    this.#list.sort(compare);
    this.#number();
    this.fire('datachanged', this);
    this.fire('refresh', this);
  }

  isGrouped(): boolean {
    return this.groupers.length > 0;
  }

  /** The name of the record's group; empty without groups. */
  getGroupString(record: R): string {
    const [grouper] = this.groupers;
    if (!grouper) return '';
    return grouper.getGroupString?.(record) ?? String(record.value(grouper.property ?? '') ?? '');
  }

  /** The shown records by group, in the order in which the groups first occur. */
  getGroups(): { name: string; records: R[] }[] {
    const groups = new Map<string, R[]>();
    for (const record of this.records) {
      const name = this.getGroupString(record);
      const group = groups.get(name);
      if (group) group.push(record);
      else groups.set(name, [record]);
    }
    return [...groups].map(([name, records]) => ({ name, records }));
  }

  // Filters

  get filters(): readonly Filter<R>[] {
    return this.#filters;
  }

  getFilterById(id: string): Filter<R> | undefined {
    return this.#filters.find((filter) => filter.id === id);
  }

  isFiltered(): boolean {
    return this.#list.isFiltered;
  }

  /** Adds filters and applies them all, from page 1. One with the id of another replaces it. */
  filter(filters: Filter<R> | readonly Filter<R>[]): void;
  filter(property: string, value: unknown): void;
  filter(filters: string | Filter<R> | readonly Filter<R>[], value?: unknown): void {
    const added = typeof filters === 'string' ? [{ property: filters, value }] : ([filters].flat() as Filter<R>[]);
    for (const filter of added) {
      const place = this.#filters.findIndex((other) => other.id !== undefined && other.id === filter.id);
      if (place < 0) this.#filters.push(filter);
      else this.#filters[place] = filter;
    }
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
    const filter = this.getFilterById(id);
    if (!filter) return;
    this.#filters = this.#filters.filter((other) => other !== filter);
    this.applyFilters();
  }

  /** Removes all filters. `silent` neither loads nor raises an event. */
  clearFilter(silent = false): void {
    this.#filters = [];
    if (silent) this.#list.hide();
    else this.applyFilters();
  }

  /** Runs after every change of the filters. */
  protected applyFilters(): void {
    this.currentPage = 1;
    if (this.remoteFilter) {
      void this.load();
      return;
    }
    if (!this.#hide()) return;
    if (this.sortOnFilter && !this.remoteSort && this.#comparison) this.#list.sort(this.#comparison);
    this.#number();
    this.fire('datachanged', this);
    this.fire('refresh', this);
  }

  // Loading

  /** Loads the current page. The promise never fails: the operation tells how it ended. */
  load(options: LoadOptions<R> = {}): Promise<Operation<R>> {
    return this.read(this.createReadOperation(options), options);
  }

  loadPage(page: number, options?: LoadOptions<R>): Promise<Operation<R>> {
    this.currentPage = page;
    return this.load(options);
  }

  /** Loads the current page again. `silent` asks nobody beforehand, so that views show no load mask. */
  reload(silent = false): Promise<Operation<R>> {
    return this.read(this.createReadOperation({}), {}, silent);
  }

  doDelayedLoad(): void {
    void this.load();
  }

  /** A read with the store's page, filters, sorters and groupers, where the options don't say otherwise. */
  protected createReadOperation(options: LoadOptions<R>, action: Action = 'read'): Operation<R> {
    const operation = new Operation<R>(action, [], options);
    operation.page ??= this.currentPage;
    if (this.pageSize !== 0) {
      operation.start ??= this.#pageStart;
      operation.limit ??= this.pageSize;
    }
    // a function is for the answer; applied here it may hide records, but never loses them
    operation.filters = this.#filters.filter((filter) => this.remoteFilter || !filter.filterFn);
    operation.sorters = this.sorters.map((sorter) => ({ ...sorter, remote: sorter.remote ?? this.remoteSort }));
    operation.groupers = [...this.groupers];
    return operation;
  }

  protected read(operation: Operation<R>, options: LoadOptions<R>, silent = false): Promise<Operation<R>> {
    return new Promise((resolve) => {
      const giveUp = () => {
        operation.aborted = true;
        this.#reads.delete(operation);
        if (options.abort) options.abort.call(options.scope ?? this);
        else options.callback?.call(options.scope ?? this, [], operation, false);
        resolve(operation);
      };
      if (!silent && !this.ask('beforeload', this, operation)) {
        giveUp();
        return;
      }
      this.#reads.add(operation);
      operation.abort = giveUp;
      const finish = () => {
        this.#reads.delete(operation);
        this.onProxyLoad(operation);
        const records = operation.resultSet?.records ?? [];
        options.callback?.call(options.scope ?? this, records, operation, operation.successful);
        resolve(operation);
      };
      this.proxy.doRequest(operation, finish, this);
    });
  }

  /** Takes the answer of a read. After a failure the records stay as they were. */
  protected onProxyLoad(operation: Operation<R>): void {
    const { resultSet, successful } = operation;
    if (successful && resultSet) {
      this.totalCount = resultSet.total;
      this.loadRecords(resultSet.records, { ...operation.options, addRecords: operation.addRecords });
    }
    this.fire('load', this, resultSet?.records ?? [], successful);
  }

  /** Replaces the list, or adds to it with `addRecords`. */
  loadRecords(records: readonly R[], options: OperationOptions = {}): void {
    const loaded = new Set(records);
    if (options.addRecords) {
      const added = records.filter((record) => {
        const old = this.getById(record.id);
        if (old) this.replace(old, record);
        return !old;
      });
      this.#list.insert(this.getCount(), added);
    } else {
      const kept = this.autoSync ? this.#unsaved(records) : [];
      for (const record of this.#list.all) if (!loaded.has(record)) record.unjoin(this);
      this.#list.replaceAll([...kept, ...records]);
      this.#writer.noteReplacement();
    }
    for (const record of this.#list.all) record.join(this);
    if (this.filterOnLoad && !this.remoteFilter) this.#hide();
    if (this.sortOnLoad && !this.remoteSort && this.#comparison) this.#list.sort(this.#comparison);
    this.#number();
    this.fire('datachanged', this);
    this.fire('refresh', this);
  }

  /** Makes records of plain objects, as the server or a table of code gives them, and loads them. */
  loadData(data: readonly object[], append = false): void {
    this.totalCount = data.length;
    this.loadRecords(
      data.map((raw) => this.model.from(raw)),
      { addRecords: append },
    );
  }

  // Saving

  /** Writes new, changed and removed records; true when the server accepted everything. */
  sync(): Promise<boolean> {
    return this.#writer.write();
  }

  /** Whether a record is to be created by the next write. */
  filterNew(record: R): boolean {
    return record.phantom && record.isValid() && !record.sending;
  }

  getNewRecords(): R[] {
    return this.allRecords.filter((record) => this.filterNew(record));
  }

  getUpdatedRecords(): R[] {
    return this.allRecords.filter(
      (record) => record.dirty && !record.phantom && record.isValid() && !this.#writer.isBusy(record),
    );
  }

  getRemovedRecords(): R[] {
    return [...this.#writer.removed.keys()].filter((record) => !record.phantom && !record.sending);
  }

  /** These three run when a write of `sync` was answered, with the records that the server accepted. */
  onCreateRecords(_records: R[], _operation: Operation<R>, _successful: boolean): void {}

  onUpdateRecords(_records: R[], _operation: Operation<R>, _successful: boolean): void {}

  onDestroyRecords(_records: R[], _operation: Operation<R>, _successful: boolean): void {}

  // What records tell their stores

  afterEdit(record: R, names: readonly string[]): void {
    this.fire('update', this, record, 'edit', names);
    if (!this.autoSync) return;
    const changed = record.changedNames;
    if (!names.some((name) => changed.includes(name))) return;
    if (this.#writer.isBusy(record)) this.#writer.owe(record);
    else void this.sync();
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

  get #pageStart(): number {
    return this.pageSize > 0 ? (this.currentPage - 1) * this.pageSize : 0;
  }

  get #comparison(): Comparison<R> | undefined {
    const sorters = [...this.groupers, ...this.sorters];
    return sorters.length > 0 ? comparisonOf(sorters) : undefined;
  }

  #put(position: number, records: readonly R[]): readonly R[] {
    const added = records.filter((record) => !record.stores.includes(this));
    if (added.length === 0) return added;
    this.#list.insert(position, added);
    for (const record of added) record.join(this);
    this.#number();
    this.fire('add', this, added, position);
    this.fire('datachanged', this);
    return added;
  }

  /** Applies the local filters; false when there were and are none. */
  #hide(): boolean {
    const local = this.#filters.filter((filter) => !filter.remoteOnlyFilter);
    if (local.length === 0 && !this.#list.isFiltered) return false;
    this.#list.hide(local.length > 0 ? (record) => local.every((filter) => passes(record, filter)) : undefined);
    return true;
  }

  /** A record that has left keeps the number it had. */
  #number(): void {
    const start = this.#pageStart;
    this.records.forEach((record, position) => {
      if (record.stores[0] === this) record.index = start + position;
    });
  }

  /** What the user has changed and the server doesn't know yet outlives a load. */
  #unsaved(loaded: readonly R[]): R[] {
    for (const record of loaded) {
      const old = this.getById(record.id);
      if (old && old !== record && old.dirty) record.takeChanges(old);
    }
    return this.#list.all.filter((record) => record.phantom);
  }
}
