import * as api from '../api/api.ts';
import { StatusStore } from '../common/people/roster/StatusStore.ts';

/** `uncertain`: no answer came, so the server may have carried the call out. */
export type ChatOutcome<R> = { ok: true; result: R } | { ok: false; uncertain: boolean };

/**
 * Makes a chat call once the socket has signed on. Failures aren't shown. `call` returns undefined when it is no longer
 * needed.
 */
export async function chatCall<R>(call: () => Promise<{ result: R }> | undefined): Promise<ChatOutcome<R>> {
  const isSignedOn = await StatusStore.started().signOn();
  const request = isSignedOn && call();
  return request ? api.attempt(request) : { ok: false, uncertain: false };
}
