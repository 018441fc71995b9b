import { Button } from '../../ui/buttons/Button.ts';
import { Container } from '../../ui/Container.ts';
import { environment } from '../../ui/environment.ts';
import { DisplayField } from '../../ui/fields/DisplayField.ts';
import { FloatingPanel, type FloatingPanelEvents } from '../../ui/floating/FloatingPanel.ts';
import { layer } from '../../ui/floating/layer.ts';
import { holdBack } from '../../ui/unasked.ts';
import { shownText } from '../frame/utils/texts.ts';
import { tr } from '../locale/translate.ts';
import { ReminderItem } from './ReminderItem.ts';
import type { ReminderModel } from './ReminderModel.ts';
import './ReminderPopup.css';
import { getReminders, type Reminders } from './Reminders.ts';

export interface ReminderPopupEvents extends FloatingPanelEvents {
  gotoitem: [reminder: ReminderModel];
  dismiss: [reminder: ReminderModel];
  remindagain: [itemId: string, nextTime: Date];
  /** Both with the reminders behind "Show all" too. */
  dismissall: [reminders: readonly ReminderModel[]];
  dismissallmissed: [reminders: readonly ReminderModel[]];
}

/** Until screen readers know a new element. Milliseconds. */
const SPEAKING_DELAY = 100;
/** The place of the first words in a field, about. Pixels. */
const FIRST_WORDS = { width: 100, height: 40 };

/** Lists the due reminders, with buttons that raise events. */
export class ReminderPopup extends FloatingPanel {
  static override readonly alias: string = 'reminderpopup';
  static override readonly cls: string = 'panel floatingPanel reminderPopup';
  declare readonly events: ReminderPopupEvents;

  /** Whether the next opening takes the focus. */
  wantsFocus = false;

  readonly #store: Reminders;
  readonly #rows = new Map<string, ReminderItem>();
  readonly #list = this.add(new Container({ cls: 'reminderList' }));
  readonly #more = this.add(new Button({ cls: 'moreBtn', isFlat: true, run: () => this.#expand() }));
  readonly #message = this.add(new DisplayField({ cls: 'noReminders' }));
  readonly #dismissMissed = this.#addButton(
    'btnDismissAllMissed',
    tr('Dismiss Missed', 'calendar', { t_comment: 'a button: end the reminders of past events' }),
    () => {
      this.#isExpanded = false;
      const missed = this.#store.getEvents().filter(({ isMissed }) => isMissed);
      this.fire('dismissallmissed', missed);
    },
  );
  #isExpanded = false;
  /** Where the user was typing when it opened. */
  #focusBefore: Element | null = null;
  /** Names what has popped up. Screen readers read a text only in an element that they know already. */
  readonly #spoken = document.createElement('div');

  /** `isInMenu`: it fills the menu of a narrow window. */
  constructor(store = getReminders(), isInMenu = false) {
    const constrainToElMargins = isInMenu ? [0, 0, 0, 0] : [50];
    super({ constrainToElMargins, disablePointer: environment.look === 'newer' }, 'hide');
    this.el.classList.toggle('inMenu', isInMenu);
    this.#store = store;
    this.el.setAttribute('aria-label', tr('Reminders', 'calendar'));
    this.#list.el.setAttribute('role', 'list');
    this.#spoken.className = 'aloud';
    this.#spoken.role = 'status';
    this.#spoken.dataset.notices = ''; // is read beside a dialog, too
    document.body.append(this.#spoken);
    this.own(() => this.#spoken.remove());
    this.#addButton('btnDismissAll', tr('Dismiss All', 'calendar'), () => {
      this.hide();
      this.fire('dismissall', store.getEvents());
    });
    // an editor that opens by a key may have its field beneath, and the user would type unseen
    this.listen(document, 'focusin', ({ target }) => this.#makeWay(target));
    // a frame that takes the focus raises only this
    this.listen(window, 'blur', () => this.#makeWay(document.activeElement));
    this.listen(store, 'currentloaded', (current) => {
      // it closes with its last reminder; if it was opened empty, it stays and shows that
      if (current.length === 0 && this.#message.hidden) this.hide();
      else if (this.isOpen) this.#showRows();
    });
  }

  override focus(): void {
    const [first] = this.#list.items;
    (first ?? this.el).focus();
  }

  override hide(): void {
    super.hide();
    this.#spoken.textContent = '';
    this.#isExpanded = false;
  }

  /** A press that was under way when it came doesn't close it unseen. */
  override isAutoHideAllowed(): boolean {
    return !this.el.matches('[data-unasked]');
  }

  protected override get takesFocus(): boolean {
    return this.wantsFocus;
  }

  protected override open(): void {
    if (!this.#store.isInitialized) this.#store.loadCurrent();
    this.#showRows();
    this.#focusBefore = document.activeElement;
    super.open();
    if (!this.wantsFocus) holdBack(this.el);
  }

  #makeWay(focused: EventTarget | null): void {
    if (!this.isOpen || !(focused instanceof Element) || !focused.matches('iframe, :read-write')) return;
    if (focused !== this.#focusBefore && !layer.isWithin(this, focused) && this.#covers(focused)) this.hide();
  }

  /** Whether it lies over the first words: the end of a long line may be beneath it, as when it opens over a text. */
  #covers(field: Element): boolean {
    if (this.el.closest('[inert]')) return false; // it lies beneath a dialog, and comes to light when that closes
    const { left, right, top, bottom } = this.el.getBoundingClientRect();
    const { x, y, width, height } = field.getBoundingClientRect();
    const end = x + Math.min(width, FIRST_WORDS.width);
    const middle = y + Math.min(height, FIRST_WORDS.height) / 2;
    return end > left && x < right && middle > top && middle < bottom;
  }

  #addButton(itemId: string, text: string, run: () => void): Button {
    return this.footer.add(new Button({ itemId, text, run, isFlat: true }));
  }

  #expand(): void {
    const { length } = this.#list.items;
    this.#isExpanded = true;
    this.#showRows();
    this.#list.items[length]?.focus();
  }

  #showRows(): void {
    const all = this.#store.getEvents();
    const limit = environment.look === 'older' ? 5 : 10;
    // a single further reminder takes no more room than "Show all (1)"
    const shown = this.#isExpanded || all.length <= limit + 1 ? all : all.slice(0, limit);
    // a row's Remind menu floats outside the pop-up's element
    const hadFocus = layer.isWithin(this, document.activeElement);
    const focusedRow = this.#list.items.findIndex((row) => layer.isWithin(row, document.activeElement));
    this.#keepRows(shown);
    this.#more.setVisible(shown.length < all.length);
    this.#more.setText(tr('Show all (%1)', 'calendar', { t_args: [all.length - shown.length] }));
    this.#message.setVisible(all.length === 0);
    this.#message.setValue(this.#emptyText);
    this.footer.setVisible(all.length > 1);
    this.#dismissMissed.setVisible(all.some(({ isMissed }) => isMissed));
    // the row or button that had the focus has gone: the row in its place gets it
    const { activeElement } = document;
    if (hadFocus && !(layer.isWithin(this, activeElement) && activeElement?.checkVisibility())) {
      this.#list.items.at(Math.min(focusedRow, shown.length - 1))?.focus();
    }
  }

  get #emptyText(): string {
    if (this.#store.hasFailed) return environment.texts.loadFailed;
    return this.#store.isInitialized ? tr('You have no reminders', 'calendar') : tr('Loading reminders…', 'calendar');
  }

  #keepRows(reminders: readonly ReminderModel[]): void {
    const ids = new Set(reminders.map(({ id }) => id));
    const added = reminders.filter(({ id }) => !this.#rows.has(id));
    if (added.length > 0 && !this.wantsFocus) this.after(SPEAKING_DELAY, () => this.#say(added));
    for (const [id, row] of this.#rows) {
      if (ids.has(id)) continue;
      this.#rows.delete(id);
      this.#list.remove(row);
    }
    reminders.forEach((reminder, index) => {
      const row = this.#rows.get(reminder.id) ?? this.#createRow(reminder);
      row.setRecord(reminder);
      if (this.#list.items[index] !== row) this.#list.add(row, index);
    });
  }

  #say(reminders: readonly ReminderModel[]): void {
    const names = reminders.map((reminder) => shownText(reminder.get('summary'))).join(', ');
    if (this.isOpen) this.#spoken.textContent = `${this.el.ariaLabel}: ${names}`;
  }

  #createRow(first: ReminderModel): ReminderItem {
    const row = new ReminderItem(first);
    this.#rows.set(first.id, row);
    row.on('click', (reminder) => {
      this.hide();
      this.fire('gotoitem', reminder);
    });
    row.on('dismiss', (reminder) => this.fire('dismiss', reminder));
    row.on('remind', ({ id }, nextTime) => this.fire('remindagain', id, nextTime));
    return row;
  }
}

declare global {
  interface ComponentAliases {
    reminderpopup: ReminderPopup;
  }
}
