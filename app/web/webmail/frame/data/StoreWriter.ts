import { isUncertain } from '../../api/calls/attempt.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import { type Creation, LostCreations } from './LostCreations.ts';
import type { Model, Snapshot } from './Model.ts';
import { Operation } from './Operation.ts';
import type { Store } from './Store.ts';

/** What the list showed when a record was taken out of it. */
interface Removal<R extends Model> {
  question: object;
  formerly: readonly R[];
}

/** A record's write that is in flight. */
interface Flight<R extends Model> {
  /** The values that were sent; none for a removal. */
  sent: Snapshot | undefined;
  /** Settles with the answer: the records of the request that it didn't accept. */
  failed: Promise<ReadonlySet<R>>;
}

/** Sends what a store has to write, and puts the list right when the server refuses. */
export class StoreWriter<out R extends Model> {
  /** Taken out of the list and yet to be deleted on the server. */
  readonly removed = new Map<R, Removal<R>>();
  readonly #flights = new Map<R, Flight<R>>();
  /** Records whose last write failed. */
  readonly #failed = new WeakSet<R>();
  /** Changed or removed while an earlier write of theirs is under way. */
  readonly #owed = new Set<R>();
  /** Those of them that a `save` waits for: they go out next, also without `autoSync`. */
  readonly #awaited = new Set<R>();
  readonly #lost: LostCreations<R>;
  #looking: Promise<boolean> | undefined;
  /** How many requests are on their way that create records, and what waits for the last answer. */
  #creating = 0;
  #afterCreation: (() => void)[] = [];
  /** What was removed meanwhile, which may be one of the new records as a load has brought it. */
  readonly #removedMeanwhile = new Set<string>();
  readonly #store: Store<R>;

  constructor(store: Store<R>) {
    this.#store = store;
    this.#lost = new LostCreations(store);
  }

  /**
   * Whether a write of the record is under way. There is one at a time, so that an older value can't overtake a newer
   * one; later changes are sent after the answer.
   */
  isBusy(record: R): boolean {
    return record.sending || this.#flights.has(record);
  }

  owe(record: R): void {
    this.#owed.add(record);
  }

  /** Whether new records still wait for their ids, without which they can't be matched with loaded ones. */
  get isCreating(): boolean {
    return this.#creating > 0;
  }

  afterCreation(run: () => void): void {
    this.#afterCreation.push(run);
  }

  noteRemoval(records: R | readonly R[]): void {
    const { question, records: formerly } = this.#store;
    for (const record of [records].flat() as R[]) {
      // one that is being created has to go as soon as the server has given it an id
      if (!record.stores.includes(this.#store) || (record.phantom && !record.sending)) continue;
      this.removed.set(record, { question, formerly });
      if (this.isCreating) this.#removedMeanwhile.add(record.id);
      if (this.isBusy(record)) this.owe(record);
    }
  }

  /** A read has brought these. */
  noteLoaded(records: readonly R[]): void {
    for (const { record, snapshot } of this.#lost.recognise(records)) {
      this.#failed.delete(record);
      this.#unite(record, snapshot.order);
    }
  }

  async save(records: readonly R[]): Promise<boolean> {
    const earlier = new Map<R, Flight<R>>();
    for (const record of records) {
      const flight = this.#flights.get(record);
      this.#failed.delete(record);
      if (!flight?.sent || !(record.isChangedSince(flight.sent) || this.removed.has(record))) continue;
      earlier.set(record, flight);
      this.#awaited.add(record);
    }
    const written = this.write();
    const outcomes = records.map(async (record) => {
      if (earlier.has(record)) await earlier.get(record)?.failed;
      else if (this.#lost.has(record)) await written;
      const flight = this.#flights.get(record);
      if (flight) return !(await flight.failed).has(record);
      return !this.#failed.has(record) && !(record.stores.includes(this.#store) && (record.phantom || record.dirty));
    });
    return (await Promise.all(outcomes)).every(Boolean);
  }

  async whenWritten(records: readonly R[]): Promise<void> {
    for (const record of records) while (this.#flights.has(record)) await this.#flights.get(record)?.failed;
  }

  /** True when the server accepted everything. */
  async write(): Promise<boolean> {
    const lost = this.#store.getNewRecords().filter((record) => this.#lost.has(record));
    if (lost.length === 0) return this.#writeKnown();
    const [isWritten, isKnown] = await Promise.all([this.#writeKnown(), this.#look(lost)]);
    return (await this.#writeKnown()) && isWritten && isKnown;
  }

  async #writeKnown(): Promise<boolean> {
    const store = this.#store;
    const changes = {
      create: store.getNewRecords().filter((record) => !this.#lost.has(record)),
      update: store.getUpdatedRecords(),
      destroy: store.getRemovedRecords(),
    };
    if (changes.create.length + changes.update.length + changes.destroy.length === 0) return true;
    if (!store.ask('beforesync', store, changes)) return false;
    const accepted = await Promise.all([
      this.#send('create', changes.create),
      this.#send('update', changes.update),
      this.#send('destroy', changes.destroy),
    ]);
    return accepted.every(Boolean);
  }

  /** Asks the server whether it holds new records. False when it doesn't answer either. */
  #look(lost: readonly R[]): Promise<boolean> {
    this.#looking ??= this.#store.readAside(this.#lost.sentVersions(lost)).then(({ successful, resultSet }) => {
      this.#looking = undefined;
      if (!successful) return false;
      this.noteLoaded(resultSet?.records ?? []);
      this.#lost.forget(lost);
      return true;
    });
    return this.#looking;
  }

  async #send(action: 'create' | 'update' | 'destroy', records: R[]): Promise<boolean> {
    if (records.length === 0) return true;
    const operation = new Operation<R>(action, [...records]);
    const creations = action === 'create' ? this.#beginCreation(records) : [];
    const sent = new Map(action === 'destroy' ? [] : records.map((record) => [record, record.snapshot()]));
    let settle: (failed: ReadonlySet<R>) => void;
    const failed = new Promise<ReadonlySet<R>>((resolve) => {
      settle = resolve;
    });
    for (const record of records) {
      this.#flights.set(record, { sent: sent.get(record), failed });
      this.#failed.delete(record);
    }
    const finish = () => {
      const refused = operation.successful ? operation.failed : records;
      for (const record of records) this.#flights.delete(record);
      for (const record of refused) this.#failed.add(record);
      this.#finish(operation, creations);
      if (this.#store.undoRefused) this.#undo(operation, sent);
      const isOwed = records.filter((record) => this.#owed.delete(record)).length > 0;
      const isAwaited = records.filter((record) => this.#awaited.delete(record)).length > 0;
      if (isAwaited || (isOwed && this.#store.autoSync)) void this.#store.sync();
      settle(new Set(refused));
    };
    this.#store.proxy.doRequest(operation, finish, this.#store);
    return (await failed).size === 0;
  }

  #beginCreation(records: readonly R[]): Creation<R>[] {
    this.#creating++;
    const formerly = this.#store.allRecords;
    return records.map((record) => ({ record, sent: record.copy(), snapshot: record.snapshot(), formerly }));
  }

  #finish(operation: Operation<R>, creations: readonly Creation<R>[]): void {
    const store = this.#store;
    const { action, records, successful } = operation;
    if (action === 'create') {
      this.#lost.note(operation, creations);
      if (successful) for (const record of records) this.#unite(record, operation.order);
      store.onCreateRecords(records, operation, successful);
      this.#endCreation();
    }
    if (action === 'update') store.onUpdateRecords(records, operation, successful);
    if (action === 'destroy') {
      if (successful) for (const record of records) this.removed.delete(record);
      store.onDestroyRecords(records, operation, successful);
      this.#putBack(operation);
    }
    if (successful) store.fire('write', store, operation);
  }

  /** Goes back to what the server holds; where that is uncertain, the list is loaded anew. */
  #undo(operation: Operation<R>, sent: ReadonlyMap<R, Snapshot>): void {
    const store = this.#store;
    const { action, failed } = operation;
    if (failed.length === 0) return;
    if (action === 'create') {
      const refused = failed.filter((record) => !this.#lost.has(record));
      for (const record of refused) this.removed.delete(record);
      store.remove(refused, true);
      return;
    }
    for (const record of failed) {
      const snapshot = sent.get(record);
      if (snapshot) record.undo(snapshot);
    }
    store.remove(
      failed.filter((record) => operation.errorOf(record)?.code === ErrorCodeNoSuchEntity),
      true,
    );
    if (!store.remoteSort) store.sort();
    const isUnknown = !operation.aborted && failed.some((record) => isUncertain(operation.errorOf(record)));
    if (isUnknown) void store.reload(true, { quiet: true });
  }

  /** Something else may have brought the new record before this answer: a load, or the notice of the change. */
  #unite(record: R, order: number): void {
    const store = this.#store;
    if (this.#removedMeanwhile.has(record.id)) store.remove(record, true);
    const twin = store.allRecords.find((other) => other !== record && other.id === record.id);
    if (!twin) return;
    const isInUse = twin.dirty || this.isBusy(twin) || twin.isSavedSince(order);
    if (isInUse) twin.set(record.getChanges());
    store.remove(isInUse ? record : twin, true);
  }

  #endCreation(): void {
    if (--this.#creating > 0) return;
    this.#removedMeanwhile.clear();
    for (const run of this.#afterCreation.splice(0)) run();
  }

  /** Puts records back whose removal failed, unless the server says that they are gone anyway. */
  #putBack(operation: Operation<R>): void {
    const store = this.#store;
    const back: [record: R, removal: Removal<R>][] = [];
    for (const record of operation.failed) {
      const removal = this.removed.get(record);
      this.removed.delete(record);
      this.#removedMeanwhile.delete(record.id);
      const isGone = operation.errorOf(record)?.code === ErrorCodeNoSuchEntity;
      if (removal && !isGone && !store.getById(record.id)) back.push([record, removal]);
    }
    // the list may show another folder or page by now, so the server is asked what belongs there
    if (back.some(([, { question }]) => question !== store.question)) void store.reload(true);
    else for (const [record, { formerly }] of back) store.putBack(record, this.#placeOf(record, formerly));
  }

  /** Behind the nearest record before it that is still there, perhaps loaded anew. */
  #placeOf(record: R, formerly: readonly R[]): number {
    const store = this.#store;
    const before = formerly.slice(0, formerly.indexOf(record)).reverse();
    for (const { id } of before) {
      const other = store.getById(id);
      const place = other ? store.indexOf(other) : -1;
      if (place >= 0) return place + 1;
    }
    return 0;
  }
}
