import { nthDayFrom, startOfDay } from '../../../../ui/dates/days.ts';
import type * as api from '../../../api/api.ts';
import type { DateRange, EventTimes } from '../../data/times.ts';

export interface BusyInterval extends DateRange {
  readonly status: api.FreeBusyStatus;
}

/** The icon of a guest or a room: an answer, or else the availability at the meeting's time. */
export type AttendeeStatus = api.PartStatus | api.FreeBusyStatus | 'NotLoadedYet';

const RANKS: Partial<Record<api.FreeBusyStatus, number>> = { Tentative: 1, Busy: 2, OutOfOffice: 3 };

export const rankOf = (status: api.FreeBusyStatus): number => RANKS[status] ?? 0;

export const isReply = (status: api.PartStatus | undefined): status is api.PartStatus =>
  status === 'PartAccepted' || status === 'PartDeclined' || status === 'PartDelegated' || status === 'PartTentative';

/** The time that a meeting takes. An all-day one includes its last day; one without a duration takes a second. */
export function spanOf({ start, end, isAllDay }: EventTimes): DateRange {
  if (isAllDay) return { start: startOfDay(start), end: nthDayFrom(end, 1) };
  return { start, end: end > start ? end : new Date(start.getTime() + 1000) };
}

export const dayOf = (date: Date): DateRange => ({ start: startOfDay(date), end: nthDayFrom(date, 1) });

export const overlaps = (one: DateRange, other: DateRange): boolean => one.start < other.end && one.end > other.start;

/** The strongest status during a meeting. "No data" replaces what came before it, unless that is out of office. */
export function statusDuring(meeting: DateRange, intervals: readonly BusyInterval[]): api.FreeBusyStatus {
  let found: api.FreeBusyStatus = 'Free';
  for (const interval of intervals) {
    if (!overlaps(interval, meeting)) continue;
    if (interval.status === 'NotAvailable' || rankOf(interval.status) > rankOf(found)) found = interval.status;
    if (found === 'OutOfOffice') break;
  }
  return found;
}
