import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { AggregateOperation, type Batch } from '../../frame/data/AggregateOperation.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import { TemporaryStorage } from '../../frame/data/TemporaryStorage.ts';
import { sendTransfer, sendWrite } from './mailCall.ts';

/** Changes within this time of each other are sent in one request. */
const QUIET_TIME = 500;
/** The server may go on listing a mail for a while after it has left. */
const GONE_LIFETIME = 120_000;

export type MailChanges = Omit<api.Mail, 'id'>;

/** The changes of one mail in a batch. */
export interface MailWrite {
  changes: MailChanges;
  /** The values before the optimistic update. */
  before: MailChanges;
  /** By how much the folder's unread count was adjusted for this change, and when, by `performance.now()`. */
  counted?: { by: number; at: number };
}

export interface MailWritesEvents extends SourceEvents {
  /** The server has refused changes, and holds other values than the client shows. */
  refused: [writes: ReadonlyMap<string, MailWrite>];
  /** These mails had been deleted or moved elsewhere before the changes came, or the move, which has no `MailWrite`. */
  gone: [writes: ReadonlyMap<string, MailWrite | undefined>];
}

/** A move or deletion of several mails, from the moment they are hidden until the server has answered. */
export class PendingMove {
  /** When the request went out, in the order of all reads and writes. */
  sentAt: number | undefined;
  isOver = false;
  /** The mails that the server refused to move or delete. */
  staying: readonly string[] = [];
  /** Some of the mails no longer existed. */
  hadGone = false;

  constructor(
    readonly ids: readonly string[],
    readonly folderId: string | undefined,
    readonly sourceIds: readonly (string | undefined)[],
  ) {}
}

type Done = (refused: readonly string[]) => void;

export interface QueuedMove {
  readonly move: PendingMove;
  done(): void;
}

/**
 * The queue of the window's mail writes (`mailWrites`). Flag changes are batched. A move waits until the server has
 * answered all earlier changes of its mails, because it gives them new ids.
 */
export class MailWrites extends Source {
  declare readonly events: MailWritesEvents;

  /** Batches that are collecting, in flight, or answered while an older read is still in flight. */
  readonly #sets: SetBatch[] = [];
  /** Batches that wait for an earlier write of the same mails, so that requests can't overtake each other. */
  readonly #held: SetBatch[] = [];
  readonly #set = new AggregateOperation(() => this.#openSet(), QUIET_TIME);
  readonly #remove = new AggregateOperation(() => new RemoveBatch((ids) => this.#sendRemoval(ids)), QUIET_TIME);
  readonly #reads = new Set<number>();

  readonly #moves = new Set<PendingMove>();
  readonly #waiting: QueuedMove[] = [];
  readonly #gone = new TemporaryStorage<true>(GONE_LIFETIME);

  /**
   * Queues a change of a mail; later values replace earlier ones. Gives the mail's id, which is a new one after a
   * change of folder, or nothing when the server has refused.
   */
  set(
    id: string,
    changes: MailChanges,
    before: MailChanges = {},
    counted?: MailWrite['counted'],
  ): Promise<string | undefined> {
    return new Promise((resolve) => this.#set.add(id, { changes, before, counted }, resolve));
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

  /** Hides mails that are about to be moved, or deleted when there is no folder. `sendMoves` sends the request. */
  beginMove(ids: readonly string[], folderId?: string, sourceIds: PendingMove['sourceIds'] = []): PendingMove {
    const move = new PendingMove(ids, folderId, sourceIds);
    this.#moves.add(move);
    return move;
  }

  /** Sends pending moves, one request per target folder. `done` runs when the server has answered. */
  sendMoves(leaving: readonly QueuedMove[]): void {
    for (const { move, done } of leaving) if (move.isOver) done(); // `sendAll` has sent it already
    this.#waiting.push(...leaving.filter(({ move }) => !move.isOver));
    this.#release();
  }

  /** Notes mails that another client has moved or deleted, which an older read may still list. */
  noteGone(ids: readonly string[]): void {
    for (const id of ids) this.#gone.put(id, true);
  }

  /** Whether the mail is moved or deleted, or about to be, even if the server still lists it. */
  isLeaving(id: string): boolean {
    if (this.#gone.get(id)) return true;
    for (const { ids } of this.#moves) if (ids.includes(id)) return true;
    return false;
  }

  /** Whether writes are unsent. The change feed pauses meanwhile, so that it doesn't undo optimistic updates. */
  hasOperations(): boolean {
    return this.#set.hasOperations() || this.#held.length > 0 || this.#remove.hasOperations();
  }

  /** Sends the collected changes now. */
  enforceSend(): void {
    this.#remove.enforceSend();
    this.#set.enforceSend();
  }

  /** Sends everything at once, without waiting for earlier answers: before a logout or unload. */
  sendAll(): void {
    for (const move of this.#moves) {
      if (move.sentAt !== undefined) continue;
      move.sentAt = nextOrder();
      this.#end(move);
      const { ids, folderId } = move;
      // in one request with the flags, so that the two can't overtake each other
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

  /** Applies to a loaded mail the optimistic updates that the server hadn't confirmed when the read was sent. */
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
    const { gone, refused, results } = await sendWrite('Mails.set', { mails: sent });
    if (gone.size > 0) this.fire('gone', new Map([...mails].filter((_, place) => gone.has(place))));

    const back = new Map([...mails].filter((_, place) => refused.has(place)));
    for (const [id, { before }] of back) {
      mails.delete(id);
      // later batches took the refused values as their `before`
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
    const { refused } = await sendWrite('Mails.remove', { ids: [...ids] });
    return ids.filter((_, place) => refused.has(place));
  }

  /** Sends the moves whose mails have no unanswered flag changes, one request per target folder. */
  #release(): void {
    const isWritten = (id: string) => this.#sets.some((batch) => !batch.answeredAt && batch.mails.has(id));
    const ready = this.#waiting.filter(({ move: { folderId, ids } }) => folderId === undefined || !ids.some(isWritten));
    for (const entry of ready) this.#waiting.splice(this.#waiting.indexOf(entry), 1);
    for (const target of new Set(ready.map(({ move }) => move.folderId))) {
      void this.#sendMove(
        target,
        ready.filter(({ move }) => move.folderId === target),
      );
    }
  }

  async #sendMove(folderId: string | undefined, group: readonly QueuedMove[]): Promise<void> {
    const ids = [...new Set(group.flatMap(({ move }) => move.ids))];
    for (const { move } of group) move.sentAt = nextOrder();
    const { gone, refused } =
      folderId === undefined
        ? await sendWrite('Mails.remove', { ids })
        : await sendTransfer(
            'Mails.move',
            { ids, folder: folderId },
            group.flatMap(({ move }) => move.sourceIds),
          );
    const staying = new Set(ids.filter((_, place) => refused.has(place)));
    if (gone.size > 0) this.fire('gone', new Map([...gone].map((place) => [ids[place], undefined])));
    for (const { move, done } of group) {
      move.staying = move.ids.filter((id) => staying.has(id));
      move.hadGone = gone.size > 0;
      this.#end(move);
      done();
    }
  }

  #end(move: PendingMove): void {
    move.isOver = true;
    this.#moves.delete(move);
    this.noteGone(move.ids.filter((id) => !move.staying.includes(id)));
  }
}

export const mailWrites = new MailWrites();

/** The changes of one request, merged per mail. */
class SetBatch implements Batch<[id: string, write: MailWrite, done: (newId?: string) => void]> {
  readonly mails = new Map<string, MailWrite>();
  readonly waiting: { id: string; done: (newId?: string) => void }[] = [];
  /** When the answer came: reads that were sent earlier may not know of the changes. */
  answeredAt: number | undefined;

  readonly #send: (batch: SetBatch) => void;

  constructor(send: (batch: SetBatch) => void) {
    this.#send = send;
  }

  add(id: string, { before, changes, counted }: MailWrite, done: (newId?: string) => void): void {
    this.waiting.push({ id, done });
    const earlier = this.mails.get(id);
    this.mails.set(id, {
      changes: { ...earlier?.changes, ...changes },
      before: { ...before, ...earlier?.before },
      counted: counted ? { ...counted, by: counted.by + (earlier?.counted?.by ?? 0) } : earlier?.counted,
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
