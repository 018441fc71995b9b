/*
 * Checks the arithmetic of drops and resizes on plain dates, without a grid. The time zone is
 * fixed because the cases lie around clock changes, where a length in elapsed hours differs from
 * one on the wall clock.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { formatDate } from '../../../locale/formatDate.ts';
import type { DateRange } from '../../data/times.ts';
import { fittingRow, movedToDay, movedToRow, stretched } from './dropTimes.ts';

// its clocks change on 30 March and on 26 October 2031
beforeAll(() => void vi.stubEnv('TZ', 'Europe/Berlin'));
afterAll(() => void vi.unstubAllEnvs());

const at = (text: string) => new Date(`2031-${text.replace(' ', 'T')}`);
/**
 * Each time is 11 characters long, so the first and last 11 are start and end.
 */
const range = (text: string): DateRange => ({ start: at(text.slice(0, 11)), end: at(text.slice(-11)) });
const written = ({ start, end }: DateRange) => `${formatDate(start, 'm-d H:i')} to ${formatDate(end, 'm-d H:i')}`;

// From 29 to 31 March only 47 hours pass; adding those to 5 April would end at 23:00 on the 6th
// instead of at midnight.
test.each([
  ['03-29 00:00 to 03-31 00:00', '04-05', '04-05 00:00 to 04-07 00:00'],
  ['10-18 00:00 to 10-20 00:00', '10-25', '10-25 00:00 to 10-27 00:00'],
  ['03-24 20:00 to 03-25 08:00', '03-29', '03-29 20:00 to 03-30 08:00'],
  ['10-26 10:15 to 10-26 11:00', '10-27', '10-27 10:15 to 10-27 11:00'],
])('across a clock change, %s moved to %s keeps its days and times', (from, day, to) => {
  expect(written(movedToDay(range(from), at(`${day} 00:00`)))).toBe(to);
});

// Ninety minutes need three of the 48 rows, so row 47 becomes 45, which is 22:30. An event of no
// length still takes one row.
test.each([
  ['snaps to the row and keeps its length', '03-24 10:15 to 03-24 11:00', 22, '03-30 11:00 to 03-30 11:45'],
  ['ends by midnight', '03-24 09:00 to 03-24 10:30', 47, '03-30 22:30 to 03-31 00:00'],
  ['ends by midnight from the last row', '03-24 22:00 to 03-24 23:50', 47, '03-30 22:00 to 03-30 23:50'],
  ['of no length stays on the day', '03-24 09:00 to 03-24 09:00', 60, '03-30 23:30 to 03-30 23:30'],
  ['keeps its length on the wall clock', '03-24 09:00 to 03-24 13:00', -3, '03-30 00:00 to 03-30 04:00'],
])('an event dropped in the hours %s', (_, from, row, to) => {
  const times = range(from);
  expect(written(movedToRow(times, at('03-30 00:00'), fittingRow(times, row)))).toBe(to);
});

// From 23:45 to the row of 23:30 the end would be 24:15, and is cut to 24:00.
test.each([
  [10, 10, [10, 10.5]],
  [10, 8.5, [8.5, 10.5]],
  [10.25, 11, [10.25, 11.5]],
  [23.75, 23.5, [23.5, 24]],
  [-0.25, 0, [0, 0.5]],
])('a range from hour %d to the row of hour %d holds both rows, within the day', (fixed, current, hours) => {
  expect(stretched(fixed * 60, current * 60).map((minutes) => minutes / 60)).toEqual(hours);
});
