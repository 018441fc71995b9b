import {
  ErrorCodeCommunicationFailure,
  ErrorCodeInternalError,
  ErrorCodeMultiServerBackendMaintenance,
  ErrorCodeTimedout,
} from '../../api/catalogue/consts.ts';
import type { ListStore } from './ListStore.ts';
import type { Model, ModelClass, Snapshot } from './Model.ts';
import type { Operation } from './Operation.ts';

/** After these, or without any code, the server may have done its work all the same. */
const OPEN_OUTCOMES = new Set<number | undefined>([
  undefined,
  ErrorCodeCommunicationFailure,
  ErrorCodeTimedout,
  ErrorCodeMultiServerBackendMaintenance,
  ErrorCodeInternalError,
]);

/** A new record as it was sent, and the list as it was then. */
export interface Creation<R extends Model> {
  record: R;
  sent: R;
  snapshot: Snapshot;
  formerly: readonly R[];
}

/**
 * New records of which nobody knows whether the server holds them, because the answer to their creation was lost. To
 * send them again would double them, and to leave them to the user would lose them with the window, since the list shows
 * them like all others. So they are looked for in what the server lists before they are sent again.
 */
export class LostCreations<out R extends Model> {
  readonly #creations = new Map<R, Creation<R>>();

  constructor(private readonly store: ListStore<R>) {}

  note(operation: Operation<R>, creations: readonly Creation<R>[]): void {
    for (const creation of creations) {
      const { record } = creation;
      const isOpen = operation.failed.includes(record) && OPEN_OUTCOMES.has(operation.errorOf(record)?.code);
      if (isOpen) this.#creations.set(record, creation);
    }
  }

  has(record: R): boolean {
    return this.#creations.has(record);
  }

  /** The server doesn't hold them. */
  forget(records: readonly R[]): void {
    for (const record of records) this.#creations.delete(record);
  }

  /** Gives those their ids that are among the records of a read; what was changed since stays to be saved. */
  recognise(loaded: readonly R[]): void {
    for (const { record, sent, snapshot, formerly } of [...this.#creations.values()]) {
      const known = new Set(formerly.map(({ id }) => id));
      const found = loaded.find((other) => !known.has(other.id) && !this.#isOwn(other.id) && isLike(sent, other));
      if (!found) continue;
      this.#creations.delete(record);
      record.setId(found.id);
      record.accept(snapshot);
    }
  }

  /** Another one that this window has made. */
  #isOwn(id: string): boolean {
    return this.store.getById(id)?.isCreatedSince(0) ?? false;
  }
}

/** Whether the server lists the values that were sent. Only plain ones count: it completes lists and objects. */
function isLike(sent: Model, listed: Model): boolean {
  const { fields, idProperty } = sent.constructor as ModelClass;
  const pairs = Object.keys(listed.raw)
    .filter((name) => fields[name] && fields[name].persist !== false && name !== idProperty)
    .map((name) => [sent.value(name), listed.value(name)])
    .filter((pair) => pair.every((value) => value !== undefined && value !== null && typeof value !== 'object'));
  return pairs.length > 0 && pairs.every(([own, other]) => own === other);
}
