import { isUncertain } from '../../api/calls/attempt.ts';
import type { CallError } from '../../api/calls/types.ts';
import type { Snapshot } from '../../frame/data/Model.ts';
import { Operation } from '../../frame/data/Operation.ts';
import type { Occurrence } from './Occurrence.ts';
import { readByIds, readDaysOf, send } from './reads.ts';

interface Creation {
  record: Occurrence;
  sent: Occurrence;
  snapshot: Snapshot;
}

/**
 * Creates events. The server answers with the id of the event, and the record needs that of its occurrence; so a
 * creation lasts until that has been read, and whatever the user does to the record meanwhile waits for it.
 */
export class Creations {
  readonly #running = new Set<Creation>();
  readonly #isStored: (id: string) => boolean;

  constructor(isStored: (id: string) => boolean) {
    this.#isStored = isStored;
  }

  /** Whether a loaded occurrence is one that is being created; if it were added, it would be there twice. */
  includes(loaded: Occurrence): boolean {
    for (const { record, sent } of this.#running) {
      if (record.phantom ? sent.isLike(loaded) : record.get('eventId') === loaded.get('eventId')) return true;
    }
    return false;
  }

  /** Sends the operation and settles it. */
  async run(operation: Operation<Occurrence>): Promise<void> {
    const creations = operation.records.map((record) => ({ record, sent: record.copy(), snapshot: record.snapshot() }));
    for (const creation of creations) this.#running.add(creation);
    const request = await send(new Operation('create', [...operation.records]));
    const errors = new Map<Occurrence, CallError | undefined>();
    await Promise.all(
      creations.map(async (creation) => {
        const { record } = creation;
        record.sending = true;
        if (!record.phantom) await this.#identify(record);
        else if (!request.aborted && isUncertain(request.errorOf(record))) await this.#lookFor(creation);
        if (record.phantom) errors.set(record, request.errorOf(record));
      }),
    );
    for (const creation of creations) {
      creation.record.sending = false;
      this.#running.delete(creation);
    }
    operation.aborted = request.aborted;
    operation.response = request.response;
    operation.settle(errors);
  }

  /** After a failure the record keeps the event's id, until a read of its days brings the occurrence. */
  async #identify(record: Occurrence): Promise<void> {
    record.put('eventId', record.id);
    const [loaded] = (await readByIds([record.id], true)).resultSet?.records ?? [];
    if (loaded) record.takeLoaded(loaded);
  }

  /** Mostly only the answer was lost: if the event is found at once, the user needn't save it again. */
  async #lookFor({ record, sent, snapshot }: Creation): Promise<void> {
    const { resultSet } = await readDaysOf([sent]);
    const found = resultSet?.records.find((loaded) => sent.isLike(loaded) && !this.#isStored(loaded.id));
    if (!found) return;
    record.accept(snapshot);
    record.takeLoaded(found);
  }
}
