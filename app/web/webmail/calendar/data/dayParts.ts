import { addDays, addMonths, startOfDay } from '../../../ui/dates/days.ts';
import type { Occurrence } from './Occurrence.ts';
import { lastDayOf } from './times.ts';

/** The list of days reaches no further than this from its base day. */
const LISTED_MONTHS = 13;

/** Marks an occurrence of several days as an owner of day parts; true when it is one. */
export function markOwner(record: Occurrence): boolean {
  const isOwner = record.end.getTime() > record.start.getTime() && startOfDay(record.start) < lastDayOf(record);
  const mark = isOwner ? 'parent' : '';
  if (record.get('isLinked') !== mark) record.put('isLinked', mark);
  return isOwner;
}

/** Copies of an occurrence for each of its listed days but the last, for which it stands itself. The latest comes first. */
export function createLinkedRecords(owner: Occurrence, baseDay: Date): Occurrence[] {
  const firstDay = startOfDay(owner.start);
  let end = new Date(Math.min(lastDayOf(owner).getTime(), addMonths(baseDay, LISTED_MONTHS).getTime()));
  const parts: Occurrence[] = [];
  while (end > firstDay && end > baseDay) {
    const day = startOfDay(addDays(end, -1));
    const isFirst = day <= firstDay;
    const part = owner.copy(`${owner.id}#${parts.length + 1}`);
    part.parentRecord = owner;
    part.set({
      start: isFirst ? owner.start : day,
      end,
      isLinked: isFirst ? 'firstChild' : 'child',
      parentStart: owner.start,
      parentEnd: owner.end,
    });
    part.commit(true);
    parts.push(part);
    end = day;
  }
  return parts;
}

/** The index of the first record at or after the day, or -1. The records are ordered by their display start. */
export function findDayIndex(records: readonly Occurrence[], day: Date, first = 0, last = records.length - 1): number {
  let [low, high] = [first, last + 1];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((records[middle]?.getDisplayStart() ?? day) < day) low = middle + 1;
    else high = middle;
  }
  return low > last ? -1 : low;
}

/** The index of the first record of the day, or else of the nearest earlier day that has records, or else `first`. */
export function findMaxDayIndex(
  records: readonly Occurrence[],
  day: Date,
  first = 0,
  last = records.length - 1,
): number {
  if (records.length === 0) return -1;
  const later = findDayIndex(records, addDays(day, 1), first, last);
  const latest = later === first ? undefined : records[later < 0 ? last : later - 1];
  return latest ? findDayIndex(records, latest.getDisplayStart(true), first, last) : first;
}
