// The measures of the time grid, and its arithmetic on the wall clock.

/** Minutes after midnight as the wall clock shows them. Never a date: on the day of a clock change that is an hour off. */
export type TimeOfDay = number;

export const WeekViewConsts = {
  /** Minutes in a row; also the step by which events are marked, moved and resized. */
  t_granularity: 30,
  /** The height of a row in pixels. */
  t_scale: 24,
  t_countOfSelectableUnits: 48,
  /** Rows that stay below a time that is scrolled into view. */
  t_afterScroller: 4,
  t_allDayEventHeight: 19,
  /** A shorter event takes the room of one that lasts so many minutes. */
  t_minEventLength: 30,
  /** Pixels that a press may move before it marks a range. */
  t_drawAfter: 3,
} as const;

export const MINUTES_A_DAY = 24 * 60;

/** From the top of one row of bars to the top of the next, in pixels. */
export const BAR_PITCH = WeekViewConsts.t_allDayEventHeight + 2;

export function timeOfDay(date: Date): TimeOfDay {
  return date.getHours() * 60 + date.getMinutes();
}

/** That day at that time; 24:00 and later lie on the days that follow. */
export function atTime(day: Date, time: TimeOfDay): Date {
  const moment = new Date(day);
  moment.setHours(0, time, 0, 0);
  return moment;
}

export function timeOfRow(row: number): TimeOfDay {
  return Math.floor(row * WeekViewConsts.t_granularity);
}

export function rowOf(time: TimeOfDay): number {
  return Math.floor(time / WeekViewConsts.t_granularity);
}

/** The pixels from the top of the day to this time. */
export function topOf(time: TimeOfDay): number {
  return (time / WeekViewConsts.t_granularity) * WeekViewConsts.t_scale;
}

export function clamp(value: number, lowest: number, highest: number): number {
  return Math.max(lowest, Math.min(value, highest));
}
