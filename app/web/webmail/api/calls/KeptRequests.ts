import type { RequestInFlight } from './RequestInFlight.ts';

/**
 * What the user did just before the session ended may need its calls only now, so these wait for the new login as well.
 * Later ones come from timers, which may go on for hours. Milliseconds.
 */
const BEGUN_BEFORE_THE_END = 10_000;

/** Requests that met the end of the session, and wait for the new login in their order. */
export class KeptRequests {
  readonly #requests = new Set<RequestInFlight>();
  /** Since when requests of the ended session are kept. */
  #since?: number;
  readonly #giveUp: (request: RequestInFlight) => void;

  constructor(giveUp: (request: RequestInFlight) => void) {
    this.#giveUp = giveUp;
  }

  /** Whether new requests are kept too. */
  get isOpen(): boolean {
    return this.#since !== undefined && performance.now() - this.#since < BEGUN_BEFORE_THE_END;
  }

  open(): void {
    this.#since ??= performance.now();
  }

  close(): void {
    this.#since = undefined;
  }

  add(request: RequestInFlight): void {
    this.#requests.add(request);
    request.cancel = () => {
      if (this.#requests.delete(request)) this.#giveUp(request);
    };
  }

  /** False when it has left already. */
  remove(request: RequestInFlight): boolean {
    if (!this.#requests.delete(request)) return false;
    request.cancel = undefined;
    return true;
  }

  takeAll(): RequestInFlight[] {
    const requests = [...this.#requests];
    this.#requests.clear();
    return requests;
  }
}
