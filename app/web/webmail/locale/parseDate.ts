import { daysInMonth } from '../../ui/dates/days.ts';
import { region } from './region.ts';

/**
 * What a date in the server's texts means:
 *
 * - `iso`: a moment, as the user's wall clock shows it
 * - `isoSeconds`: the same with its seconds
 * - `isoDate`: what is a date in every zone, such as the days of an all-day event
 */
export type ServerDate = 'iso' | 'isoSeconds' | 'isoDate';

const stamp = /^(\d{4})(\d\d)(\d\d)(?:.(\d\d)(\d\d)?(\d\d)?)?/;

/**
 * Reads a date of the server; a missing time is midnight. The server writes the zone that the user has now, which may be
 * another one than at the start of this window. So the offset counts for moments. Without one, the digits are the user's
 * wall clock.
 */
export function parseDate(text: string | null | undefined, format: ServerDate): Date | undefined {
  const [, year, month, day, hour, minute, seconds] = stamp.exec(text ?? '')?.map((part) => Number(part || 0)) ?? [];
  if (text == null || year === undefined) return undefined;
  const second = format === 'isoSeconds' ? seconds : 0;
  const wall = makeDate(year, month, day, hour, minute, second);
  const offset = format === 'isoDate' ? undefined : offsetIn(text);
  if (!wall || offset === undefined) return wall;
  return region().zone.toWall(Date.UTC(year, month - 1, day, hour, minute - offset, second));
}

/** Minutes east of UTC, where the text ends with them as in "-0330"; "Z" stands for none. */
function offsetIn(text: string): number | undefined {
  if (text.endsWith('Z')) return 0;
  const [, sign, hours, minutes] = /([+-])(\d\d)(\d\d)$/.exec(text) ?? [];
  return sign === undefined ? undefined : (Number(hours) * 60 + Number(minutes)) * (sign === '-' ? -1 : 1);
}

function makeDate(year: number, month = 0, day = 0, hour = 0, minute = 0, second = 0): Date | undefined {
  if (month < 1 || month > 12 || day < 1 || day > daysInMonth(year, month - 1)) return undefined;
  const date = new Date(year, month - 1, day, hour, minute, second);
  if (year < 100) date.setFullYear(year);
  return date;
}
