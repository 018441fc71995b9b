// Fills the lines that replace the fields for users who may not change the event.

import type { DisplayField } from '../../../../ui/fields/DisplayField.ts';
import { constants } from '../../../frame/start/constants.ts';
import { describeTimes } from '../../data/times.ts';
import { joinWrappedLinks } from '../description/joinWrappedLinks.ts';
import type { EditedEvent } from '../EditorPart.ts';
import { RecurrenceRule } from '../repeat/RecurrenceRule.ts';
import { ruleOnUsersClock } from '../repeat/ruleOnUsersClock.ts';
import { ReminderFormatter } from '../times/ReminderFormatter.ts';
import type { EditorFields } from './fields.ts';

export function showReadOnlyTexts(fields: EditorFields, { record, rights, options }: EditedEvent): void {
  const { location, travelMinutes, reminder, start, label, categories, freeBusy } = record.getData();
  const calendar = options.t_calendarNames.get(record.folderId);
  const category = label === 'None' ? undefined : entryOf(constants.calendarCategories, label);
  fields.cancelled.setVisible(rights.isCancelled);
  showLine(fields.roWhere, joinWrappedLinks(location));
  showLine(fields.roTravelTime, travelMinutes > 0 ? ReminderFormatter.humanizeTravelTime(travelMinutes) : '');
  showLine(fields.roReminder, reminder.isSet ? ReminderFormatter.getHumanString({ start, reminder }, true) : '');
  showLine(fields.roFolderId, calendar?.calendarName);
  showLine(fields.roLabel, category?.displayText);
  showLine(fields.roCategories, categories?.join(', '));
  showLine(fields.roFreeBusy, entryOf(constants.calendarFreeBusyStates, freeBusy));
  fields.roFolderId.getIcon().style.backgroundColor = calendar?.color ?? '';
  fields.roFolderId.getIcon().style.borderColor = calendar?.borderColor ?? '';
  fields.roLabel.getIcon().style.backgroundColor = category?.color ?? '';
}

/** Guests see their departure time by their own travel time. */
export function showWhen({ roWhen }: EditorFields, { record }: EditedEvent, travelMinutes: number): void {
  const rule = new RecurrenceRule(ruleOnUsersClock(record)).humanize(true, false, 'dateFullMonthYear');
  showLine(roWhen, [...describeTimes(record, travelMinutes), rule].filter(Boolean).join('\n'));
}

/** An unchanged text isn't set again: that would fold up what the user has unfolded. */
export function showLine(field: DisplayField, text = ''): void {
  if (field.getValue() !== text) field.setValue(text);
  field.setVisible(text !== '');
}

/** The server may name a value that the table lacks. */
function entryOf<T>(table: Readonly<Record<string, T>>, name: string): T | undefined {
  return Object.hasOwn(table, name) ? table[name] : undefined;
}
