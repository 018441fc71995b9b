/*
 * Stacks the mini calendar and the list of calendars in one column and keeps both as public
 * fields, so that other code can reach them. The list works on the `Calendars` that the
 * constructor is given.
 */
import { Container } from '../../../ui/Container.ts';
import { CalendarFolderList } from './CalendarFolderList.ts';
import type { Calendars } from './Calendars.ts';
import { MiniCal } from './MiniCal.ts';
import './CalendarFolderPanel.css';

/** The left column of the calendar: the mini calendar above the list of calendars. */
export class CalendarFolderPanel extends Container {
  static override readonly alias: string = 't_calfolderpanel';
  static override readonly cls: string = 'calendarFolderPanel';
  static override readonly layout = 'column';

  readonly miniCal = new MiniCal();
  readonly list: CalendarFolderList;

  constructor(calendars: Calendars) {
    super();
    // Added first, to stand above the list.
    this.add(new Container({ cls: 'miniCalBorderBox', items: [this.miniCal] }));
    this.list = this.add(new CalendarFolderList(calendars));
  }
}

declare global {
  interface ComponentAliases {
    t_calfolderpanel: CalendarFolderPanel;
  }
}
