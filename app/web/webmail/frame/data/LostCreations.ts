import { isUncertain } from '../../api/calls/attempt.ts';
import type { ListStore } from './ListStore.ts';
import type { Model, Snapshot } from './Model.ts';
import type { Operation } from './Operation.ts';

/** A new record as it was sent, and the list as it was then. */
export interface Creation<R extends Model> {
  record: R;
  sent: R;
  snapshot: Snapshot;
  formerly: readonly R[];
}

/**
 * New records that the server may or may not have, because the answer to their creation was lost. Sending them again
 * could duplicate them, and not sending them could lose them with the window, since the list shows them like all
 * others. So they are searched in the server's list before they are sent again.
 */
export class LostCreations<out R extends Model> {
  /** With the ids of records that are others. */
  readonly #creations = new Map<R, Creation<R> & { others: Set<string> }>();
  readonly #store: ListStore<R>;

  constructor(store: ListStore<R>) {
    this.#store = store;
  }

  note(operation: Operation<R>, creations: readonly Creation<R>[]): void {
    for (const creation of creations) {
      const { record, formerly } = creation;
      const isLost = operation.failed.includes(record) && isUncertain(operation.errorOf(record));
      if (isLost) this.#creations.set(record, { ...creation, others: new Set(formerly.map(({ id }) => id)) });
    }
  }

  has(record: R): boolean {
    return this.#creations.has(record);
  }

  /** They as they were sent: by now the user may have changed them. */
  sentVersions(records: readonly R[]): R[] {
    return records.flatMap((record) => this.#creations.get(record)?.sent ?? []);
  }

  /** The server doesn't hold them. */
  forget(records: readonly R[]): void {
    for (const record of records) this.#creations.delete(record);
  }

  /** Finds them among the records of a read and gives them their ids. What was changed since stays to be saved. */
  recognise(loaded: readonly R[]): Creation<R>[] {
    const found: Creation<R>[] = [];
    for (const [record, creation] of this.#creations) {
      if (!record.stores.includes(this.#store)) continue; // an editor may hold it, and save it again
      const { sent, snapshot, others } = creation;
      const itself = loaded.find((one) => !others.has(one.id) && !this.#isOwn(one.id) && sent.isLike(one));
      if (!itself) {
        for (const { id } of loaded) others.add(id);
        continue;
      }
      this.#creations.delete(record);
      record.setId(itself.id);
      record.accept(snapshot);
      found.push(creation);
    }
    return found;
  }

  /** Another one that this window has made. */
  #isOwn(id: string): boolean {
    return this.#store.getById(id)?.isCreatedSince(0) ?? false;
  }
}
