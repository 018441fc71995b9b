import type { Appointment, EventContent, Instance } from './event.ts';
import { nearestStart, type Rule, shiftRule, startsBetween } from './rule.ts';
import { DAY, dayOf, inZone, lengthOf, type Times } from './times.ts';

// The parts of an event, and how they change. These functions are pure, and independent of users.

/** The occurrence with this key; without a key, the one that represents the whole event. */
export function instanceAt(event: EventContent, key: number | undefined): Instance | undefined {
  if (key === undefined) return firstInstance(event);
  const exception = event.exceptions.get(key);
  if (exception) return { ...exception, key, isException: true };
  return isRegular(event, key) && isStart(event, key) ? regularAt(event, key) : undefined;
}

/** The exceptions, and the other occurrences that start from `from` to `to` on the event's own clock. */
export function instancesStarting(event: EventContent, from: number, to: number): Instance[] {
  if (!event.rule) return [{ details: event.details, times: event.times, isException: false }];
  const keys = startsBetween(event.rule, event.times.start, from, to).filter((key) => isRegular(event, key));
  return [...keys.map((key) => regularAt(event, key)), ...exceptionsOf(event)];
}

export function exceptionsOf(event: EventContent): Instance[] {
  return [...event.exceptions].map(([key, exception]) => ({ ...exception, key, isException: true }));
}

/** The nearest occurrence that is no exception, from `from` on or up to it. */
export function nearestRegular(event: EventContent, from: number, way: 'next' | 'previous'): Instance | undefined {
  if (!event.rule || event.isPartial) return undefined;
  let key = nearestStart(event.rule, event.times.start, from, way);
  while (key !== undefined && !isRegular(event, key)) {
    key = nearestStart(event.rule, event.times.start, key + (way === 'next' ? 1000 : -1000), way);
  }
  return key === undefined ? undefined : regularAt(event, key);
}

/** Every occurrence that may be the last one to end; nothing for a series without an end. */
export function lastInstances(event: EventContent): Instance[] | undefined {
  if (!event.rule) return instancesStarting(event, 0, 0);
  if (event.isPartial) return exceptionsOf(event);
  if (event.rule.lastDay === undefined) return undefined;
  const last = nearestRegular(event, event.rule.lastDay + DAY, 'previous');
  return [...(last ? [last] : []), ...exceptionsOf(event)];
}

export const isEmpty = (event: EventContent) => firstInstance(event) === undefined;

export function withException(event: EventContent, key: number, { details, times }: Appointment): EventContent {
  return { ...event, exceptions: new Map(event.exceptions).set(key, { details, times }) };
}

export function withoutInstance(event: EventContent, key: number): EventContent {
  const exceptions = new Map(event.exceptions);
  exceptions.delete(key);
  return { ...event, exceptions, deleted: new Set(event.deleted).add(key) };
}

/** The series before an occurrence, which may be empty, and the series from it on. */
export function splitAt(event: EventContent, key: number): { head: EventContent; tail: EventContent } {
  const part = (isIn: (key: number) => boolean) => ({
    ...event,
    exceptions: new Map([...event.exceptions].filter(([at]) => isIn(at))),
    deleted: new Set([...event.deleted].filter(isIn)),
  });
  const lastDay = Math.min(dayOf(key) - DAY, event.rule?.lastDay ?? Number.POSITIVE_INFINITY);
  return {
    head: { ...part((at) => at < key), rule: event.rule && { ...event.rule, lastDay } },
    tail: { ...part((at) => at >= key), times: regularAt(event, key).times },
  };
}

/**
 * Moves and stretches a whole series as one of its occurrences is moved and stretched.
 * @param zone for an all-day series that gets an hour
 */
export function shiftSeries(event: EventContent, rule: Rule, named: Instance, to: Times, zone: string): EventContent {
  const seriesZone = event.times.isAllDay ? zone : event.times.zone;
  const [was, wanted] = [inZone(named.times, seriesZone), inZone(to, seriesZone)];
  const move = (given: Times): Times => {
    const old = inZone(given, seriesZone);
    if (old.isAllDay === was.isAllDay && was.isAllDay === wanted.isAllDay) {
      const start = old.start + wanted.start - was.start;
      return { ...old, start, end: Math.max(start, old.end + wanted.end - was.end) };
    }
    const distance = dayOf(old.start) - dayOf(was.start);
    return { ...wanted, start: wanted.start + distance, end: wanted.end + distance };
  };
  const times = move(event.times);
  const shift = times.start - event.times.start;
  const from = named.key ?? event.times.start;
  const shiftedRule = shiftRule(rule, from, from + shift);
  // where the series keeps its days, its exceptions and deletions do so too
  const back = shiftedRule === rule ? dayOf(times.start) - dayOf(event.times.start) : 0;
  // "the 3rd Wednesday" isn't as far from "the 2nd Tuesday" in every month
  const shiftKey = (key: number) =>
    isStart({ rule: shiftedRule, times }, key + shift - back)
      ? key + shift - back
      : (closestStart(shiftedRule, times.start, key + shift) ?? key + shift);
  const exceptions = [...event.exceptions].map(([key, exception]): [number, Appointment] => {
    const newKey = shiftKey(key);
    const further = newKey - key - shift;
    const moved = move(exception.times);
    return [newKey, { ...exception, times: { ...moved, start: moved.start + further, end: moved.end + further } }];
  });
  const deleted = [...event.deleted].filter((key) => key + shift - back >= times.start);
  return {
    ...event,
    times,
    rule: shiftedRule,
    exceptions: new Map(exceptions),
    deleted: new Set(deleted.map(shiftKey)),
  };
}

/** Without the exceptions and deletions of occurrences that the rule no longer has. */
export function withoutOrphans(event: EventContent): EventContent {
  return {
    ...event,
    exceptions: new Map([...event.exceptions].filter(([key]) => isStart(event, key))),
    deleted: new Set([...event.deleted].filter((key) => isStart(event, key))),
  };
}

/** Whether one of the first occurrences lasts beyond the start of the next one. */
export function overlapsItself({ rule, times }: EventContent): boolean {
  if (!rule) return false;
  const starts = startsBetween(rule, times.start, times.start, times.start + 800 * DAY);
  return starts.some((start, index) => index > 0 && start - starts[index - 1] < lengthOf(times));
}

/** An occurrence as the rule makes it. */
export function regularAt({ details, times }: EventContent, key: number): Instance {
  return { details, times: { ...times, start: key, end: key + times.end - times.start }, key, isException: false };
}

function firstInstance(event: EventContent): Instance | undefined {
  if (!event.rule) return { details: event.details, times: event.times, isException: false };
  return nearestRegular(event, event.times.start, 'next') ?? exceptionsOf(event)[0];
}

function closestStart(rule: Rule, start: number, key: number): number | undefined {
  const [before, after] = [nearestStart(rule, start, key, 'previous'), nearestStart(rule, start, key, 'next')];
  if (before === undefined || after === undefined) return before ?? after;
  return key - before <= after - key ? before : after;
}

function isStart({ rule, times }: Pick<EventContent, 'rule' | 'times'>, key: number): boolean {
  return rule !== undefined && startsBetween(rule, times.start, key, key).length > 0;
}

function isRegular(event: EventContent, key: number): boolean {
  return !event.isPartial && !event.exceptions.has(key) && !event.deleted.has(key);
}
