import { Source } from '../../../../ui/Source.ts';
import { tr } from '../../../locale/translate.ts';
import { MAIL_NOTIFICATION_DURATION } from './DesktopNotification.ts';
import type { NotificationData } from './NotificationData.ts';

/** What `notification.html` and the window that opens it agree on. */
export interface PopUpWindow extends Window {
  iAmReady?: boolean;
  /** The page calls it when it becomes ready. */
  notificationListener?(): void;
  /** The page calls it when its window closes. */
  closeHandler?(): void;
}

/** A pointer that stays longer than this has read the notice, which then closes soon after it leaves. Milliseconds. */
const READ_AFTER = 1000;
const CLOSE_AFTER_READING = 200;
const HIGHLIGHT_TIME = 1000;
const LOOK_INTERVAL = 100;

/** One notice in a pop-up window. It ends when the window closes, and its timers with it. */
export class PopUp extends Source {
  readonly #closeTimer = this.timer(() => this.close());
  #isFilled = false;
  #firstHover: number | undefined;

  constructor(
    readonly data: NotificationData,
    readonly popUpWindow: PopUpWindow,
  ) {
    super();
    popUpWindow.notificationListener = () => this.#look();
    // the browser may drop that function when the page arrives, and a window that is closed before reports nothing
    this.every(LOOK_INTERVAL, () => this.#look());
    this.#look();
    if (data.category === 'mails') this.#closeTimer.restart(MAIL_NOTIFICATION_DURATION);
  }

  /** With `removeCallback` the notice's callbacks don't run. */
  close(removeCallback = false): void {
    if (this.destroyed) return;
    this.destroy();
    this.popUpWindow.close();
    if (!removeCallback) this.data.onClose?.call(this.data.scope, this.data.id);
  }

  #look(): void {
    if (this.popUpWindow.closed) this.close();
    else if (this.popUpWindow.iAmReady && !this.#isFilled && !this.destroyed) this.#fill();
  }

  #fill(): void {
    this.#isFilled = true;
    this.popUpWindow.closeHandler = () => this.close();
    const { body = '', category, id, onClick, scope, title = '' } = this.data;
    const page = this.popUpWindow.document;
    const [windowTitle, buttonText] = textsFor(category);
    page.title = windowTitle;
    page.documentElement.lang = document.documentElement.lang;
    // strangers write titles and bodies: they are text, never markup
    page.getElementById('notification-title')?.replaceChildren(title);
    page.getElementById('notification-message')?.replaceChildren(body);
    const button = page.getElementById('notification-button');
    if (button) {
      button.textContent = buttonText;
      button.hidden = false;
      this.listen(button, 'click', (event) => {
        event.preventDefault();
        this.close(true);
        onClick?.call(scope, id);
      });
    }
    if (category === 'mails') this.#watchPointer(page.documentElement);
    this.after(HIGHLIGHT_TIME, () => page.body.animate({ backgroundColor: ['#f6f052', '#f5f5f5'] }, HIGHLIGHT_TIME));
    this.popUpWindow.focus();
  }

  #watchPointer(page: HTMLElement): void {
    this.listen(page, 'mouseenter', () => {
      this.#closeTimer.cancel();
      this.#firstHover ??= Date.now();
    });
    this.listen(page, 'mouseleave', () => {
      const isRead = this.#firstHover !== undefined && Date.now() - this.#firstHover > READ_AFTER;
      this.#closeTimer.restart(isRead ? CLOSE_AFTER_READING : MAIL_NOTIFICATION_DURATION);
    });
  }
}

function textsFor(category: NotificationData['category']): [windowTitle: string, button: string] {
  if (category === 'mails')
    return [
      tr('Halvern Quorvel® new mail', 'notification'),
      tr('Show', 'notification', { t_comment: 'a verb: open what the notice is about' }),
    ];
  if (category === 'reminders') return [tr('Halvern Quorvel® reminder', 'notification'), tr('Show', 'notification')];
  return [tr('Halvern Quorvel®', 'common'), tr('Close', 'common')];
}
