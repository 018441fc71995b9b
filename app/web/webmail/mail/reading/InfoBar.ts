import { Component } from '../../../ui/Component.ts';
import type { IconName } from '../../../ui/icons/icons.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { holdBack } from '../../../ui/unasked.ts';
import { changeDistributor } from '../../api/api.ts';
import { shownName, shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import { fillPlaces, PLACES } from './markupText.ts';
import { sendReadReceipt } from './readReceipt.ts';

/** A question about the shown mail. */
interface Question {
  icon: IconName;
  text: Markup;
  button: string;
  confirm(): unknown;
  dismiss(): unknown;
}

/**
 * Shows one question at a time about the shown mail: whether its pictures may load, whether its sender gets a read
 * receipt.
 */
export class InfoBar extends Component {
  static override readonly alias: string = 'mailinfobar';
  static override readonly cls: string = 'infobar';

  #mail: MailModel | undefined;
  /** The user wants to read without the pictures. */
  #isPictureless = false;
  /** The button of the question that was shown last. */
  #asked: string | undefined;

  /** Shows what is open of a mail; nothing while its text can't be shown. */
  setMail(mail: MailModel | undefined): void {
    const isOther = mail !== this.#mail;
    if (isOther) this.#isPictureless = false;
    this.#mail = mail;
    const asked = this.#question()?.button;
    // a second press on "Display images" would confirm the reading
    if (!isOther && this.#asked && asked !== this.#asked) holdBack(this.el);
    this.#asked = asked;
    this.setVisible(asked !== undefined);
    this.update();
  }

  protected override template(): Markup {
    const question = this.#question();
    if (!question) return undefined;
    const { button, icon, text } = question;
    const close = tr('Close', 'common');
    const isSending = confirming.has(this.#mail?.id ?? '');
    // the text has no role "status", whose words screen readers leave out where they read line by line
    return html`<span class="icon ${icon}" aria-hidden="true"></span>
      <span class="infobar-text" aria-live="polite">${text}</span>
      <button type="button" class="infobar-confirm button small" ?disabled=${isSending} @click=${question.confirm}>
        ${button}
      </button>
      <button type="button" class="infobar-close button flat small iconOnly" title=${close} aria-label=${close}
        ?disabled=${isSending} @click=${question.dismiss}>
        <span class="icon close" aria-hidden="true"></span>
      </button>`;
  }

  #question(): Question | undefined {
    const mail = this.#mail;
    if (mail?.areImagesSuppressed() && !this.#isPictureless) {
      return {
        icon: 'images',
        text: tr('Images are not displayed to protect you from spam.', 'mail'),
        button: tr('Display images', 'mail'),
        confirm: () => void showPictures(mail),
        dismiss: () => {
          this.#isPictureless = true;
          this.setMail(mail);
        },
      };
    }
    if (!mail?.isReadConfirmationRequired()) return undefined;
    const sender = mail.get('from');
    const text = tr('%1 is asking you to confirm reading this message.', 'mail', { t_args: PLACES });
    return {
      icon: 'markAsRead',
      text: fillPlaces(text, html`<b>${shownName(sender, 150) || shownText(sender.address)}</b>`),
      button: tr('Confirm reading', 'mail'),
      confirm: () => void this.#confirm(mail),
      dismiss: () => void mail.setConfirmed(),
    };
  }

  /** The question stays until the receipt has left. */
  async #confirm(mail: MailModel): Promise<void> {
    const { id } = mail;
    confirming.add(id);
    this.requestUpdate();
    const isSent = await sendReadReceipt(mail);
    confirming.delete(id);
    // the mail may have been loaded anew
    const shown = this.#mail?.id === id ? this.#mail : undefined;
    if (isSent) void (shown ?? mail).setConfirmed();
    if (shown) this.setMail(shown);
  }
}

/** The mails whose receipts are on their way, also while another mail is shown. */
const confirming = new Set<string>();

async function showPictures(mail: MailModel): Promise<void> {
  const isStored = !mail.isReadOnly();
  if ((await mail.enableExternalImages()) && isStored) changeDistributor.fireChangeItemsModified([mail.id]);
}

declare global {
  interface ComponentAliases {
    mailinfobar: InfoBar;
  }
}
