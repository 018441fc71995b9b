/*
 * Reads and writes of contact records go through one `doRequest`, which takes an operation, fills
 * in its outcome and then runs the callback. A read loads contacts from the shared cache, wraps
 * them in the model class, then filters, sorts and pages them here. A write goes to the cache's
 * writer, whose answers are matched to the records by index. The callback also runs after a failed
 * load or a refusal, so it has to look at the operation for the outcome.
 */
import { passes } from '../../../frame/data/filters.ts';
import type { ModelClass } from '../../../frame/data/Model.ts';
import type { Operation, OperationCallback, RecordProxy } from '../../../frame/data/Operation.ts';
import { comparisonOf } from '../../../frame/data/sorting.ts';
import type { ContactWrite } from './ContactWriter.ts';
import type { GlobalContact } from './GlobalContact.ts';
import { GlobalContactStore } from './GlobalContactStore.ts';

declare module '../../../frame/data/Operation.ts' {
  interface OperationOptions {
    /** An update of contacts that moves them, into the folder that the first one names. */
    isMove?: boolean;
    /** Travels with the change notices of a write of contacts. */
    args?: Record<string, unknown>;
  }
}

/** Lets stores and records of contacts read from the cache and write through it. A read takes `params.folderIds`. */
export class ContactProxy<R extends GlobalContact = GlobalContact> implements RecordProxy<R> {
  /** While it is set, it answers the reads. */
  prefetchCaller: RecordProxy<R> | undefined;
  readonly #model: ModelClass<R>;

  constructor(model: ModelClass<R>) {
    this.#model = model;
  }

  get globalStore(): GlobalContactStore {
    return GlobalContactStore.getInstance();
  }

  doRequest(operation: Operation<R>, callback?: OperationCallback<R>, scope?: unknown): unknown {
    const isRead = operation.action === 'read';
    if (isRead && this.prefetchCaller) return this.prefetchCaller.doRequest(operation, callback, scope);
    return (isRead ? this.#read(operation) : this.#write(operation)).then(() => callback?.call(scope, operation));
  }

  async #read(operation: Operation<R>): Promise<void> {
    const { params, filters, groupers, sorters, start = 0, limit = -1 } = operation;
    const folderIds = Array.isArray(params.folderIds) ? params.folderIds : [];
    const contacts = await this.globalStore.load({ fireBeforeLoad: true, folderIds });
    if (!contacts) return;
    // Paging comes last, so `total` counts all matches: with 60 matches, `start` 50 and `limit`
    // 25, the page has 10 records and `total` is 60. A negative limit takes everything from
    // `start` on. Groupers precede sorters, which keeps the members of a group together.
    const records = contacts
      .map((contact) => this.#model.from(contact))
      .filter((record) => filters.every((filter) => passes(record, filter)))
      .sort(comparisonOf([...groupers, ...sorters]));
    operation.resultSet = {
      records: records.slice(start, limit < 0 ? undefined : start + limit),
      total: records.length,
    };
    operation.successful = true;
  }

  async #write(operation: Operation<R>): Promise<void> {
    const records = [...operation.records];
    // Taken before the request, so that `accept` gets the state as it was sent, not as it is when
    // the answer comes.
    const snapshots = records.map((record) => record.snapshot());
    const isUpdate = operation.action === 'update';
    for (const record of records) record.sending = !isUpdate;
    const { contacts, refused } = await this.#send(operation);
    records.forEach((record, index) => {
      record.sending = false;
      const [saved, snapshot] = [contacts[index], snapshots[index]];
      // left in the record, a refused change would go out with its next one
      if (refused.has(index) && isUpdate) record.reject();
      // A refused or removed contact has no saved form, so its record keeps its id.
      if (!saved || !snapshot) return;
      // A move gives the contact a new id, and a create its first one.
      record.setId(saved.id);
      record.accept(snapshot);
      record.takeServerValues(saved);
    });
    operation.settle(
      new Map(records.flatMap((record, index) => (refused.has(index) ? [[record, refused.get(index)]] : []))),
    );
  }

  #send({ action, records, options }: Operation<R>): Promise<ContactWrite> {
    const { write } = this.globalStore;
    const settings = { data: options.args };
    const ids = records.map(({ id }) => id);
    if (action === 'create') return write.create(records.map(newContactOf), settings);
    if (action === 'destroy') return write.remove(ids, settings);
    if (action !== 'update') throw new Error(`Action ${action} is undefined.`);
    // The folder of the first record applies to all; those of the others are ignored.
    if (options.isMove) return write.move(ids, records[0]?.get('folderId') ?? '', settings);
    return write.update(records.map(changesOf), settings);
  }
}

const newContactOf = (record: GlobalContact) => record.getEngineValues(true);
const changesOf = (record: GlobalContact) => record.getEngineChanges();
