import { IpcEvents } from '../channel.ts';

const { ask, receiveInRender, sendFromRender: send } = IpcEvents;
const PageNotification = globalThis.Notification;
const open = new Map<string, Balloon>();

/**
 * Takes the place of the browser's `Notification`, which names the address of the page below each title. The shell shows
 * it, or the browser where the system has no balloons.
 */
export class Balloon extends EventTarget {
  static requestPermission = (): Promise<NotificationPermission> => PageNotification.requestPermission();

  static get permission(): NotificationPermission {
    return PageNotification.permission;
  }

  readonly #tag: string;
  #fallback: Notification | undefined;

  constructor(title: string, options: NotificationOptions = {}) {
    super();
    this.#tag = options.tag || crypto.randomUUID();
    open.get(this.#tag)?.dispatchEvent(new Event('close')); // this one takes its place
    open.set(this.#tag, this);
    void ask('tray.showBalloon', options.body ?? '', title, this.#tag).then((isShown) => {
      if (isShown) this.dispatchEvent(new Event('show'));
      else this.#showByBrowser(title, options);
    });
  }

  /** As in the browser, it does nothing before the notice is shown. */
  close(): void {
    if (this.#fallback) this.#fallback.close();
    else if (open.get(this.#tag) === this) send('tray.closeBalloon', this.#tag);
  }

  #showByBrowser(title: string, options: NotificationOptions): void {
    open.delete(this.#tag);
    this.#fallback = new PageNotification(title, options);
    for (const name of ['click', 'show', 'error', 'close']) {
      this.#fallback.addEventListener(name, () => this.dispatchEvent(new Event(name)));
    }
  }
}

/** Lets the page's notices be balloons of the shell. */
export function useBalloons(): void {
  Reflect.set(globalThis, 'Notification', Balloon);
  receiveInRender('balloonClicked', (tag) => open.get(tag)?.dispatchEvent(new Event('click')));
  receiveInRender('balloonClosed', (tag) => {
    const balloon = open.get(tag);
    open.delete(tag);
    balloon?.dispatchEvent(new Event('close'));
  });
}
