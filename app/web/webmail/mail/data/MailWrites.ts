import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { AggregateOperation, type Batch } from '../../frame/data/AggregateOperation.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import { TemporaryStorage } from '../../frame/data/TemporaryStorage.ts';
import { sendTransfer, sendWrite } from './mailCall.ts';

/** Clicks that follow each other faster than this travel together. */
const QUIET_TIME = 500;
/** The server may go on listing a mail for a while after it has left. */
const GONE_LIFETIME = 120_000;

export type MailChanges = Omit<api.Mail, 'id'>;

/** The changes of one mail in a batch. */
export interface MailWrite {
  changes: MailChanges;
  /** What the client showed before. */
  before: MailChanges;
  /** When the folder's unread count has followed, by `performance.now()`. */
  countedAt?: number;
}

export interface MailWritesEvents extends SourceEvents {
  /** The server has refused changes, and holds other values than the client shows. */
  refused: [writes: ReadonlyMap<string, MailWrite>];
}

/** Mails that leave their folder together: to another one, or for good. */
export class Departure {
  /** When the request went out, in the order of all reads and writes. */
  sentAt: number | undefined;
  isOver = false;
  /** Those that the server has refused to let go. */
  staying: readonly string[] = [];
  /** Some had left before. */
  hadGone = false;

  constructor(
    readonly ids: readonly string[],
    readonly folderId: string | undefined,
    readonly sourceId: string | undefined,
  ) {}
}

type Done = (refused: readonly string[]) => void;

export interface Leaving {
  readonly departure: Departure;
  done(): void;
}

/**
 * What the user does to mails, on its way to the server. Changes of flags are gathered; a move leaves when the server has
 * answered all earlier changes of its mails, because they get new ids by it. There is one for the window: `mailWrites`.
 */
export class MailWrites extends Source {
  declare readonly events: MailWritesEvents;

  /** Open, on their way, or answered while an older read is still on its way. */
  readonly #sets: SetBatch[] = [];
  /** They wait for the answer to earlier changes of their mails, which might overtake them otherwise. */
  readonly #held: SetBatch[] = [];
  readonly #set = new AggregateOperation(() => this.#openSet(), QUIET_TIME);
  readonly #remove = new AggregateOperation(() => new RemoveBatch((ids) => this.#sendRemoval(ids)), QUIET_TIME);
  readonly #reads = new Set<number>();

  readonly #announced = new Set<Departure>();
  readonly #waiting: Leaving[] = [];
  readonly #gone = new TemporaryStorage<true>(GONE_LIFETIME);

  /**
   * Writes fields of a mail; later values take the place of earlier ones. Gives the mail's id, which is a new one when
   * its folder has changed; nothing when the server has refused.
   */
  set(id: string, changes: MailChanges, before: MailChanges = {}, countedAt?: number): Promise<string | undefined> {
    return new Promise((resolve) => this.#set.add(id, { changes, before, countedAt }, resolve));
  }

  /** Deletes a mail for good that is in no list, such as a discarded draft; false when the server has refused. */
  remove(id: string): Promise<boolean> {
    this.#gone.put(id, true);
    return new Promise((resolve) => {
      this.#remove.add(id, (refused) => {
        const isStaying = refused.includes(id);
        if (isStaying) this.#gone.remove(id);
        resolve(!isStaying);
      });
    });
  }

  /** Hides mails that are about to leave; without a folder they are deleted. `depart` then sends them off. */
  announce(ids: readonly string[], folderId?: string, sourceId?: string): Departure {
    const departure = new Departure(ids, folderId, sourceId);
    this.#announced.add(departure);
    return departure;
  }

  /** Sends mails off, one request for each folder. `done` runs when the server has answered. */
  depart(leaving: readonly Leaving[]): void {
    for (const { departure, done } of leaving) if (departure.isOver) done(); // the page was about to close
    this.#waiting.push(...leaving.filter(({ departure }) => !departure.isOver));
    this.#release();
  }

  /** Somebody else has moved or deleted mails, of which an older read may not know. */
  noteGone(ids: readonly string[]): void {
    for (const id of ids) this.#gone.put(id, true);
  }

  /** Whether the mail has left its folder, whatever a list still says. */
  isLeaving(id: string): boolean {
    if (this.#gone.get(id)) return true;
    for (const { ids } of this.#announced) if (ids.includes(id)) return true;
    return false;
  }

  /** The change feed waits for these, so that it brings no news of what the user has just changed. */
  hasOperations(): boolean {
    return this.#set.hasOperations() || this.#held.length > 0 || this.#remove.hasOperations();
  }

  /** Sends what is gathered. */
  enforceSend(): void {
    this.#remove.enforceSend();
    this.#set.enforceSend();
  }

  /** The same when nobody will be there to see the answers: nothing waits for another. */
  sendAll(): void {
    for (const departure of this.#announced) {
      if (departure.sentAt !== undefined) continue;
      departure.sentAt = nextOrder();
      this.#end(departure);
      const { ids, folderId } = departure;
      // with the flags in one request, which can't overtake itself
      if (folderId !== undefined) for (const id of ids) this.set(id, { folderId });
      else for (const id of ids) void this.remove(id);
    }
    for (const { done } of this.#waiting.splice(0)) done();
    this.enforceSend();
    for (const batch of this.#held.splice(0)) void this.#sendSet(batch);
  }

  // Reads

  readBegins(order: number): void {
    this.#reads.add(order);
  }

  readEnds(order: number): void {
    this.#reads.delete(order);
    const oldest = Math.min(...this.#reads);
    for (const batch of this.#sets.filter(({ answeredAt }) => answeredAt && answeredAt < oldest)) this.#forget(batch);
  }

  /** Puts what the server doesn't know yet, or didn't when the read went out, into a mail that was read. */
  applyTo(mail: Record<string, unknown>, readOrder: number): void {
    for (const { answeredAt, mails } of this.#sets) {
      if (answeredAt !== undefined && answeredAt < readOrder) continue;
      Object.assign(mail, mails.get(String(mail.id))?.changes);
    }
  }

  #openSet(): SetBatch {
    const batch = new SetBatch((full) => {
      this.#held.push(full);
      this.#sendHeld();
    });
    this.#sets.push(batch);
    return batch;
  }

  #sendHeld(): void {
    for (const batch of [...this.#held]) {
      const earlier = this.#sets.slice(0, this.#sets.indexOf(batch)).filter(({ answeredAt }) => !answeredAt);
      if (earlier.some(({ mails }) => [...mails.keys()].some((id) => batch.mails.has(id)))) continue;
      this.#held.splice(this.#held.indexOf(batch), 1);
      void this.#sendSet(batch);
    }
  }

  async #sendSet(batch: SetBatch): Promise<void> {
    const { mails } = batch;
    const ids = [...mails.keys()];
    const sent = Array.from(mails, ([id, { changes }]) => ({ id, ...changes }));
    const { refused, results } = await sendWrite('Mails.set', { mails: sent }, sent.length);

    const back = new Map([...mails].filter((_, place) => refused.has(place)));
    for (const [id, { before }] of back) {
      mails.delete(id);
      // what later changes found was never true
      for (const later of this.#sets) Object.assign(later.mails.get(id)?.before ?? {}, before);
    }
    batch.answeredAt = nextOrder();
    if (this.#reads.size === 0) this.#forget(batch);
    this.#sendHeld();
    this.#release();

    if (back.size > 0) this.fire('refused', back);
    const newIds = new Map(results.map(({ id, inputIndex = -1 }) => [ids[inputIndex], id]));
    for (const { done, id } of batch.waiting) done(back.has(id) ? undefined : newIds.get(id) || id);
  }

  #forget(batch: SetBatch): void {
    this.#sets.splice(this.#sets.indexOf(batch), 1);
  }

  async #sendRemoval(ids: readonly string[]): Promise<readonly string[]> {
    const { refused } = await sendWrite('Mails.remove', { ids: [...ids] }, ids.length);
    return ids.filter((_, place) => refused.has(place));
  }

  /** Sends the departures that wait for nothing any more, one request for each folder. */
  #release(): void {
    const isWritten = (id: string) => this.#sets.some((batch) => !batch.answeredAt && batch.mails.has(id));
    const ready = this.#waiting.filter(
      ({ departure: { folderId, ids } }) => folderId === undefined || !ids.some(isWritten),
    );
    for (const entry of ready) this.#waiting.splice(this.#waiting.indexOf(entry), 1);
    for (const target of new Set(ready.map(({ departure }) => departure.folderId))) {
      void this.#sendOff(
        target,
        ready.filter(({ departure }) => departure.folderId === target),
      );
    }
  }

  async #sendOff(folderId: string | undefined, group: readonly Leaving[]): Promise<void> {
    const ids = [...new Set(group.flatMap(({ departure }) => departure.ids))];
    for (const { departure } of group) departure.sentAt = nextOrder();
    const { hadGone, refused } =
      folderId === undefined
        ? await sendWrite('Mails.remove', { ids }, ids.length)
        : await sendTransfer('Mails.move', { ids, folder: folderId }, group[0]?.departure.sourceId);
    const staying = new Set(ids.filter((_, place) => refused.has(place)));
    for (const { departure, done } of group) {
      departure.staying = departure.ids.filter((id) => staying.has(id));
      departure.hadGone = hadGone;
      this.#end(departure);
      done();
    }
  }

  #end(departure: Departure): void {
    departure.isOver = true;
    this.#announced.delete(departure);
    this.noteGone(departure.ids.filter((id) => !departure.staying.includes(id)));
  }
}

export const mailWrites = new MailWrites();

/** Changes that travel together, one entry a mail. */
class SetBatch implements Batch<[id: string, write: MailWrite, done: (newId?: string) => void]> {
  readonly mails = new Map<string, MailWrite>();
  readonly waiting: { id: string; done: (newId?: string) => void }[] = [];
  /** When the answer came: reads that were sent earlier may not know of the changes. */
  answeredAt: number | undefined;

  readonly #send: (batch: SetBatch) => void;

  constructor(send: (batch: SetBatch) => void) {
    this.#send = send;
  }

  add(id: string, { before, changes, countedAt }: MailWrite, done: (newId?: string) => void): void {
    this.waiting.push({ id, done });
    const earlier = this.mails.get(id);
    this.mails.set(id, {
      changes: { ...earlier?.changes, ...changes },
      before: { ...before, ...earlier?.before },
      countedAt: countedAt ?? earlier?.countedAt,
    });
  }

  hasOperations(): boolean {
    return this.mails.size > 0;
  }

  run(): void {
    this.#send(this);
  }
}

class RemoveBatch implements Batch<[id: string, done: Done]> {
  readonly #ids = new Set<string>();
  readonly #waiting: Done[] = [];
  readonly #send: (ids: readonly string[]) => Promise<readonly string[]>;

  constructor(send: (ids: readonly string[]) => Promise<readonly string[]>) {
    this.#send = send;
  }

  add(id: string, done: Done): void {
    this.#ids.add(id);
    this.#waiting.push(done);
  }

  hasOperations(): boolean {
    return this.#ids.size > 0;
  }

  run(): void {
    void this.#send([...this.#ids]).then((refused) => {
      for (const done of this.#waiting) done(refused);
    });
  }
}
