import type { LazyPart } from '../../../ui/LazyPart.ts';
import { Timer } from '../../../ui/timers.ts';
import { holdBack } from '../../../ui/unasked.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { EmailPreview } from '../reading/EmailPreview.ts';

/** The mail is drawn before anything else is done for it. */
const REFRESH_DELAY = 50;

/**
 * Shows mails in a reading view: loads them, drops outdated answers, and marks a mail as read after the user has seen
 * it for a while.
 */
export class MailPreview {
  /** The mail that is shown or being loaded. */
  #wanted: MailModel | undefined;
  #toBeMarked: MailModel | undefined;
  readonly #refresh = new Timer();
  readonly #marking = new Timer(() => this.#markAsRead());
  readonly #view: LazyPart<EmailPreview>;
  readonly #failed: () => void;

  /** `failed`: the mail that was asked for last can't be shown. */
  constructor(view: LazyPart<EmailPreview>, failed: () => void) {
    this.#view = view;
    this.#failed = failed;
  }

  /**
   * Shows a mail. One that was loaded before shows at once, and is then updated from the server. After an unasked change
   * the next press may still be meant for the mail that was here.
   */
  async show(mail: MailModel, isUnasked = false): Promise<void> {
    if (mail === this.#wanted) return;
    this.#wanted = mail;
    this.#refresh.cancel();
    const view = this.#view.part;
    if (view && isUnasked) holdBack(view.el);
    if (view && isLoaded(mail)) {
      this.#put(view, mail);
      this.#refresh.restart(REFRESH_DELAY, () => void mail.load());
      return;
    }
    view?.showLoading();
    const [{ successful }, shown] = await Promise.all([mail.load(), this.#view.loadMasked()]).catch((error) => {
      if (mail === this.#wanted) this.#giveUp();
      throw error; // the window reports code that can't be loaded
    });
    if (mail !== this.#wanted) return;
    if (successful) this.#put(shown, mail);
    else this.#giveUp();
  }

  /** Shows no mail; one that was shown long enough is still marked as read. */
  clear(): void {
    this.#wanted = undefined;
    this.#refresh.cancel();
    this.#view.part?.setModel(undefined);
  }

  destroy(): void {
    this.#refresh.destroy();
    this.#marking.destroy();
  }

  #giveUp(): void {
    this.clear();
    this.#failed();
  }

  #put(view: EmailPreview, mail: MailModel): void {
    view.setData(mail);
    this.#marking.cancel();
    if (!mail.isUnread() || mail.isReadOnly() || !settings.get('webmail.mailMarkAsRead')) return;
    this.#toBeMarked = mail;
    const delay = settings.get('webmail.mailMarkAsReadDelay') ?? -1;
    if (delay === 0) this.#markAsRead();
    else if (delay > 0) this.#marking.restart(delay);
  }

  #markAsRead(): void {
    const mail = this.#toBeMarked;
    // it may have been moved or deleted since
    if (mail && mail.stores.length > 0) mail.markAsRead();
  }
}

/** Whether the text is here, so that the mail can be shown without a wait. */
export function isLoaded(mail: MailModel): boolean {
  return mail.get('received') !== undefined;
}
