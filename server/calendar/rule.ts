import { RRuleTemporal } from 'rrule-temporal';
import type { ApiEnum } from '../../app/web/webmail/api/catalogue/shape.ts';
import { movedDays } from '../../app/web/webmail/calendar/data/movedRule.ts';
import { DAY, dayOf, writeDigits } from './times.ts';

/** How a series repeats. All times here are wall-clock digits: given a zone, the library would drop skipped hours. */
export interface Rule {
  frequency: ApiEnum<'calendars.FrequencyType'>;
  interval: number;
  /** 0 Sunday to 6 Saturday. */
  byDay: readonly number[];
  byMonthDay: readonly number[];
  byMonth: readonly number[];
  byPosition: readonly number[];
  /** The midnight that begins the last day on which an occurrence may start. */
  lastDay?: number;
  /** The day on which the weeks of an interval begin. It moves when the whole series is moved. */
  weekStart: number;
}

export const PLAIN_RULE = { interval: 1, byDay: [], byMonthDay: [], byMonth: [], byPosition: [], weekStart: 1 };

const WEEKDAYS = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA'];
/** Dates travel with four digits for the year. */
const LATEST = Date.UTC(9999, 11, 1);

const expanders = new WeakMap<Rule, { start: number; expander: RRuleTemporal }>();

/** The starts from `from` to `to`, both included, of a series that begins at `start`. */
export function startsBetween(rule: Rule, start: number, from: number, to: number): number[] {
  if (to < start || (rule.lastDay !== undefined && from >= rule.lastDay + DAY)) return [];
  const starts: number[] = [];
  // the library gives up after 10,000 steps
  const piece = 9000 * DAY;
  for (let at = Math.max(from, start); at <= to; at += piece) {
    const found = expanderOf(rule, start).between(new Date(at), new Date(Math.min(to, at + piece - 1)), true);
    for (const date of found) starts.push(date.epochMilliseconds);
  }
  return starts;
}

/** The nearest start from `from` on, or up to it. */
export function nearestStart(rule: Rule, start: number, from: number, way: 'next' | 'previous'): number | undefined {
  try {
    const found = expanderOf(rule, start)[way](new Date(from), true)?.epochMilliseconds;
    return found !== undefined && found < LATEST ? found : undefined;
  } catch (error) {
    // a rule for 30 February is searched until the library gives up
    if (error instanceof Error && error.message.startsWith('Maximum')) return undefined;
    throw error;
  }
}

/** The rule as iCalendar writes it, without its end. */
export function ruleText(rule: Rule, start: number): string {
  const namesDays = rule.byDay.length + rule.byMonthDay.length > 0;
  // "yearly on the 15th" is only in the month of the start
  const isInStartMonth = rule.frequency === 'Yearly' && namesDays && rule.byMonth.length === 0;
  const lists = {
    BYDAY: rule.byDay.map((day) => WEEKDAYS[day]),
    BYMONTHDAY: rule.byMonthDay,
    BYMONTH: isInStartMonth ? [new Date(start).getUTCMonth() + 1] : rule.byMonth,
    BYSETPOS: namesDays ? rule.byPosition : [],
  };
  return [
    `FREQ=${rule.frequency.toUpperCase()};INTERVAL=${rule.interval};WKST=${WEEKDAYS[rule.weekStart]}`,
    ...Object.entries(lists).flatMap(([name, list]) =>
      list.length > 0 ? `${name}=${[...new Set<unknown>(list)]}` : [],
    ),
  ].join(';');
}

/** The rule after one of its occurrences has moved to another day; the same object where the series keeps its days. */
export function shiftRule(rule: Rule, from: number, to: number): Rule {
  const days = (dayOf(to) - dayOf(from)) / DAY;
  const moved = days === 0 ? undefined : movedDays(rule, localDay(from), localDay(to));
  if (!moved) return rule;
  const weekStart = (((rule.weekStart + days) % 7) + 7) % 7;
  return { ...rule, ...moved, weekStart, lastDay: rule.lastDay && rule.lastDay + Math.max(0, days) * DAY };
}

/** The client's functions read a day from the local fields of a date. */
function localDay(digits: number): Date {
  const date = new Date(digits);
  return new Date(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate());
}

function expanderOf(rule: Rule, start: number): RRuleTemporal {
  const known = expanders.get(rule);
  if (known?.start === start) return known.expander;
  const until = rule.lastDay === undefined ? '' : `;UNTIL=${writeDigits(rule.lastDay + DAY - 1000)}Z`;
  const rruleString = `DTSTART:${writeDigits(start)}Z\nRRULE:${ruleText(rule, start)}${until}`;
  const expander = new RRuleTemporal({ rruleString, cache: false });
  expanders.set(rule, { start, expander });
  return expander;
}
