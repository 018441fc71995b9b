// The rules that keep start and end together while the user edits one of them.

import { addDays, addMonths, addYears, areSameDays, combineDateAndTime } from '../../../../ui/dates/days.ts';
import type * as api from '../../../api/api.ts';
import { addMinutes, type DateRange, minutesBetween } from '../../data/times.ts';

const isSame = (one: Date, other: Date) => one.getTime() === other.getTime();

export const isSameRange = (one: DateRange, other: DateRange) =>
  isSame(one.start, other.start) && isSame(one.end, other.end);

/** Times that the rules have settled. */
export interface SettledRange extends DateRange {
  /** The end was typed as a time of day before the start's, which has put it on the next day. */
  isEndPutOff?: boolean;
}

/**
 * What the times become when the user has turned `old` into `typed`. Where both were changed, they stay as typed.
 * @param startDelay the minutes by which a clock change has put off the start that was typed
 */
export function settleTimes(old: SettledRange, typed: DateRange, startDelay = 0): SettledRange {
  const { start, end } = typed;
  const { isEndPutOff } = old;
  if (isSame(end, old.end)) {
    return { start, end: addMinutes(start, minutesBetween(old.start, old.end)), isEndPutOff };
  }
  if (!isSame(start, old.start)) return typed;

  const isNewTime = areSameDays(end, old.end);
  // the end was meant for the start as it was typed
  if (isNewTime && end <= start && addMinutes(end, startDelay) > start)
    return { start, end: addMinutes(end, startDelay) };
  if (isNewTime && isEndPutOff)
    return end > addDays(start, 1) ? { start, end: addDays(end, -1) } : { ...typed, isEndPutOff };
  if (end >= start) return typed;
  if (isNewTime) return areSameDays(start, end) ? { start, end: addDays(end, 1), isEndPutOff: true } : typed;
  const onLastDay = combineDateAndTime(end, start);
  return { start: onLastDay > end ? addDays(onLastDay, -1) : onLastDay, end };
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
