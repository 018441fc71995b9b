/*
 * Builds the left column, the toolbar, the panel that holds the views and the load sign, and puts
 * them into the module's frame. It handles no events itself: the controller listens to these parts
 * and calls their methods. The calendars go to the left column and the panel makers to the list
 * panel, so both must exist before the screen is made.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { Container } from '../../ui/Container.ts';
import { environment } from '../../ui/environment.ts';
import { ModuleFrame } from '../frame/shell/ModuleFrame.ts';
import { constants } from '../frame/start/constants.ts';
import { tr } from '../locale/translate.ts';
import { CalendarFolderPanel } from './folders/CalendarFolderPanel.ts';
import type { Calendars } from './folders/Calendars.ts';
import { CalendarListPanel, type ViewPanelMakers } from './screen/CalendarListPanel.ts';
import { CalendarToolbar } from './screen/CalendarToolbar.ts';
import { LoadSign } from './screen/LoadSign.ts';
import './Calendar.css';

/** The screen of the calendar module: mini calendar and calendars at the left, toolbar and views beside them. */
export class Calendar extends ModuleFrame {
  static override readonly alias: string = 'calendar';
  /**
   * Only narrows the type. A real field here could reset the panel that the super constructor was
   * given.
   */
  declare readonly folderPanel: CalendarFolderPanel;

  readonly toolbar = new CalendarToolbar();
  readonly listPanel: CalendarListPanel;
  readonly loadSign = new LoadSign();

  constructor(calendars: Calendars, panels: ViewPanelMakers) {
    super({
      moduleId: constants.CALENDAR,
      folderPanel: new CalendarFolderPanel(calendars),
      addButton: environment.look === 'newer' ? createAddButton() : undefined,
    });
    this.listPanel = new CalendarListPanel(panels);
    const items = [this.toolbar, this.listPanel, this.loadSign];
    // The main part belongs to the frame, so it can be filled only after `super` has run.
    this.mainPart.add(new Container({ cls: 'calendarMain', layout: 'column', items }));
  }
}

function createAddButton(): Button {
  const text = tr('New Event', 'calendar');
  return new Button({ itemId: 'btnNewItem', cls: 'composeButton', text, iconCls: 'new', isDefault: true });
}

declare global {
  interface ComponentAliases {
    calendar: Calendar;
  }
}
