import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type { Model } from './Model.ts';
import { Operation } from './Operation.ts';
import type { Store } from './Store.ts';

/** Sends what a store has to write, and puts the list right when the server refuses. */
export class StoreWriter<out R extends Model> {
  /** Taken out of the list and yet to be deleted on the server, each with the list in which it stood. */
  readonly removed = new Map<R, readonly R[]>();
  readonly #updating = new Set<R>();
  /** Changed or removed while an earlier write of theirs is on its way. */
  readonly #owed = new Set<R>();
  /** Removed before the last load, so that their places mean nothing any more. */
  readonly #outdated = new WeakSet<R>();

  constructor(private readonly store: Store<R>) {}

  /**
   * Whether a write of the record is on its way. There is one at a time, so that an older value can't overtake a newer
   * one; what changes meanwhile follows the answer.
   */
  isBusy(record: R): boolean {
    return record.sending || this.#updating.has(record);
  }

  owe(record: R): void {
    this.#owed.add(record);
  }

  noteRemoval(records: R | readonly R[]): void {
    const formerly = this.store.records;
    for (const record of [records].flat() as R[]) {
      // one that is being created has to go as soon as the server has given it an id
      if (!record.stores.includes(this.store) || (record.phantom && !record.sending)) continue;
      this.removed.set(record, formerly);
      if (this.isBusy(record)) this.owe(record);
    }
  }

  /** The list holds other records now. */
  noteReplacement(): void {
    for (const record of this.removed.keys()) this.#outdated.add(record);
  }

  /** True when the server accepted everything. */
  async write(): Promise<boolean> {
    const { store } = this;
    const changes = {
      create: store.getNewRecords(),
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

  #send(action: 'create' | 'update' | 'destroy', records: R[]): Promise<boolean> {
    if (records.length === 0) return Promise.resolve(true);
    const operation = new Operation<R>(action, [...records]);
    if (action === 'update') for (const record of records) this.#updating.add(record);
    return new Promise((resolve) => {
      const finish = () => {
        for (const record of records) this.#updating.delete(record);
        this.#finish(operation);
        const isOwed = records.filter((record) => this.#owed.delete(record)).length > 0;
        if (isOwed && this.store.autoSync) void this.store.sync();
        resolve(operation.successful && operation.failed.length === 0);
      };
      this.store.proxy.doRequest(operation, finish, this.store);
    });
  }

  #finish(operation: Operation<R>): void {
    const { store } = this;
    const { action, records, successful } = operation;
    if (action === 'create') {
      // a load may have brought the new record before this answer came
      const ids = new Set(records.map((record) => record.id));
      store.remove(
        store.allRecords.filter((other) => ids.has(other.id) && !records.includes(other)),
        true,
      );
      store.onCreateRecords(records, operation, successful);
    }
    if (action === 'update') store.onUpdateRecords(records, operation, successful);
    if (action === 'destroy') {
      if (successful) for (const record of records) this.removed.delete(record);
      store.onDestroyRecords(records, operation, successful);
      this.#putBack(operation);
    }
    if (successful) store.fire('write', store, operation);
  }

  /** Removals that failed come back into the list, unless the server says that the record is gone anyway. */
  #putBack(operation: Operation<R>): void {
    const back: [record: R, formerly: readonly R[]][] = [];
    for (const record of operation.failed) {
      const formerly = this.removed.get(record);
      this.removed.delete(record);
      const isGone = operation.errorOf(record)?.code === ErrorCodeNoSuchEntity;
      if (formerly && !isGone) back.push([record, formerly]);
    }
    // the list may show another folder or page by now: the server knows what belongs there
    if (back.some(([record]) => this.#outdated.has(record))) void this.store.reload(true);
    else for (const [record, formerly] of back) this.store.putBack(record, this.#placeOf(record, formerly));
  }

  /** Behind the nearest record before it that is still there. */
  #placeOf(record: R, formerly: readonly R[]): number {
    const before = formerly.slice(0, formerly.indexOf(record)).findLast((other) => this.store.indexOf(other) >= 0);
    return before ? this.store.indexOf(before) + 1 : 0;
  }
}
