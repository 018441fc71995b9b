// The rules that keep start and end together while the user edits one of them.

import { addDays, addMonths, addYears, areSameDays, combineDateAndTime } from '../../../../ui/dates/days.ts';
import type * as api from '../../../api/api.ts';
import { addMinutes, type DateRange, minutesBetween } from '../../data/times.ts';

const isSame = (one: Date, other: Date) => one.getTime() === other.getTime();

export const isSameRange = (one: DateRange, other: DateRange) =>
  isSame(one.start, other.start) && isSame(one.end, other.end);

/** Whether an event lasts until another day, from 8 AM on. A dinner until 1 AM is no stay. */
export const isOverNight = ({ start, end }: DateRange) => !areSameDays(start, end) && end.getHours() >= 8;

/**
 * What the times become when the user has turned `old` into `typed`. Where both were changed, they stay as typed.
 * @param startDelay the minutes by which a clock change has put off the start that was typed
 * @param isStay the event is stored as a stay over night: with another end time it keeps its last day
 */
export function settleTimes(old: DateRange, typed: DateRange, startDelay = 0, isStay = false): DateRange {
  const { start, end } = typed;
  if (isSame(end, old.end)) return { start, end: addMinutes(start, minutesBetween(old.start, old.end)) };
  if (!isSame(start, old.start)) return typed;
  const isNewTime = areSameDays(end, old.end);
  if (isNewTime && isStay && !areSameDays(start, end)) return typed;
  // with another time of day only, what was shorter than a day stays so
  if (isNewTime && old.end < addDays(old.start, 1)) return { start, end: firstTimeAfter(start, end, startDelay) };
  if (isNewTime || end >= start) return typed;
  const onLastDay = combineDateAndTime(end, start);
  return { start: onLastDay > end ? addDays(onLastDay, -1) : onLastDay, end };
}

function firstTimeAfter(start: Date, time: Date, startDelay: number): Date {
  const end = combineDateAndTime(start, time);
  // the end was meant for the start as it was typed
  const delayed = addMinutes(end, startDelay);
  if (end <= start && delayed > start) return delayed;
  return end < start ? addDays(end, 1) : end;
}

const FREQ_UNITS: Record<api.FrequencyType, (start: Date) => Date> = {
  Daily: (start) => addDays(start, 1),
  Weekly: (start) => addDays(start, 7),
  Monthly: (start) => addMonths(start, 1),
  Yearly: (start) => addYears(start, 1),
};

/** Whether the event ends after one unit of its frequency. The rule's interval isn't counted. */
export function outlastsFrequency({ start, end }: DateRange, frequency: api.FrequencyType): boolean {
  return end > FREQ_UNITS[frequency](start);
}
