import { Timer } from '../../../ui/timers.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { setAwaited } from './heldMails.ts';
import type { MailModel } from './MailModel.ts';
import type { MailStore } from './MailStore.ts';
import { type Departure, mailWrites } from './MailWrites.ts';
import { refreshMails } from './refresh.ts';

/** Removals that follow each other faster than this cost one read of the rows that come after. */
const REFILL_DELAY = 500;
/** With so many rows missing it is time, so that nobody who deletes without a pause comes to the end of the page. */
const BIG_GAP = 5;

interface Entry {
  departure: Departure;
  done(): void;
  /** What the list showed when they left. */
  key: string;
  /** Another page was read meanwhile, whose rows move up when they go. */
  isMovingRows?: boolean;
}

/**
 * Mails that the user no longer sees and the server still lists. The page is filled up first: as long as nothing is sent,
 * it is known where the missing rows stand.
 */
export class LeavingMails {
  #entries: Entry[] = [];
  #waiting: Entry[] = [];
  /** A newer read of the same kind may be on its way before the older has ended. */
  #reads = 0;
  #isUnsure = false;
  readonly #timer = new Timer(() => void this.#refill());
  readonly #page: MailStore;

  constructor(page: MailStore) {
    this.#page = page;
  }

  /** Sends mails to a folder, or deletes them without one. Gives those that the server has kept, as it holds them. */
  async leave(mails: readonly MailModel[], folderId?: string): Promise<readonly MailModel[]> {
    if (mails.length === 0) return [];
    const page = this.#page;
    const key = page.listKey;
    const from = new Map(mails.map((mail) => [mail, mail.folderId]));
    const departure = mailWrites.announce(
      mails.map(({ id }) => id),
      folderId,
      mails[0]?.folderId,
    );
    const entry: Entry = { departure, key, done: () => undefined };
    const answer = new Promise<void>((resolve) => {
      entry.done = resolve;
    });
    this.#entries.push(entry);
    this.#waiting.push(entry);
    page.totalCount = Math.max(0, page.totalCount - page.takeRows(mails));
    for (const mail of mails) {
      if (folderId !== undefined) mail.show({ folderId });
      setAwaited(mail, true);
    }
    this.settle();
    page.fire('localremove', page, page.getCount());

    await answer;
    const staying = mails.filter(({ id }) => departure.staying.includes(id));
    if (staying.length > 0) {
      const isKnown = await refreshMails(departure.staying, true);
      if (!isKnown) for (const mail of staying) mail.show({ folderId: from.get(mail) });
      if (!page.isList) page.add(staying);
    }
    // what somebody else had removed before was never in the count
    const isOff = staying.length > 0 || departure.hadGone || entry.isMovingRows || this.#isBeyondEnd;
    if (isOff && page.isList && page.listKey === key && !page.destroyed) {
      if (this.#isBeyondEnd) page.turnTo(this.#lastPage);
      await page.reload(true);
    }
    for (const mail of mails) setAwaited(mail, false);
    page.fire('afterloadrestofpage', page);
    if (windowMode.isInWindow && staying.length === 0) page.fire('removeDone', page);
    return staying;
  }

  /** Fills the page up when the removals pause, or sends them off if no row is missing. */
  settle(): void {
    if (this.#timer.isPending && this.missing >= BIG_GAP && this.#page.getCount() > 0) return;
    if (this.#timer.isPending || this.#hasGap) this.#timer.restart(this.#page.getCount() > 0 ? REFILL_DELAY : 0);
    else if (this.#reads === 0) this.#sendOff();
  }

  /** Before the list is read anew: what is still to be sent goes first, and the gaps need no care of their own. */
  finish(): void {
    if (!this.#timer.isPending || this.#reads > 0) return;
    this.#timer.cancel();
    this.#sendOff();
  }

  /** How many rows the page lacks. */
  get missing(): number {
    const { pageLength, pageSize, pageStart, totalCount } = this.#page;
    if (pageSize <= 0) return 0;
    const count = this.#page.getCount();
    // the page itself has gone with its last mails: the one before takes its place
    if (count === 0 && pageStart >= totalCount) return Math.min(pageSize, totalCount);
    return Math.max(0, Math.min(pageLength, totalCount - pageStart) - count);
  }

  /** How many of the mails that an answer counts have left for the user. `listed` are the ids that it brings. */
  countIn(listed: ReadonlySet<string>, readOrder: number, isRefill: boolean): number {
    const { listKey } = this.#page;
    this.#entries = this.#entries.filter(({ departure }) => !departure.isOver || isAfter(departure, readOrder));
    const counted = this.#entries.filter(({ departure, key }) => key === listKey && isAfter(departure, readOrder));
    for (const entry of counted) {
      const { ids, isOver, sentAt } = entry.departure;
      if (ids.every((id) => listed.has(id))) continue;
      // of two requests that were on their way together, either may have come first
      entry.isMovingRows ||= !isRefill || sentAt !== undefined;
      this.#isUnsure ||= isOver;
    }
    return new Set([
      ...counted.flatMap(({ departure }) => departure.ids),
      ...[...listed].filter((id) => mailWrites.isLeaving(id)),
    ]).size;
  }

  /** After an answer: fills the page up where hidden mails have left gaps, and asks again where it can't be trusted. */
  afterAnswer(isShort: boolean): void {
    if (this.#isUnsure) void this.#page.reload(true);
    else if (isShort && this.missing > 0) this.settle();
    this.#isUnsure = false;
  }

  destroy(): void {
    this.finish();
    this.#timer.destroy();
  }

  /** A list that is being read anew needs no care, and the read mustn't be disturbed. */
  get #hasGap(): boolean {
    return this.missing > 0 && !this.#page.isBeingRead;
  }

  get #lastPage(): number {
    return Math.max(1, Math.ceil(this.#page.totalCount / this.#page.pageSize));
  }

  get #isBeyondEnd(): boolean {
    const { currentPage, pageSize, pageStart, totalCount } = this.#page;
    return pageSize > 0 && currentPage > this.#lastPage && pageStart >= totalCount;
  }

  async #refill(): Promise<void> {
    const page = this.#page;
    if (!this.#hasGap) {
      this.#sendOff();
      return;
    }
    const isGone = page.getCount() === 0 && this.#isBeyondEnd;
    if (isGone) page.turnTo(this.#lastPage);

    const own = this.#entries.filter(({ departure, key }) => key === page.listKey && !departure.isOver);
    const count = (isSent: boolean) =>
      own
        .filter(({ departure }) => (departure.sentAt !== undefined) === isSent)
        .flatMap(({ departure }) => departure.ids).length;
    const before = isGone ? 0 : page.getCount() + count(false);
    // the row before the gap comes along, to see whether the others stand where they should
    const overlap = before > 0 ? 1 : 0;
    const last = page.getAt(page.getCount() - 1)?.id;
    const start = page.pageStart + before - overlap;
    this.#reads++;
    // nobody knows yet whether the server still lists those that are on their way
    const found = await page.readRest(start, this.missing + count(true) + overlap);
    this.#reads--;
    if (this.#reads > 0 || this.#timer.isPending) return;
    this.#sendOff();
    const [first = ''] = found ?? [];
    // somebody else has added or removed mails, of which no word has come yet
    if (found && overlap > 0 && first !== last && !mailWrites.isLeaving(first)) void page.reload(true);
  }

  #sendOff(): void {
    const waiting = this.#waiting.splice(0);
    if (waiting.length === 0) return;
    this.#page.fire('beforeloadrestofpage', this.#page);
    mailWrites.depart(waiting);
  }
}

/** Whether the request went out after a read, or hasn't yet. */
function isAfter({ sentAt }: Departure, readOrder: number): boolean {
  return sentAt === undefined || sentAt > readOrder;
}
