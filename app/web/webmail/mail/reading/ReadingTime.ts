import { Source } from '../../../ui/Source.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import type { MailModel } from '../data/MailModel.ts';
import { mailWrites } from '../data/MailWrites.ts';
import type { EmailPreview } from './EmailPreview.ts';

/** Marks a mail as read after the user has seen it for a while. */
export class ReadingTime extends Source {
  readonly #view: EmailPreview;
  readonly #marking = this.timer();
  #waiting = new AbortController();

  constructor(view: EmailPreview) {
    super();
    this.#view = view;
    this.own(() => this.#waiting.abort());
  }

  /** The view shows another mail. If that came unasked, its time begins with what the user does next in the module. */
  restart(mail: MailModel, isUnasked: boolean): void {
    this.#marking.cancel();
    this.#waiting.abort();
    if (!isUnasked) {
      this.#begin(mail);
      return;
    }
    this.#waiting = new AbortController();
    const { signal } = this.#waiting;
    for (const name of ['keydown', 'pointerdown', 'pointermove']) {
      const begin = () => {
        if (!this.#view.live) return; // behind the composer
        this.#waiting.abort();
        if (this.#view.getModel() === mail) this.#begin(mail);
      };
      this.#view.el.closest('.module')?.addEventListener(name, begin, { capture: true, signal });
    }
  }

  #begin(mail: MailModel): void {
    const delay = settings.get('webmail.mailMarkAsReadDelay') ?? -1;
    if (!mail.isUnread() || mail.isReadOnly() || !settings.get('webmail.mailMarkAsRead') || delay < 0) return;
    // it may have been moved or deleted since, and the view keeps it until it has the next one
    const mark = () => mail.stores.length > 0 && !mailWrites.isLeaving(mail.id) && mail.markAsRead();
    if (delay === 0) mark();
    else this.#marking.restart(delay, mark);
  }
}
