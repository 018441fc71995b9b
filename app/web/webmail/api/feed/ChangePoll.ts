import { Timer } from '../../../ui/timers.ts';
import { UNREACHABLE_CODES } from '../calls/attempt.ts';
import type { ApiHooks } from '../calls/hooks.ts';
import type { CallMethod, CallOptions, CallPromise } from '../calls/types.ts';
import {
  ErrorCodeCommunicationFailure,
  ErrorCodeInvalidParams,
  ErrorCodeSessionExpired,
  ErrorCodeTimedout,
} from '../catalogue/consts.ts';
import type { Result } from '../catalogue/shape.ts';
import type * as api from '../catalogue/types.ts';

/** Milliseconds. */
const FAILURE_REFRESH_PERIOD = 30_000;
/** From the end of a request to the next one, with time for a slow line. Milliseconds. */
const LONGEST_PAUSE = FAILURE_REFRESH_PERIOD + 5000;
/** An outage is reported once for every eleven requests without an answer. */
const NOT_RESPONDING_LIMIT = 10;
/** How long a page that wants to leave waits for the server to end the poll. */
const KILL_TIMEOUT = 3000;

/**
 * Asks the server again and again what has changed since the last answer. At most one request waits at a time, and
 * every end of a request leads to the next one, but for the end of the session: then the loop rests until it is woken
 * after the login.
 */
export class ChangePoll {
  /** The last request had no answer, or a refusal. */
  #hasLostTouch = false;
  #longPollTimeout = 0;
  #running = false;
  /** Opaque: goes back as it came. */
  #syncKey?: api.SyncKey;
  #starting?: CallPromise<'Changes.getSyncKey'>;
  #current?: CallPromise<'Changes.get'>;
  #isRepeatWanted = false;
  #hasStartFailed = false;
  /** Changes get lost until the server takes a fresh key. */
  #hasMissed = false;
  /** The server has refused the key once: that may pass. */
  #isKeyDoubted = false;
  #notRespondingCount = 0;
  #lastRefreshTime = Number.NEGATIVE_INFINITY;
  /** By the machine's clock, which goes on while it sleeps. */
  #lastRequestAt = Number.POSITIVE_INFINITY;
  readonly #startTimer = new Timer(() => this.run());
  readonly #requestTimer = new Timer(() => this.#sendChangesRequest());
  readonly #callMethod: CallMethod;
  readonly #hooks: ApiHooks;
  readonly #onAnswer: (changes: api.Change[]) => void;
  readonly #onMissed: () => void;

  constructor(
    callMethod: CallMethod,
    hooks: ApiHooks,
    onAnswer: (changes: api.Change[]) => void,
    onMissed: () => void,
  ) {
    this.#callMethod = callMethod;
    this.#hooks = hooks;
    this.#onAnswer = onAnswer;
    this.#onMissed = onMissed;
  }

  /**
   * Nothing that happens is heard of before the next answer. After a sleep this is known by the age of the last request:
   * the browser may not have noticed yet that its line is gone.
   */
  get isBehind(): boolean {
    return this.#hasLostTouch || Date.now() - this.#lastRequestAt > this.#longPollTimeout * 1000 + LONGEST_PAUSE;
  }

  /**
   * For a page that is asked to leave: Safari ends its requests at once, and tells it only later that it goes. What this
   * answers is for that moment: a connection that stood until now wasn't lost.
   */
  beginLeaving(): () => void {
    const wasBehind = this.isBehind;
    const lastRequestAt = this.#lastRequestAt;
    return () => {
      // a later request means that the page has stayed
      if (!wasBehind && lastRequestAt === this.#lastRequestAt) this.#hasLostTouch = false;
    };
  }

  /** Seconds for which the server may hold a request back; 0 makes the client ask every 30 seconds instead. */
  get longPollTimeout(): number {
    return this.#longPollTimeout;
  }

  set longPollTimeout(seconds: number) {
    if (seconds === this.#longPollTimeout) return;
    this.#longPollTimeout = seconds;
    this.abortCurrentRequest();
    this.getChanges(true);
  }

  /** Starts the loop, or gives a running one a fresh key. */
  run(): void {
    this.#startTimer.cancel();
    const former = this.#starting;
    this.#starting = undefined;
    former?.abort();
    const isCurrent = () => this.#starting === call;
    const call = this.#callMethod(
      'Changes.getSyncKey',
      {},
      {
        success: (result) => {
          if (isCurrent()) this.#begin(result);
        },
        failure: (_, { response }) => {
          if (!isCurrent()) return;
          this.#hasLostTouch = true;
          if (this.#hasStartFailed) response.stopErrorProcessing();
          this.#hasStartFailed = true;
          this.#hasMissed = true;
          if (!this.#isAsleep(response)) this.#startTimer.restart(FAILURE_REFRESH_PERIOD);
        },
        abort: () => {
          if (isCurrent()) this.#startTimer.restart(FAILURE_REFRESH_PERIOD);
        },
      },
    );
    this.#starting = call;
  }

  /** Asks outside the loop; true when a request went out at once. With `now` a waiting request is followed by another. */
  getChanges(now: boolean): boolean {
    if (!this.#running) return false;
    if (!now && performance.now() - this.#lastRefreshTime < this.#minRefreshPeriod) return false;
    if (this.#current) {
      if (now) this.#isRepeatWanted = true;
      return false;
    }
    this.#sendChangesRequest();
    return true;
  }

  /**
   * Follows the server again after a new login or a lost connection. The waiting request may never be answered, and a
   * fresh key in its place would skip what has changed meanwhile.
   */
  resume(): void {
    this.#hasLostTouch = true;
    this.abortCurrentRequest();
    if (!this.getChanges(true)) this.run();
  }

  /** Lets the server end the waiting poll before the page leaves. `callback` runs once, whatever becomes of that. */
  killRunningRequest(callback: () => void): void {
    const timer = new Timer(callback);
    if (this.longPollTimeout === 0 || !this.#syncKey) {
      timer.restart(1);
      return;
    }
    timer.restart(KILL_TIMEOUT);
    const finish = () => {
      if (!timer.isPending) return;
      timer.cancel();
      callback();
    };
    this.#callMethod(
      'Changes.killRequest',
      { lastSyncKey: this.#syncKey },
      { failure: (_, { response }) => response.stopErrorProcessing(), callback: finish, abort: finish },
    );
  }

  /** Ends the waiting request on this side. What follows is the caller's decision. */
  abortCurrentRequest(): void {
    const call = this.#current;
    this.#current = undefined;
    call?.abort();
  }

  #begin(result: Result<'Changes.getSyncKey'>): void {
    this.#running = true;
    this.#hasStartFailed = false;
    this.#syncKey = result?.syncKey;
    if (!this.#requestTimer.isPending) this.#planNext(this.#refreshPeriod);
  }

  #sendChangesRequest(): void {
    this.#requestTimer.cancel();
    if (!this.#syncKey || this.#current) return;
    if (!this.#hooks.events.ask('beforepoll')) {
      this.#requestTimer.restart(this.#refreshPeriod);
      return;
    }
    this.#lastRefreshTime = performance.now();
    this.#hasLostTouch = this.isBehind; // until the answer
    this.#lastRequestAt = Date.now();
    const heldFor = this.#hasLostTouch ? 0 : this.longPollTimeout;
    const isCurrent = () => this.#current === call;
    const call = this.#callMethod(
      'Changes.get',
      { lastSyncKey: this.#syncKey, timeout: heldFor },
      {
        // the answer to a held request comes late, but not a minute later
        timeout: heldFor ? heldFor * 1000 + 60_000 : 0,
        success: (result) => {
          if (isCurrent()) this.#processChanges(result);
        },
        failure: (_, { response }) => {
          if (isCurrent()) this.#processFailure(response);
        },
        abort: () => {
          if (!isCurrent()) return;
          this.#current = undefined;
          this.#planNext(FAILURE_REFRESH_PERIOD);
        },
      },
    );
    this.#current = call;
  }

  #processChanges(result: Result<'Changes.get'> | null): void {
    this.#current = undefined;
    this.#hasLostTouch = false;
    this.#notRespondingCount = 0;
    this.#isKeyDoubted = false;
    this.#syncKey = result?.syncKey ?? this.#syncKey;
    if (this.#hasMissed) {
      this.#hasMissed = false;
      this.#startTimer.cancel(); // the server takes this key again: a fresh one would skip changes
      this.#starting = undefined;
      this.#onMissed();
    }
    if (result?.list?.length) this.#onAnswer(result.list);
    const delay = this.#isRepeatWanted ? 1 : this.#refreshPeriod;
    this.#isRepeatWanted = false;
    this.#planNext(delay);
  }

  #processFailure(response: CallOptions['response']): void {
    this.#current = undefined;
    this.#hasLostTouch = true;
    this.#isRepeatWanted = false;
    if (response.hasErrors(ErrorCodeCommunicationFailure, ErrorCodeTimedout)) {
      const isSilent = this.#notRespondingCount < NOT_RESPONDING_LIMIT;
      if (isSilent) response.stopErrorProcessing();
      this.#notRespondingCount = isSilent ? this.#notRespondingCount + 1 : 0;
    }
    if (this.#isAsleep(response)) return;
    const isRefused = !response.hasErrors(...UNREACHABLE_CODES);
    // the server has forgotten the key, perhaps while the machine slept, and would refuse it for ever
    if (response.hasErrors(ErrorCodeInvalidParams) || (isRefused && this.#isKeyDoubted)) {
      response.stopErrorProcessing(); // nothing that the user could do
      this.#isKeyDoubted = false;
      this.#hasMissed = true;
      this.#startTimer.restart(FAILURE_REFRESH_PERIOD);
      return;
    }
    this.#isKeyDoubted ||= isRefused;
    this.#planNext(FAILURE_REFRESH_PERIOD);
  }

  /** Whether the user is asked to sign in again, after which the loop is resumed. */
  #isAsleep(response: CallOptions['response']): boolean {
    return this.#hooks.sessionExpired !== undefined && response.hasErrors(ErrorCodeSessionExpired);
  }

  /** A listener may have asked for changes already. */
  #planNext(delay: number): void {
    if (!this.#current) this.#requestTimer.restart(delay);
  }

  get #refreshPeriod(): number {
    return this.longPollTimeout ? 100 : 30_000;
  }

  get #minRefreshPeriod(): number {
    return this.longPollTimeout ? 100 : 2000;
  }
}
