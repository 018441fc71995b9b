import { Controller } from '../../../ui/Controller.ts';
import { changeDistributor } from '../../api/api.ts';
import { constants } from '../start/constants.ts';

/** Browsers open six connections to a host that speaks HTTP/1.1, for all tabs together. */
const PLACES = 3;
const LAST_PLACE = PLACES - 1;
const NO_PLACE = PLACES;

/**
 * Keeps a request for changes waiting at the server in the three tabs that were in front last; the others ask every
 * half minute. Each place is a lock, which the browser frees when a tab is closed, discarded or crashes. The tab that
 * comes to the front takes the first place; the one that had it moves on to the second, and so on.
 */
export class LiveTabs extends Controller {
  #place = NO_PLACE;
  /** The places that this tab waits for. */
  readonly #awaited = new Set<number>();
  /** The tab has its place only because others were closed: all others with a place have been in front since. */
  #hasWaited = false;
  #leave = () => {};
  readonly #setLive: (isLive: boolean) => void;
  /** On plain http, browsers have no locks: there the tabs tell each other who has come to the front. */
  readonly #channel = 'locks' in navigator ? undefined : new BroadcastChannel('quorvel-front-tab');
  readonly #id = Math.random();
  /** The tabs that have been in front since this one was, also those that are closed by now. */
  readonly #later = new Set<number>();

  constructor(setLive = followChanges) {
    super();
    this.#setLive = setLive;
    this.own(() => this.#leave());
    if (this.#channel) this.#channel.onmessage = ({ data }: MessageEvent<number>) => this.#giveWay(data);
    // it may have been in front until now
    if (document.hidden) this.#standBack();
    const look = () => document.hidden || this.comeToFront();
    this.listen(window, 'focus', look);
    this.listen(document, 'visibilitychange', look);
    look();
  }

  comeToFront(): void {
    this.#setLive(true);
    this.#hasWaited = false;
    this.#later.clear();
    if (this.#channel) this.#channel.postMessage(this.#id);
    else if (this.#place > 0) void this.#take(0);
  }

  #giveWay(tab: number): void {
    this.#later.add(tab);
    // what was said while this tab was frozen comes when it is in front again
    if (this.#later.size >= PLACES && !document.hasFocus()) this.#standBack();
  }

  async #take(place: number): Promise<void> {
    this.#place = place;
    await this.#hold(place, { steal: true });
  }

  /** Waits for any place, until a tab that has one is closed. */
  #standBack(): void {
    this.#place = NO_PLACE;
    this.#setLive(false);
    if (this.#channel) return;
    for (let place = 0; place < PLACES; place++) {
      if (this.#awaited.has(place)) continue;
      this.#awaited.add(place);
      void this.#hold(place, {});
    }
  }

  async #hold(place: number, options: LockOptions): Promise<void> {
    const expected = this.#place;
    const hasWaited = expected === NO_PLACE;
    const stay = () => {
      if (this.destroyed) return; // would keep the place for good
      if (hasWaited) this.#awaited.delete(place);
      if (this.#place !== expected) return; // the tab has another place by now
      this.#place = place;
      this.#hasWaited = hasWaited;
      this.#setLive(true);
      this.#leave();
      return new Promise<void>((leave) => {
        this.#leave = leave;
      });
    };
    try {
      await navigator.locks.request(`quorvel-live-changes-${place}`, options, stay);
    } catch {
      // another tab has taken the lock
      if (this.destroyed || this.#place !== place) return;
      if (place < LAST_PLACE && !this.#hasWaited) return this.#take(place + 1);
      this.#standBack();
    }
  }
}

function followChanges(isLive: boolean): void {
  changeDistributor.longPollTimeout = isLive ? (constants.LONG_POLL_TIMEOUT ?? 0) : 0;
}
