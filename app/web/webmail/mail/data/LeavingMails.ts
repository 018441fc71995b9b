import { Timer } from '../../../ui/timers.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import type { MailModel } from './MailModel.ts';
import type { MailStore } from './MailStore.ts';
import { mailWrites, type PendingMove } from './MailWrites.ts';
import { setPinned } from './mailCache.ts';
import { refreshMails } from './refresh.ts';

/** Removals within this time of each other share one request that refills the page. */
const REFILL_DELAY = 500;
/**
 * From this many missing rows on the refill is no longer put off, so that continuous deleting never empties the page.
 */
const BIG_GAP = 5;

interface Entry {
  move: PendingMove;
  done(): void;
  /** The `listKey` of the list from which the mails were removed, and of others that were seen to hold them. */
  keys: Set<string>;
  /** What the server has listed meanwhile may change when it removes these mails, so the page is read again then. */
  isMovingRows?: boolean;
}

/**
 * Moves and deletes the mails of a paged list optimistically: their rows go at once, then the page is refilled, and
 * only then is the request sent. While nothing is sent the server's list is unchanged, so the missing rows' positions
 * are known.
 *
 * Example: page 2 with a page size of 50 shows the positions 50 to 99 of 120 mails, and the user deletes 3 of them.
 * 1. The rows go: 47 are shown, the total reads 117, `missing` is 3. The server still lists 120.
 * 2. After 500 ms without another removal the refill reads 4 rows from position 99 (50 + 47 shown + 3 unsent - 1). The
 * first must be the last row shown, else the list has shifted and is reloaded; the other 3 are appended. `shownTotal`
 * turns the answer's total of 120 into 117.
 * 3. `Mails.remove` is sent. If the server refuses, the page is reloaded.
 */
export class LeavingMails {
  #entries: Entry[] = [];
  #waiting: Entry[] = [];
  /** The number of refill requests in flight; a newer one may start before the older has ended. */
  #reads = 0;
  #isUnsure = false;
  readonly #timer = new Timer(() => void this.#refill());
  readonly #page: MailStore;

  constructor(page: MailStore) {
    this.#page = page;
  }

  /** Moves mails to a folder, or deletes them without one. Gives those that the server refused to remove. */
  async leave(mails: readonly MailModel[], folderId?: string): Promise<readonly MailModel[]> {
    if (mails.length === 0) return [];
    const page = this.#page;
    const from = new Map(mails.map((mail) => [mail, mail.folderId]));
    const move = mailWrites.beginMove(
      mails.map(({ id }) => id),
      folderId,
      [...from.values()],
    );
    const entry: Entry = { move, keys: new Set([page.listKey]), done: () => undefined };
    const answer = new Promise<void>((resolve) => {
      entry.done = resolve;
    });
    this.#entries.push(entry);
    this.#waiting.push(entry);
    page.totalCount = Math.max(0, page.totalCount - page.takeRows(mails));
    for (const mail of mails) {
      if (folderId !== undefined) mail.show({ folderId });
      setPinned(mail, true);
    }
    this.settle();
    page.fire('localremove', page, page.getCount());

    await answer;
    // by the ids that were sent: another window may have moved a mail meanwhile, and it has a new one
    const staying = mails.filter((_, place) => move.staying.includes(move.ids[place]));
    if (staying.length > 0) {
      for (const mail of staying) if (move.ids.includes(mail.id)) mail.show({ folderId: from.get(mail) });
      await refreshMails(move.staying, true);
      if (!page.isList) page.add(staying);
    }
    // a mail that another client had already removed was subtracted from the total once too often
    const isOff = staying.length > 0 || move.hadGone || entry.isMovingRows || this.#isBeyondEnd;
    if (isOff && page.isList && entry.keys.has(page.listKey) && !page.destroyed) {
      // selected mails may still be shown on a page that is no more
      if (this.#isBeyondEnd) page.turnTo(this.#lastPage);
      // one answer may end several moves, and one read does for all of them
      for (const one of this.#entries) if (one.move.isOver) one.isMovingRows = false;
      await page.followOthers(); // a reload would turn to the page to which the selected mail has moved
    }
    for (const mail of mails) setPinned(mail, false);
    page.fire('afterloadrestofpage', page);
    if (windowMode.isInWindow && staying.length === 0) page.fire('removeDone', page);
    return staying;
  }

  /** Schedules the refill for the next pause in the removals, or sends the pending moves if no row is missing. */
  settle(): void {
    if (this.#timer.isPending && this.missing >= BIG_GAP && this.#page.getCount() > 0) return;
    if (this.#timer.isPending || this.#hasGap) this.#timer.restart(this.#page.getCount() > 0 ? REFILL_DELAY : 0);
    else if (this.#reads === 0) this.#sendMoves();
  }

  /** Before a reload: sends the pending moves first. The reload fills the gaps. */
  finish(): void {
    if (!this.#timer.isPending || this.#reads > 0) return;
    this.#timer.cancel();
    this.#sendMoves();
  }

  /** How many rows the page lacks. */
  get missing(): number {
    const { pageLength, pageSize, pageStart, totalCount } = this.#page;
    const count = this.#page.getCount();
    // the last page has been emptied: the page before it will be shown
    if (count === 0 && pageStart >= totalCount) return Math.min(pageSize, totalCount);
    return Math.max(0, Math.min(pageLength, totalCount - pageStart) - count);
  }

  /**
   * Others have changed the list. What the server says of it is certain only when it has answered to the removals that
   * are under way; true if there are any, and the page is read again then.
   */
  awaitAnswers(): boolean {
    const { listKey } = this.#page;
    const sent = this.#entries.filter(
      ({ keys, move }) => keys.has(listKey) && move.sentAt !== undefined && !move.isOver,
    );
    for (const entry of sent) entry.isMovingRows = true;
    return sent.length > 0;
  }

  /** An answer's total without the mails that are already hidden from the user. `listed` are the ids in the answer. */
  shownTotal(total: number, listed: ReadonlySet<string>, readOrder: number, isRefill: boolean): number {
    const { listKey } = this.#page;
    this.#entries = this.#entries.filter(({ move }) => !move.isOver || isAfter(move, readOrder));
    for (const { keys, move } of this.#entries) if (move.ids.some((id) => listed.has(id))) keys.add(listKey);
    const own = this.#entries.filter(({ keys }) => keys.has(listKey));
    const counted = own.filter(({ move }) => isAfter(move, readOrder));
    const isListed = ({ move }: Entry) => move.ids.every((id) => listed.has(id));
    for (const entry of isRefill ? counted : own) {
      const { isOver, sentAt } = entry.move;
      if (isListed(entry)) continue;
      // the server may have handled two concurrent requests in either order
      entry.isMovingRows ||= !isRefill || sentAt !== undefined;
      this.#isUnsure ||= isOver;
    }
    // the few rows of a refill don't say whether the server still counts the mails whose removal is under way
    if (isRefill && !own.every((entry) => counted.includes(entry) || isListed(entry))) return this.#page.totalCount;
    const hidden = new Set([
      ...counted.flatMap(({ move }) => move.ids),
      ...[...listed].filter((id) => mailWrites.isLeaving(id)),
    ]);
    return Math.max(0, total - hidden.size);
  }

  /** After a load: refills the gaps that hidden mails left, or reloads when the answer crossed a move. */
  afterAnswer(isShort: boolean): void {
    if (this.#isUnsure) void this.#page.reload(true);
    else if (isShort && this.missing > 0) this.settle();
    this.#isUnsure = false;
  }

  destroy(): void {
    this.finish();
    this.#timer.destroy();
  }

  /** A running reload fills the gaps itself, and a refill would supersede it. */
  get #hasGap(): boolean {
    return this.missing > 0 && !this.#page.isBeingRead;
  }

  get #lastPage(): number {
    return Math.max(1, Math.ceil(this.#page.totalCount / this.#page.pageSize));
  }

  get #isBeyondEnd(): boolean {
    const { currentPage, pageStart, totalCount } = this.#page;
    return currentPage > this.#lastPage && pageStart >= totalCount;
  }

  async #refill(): Promise<void> {
    const page = this.#page;
    if (!this.#hasGap) {
      this.#sendMoves();
      return;
    }
    const isGone = page.getCount() === 0 && this.#isBeyondEnd;
    if (isGone) page.turnTo(this.#lastPage);

    const own = this.#entries.filter(({ keys, move }) => keys.has(page.listKey) && !move.isOver);
    const count = (isSent: boolean) =>
      own.filter(({ move }) => (move.sentAt !== undefined) === isSent).flatMap(({ move }) => move.ids).length;
    const sent = count(true);
    const before = isGone ? 0 : page.getCount() + count(false);
    // one row of overlap shows whether the server's list has shifted
    const overlap = before > 0 ? 1 : 0;
    const last = page.getAt(page.getCount() - 1)?.id ?? '';
    const start = page.pageStart + before - overlap;
    this.#reads++;
    // the server may still list the mails whose move is in flight
    const found = await page.readRest(start, this.missing + sent + overlap);
    this.#reads--;
    if (this.#reads > 0 || this.#timer.isPending) return;
    this.#sendMoves();
    // only this answer may have told that others have left nothing on the last page
    if (this.#isBeyondEnd) this.settle();
    const [first = ''] = found ?? [];
    // mails whose move is in flight may still stand before the last row shown
    const isInOrder = found?.slice(0, sent + 1).includes(last) || mailWrites.isLeaving(first);
    // another client has added or removed mails, and the change notice hasn't come yet
    if (found && overlap > 0 && !isInOrder && !this.awaitAnswers()) void page.followOthers();
  }

  #sendMoves(): void {
    const waiting = this.#waiting.splice(0);
    if (waiting.length === 0) return;
    this.#page.fire('beforeloadrestofpage', this.#page);
    mailWrites.sendMoves(waiting);
  }
}

/** Whether the move was sent after a read, or is still unsent. */
function isAfter({ sentAt }: PendingMove, readOrder: number): boolean {
  return sentAt === undefined || sentAt > readOrder;
}
