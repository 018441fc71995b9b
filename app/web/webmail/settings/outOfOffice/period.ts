import { addDays, daysBetween } from '../../../ui/dates/days.ts';
import type * as api from '../../api/catalogue/types.ts';
import { parseDate } from '../../locale/parseDate.ts';

export const EARLIEST = new Date(2012, 0, 1);
export const LATEST = new Date(2038, 11, 31);

const SHORTEST_MINUTES = 30;
const DAY = 24 * 60 * 60_000;

/** The stored bounds. Missing or impossible ones become the next full half hour and one day later. */
export function boundsOf(reply: api.OutOfOfficeSettings, now: Date): { start: Date; end: Date } {
  const read = (text: string | undefined) => {
    const date = parseDate(text, 'iso');
    return date && date >= EARLIEST && date < addDays(LATEST, 1) ? date : undefined;
  };
  const [start, end] = [read(reply.timeRangeStart), read(reply.timeRangeEnd)];
  if (start && end) return { start, end };
  const next = minutesAfter(now, SHORTEST_MINUTES - (now.getMinutes() % SHORTEST_MINUTES));
  return { start: next, end: addDays(next, 1) };
}

/**
 * Keeps the end at least half an hour after the start. `previousStart` is given when the user has moved the start: after
 * a move of a day or more, an end that it has overtaken follows a whole day later.
 */
export function fitEnd(
  start: Date,
  end: Date,
  previousStart?: Date,
): { end: Date; earliest: Date; limitsTime: boolean } {
  const earliest = minutesAfter(start, SHORTEST_MINUTES);
  const hasMovedByDays = previousStart !== undefined && Math.abs(start.getTime() - previousStart.getTime()) >= DAY;
  if (hasMovedByDays && end < earliest) return { end: addDays(start, 1), earliest, limitsTime: false };
  // a limit of the time holds for every day, so it is set only while the end lies on the earliest one
  return { end: end < earliest ? earliest : end, earliest, limitsTime: daysBetween(earliest, end) <= 0 };
}

function minutesAfter(date: Date, minutes: number): Date {
  const later = new Date(date);
  later.setMinutes(date.getMinutes() + minutes, 0, 0);
  return later;
}
