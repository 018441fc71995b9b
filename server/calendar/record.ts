/*
 * Turns stored occurrences into the records that the API returns, cut down to what the reader may
 * see. `occurrenceRecords` prepares a converter for one call; for each occurrence it first
 * replaces hidden details with blanks and then builds every field from the result, with times
 * written in the reader's zone. Attendees, rules and reminders have converters of their own, which
 * leave out or reshape what doesn't apply.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Call } from '../api/call.ts';
import { attachmentRecord } from '../api/mailRecord.ts';
import type { Account } from '../world/account.ts';
import type { Folder } from '../world/folder.ts';
import { attachmentId } from '../world/ids.ts';
import { idOf } from '../world/item.ts';
import { fromWall, writeStamp } from '../world/zone.ts';
import { type Attendee, BLANK_DETAILS, type Details, type StoredEvent } from './event.ts';
import { type Occurrence, occurrenceId, reminderTimeOf } from './occurrences.ts';
import type { Rule } from './rule.ts';
import { DAY, MINUTE, writeTimes } from './times.ts';

/** A private event shows its details to the owner of the calendar only. */
export function isHidden({ folder }: StoredEvent, details: Details, reader: Account): boolean {
  // The right to write makes no difference here: a delegate is a reader like others. Exceptions
  // have details of their own, so one day of a series can be hidden while the rest is not.
  return details.isPrivate && folder.mailbox.user !== reader.login;
}

/** The details that this reader may see. */
export function visibleDetails(event: StoredEvent, details: Details, reader: Account): Details {
  if (!isHidden(event, details, reader)) return details;
  const { freeBusy, travelMinutes, isCancelled, seqNumber } = details;
  // What is kept tells that the time is taken, and how, but not by what. Summary, guests, reminder
  // and files come from the blank details, so a field added to them later is hidden unless it is
  // listed here.
  return { ...BLANK_DETAILS, isPrivate: true, freeBusy, travelMinutes, isCancelled, seqNumber };
}

/** Makes the records of occurrences for the user of a call. */
export function occurrenceRecords(call: Call): (occurrence: Occurrence) => ApiRecord<'Occurrence'> {
  const { account } = call;
  const zone = account.timeZone;
  // Remembers the right per folder, so fifty occurrences from two calendars ask `mayChange` twice.
  // The answer for one event is taken to hold for its whole folder, for as long as the converter
  // is used.
  const writeable = new Map<Folder, boolean>();
  const accessTo = ({ event, details }: Occurrence) => {
    if (!writeable.has(event.folder)) writeable.set(event.folder, call.mayChange(event));
    // Being hidden is checked per occurrence and not remembered, since it depends on the details.
    // Whoever can't see an event gets it as read-only, even with write access to the calendar.
    if (!writeable.get(event.folder) || isHidden(event, details, account)) return 'EAccessReadOnly';
    return event.isGuestCopy ? 'EAccessInvitee' : 'EAccessCreator';
  };

  return (occurrence) => {
    const { event, times } = occurrence;
    // The fields below must use these details and not `occurrence.details`, which would reveal a
    // private event. That is also why the reminder gets a copy of the occurrence with the details
    // replaced.
    const details = visibleDetails(event, occurrence.details, account);
    return {
      id: occurrenceId(occurrence),
      eventId: idOf(event),
      folderId: event.folder.id,
      watermark: event.watermark,
      access: accessTo(occurrence),
      summary: details.isCancelled ? `Cancelled: ${details.summary}` : details.summary,
      location: details.location,
      description: details.description,
      descriptionHtml: details.descriptionHtml,
      label: details.label,
      categories: details.categories,
      ...writeTimes(times, zone),
      travelMinutes: details.travelMinutes,
      freeBusy: details.freeBusy,
      isPrivate: details.isPrivate,
      isAllDay: times.isAllDay,
      priority: details.priority,
      rule: ruleRecord(event.rule, zone),
      attendees: details.attendees.map((attendee) => attendeeRecord(attendee, zone)),
      reminder: reminderRecord({ ...occurrence, details }, zone),
      isException: occurrence.isException,
      hasReminder: details.reminder.isSet,
      isRecurrent: event.rule !== undefined,
      isCancelled: details.isCancelled,
      seqNumber: details.seqNumber,
      modification: 'modifyThis',
      attachments: details.files.map((file) =>
        attachmentRecord(file, attachmentId(event.folder.id, event.number, file.part)),
      ),
    };
  };
}

export function attendeeRecord(attendee: Attendee, zone: string): ApiRecord<'Attendee'> {
  const { displayName, emailAddress, role, isNotified, partStatus, proposal } = attendee;
  const record = { displayName, emailAddress, role, isNotified, partStatus };
  // Without a proposal the two time fields are absent, not undefined or empty.
  if (!proposal) return record;
  return {
    ...record,
    proposedStartTime: writeStamp(proposal.start, zone),
    proposedEndTime: writeStamp(proposal.end, zone),
  };
}

export function ruleRecord(rule: Rule | undefined, zone: string): ApiRecord<'RecurrenceRule'> {
  if (!rule) return { isSet: false };
  // `lastDay` is a wall-clock time, and the record names the last minute of that day: midnight on
  // 5 March plus a day less a minute is 23:59 on 5 March, which `fromWall` then places in the
  // reader's zone.
  const { frequency, interval, byDay, byMonthDay, byMonth, byPosition, lastDay } = rule;
  return {
    isSet: true,
    frequency,
    endBy:
      lastDay === undefined
        ? { type: 'ByRecurrenceNever', date: '' }
        : { type: 'ByRecurrenceDate', date: writeStamp(fromWall(lastDay + DAY - MINUTE, zone), zone) },
    preciseBy: {
      byDay: [...byDay],
      byMonthDay: [...byMonthDay],
      byMonth: [...byMonth],
      byPosition: [...byPosition],
      byInterval: interval,
    },
  };
}

function reminderRecord(occurrence: Occurrence, zone: string): ApiRecord<'Reminder'> {
  const { isSet, type, minutesBeforeStart } = occurrence.details.reminder;
  const time = reminderTimeOf(occurrence);
  // A reminder that isn't relative is stored as minutes too, and its date is worked out here: 30
  // minutes before a start at 09:00 gives 08:30, with the minutes reported as 0. One that isn't
  // set has no time and keeps its minutes.
  if (type === 'ReminderRelative' || time === undefined) return { isSet, type, minutesBeforeStart };
  return { isSet, type, minutesBeforeStart: 0, date: writeStamp(time, zone) };
}
