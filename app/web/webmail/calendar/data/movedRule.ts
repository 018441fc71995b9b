import { addDays, daysBetween, daysInMonth } from '../../../ui/dates/days.ts';
import type * as api from '../../api/api.ts';
import type { EventRule } from './occurrenceFields.ts';
import type { RuleDetail } from './ruleDetail.ts';

type DayLists = 'byDay' | 'byMonth' | 'byMonthDay' | 'byPosition';

/** The rule of a series whose occurrence has moved from one day to another. */
export function movedRule(rule: EventRule, from: Date, to: Date): EventRule {
  const days = daysBetween(from, to);
  if (!rule.isSet || days === 0) return rule;
  const { endBy, preciseBy = {} } = rule;
  const moved = movedDays(preciseBy, from, to);
  const end = endBy?.date;
  if (!moved) return end && end < to ? { ...rule, endBy: { ...endBy, date: to } } : rule;
  const date = end && addDays(end, Math.max(0, days)); // or it could lie before the last occurrence
  // only from Monday to Friday are the days of a week a daily rule
  const isWeekly = rule.frequency === 'Daily' && moved.byDay.length > 0 && (preciseBy.byInterval ?? 1) === 1;
  const frequency = isWeekly ? 'Weekly' : rule.frequency;
  return { ...rule, frequency, endBy: endBy && { ...endBy, date }, preciseBy: { ...preciseBy, ...moved } };
}

/** The same rule for a series that begins on another day: it names the days that it has taken from the start. */
export function namedRule(rule: EventRule, start: Date): EventRule {
  const { byDay = [], byMonth = [], byMonthDay = [], ...detail } = rule.preciseBy ?? {};
  if (!rule.isSet || byDay.length + byMonth.length + byMonthDay.length > 0) return rule;
  const days: Partial<Record<api.FrequencyType, api.PreciseBy>> = {
    Weekly: { byDay: [start.getDay()] },
    Monthly: { byMonthDay: [start.getDate()] },
    Yearly: { byMonthDay: [start.getDate()], byMonth: [monthOf(start)] },
  };
  return { ...rule, preciseBy: { ...detail, ...days[rule.frequency ?? 'Daily'] } };
}

/**
 * The days that a rule names after one of its occurrences has moved. Undefined where it keeps them: if it names the new
 * day already, and if the old one wasn't one of them.
 */
export function movedDays(
  rule: Partial<Pick<RuleDetail, DayLists>>,
  from: Date,
  to: Date,
): Record<DayLists, number[]> | undefined {
  const { byDay = [], byMonth = [], byMonthDay = [], byPosition = [] } = rule;
  const isPlain = byDay.length + byMonth.length + byMonthDay.length === 0;
  if (!isPlain && (isNamed(rule, to) || !isNamed(rule, from))) return undefined;

  const months = byMonth.map((month) => (month === monthOf(from) ? monthOf(to) : month));
  if (byPosition.length === 0) {
    const days = daysBetween(from, to);
    return {
      byDay: byDay.map((day) => (day + (days % 7) + 7) % 7),
      byMonth: months,
      byMonthDay: byMonthDay.map((date) => (isMonthDay(date, from) ? to.getDate() : date)),
      byPosition: [],
    };
  }
  // no rule can name the day before "the last weekday"
  if (byDay.length !== 1) return { byDay: [], byMonth: months, byMonthDay: [to.getDate()], byPosition: [] };
  const places = byPosition.map((place) =>
    isNamed({ byDay, byPosition: [place] }, from) ? placeOf(to, place === -1) : place,
  );
  return { byDay: [to.getDay()], byMonth: months, byMonthDay: [], byPosition: places };
}

const monthOf = (day: Date) => day.getMonth() + 1;
const lengthOfMonth = (day: Date) => daysInMonth(day.getFullYear(), day.getMonth());

function isNamed(rule: Partial<Pick<RuleDetail, DayLists>>, day: Date): boolean {
  const { byDay = [], byMonth = [], byMonthDay = [], byPosition = [] } = rule;
  const fits = (date: number) =>
    byDay.length === 0 || byDay.includes(new Date(day.getFullYear(), day.getMonth(), date).getDay());
  const dates = Array.from({ length: lengthOfMonth(day) }, (_, index) => index + 1).filter(fits);
  return (
    dates.includes(day.getDate()) &&
    (byMonth.length === 0 || byMonth.includes(monthOf(day))) &&
    (byMonthDay.length === 0 || byMonthDay.some((date) => isMonthDay(date, day))) &&
    (byPosition.length === 0 || byPosition.some((place) => dates.at(place > 0 ? place - 1 : place) === day.getDate()))
  );
}

/** Days of the month may also be counted from its end: -1 is the last. */
const isMonthDay = (date: number, day: Date) => day.getDate() === (date > 0 ? date : lengthOfMonth(day) + 1 + date);

/** Which Monday, Tuesday … of its month a day is: 1 to 4, or -1 for the last one. */
function placeOf(day: Date, prefersLast: boolean): number {
  const place = Math.ceil(day.getDate() / 7);
  const isLast = day.getDate() + 7 > lengthOfMonth(day);
  return isLast && (prefersLast || place > 4) ? -1 : place;
}
