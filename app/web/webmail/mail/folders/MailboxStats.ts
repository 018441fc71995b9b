/*
 * Draws a collapsible box with the storage and the item count of a mailbox. Figures come in
 * through setData, which keeps the quota, moves both bars and asks for a redraw; the template then
 * builds its texts from the kept quota. The two bars are created once with the box and only placed
 * by the template, so they take new figures even while the box is closed.
 */
import { Component } from '../../../ui/Component.ts';
import { ProgressBar } from '../../../ui/fields/ProgressBar.ts';
import { child, html, nothing } from '../../../ui/render.ts';
import type * as api from '../../api/api.ts';
import { bytesToBestUnits } from '../../frame/utils/sizes.ts';
import { tr } from '../../locale/translate.ts';
import './MailboxStats.css';

/** The mailbox's quota, below the folders. Hidden until the server has been asked. */
export class MailboxStats extends Component {
  static override readonly alias: string = 'mailboxstats';
  static override readonly cls: string = 'mailboxStats';

  readonly #space = this.own(
    new ProgressBar({ label: tr('Storage', 'mail', { t_comment: 'how much space the mails take' }), isLevel: true }),
  );
  readonly #items = this.own(new ProgressBar({ label: tr('Item count', 'mail'), isLevel: true }));
  #quota: api.QuotaInfo | undefined;
  #isOpen = true;

  constructor() {
    super({ itemId: 'mailboxStats' });
  }

  setData(quota: api.QuotaInfo): void {
    this.#quota = quota;
    const { messagesLimit = 0, messagesUsed = 0, spaceLimit = 0, spaceUsed = 0 } = quota;
    // The bar gets the used share: 2 GB of 5 GB gives 0.4. With a limit of 0 there is no such
    // share, and the template leaves the bar out.
    this.#space.updateProgress(spaceUsed / spaceLimit);
    this.#items.updateProgress(messagesUsed / messagesLimit);
    this.requestUpdate();
  }

  protected override template() {
    if (!this.#quota) return html``;
    // A limit that is absent counts as 0, and 0 as unlimited: the text says so, and no bar is
    // drawn.
    const { messagesLimit = 0, messagesUsed = 0, spaceLimit = 0, spaceUsed = 0 } = this.#quota;
    const used = bytesToBestUnits(spaceUsed);
    const space =
      spaceLimit > 0
        ? tr('%1 of %2', 'mail', {
            t_args: [used, bytesToBestUnits(spaceLimit)],
            t_comment: 'two sizes, "2 GB of 5 GB"; also a picture\'s number, "3 of 12"',
          })
        : tr('%1 of Unlimited', 'mail', { t_args: [used] });
    const items =
      messagesLimit > 0
        ? tr('%1 out of %2', 'mail', { t_args: [messagesUsed, messagesLimit] })
        : tr('%1 out of Unlimited', 'mail', { t_args: [messagesUsed] });
    return html`<button class="visibilitySwitch" aria-expanded=${String(this.#isOpen)} @click=${this.#toggle}>
        <span>${tr('Storage', 'mail')}</span><span class="icon expand" aria-hidden="true"></span>
      </button>
      ${
        this.#isOpen
          ? html`<div class="mailboxStatsContent">
              ${spaceLimit > 0 ? child(this.#space) : nothing}
              <span class="storageData">${space}</span>
              <span class="itemText">${tr('Item count', 'mail')}</span>
              ${messagesLimit > 0 ? child(this.#items) : nothing}
              <span class="itemData">${items}</span>
            </div>`
          : nothing
      }`;
  }

  /**
   * An arrow function keeps `this` on the box when the button calls it.
   */
  readonly #toggle = () => {
    this.#isOpen = !this.#isOpen;
    this.requestUpdate();
  };
}

declare global {
  interface ComponentAliases {
    mailboxstats: MailboxStats;
  }
}
