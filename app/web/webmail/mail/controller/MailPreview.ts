import type { LazyPart } from '../../../ui/LazyPart.ts';
import { Timer } from '../../../ui/timers.ts';
import { holdBack } from '../../../ui/unasked.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { EmailPreview } from '../reading/EmailPreview.ts';

/** The mail is drawn before anything else is done for it. */
const REFRESH_DELAY = 50;

/** Shows mails in a reading view: loads them, and drops outdated answers. */
export class MailPreview {
  /** The mail that is shown or being loaded. */
  #wanted: MailModel | undefined;
  readonly #refresh = new Timer();
  readonly #view: LazyPart<EmailPreview>;
  readonly #failed: () => void;

  /** `failed`: the mail that was asked for last can't be shown. */
  constructor(view: LazyPart<EmailPreview>, failed: () => void) {
    this.#view = view;
    this.#failed = failed;
  }

  /**
   * Shows a mail. One that was loaded before shows at once, and is then updated from the server. After an unasked change
   * the next press may still be meant for the mail that was here, and perhaps nobody sees this one yet.
   */
  async show(mail: MailModel, isUnasked = false): Promise<void> {
    if (mail === this.#wanted) return;
    this.#wanted = mail;
    this.#refresh.cancel();
    const view = this.#view.part;
    if (view && isUnasked) holdBack(view.el);
    if (view && isLoaded(mail)) {
      view.read(mail, isUnasked);
      this.#refresh.restart(REFRESH_DELAY, () => void mail.load());
      return;
    }
    view?.showLoading();
    const [{ successful }, shown] = await Promise.all([mail.load(), this.#view.loadMasked()]).catch((error) => {
      if (mail === this.#wanted) this.#giveUp();
      throw error; // the window reports code that can't be loaded
    });
    if (mail !== this.#wanted) return;
    if (successful) shown.read(mail, isUnasked);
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
  }

  #giveUp(): void {
    this.clear();
    this.#failed();
  }
}

/** Whether the text is here, so that the mail can be shown without a wait. */
export function isLoaded(mail: MailModel): boolean {
  return mail.get('received') !== undefined;
}
