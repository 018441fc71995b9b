/** Stands in for the platform's notifications in tests, because a headless browser shows none. */
export class FakeNotification extends EventTarget {
  static permission: NotificationPermission = 'granted';
  static open: FakeNotification[] = [];
  static requestPermission = async (): Promise<NotificationPermission> => FakeNotification.permission;

  constructor(
    readonly title: string,
    readonly options: NotificationOptions,
  ) {
    super();
    FakeNotification.open.push(this);
  }

  /** Raises an event as the platform does. */
  raise(name: 'show' | 'click' | 'close' | 'error'): void {
    this.dispatchEvent(new Event(name));
  }

  close(): void {
    FakeNotification.open = FakeNotification.open.filter((one) => one !== this);
    setTimeout(() => this.raise('close')); // the platform raises it later
  }
}
