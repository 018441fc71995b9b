// Arithmetic of ranges of days. A missing range is an empty one.

import { nthDayFrom } from '../../../ui/dates/days.ts';
import type { DateRange } from '../data/times.ts';

const earlier = (one: Date, other: Date) => (one < other ? one : other);
const later = (one: Date, other: Date) => (one > other ? one : other);

/** Both ends are inclusive. */
export function holds(outer: DateRange | undefined, inner: DateRange): boolean {
  return outer !== undefined && inner.start >= outer.start && inner.end <= outer.end;
}

export function common(one: DateRange | undefined, other: DateRange | undefined): DateRange | undefined {
  if (!one || !other) return undefined;
  const range = { start: later(one.start, other.start), end: earlier(one.end, other.end) };
  return range.start < range.end ? range : undefined;
}

/** Ranges have no gaps: one that doesn't touch the known one replaces it. */
export function joined(known: DateRange | undefined, added: DateRange): DateRange {
  if (!known || added.start > known.end || added.end < known.start) return added;
  return { start: earlier(known.start, added.start), end: later(known.end, added.end) };
}

/** What has to be asked for so that the known range holds the wanted one. */
export function missingOf(wanted: DateRange, known: DateRange | undefined): DateRange | undefined {
  if (!known || !common(wanted, known)) return wanted;
  if (wanted.start >= known.start) return wanted.end > known.end ? { ...wanted, start: known.end } : undefined;
  return wanted.end <= known.end ? { ...wanted, end: known.start } : wanted;
}

/** Ranges that follow each other from a day on, as far as they lie within the limits. Negative lengths lead back. */
export function windowsFrom(day: Date, lengths: readonly number[], limits: DateRange): DateRange[] {
  let edge = day;
  return lengths.flatMap((length) => {
    const from = edge;
    edge = nthDayFrom(from, length);
    return common({ start: earlier(from, edge), end: later(from, edge) }, limits) ?? [];
  });
}
