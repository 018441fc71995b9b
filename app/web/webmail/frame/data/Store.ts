import { changeUnasked } from '../../../ui/unasked.ts';
import { Unlimited } from '../../api/catalogue/consts.ts';
import type { Filter } from './filters.ts';
import { ListStore } from './ListStore.ts';
import type { Model } from './Model.ts';
import { type Action, Operation, type OperationOptions, type RecordProxy, type ResultSet } from './Operation.ts';
import { StoreWriter } from './StoreWriter.ts';
import type { Comparison, Sorter } from './sorting.ts';
import type { LoadOptions, StoreEvents, StoreOptions } from './storeTypes.ts';

/**
 * A list of records that loads from the server and saves there.
 *
 *     const notes = new Store({ model: Note, autoSync: true, sorters: [{ property: 'text' }] });
 *     notes.on('update', (_, note, kind, names) => …);
 *     await notes.load();
 *     notes.getById('n1')?.set('text', 'Milk'); // saved at once
 */
export class Store<out R extends Model = Model> extends ListStore<R> {
  declare readonly events: StoreEvents<R>;

  /** Switched off while changes are not to be written. */
  autoSync: boolean;
  readonly undoRefused: boolean;
  /** From 1; every change of the filters returns to it. */
  currentPage = 1;
  pageSize: number;
  /** How many records the server has for the present filters. */
  totalCount = 0;
  remoteFilter: boolean;
  remoteSort: boolean;

  readonly #proxy: RecordProxy<R> | undefined;
  readonly #writer = new StoreWriter<R>(this);
  readonly #reads = new Set<Operation<R>>();
  /** What was asked for last, and the read whose answer the list shows. */
  #asked: Operation<R> | undefined;
  #shownOrder = 0;
  #question: object = {};

  constructor(options: StoreOptions<R>) {
    super(options);
    this.autoSync = options.autoSync ?? false;
    this.undoRefused = options.undoRefused ?? false;
    this.pageSize = options.pageSize ?? 0;
    this.remoteFilter = options.remoteFilter ?? false;
    this.remoteSort = options.remoteSort ?? false;
    this.#proxy = options.proxy;
    if (options.delayedLoad) this.after(options.delayedLoad, () => this.doDelayedLoad());
    else if (options.autoLoad) this.after(0, () => void this.load());
  }

  get proxy(): RecordProxy<R> {
    return this.#proxy ?? (this.model.proxy as unknown as RecordProxy<R>); // the class's own proxy
  }

  /** A read that was replaced by another doesn't count, should its answer never come. */
  override isLoading(): boolean {
    return [...this.#reads].some((operation) => !this.#isOutdated(operation));
  }

  getTotalCount(): number {
    return this.totalCount;
  }

  /** Stays the same object as long as the list is only loaded anew. */
  get question(): object {
    return this.#question;
  }

  // Loading

  /** Loads the current page. The promise never rejects: the operation says how it ended. */
  load(options: LoadOptions<R> = {}): Promise<Operation<R>> {
    return this.read(this.createReadOperation(options), options);
  }

  loadPage(page: number, options?: LoadOptions<R>): Promise<Operation<R>> {
    this.currentPage = page;
    return this.load(options);
  }

  /** Loads the current page again. `silent` raises no `beforeload`, so that views show no load mask. */
  reload(silent = false, options: LoadOptions<R> = {}): Promise<Operation<R>> {
    return this.read(this.createReadOperation(options), options, silent);
  }

  doDelayedLoad(): void {
    void this.load();
  }

  /** A read with the store's page, filters, sorters and groupers, unless the options name others. */
  protected createReadOperation(options: LoadOptions<R>, action: Action = 'read'): Operation<R> {
    const operation = new Operation<R>(action, [], options);
    operation.page ??= this.currentPage;
    if (this.pageSize !== 0) {
      operation.start ??= this.pageStart;
      operation.limit ??= this.pageSize;
    }
    // a function that hides loaded records must not lose them
    operation.filters = this.filters.filter((filter) => this.remoteFilter || !filter.filterFn);
    operation.sorters = this.sorters.map((sorter) => ({ ...sorter, remote: sorter.remote ?? this.remoteSort }));
    operation.groupers = [...this.groupers];
    return operation;
  }

  /** Every read of the store goes this way. */
  protected read(operation: Operation<R>, options: LoadOptions<R>, silent = false): Promise<Operation<R>> {
    const scope = options.scope ?? this;
    return new Promise((resolve) => {
      const giveUp = () => {
        operation.aborted = true;
        this.#reads.delete(operation);
        if (options.abort) options.abort.call(scope);
        else options.callback?.call(scope, [], operation, false);
        resolve(operation);
      };
      if (!silent && !this.ask('beforeload', this, operation)) {
        giveUp();
        return;
      }
      const finish = () => {
        // the list is there already, and a record that is being created would be in it twice
        if (operation.successful && this.#writer.isCreating && this.#isReload(operation)) {
          this.#writer.afterCreation(finish);
          return;
        }
        if (this.#isOutdated(operation)) {
          operation.response?.stopErrorProcessing();
          giveUp();
          return;
        }
        this.#reads.delete(operation);
        if (silent) changeUnasked(() => this.onProxyLoad(operation));
        else this.onProxyLoad(operation);
        options.callback?.call(scope, operation.resultSet?.records ?? [], operation, operation.successful);
        resolve(operation);
      };
      this.#reads.add(operation);
      if (!operation.addRecords) this.#asked = operation;
      operation.abort = giveUp;
      this.proxy.doRequest(operation, finish, this);
    });
  }

  /** Asks for the list in which the server would have these new records, without showing it. */
  readAside(_sought: readonly R[]): Promise<Operation<R>> {
    const operation = this.createReadOperation({ start: 0, limit: Unlimited, isAside: true });
    return new Promise((resolve) => void this.proxy.doRequest(operation, resolve, this));
  }

  /** Reads records by id without showing them; `merge` does that. */
  readByIds(ids: readonly string[], options: OperationOptions = {}): Promise<Operation<R>> {
    const operation = new Operation<R>('read', [], { ...options, ids });
    return new Promise((resolve) => void this.proxy.doRequest(operation, resolve, this));
  }

  /**
   * Merges records that were read by id: known ones are updated in place, the others added. Returns those that were
   * left out because a write of theirs crossed the read.
   */
  merge(loaded: readonly R[], readOrder: number): R[] {
    if (readOrder < this.#shownOrder) return []; // the list has been loaded since
    this.#writer.noteLoaded(loaded);
    const added: R[] = [];
    const crossed: R[] = [];
    for (const record of loaded) {
      const old = this.getById(record.id);
      if (!old) added.push(record);
      else if (this.#writer.isBusy(old) || old.isSavedSince(readOrder)) crossed.push(old);
      else old.takeLoaded(record);
    }
    this.totalCount += added.length;
    if (loaded.length > crossed.length) this.onMerge(added);
    return crossed;
  }

  /** Ends a merge: adds the new records, and filters and sorts again. */
  protected onMerge(added: readonly R[]): void {
    super.loadRecords(added, { addRecords: true });
  }

  /** Takes the answer of a read. After a failure the records stay as they were. */
  protected onProxyLoad(operation: Operation<R>): void {
    const { resultSet, successful } = operation;
    if (successful && resultSet) {
      const question = this.#isReload(operation) ? this.#question : operation;
      if (!operation.addRecords) this.#shownOrder = operation.order;
      this.#writer.noteLoaded(resultSet.records);
      this.totalCount = resultSet.total;
      resultSet.records = resultSet.records.map((record) => {
        const old = this.getById(record.id);
        // saved while the read was under way, so the answer may hold what it was before
        return old?.isSavedSince(operation.order) ? old : record;
      });
      if (!operation.addRecords) this.#addCreated(operation, resultSet);
      this.loadRecords(resultSet.records, { ...operation.options, addRecords: operation.addRecords });
      if (!operation.addRecords) this.#question = question;
    }
    this.fire('load', this, resultSet?.records ?? [], successful);
  }

  /** What the user has changed and the store is about to save outlives a load. */
  override loadRecords(records: readonly R[], options: OperationOptions = {}): void {
    if (!options.addRecords) this.#question = {};
    const keepsUnsaved = this.autoSync || this.undoRefused;
    super.loadRecords(keepsUnsaved ? this.#withUnsaved(records, options.addRecords) : records, options);
  }

  override removeAll(silent = false): void {
    this.#question = {};
    super.removeAll(silent);
  }

  protected override applyFilters(): void {
    this.currentPage = 1;
    if (this.remoteFilter) void this.load();
    else super.applyFilters();
  }

  override sort(sorters?: Sorter<R> | readonly Sorter<R>[]): void {
    super.sort(sorters);
    if (this.remoteSort) void this.load();
  }

  protected override get pageStart(): number {
    return this.pageSize > 0 ? (this.currentPage - 1) * this.pageSize : 0;
  }

  protected override get comparison(): Comparison<R> | undefined {
    return this.remoteSort ? undefined : super.comparison;
  }

  protected override get localFilters(): readonly Filter<R>[] {
    return this.remoteFilter ? [] : super.localFilters;
  }

  // Saving

  /** Writes new, changed and removed records; true when the server accepted everything. */
  sync(): Promise<boolean> {
    return this.#writer.write();
  }

  /**
   * Writes what there is to write, and waits for the outcome of these records, also when an earlier write of theirs has
   * to be answered first. True when the server has accepted their creation, change or removal.
   */
  save(records: readonly R[]): Promise<boolean> {
    return this.#writer.save(records);
  }

  /** Ends when no write of these records is in flight. */
  whenWritten(records: readonly R[]): Promise<void> {
    return this.#writer.whenWritten(records);
  }

  /** Resolves when all new records have their ids, so that they can be matched with loaded ones. */
  whenCreated(): Promise<void> {
    return new Promise((resolve) => (this.#writer.isCreating ? this.#writer.afterCreation(resolve) : resolve()));
  }

  override insert(position: number, records: R | readonly R[]): void {
    const { length } = this.allRecords;
    super.insert(position, records);
    if (this.autoSync && this.allRecords.length > length) void this.sync();
  }

  /** A move takes the records out of the list only; otherwise the next write deletes them on the server. */
  override remove(records: R | readonly R[], isMove = false): void {
    if (!isMove) this.#writer.noteRemoval(records);
    super.remove(records);
    if (!isMove && this.autoSync) void this.sync();
  }

  override afterDestroy(record: R): void {
    this.remove(record, true);
  }

  override afterEdit(record: R, names: readonly string[]): void {
    super.afterEdit(record, names);
    if (!this.autoSync) return;
    const changed = record.changedNames;
    if (!names.some((name) => changed.includes(name))) return;
    if (this.#writer.isBusy(record)) this.#writer.owe(record);
    else void this.sync();
  }

  /** Takes a record back whose removal failed. */
  putBack(record: R, position: number): void {
    super.insert(position, record);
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
    return [...this.#writer.removed.keys()].filter((record) => !record.phantom && !this.#writer.isBusy(record));
  }

  /** These three run when a write of `sync` was answered, with the records that the server accepted. */
  onCreateRecords(_records: R[], _operation: Operation<R>, _successful: boolean): void {}

  onUpdateRecords(_records: R[], _operation: Operation<R>, _successful: boolean): void {}

  onDestroyRecords(_records: R[], _operation: Operation<R>, _successful: boolean): void {}

  /** Answers can overtake each other; one to a replaced question is dropped. */
  #isOutdated(operation: Operation<R>): boolean {
    const asked = this.#asked;
    if (operation.order < this.#shownOrder) return true;
    return asked !== undefined && operation.order < asked.order && !operation.asksLike(asked);
  }

  /** What was created while the read was under way. */
  #addCreated({ order }: Operation<R>, resultSet: ResultSet<R>): void {
    const listed = new Set(resultSet.records.map(({ id }) => id));
    const created = this.allRecords.filter((record) => record.isCreatedSince(order) && !listed.has(record.id));
    resultSet.records.unshift(...created);
    this.totalCount += created.length;
  }

  #isReload(operation: Operation<R>): boolean {
    const question = this.#question;
    return !operation.addRecords && question instanceof Operation && operation.asksLike(question);
  }

  #withUnsaved(records: readonly R[], areAdded = false): readonly R[] {
    const loaded = records.map((record) => {
      const old = this.getById(record.id);
      if (!old || old === record) return record;
      if (this.#writer.isBusy(old)) return old; // its answer is still to come
      if (old.dirty) record.takeChanges(old);
      return record;
    });
    if (areAdded) return loaded;
    const isNew = new Set(loaded);
    return [...this.allRecords.filter((record) => record.phantom && !isNew.has(record)), ...loaded];
  }
}
