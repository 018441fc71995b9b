/*
 * Writes an event as iCalendar text: one VEVENT for the event itself, then one for each exception,
 * tied together by the shared UID. Details pass through visibleDetails before they are written,
 * and so does the summary that becomes the file name. The rule and the deleted keys go only into
 * the main VEVENT.
 */
import { component, date, escapeText, utcTime, writeCalendar } from '../files/icalendar.ts';
import type { Account } from '../world/account.ts';
import type { NamedFile } from '../world/item.ts';
import type { World } from '../world/world.ts';
import { fromWall } from '../world/zone.ts';
import type { Appointment, Attendee, StoredEvent } from './event.ts';
import { visibleDetails } from './record.ts';
import { ruleText } from './rule.ts';
import { DAY, type Times, writeDigits } from './times.ts';

const ROLES = {
  RoleOrganizer: '',
  RoleRequiredAttendee: ';ROLE=REQ-PARTICIPANT',
  RoleOptionalAttendee: ';ROLE=OPT-PARTICIPANT',
  RoleRoom: ';CUTYPE=ROOM',
  RoleEquipment: ';CUTYPE=RESOURCE',
};

const ANSWERS = {
  PartNotResponded: 'NEEDS-ACTION',
  PartAccepted: 'ACCEPTED',
  PartDeclined: 'DECLINED',
  PartDelegated: 'DELEGATED',
  PartTentative: 'TENTATIVE',
};

/** The event with its exceptions as an iCalendar file, without what the reader may not see. */
export function eventFile(event: StoredEvent, reader: Account, world: World): NamedFile {
  const vevent = ({ details, times }: Appointment, more: string[]) => {
    const shown = visibleDetails(event, details, reader);
    const { summary, location, description, reminder } = shown;
    // A positive reminder lies before the start, so 15 gives -PT15M, while -10 gives PT10M, after
    // the start.
    const trigger = `${reminder.minutesBeforeStart < 0 ? '' : '-'}PT${Math.abs(reminder.minutesBeforeStart)}M`;
    // DTEND is exclusive, but an all-day event's end names its last day, hence the added DAY: an
    // event on the 5th alone ends on the 6th. Attendee lines appear only from two attendees on.
    return component('VEVENT', [
      `UID:${event.uid}`,
      `DTSTAMP:${utcTime(world.clock.now())}`,
      `SEQUENCE:${shown.seqNumber}`,
      timeLine('DTSTART', times.start, times),
      timeLine('DTEND', times.isAllDay ? times.end + DAY : times.end, times),
      ...more,
      summary && `SUMMARY:${escapeText(summary)}`,
      location && `LOCATION:${escapeText(location)}`,
      description && `DESCRIPTION:${escapeText(description)}`,
      shown.isPrivate && 'CLASS:PRIVATE',
      shown.isCancelled && 'STATUS:CANCELLED',
      shown.freeBusy === 'Free' && 'TRANSP:TRANSPARENT',
      ...(shown.attendees.length > 1 ? shown.attendees.map(attendeeLine) : []),
      ...(reminder.isSet ? component('VALARM', ['ACTION:DISPLAY', 'DESCRIPTION:Reminder', `TRIGGER:${trigger}`]) : []),
    ]);
  };
  // A partial copy knows only its exceptions, so the main VEVENT and its rule are left out.
  // RECURRENCE-ID takes the series' times, not the exception's, because the key is written in the
  // zone and all-day form of the series.
  const lines = [
    ...(event.isPartial ? [] : vevent(event, ruleLines(event))),
    ...[...event.exceptions].flatMap(([key, one]) => vevent(one, [timeLine('RECURRENCE-ID', key, event.times)])),
  ];
  const name = visibleDetails(event, event.details, reader).summary || 'event';
  return { name: `${name}.ics`, contentType: 'text/calendar', content: writeCalendar(lines) };
}

function ruleLines({ rule, times, deleted }: StoredEvent): string[] {
  if (!rule) return [];
  const { lastDay } = rule;
  // For timed events the last day counts up to 23:59:59 in the event's zone, then converted to
  // UTC. At one hour ahead of UTC that is 22:59:59, so an occurrence late on the last day still
  // belongs to the series.
  const until = (day: number) => (times.isAllDay ? date(day) : utcTime(fromWall(day + DAY - 1000, times.zone)));
  return [
    `RRULE:${ruleText(rule, times.start)}${lastDay === undefined ? '' : `;UNTIL=${until(lastDay)}`}`,
    ...[...deleted].map((key) => timeLine('EXDATE', key, times)),
  ];
}

/**
 * The digits are wall time in the event's zone, so they are written unconverted beside TZID.
 */
function timeLine(name: string, digits: number, { isAllDay, zone }: Times): string {
  if (isAllDay) return `${name};VALUE=DATE:${date(digits)}`;
  return zone === 'UTC' ? `${name}:${utcTime(digits)}` : `${name};TZID=${zone}:${writeDigits(digits)}`;
}

function attendeeLine({ displayName, emailAddress, role, partStatus }: Attendee): string {
  // a parameter can't hold a quotation mark
  const name = displayName ? `;CN="${displayName.replaceAll('"', "'")}"` : '';
  if (role === 'RoleOrganizer') return `ORGANIZER${name}:mailto:${emailAddress}`;
  return `ATTENDEE${name}${ROLES[role] ?? ''};PARTSTAT=${ANSWERS[partStatus]}:mailto:${emailAddress}`;
}
