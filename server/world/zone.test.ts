/*
 * Checks that stamps with and without an offset are read back as the moment they stand for, also
 * around the hour that a clock change skips.
 */
import { expect, test } from 'vitest';
import { readStamp, writeStamp } from './zone.ts';

test.each([
  ['Europe/Prague', '2026-03-29T00:59:59Z', '20260329T015959+0100'],
  ['Europe/Prague', '2026-03-29T01:00:00Z', '20260329T030000+0200'],
  ['America/St_Johns', '2026-01-15T12:00:00Z', '20260115T083000-0330'],
  ['Asia/Kathmandu', '2026-06-01T18:30:00Z', '20260602T001500+0545'],
])('in %s the clocks show %s as %s', (zone, time, stamp) => {
  expect(writeStamp(Date.parse(time), zone)).toBe(stamp);
  // UTC isn't the row's zone, so the stamp's own offset must decide.
  expect(readStamp(stamp, 'UTC')).toBe(Date.parse(time));
  // without an offset it is the zone's own clock
  expect(readStamp(stamp.slice(0, 15), zone)).toBe(Date.parse(time));
});

test.each([
  ['America/Santiago', '20260906T000000', '20260906T010000-0300'],
  ['America/New_York', '20260308T023000', '20260308T033000-0400'],
  ['Asia/Beirut', '20260329T000000', '20260329T010000+0300'],
])('in %s, where the clocks skip %s, that is %s', (zone, skipped, stamp) => {
  // 2:30 in New York, read at -0500, gives 07:30Z, which the clocks show as 3:30 at -0400.
  expect(readStamp(skipped, zone)).toBe(readStamp(stamp, zone));
});
