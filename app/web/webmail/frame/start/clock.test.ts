/*
 * Checks that dates shown to the user carry the wall time of the user's zone, whatever zone the
 * machine runs in. The tests set `TZ` and a faked present before `setClock`, because it takes the
 * zone's offset at that moment as the base for later changes. The last test covers the server's
 * present instead.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ajax } from '../../api/api.ts';
import { setRegion } from '../../locale/region.ts';
import { Zone } from '../../locale/Zone.ts';
import { getCurrentDate, getServerDate, setClock } from './clock.ts';

const machineZone = process.env.TZ;
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());
afterAll(() => {
  // Assigning undefined to an environment variable would store the text "undefined".
  if (machineZone === undefined) delete process.env.TZ;
  else process.env.TZ = machineZone;
});

function wall(): string {
  const date = getCurrentDate();
  const two = (number: number) => String(number).padStart(2, '0');
  return `${date.getDate()}.${date.getMonth() + 1}. ${two(date.getHours())}:${two(date.getMinutes())}`;
}

// In the Tokyo row the machine's own clock changes in between: 23:30Z moves by 480 minutes to
// 07:30Z, which Berlin already shows as 09:30, so the second step takes 60 minutes back.
test.each([
  // machine, user's zone, offset at the start, start, later, what the wall shows then
  ['Europe/Berlin', 'Europe/Berlin', 60, '2026-01-15T12:00Z', '2026-07-15T12:00Z', '15.7. 14:00'],
  ['Europe/Berlin', 'America/New_York', -300, '2026-03-01T12:00Z', '2026-03-15T12:00Z', '15.3. 08:00'],
  ['Europe/Berlin', 'America/New_York', -300, '2026-03-01T12:00Z', '2026-04-15T12:00Z', '15.4. 08:00'],
  ['Europe/Berlin', 'Asia/Tokyo', 540, '2026-03-28T12:00Z', '2026-03-28T23:30Z', '29.3. 08:30'],
  ['America/New_York', 'Europe/Berlin', 120, '2026-10-20T12:00Z', '2026-10-26T12:00Z', '26.10. 13:00'],
  ['Asia/Tokyo', 'No/Such_Zone', 60, '2026-01-15T12:00Z', '2026-07-15T12:00Z', '15.7. 13:00'],
])('a machine in %s shows the time of %s', (machine, zone, offset, start, later, shown) => {
  process.env.TZ = machine;
  vi.setSystemTime(start);
  setClock(offset, new Zone(zone, offset));
  vi.setSystemTime(later);
  expect(wall()).toBe(shown);
});

test("in the same zone, and without one, the clock is the machine's", () => {
  process.env.TZ = 'Europe/Berlin';
  vi.setSystemTime('2026-10-25T01:30Z'); // the second 02:30 of that night
  setClock(60, new Zone('Europe/Berlin', 60));
  // The shift is -60 + 60 = 0 minutes; a date rebuilt from its local fields would be the first
  // 02:30.
  expect(getCurrentDate()).toEqual(new Date());
  setClock(undefined, new Zone('', 0));
  expect(getCurrentDate()).toEqual(new Date());
});

test('a computer that is a day ahead, behind a clock change, still has the right present by the server', () => {
  process.env.TZ = 'Europe/Berlin';
  vi.setSystemTime('2027-03-28T10:00Z');
  setClock(60, new Zone('Europe/Berlin', 60));
  setRegion({ settings: { timeZone: 'Europe/Berlin' }, look: 'newer', constants: {}, now: getCurrentDate });
  ajax.serverClock.lead = -86_400_000;
  // By the server it is 27 March, 10:00Z, when Berlin is still at +60; the offset of the
  // computer's day would give 12:00.
  expect(getServerDate()).toEqual(new Date(2027, 2, 27, 11));
});
