import { Source, type SourceEvents } from '../../../../ui/Source.ts';

export interface NotificationEvents extends SourceEvents {
  click: [notification: Notification];
  show: [notification: Notification];
  /** The platform shows nothing: the permission is missing. */
  error: [notification: Notification];
  close: [notification: Notification];
}

export interface NotificationConfig {
  title: string;
  body: string;
  icon?: string;
  /** A later notification with the same id takes the place of this one. */
  id?: string;
}

const EVENTS = ['click', 'show', 'error', 'close'] as const;

/** A notification of the platform, outside the page. It stays until the user or the client closes it. */
export class Notification extends Source {
  static readonly PERMISSION_GRANTED = 'granted';
  static readonly PERMISSION_DENIED = 'denied';
  /** The user hasn't been asked yet. */
  static readonly PERMISSION_DEFAULT = 'default';

  declare readonly events: NotificationEvents;

  readonly id: string | undefined;
  readonly #shown: globalThis.Notification;
  #isClosed = false;

  static isSupported(): boolean {
    return typeof globalThis.Notification === 'function';
  }

  static getPermission(): NotificationPermission {
    return Notification.isSupported() ? globalThis.Notification.permission : Notification.PERMISSION_DEFAULT;
  }

  static isPermissionGranted(): boolean {
    return Notification.getPermission() === Notification.PERMISSION_GRANTED;
  }

  /** Asks the user; `callback` runs after the answer and reads it by `getPermission`. */
  static requestPermission(callback?: () => void, scope?: unknown): void {
    const asked = Notification.isSupported() ? globalThis.Notification.requestPermission() : Promise.resolve();
    const done = () => callback?.call(scope);
    asked.then(done, done);
  }

  constructor({ title, body, icon = '', id }: NotificationConfig) {
    super();
    if (!Notification.isSupported()) throw new Error('Notifications are not supported.');
    this.id = id;
    this.#shown = new globalThis.Notification(title, { body, icon, tag: id, dir: 'auto', requireInteraction: true });
    // the platform ignores `close` until the notice is shown
    this.#shown.addEventListener('show', () => this.#isClosed && this.#shown.close());
    for (const name of EVENTS) this.#shown.addEventListener(name, () => this.fire(name, this));
  }

  close(): void {
    this.#isClosed = true;
    this.#shown.close();
  }
}
