/*
 * Checks the day and time helpers against a clock stopped on 1 March 2026, so that yesterday lies
 * in another month.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { combineDateAndTime } from '../../../ui/dates/days.ts';
import { getDifferenceInMinutes, isMidnight, isToday, isTomorrow, isYesterday } from './dayAndTime.ts';

beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 2, 1, 14, 20) }));
afterEach(() => vi.useRealTimers());

// Both ends of a day are covered, and the last row has today's day and month in another year.
test.each([
  [new Date(2026, 1, 28, 23, 59, 59, 999), 'yesterday'],
  [new Date(2026, 2, 1), 'today'],
  [new Date(2026, 2, 1, 23, 59, 59, 999), 'today'],
  [new Date(2026, 2, 2), 'tomorrow'],
  [new Date(2026, 2, 3), 'none'],
  [new Date(2025, 2, 1), 'none'],
])('%s is %s', (date, day) => {
  expect({ yesterday: isYesterday(date), today: isToday(date), tomorrow: isTomorrow(date) }).toEqual({
    yesterday: day === 'yesterday',
    today: day === 'today',
    tomorrow: day === 'tomorrow',
  });
});

test('a day takes the hours and minutes of a time', () => {
  const time = new Date(2020, 0, 1, 9, 45, 30, 5);
  // Seconds and milliseconds of both dates are dropped.
  expect(combineDateAndTime(new Date(2026, 2, 5, 14, 20, 10), time)).toEqual(new Date(2026, 2, 5, 9, 45));
});

test('midnight has no seconds', () => {
  // Milliseconds are ignored, but a single second past midnight counts.
  expect([isMidnight(new Date(2026, 2, 5, 0, 0, 0, 7)), isMidnight(new Date(2026, 2, 5, 0, 0, 1))]).toEqual([
    true,
    false,
  ]);
});

// Halves round upwards: 1.5 becomes 2, and -1.5 becomes -1.
test.each([
  [90, 2],
  [89, 1],
  [-90, -1],
])('%d seconds are %d minutes', (seconds, minutes) => {
  expect(getDifferenceInMinutes(new Date(0), new Date(seconds * 1000))).toBe(minutes);
});
