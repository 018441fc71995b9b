/*
 * Describes, for the form's present state, which values of an event are compared as a unit, what
 * each unit is called, and how its values read as text. Values that make sense only together, such
 * as start, end and "all day", share one entry. Texts also say how two versions may be merged;
 * entries without `merge` offer no such way. The functions get partial values, so each of them
 * copes with a missing one.
 */
import type { EditedField } from '../../../common/items/EditedRecord.ts';
import { constants } from '../../../frame/start/constants.ts';
import { tr } from '../../../locale/translate.ts';
import { getCalendarFolders } from '../../data/calendarFolders.ts';
import type { OccurrenceValues } from '../../data/occurrenceFields.ts';
import { describeTimes } from '../../data/times.ts';
import { RecurrenceRule } from '../repeat/RecurrenceRule.ts';
import { ReminderFormatter } from '../times/ReminderFormatter.ts';

interface FormState {
  /** The place of a room that is booked is no text. */
  hasRoom: boolean;
  /** Otherwise a reminder that is written only follows the start. */
  isReminderChosen: boolean;
}

/** The values of an event that may have been changed elsewhere, too. */
export function editedFields({ hasRoom, isReminderChosen }: FormState): EditedField<OccurrenceValues>[] {
  // Kept apart because it joins the list only if the user chose the reminder.
  const reminder: EditedField<OccurrenceValues> = {
    names: ['reminder'],
    label: tr('Reminder', 'calendar'),
    // Needs the start as well as the reminder: without a start, even a reminder that is set reads
    // as "None".
    inWords: ({ start, reminder }) =>
      start && reminder?.isSet
        ? ReminderFormatter.getHumanString({ start, reminder }, true)
        : tr('None', 'calendar', { t_comment: 'no reminder is set' }),
  };
  // The two descriptions share a label but are separate entries, as plain text merges by lines and
  // HTML needs its own way.
  return [
    { names: ['summary'], label: tr('Event summary', 'calendar'), merge: { between: ' / ' } },
    { names: ['location'], label: tr('Where', 'calendar'), merge: hasRoom ? undefined : { between: ' / ' } },
    {
      names: ['start', 'end', 'isAllDay'],
      label: tr('When', 'calendar'),
      inWords: ({ start, end, isAllDay = false }) =>
        start && end ? describeTimes({ start, end, isAllDay }, 0).join(' ') : '',
    },
    {
      names: ['rule'],
      label: tr('Repeat', 'calendar'),
      // A rule that yields no words, such as a missing one, reads as "Does not repeat".
      inWords: ({ rule }) => new RecurrenceRule(rule).humanize(true) ?? tr('Does not repeat', 'calendar'),
    },
    { names: ['description'], label: tr('Description', 'calendar'), merge: 'lines' },
    { names: ['descriptionHtml'], label: tr('Description', 'calendar'), merge: 'html' },
    {
      names: ['travelMinutes'],
      label: tr('Travel time', 'calendar'),
      inWords: ({ travelMinutes = 0 }) => ReminderFormatter.humanizeTravelTime(travelMinutes),
    },
    ...(isReminderChosen ? [reminder] : []),
    {
      names: ['label'],
      label: tr('Label', 'calendar'),
      inWords: ({ label = 'None' }) => constants.calendarCategories[label].displayText,
    },
    {
      names: ['freeBusy'],
      label: tr('Show As', 'calendar'),
      // Searching the entries instead of indexing the table gives an empty text for a missing or
      // unknown state.
      inWords: ({ freeBusy }) =>
        Object.entries(constants.calendarFreeBusyStates).find(([state]) => state === freeBusy)?.[1] ?? '',
    },
    {
      names: ['folderId'],
      label: tr('Calendar', 'calendar'),
      // A calendar that is no longer among the known ones gives an empty text.
      inWords: ({ folderId = '' }) =>
        getCalendarFolders().t_getFolderIdsToCalendarNames().get(folderId)?.calendarName ?? '',
    },
  ];
}
