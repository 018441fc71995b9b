import { daysBetween } from '../../../../ui/dates/days.ts';
import { type EventTimes, lastDayOf } from '../../data/times.ts';

export const DAYS_A_WEEK = 7;

/** The days that something covers in one week row. */
export interface WeekPart {
  row: number;
  column: number;
  dayCount: number;
  /** Whether the first and the last of all its days lie in this part. */
  holdsFirst: boolean;
  holdsLast: boolean;
}

/** The first and the last covered day, counted from a grid's first day; they may lie outside the grid. */
export function coveredDays(times: EventTimes, firstDay: Date): [first: number, last: number] {
  return [daysBetween(firstDay, times.start), daysBetween(firstDay, lastDayOf(times))];
}

/** Splits the days from `first` to `last`, both included, into the week rows of a grid of so many days. */
export function weekParts(first: number, last: number, shownDays: number): WeekPart[] {
  const parts: WeekPart[] = [];
  const end = Math.min(last + 1, shownDays);
  for (let day = Math.max(first, 0); day < end; ) {
    const column = day % DAYS_A_WEEK;
    const dayCount = Math.min(DAYS_A_WEEK - column, end - day);
    const row = Math.floor(day / DAYS_A_WEEK);
    parts.push({ row, column, dayCount, holdsFirst: day === first, holdsLast: day + dayCount - 1 === last });
    day += dayCount;
  }
  return parts;
}
