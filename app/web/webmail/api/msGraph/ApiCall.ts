import { hooks } from '../api.ts';
import { isRecord } from '../calls/CallResponse.ts';

/** `error` is a text for the user; it never holds the token. */
export type GraphAnswer<T> = { value: T } | { error: string };

export type GraphRecord = Readonly<Record<string, unknown>>;

/** A silent service would hold back the folder list and every range of the calendar. Milliseconds. */
const TIME_LIMIT = 15_000;

export const ApiCall = {
  /** One authorised GET request. */
  async execute(address: string, accessToken: string): Promise<GraphAnswer<GraphRecord>> {
    const limit = new AbortController();
    const timer = setTimeout(() => limit.abort(), TIME_LIMIT);
    try {
      const response = await fetch(address, {
        headers: { Authorization: `Bearer ${accessToken}` },
        credentials: 'omit',
        cache: 'no-store',
        redirect: 'error',
        signal: limit.signal,
      });
      const body: unknown = await response.json().catch(() => undefined);
      if (limit.signal.aborted) return { error: timedOut() };
      if (!response.ok) return { error: `${response.status} ${messageOf(body)}`.trim() };
      return isRecord(body) ? { value: body } : { error: unreadable() };
    } catch {
      // not the exception's own text: for a malformed token that quotes the header
      return {
        error: limit.signal.aborted ? timedOut() : hooks.translate('The service cannot be reached.', 'folders'),
      };
    } finally {
      clearTimeout(timer);
    }
  },
};

const timedOut = () => hooks.translate('The request timed out.', 'folders');
export const unreadable = () => hooks.translate('The answer cannot be read.', 'folders');

function messageOf(body: unknown): string {
  const message = isRecord(body) && isRecord(body.error) && body.error.message;
  return typeof message === 'string' ? message : '';
}
