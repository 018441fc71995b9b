/*
 * Turns the record written for an event into an `Edit` that holds only what changes, and merges
 * such changes into stored details. `readEdit` resolves the times first, since a reminder at a
 * fixed date is stored as a distance from the start. It then reads the other fields, and throws a
 * `ServerError` for times, dates or rules that it can't accept. `editDetails` applies the result,
 * keeping the answers of guests who remain.
 */
import { isDeepStrictEqual } from 'node:util';
import { ErrorCodeNotPermitted } from '../../app/web/webmail/api/catalogue/consts.ts';
import { type ApiRecord, ENUMS } from '../../app/web/webmail/api/catalogue/shape.ts';
import { readFiles } from '../api/attachments.ts';
import type { Call } from '../api/call.ts';
import { ServerError } from '../api/errors.ts';
import { fieldsGiven, withDefaults } from '../api/items.ts';
import { textOfHtml } from '../api/mailText.ts';
import { readStamp, toWall } from '../world/zone.ts';
import { readAttendees } from './attendees.ts';
import { type Attendee, allDetails, BLANK_DETAILS, type Details, type Reminder } from './event.ts';
import type { Occurrence } from './occurrences.ts';
import { ruleRecord } from './record.ts';
import { PLAIN_RULE, type Rule } from './rule.ts';
import { dayOf, isSameTime, MINUTE, spanOf, type Times } from './times.ts';

type Given = ApiRecord<'Event'>;

/** What a written record changes. */
export interface Edit {
  details: Partial<Details>;
  /** The new times of the occurrence that the record names. */
  times?: Times;
  /** Null takes the rule away. */
  rule?: Rule | null;
}

/**
 * These are taken over by name, while attendees, reminder, files and description each need a
 * reader of their own.
 */
const PLAIN_FIELDS = [
  'summary',
  'location',
  'label',
  'categories',
  'travelMinutes',
  'freeBusy',
  'isPrivate',
  'priority',
] as const;

/**
 * Reads and checks a written record. Times and a rule that are as they were count as not written.
 * @param old absent for a new event
 */
export function readEdit(call: Call, given: Given, organizer: Attendee, old?: Occurrence): Edit {
  const zone = call.account.timeZone;
  const times = readTimes(given, zone, old?.times);
  const details: Partial<Details> = {
    ...withDefaults<Details>(fieldsGiven(given, PLAIN_FIELDS), BLANK_DETAILS),
    ...readDescription(given),
  };
  // Absent and null differ here: an absent list leaves the guests alone, while null counts as an
  // empty list.
  if (given.attendees !== undefined) details.attendees = readAttendees(call.world, given.attendees ?? [], organizer);
  if (given.reminder !== undefined) details.reminder = readReminder(given.reminder ?? {}, times, zone);
  if (given.attachments !== undefined) {
    // Files of the event and all its exceptions are offered as stored, since the record may name
    // one that another occurrence holds.
    const stored = old ? allDetails(old.event).flatMap(({ files }) => files) : [];
    details.files = readFiles(call, given.attachments ?? [], stored);
  }
  const rule = given.rule === undefined ? old?.event.rule : readRule(given.rule ?? {});
  // Both rules are compared in the form of a record. Writing `isSet: false` to a weekly series
  // gives no rule against a weekly one, so the edit gets null. On an event without a rule the two
  // are equal and the edit gets undefined.
  const isSameRule = isDeepStrictEqual(ruleRecord(rule, zone), ruleRecord(old?.event.rule, zone));
  return {
    details,
    times: old && isSameTime(times, old.times) ? undefined : times,
    rule: isSameRule ? undefined : (rule ?? null),
  };
}

/** The details after an edit. Guests who stay invited keep their answers, unless the time changes. */
export function editDetails(old: Details, changes: Partial<Details>): Details {
  const attendees = changes.attendees?.map((attendee) => {
    const address = attendee.emailAddress.toLowerCase();
    // A guest with a local mailbox is matched by user name, so another address of the same person
    // keeps the answer. Others are matched by address in any letter case.
    const known = old.attendees.find((one) =>
      one.user ? one.user === attendee.user : one.emailAddress.toLowerCase() === address,
    );
    return known?.role !== 'RoleOrganizer' && known
      ? { ...attendee, partStatus: known.partStatus, proposal: known.proposal }
      : attendee;
  });
  // The merged list must come after `changes`, whose own list has lost the answers.
  return { ...old, ...changes, attendees: attendees ?? old.attendees };
}

export const impossibleRule = () => new ServerError(ErrorCodeNotPermitted, 'The repeat rule is not valid.');

function readTimes(given: Given, zone: string, old?: Times): Times {
  const isAllDay = given.isAllDay ?? old?.isAllDay ?? false;
  const read = (edge: 'start' | 'end'): number => {
    const text = given[edge];
    if (text === undefined && old) {
      // Days are kept as wall-clock digits, so an all-day event that stays one must not go through
      // a time zone.
      if (isAllDay && old.isAllDay) return old[edge];
      // If the kind of event changes, the old edge becomes a moment first: an event at 14:00 on 10
      // March turned into an all-day one starts on 10 March in the user's zone.
      const moment = spanOf(old, zone)[edge];
      return isAllDay ? dayOf(toWall(moment, zone)) : moment;
    }
    const time = isAllDay ? readDay(text ?? '') : readStamp(text ?? '', zone);
    if (time === undefined) throw new ServerError(ErrorCodeNotPermitted, "Value '%1' cannot be set.", text ?? '');
    // Seconds are cut off, so 09:00:59 is stored as 09:00.
    return Math.floor(time / MINUTE) * MINUTE;
  };
  const times = { start: read('start'), end: read('end'), isAllDay, zone: 'UTC' };
  // Equal times pass, which allows an event without length.
  if (times.end < times.start) throw new ServerError(ErrorCodeNotPermitted, 'The event ends before it starts.');
  return times;
}

/** A date is its digits, whatever the offset. */
function readDay(text: string): number | undefined {
  // The whole text must be a valid stamp, but only its first eight digits count: 20310401T230000
  // is 1 April in any zone.
  return readStamp(text, 'UTC') === undefined ? undefined : readStamp(text.slice(0, 8), 'UTC');
}

function readRule({ isSet, frequency, endBy, preciseBy }: ApiRecord<'RecurrenceRule'>): Rule | undefined {
  if (!isSet) return undefined;
  const hasEnd = endBy?.type === 'ByRecurrenceDate';
  const rule = {
    ...PLAIN_RULE,
    interval: preciseBy?.byInterval ?? 1,
    byDay: preciseBy?.byDay ?? [],
    byMonthDay: preciseBy?.byMonthDay ?? [],
    byMonth: preciseBy?.byMonth ?? [],
    byPosition: preciseBy?.byPosition ?? [],
    lastDay: hasEnd ? readDay(endBy.date ?? '') : undefined,
  };
  // Negative numbers count from the end, so -1 is accepted, while 0 and 32 are not. The last
  // condition refuses an end date that can't be read, which would otherwise make the series
  // endless.
  const isValid =
    rule.interval >= 1 &&
    rule.interval <= 9999 &&
    rule.byDay.every((day) => day >= 0 && day <= 6) &&
    rule.byMonth.every((month) => month >= 1 && month <= 12) &&
    [...rule.byMonthDay, ...rule.byPosition].every((number) => number !== 0 && Math.abs(number) <= 31) &&
    hasEnd === (rule.lastDay !== undefined);
  if (!isValid || !frequency || !ENUMS['calendars.FrequencyType'].includes(frequency)) throw impossibleRule();
  return { ...rule, frequency };
}

function readReminder(
  { isSet, type, minutesBeforeStart, date }: ApiRecord<'Reminder'>,
  times: Times,
  zone: string,
): Reminder {
  if (!isSet) return BLANK_DETAILS.reminder;
  if (type !== 'ReminderAbsolute')
    return { isSet, type: 'ReminderRelative', minutesBeforeStart: minutesBeforeStart ?? 0 };
  const time = readStamp(date ?? '', zone);
  if (time === undefined) throw new ServerError(ErrorCodeNotPermitted, "Value '%1' cannot be set.", date ?? '');
  // A date of 2 March 18:00 for a start on 3 March 09:00 is 15 hours ahead and becomes 900
  // minutes. A date after the start gives a negative number.
  return { isSet, type, minutesBeforeStart: Math.round((spanOf(times, zone).start - time) / MINUTE) };
}

/** Keeps both forms of a description in step. */
function readDescription({ description, descriptionHtml }: Given): Partial<Details> {
  // The HTML wins when both forms are written.
  if (descriptionHtml) {
    // a character that is no white space keeps the line breaks through the conversion
    const marked = descriptionHtml.replace(/<br\b[^<>]*>|<\/(?:p|div|li|tr|h\d)\s*>/gi, '\0');
    // For `<p>A &amp; <b>B</b></p><p>C</p>` each closing p becomes a mark, each mark a line break,
    // and the trim removes the last one, leaving A & B and C on two lines.
    return {
      descriptionHtml,
      description: textOfHtml(marked)
        .replace(/ ?\0 ?/g, '\n')
        .trim(),
    };
  }
  if (description === undefined && descriptionHtml === undefined) return {};
  // Plain text clears the HTML, so that an old formatted version doesn't outlive it. An empty HTML
  // alone clears both.
  return { description: description ?? '', descriptionHtml: '' };
}
