// What an entry says. All texts are plain.

import { getCurrentDate } from '../../frame/start/clock.ts';
import { capitalized } from '../../locale/dateNames.ts';
import { formatDateWithin } from '../../locale/formatDate.ts';
import { parseDate } from '../../locale/parseDate.ts';
import { tr } from '../../locale/translate.ts';
import type { InboxEntry } from './InboxEntry.ts';
import type { AnsweredAttendee } from './mergeUpdates.ts';

const isThisYear = (date: Date) => date.getFullYear() === getCurrentDate().getFullYear();

/**
 * Strips the prefix from cancellations only, and only at the start. An invitation that is really
 * named "Cancelled: trains" keeps its name.
 */
export function summaryText(entry: InboxEntry): string {
  const { summary = '' } = entry.update;
  return entry.isCancel() ? summary.replace(/^Cancelled: ?/, '') : summary;
}

/**
 * `||` and not `??`, so that an empty display name falls back to the address too.
 */
export function senderText({ update: { attendee } }: InboxEntry): string {
  return attendee?.displayName || attendee?.emailAddress || '';
}

/**
 * The length is checked separately because `some` is false for an empty list, and a request
 * without actions counts as changed. ['EActionCreate'] alone is new; with 'EActionChangedTime'
 * added it is changed.
 */
export function isChanged(entry: InboxEntry): boolean {
  const { actions } = entry.update;
  return entry.isRequest() && (actions.length === 0 || actions.some((action) => action !== 'EActionCreate'));
}

export function notificationTitle(entry: InboxEntry): string {
  const t_args = [senderText(entry)];
  if (entry.isCancel()) return tr('Event cancelled by %1', 'calendar', { t_args });
  // `actions` holds those of all merged updates, so more than one means that something followed
  // the first, also for entries that are no requests.
  return isChanged(entry) || entry.update.actions.length > 1
    ? tr('Event modified by %1', 'calendar', { t_args })
    : tr('New event from %1', 'calendar', { t_args });
}

export function startText({ isCorrupted, update, event }: InboxEntry): string {
  if (isCorrupted) return tr('Missing complete time information.', 'calendar');
  // Known only from the paired event. Without one the start is read and shown with its time.
  const isAllDay = event?.isAllDay === true;
  const start = parseDate(update.start, isAllDay ? 'isoDate' : 'iso');
  if (!start) return '';
  const text = isAllDay
    ? `${formatDateWithin(start, isThisYear(start) ? 'dateFullMonth' : 'dateFullMonthYear')} - ${tr('All day event', 'calendar')}`
    : momentText(start, isThisYear(start));
  const t_args = [text];
  // The value is a frequency only for a series with a set rule. With no event, no rule or an
  // exception, which is a single occurrence, it matches no case and the plain start is shown.
  switch (event?.rule?.isSet && !update.isException && event.rule.frequency) {
    case 'Daily':
      return tr('Daily since %1', 'calendar', { t_args });
    case 'Weekly':
      return tr('Weekly since %1', 'calendar', { t_args });
    case 'Monthly':
      return tr('Monthly since %1', 'calendar', { t_args });
    case 'Yearly':
      return tr('Yearly since %1', 'calendar', { t_args });
    default:
      return capitalized(text);
  }
}

export function proposedTimeText({ update: { attendee } }: InboxEntry): string {
  const [start, end] = [attendee?.proposedStartTime, attendee?.proposedEndTime].map((text) => parseDate(text, 'iso'));
  if (!start || !end) return '';
  // The start decides for both ends, so they have the same pattern.
  const [from, to] = [start, end].map((date) => momentText(date, isThisYear(start)));
  return `${tr('Proposed time: ', 'calendar')}${from} - ${to}`;
}

/** Without the year or with it; the pattern with the year has no time. */
function momentText(date: Date, isThisYear: boolean): string {
  return isThisYear
    ? formatDateWithin(date, 'dateTimeFullMonth')
    : `${formatDateWithin(date, 'dateFullMonthYear')} ${formatDateWithin(date, 'time')}`;
}

/** Some clients answer with the event's own description, which is no comment. */
export function commentText(entry: InboxEntry, { description }: AnsweredAttendee): string {
  const comment = description.trim();
  // Both sides are trimmed before they are compared. Without a paired event there is nothing to
  // compare with, and the comment is shown.
  return entry.isReply() && comment !== entry.event?.description?.trim() ? comment : '';
}
