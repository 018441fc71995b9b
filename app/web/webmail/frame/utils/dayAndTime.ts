import { addDays, areSameDays } from '../../locale/days.ts';
import { getCurrentDate } from '../start/clock.ts';

/** The day of one date with the hours and minutes of another. */
export function combineDateAndTime(date: Date, time: Date): Date {
  const combined = new Date(date);
  combined.setHours(time.getHours(), time.getMinutes(), 0, 0);
  return combined;
}

export function isMidnight(date: Date): boolean {
  return date.getHours() === 0 && date.getMinutes() === 0 && date.getSeconds() === 0;
}

export function isToday(date: Date): boolean {
  return areSameDays(date, getCurrentDate());
}

export function isTomorrow(date: Date): boolean {
  return areSameDays(date, addDays(getCurrentDate(), 1));
}

export function isYesterday(date: Date): boolean {
  return areSameDays(date, addDays(getCurrentDate(), -1));
}

export function getDifferenceInMinutes(start: Date, end: Date): number {
  return Math.round((end.getTime() - start.getTime()) / 60_000);
}
