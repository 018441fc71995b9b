import { daysBetween, nthDayFrom, startOfDay } from '../../../ui/dates/days.ts';
import type { Occurrence } from './Occurrence.ts';
import { type DateRange, lastDayOf } from './times.ts';

/** Marks an occurrence of several days as an owner of day parts; true when it is one. */
export function markOwner(record: Occurrence): boolean {
  const isOwner = record.end.getTime() > record.start.getTime() && startOfDay(record.start) < lastDayOf(record);
  const mark = isOwner ? 'parent' : '';
  if (record.get('isLinked') !== mark) record.put('isLinked', mark);
  return isOwner;
}

/**
 * Copies of an occurrence for each of its listed days but its last, which is shown by the record itself. A part's id
 * contains the number of its day, so it stays when other days are listed.
 */
export function createLinkedRecords(owner: Occurrence, listed: DateRange): Occurrence[] {
  const [firstDay, lastDay] = [startOfDay(owner.start), lastDayOf(owner)];
  const parts: Occurrence[] = [];
  let day = new Date(Math.max(firstDay.getTime(), listed.start.getTime()));
  while (day < lastDay && day < listed.end) {
    const [number, end] = [daysBetween(firstDay, day) + 1, nthDayFrom(day, 1)];
    const part = owner.copy(`${owner.id}#${number}`);
    part.parentRecord = owner;
    part.set({
      start: number === 1 ? owner.start : day,
      end,
      isLinked: number === 1 ? 'firstChild' : 'child',
      parentStart: owner.start,
      parentEnd: owner.end,
    });
    part.commit(true);
    parts.push(part);
    day = end;
  }
  return parts;
}
