// The values of new and changed events, before they are written.

import { addDays, daysBetween } from '../../../ui/dates/days.ts';
import { environment } from '../../../ui/environment.ts';
import type * as api from '../../api/api.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import type { ItemReminder } from '../../common/items/reminderField.ts';
import { isSameDeep } from '../../frame/data/mapping.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';
import { findCalendar } from '../data/calendarFolders.ts';
import { movedRule } from '../data/movedRule.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { EventAttendee, OccurrenceFields, OccurrenceValues } from '../data/occurrenceFields.ts';
import { addMinutes, type EventTimes, lastDayOf } from '../data/times.ts';
import { DEFAULT_EVENT_LENGTH } from '../days.ts';

/**
 * Used as they stand for events drawn on the grid, and as the fallback for each setting that the
 * user has not made.
 */
const DEFAULTS = { isAllDay: false, isSet: true, travelMinutes: 0, daysBeforeStart: 1, minutesBeforeStart: 15 };
type Defaults = typeof DEFAULTS;

/** The hour at which an all-day event reminds. */
const REMINDER_HOUR = 9;

/** In another user's calendar the owner is the organizer. */
export function getOrganizerData(folder: Folder | undefined): EventAttendee {
  const owner = folder?.t_isPlacePeople() ? folder : undefined;
  return {
    displayName: owner?.ownerName ?? constants.fullName,
    emailAddress: owner?.emailAddress ?? constants.loginName,
    isNotified: false,
    partStatus: 'PartNotResponded',
    role: 'RoleOrganizer',
    creator: true,
  };
}

export function addOrganizerToAttendees(
  attendees: readonly EventAttendee[],
  folder: Folder | undefined,
): EventAttendee[] {
  const organizer = getOrganizerData(folder);
  const address = organizer.emailAddress?.toLowerCase();
  // Compared without regard to case, so the organizer is not listed twice when an attendee's
  // address is merely spelled with capitals. The result is a new array in both cases.
  const isListed = attendees.some(({ emailAddress }) => emailAddress?.toLowerCase() === address);
  return isListed ? [...attendees] : [organizer, ...attendees];
}

/** What the editor proposes. Only what `given` lacks is filled in. */
export function newEventValues(
  given: OccurrenceValues,
  attendees: readonly EventAttendee[],
  folder: Folder | undefined,
): OccurrenceValues & EventTimes {
  const defaults = usersDefaults();
  const { start = nextFullHour(), isAllDay = defaults.isAllDay } = given;
  const { end = addMinutes(start, DEFAULT_EVENT_LENGTH) } = given;
  // `given` is spread over the proposals and wins, so a list of attendees in it replaces the
  // proposed one, organizer included. The times and the reminder come after it because they are
  // worked out from it. When only the user's default makes the event all-day, `lastDayOf` is told
  // that the times are still those of a timed event.
  return {
    summary: tr('New Event', 'calendarModule'),
    attendees: addOrganizerToAttendees(attendees, folder),
    travelMinutes: defaults.travelMinutes,
    folderId: folder?.id,
    ...given,
    start,
    end: isAllDay ? lastDayOf({ start, end, isAllDay: given.isAllDay ?? false }) : end,
    isAllDay,
    reminder: { ...defaultReminder(start, isAllDay, defaults), ...given.reminder },
  };
}

/** An event that was drawn on the grid and named there. The user's defaults are those of the editor only. */
export function drawnEventValues(
  { start, end, isAllDay }: EventTimes,
  summary: string,
  folder: Folder,
): OccurrenceValues {
  const reminder = defaultReminder(start, isAllDay, DEFAULTS);
  return { start, end, isAllDay, summary, reminder, folderId: folder.id, attendees: [getOrganizerData(folder)] };
}

/** What really changes when these values are written, with all that follows from them. */
export function completeChange(
  record: Occurrence,
  { modification = 'modifyThis', ...given }: OccurrenceValues,
): { values: OccurrenceValues; scope: api.ModificationType } {
  // The rest pattern has made `given` a new object, so the fields filled in below don't reach the
  // caller's values.
  const target = findCalendar(given.folderId)?.folder;
  // A change of calendar can clear the private flag though nobody touched it. It stays only if the
  // same change sets it to true.
  if (target && !target.isPlaceMailbox() && given.isPrivate !== true) given.isPrivate = false;
  const reminder = record.get('reminder');
  // An absolute reminder is a date of its own and would stay behind when the event moves. Moved
  // from 11 to 14 March, a reminder on 10 March goes to 13 March. A relative one needs no change.
  if (!given.reminder && given.start && reminder.isSet && reminder.type === 'ReminderAbsolute' && reminder.date) {
    given.reminder = { ...reminder, date: addDays(reminder.date, daysBetween(record.start, given.start)) };
  }
  // A new start for more than this occurrence has to shift the rule as well, unless the change
  // brings its own rule.
  if (!given.rule && given.start && modification !== 'modifyThis' && record.followsSeries()) {
    given.rule = movedRule(record.get('rule'), record.start, given.start);
  }
  // Comes after the steps above, so that what they filled in is dropped, too, where the record
  // already has it. `undefined` counts as not given.
  const changed = Object.entries(given).filter(
    ([name, value]) => value !== undefined && !isSameDeep(value, record.value(name)),
  );
  const values: OccurrenceValues = Object.fromEntries(changed);

  // An exception goes to another calendar alone, even when the whole series was asked for.
  // `values.folderId` is there only if the calendar really differs; with the same one, the scope
  // stays `modifyAll`.
  const movesAlone = record.get('isException') && modification === 'modifyAll' && values.folderId !== undefined;
  const scope = movesAlone ? 'modifyThis' : modification;
  // Goes by the narrowed scope. Without the check for length, a write that changes nothing would
  // still turn the occurrence into an exception.
  if (changed.length > 0 && scope === 'modifyThis' && record.followsSeries()) values.isException = true;
  return { values, scope };
}

/** The values for a new event that takes the place of one that the server has lost or refused. */
export function withoutIdentity(fields: OccurrenceFields): OccurrenceValues {
  // Named only to keep them out of `values`. All other fields are carried over, `rule` among them.
  const { id, eventId, watermark, seqNumber, isRecurrent, isException, modification, isLinked, ...values } = fields;
  return values;
}

/**
 * A timed event reminds some minutes before its start, an all-day one at a fixed date. With
 * `DEFAULTS`, an all-day event on 11 March reminds on 10 March at 9:00.
 */
function defaultReminder(start: Date, isAllDay: boolean, defaults: Defaults): ItemReminder {
  const { isSet, minutesBeforeStart, daysBeforeStart } = defaults;
  if (!isAllDay) return { isSet, type: 'ReminderRelative', minutesBeforeStart };
  const date = addDays(start, -daysBeforeStart);
  date.setHours(REMINDER_HOUR, 0, 0, 0);
  return { isSet, type: 'ReminderAbsolute', date };
}

function usersDefaults(): Defaults {
  if (environment.look !== 'newer') return DEFAULTS;
  // With `??`, a stored `false` or 0 counts as the user's choice and is not replaced.
  return {
    isAllDay: settings.get('webmail.remainder.isAllDay') ?? DEFAULTS.isAllDay,
    isSet: settings.get('webmail.remainder.isSet') ?? DEFAULTS.isSet,
    travelMinutes: settings.get('webmail.remainder.travelMinutes') ?? DEFAULTS.travelMinutes,
    daysBeforeStart: settings.get('webmail.remainder.daysBeforeStart') ?? DEFAULTS.daysBeforeStart,
    minutesBeforeStart: settings.get('webmail.remainder.minutesBeforeStart') ?? DEFAULTS.minutesBeforeStart,
  };
}

function nextFullHour(): Date {
  const start = new Date(getCurrentDate());
  // 10:20 gives 11:00, and so does 10:00 sharp. After 23:00 the date rolls over to the next day.
  start.setHours(start.getHours() + 1, 0, 0, 0);
  return start;
}
