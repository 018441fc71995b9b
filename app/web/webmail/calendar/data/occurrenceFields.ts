import type * as api from '../../api/api.ts';
import { type ItemReminder, reminderField } from '../../common/items/reminderField.ts';
import type { Field, Fields } from '../../frame/data/fields.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { parseDate } from '../../locale/parseDate.ts';
import { tr } from '../../locale/translate.ts';

export type EventRule = Omit<api.RecurrenceRule, 'endBy'> & { endBy?: { type?: api.EndByType; date?: Date } };
/** `creator` marks the organizer's entry that the client adds. */
export type EventAttendee = api.Attendee & { creator?: boolean };

export interface EventAttachment extends api.Attachment {
  /** A new file keeps its content: the server forgets uploads when the session ends. */
  file?: File;
  /** A file of a Microsoft calendar has no address, and carries its content in Base64. */
  contentBytes?: string;
}

/** The role of a record in the list of days: the occurrence that is split into parts represents its last day. */
export type DayPartMark = '' | 'parent' | 'child' | 'firstChild';

export interface OccurrenceFields {
  id?: string;
  folderId: string;
  /** Of the event, or of the whole series. */
  eventId?: string;
  /** As it is shown: "Private Event" for what the user may not read, and without the server's "Cancelled: ". */
  summary: string;
  location: string;
  description: string;
  descriptionHtml: string;
  label: api.EventLabel;
  categories?: string[];
  access: api.EventAccess;
  reminder: ItemReminder;
  attendees: readonly EventAttendee[];
  attachments: readonly EventAttachment[];
  isRecurrent: boolean;
  /** Changed apart from its series. */
  isException: boolean;
  freeBusy: api.FreeBusyStatus;
  isPrivate: boolean;
  isAllDay: boolean;
  priority: api.PriorityType;
  hasReminder: boolean;
  start: Date;
  /** Of an all-day occurrence: the midnight that begins its last day. */
  end: Date;
  rule: EventRule;
  /** How much of its series the next write is meant for. Setting it is no change of the record. */
  modification: api.ModificationType;
  isCancelled: boolean;
  seqNumber?: number;
  travelMinutes: number;
  isLinked: DayPartMark;
  /** On a day part: the times of its owner. */
  parentStart?: Date;
  parentEnd?: Date;
  /** The id that the answer to an update gave, until the record has taken it. */
  newId?: string;
  watermark?: number;
}

/** Some values of an occurrence, as an editor or a gesture hands them over. */
export type OccurrenceValues = Partial<OccurrenceFields>;

const CANCELLED = 'Cancelled: ';

const toDate = (value: string | Date | null | undefined, format: 'iso' | 'isoDate') =>
  (typeof value === 'string' ? parseDate(value, format) : value) ?? undefined;
const toStamp = (date?: Date) => formatDate(date, 'iso');
const time: Field<Date, OccurrenceFields> = {
  convert: (value: string | Date | null | undefined, record) =>
    toDate(value, record.get('isAllDay') ? 'isoDate' : 'iso'),
  deconvert: toStamp,
};

export const occurrenceFields: Fields<OccurrenceFields> = {
  id: {},
  folderId: { defaultValue: '' },
  eventId: {},
  summary: {
    weakDependencies: true,
    convert(given: string | undefined, record) {
      if (record.get('access') === 'EAccessReadOnly' && record.get('isPrivate')) return tr('Private Event', 'calendar');
      const summary = given ?? tr('New Event', 'calendar');
      return record.get('isCancelled') && summary.startsWith(CANCELLED) ? summary.slice(CANCELLED.length) : summary;
    },
  },
  location: { defaultValue: '' },
  description: { defaultValue: '' },
  descriptionHtml: { defaultValue: '' },
  label: { defaultValue: 'None' },
  categories: { persist: false },
  access: { defaultValue: 'EAccessCreator' },
  reminder: { ...reminderField, defaultValue: { isSet: true, minutesBeforeStart: 15, type: 'ReminderRelative' } },
  attendees: { defaultValue: [] },
  attachments: { defaultValue: [] },
  isRecurrent: { defaultValue: false },
  isException: { defaultValue: false },
  freeBusy: { defaultValue: 'Busy' },
  isPrivate: { defaultValue: false },
  isAllDay: { defaultValue: false },
  priority: { defaultValue: 'Normal' },
  hasReminder: { defaultValue: false },
  start: time,
  end: time,
  rule: {
    defaultValue: { isSet: false },
    convert: (given: api.RecurrenceRule | EventRule | null) => {
      if (!given?.isSet) return { isSet: false };
      const { endBy, ...rule } = given;
      return endBy ? { ...rule, endBy: { type: endBy.type, date: toDate(endBy.date, 'isoDate') } } : rule;
    },
    deconvert: ({ endBy, ...rule }: EventRule) =>
      endBy ? { ...rule, endBy: { type: endBy.type, date: toStamp(endBy.date) } } : rule,
  },
  modification: { defaultValue: 'modifyThis', persist: false },
  isCancelled: { defaultValue: false },
  seqNumber: {},
  travelMinutes: { defaultValue: 0 },
  isLinked: { defaultValue: '', persist: false },
  parentStart: { persist: false },
  parentEnd: { persist: false },
  newId: { persist: false },
  watermark: { persist: false },
};
