import type { Ajax } from './Ajax.ts';
import type { RequestInFlight } from './RequestInFlight.ts';

/** Holds a call, so that it can be ended. */
export class CallHandle {
  constructor(
    private readonly ajax: Ajax,
    readonly request: RequestInFlight,
  ) {}

  abort(): void {
    this.ajax.abort(this.request);
  }
}
