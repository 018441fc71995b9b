/*
 * Compares dates with the client's current date, and measures times in whole minutes.
 */
import { addDays, areSameDays } from '../../../ui/dates/days.ts';
import { getCurrentDate } from '../start/clock.ts';

/**
 * Milliseconds are not looked at, so 0:00:00.007 still counts.
 */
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

/**
 * Negative when the end comes first; halves round towards the later time.
 */
export function getDifferenceInMinutes(start: Date, end: Date): number {
  return Math.round((end.getTime() - start.getTime()) / 60_000);
}
