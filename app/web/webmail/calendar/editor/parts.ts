import { DescriptionPart } from './description/DescriptionPart.ts';
import { type EditorPart, valuesOf } from './EditorPart.ts';
import { DetailsPart } from './form/DetailsPart.ts';
import type { EditorPanel } from './form/EditorPanel.ts';
import { ReminderPart } from './times/ReminderPart.ts';
import { StartEndFields } from './times/StartEndFields.ts';

export type EditorParts = ReturnType<typeof createParts>;

/** The parts of the form, in the order in which they are filled. */
export function createParts(panel: EditorPanel) {
  const details = new DetailsPart(panel.fields);
  const times = new StartEndFields(panel.fields);
  const description = new DescriptionPart(panel.fields);
  const others: EditorPart[] = [details, times, description];
  // the reminder is last: its value depends on the start and on the rule
  const reminder = new ReminderPart(panel, times, () => valuesOf(others).rule);
  return { details, times, description, reminder, all: [...others, reminder] };
}
