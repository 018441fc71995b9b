import * as api from '../api/api.ts';
import { StatusStore } from '../common/people/roster/StatusStore.ts';
import { constants } from '../frame/start/constants.ts';

/** `uncertain`: no answer came, so the server may have carried the call out. */
export type ChatOutcome<R> = { ok: true; result: R } | { ok: false; uncertain: boolean };

/**
 * Makes a chat call once the socket has signed on, and gives up after the time limit, since the socket has none.
 * Failures aren't shown. `call` returns undefined when it is no longer needed.
 */
export function chatCall<R>(call: () => Promise<{ result: R }> | undefined): Promise<ChatOutcome<R>> {
  let isLate = false;
  let timer: ReturnType<typeof setTimeout>;
  const limit = new Promise<ChatOutcome<R>>((giveUp) => {
    timer = setTimeout(() => {
      isLate = true;
      giveUp({ ok: false, uncertain: true });
    }, constants.REQUEST_TIMEOUT);
  });
  const send = async (): Promise<ChatOutcome<R>> => {
    const isSignedOn = await StatusStore.started().signOn();
    const request = isSignedOn && !isLate && call();
    return request ? api.attempt(request) : { ok: false, uncertain: false };
  };
  return Promise.race([send(), limit]).finally(() => clearTimeout(timer));
}

/** Whether the socket has signed on within the time limit. */
export async function signedOn(): Promise<boolean> {
  return (await chatCall(async () => ({ result: undefined }))).ok;
}
