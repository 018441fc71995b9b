/*
 * Shows one reminder with a button to dismiss it and a menu of times to be reminded again. The row
 * changes nothing itself: it fires events with the reminder, and its listeners do the work.
 * `setRecord` swaps the reminder under the same buttons and menu, so their handlers read
 * `#reminder` when they run instead of keeping the one from the constructor. Times are reckoned by
 * the server's clock.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { Separator } from '../../ui/buttons/Separator.ts';
import { Component, type ComponentEvents } from '../../ui/Component.ts';
import { environment } from '../../ui/environment.ts';
import { Menu } from '../../ui/floating/Menu.ts';
import { MenuItem } from '../../ui/floating/MenuItem.ts';
import { child, html, nothing } from '../../ui/render.ts';
import { getServerDate } from '../frame/start/clock.ts';
import { shownText } from '../frame/utils/texts.ts';
import { formatDate } from '../locale/formatDate.ts';
import { tr } from '../locale/translate.ts';
import type { ReminderModel } from './ReminderModel.ts';
import { getFormattedTime, tomorrowMorning } from './reminderTexts.ts';

export interface ReminderItemEvents extends ComponentEvents {
  /** Anywhere outside the two buttons. */
  click: [reminder: ReminderModel];
  dismiss: [reminder: ReminderModel];
  /**
   * `nextTime` is a moment by the server's clock, already worked out from the user's choice.
   */
  remind: [reminder: ReminderModel, nextTime: Date];
}

const MINUTE = 60_000;

/** One row of the pop-up. It outlives the checks, so that its menu and its focus do too. */
export class ReminderItem extends Component {
  static override readonly alias: string = 'reminderitem';
  static override readonly cls: string = 'reminderItem';
  declare readonly events: ReminderItemEvents;

  readonly #dismiss: Button;
  readonly #remind: Button;
  #reminder: ReminderModel;

  constructor(reminder: ReminderModel) {
    super();
    const isNewer = environment.look === 'newer';
    const style = { isSlim: !environment.isTouch, isLight: true };
    this.#reminder = reminder;
    this.#dismiss = this.own(
      new Button({
        ...style,
        itemId: 'dismissBtn',
        text: tr('Dismiss', 'calendar'),
        iconCls: isNewer ? 'check' : undefined,
        // Reads the field at the click, since `setRecord` may have replaced the reminder by then.
        run: () => this.fire('dismiss', this.#reminder),
      }),
    );
    this.#remind = this.own(
      new Button({
        ...style,
        itemId: 'remindBtn',
        text: tr('Remind', 'calendar', { t_comment: 'label before a choice of times: remind me in …' }),
        iconCls: isNewer ? 'reminder' : undefined,
        showMenuArrow: !isNewer,
        menu: this.#createMenu(),
      }),
    );
    this.el.setAttribute('role', 'listitem');
    // Has to come last, because it uses both buttons.
    this.setRecord(reminder);
  }

  /**
   * Call it again after the reminder's flags have changed, even with the same object: the classes
   * are set only here.
   */
  setRecord(reminder: ReminderModel): void {
    this.#reminder = reminder;
    this.el.classList.toggle('running', reminder.isRunning);
    this.el.classList.toggle('missed', reminder.isMissed);
    // The buttons have the same text in every row, so each is told which reminder it belongs to.
    for (const button of [this.#dismiss, this.#remind]) button.setSubject(shownText(reminder.get('summary')));
    // The time text depends on the present moment as well as on the reminder, so it needs
    // rendering even when the record is unchanged.
    this.requestUpdate();
  }

  override focus(): void {
    // Renders at once, as a new row may not have its buttons in the page yet. The first button
    // found is the one with the details.
    this.update();
    this.el.querySelector('button')?.focus();
  }

  protected override template() {
    const reminder = this.#reminder;
    const summary = shownText(reminder.get('summary'));
    const location = shownText(reminder.get('location'));
    return html`<button type="button" class="reminderDetail" @click=${() => this.fire('click', reminder)}>
        <span class="icon ${reminder.t_isTypeTask() ? 'tasks' : 'calendar'}"></span>
        <span class="lines">
          <span class="summary" dir="auto" title=${summary}>${summary}</span>
          <span class="time">${getFormattedTime(reminder, getServerDate())}</span>
          ${location ? html`<span class="place" dir="auto">${location}</span>` : nothing}
        </span>
      </button>
      <div class="itemToolbar">${child(this.#dismiss)}${child(this.#remind)}</div>`;
  }

  /** The time that is a minute before the event; nothing once it has passed. */
  get #beforeStart(): Date | undefined {
    // A missing start becomes NaN here, and the comparison below is then false, so the result is
    // undefined.
    const time = new Date(Number(this.#reminder.get('start')) - MINUTE);
    // With a start at 10:00 the result is 9:59 while it is 9:58, and undefined from 9:59:00 on,
    // because the time has to be later than now.
    return !this.#reminder.t_isTypeTask() && time > getServerDate() ? time : undefined;
  }

  #createMenu(): Menu {
    const entry = (text: string, timeFrom: (now: Date) => Date) => {
      // The time counts from the moment of the choice, not from when the menu was built or opened.
      const remind = () => this.fire('remind', this.#reminder, timeFrom(getServerDate()));
      // after the menu has closed, which gives the focus back to where the user was writing
      return new MenuItem({ text, run: () => queueMicrotask(remind) });
    };
    // 15 minutes are added as 900,000 ms. "1 day" is likewise a flat 24 hours, so the hour on the
    // clock can differ when summer time begins or ends.
    const inMinutes = (text: string, minutes: number) =>
      entry(text, (now) => new Date(now.getTime() + minutes * MINUTE));
    // Only the label is fixed when the row is made; the date itself is worked out when the entry
    // is chosen.
    const morning = formatDate(tomorrowMorning(getServerDate()), 'time');
    // The entry and its separator are kept together so that both can be hidden. If the minute
    // before the start passes while the menu is open, the entry falls back to now.
    const beforeStart = [
      entry(
        tr('1 minute before start', 'calendar', { t_comment: 'remind me again at this time' }),
        (now) => this.#beforeStart ?? now,
      ),
      new Separator(),
    ];
    const menu = new Menu({
      items: [
        ...beforeStart,
        inMinutes(
          tr('5 minutes', 'calendar', {
            t_comment: 'remind me again in this time; also the time from a reminder to the event',
          }),
          5,
        ),
        inMinutes(tr('10 minutes', 'calendar'), 10),
        inMinutes(tr('15 minutes', 'calendar'), 15),
        inMinutes(tr('1 hour', 'calendar'), 60),
        inMinutes(tr('2 hours', 'calendar'), 120),
        '-',
        entry(tr('Tomorrow at %1', 'calendar', { t_args: [morning] }), tomorrowMorning),
        inMinutes(tr('1 day', 'calendar'), 1440),
      ],
    });
    // Checked at each opening, because the row lives on while time passes and its reminder may
    // change. Tasks never get this entry.
    menu.on('beforeshow', () => {
      for (const item of beforeStart) item.setVisible(this.#beforeStart !== undefined);
    });
    // Marks the row for as long as its menu is open, since the menu is a floating part of its own.
    menu.on('show', () => this.el.classList.add('menuOpened'));
    menu.on('hide', () => this.el.classList.remove('menuOpened'));
    return menu;
  }
}

declare global {
  interface ComponentAliases {
    reminderitem: ReminderItem;
  }
}
