import { addDays, areSameDays, nthDayFrom, weekOfYear } from '../../ui/dates/days.ts';
import { environment } from '../../ui/environment.ts';

export type RangeViewType = 'dayView' | 'weekView' | 'monthView';
export type ViewType = RangeViewType | 'agendaView';

export const VIEW_TYPES: readonly ViewType[] = ['dayView', 'weekView', 'monthView', 'agendaView'];

/** The end of the agenda list that the user has scrolled to. */
export type ScrollerEnd = 'forward' | 'backward';

/** One displayed day. */
export interface DayEntry {
  /** The start of the day. */
  readonly t_date: Date;
  readonly t_isToday: boolean;
}

/** Consecutive days, as the mini calendar marks them. */
export interface HighlightDays {
  firstDay: Date;
  dayCount: number;
}

/** The length of a new timed event, in minutes. */
export const DEFAULT_EVENT_LENGTH = 60;

/** The times of an event that was begun as a whole day, in minutes since midnight. */
export const WORKING_DAY = { from: 10 * 60, to: 18 * 60 };

/** Where weeks begin on Sunday, a Sunday has the week number of the next day. */
export function weekNumberOf(day: Date): number {
  return weekOfYear(environment.firstWeekday === 0 && day.getDay() === 0 ? addDays(day, 1) : day);
}

export function dayEntries(firstDay: Date, count: number, today: Date): DayEntry[] {
  return Array.from({ length: count }, (_, index) => {
    const t_date = nthDayFrom(firstDay, index);
    return { t_date, t_isToday: areSameDays(t_date, today) };
  });
}
