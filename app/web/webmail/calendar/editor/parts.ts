import { AttendeesPart } from './attendees/AttendeesPart.ts';
import { DescriptionPart } from './description/DescriptionPart.ts';
import { type EditorPart, valuesOf } from './EditorPart.ts';
import { FilesPart } from './files/FilesPart.ts';
import { DetailsPart } from './form/DetailsPart.ts';
import type { EditorPanel } from './form/EditorPanel.ts';
import { RepeatPart } from './repeat/RepeatPart.ts';
import { ReminderPart } from './times/ReminderPart.ts';
import { StartEndFields } from './times/StartEndFields.ts';

export type EditorParts = ReturnType<typeof createParts>;

/** The parts of the form, in the order in which they are filled. */
export function createParts(panel: EditorPanel) {
  const details = new DetailsPart(panel.fields);
  const times = new StartEndFields(panel.fields);
  const description = new DescriptionPart(panel.fields);
  const repeat = new RepeatPart(panel, times);
  const attendees = new AttendeesPart(panel, times);
  const files = new FilesPart(panel);
  const others: EditorPart[] = [details, times, description, repeat, attendees, files];
  // the reminder is last: its value depends on the start and on the rule
  const reminder = new ReminderPart(panel, times, () => valuesOf(others).rule);
  return { details, times, description, repeat, attendees, files, reminder, all: [...others, reminder] };
}
