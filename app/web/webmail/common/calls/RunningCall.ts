/*
 * Follows one call by a chain of status requests, each carrying the last known state. Hanging up
 * runs beside that chain, and either can end the call by destroying this object.
 */
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import * as api from '../../api/api.ts';
import { ErrorCodeTimedout } from '../../api/catalogue/consts.ts';

export type CallState = Exclude<api.FonvelCallStatus, 'OcsUnknown'>;

export interface RunningCallEvents extends SourceEvents {
  statechange: [state: CallState];
}

const STATES: readonly CallState[] = ['OcsPickUp', 'OcsRinging', 'OcsConnected'];
/** The server holds a status request until the state changes. */
const STATUS_TIMEOUT = 180_000;
const RETRY_DELAY = 2000;
/**
 * Counts failures in a row: four are each followed by a pause, and the fifth ends the call here.
 */
const MOST_FAILURES = 5;

/** Follows a call at the server. It destroys itself when the call has ended, or can't be followed any more. */
export class RunningCall extends Source {
  declare readonly events: RunningCallEvents;

  #state: CallState = 'OcsPickUp';
  #failures = 0;
  /**
   * Shared by clicks that come while a request is under way, and cleared afterwards so that a
   * refused hang-up can be tried again.
   */
  #hangingUp: Promise<boolean> | undefined;
  readonly #callId: string;
  readonly #ended = new AbortController();

  constructor(callId: string) {
    super();
    this.#callId = callId;
    this.own(() => this.#ended.abort());
    void this.#poll();
  }

  get state(): CallState {
    return this.#state;
  }

  /** False when the call continues; the user has been shown why. */
  async hangUp(): Promise<boolean> {
    if (this.destroyed) return true;
    this.#hangingUp ??= api.attempt(api.CallManager.hangup({ callId: this.#callId })).then(({ ok }) => {
      this.#hangingUp = undefined;
      if (ok) this.destroy();
      // Not simply `ok`: the status requests may have found the call ended while this one failed.
      return this.destroyed;
    });
    return this.#hangingUp;
  }

  async #poll(): Promise<void> {
    const { ok, result, errors, aborted } = await api.attempt(
      api.CallManager.getCallStatus(
        { callId: this.#callId, lastStatus: this.#state },
        { timeout: STATUS_TIMEOUT, signal: this.#ended.signal, quiet: this.#failures > 0 || [ErrorCodeTimedout] },
      ),
    );
    if (aborted || this.destroyed) this.destroy();
    else if (ok) this.#take(result.status);
    else if (errors.some(({ code }) => code === ErrorCodeTimedout)) void this.#poll();
    else if (++this.#failures < MOST_FAILURES) this.after(RETRY_DELAY, () => void this.#poll());
    else this.destroy();
  }

  #take(status: string | undefined): void {
    // A missing or unknown status counts as the end of the call.
    const state = STATES.find((known) => known === status);
    if (!state) {
      this.destroy();
      return;
    }
    const hasChanged = state !== this.#state;
    this.#failures = 0;
    this.#state = state;
    // Comes after `#state` is set, because the request reads it at once as its `lastStatus`.
    void this.#poll();
    if (hasChanged) this.fire('statechange', state);
  }
}
