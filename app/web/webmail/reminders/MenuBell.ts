import { html, nothing } from '../../ui/render.ts';
import { menuIcon } from '../frame/shell/narrow/menuRows.ts';
import { tr } from '../locale/translate.ts';
import { ReminderBell, type ReminderBellConfig } from './ReminderBell.ts';
import { getReminders } from './Reminders.ts';

/** The row "Alerts" in the menu of a narrow window. */
export class MenuBell extends ReminderBell {
  constructor(config: ReminderBellConfig) {
    super(config);
    this.show();
    this.setCount(getReminders().getEvents().length);
  }

  /** The row stays when the user switches off the bell of the bar. */
  override setVisible(): void {}

  protected override template() {
    return html`<button type="button" class="rowMain" aria-haspopup="dialog" @click=${(event: Event) => this.click(event)}>
      ${menuIcon('reminders')}<span class="rowText">${tr('Alerts', 'common', { t_comment: 'heading: the reminders' })}</span>
      ${this.count ? html`<span class="rowCount isNew">${this.count}</span>` : nothing}
    </button>`;
  }
}
