/*
 * Draws a button that tells how full the mailbox is, and explains the figure in a tip and in the
 * button's accessible description. The component starts hidden and holds one record, which
 * `showWarning` replaces; that call also sets the visibility and the mark for a full mailbox, then
 * requests a redraw, in which the template reads the record again. A press is passed on as the
 * component's own `click` event, so the listener decides where it leads.
 */
import { Component, type ComponentEvents } from '../../../../ui/Component.ts';
import { tips } from '../../../../ui/floating/Tip.ts';
import { html } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import { bytesToBestUnits } from '../../utils/sizes.ts';
import { fillLevel, type QuotaInfo } from './QuotaInfo.ts';
import './QuotaWarning.css';

export interface QuotaWarningEvents extends ComponentEvents {
  click: [component: QuotaWarning, event: Event];
}

/** Shows in the bar how full the mailbox is, from the level at which the server wants a warning. */
export class QuotaWarning extends Component {
  static override readonly alias: string = 'quotawarning';
  static override readonly cls: string = 'quotaWarning';
  declare readonly events: QuotaWarningEvents;

  #info: QuotaInfo | undefined;

  constructor() {
    super({ itemId: 'quotaWarning', hidden: true });
    tips(this, { delegate: '.quotaState', text: () => this.#explanation(), staysWhileHovered: true });
  }

  showWarning(info: QuotaInfo): void {
    this.#info = info;
    // Without a level from the server the comparison below is with infinity, so the warning stays
    // hidden even at 100%.
    const { percentLimitForWarning = Number.POSITIVE_INFINITY } = info;
    this.el.classList.toggle('fullQuotaWarning', fillLevel(info) >= 100);
    this.setVisible(fillLevel(info) >= percentLimitForWarning);
    this.requestUpdate();
  }

  protected override template() {
    const level = this.#info ? fillLevel(this.#info) : 0;
    const label = tr('%1% full', 'common', { t_args: [level], t_comment: 'of the mailbox; %1 is a number' });
    return html`<button
      type="button"
      class="quotaState"
      aria-description=${this.#explanation()}
      @click=${(event: Event) => this.fire('click', this, event)}
    >
      <span class="icon quota-icon" aria-hidden="true"></span><span class="quotaText">${label}</span>
    </button>`;
  }

  #explanation(): string {
    if (!this.#info) return '';
    const { itemsFullRation, messagesLimit, messagesUsed, spaceFullRation, spaceLimit, spaceUsed } = this.#info;
    const items = remaining(messagesUsed, messagesLimit);
    const space = remaining(spaceUsed, spaceLimit);
    // Judged by what is left, not by the percentage. A limit that is absent or zero leaves
    // infinity and can't make the mailbox count as full; use beyond a limit leaves a negative
    // number, which does.
    if (items <= 0 || space <= 0) {
      return tr('Warning: Your mailbox is full. You cannot receive and save messages.', 'common');
    }
    // The fuller side is explained; when both are equal, the text about space is taken.
    if (itemsFullRation > spaceFullRation) {
      return tr(
        'Warning: %1% of your items count limit is used up. If the limit is exceeded, you will not be able to receive and save messages.',
        'common',
        { t_args: [itemsFullRation] },
      );
    }
    return tr(
      'Warning: Only %1 of space remains in your mailbox. If the limit is exceeded, you will not be able to receive and save messages.',
      'common',
      { t_args: [bytesToBestUnits(space)] },
    );
  }
}

function remaining(used = 0, limit = 0): number {
  return limit > 0 ? limit - used : Number.POSITIVE_INFINITY;
}

declare global {
  interface ComponentAliases {
    quotawarning: QuotaWarning;
  }
}
