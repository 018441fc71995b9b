// A stand-in for the Microsoft Graph service, as far as the client reads it.

import type { IncomingMessage, ServerResponse } from 'node:http';
import { microsoftCalendarsOf, type StandInEvent } from '../data/microsoft.ts';
import { type Answer, headerOf, textAnswer } from '../http/answer.ts';
import type { Services } from '../http/services.ts';
import type { Account } from '../world/account.ts';
import { accountWithToken, microsoftUserName } from './link.ts';

export const GRAPH_PATH = '/graph';

/** Far smaller than the service's own, so that every client has to follow the links. */
const PAGE_SIZES = { calendars: 1, events: 5, attachments: 1 };

/**
 * Answers one request: finds the account by its bearer token, lets a planned fault interfere, and
 * logs the outcome. The log has code 0 for an answer with status 200 and otherwise the HTTP
 * status.
 */
export async function serveGraph(
  { world, faults, log }: Services,
  request: IncomingMessage,
  response: ServerResponse,
  url: URL,
  isSecure: boolean,
): Promise<void> {
  const started = performance.now();
  const account = accountWithToken(world, /^Bearer (.+)$/.exec(headerOf(request, 'Authorization') ?? '')?.[1]);
  // The links to further pages are built from this address. Taking the host from the request keeps
  // the client on the address by which it came.
  const address = new URL(url.pathname + url.search, `${isSecure ? 'https' : 'http'}://${headerOf(request, 'Host')}`);
  // The prefix and the slash after it are cut off, so `/graph/v1.0/me` gives `v1.0` and `me`.
  const segments = url.pathname
    .slice(GRAPH_PATH.length + 1)
    .split('/')
    .map(decodeSegment);
  const target = { method: 'graph', user: account?.login, params: { path: url.pathname, segments } };
  const fault = faults.take(target);
  let code = 0;
  await faults.serve(fault, target, response, async () => {
    // The refusal stands unless something below replaces it. A fault of kind `error` is looked at
    // before the account, so it shows even to a caller without a valid token.
    let answer = failure(401, 'InvalidAuthenticationToken', 'The access token is empty or has expired.');
    if (fault?.kind === 'error') {
      // A fault may carry a code that is no HTTP error status. Such a code becomes 500.
      const status = fault.code >= 400 && fault.code < 600 ? fault.code : 500;
      answer = failure(status, 'generalException', fault.message ?? 'An error has occurred.');
    } else if (account) answer = read(account, segments, address);
    code = answer.status === 200 ? 0 : answer.status;
    return answer;
  });
  log.add({ ...target, headers: request.headers, code, duration: performance.now() - started });
}

/**
 * The number of segments decides what is meant: 2 for the user, 3 for the calendars, 5 for the
 * view of one calendar, 7 for the attachments of an event. An unknown calendar leaves `events`
 * undefined and so falls through to not found.
 */
function read(account: Account, segments: readonly string[], address: URL): Answer {
  const [version, me, kind, calendarId, part, eventId, last] = segments;
  const notFound = failure(404, 'ErrorItemNotFound', 'The specified object was not found in the store.');
  if (version !== 'v1.0' || me !== 'me') return notFound;
  if (segments.length === 2) {
    const userPrincipalName = microsoftUserName(account);
    return json(200, { userPrincipalName, displayName: account.fullName, jobTitle: 'Architect', officeLocation: null });
  }
  if (segments.length === 3 && kind === 'messages') return json(200, { value: [] });
  if (kind !== 'calendars') return notFound;

  const calendars = microsoftCalendarsOf(account);
  if (segments.length === 3) {
    const owner = { name: account.fullName, address: microsoftUserName(account) };
    const records = calendars.map(({ id, name, hexColor }) => ({ id, name, hexColor, owner }));
    return page(records, PAGE_SIZES.calendars, address);
  }
  const events = calendars.find(({ id }) => id === calendarId)?.events;
  if (events && segments.length === 5 && part === 'calendarView') return calendarView(events, address);
  const event = events?.find(({ id }) => id === eventId);
  if (!event || segments.length !== 7 || part !== 'events' || last !== 'attachments') return notFound;
  return page(event.files, PAGE_SIZES.attachments, address);
}

function calendarView(events: readonly StandInEvent[], address: URL): Answer {
  const [from, to] = ['startDateTime', 'endDateTime'].map((name) => Date.parse(address.searchParams.get(name) ?? ''));
  // Written as a negation so that it also catches NaN, which a missing or unreadable date gives.
  // `from >= to` would let it pass.
  if (!(from < to)) return failure(400, 'ErrorInvalidParameter', 'This request requires a time window.');
  const records = events
    .filter(({ start, end }) => start < to && end > from)
    .map(({ start, end, files, ...event }) => ({
      ...event,
      start: timeOf(start),
      end: timeOf(end),
      hasAttachments: files.length > 0,
    }));
  return page(records, PAGE_SIZES.events, address);
}

/**
 * With 12 records and a size of 5, the pages start at 0, 5 and 10. The last has no link, as 15 is
 * not below 12. The link is a copy of the request's address, so parameters such as the time window
 * carry over to the next page.
 */
function page(records: readonly object[], size: number, address: URL): Answer {
  const skip = Number(address.searchParams.get('$skip')) || 0;
  const next = new URL(address);
  next.searchParams.set('$skip', String(skip + size));
  const link = skip + size < records.length ? { '@odata.nextLink': next.href } : {};
  return json(200, { value: records.slice(skip, skip + size), ...link });
}

/** In UTC, without an offset and with seven decimals. */
const timeOf = (time: number) => ({ dateTime: new Date(time).toISOString().replace('Z', '0000'), timeZone: 'UTC' });

const json = (status: number, body: object) => textAnswer(status, JSON.stringify(body), 'application/json');

const failure = (status: number, code: string, message: string) => json(status, { error: { code, message } });

/**
 * `decodeURIComponent` throws on a malformed escape such as `%zz`. An empty segment takes its
 * place, so the request still gets an answer.
 */
function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return '';
  }
}
