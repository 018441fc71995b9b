import { areSameDays, nthDayFrom, startOfDay } from '../../../ui/dates/days.ts';
import { formatDate, formatDateWithin } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { wallTime } from '../../locale/Zone.ts';

/** From `start` up to, but not including, `end`. */
export interface DateRange {
  start: Date;
  end: Date;
}

export interface EventTimes {
  start: Date;
  /** Of an all-day event: the midnight that begins its last day. */
  end: Date;
  isAllDay: boolean;
}

const MINUTE = 60_000;
/** Minutes, five days. For longer journeys no departure time is shown. */
const LONGEST_SET_OUT = 7200;

/** By the wall clock: a clock change in between is ignored. */
export function minutesBetween(from: Date, to: Date): number {
  return (wallTime(to) - wallTime(from)) / MINUTE;
}

/** By the wall clock, like `minutesBetween`. */
export function addMinutes(date: Date, minutes: number): Date {
  const moved = new Date(date);
  moved.setMinutes(moved.getMinutes() + minutes);
  return moved;
}

/** The midnight that begins the last day covered. A timed end at 00:00 doesn't cover that day. */
export function lastDayOf({ start, end, isAllDay }: EventTimes): Date {
  const day = startOfDay(end);
  return !isAllDay && end > start && end.getTime() === day.getTime() ? nthDayFrom(day, -1) : day;
}

/** A timed event that covers several days; never an all-day event. */
export function t_isEventMultiday(times: EventTimes): boolean {
  return !times.isAllDay && !areSameDays(times.start, lastDayOf(times));
}

/** An event without a duration also overlaps when it lies at the very start of the range. */
export function overlaps({ start, end, isAllDay }: EventTimes, range: DateRange): boolean {
  const [first, last, from] = [start.getTime(), end.getTime(), range.start.getTime()];
  if (first >= range.end.getTime()) return false;
  if (last > from) return true;
  return isAllDay ? areSameDays(end, range.start) : first === last && last === from;
}

/** When an event takes place, in words: the time itself, then when to set out for it. */
export function describeTimes({ start, end, isAllDay }: EventTimes, travelMinutes: number): string[] {
  const fromTo = (format: string) =>
    tr('from %1 to %2', 'calendar', { t_args: [formatDateWithin(start, format), formatDateWithin(end, format)] });
  const isOneDay = areSameDays(start, end);
  const day = formatDate(start, 'dateFullMonthYear');
  if (isAllDay) return [isOneDay ? day : fromTo('dateFullMonthYear')];

  const when = isOneDay ? `${day} ${fromTo('time')}` : fromTo('dateTimeFullMonth');
  if (travelMinutes <= 0 || travelMinutes > LONGEST_SET_OUT) return [when];
  const setOut = addMinutes(start, -travelMinutes);
  const time = formatDate(setOut, 'time');
  return [
    when,
    areSameDays(setOut, start)
      ? tr('(set out at %1)', 'calendar', { t_args: [time], t_comment: 'when to leave for the event; %1 is a time' })
      : tr('(set out on %1 at %2)', 'calendar', {
          t_args: [formatDateWithin(setOut, 'dateFullMonth'), time],
          t_comment: 'when to leave for the event; a date and a time',
        }),
  ];
}
