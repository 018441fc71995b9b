import { fromWall, toWall, writeStamp } from '../world/zone.ts';

export const MINUTE = 60_000;
export const DAY = 86_400_000;

/**
 * When something takes place, as the digits that the clocks of `zone` show, given as if they were UTC. A series has the
 * zone in which it was made, and so keeps its hour across clock changes.
 */
export interface Times {
  start: number;
  /** Of an all-day event: the midnight that begins its last day. */
  end: number;
  /** Then `start` and `end` are dates, the same in every zone. */
  isAllDay: boolean;
  zone: string;
}

/** Two moments. */
export interface Span {
  start: number;
  end: number;
}

export const dayOf = (digits: number) => Math.floor(digits / DAY) * DAY;

/** How long it lasts on the wall clock; an all-day event to the end of its last day. */
export const lengthOf = ({ start, end, isAllDay }: Times) => end - start + (isAllDay ? DAY : 0);

/** Start and end for a reader in this zone. */
export function spanOf(times: Times, readerZone: string): Span {
  if (times.isAllDay) return { start: fromWall(times.start, readerZone), end: fromWall(times.end + DAY, readerZone) };
  if (times.zone === 'UTC') return { start: times.start, end: times.end };
  const start = fromWall(times.start, times.zone);
  // what begins in the hour that a clock change skips begins that much later, and keeps its length
  const isSkipped = toWall(start, times.zone) !== times.start;
  return { start, end: isSkipped ? start + lengthOf(times) : Math.max(start, fromWall(times.end, times.zone)) };
}

/** The same moments on the clocks of another zone. */
export function inZone(times: Times, zone: string): Times {
  if (times.isAllDay || times.zone === zone) return { ...times, zone };
  const { start, end } = spanOf(times, zone);
  const wallStart = toWall(start, zone);
  return { start: wallStart, end: Math.max(wallStart, toWall(end, zone)), isAllDay: false, zone };
}

export function isSameTime(a: Times, b: Times): boolean {
  const [first, second] = [spanOf(a, 'UTC'), spanOf(b, 'UTC')];
  return a.isAllDay === b.isAllDay && first.start === second.start && first.end === second.end;
}

/** An event without a duration overlaps if it starts within the range. */
export function overlaps({ start, end }: Span, range: Span): boolean {
  return start < range.end && (end > range.start || start >= range.start);
}

/** `start` and `end` as a client gets them. */
export function writeTimes(times: Times, readerZone: string): { start: string; end: string } {
  const { start, end } = spanOf(times, readerZone);
  const shownEnd = times.isAllDay ? fromWall(times.end, readerZone) : end;
  return { start: writeStamp(start, readerZone), end: writeStamp(shownEnd, readerZone) };
}

/** `20240131T142500` */
export const writeDigits = (digits: number) => new Date(digits).toISOString().slice(0, 19).replace(/[-:]/g, '');
