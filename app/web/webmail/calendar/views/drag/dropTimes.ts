// Where a drag or a resize leaves an event. Days are calendar days and lengths are those of the wall clock.

import { addDays, daysBetween } from '../../../../ui/dates/days.ts';
import { type DateRange, minutesBetween } from '../../data/times.ts';
import { atTime, clamp, MINUTES_A_DAY, type TimeOfDay, timeOfDay, timeOfRow, WeekViewConsts } from '../gridTime.ts';

const { t_countOfSelectableUnits: ROWS, t_granularity: ROW_MINUTES } = WeekViewConsts;

/** The event at the same time of day, beginning on another day. */
export function movedToDay({ start, end }: DateRange, day: Date): DateRange {
  return {
    start: atTime(day, timeOfDay(start)),
    end: atTime(addDays(day, daysBetween(start, end)), timeOfDay(end)),
  };
}

/** The row nearest to the wanted one in which the event can begin and still end by 24:00. */
export function fittingRow({ start, end }: DateRange, row: number): number {
  const span = Math.max(1, Math.ceil(minutesBetween(start, end) / ROW_MINUTES));
  return clamp(row, 0, ROWS - span);
}

/** The event with its length kept, beginning on the upper edge of a row. */
export function movedToRow({ start, end }: DateRange, day: Date, row: number): DateRange {
  const time = timeOfRow(row);
  return { start: atTime(day, time), end: atTime(day, time + Math.max(0, minutesBetween(start, end))) };
}

/** The times from a fixed row to the pointer's row, both rows included, in either direction. */
export function stretched(fixed: TimeOfDay, current: TimeOfDay): [from: TimeOfDay, to: TimeOfDay] {
  return [Math.max(Math.min(fixed, current), 0), Math.min(Math.max(fixed, current) + ROW_MINUTES, MINUTES_A_DAY)];
}
