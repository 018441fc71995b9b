// Which days a view shows for a date.

import { daysBetween, daysInMonth, startOfDay, startOfWeek } from '../../../ui/dates/days.ts';
import type { ViewType } from '../days.ts';

/** One step, the displayed days, those marked in the mini calendar, and those loaded ahead and behind. */
export type DayCountPurpose = 'formove' | 'forshow' | 'forhighlight' | 'forbuffer';

export interface DayLayout {
  type: ViewType;
  /** 0 is Sunday, 1 Monday. */
  firstWeekday: number;
  /** The rows of the month. */
  weekCount: number;
  /** The week has three days, and begins at any day. */
  isCompact: boolean;
}

export function dayCount({ type, weekCount, isCompact }: DayLayout, purpose: DayCountPurpose): number {
  switch (type) {
    case 'dayView':
      return purpose === 'forbuffer' ? 7 : 1;
    case 'weekView':
      return isCompact ? 3 : 7;
    case 'monthView':
      return purpose === 'formove' || purpose === 'forbuffer' ? 7 : weekCount * 7;
    case 'agendaView':
      return 1;
  }
}

/** The day by which the shown range is set. A scrolled month may begin at any week. */
export function firstDayFor({ type, firstWeekday, isCompact }: DayLayout, date: Date, isFromScroller = false): Date {
  const day = startOfDay(date);
  const weekStart = startOfWeek(day, firstWeekday);
  if (type === 'weekView') return isCompact ? day : weekStart;
  if (type !== 'monthView' || isFromScroller) return day;
  return firstOfMonth(day, 0);
}

/** The rows that a month from its 1st on needs: one more than usual where its last days begin a sixth week. */
export function weeksOfMonth(firstDay: Date, firstWeekday: number, usual: number): number {
  const daysBefore = daysBetween(startOfWeek(firstDay, firstWeekday), firstDay);
  return Math.max(usual, Math.ceil((daysBefore + daysInMonth(firstDay.getFullYear(), firstDay.getMonth())) / 7));
}

export function firstVisibleDayFor({ type, firstWeekday }: DayLayout, firstDay: Date): Date {
  return type === 'monthView' ? startOfWeek(firstDay, firstWeekday) : firstDay;
}

export function firstOfMonth(date: Date, monthsLater: number): Date {
  return new Date(date.getFullYear(), date.getMonth() + monthsLater, 1);
}
