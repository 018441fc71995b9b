/*
 * Connects the choices in the context menus with the code that carries them out. The parent class
 * supplies the editing, removal and write flows, and the constructor subscribes to the menus once
 * these exist. Choices that concern one event's form go to the editor, while deleting, moving,
 * mailing and printing bypass it.
 */
import { startOfDay } from '../../../ui/dates/days.ts';
import { editQuestions } from '../../common/items/editQuestions.ts';
import { askToSave } from '../../frame/application/askToSave.ts';
import { locations } from '../../frame/application/Locations.ts';
import { FormMsg } from '../../frame/notices/FormMsg.ts';
import type { CalendarContext } from '../context.ts';
import { addMinutes, type EventTimes } from '../data/times.ts';
import { DEFAULT_EVENT_LENGTH, WORKING_DAY } from '../days.ts';
import type { RangeLoader } from '../loading/RangeLoader.ts';
import { printEvent } from '../print/printCommands.ts';
import { ContextMenu, type MenuPlace } from './ContextMenu.ts';
import { EventFlows } from './EventFlows.ts';
import type { EditorFeature } from './editorSeam.ts';
import { moveToCalendar } from './moveToCalendar.ts';

/** The flows with what they need of the page: the context menus, and the questions of forms. */
export class EventCommands extends EventFlows {
  readonly menus: ContextMenu;

  constructor(context: CalendarContext, loader: RangeLoader, feature: EditorFeature) {
    const { showFinishChangesMsg } = FormMsg;
    super(context, loader, { feature, prompts: { ...editQuestions, askToSave, showFinishChangesMsg } });
    const { editing, removal, writes } = this;
    const menus = (this.menus = this.own(new ContextMenu(context.calendars)));
    menus.on('newpartdayevent', (place) => editing.newItem(timesAt(place)));
    // Both ends are the same start of day, so the time of the clicked row is lost on purpose.
    menus.on('newalldayevent', ({ start }) =>
      editing.newItem({ start: startOfDay(start), end: startOfDay(start), isAllDay: true }),
    );
    menus.on('editevent', (record) => editing.editEvent(record));
    menus.on('removeevent', (records, scope) => removal.removeEvent(records, scope));
    // The event has the calendar's id first, the function takes it last.
    menus.on('movetocalendar', (id, records) => moveToCalendar(context, { ...feature, writes }, records, id));
    menus.on('sendmailtoattendees', (addresses, subject) => locations.compose(addresses.join(','), subject));
    menus.on('sendsourceasattachment', (records) => locations.forwardAsAttachments(records, true));
    menus.on('printevent', printEvent);
    // The editor's own print request takes the same path, but brings a copy with the unsaved
    // values.
    editing.on('printevent', printEvent);
  }
}

/** Whether the event lasts all day is left to the user's default, as for the button "New Event". */
function timesAt({ start, isAllDay }: MenuPlace): Pick<EventTimes, 'start' | 'end'> {
  // The time of the row is kept as the start.
  if (!isAllDay) return { start, end: addMinutes(start, DEFAULT_EVENT_LENGTH) };
  // The working hours are minutes counted from the start of the day: a `from` of 540 would mean
  // nine o'clock.
  const day = startOfDay(start);
  return { start: addMinutes(day, WORKING_DAY.from), end: addMinutes(day, WORKING_DAY.to) };
}
