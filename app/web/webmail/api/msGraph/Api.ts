import * as api from '../api.ts';
import { isRecord } from '../calls/CallResponse.ts';
import { ApiCall, type GraphAnswer, type GraphRecord, unreadable } from './ApiCall.ts';

export type TokenError = 'interaction_required' | 'temporarily_unavailable' | 'no_account' | 'request_failed';

const SERVICE = 'https://graph.microsoft.com';
const CALENDARS = '/v1.0/me/calendars';

/** Reads from the Microsoft Graph service, with a token that the server issues anew for each read. */
export class Api {
  readonly #base: string;

  constructor(baseAddress?: string) {
    this.#base = new URL(`${(baseAddress || SERVICE).replace(/\/$/, '')}/`, globalThis.location?.href).href;
  }

  async getTokenPopup(): Promise<{ accessToken: string } | { code: TokenError }> {
    const { ok, result } = await api.attempt(api.Integration.getMicrosoftAccessToken({ precedesFolderList: true }));
    if (!ok) return { code: 'request_failed' };
    const { linked, accessToken, needsRelink } = result.token ?? {};
    if (linked && accessToken) return { accessToken };
    return { code: needsRelink ? 'interaction_required' : linked ? 'temporarily_unavailable' : 'no_account' };
  }

  seeProfile(): Promise<GraphAnswer<GraphRecord>> {
    return this.#withToken((token) => ApiCall.execute(this.#addressOf('/v1.0/me'), token));
  }

  readCalendars(): Promise<GraphAnswer<GraphRecord[]>> {
    return this.#readList(CALENDARS);
  }

  /** The range is given in the ISO form, in UTC. */
  readCalendarEvents(
    calendarId: string,
    startDateTime: string,
    endDateTime: string,
  ): Promise<GraphAnswer<GraphRecord[]>> {
    const query = new URLSearchParams({ startDateTime, endDateTime, $top: '1000' });
    return this.#readList(`${CALENDARS}/${encodeURIComponent(calendarId)}/calendarView?${query}`);
  }

  readCalendarEventAttachments(calendarId: string, eventId: string): Promise<GraphAnswer<GraphRecord[]>> {
    const [calendar, event] = [calendarId, eventId].map(encodeURIComponent);
    return this.#readList(`${CALENDARS}/${calendar}/events/${event}/attachments`);
  }

  #addressOf(path: string): string {
    return this.#base + path.slice(1);
  }

  async #withToken<T>(read: (token: string) => Promise<GraphAnswer<T>>): Promise<GraphAnswer<T>> {
    const token = await this.getTokenPopup();
    if ('accessToken' in token) return read(token.accessToken);
    return { error: `${api.hooks.translate('Failed to acquire MS Access token', 'folders')} (${token.code}).` };
  }

  /** All pages, or an error: a part of a list would pass for the whole. */
  #readList(path: string): Promise<GraphAnswer<GraphRecord[]>> {
    return this.#withToken(async (token) => {
      const records: GraphRecord[] = [];
      const asked = new Set<string>();
      let address = this.#addressOf(path);
      // the token goes with every request, so no link may lead away from the service
      while (address.startsWith(this.#base) && !asked.has(address)) {
        asked.add(address);
        const answer = await ApiCall.execute(address, token);
        if ('error' in answer) return answer;
        const { value, '@odata.nextLink': next } = answer.value;
        if (!Array.isArray(value)) break;
        records.push(...value.filter(isRecord));
        if (!next) return { value: records };
        address = typeof next === 'string' && URL.canParse(next) ? new URL(next).href : '';
      }
      return { error: unreadable() };
    });
  }
}

/** The text below these members of a record from the service; empty where any is missing. */
export function textAt(record: unknown, ...names: string[]): string {
  const value = names.reduce((found, name) => (isRecord(found) ? found[name] : undefined), record);
  return typeof value === 'string' ? value : '';
}
