/*
 * Drives the calendars through a test server whose `/graph` path plays the service and which can
 * be told to fail, hold or drop requests. Each test starts with a linked account, an empty setting
 * and a new `load`. Calling `load` also fills `calendarHooks`, through which the tests then read
 * events and save changes. The tests of links and of the time limit use `Api` directly with a
 * made-up token, and the last test needs only the conversion.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { side } from '../../../../../server/testClient.ts';
import { Api } from '../../api/msGraph/Api.ts';
import { constants } from '../../frame/start/constants.ts';
import { setRegion } from '../../locale/region.ts';
import { MailUser } from '../../mail/data/testMails.ts';
import { calendarHooks } from '../data/hooks.ts';
import { convertCalendarEvents } from './convert.ts';
import { linkedCalendars } from './linkedCalendars.ts';

const ANNA = 'anna.berg';
const [MAIN, PROJECTS] = ['AAMkAGI2/cal+main==', 'AAMkAGI2/cal+projects=='];
const WEEK = { start: new Date(2026, 2, 1), end: new Date(2026, 2, 9) };

let user: MailUser;
let errors: string[];
let load: ReturnType<typeof linkedCalendars>;
beforeAll(async () => {
  user = await MailUser.start();
  // Has to happen before the first load, because `MicrosoftCalendars` reads the address when it is
  // constructed.
  Object.assign(constants, { MICROSOFT_GRAPH_URL: `${user.server.origin}/graph` });
});
afterAll(() => user.server.stop());
beforeEach(async () => {
  await setLink('linked');
  await store([]);
  errors = [];
  // A new function starts without the calendars of the test before, which live in its closure.
  load = linkedCalendars((_, text) => errors.push(text));
});
// Runs after failed tests too, so fake timers and spies don't reach the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const asAnna = (method: string, params: object) => side(user.server, 'as', { user: ANNA, method, params });
const setLink = (microsoft: string) => side(user.server, 'state', { user: ANNA, microsoft });
const store = (microsoftCalendars: object[]) =>
  asAnna('Session.setSettings', { settings: { webmail: { microsoftCalendars } } });
const stored = async () =>
  (await asAnna('Session.getSettings', { query: [['webmail', 'microsoftCalendars']] })).settings.webmail
    .microsoftCalendars;
const loaded = async () => (await load()).map(({ id, color, checked }) => ({ id, color, checked }));
const eventsOf = async (id: string, words: string[] = []) => {
  const answer = await calendarHooks.readMicrosoftCalendar?.(id, WEEK, words);
  return answer && 'occurrences' in answer ? answer.occurrences : [];
};
const KEPT = [
  { id: MAIN, color: '#112233', checked: true },
  { id: PROJECTS, color: '#445566', checked: false },
];

test('stored values win, a calendar without a colour gets one, and entries of vanished calendars go', async () => {
  // `gone` matches no calendar and is dropped. `url(x)` is no hex colour, so the main calendar
  // takes the one of the service but keeps its check. The projects calendar has no colour in
  // either place and gets one from the palette.
  await store([
    { id: 'gone', color: '#000000' },
    { id: MAIN, color: 'url(x)', checked: true },
  ]);
  const calendars = await loaded();
  expect(calendars).toEqual([
    { id: MAIN, color: '#0f6cbd', checked: true },
    { id: PROJECTS, color: expect.stringMatching(/^#[\dA-F]{6}$/), checked: false },
  ]);
  // The load doesn't wait for the save that it starts, so the server may get the values later.
  await expect.poll(stored).toEqual(calendars);
});

// The columns are the title, the request that fails, the way it fails and the number of messages.
// The last row expects none, because `linkedCalendars` gives the known calendars before any load
// begins.
test.each([
  ['an error of the service', 'graph', { kind: 'error', code: 503 }, 1],
  ['a page that is no answer', 'graph', { kind: 'foreignPage' }, 1],
  ['a second page that breaks off', 'graph', { kind: 'drop', nth: 2 }, 1],
  ['a failed read of the setting', 'Session.getSettings', { kind: 'error', code: 1000 }, 1],
  ['a failed question for the account', 'Integration.getMicrosoftAccountInfo', { kind: 'error', code: 1000 }, 0],
])('after %s the calendars stay, with their colours and checks', async (_, method, fault, told) => {
  await store(KEPT);
  await load();
  // With `nth` 2 the first page arrives whole and the second breaks off, so a partial list must
  // not replace the full one.
  await user.fault({ ...fault, match: { method, nth: 'nth' in fault ? fault.nth : 1 } });
  expect([await loaded(), await stored(), errors.length]).toEqual([KEPT, KEPT, told]);
});

test('a missing token is told; a link that needs renewing only takes the calendars away', async () => {
  await store(KEPT);
  await load();
  await setLink('noToken');
  expect(await loaded()).toEqual(KEPT);
  await setLink('needsRelink');
  // A link that needs renewing drops the whole object, but the setting on the server stays for the
  // time after the renewal.
  expect([await loaded(), await stored()]).toEqual([[], KEPT]);
  // One message in all: the missing token gave it, and the link that needs renewing added none.
  expect(errors).toEqual([expect.stringContaining('(temporarily_unavailable)')]);
});

test('a change that crosses a load is kept', async () => {
  await store(KEPT);
  await load();
  // The calendars are held back, so the load can't merge before both changes are saved.
  await user.fault({ kind: 'hold', name: 'calendars', match: { method: 'graph' } });
  await user.mark();
  const loading = loaded();
  await expect.poll(() => user.sent('Session.getSettings')).toHaveLength(1);
  // The two changes follow without a pause. The second save has to contain the first change as
  // well, or it would undo it on the server.
  calendarHooks.saveFolderSettings?.(MAIN, { color: '#AA0000', checked: false });
  calendarHooks.saveFolderSettings?.(PROJECTS, { color: '#445566', checked: true });
  const changed = [
    { id: MAIN, color: '#AA0000', checked: false },
    { id: PROJECTS, color: '#445566', checked: true },
  ];
  await expect.poll(stored).toEqual(changed);
  // No save had ended when the load began and two have started since, so `2 > 0` makes the merge
  // keep the local entries.
  await user.fault({ kind: 'release', name: 'calendars' });
  expect(await loading).toEqual(changed);
});

test('all pages of events and files are read, a meeting in two calendars stays two, and words filter', async () => {
  await load();
  const events = [...(await eventsOf(MAIN)), ...(await eventsOf(PROJECTS))];
  // The ids contain the calendar, so a meeting that is in both calendars counts twice among the
  // eight.
  expect(new Set(events.map(({ id }) => id)).size).toBe(8);
  // Both words have to occur, whatever their case and accents. The location is plain text, so its
  // angle brackets stay.
  expect((await eventsOf(MAIN, ['SIGNÉD', 'pier'])).map(({ location }) => location)).toEqual(['<i>Pier 9</i>']);
  expect(await eventsOf(MAIN, ['display'])).toEqual([]);
  const eventId = events.find(({ summary }) => summary === 'Tender review')?.eventId ?? '';
  const files = await calendarHooks.readMicrosoftAttachments?.(MAIN, eventId);
  expect(files?.map(({ name }) => name)).toEqual(['Tender.pdf', 'Questions.txt']);
});

// In turn: another host, a path that merely begins like the base, a path that climbs out of the
// base, and the page that was just read, which would never end.
test.each(['https://elsewhere.example/graph/v1.0', 'BASE.example/v1.0', 'BASE/../webmail/', 'BASE/v1.0/me/calendars'])(
  'the token follows no link to %s',
  async (link) => {
    const base = 'https://service.example/graph';
    const graph = new Api(base);
    vi.spyOn(graph, 'getTokenPopup').mockResolvedValue({ accessToken: 'secret' });
    const page = { value: [{ id: 'one' }], '@odata.nextLink': link.replace('BASE', base) };
    // A new `Response` for each call, because a body can be read only once.
    const sent = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(page));
    expect(await graph.readCalendars()).toHaveProperty('error');
    // Exactly one request: the link is refused before anything is sent to it.
    expect(sent.mock.calls).toEqual([[`${base}/v1.0/me/calendars`, expect.objectContaining({ credentials: 'omit' })]]);
  },
);

test('a silent service fails after 15 seconds', async () => {
  const graph = new Api(`${user.server.origin}/graph`);
  vi.spyOn(graph, 'getTokenPopup').mockResolvedValue({ accessToken: 'any' });
  await user.fault({ kind: 'never', match: { method: 'graph' } });
  // Set after the fault, whose own request needs no fake clock, and before the reading, whose time
  // limit must run on it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const reading = graph.seeProfile();
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await reading).toEqual({ error: 'The request timed out.' });
});

// The last column is month, day, hour and minute of start and end on the user's clock. In the
// second row, 02:00 at `+02:00` is midnight in UTC and 18:00 of the day before in Denver. In the
// last row the empty start drops the event, which leaves an empty text.
test.each([
  ['Pacific/Auckland', false, '2031-03-10T20:30:00.0000000', '2031-03-10T21:30:00.0000000', '0311T0930 0311T1030'],
  ['America/Denver', false, '2031-03-10T02:00:00+02:00', '2031-03-10T01:00:00Z', '0309T1800 0309T1900'],
  ['America/Denver', true, '2031-03-10T00:00:00.0000000', '2031-03-11T00:00:00.0000000', '0310T0000 0310T0000'],
  ['Pacific/Auckland', true, '2031-03-10T00:00:00.0000000', '2031-03-13T00:00:00.0000000', '0310T0000 0312T0000'],
  ['UTC', false, '', '2031-03-10T21:30:00.0000000', ''],
])('in %s an event (all day: %s) from %s to %s is "%s"', (timeZone, isAllDay, from, to, expected) => {
  setRegion({ settings: { timeZone }, look: 'newer', constants: {}, now: () => new Date() });
  const events = convertCalendarEvents(MAIN, [{ isAllDay, start: { dateTime: from }, end: { dateTime: to } }]);
  // Cuts `0311T0930` out of `20310311T0930`, without the year and the seconds.
  expect(events.flatMap(({ start, end }) => [start?.slice(4, 13), end?.slice(4, 13)]).join(' ')).toBe(expected);
});
