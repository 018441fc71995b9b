import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { msg } from '../frame/application/Msg.ts';
import { CalendarController } from './CalendarController.ts';
import type { EditorFeature } from './commands/editorSeam.ts';
import { getOccurrences } from './data/OccurrenceStore.ts';
import { Calendars } from './folders/Calendars.ts';
import { Calendar } from './screen/Calendar.ts';
import type { ViewPanelMakers } from './screen/CalendarListPanel.ts';
import { toolbarCommands } from './screen/toolbarCommands.ts';
import { RangeViewPanel } from './views/RangeViewPanel.ts';

/** The switcher offers the views that have a line here. */
const panels: ViewPanelMakers = {
  dayView: () => new RangeViewPanel({ t_id: 'dayView', store: getOccurrences() }),
  weekView: () => new RangeViewPanel({ t_id: 'weekView', store: getOccurrences() }),
  monthView: () => new RangeViewPanel({ t_id: 'monthView', store: getOccurrences() }),
};

const editor: EditorFeature = {
  create: async () => new (await import('./editor/EditorWindow.ts')).EditorWindow(),
  controlDataBeforeMoveToCalendar: async (...args) =>
    (await import('./editor/calendarChecks.ts')).controlDataBeforeMoveToCalendar(msg(), ...args),
};
toolbarCommands.register({ btnNewItem: ({ commands }) => commands.editing.newItem() });

let calendars: Calendars;

export const module: ModuleDefinition = {
  controller: () => {
    calendars = new Calendars();
    return new CalendarController(calendars, editor);
  },
  view: () => new Calendar(calendars, panels),
};
