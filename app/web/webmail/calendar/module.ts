import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { CalendarController } from './CalendarController.ts';
import { Calendars } from './folders/Calendars.ts';
import { Calendar } from './screen/Calendar.ts';
import type { ViewPanelMakers } from './screen/CalendarListPanel.ts';

/** The switcher offers the views that have a line here. */
const panels: ViewPanelMakers = {};

let calendars: Calendars;

export const module: ModuleDefinition = {
  controller: () => {
    calendars = new Calendars();
    return new CalendarController(calendars);
  },
  view: () => new Calendar(calendars, panels),
};
