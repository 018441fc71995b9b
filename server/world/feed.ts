import { createHash } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Clock } from './clock.ts';

interface Poll {
  since: number;
  /** When the server answers without a change, on the server's clock. */
  until: number;
  timer: NodeJS.Timeout;
  answer: (answer: FeedAnswer) => void;
}

export interface FeedAnswer {
  list: ApiRecord<'Change'>[];
  syncKey: ApiRecord<'SyncKey'>;
}

/** Keeps notices long enough for a client that slept over a weekend of changes. */
const KEPT = 20_000;

/** The changes in all folders that one user can see. Each session of the user reads them at its own pace. */
export class Feed {
  #notices: ApiRecord<'Change'>[] = [];
  /** How many notices were dropped from the front. */
  #dropped = 0;
  readonly #polls = new Set<Poll>();
  readonly #guid: string;
  readonly #clock: Clock;
  readonly #newWatermark: () => number;

  constructor(user: string, clock: Clock, newWatermark: () => number) {
    this.#clock = clock;
    this.#newWatermark = newWatermark;
    this.#guid = createHash('sha1').update(user).digest('hex').slice(0, 32);
  }

  get #end(): number {
    return this.#dropped + this.#notices.length;
  }

  add(notices: ApiRecord<'Change'>[]): void {
    this.#notices.push(...notices);
    if (this.#notices.length > KEPT) {
      const surplus = this.#notices.length - KEPT;
      this.#notices.splice(0, surplus);
      this.#dropped += surplus;
    }
  }

  /** Answers the waiting requests for which there are changes, or whose time is up. */
  wake(): void {
    for (const poll of this.#polls) {
      if (this.#end > poll.since || this.#clock.now() >= poll.until) this.#finish(poll);
    }
  }

  /** A key for the end of the log, by which a client gets all later changes. */
  key(position = this.#end): ApiRecord<'SyncKey'> {
    const mark = createHash('sha1').update(`${this.#guid}:${position}`).digest('hex').slice(0, 16);
    return {
      id: mark,
      version: 1,
      watermark: position,
      publicFolder: 0,
      accountSyncKey: { guid: this.#guid, watermark: position },
    };
  }

  /**
   * The place in the log that a key names; nothing for a key that the server never gave out. One from before the server's
   * last start counts as the end of the new log.
   */
  positionOf(key: ApiRecord<'SyncKey'>): number | undefined {
    const position = Number(key.watermark);
    return isDeepStrictEqual(key, this.key(position)) ? Math.min(position, this.#end) : undefined;
  }

  /**
   * Waits until there are changes, the time is up, or `signal` ends the wait.
   * @param seconds 0 answers at once
   */
  read(since: number, seconds: number, signal: AbortSignal): Promise<FeedAnswer> {
    if (seconds <= 0 || signal.aborted || this.#end > since) {
      return Promise.resolve(this.#answerSince(since));
    }
    return new Promise((resolve) => {
      const poll: Poll = {
        since,
        until: this.#clock.now() + seconds * 1000,
        timer: setTimeout(() => this.#finish(poll), seconds * 1000),
        answer: resolve,
      };
      this.#polls.add(poll);
      signal.addEventListener('abort', () => this.#finish(poll), { once: true });
    });
  }

  #finish(poll: Poll): void {
    if (!this.#polls.delete(poll)) return;
    clearTimeout(poll.timer);
    poll.answer(this.#answerSince(poll.since));
  }

  #answerSince(since: number): FeedAnswer {
    const news = this.#notices.slice(Math.max(0, since - this.#dropped));
    return { list: joinFolderNotices(news, this.#newWatermark), syncKey: this.key() };
  }
}

/**
 * Leaves one content notice for each folder, the newest, in the place of the last one. Clients keep the first of
 * several and would show an old count. One that was merged from several writes gets a watermark of its own, or the
 * client that did one of these writes would take it for an echo.
 */
function joinFolderNotices(notices: ApiRecord<'Change'>[], newWatermark: () => number): ApiRecord<'Change'>[] {
  const last = new Map<string, { index: number; writes: Set<number | undefined> }>();
  notices.forEach((notice, index) => {
    if (!notice.isFolder || notice.type !== 'chtModifiedContent' || !notice.itemId) return;
    const known = last.get(notice.itemId) ?? { index, writes: new Set() };
    known.index = index;
    known.writes.add(notice.watermark);
    last.set(notice.itemId, known);
  });
  return notices.flatMap((notice, index) => {
    const joined = notice.isFolder && notice.type === 'chtModifiedContent' && last.get(notice.itemId ?? '');
    if (!joined) return [notice];
    if (joined.index !== index) return [];
    return [joined.writes.size > 1 ? { ...notice, watermark: newWatermark() } : notice];
  });
}
