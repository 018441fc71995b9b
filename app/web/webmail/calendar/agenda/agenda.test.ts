/*
 * Drives the agenda's rows and the ranges that fill them by navigation, with one server user for
 * the whole file, and compares the days asked for with the days then listed. The rows and ranges
 * are built on the calendar that `useCalendar` hands over, and destroyed after each test. A test
 * seeds events, opens the agenda, scrolls or steps, and reads the requests made since it last
 * asked, so the order of these calls matters. Dates are written as month and day, and a range ends
 * before its second day.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { at, rule } from '../../../../../server/calendar/testCalendar.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { MailUser } from '../../mail/data/testMails.ts';
import { calendarHooks } from '../data/hooks.ts';
import { Occurrence } from '../data/Occurrence.ts';
import type { ScrollerEnd } from '../days.ts';
import { OWN, PATIENT, STUDIO, type TestCalendar, time, useCalendar } from '../testCalendar.ts';
import { AgendaRanges } from './AgendaRanges.ts';
import { AgendaRows } from './AgendaRows.ts';
import { timeText, travelText } from './agendaRow.ts';

let user: MailUser;
let cal: TestCalendar;
let rows: AgendaRows;
let ranges: AgendaRanges;
beforeAll(async () => {
  user = await MailUser.start();
});
afterAll(() => user.server.stop());
// The user comes through a function, because this call runs before `beforeAll` has started one.
useCalendar(
  () => user,
  (calendar) => {
    cal = calendar;
    rows = new AgendaRows(cal.context, () => undefined);
    cal.loader.agenda = ranges = new AgendaRanges(cal.context, rows);
  },
);
// The ranges were given the rows, so they go first.
afterEach(() => {
  for (const part of [ranges, rows]) part.destroy();
  vi.restoreAllMocks();
});

const day = (date?: Date) => formatDate(date, 'md');
const listed = () => `${day(rows.days?.start)}-${day(rows.days?.end)}`;
const reads = async () => (await cal.reads()).map((text) => text.replace(/2032(\d{4})T[\d+-]*/, '$1'));
const open = (first = '0310') => {
  cal.navigation.switchToView('agendaView', time(first));
  return reads();
};
/**
 * Tells of a scroll as the list does when it comes to rest, with the end that it has reached, if
 * any.
 */
const scrollTo = (first: string, scrollerEnd?: ScrollerEnd) => {
  cal.navigation.changeDate(time(first), { isFromScroller: true, scrollerEnd });
  return reads();
};
/**
 * One event a day from 10 March on, so the count of its rows is the count of listed days.
 */
const daily = (summary: string, lastDay = '1231') =>
  cal.seed(summary, '0310 10:00', { rule: rule('Daily', {}, lastDay) });

// With no rows to fill the list, ranges of 28, 28 and 84 days are asked for, and then the rest.
// One step back lacks just the day before.
test('an empty year takes four requests, and an earlier base day one more for that day', async () => {
  expect(await open()).toEqual(['0310-0407', '0407-0505', '0505-0728', '0728-0401']);
  expect(await scrollTo('0310', 'forward')).toEqual([]);
  cal.navigation.go(-1);
  expect(await reads()).toEqual(['0309-0310']);
});

// The list reaches 28 days beyond the day at its end, and known days aren't asked for again: 2
// April and 28 days make 30 April, so the request runs from 7 to 30 April. At 25 April the list is
// cut to 28 days on either side, 28 March to 23 May, which gives 56 days of two events.
test('the list grows at its ends and is cut far from the first shown day, and no cut reaches the server', async () => {
  for (const name of ['one', 'two']) await daily(name);
  expect(await open()).toEqual(['0310-0407']);
  expect(await scrollTo('0320')).toEqual([]);
  expect(await scrollTo('0402', 'forward')).toEqual(['0407-0430']);
  await scrollTo('0425', 'forward');
  expect([listed(), cal.store.getCount()]).toEqual(['0328-0523', 2 * 56]);
  await scrollTo('0328', 'backward');
  await scrollTo('0310', 'backward');
  expect(rows.getAt(0)?.start).toEqual(time('0310 10:00'));
  expect(await cal.list([OWN], '0310', '0530')).toHaveLength(2 * 81);

  await cal.loader.reload(OWN);
  expect((await reads()).join()).toMatch(/^0310-0407 calendar/);
});

test('of two steps the second may be answered first, and the list stays at its day', async () => {
  await daily('one');
  await open();
  const answer = await cal.hold('Occurrences.get', () => cal.navigation.go(1));
  // Listened for before the second step, so that its answer can't be missed.
  const second = new Promise((done) => cal.store.on('afterload', done, { once: true }));
  cal.navigation.go(1);
  await second;
  // The rows already begin at the second step's day, but end at 7 April until the held answer is
  // let through. Then they reach 9 April, 28 days after 12 March.
  expect(listed()).toBe('0312-0407');
  await answer();
  await expect.poll(listed, PATIENT).toBe('0312-0409');
  expect(await reads()).toHaveLength(2); // nothing that is there is missing
});

test('a view that holds more rows than usual is filled', async () => {
  await daily('one');
  // The first 28 days give 28 rows, too few for this capacity, so further days have to be loaded.
  ranges.view = { rowCapacity: 60, selectDay() {} };
  await open();
  expect(rows.getCount()).toBeGreaterThan(60);
});

test('a range that fails leaves the rows, and is asked for at the next scroll', async () => {
  await daily('one');
  await open();
  const failOnce = () => user.fault({ kind: 'error', code: 1000, match: { method: 'Occurrences.get' } });
  await failOnce();
  // Array elements are evaluated in order, so `listed` is read after the scroll. The failed
  // request leaves the end at 7 April, and the same scroll then asks for the same days again.
  expect([await scrollTo('0330', 'forward'), listed()]).toEqual([['0407-0427'], '0310-0407']);
  expect([await scrollTo('0330', 'forward'), listed()]).toEqual([['0407-0427'], '0310-0427']);
  await failOnce();
  await cal.loader.reload();
  // A failed reload keeps the 48 rows of 10 March to 26 April, but the next scroll asks for a
  // whole 28 days and not just for the new one.
  expect([await reads(), rows.getCount()]).toEqual([['0330-0427'], 48]);
  expect((await scrollTo('0331'))[0]).toBe('0331-0428');
});

test('a failing Microsoft calendar is told once and stops no other; a later scroll brings its events', async () => {
  vi.spyOn(cal.calendars, 'isMicrosoft').mockImplementation((id) => id === STUDIO);
  calendarHooks.readMicrosoftCalendar = async () => ({ error: '503' });
  await cal.seed('spring', '0420 10:00');
  const names = () => rows.getRange().map((record) => record.get('summary'));
  await open();
  await expect.poll(listed, PATIENT).toBe('0310-0401');
  expect(await scrollTo('0420', 'forward')).toEqual([]);
  expect([names(), cal.told]).toEqual([['spring'], ['Webmail error']]);

  const foreign = { id: 'ms1', summary: 'foreign', start: at('0311 10:00') };
  // The event goes only to a range that covers the start of 11 March, so ranges of other days
  // can't bring it.
  calendarHooks.readMicrosoftCalendar = async (_, { start, end }) => ({
    occurrences: start <= time('0311') && end > time('0311') ? [foreign] : [],
  });
  await scrollTo('0420', 'forward');
  await expect.poll(names, PATIENT).toEqual(['foreign', 'spring']);
});

test('a long event has rows on the listed days only, and none are left for the week', async () => {
  await daily('daily');
  await cal.seed('long', '0301 10:00', { end: at('1201 12:00') });
  await open();
  const parts = () => rows.getRange().filter((record) => record.get('summary') === 'long');
  // One row for each of the 28 listed days, though the event runs until December.
  expect(parts()).toHaveLength(28);
  await scrollTo('0402', 'forward');
  expect(parts()).toHaveLength(51);
  cal.navigation.switchToView('weekView', time('0310'));
  // The day parts are records in the store that point to a parent; the week view must find none of
  // them.
  expect(cal.store.allRecords.filter((record) => record.parentRecord)).toEqual([]);
});

test('rows stand in their order and tell their share of the day; unchecked calendars and other days make none', async () => {
  // Four shown events begin at 9:00, so the further rules decide: 200 minutes of travel put 'far'
  // first, the earlier end puts 'b' next, and 'A' comes before 'c' by its name in lower case.
  await cal.seed('b', '0311 09:00', { end: at('0311 09:30') });
  await cal.seed('A', '0311 09:00');
  await cal.seed('c', '0311 09:00');
  await cal.seed('far', '0311 09:00', { travelMinutes: 200 });
  await cal.seed('trip', '0310 10:00', { end: at('0312 12:00'), travelMinutes: 90 });
  await cal.seed('feast', '0311 00:00', { end: at('0311 00:00'), isAllDay: true });
  await cal.seed('hidden', '0311 10:00', { folderId: STUDIO });
  await open();
  const studio = cal.calendars.get(STUDIO);
  if (studio) await cal.calendars.setChecked(studio, false);
  cal.store.add(Occurrence.from({ id: 'early', folderId: OWN, start: at('0301 10:00'), end: at('0301 11:00') }));
  const texts = rows.getRange().map((one) => [day(one.groupStart), one.get('summary'), timeText(one), travelText(one)]);
  // The user is shared with the other tests, so the calendar is checked again before the
  // expectation can throw. The texts are already taken, without 'hidden'.
  if (studio) await cal.calendars.setChecked(studio, true);
  // The middle day of 'trip' runs from midnight to midnight, so it stands after the all-day
  // 'feast' and before the timed events.
  expect(texts.map((row) => row.filter(Boolean).join(', '))).toEqual([
    '0310, trip, 10:00 AM – 12:00 AM, 90 minutes',
    '0311, feast, All day',
    '0311, trip, All day',
    '0311, far, 9:00 AM – 10:00 AM, 3.5 hours',
    '0311, b, 9:00 AM – 9:30 AM',
    '0311, A, 9:00 AM – 10:00 AM',
    '0311, c, 9:00 AM – 10:00 AM',
    '0312, trip, 12:00 AM – 12:00 PM',
  ]);
});
