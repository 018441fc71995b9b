/*
 * Checks how `statusDuring` combines statuses and treats the edges of intervals, and where `dayOf`
 * and `spanOf` end a day without a midnight.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type * as api from '../../../api/api.ts';
import { dayOf, spanOf, statusDuring } from './status.ts';

const at = (hour: number) => new Date(2031, 0, 14, hour);
const meeting = (from: number, to: number) => spanOf({ start: at(from), end: at(to), isAllDay: false });

// All intervals cover the whole meeting, so only their order and rank decide.
test.each<[api.FreeBusyStatus[], api.FreeBusyStatus]>([
  [[], 'Free'],
  [['Busy', 'Tentative', 'Free'], 'Busy'],
  [['Busy', 'NotAvailable'], 'NotAvailable'],
  [['NotAvailable', 'Tentative'], 'Tentative'],
  [['Tentative', 'OutOfOffice', 'NotAvailable'], 'OutOfOffice'],
])('%j during a meeting gives %s', (statuses, expected) => {
  const intervals = statuses.map((status) => ({ status, start: at(9), end: at(12) }));
  expect(statusDuring(meeting(10, 11), intervals)).toBe(expected);
});

// A meeting without a duration counts as one second: at 10 it falls into the busy hour, at 11 it
// starts just after it.
test.each([
  [9, 10, 'Free'],
  [11, 12, 'Free'],
  [10, 10, 'Busy'],
  [11, 11, 'Free'],
])('a meeting from %i to %i beside a busy hour from 10 is %s', (from, to, expected) => {
  expect(statusDuring(meeting(from, to), [{ status: 'Busy', start: at(10), end: at(11) }])).toBe(expected);
});

test('a day whose midnight the clocks skip ends at the next one', () => {
  // Has to precede the dates below, which are made in local time.
  vi.stubEnv('TZ', 'America/Santiago');
  onTestFinished(() => void vi.unstubAllEnvs());
  const [sunday, monday] = [new Date(2026, 8, 6), new Date(2026, 8, 7)];
  expect(dayOf(sunday).end).toEqual(monday);
  expect(spanOf({ start: sunday, end: sunday, isAllDay: true }).end).toEqual(monday);
});
