/*
 * Builds the bar above the calendar views and keeps its texts up to date. The constructor chooses
 * the items and their order by the client's look. After that the bar holds no dates of its own:
 * its owner passes in the view type and the first and last day whenever they change, and asks for
 * today's date to be written anew. The switcher and the print button come from helper functions,
 * and the item ids given to the switcher's entries are what later selects one of them.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { MenuButton } from '../../../ui/buttons/MenuButton.ts';
import { PreviewToolbar } from '../../../ui/buttons/ModuleToolbar.ts';
import { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { NavigationButton } from '../../frame/shell/NavigationButton.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { VIEW_TYPES, type ViewType } from '../days.ts';
import { captionOf, weekLabelOf } from './caption.ts';

/** The bar above the calendar views. It only raises clicks; the controller acts. */
export class CalendarToolbar extends PreviewToolbar {
  /**
   * Has to equal the key in ComponentAliases at the end, which ties this name to the class for the
   * type checker.
   */
  static override readonly alias: string = 't_caltoolbar';

  /** Shows the number of invitations without an answer. */
  readonly meetings: NavigationButton;
  /** In the client's own language, also while the browser translates the page. */
  captionText = '';
  /**
   * Kept in a field because showToday changes its text later; the two step buttons never change
   * and stay local.
   */
  readonly #today: Button;
  readonly #switcher: MenuButton;
  /**
   * Field initialisers run right after super() returns, so both components exist when the rest of
   * the constructor uses them.
   */
  readonly #caption = new Component({ itemId: 'calCaption', cls: 'calCaption' });
  readonly #weekNumber = new Component({ itemId: 'calWeekNumber', cls: 'calWeekNumber' });

  constructor() {
    // Read ahead of super(), which needs it as an option. `this` can't be used until super() has
    // returned.
    const isNewer = environment.look === 'newer';
    super({ itemId: 'calendarPreviewToolbar', cls: 'calToolbar', hideCollapseFolderButton: isNewer });
    const step = (itemId: string, iconCls: string, tooltip: string) =>
      new Button({ itemId, iconCls, tooltip, isFlat: isNewer });
    const previous = step('btnGoPrev', 'prev', tr('Previous', 'common', { t_comment: 'a button: the days before' }));
    const next = step('btnGoNext', 'next', tr('Next', 'common'));
    // In the newer look showToday replaces the text with the date, so the tooltip is what still
    // says "Today".
    this.#today = new Button({
      itemId: 'btnGoToday',
      text: tr('Today', 'calendar'),
      tooltip: isNewer ? tr('Today', 'calendar') : undefined,
    });
    // The newer look puts the today button before both steps, the other one between them.
    const steps = new Container({
      itemId: 'calendarDaySwitcher',
      cls: 'calendarDaySwitcher',
      layout: 'row',
      items: isNewer ? [this.#today, previous, next] : [previous, this.#today, next],
    });
    this.meetings = new NavigationButton({
      itemId: 'calInboxBtn',
      cls: 'calInboxBtn',
      iconCls: 'FSubInbox',
      tooltip: tr('Meetings', 'calendar'),
      hasCounter: true,
      isResponsive: false,
    });
    this.#switcher = createSwitcher();
    // Makes the caption a second-level heading for screen readers. As a polite live region it is
    // also read out when setCaption changes it, without interrupting other speech.
    this.#caption.el.setAttribute('role', 'heading');
    this.#caption.el.setAttribute('aria-level', '2');
    this.#caption.el.setAttribute('aria-live', 'polite');

    // Added ahead of everything else, so that it comes first in the bar; the newer look has no
    // such button here.
    if (!isNewer) {
      this.add(
        new Button({ itemId: 'btnNewItem', text: tr('New Event', 'calendar'), iconCls: 'new', isDefault: true }),
      );
    }
    // Only the order differs: the newer look has the meetings after the steps, the other one
    // before them.
    for (const item of isNewer ? [steps, this.meetings] : [this.meetings, steps]) this.add(item);
    for (const item of [this.#caption, this.#weekNumber, this.#switcher]) this.add(item);
    this.add(createPrintButton());
    // Writes the date for the first time. It doesn't renew itself, so showToday has to be called
    // again when the day changes.
    this.showToday();
  }

  /**
   * Selects by item id, `btn` plus the view type. createSwitcher builds its ids in the same way,
   * and the two must stay alike.
   */
  setViewType(type: ViewType): void {
    this.#switcher.setValue(`btn${type}`);
  }

  /**
   * The caption depends on both days, the week label on the first alone. The class is set or
   * removed on each call, so leaving the day view clears it.
   */
  setCaption(type: ViewType, first: Date, last: Date): void {
    this.captionText = captionOf(type, first, last);
    this.#caption.el.textContent = this.captionText;
    this.el.classList.toggle('showsDay', type === 'dayView');
    this.#weekNumber.el.textContent = weekLabelOf(type, first);
  }

  /** The newer look's button names the date. */
  showToday(): void {
    if (environment.look === 'newer') this.#today.setText(formatDate(getCurrentDate(), 'date'));
  }
}

function createSwitcher(): MenuButton {
  const isNewer = environment.look === 'newer';
  // The Record type demands a text for each view type, so a new type without one fails to compile.
  const texts: Record<ViewType, string> = {
    dayView: tr('Day', 'calendar', { t_comment: 'name of a view; also a choice in "the last day of the month"' }),
    weekView: tr('Week', 'calendar'),
    monthView: tr('Month', 'calendar'),
    agendaView: tr('Agenda', 'calendar'),
  };
  // The month and the agenda are hidden, not left out, on touch devices with the newer look: each
  // view type keeps its entry and id, so setViewType can still name it.
  const items = VIEW_TYPES.map((type) => ({
    itemId: `btn${type}`,
    text: texts[type],
    value: type,
    hidden: isNewer && environment.isTouch && (type === 'monthView' || type === 'agendaView'),
  }));
  // Week is only the starting state; it stands until setViewType is called.
  return new MenuButton({
    itemId: 'calSwitcher',
    cls: 'calSwitcher',
    text: texts.weekView,
    value: 'weekView',
    iconCls: isNewer ? undefined : 'calendar',
    menu: new Menu({ itemId: 'calSwitcherMenu', items }),
  });
}

/**
 * The newer look shows the icon alone, which leaves the tooltip as its only wording.
 */
function createPrintButton(): Button {
  return new Button({
    itemId: 'btnPrint',
    cls: 'calPrint',
    text: environment.look === 'newer' ? undefined : tr('Print', 'mail', { t_comment: 'a verb' }),
    tooltip: tr('Print calendar', 'calendar'),
    iconCls: 'print',
    isFlat: true,
  });
}

/**
 * Adds the alias to the shared interface by declaration merging; it has no effect at run time.
 */
declare global {
  interface ComponentAliases {
    t_caltoolbar: CalendarToolbar;
  }
}
