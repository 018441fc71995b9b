/*
 * Checks how the end follows a moved start, and which bounds replace missing or unusable stored
 * ones.
 */
import { expect, test } from 'vitest';
import { boundsOf, fitEnd } from './period.ts';

/**
 * Months count from 0, so at(10, 9) is 10 May 2027, 9:00.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2027, 4, day, hour, minute);

// Columns: start, end, previous start, expected end, and whether the time is limited.
test.each([
  ['by days past the end', at(12, 9), at(11, 9), at(10, 9), at(13, 9), false],
  ['by hours past the end', at(10, 15), at(10, 12), at(10, 9), at(10, 15, 30), true],
  ['to just before midnight', at(10, 23, 30), at(10, 12), at(10, 9), at(11, 0), true],
  ['by days, but not past the end', at(12, 9), at(20, 8), at(10, 9), at(20, 8), false],
  ['not at all, and the end comes to its day', at(10, 9), at(10, 8), undefined, at(10, 9, 30), true],
])('the start moves %s', (_, start, end, previousStart, expected, limitsTime) => {
  expect(fitEnd(start, end, previousStart)).toMatchObject({ end: expected, limitsTime });
});

// At 9:07 the next half hour is 9:30. One unusable bound, like the start in 1970, replaces both.
test.each([
  [{}, at(10, 9, 30), at(11, 9, 30)],
  [{ timeRangeStart: '19700101T000000+0000', timeRangeEnd: '20270520T080000+0200' }, at(10, 9, 30), at(11, 9, 30)],
  [{ timeRangeStart: '20270512T101500', timeRangeEnd: '20270520T080000' }, at(12, 10, 15), at(20, 8)],
])('the bounds of %j', (reply, start, end) => {
  expect(boundsOf(reply, at(10, 9, 7))).toEqual({ start, end });
});
