/*
 * Runs the start from the record to the running client, for both places where a host may leave it.
 * `takeStartRecord` removes what it reads, and `startServices` passes the values on to the
 * settings, the constants and the clock, where the tests look for them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getCurrentDate } from './clock.ts';
import { constants } from './constants.ts';
import { settings } from './SettingsManager.ts';
import { takeStartRecord } from './startRecord.ts';
import { startServices } from './startServices.ts';

const record = {
  constants: { USER_TIME_ZONE_OFFSET: 540 },
  settings: { webmail: { webmailVersion: 2, timeZone: 'Asia/Tokyo' } },
  plugins: [{ sources: ['p'] }],
};
const page = globalThis as { dedov?: { engine?: object } };

// Only `Date` is faked, so real timers go on running during the start.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-01T20:00Z'), toFake: ['Date'] }));
afterEach(() => {
  vi.useRealTimers();
  delete page.dedov?.engine;
  startServices(undefined);
});

test("the server's page gives the client its settings, constants and clock", () => {
  const element = document.createElement('script');
  Object.assign(element, { type: 'application/json', id: 'bootstrap', textContent: JSON.stringify(record) });
  document.head.append(element);
  expect(startServices(takeStartRecord()).look).toBe('older');
  expect([settings.get('webmail.timeZone'), constants.NAVIGATION_BAR_HEIGHT]).toEqual(['Asia/Tokyo', 50]);
  // 20:00Z on 1 March plus 540 minutes is 05:00 on 2 March, in whatever zone the machine is.
  expect([getCurrentDate().getDate(), getCurrentDate().getHours()]).toEqual([2, 5]);
  expect(takeStartRecord()).toBeUndefined();
});

test('the shell hands the record over in `dedov.engine`, where nothing stays', () => {
  // The spread keeps other members that `dedov` may already have.
  page.dedov = { ...page.dedov, engine: record };
  startServices(takeStartRecord());
  expect([constants.plugins, page.dedov.engine]).toEqual([[{ sources: ['p'] }], undefined]);
});
