/*
 * Takes the desktop's notification name on a test's session bus and keeps the notices sent there,
 * so that a test can read and click them. The object is exported before the name is requested, so
 * whoever sees the name owned finds something that answers. A click goes back to the sender as
 * signals.
 */
import { interface as dbus, type MessageBus, sessionBus } from '@jellybrick/dbus-next';
import { exportable, onBusError } from '../../app/platform/DBusMenu.ts';

const NAME = 'org.freedesktop.Notifications';

export interface ShownNotice {
  title: string;
  text: string;
}

class Notices extends dbus.Interface {
  readonly shown = new Map<number, ShownNotice>();
  #last = 0;

  Notify(_app: string, replaced: number, _icon: string, title: string, text: string): number {
    // An id other than 0 overwrites that notice; 0 takes the next number, so two new notices get 1
    // and 2.
    const id = replaced || ++this.#last;
    this.shown.set(id, { title, text });
    return id;
  }

  CloseNotification(id: number): void {
    this.shown.delete(id);
    this.NotificationClosed(id, 3);
  }

  /**
   * For a signal, the returned array becomes its body.
   */
  ActionInvoked(id: number, action: string): [number, string] {
    return [id, action];
  }

  NotificationClosed(id: number, reason: number): [number, number] {
    return [id, reason];
  }
}
Notices.configureMembers({
  methods: {
    Notify: { inSignature: 'susssasa{sv}i', outSignature: 'u' },
    CloseNotification: { inSignature: 'u' },
  },
  signals: { ActionInvoked: { signature: 'us' }, NotificationClosed: { signature: 'uu' } },
});

/** Plays the desktop's notification service. */
export class NoticeHost {
  readonly #bus: MessageBus;
  readonly #notices = exportable(new Notices(NAME));

  static async start(busAddress: string): Promise<NoticeHost> {
    const host = new NoticeHost(sessionBus({ busAddress }));
    await host.#bus.requestName(NAME, 0);
    return host;
  }

  constructor(bus: MessageBus) {
    this.#bus = bus;
    onBusError(bus, () => undefined); // the bus ends with its desktop
    bus.export('/org/freedesktop/Notifications', this.#notices);
  }

  get shown(): ShownNotice[] {
    // A replaced notice keeps its place, since a Map keeps the order of first insertion.
    return [...this.#notices.shown.values()];
  }

  click(text: string): void {
    const [id] = [...this.#notices.shown].find(([, notice]) => notice.text === text) ?? [];
    if (id === undefined) throw new Error(`No notice says "${text}".`);
    this.#notices.ActionInvoked(id, 'default');
    this.#notices.CloseNotification(id);
  }

  stop(): void {
    this.#bus.disconnect();
  }
}
