import { ajax } from '../../api/api.ts';
import { region } from '../../locale/region.ts';
import type { Zone } from '../../locale/Zone.ts';

let userOffsetAt: (instant: number) => number | undefined = () => undefined;

/**
 * `userOffset` is that of the user's zone at the start, in minutes east of UTC, as the server counts it. The zone only
 * adds what its clock has changed since, because the client runs for weeks.
 */
export function setClock(userOffset: number | undefined, zone: Pick<Zone, 'offsetAt'>): void {
  const atStart = zone.offsetAt(Date.now());
  userOffsetAt = (instant) => (userOffset === undefined ? undefined : userOffset + zone.offsetAt(instant) - atStart);
}

/** "Now" as the user's wall clock shows it: the local fields of the date are those of the user's zone. */
export function getCurrentDate(): Date {
  return toUserDate(new Date());
}

/**
 * "Now" by the server, in the zone in which its dates are read: for what is refused, reminded of or told to others. The
 * computer's clock may be days off.
 */
export function getServerDate(): Date {
  return region().zone.toWall(ajax.serverClock.now());
}

/**
 * When the server gave its latest answer, by its own clock: what has ended by then may be thrown away. "Now" won't do,
 * for the computer's clock may just have been put right.
 */
export function getLastAnswerDate(): Date {
  return region().zone.toWall(ajax.serverClock.latest);
}

/** An instant as the user's wall clock shows it. */
export function toUserDate(instant: Date): Date {
  const userOffset = userOffsetAt(instant.getTime());
  if (userOffset === undefined) return instant;
  const shifted = later(instant, instant.getTimezoneOffset() + userOffset);
  // the machine's own clock may change between the two moments
  return later(shifted, shifted.getTimezoneOffset() - instant.getTimezoneOffset());
}

function later(date: Date, minutes: number): Date {
  return new Date(date.getTime() + minutes * 60_000);
}
