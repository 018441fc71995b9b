// An occurrence may leave the store and come back as another record, under another id:
//
// - A change of the whole series gives all its occurrences new ids. The event stays, and so does mostly the day. Of the
//   user's own changes the store knows the new event and time, too.
// - When others change "Future Events", the rest of the series gets another event; and an event that is moved to another
//   calendar is deleted here and created there. Nothing names the new one: it is the one that has newly appeared at the
//   same time, with the same title or the same watermark.
//
// A change must never hit another meeting. Where several could be the one, none is.

import { addDays, addMonths, areSameDays, startOfDay } from '../../../ui/dates/days.ts';
import type * as api from '../../api/api.ts';
import { isSameDeep } from '../../frame/data/mapping.ts';
import { findCalendar, getCalendarFolders } from './calendarFolders.ts';
import type { Occurrence } from './Occurrence.ts';
import type { OccurrenceStore } from './OccurrenceStore.ts';
import type { EventAttachment, OccurrenceFields } from './occurrenceFields.ts';
import { readByIds, readRange } from './reads.ts';
import type { EventTimes } from './times.ts';

/** Its present record in the store. */
export function findAgain(store: OccurrenceStore, record: Occurrence): Occurrence | undefined {
  const listed = store.has(record) ? record : store.getById(record.id);
  if (listed || record.get('eventId') === undefined) return listed;
  const place = store.placeOf(record);
  const isNew = (id: string | undefined) => store.hasAppearedSince(id, record);
  const isItself = (one: Occurrence) =>
    one.get('eventId') === place.eventId &&
    (place.eventId !== record.get('eventId') || isNew(one.id)) &&
    areSameDays(one.start, place.start) &&
    one.get('isException') === record.get('isException') &&
    (!one.get('isException') || isAlike(one, record, place)); // the exception of another day may have moved to this one
  const others = store.allRecords.filter((one) => !one.parentRecord && !one.phantom);
  // both parts of a series that was split have the watermark of that change
  const isSplitOff = (one: Occurrence) =>
    others.some(
      (rest) =>
        rest.get('eventId') === record.get('eventId') &&
        Boolean(rest.get('watermark')) && // 0: the server has none
        rest.get('watermark') === one.get('watermark'),
    );
  const isInItsPlace = (one: Occurrence) => {
    if (!isNew(one.get('eventId')) || one.isCreatedSince(0) || !isSameTime(one, place)) return false;
    if (one.folderId !== place.folderId) return !isNew(one.folderId) && isAlike(one, record, place);
    return record.get('isRecurrent') && one.get('isRecurrent') && (isSplitOff(one) || isAlike(one, record, place));
  };
  return onlyOne(others.filter(isItself)) ?? onlyOne(others.filter(isInItsPlace));
}

const onlyOne = (found: readonly Occurrence[]) => (found.length === 1 ? found[0] : undefined);

/** The same after asking the server. After a failure it is what was known, and a write will tell. */
export async function readAgain(store: OccurrenceStore, record: Occurrence): Promise<Occurrence | undefined> {
  const eventId = record.get('eventId');
  await store.whenWritten(store.allRecords.filter((one) => one.get('eventId') === eventId));
  const found = await store.refresh([record.id], record, true);
  if (found?.length !== 0) return found?.[0] ?? record;
  const { checked, ...days } = placesOf(store, record);
  const { failedIds } = await store.loadRange({ ...days, folderIds: checked, quiet: true });
  return findAgain(store, record) ?? (failedIds.length > 0 ? record : undefined);
}

/** After the server had no occurrence with this id: the record that it has under another one. */
export async function findMoved(store: OccurrenceStore, record: Occurrence): Promise<Occurrence | undefined> {
  const { id } = record;
  const found = await readAgain(store, record);
  return found && found.id !== id ? found : undefined;
}

/**
 * The occurrence through which a change reaches the rest of a series after one of its days has gone. After a failure it is
 * that day, and a write will tell.
 */
export async function findRest(
  store: OccurrenceStore,
  record: Occurrence,
  scope: api.ModificationType,
): Promise<Occurrence | undefined> {
  const eventId = record.get('eventId') ?? '';
  const [first] = (await store.refresh([eventId], undefined, true)) ?? [record];
  if (!first || first === record) return first;
  const isAll = scope === 'modifyAll';
  if (first.followsSeries() && (isAll || first.start > record.start)) return first;
  const { start } = isAll ? first : record;
  const lastDay = first.get('rule').endBy?.date;
  // mostly the next one comes soon, and years hold many events
  for (const months of [1, 13, 120]) {
    const end = addMonths(start, months);
    const answer = await readRange({ start, end, folderIds: [record.folderId], quiet: true });
    if (!answer) return record;
    const [next] = answer.records
      .filter((one) => one.get('eventId') === eventId && one.followsSeries())
      .sort((one, other) => one.start.getTime() - other.start.getTime());
    if (next) return (await store.refresh([next.id], undefined, true))?.[0] ?? record;
    if (lastDay && lastDay < end) return undefined;
  }
  return undefined;
}

/** What is left of an occurrence that can't be found. */
export interface Remains {
  /** False when it may live on without a trace. */
  isDeleted: boolean;
  /** Those that the server still has. */
  files: readonly EventAttachment[];
}

export async function remainsOf(store: OccurrenceStore, record: Occurrence): Promise<Remains> {
  const eventId = record.get('eventId');
  const [event] = (await readByIds([eventId ?? ''], true)).resultSet?.records ?? [];
  if (event) {
    // a day can be taken out of a series without changing the others
    const isChanged = store.allRecords.some(
      (one) =>
        one.get('eventId') === eventId &&
        areSameDays(one.start, record.start) &&
        store.hasAppearedSince(one.id, record),
    );
    return {
      isDeleted: !isChanged && isSameDeep(event.get('rule'), record.get('rule')),
      files: event.get('attachments'),
    };
  }
  const { unchecked, ...days } = placesOf(store, record);
  const hidden = await readRange({ ...days, folderIds: unchecked, quiet: true });
  const mayBeHidden = !hidden || hidden.records.some((one) => isSameTime(one, record) && isAlike(one, record));
  return { isDeleted: !mayBeHidden, files: [] };
}

/** The days and calendars in which it can be. An event mostly stays in its mailbox. */
function placesOf(store: OccurrenceStore, record: Occurrence) {
  const place = store.placeOf(record);
  const [first, last] = [record.start, place.start].map(startOfDay).sort((one, other) => Number(one) - Number(other));
  const mailboxOf = (id: string) => findCalendar(id)?.folder.emailAddress;
  const calendars = getCalendarFolders();
  const others = calendars.t_getWriteableFolders().filter(({ id }) => mailboxOf(id) === mailboxOf(record.folderId));
  const shown = new Set([record.folderId, place.folderId, ...calendars.t_getCheckedFolderIds()]);
  const ids = [...new Set([record.folderId, place.folderId, ...others.map(({ id }) => id)])];
  return {
    start: first,
    end: addDays(last, 1),
    checked: ids.filter((id) => shown.has(id)),
    unchecked: ids.filter((id) => !shown.has(id)),
  };
}

const isSameTime = (one: EventTimes, other: EventTimes) =>
  one.isAllDay === other.isAllDay &&
  one.start.getTime() === other.start.getTime() &&
  one.end.getTime() === other.end.getTime();

const isAlike = (
  one: Occurrence,
  other: Occurrence,
  { summary }: Pick<OccurrenceFields, 'summary'> = other.getData(),
) => one.get('summary') === summary && one.get('access') === other.get('access');
