import type { ApiEnum } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Content, Item } from '../world/item.ts';
import type { StoredFile } from '../world/mail.ts';
import type { Rule } from './rule.ts';
import type { Span, Times } from './times.ts';

export interface Attendee {
  displayName: string;
  emailAddress: string;
  role: ApiEnum<'calendars.AttendeeRole'>;
  isNotified: boolean;
  partStatus: ApiEnum<'calendars.PartStatus'>;
  /** Another time that the attendee would prefer. */
  proposal?: Span;
  /** The user name of the attendee's mailbox, if that is on this server. */
  user?: string;
}

export interface Reminder {
  isSet: boolean;
  type: ApiEnum<'calendars.ReminderType'>;
  /** Also for one at a fixed date: so every occurrence of a series has a date of its own. Negative after the start. */
  minutesBeforeStart: number;
}

/** The content of an event, or of one exception of a series, without its times. */
export interface Details {
  summary: string;
  location: string;
  description: string;
  descriptionHtml: string;
  label: ApiEnum<'calendars.EventLabel'>;
  categories: string[];
  travelMinutes: number;
  freeBusy: ApiEnum<'calendars.FreeBusyStatus'>;
  isPrivate: boolean;
  priority: ApiEnum<'PriorityType'>;
  /** The organizer first. */
  attendees: readonly Attendee[];
  reminder: Reminder;
  files: readonly StoredFile[];
  isCancelled: boolean;
  seqNumber: number;
}

export interface Appointment {
  details: Details;
  times: Times;
}

/**
 * A single event or a whole series. The occurrences of a series are known by their key: the start that the rule gives
 * them, as wall-clock digits. An exception keeps its key wherever it is moved.
 */
export interface StoredEvent extends Item, Appointment {
  /** The same in the organizer's event and in the guests' copies. */
  uid: string;
  rule?: Rule;
  exceptions: ReadonlyMap<number, Appointment>;
  deleted: ReadonlySet<number>;
  isGuestCopy: boolean;
  /** The guest is invited to some occurrences only, so the event consists of its exceptions. */
  isPartial?: boolean;
  /** The key from which on the guest has deleted the series. */
  declinedFrom?: number;
}

export type EventContent = Content<StoredEvent>;

/** One occurrence of an event. */
export interface Instance extends Appointment {
  /** Absent for a single event. */
  key?: number;
  isException: boolean;
}

/** For `Folder.itemsOf`. */
export const EVENTS = { folderType: 'FCalendar' } as const;

export const BLANK_DETAILS: Details = {
  summary: '',
  location: '',
  description: '',
  descriptionHtml: '',
  label: 'None',
  categories: [],
  travelMinutes: 0,
  freeBusy: 'Busy',
  isPrivate: false,
  priority: 'Normal',
  attendees: [],
  reminder: { isSet: false, type: 'ReminderRelative', minutesBeforeStart: 0 },
  files: [],
  isCancelled: false,
  seqNumber: 0,
};

const NO_EXCEPTIONS = { exceptions: new Map(), deleted: new Set<number>() };

export function newEvent(uid: string, { details, times }: Appointment, rule?: Rule): EventContent {
  return { uid, details, times, rule, ...NO_EXCEPTIONS, isGuestCopy: false };
}

/** The details of the event itself and of each exception. */
export function allDetails(event: EventContent): Details[] {
  return [event.details, ...[...event.exceptions.values()].map(({ details }) => details)];
}

/** The event with its own details and those of every exception changed. */
export function mapDetails(event: EventContent, change: (details: Details) => Details): EventContent {
  const exceptions = [...event.exceptions].map(([key, { details, times }]): [number, Appointment] => [
    key,
    { details: change(details), times },
  ]);
  return { ...event, details: change(event.details), exceptions: new Map(exceptions) };
}

export const organizerOf = ({ attendees }: Details) => attendees.find(({ role }) => role === 'RoleOrganizer');

export const guestsOf = ({ attendees }: Details) => attendees.filter(({ role }) => role !== 'RoleOrganizer');

/** The entry of a mailbox's owner among the guests. */
export const guestIn = (details: Details, user: string) => guestsOf(details).find((guest) => guest.user === user);

export const hasGuests = (event: EventContent) => allDetails(event).some((details) => guestsOf(details).length > 0);
