/*
 * Checks what occurrences derive from their values: the title, the drawn travel time, the times in
 * words, the days they lie on, and the parts that a list makes of an event lasting several days.
 * The tables build a fresh record for each row and compare one derived result; the last group
 * fills an `OccurrenceList` and reads its rows back in display order. Some tests also look at the
 * dirty state, because a title written back or a repaired time must not become something to save.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { at } from '../../../../../server/calendar/testCalendar.ts';
import type * as api from '../../api/api.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { time } from '../testCalendar.ts';
import { Occurrence } from './Occurrence.ts';
import { OccurrenceList } from './OccurrenceList.ts';
import { lastDayOf, overlaps } from './times.ts';

let ids = 0;
/**
 * Without `end` the occurrence has no duration. `more` is spread last, so a row can replace any of
 * the defaults.
 */
const occurrence = (start: string, end = start, more: api.Occurrence = {}) =>
  Occurrence.from({ id: `e${++ids}#0`, start: at(start), end: at(end), ...more });
const short = (date: Date) => formatDate(date, 'md H:i');

test.each<[api.Occurrence, string]>([
  [{ summary: 'Doctor', isPrivate: true, access: 'EAccessReadOnly' }, 'Private Event'],
  [{ summary: 'Doctor', isPrivate: true, access: 'EAccessInvitee' }, 'Doctor'],
  [{ summary: 'Cancelled: Talk', isCancelled: true }, 'Talk'],
  [{ summary: 'Cancelled: Talk' }, 'Cancelled: Talk'],
  [{ summary: '' }, ''],
])('%j is called "%s", and writing that back is no change', (values, summary) => {
  const record = occurrence('0310', '0310', values);
  record.set({ summary });
  expect([record.get('summary'), record.dirty]).toEqual([summary, false]);
});

// A short travel is drawn as 30 minutes, and none reaches back past midnight: before 01:00 there
// is room for 60 minutes, but 120 are cut to 59.
test.each([
  ['09:00', 0, 0],
  ['09:00', 10, 30],
  ['01:00', 60, 60],
  ['01:00', 120, 59],
  ['00:00', 15, 0],
])('before %s a travel of %i minutes is drawn as %i', (start, travelMinutes, drawn) => {
  expect(occurrence(`0310 ${start}`, '0310 12:00', { travelMinutes }).getAdjustedTravelTime()).toBe(drawn);
});

// 30 minutes before 10:00 is 9:30 the same day; 120 minutes before 01:00 is 23:00 on the 9th, so
// the date is named too. 7201 is one minute over the limit for showing a departure.
test.each<[string, string, api.Occurrence, RegExp]>([
  ['0310 10:00', '0310 11:00', { travelMinutes: 30 }, /2031 from 10:00.* to 11:00.* \(set out at 0?9:30/],
  ['0310 01:00', '0311 11:00', { travelMinutes: 120 }, /^from .*10.* to .*11.* \(set out on .*9.* at /],
  ['0310 10:00', '0310 11:00', { travelMinutes: 7201 }, /^[^(]+$/],
  ['0310', '0312', { isAllDay: true, travelMinutes: 30 }, /^from [^(:]+ to [^(:]+$/],
])('the time from %s to %s with %j in words', (start, end, more, words) => {
  expect(occurrence(start, end, more).humanizeEventTimeInfo()).toMatch(words);
});

// The range is 10 March, its end excluded. A timed end at its first midnight stays outside, but an
// all-day end at that midnight means the 10th is the last day covered.
test.each([
  ['0309 22:00', '0310 00:00', false, false],
  ['0309 22:00', '0310 00:01', false, true],
  ['0310 00:00', '0310 00:00', false, true],
  ['0311 00:00', '0311 00:00', false, false],
  ['0308', '0310', true, true],
  ['0308', '0309', true, false],
])('%s to %s (all day: %s) lies on 10 March: %s', (start, end, isAllDay, isInside) => {
  expect(overlaps(occurrence(start, end, { isAllDay }), { start: time('0310'), end: time('0311') })).toBe(isInside);
});

test('missing times and an end before the start are made up for, without a change to save', () => {
  const records = [occurrence('0310 10:00', '0309 10:00'), Occurrence.from({ end: at('0310 10:00'), start: '' })];
  for (const record of records) {
    record.repairTimes();
    expect([record.start, record.end, record.dirty]).toEqual([time('0310 10:00'), time('0310 10:00'), false]);
  }
});

test('an event until a midnight that the clocks skip covers no further day', () => {
  vi.stubEnv('TZ', 'America/Santiago');
  onTestFinished(() => void vi.unstubAllEnvs());
  // Sunday has no 00:00 in this zone, so this date comes out as 01:00, which is where that day
  // begins.
  const [saturday, sunday] = [new Date(2026, 8, 5), new Date(2026, 8, 6)];
  expect(lastDayOf({ start: saturday, end: sunday, isAllDay: false })).toEqual(saturday);
});

describe('in the list of days', () => {
  const listedFrom = (day: string) => ({ start: time(day), end: time('0401') });
  function listOf(baseDay: string, ...records: Occurrence[]): OccurrenceList {
    const list = new OccurrenceList('test');
    list.groupers = [{ sorterFn: (one, other) => one.getDisplayStart().getTime() - other.getDisplayStart().getTime() }];
    list.add(records);
    list.setListedDays(listedFrom(baseDay));
    return list;
  }
  // An occurrence without parts has an empty `isLinked`, hence the trailing blank in the expected
  // rows.
  const rows = (list: OccurrenceList) =>
    list.records.map((one) => `${short(one.getDisplayStart())} ${one.get('isLinked')}`);

  test('an occurrence has a part for each listed day but its last, and the parts follow it', () => {
    // The record itself stands on its last day, the 12th, and a part on the 11th; the 10th isn't
    // listed yet.
    const record = occurrence('0310 10:00', '0312 12:00');
    const list = listOf('0311', record, occurrence('0311 22:00', '0312 00:00'));
    expect(rows(list)).toEqual(['0311 00:00 child', '0311 22:00 ', '0312 00:00 parent']);
    list.setListedDays(listedFrom('0301'));
    record.set({ summary: 'named', end: time('0312 00:00') });
    expect(rows(list)).toEqual(['0310 10:00 firstChild', '0311 00:00 parent', '0311 22:00 ']);
    expect(list.getLinkedChilds(record).map((part) => part.get('summary'))).toEqual(['named']);
    // The parts took the new title as well, but only the real record counts as changed.
    expect(list.getUpdatedRecords()).toEqual([record]);

    record.reject();
    expect(list.getLinkedChilds(record)).toHaveLength(2);
    list.setListedDays(undefined);
    expect(list.getCount()).toBe(2);
    list.setListedDays(listedFrom('0301'));
    list.remove(record);
    expect([list.getCount(), list.getRemovedRecords()]).toEqual([1, [record]]);
  });

  test('an event of 400 years has parts only as far as the list reaches', () => {
    const list = listOf('0310', Occurrence.from({ id: 'long', start: '18310310T100000', end: '22310310T100000' }));
    // Parts from 10 to 31 March make 22, and the record itself, whose last day lies in 2231, is
    // the one more.
    expect(list.getCount()).toBe(22 + 1);
    expect(rows(list)[0]).toBe('0310 00:00 child');
  });
});
