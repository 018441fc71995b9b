import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { CalendarController } from './CalendarController.ts';
import { getOccurrences } from './data/OccurrenceStore.ts';
import { Calendars } from './folders/Calendars.ts';
import { Calendar } from './screen/Calendar.ts';
import type { ViewPanelMakers } from './screen/CalendarListPanel.ts';
import { RangeViewPanel } from './views/RangeViewPanel.ts';

/** The switcher offers the views that have a line here. */
const panels: ViewPanelMakers = {
  dayView: () => new RangeViewPanel({ t_id: 'dayView', store: getOccurrences() }),
  weekView: () => new RangeViewPanel({ t_id: 'weekView', store: getOccurrences() }),
  monthView: () => new RangeViewPanel({ t_id: 'monthView', store: getOccurrences() }),
};

let calendars: Calendars;

export const module: ModuleDefinition = {
  controller: () => {
    calendars = new Calendars();
    return new CalendarController(calendars);
  },
  view: () => new Calendar(calendars, panels),
};
