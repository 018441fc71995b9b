import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { msg } from '../frame/application/Msg.ts';
import { CalendarController } from './CalendarController.ts';
import type { EditorFeature } from './commands/editorSeam.ts';
import { getOccurrences } from './data/OccurrenceStore.ts';
import { Calendars } from './folders/Calendars.ts';
import { Calendar } from './screen/Calendar.ts';
import type { ViewPanelMakers } from './screen/CalendarListPanel.ts';
import { RangeViewPanel } from './views/RangeViewPanel.ts';

const panels: ViewPanelMakers = {
  dayView: () => new RangeViewPanel({ t_id: 'dayView', store: getOccurrences() }),
  weekView: () => new RangeViewPanel({ t_id: 'weekView', store: getOccurrences() }),
  monthView: () => new RangeViewPanel({ t_id: 'monthView', store: getOccurrences() }),
  agendaView: () => controller.agenda.createPanel(),
};

const editor: EditorFeature = {
  create: async () => new (await import('./editor/EditorWindow.ts')).EditorWindow(),
  controlDataBeforeMoveToCalendar: async (...args) =>
    (await import('./editor/calendarChecks.ts')).controlDataBeforeMoveToCalendar(msg(), ...args),
};

let controller: CalendarController;

export const module: ModuleDefinition = {
  controller: () => (controller = new CalendarController(new Calendars(), editor)),
  view: () => new Calendar(controller.calendars, panels),
};
