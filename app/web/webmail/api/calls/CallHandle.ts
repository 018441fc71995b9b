import type { Ajax } from './Ajax.ts';
import type { RequestInFlight } from './RequestInFlight.ts';

/** Holds a call, so that it can be ended. */
export class CallHandle {
  readonly #ajax: Ajax;

  constructor(
    ajax: Ajax,
    readonly request: RequestInFlight,
  ) {
    this.#ajax = ajax;
  }

  abort(): void {
    this.#ajax.abort(this.request);
  }
}
