// The records of the Microsoft Graph service, in the forms that the server gives its own.

import { addDays } from '../../../ui/dates/days.ts';
import type * as api from '../../api/api.ts';
import { textAt } from '../../api/msGraph/Api.ts';
import type { GraphRecord } from '../../api/msGraph/ApiCall.ts';
import type { FolderValues } from '../../common/folders/data/Folder.ts';
import { isHexColor } from '../../frame/utils/colors.ts';
import { latinize } from '../../frame/utils/latinize.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { region } from '../../locale/region.ts';
import type { EventAttachment } from '../data/occurrenceFields.ts';

/**
 * A `Map` finds nothing for a text such as `constructor`, where a plain object would give an
 * inherited member. Texts that are missing from a table get the default that `convertEvent` names
 * after `??`.
 */
const tableOf = <T>(entries: Record<string, T>): ReadonlyMap<string, T> => new Map(Object.entries(entries));

const ROLES = tableOf<api.Attendee['role']>({ required: 'RoleRequiredAttendee', resource: 'RoleRoom' });
/**
 * The organizer counts as having accepted. A reply that isn't listed becomes `PartNotResponded`.
 */
const REPLIES = tableOf<api.PartStatus>({
  organizer: 'PartAccepted',
  accepted: 'PartAccepted',
  tentativelyAccepted: 'PartTentative',
  declined: 'PartDeclined',
});
const PRIORITIES = tableOf<api.PriorityType>({ low: 'Low', high: 'High' });
const SHOW_AS = tableOf<api.FreeBusyStatus>({ free: 'Free', tentative: 'Tentative', busy: 'Busy', oof: 'OutOfOffice' });

export type MicrosoftFolder = FolderValues & { id: string; color: string };

/**
 * The colour may come out empty, and `#merge` chooses one then. The check is a mere default,
 * because the service knows nothing of it and the user setting supplies it.
 */
export function convertCalendar(calendar: GraphRecord): MicrosoftFolder {
  return {
    id: textAt(calendar, 'id'),
    name: textAt(calendar, 'name'),
    emailAddress: textAt(calendar, 'owner', 'address'),
    color: colorOf(textAt(calendar, 'hexColor')),
    checked: false,
    nestingLevel: 1,
    subType: 'FSubNone',
    placeType: 'FPlaceMicrosoft',
    type: 'FCalendar',
    access: 'FAccessReadOnly',
  };
}

/** Empty for what is no colour. */
export function colorOf(text: string): string {
  return isHexColor(text) ? text : '';
}

/** Events without times are left out. */
export function convertCalendarEvents(calendarId: string, events: readonly GraphRecord[]): api.Occurrence[] {
  return events.flatMap((event) => {
    const times = timesOf(event);
    // `flatMap` takes the object as one item and the empty array as none, which drops the event.
    return times ? { ...convertEvent(calendarId, event), ...times } : [];
  });
}

export function convertCalendarAttachment(attachment: GraphRecord): EventAttachment {
  // A size that is missing or no number becomes 0 instead of `NaN`.
  return {
    id: textAt(attachment, 'id'),
    name: textAt(attachment, 'name'),
    contentType: textAt(attachment, 'contentType'),
    contentId: textAt(attachment, 'contentId'),
    contentBytes: textAt(attachment, 'contentBytes'),
    size: Number(attachment.size) || 0,
    url: '',
  };
}

/** A time of the user's wall clock as the service wants it. */
export function convertDate(wall: Date): string {
  // The reverse of `readTime`. In Auckland in March, 13 hours ahead of UTC, a wall time of 09:30
  // on the 11th is sent as 20:30 UTC on the 10th.
  return new Date(region().zone.toInstant(wall)).toISOString();
}

/** As the server searches: every word, without regard to case and accents. */
export function hasWords(event: api.Occurrence, words: readonly string[]): boolean {
  if (words.length === 0) return true;
  const plain = (text: string) => latinize(text).toLowerCase();
  // Style and script blocks go with all they contain, up to the end of the text if they are never
  // closed; of other elements only the tags go. The space keeps neighbours apart: `one<br>two`
  // becomes `one two`.
  const body = event.descriptionHtml?.replace(/<(style|script)\b[\s\S]*?(?:<\/\1>|$)|<[^<>]*>/gi, ' ');
  // The line breaks keep a word from matching across the end of one field and the start of the
  // next. A field that is undefined joins as empty text.
  const text = plain([event.summary, event.location, event.description, body].join('\n'));
  // Words match inside longer ones and may be spread over different fields. Both sides pass
  // through `plain`, so `SIGNÉD` finds `signed`.
  return words.every((word) => text.includes(plain(word)));
}

/**
 * Gives everything but the times, which `convertCalendarEvents` adds from `timesOf`.
 */
function convertEvent(folderId: string, event: GraphRecord): api.Occurrence {
  const [eventId, type] = [textAt(event, 'id'), textAt(event, 'type')];
  // An HTML body fills only `descriptionHtml`, and any other body only `description`, from its
  // preview. So the text never appears twice.
  const isHtml = textAt(event, 'body', 'contentType') === 'html';
  const hasReminder = event.isReminderOn === true;
  return {
    // one meeting may be in several calendars, and only both ids together identify a copy
    id: `microsoft:${encodeURIComponent(folderId)}/${encodeURIComponent(eventId)}`,
    eventId,
    folderId,
    access: 'EAccessReadOnly',
    summary: textAt(event, 'subject'),
    location: textAt(event, 'location', 'displayName'),
    description: isHtml ? '' : textAt(event, 'bodyPreview'),
    descriptionHtml: isHtml ? textAt(event, 'body', 'content') : '',
    categories: listOf(event.categories).filter((name) => typeof name === 'string'),
    attendees: listOf(event.attendees).map((attendee) => ({
      displayName: textAt(attendee, 'emailAddress', 'name'),
      emailAddress: textAt(attendee, 'emailAddress', 'address'),
      role: ROLES.get(textAt(attendee, 'type')) ?? 'RoleOptionalAttendee',
      partStatus: REPLIES.get(textAt(attendee, 'status', 'response')) ?? 'PartNotResponded',
      isNotified: event.responseRequested === true,
    })),
    attachments: [],
    freeBusy: SHOW_AS.get(textAt(event, 'showAs')) ?? 'NotAvailable',
    priority: PRIORITIES.get(textAt(event, 'importance')) ?? 'Normal',
    label: 'None',
    isCancelled: event.isCancelled === true,
    isException: type === 'exception',
    isRecurrent: type === 'occurrence' || type === 'seriesMaster',
    // a private event that is read-only would be hidden from its own owner
    isPrivate: false,
    modification: 'modifyAll',
    hasReminder,
    reminder: {
      isSet: hasReminder,
      type: 'ReminderRelative',
      minutesBeforeStart: Number(event.reminderMinutesBeforeStart) || 0,
    },
    rule: { isSet: false },
    seqNumber: 0,
    travelMinutes: 0,
    watermark: 0,
  };
}

function timesOf(event: GraphRecord): Pick<api.Occurrence, 'start' | 'end' | 'isAllDay'> | undefined {
  const isAllDay = event.isAllDay === true;
  // An all-day event keeps its written date, while other times are instants that move to the
  // user's zone. Moving a day's midnight from UTC to Denver would put it on the day before.
  const [start, end] = ['start', 'end'].map((name) => (isAllDay ? readDay : readTime)(textAt(event, name, 'dateTime')));
  // One unreadable time is enough to drop the event.
  if (!start || !end) return undefined;
  // the service ends an all-day event at the midnight after its last day
  const last = isAllDay && end > start ? addDays(end, -1) : end;
  // An all-day event from 10 March to the midnight of 13 March ends on 12 March. Where the end
  // isn't after the start, no day is taken off, so the end can't slip before the start.
  return { isAllDay, start: formatDate(start, 'iso'), end: formatDate(last, 'iso') };
}

/** A day is the same in every zone. */
function readDay(text: string): Date | undefined {
  // The date is built from its parts, because `new Date(text)` would read it as midnight in UTC.
  // Months count from 0 there, so `2031-03-10` gives `new Date(2031, 2, 10)`.
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)/.exec(text)?.map(Number) ?? [];
  return year === undefined ? undefined : new Date(year, month - 1, day);
}

/** A time without an offset is in UTC. */
function readTime(text: string): Date | undefined {
  // The fraction is matched but left out. The default `Z` matters, because `Date.parse` takes a
  // date and time without an offset as the browser's local time.
  const [, digits, offset = 'Z'] = /^([\d-]{10}T[\d:]{5,8})(?:\.\d+)?(Z|[+-]\d\d:?\d\d)?$/.exec(text) ?? [];
  // Puts the colon into an offset such as `+0200`; `+02:00` and `Z` stay as they are. If nothing
  // matched, `digits` is undefined and the next line gives undefined.
  const instant = Date.parse(digits + offset.replace(/(\d\d)(\d\d)$/, '$1:$2'));
  return digits && !Number.isNaN(instant) ? region().zone.toWall(instant) : undefined;
}

/**
 * A list that is missing or of another type counts as empty.
 */
const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
