import { startOfDay } from './days.ts';

/** The days that the server can store. */
export const EARLIEST_DATE = new Date(1601, 0, 2);
export const LATEST_DATE = new Date(9999, 11, 31);

/** The days that may be chosen, both ends included. */
export class DayRange {
  readonly min: Date;
  readonly max: Date;

  constructor(min?: Date | null, max?: Date | null) {
    this.min = startOfDay(min ?? EARLIEST_DATE);
    this.max = startOfDay(max ?? LATEST_DATE);
  }

  includes(date: Date): boolean {
    return this.overlaps(date, date);
  }

  overlaps(first: Date, last: Date): boolean {
    return startOfDay(last) >= this.min && startOfDay(first) <= this.max;
  }

  /** The day itself at midnight, or the nearest one in the range. */
  clamp(date: Date): Date {
    const day = startOfDay(date);
    if (day < this.min) return this.min;
    return this.includes(day) ? day : this.max;
  }
}
