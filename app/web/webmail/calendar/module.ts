// The calendar. `CalendarController` only joins parts that have their own state and need no page:
// `screen/CalendarNavigation` says which days are shown, `folders/Calendars` which calendars (derived from the folder
// tree, so a refused check undoes itself everywhere), `loading/` fills the window's one `data/OccurrenceStore` for
// both, and every write goes through `commands/`. The panels in `views/` draw from the store and raise events, which
// `gestures/` turns into commands. A view, the editor and toolbar commands join here, and their controls show only
// then.
//
// An `Occurrence` object outlives reads and changes of its id, so hold the object. Change notices name events, not
// occurrences: they reload a calendar's shown days, and answers are merged by the order in which their reads were sent.
//
// `agenda/` lists its own ordered selection from the store, so nothing has to be kept out of the store for its sake.
// The list of invitations (`inbox/`) runs without the module: it derives its entries from the server's single updates
// and reads their occurrences itself.
//
// Microsoft's calendars come with the folder list (`microsoft/linkedCalendars.ts`). Their ids go to the server only
// inside one setting, and the access token only below `MICROSOFT_GRAPH_URL`.

import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { msg } from '../frame/application/Msg.ts';
import { Calendar } from './Calendar.ts';
import { CalendarController } from './CalendarController.ts';
import type { EditorFeature } from './commands/editorSeam.ts';
import { getOccurrences } from './data/OccurrenceStore.ts';
import { Calendars } from './folders/Calendars.ts';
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
