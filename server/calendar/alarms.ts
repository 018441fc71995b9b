/*
 * Works out which event reminders come due in a time window and remembers what the user did with
 * them. `list` narrows the events to candidate occurrences, computes a due time for each and drops
 * those outside the window. `dismiss` and `postpone` share `handle`, which writes to the
 * per-account map that `dueTimeOf` and `candidates` read on the next `list`. A stored entry is
 * ignored once the occurrence has another start or planned reminder time, so a moved event reminds
 * again.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { AlarmCall } from '../api/alarms.ts';
import { perAccount } from '../world/account.ts';
import { idOf } from '../world/item.ts';
import { writeStamp } from '../world/zone.ts';
import { allDetails, guestIn, type StoredEvent } from './event.ts';
import {
  eventsIn,
  findOccurrence,
  instancesWithin,
  type Occurrence,
  occurrenceId,
  occurrenceOf,
  reminderTimeOf,
} from './occurrences.ts';
import { instanceAt } from './series.ts';
import { MINUTE, writeTimes } from './times.ts';

/** What the user has done with a reminder. It holds while the occurrence keeps its start and its reminder. */
interface Handled {
  start: number;
  plannedTime: number | undefined;
  /** Absent when it was dismissed. */
  postponedTo?: number;
}

/** By the event's uid, which survives a move to another calendar, and the occurrence's key. */
const handledOf = perAccount(() => new Map<string, Map<number | undefined, Handled>>());

/** The reminders of the occurrences in the user's own calendars. */
export const eventAlarms = {
  list(call: AlarmCall, since: number, until: number): { itemId: string; time: number; record: ApiRecord<'Alarm'> }[] {
    const calendars = [...call.account.mailbox.folders.values()].filter(({ role }) => role !== 'FSubDeletedItems');
    const events = calendars.flatMap((calendar) => [...eventsIn(calendar).values()]);
    return events
      .flatMap((event) => candidates(call, event, since, until))
      .flatMap((occurrence) => {
        const time = dueTimeOf(call, occurrence);
        // Both ends of the window are included, so a reminder due exactly at `since` or `until` is
        // listed.
        if (time === undefined || time < since || time > until) return [];
        return [
          { itemId: occurrenceId(occurrence), time, record: alarmRecord(occurrence, time, call.account.timeZone) },
        ];
      });
  },

  dismiss: (call: AlarmCall, itemId: string): boolean => handle(call, itemId, undefined),

  postpone: (call: AlarmCall, itemId: string, time: number): boolean => handle(call, itemId, time),
};

/** The occurrences whose reminder may lie in the window: by their start, or because it was postponed. */
function candidates({ account }: AlarmCall, event: StoredEvent, since: number, until: number): Occurrence[] {
  // Exceptions can carry reminders of their own, so their leads count as well as those of the
  // event itself.
  const leads = allDetails(event).flatMap(({ reminder }) =>
    reminder.isSet ? reminder.minutesBeforeStart * MINUTE : [],
  );
  if (leads.length === 0) return [];
  // A reminder lies its lead before the start, so the window of starts is shifted by the leads.
  // With leads of 10 and 60 minutes, a window from 12:00 to 13:00 asks for starts from 12:10 to
  // 14:00, and the added 1 lets in a start at exactly 14:00.
  const range = { start: since + Math.min(...leads), end: until + Math.max(...leads) + 1 };
  const handled = [...(handledOf(account).get(event.uid) ?? [])];
  // A postponed reminder can be due long after its occurrence's start has left the range. If the
  // occurrence no longer exists, the fallback to an empty list drops it.
  const postponed = handled.flatMap(
    ([key, { postponedTo }]) => (postponedTo !== undefined && instanceAt(event, key)) || [],
  );
  // Keyed by occurrence, so that one that is both in range and postponed is listed once.
  const byKey = new Map(
    [...instancesWithin(event, range, account.timeZone), ...postponed].map((one) => [one.key, one]),
  );
  return [...byKey.values()].map((instance) => occurrenceOf(event, instance, account.timeZone));
}

function dueTimeOf({ account }: AlarmCall, occurrence: Occurrence): number | undefined {
  const { event, key, details, start } = occurrence;
  if (details.isCancelled || guestIn(details, account.login)?.partStatus === 'PartDeclined') return undefined;
  const plannedTime = reminderTimeOf(occurrence);
  const handled = handledOf(account).get(event.uid)?.get(key);
  // A dismissed entry has no `postponedTo`, so the result is undefined and no reminder shows.
  // Dismiss one planned at 08:45 for 09:00, move the event to 10:00, and the starts differ, so the
  // new planned time applies.
  return handled?.start === start && handled.plannedTime === plannedTime ? handled.postponedTo : plannedTime;
}

/** @returns false for an id that names no occurrence of the user's own */
function handle(call: AlarmCall, itemId: string, postponedTo: number | undefined): boolean {
  const { world, account } = call;
  const occurrence = findOccurrence(world, itemId, account);
  // An id that finds nothing also ends here, because undefined is not the user's mailbox.
  if (occurrence?.event.folder.mailbox !== account.mailbox) return false;
  const { event, key, start } = occurrence;
  const plannedTime = reminderTimeOf(occurrence);
  const handled = handledOf(account).get(event.uid) ?? new Map<number | undefined, Handled>();
  // Without a planned time there is nothing to store, yet the call still succeeds and touches the
  // folder.
  if (plannedTime !== undefined)
    handledOf(account).set(event.uid, handled.set(key, { start, plannedTime, postponedTo }));
  call.write.touch(event.folder);
  return true;
}

function alarmRecord(occurrence: Occurrence, time: number, zone: string): ApiRecord<'Alarm'> {
  const { event, details, times } = occurrence;
  return {
    type: 'itCalendar',
    itemId: occurrenceId(occurrence),
    baseId: idOf(event),
    summary: details.summary,
    location: details.location,
    ...writeTimes(times, zone),
    isAllDay: times.isAllDay,
    reminderTime: writeStamp(time, zone),
  };
}
