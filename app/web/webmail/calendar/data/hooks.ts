import type * as api from '../../api/api.ts';
import type { Occurrence } from './Occurrence.ts';
import type { EventAttachment } from './occurrenceFields.ts';
import type { DateRange } from './times.ts';

/** `error` is a text for the user, also where the service itself has reported one. */
export type MicrosoftAnswer = { occurrences: readonly api.Occurrence[] } | { error: string };

export interface CalendarSettings {
  color: string;
  checked: boolean;
}

/** What the calendar's data asks of features that may be absent. Each has one provider, which assigns it. */
export interface CalendarHooks {
  /** Reads one calendar of the user's Microsoft account, as read-only occurrences in the server's form that hold all words. */
  readMicrosoftCalendar?(folderId: string, range: DateRange, words: readonly string[]): Promise<MicrosoftAnswer>;
  /** Reads the files of an event of a Microsoft calendar; none after a failure, which isn't shown. */
  readMicrosoftAttachments?(folderId: string, eventId: string): Promise<readonly EventAttachment[]>;
  /** Stores colour and check of a Microsoft calendar, which the server doesn't keep. */
  saveFolderSettings?(folderId: string, settings: CalendarSettings): void;
  /** The user has deleted the occurrence: the list of invitations drops its entry. */
  removeNotification?(occurrence: Occurrence, scope: api.ModificationType): void;
}

export const calendarHooks: CalendarHooks = {};
