// Arithmetic by the calendar: a day is the next date, not 24 hours, so a clock change moves nothing.
// Where summer time begins at midnight, its first day begins at 1:00. `addDays` keeps that hour, `nthDayFrom` doesn't.

export function startOfDay(date: Date): Date {
  const day = new Date(date);
  day.setHours(0, 0, 0, 0);
  return day;
}

/** The day of one date with the hours and minutes of another. */
export function combineDateAndTime(date: Date, time: Date): Date {
  const combined = new Date(date);
  combined.setHours(time.getHours(), time.getMinutes(), 0, 0);
  return combined;
}

export function addDays(date: Date, days: number): Date {
  const moved = new Date(date);
  moved.setDate(moved.getDate() + days);
  return moved;
}

/** The start of the day so many days after a date's own, or before it. */
export function nthDayFrom(date: Date, n: number): Date {
  return startOfDay(addDays(date, n));
}

/** Ends on the month's last day where the month is too short: a month after 31 January is the end of February. */
export function addMonths(date: Date, months: number): Date {
  const moved = new Date(date);
  moved.setMonth(moved.getMonth() + months, 1);
  moved.setDate(Math.min(date.getDate(), daysInMonth(moved.getFullYear(), moved.getMonth())));
  return moved;
}

export function addYears(date: Date, years: number): Date {
  return addMonths(date, 12 * years);
}

/** The first moment of the week; weeks begin on Sunday (0) or Monday (1). */
export function startOfWeek(date: Date, firstWeekDay: number): Date {
  return nthDayFrom(date, -((date.getDay() - firstWeekDay + 7) % 7));
}

export function areSameDays(one: Date, other: Date): boolean {
  return dayNumber(one) === dayNumber(other);
}

/** How many dates lie between the two: 1 from any time of Monday to any time of Tuesday. */
export function daysBetween(from: Date, to: Date): number {
  return dayNumber(to) - dayNumber(from);
}

/** The number of the week by ISO 8601: week 1 holds the year's first Thursday. */
export function weekOfYear(date: Date): number {
  const thursday = addDays(startOfWeek(date, 1), 3);
  return Math.floor(daysBetween(new Date(thursday.getFullYear(), 0, 1), thursday) / 7) + 1;
}

/** `month` begins at 0. */
export function daysInMonth(year: number, month: number): number {
  return new Date(Date.UTC(year, month + 1, 0)).getUTCDate();
}

const dayNumber = (date: Date): number =>
  Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / (24 * 60 * 60 * 1000);
