// What Save is called, and where it leads.

import type * as api from '../../api/api.ts';
import { tr } from '../../locale/translate.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceValues } from '../data/occurrenceFields.ts';
import { countAttendees } from './calendarChecks.ts';
import type { EditedEvent } from './EditorPart.ts';

export type SaveRoute = 'askCalendar' | 'askRule' | 'askPrivate' | 'askScope' | api.ModificationType;

/** A change of one of these goes out to the guests. */
const SEEN_BY_GUESTS = [
  'summary',
  'start',
  'location',
  'attendees',
  'rule',
  'folderId',
  'description',
  'descriptionHtml',
];

export function saveTextOf(
  { record, rights }: EditedEvent,
  values: OccurrenceValues,
  changes: OccurrenceValues,
): string {
  // also an untouched one, as it opens for the recipients of a mail
  if (rights.isNew && countAttendees(values) > 0) return tr('Send', 'common');
  const sends = rights.canInvite && SEEN_BY_GUESTS.some((name) => name in changes);
  const hasGuests = !rights.isNew && record.t_getAttendeeCountWithoutCreator() > 0;
  return sends && hasGuests ? tr('Send Update', 'common') : tr('Save', 'common');
}

/** For an existing event: the question that comes first, or the scope of the write. */
export function routeOf(record: Occurrence, changes: OccurrenceValues): SaveRoute {
  if (changes.folderId !== undefined) return 'askCalendar';
  // others may have changed this day alone after the user had chosen another rule
  if (record.get('isException') && !changes.rule) return 'modifyThis';
  if (!record.get('rule').isSet) return changes.rule?.isSet ? 'modifyAll' : 'modifyThis';
  if (changes.rule) return 'askRule';
  return changes.isPrivate === undefined ? 'askScope' : 'askPrivate';
}
