/*
 * Puts an icon, its menu and notifications on the D-Bus session bus, and turns what comes back
 * into tray events. Two exported objects hold the icon's and the menu's state, which panels read
 * from them; the setters change that state and signal it. Balloons go the other way, as calls to
 * the notification service, whose signals are matched to the caller's ids through a map of
 * numbers. Connecting starts in the constructor and nobody waits for it, so failures end as
 * warnings and isShown stays false.
 */
import { EventEmitter } from 'node:events';
import { interface as dbus, Message, type MessageBus, sessionBus, Variant } from '@jellybrick/dbus-next';
import { DBusMenu, exportable, MENU_PATH, onBusError } from './DBusMenu.ts';
import type { MenuItem } from './menus.ts';
import type { Image, Tray, TrayEvents } from './Platform.ts';

const ITEM_PATH = '/StatusNotifierItem';
const WATCHER = 'org.kde.StatusNotifierWatcher';
const NOTIFICATIONS = 'org.freedesktop.Notifications';
const BUS = 'org.freedesktop.DBus';
/** Some desktops know only these, and show a sign's number as it stands. */
const ESCAPED: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** The icon as panels read it. The members' names are the protocol's. */
class StatusNotifierItem extends dbus.Interface {
  readonly Category = 'Communications';
  readonly Id = 'quorvel';
  readonly Title = 'Quorvel';
  readonly Status = 'Active';
  readonly IconName = '';
  readonly ItemIsMenu = false;
  readonly Menu = MENU_PATH;
  IconPixmap: Image['pixmaps'] = [];
  ToolTip: [icon: string, pixmaps: [], title: string, text: string] = ['', [], '', ''];
  /**
   * A click reaches the tray through this field: the bus calls Activate, which calls whatever
   * LinuxTray has put here.
   */
  onActivate = (): unknown => undefined;

  Activate(): void {
    this.onActivate();
  }

  SecondaryActivate(): void {
    this.onActivate();
  }

  /**
   * The body is empty on purpose: listed under signals below, a call of it sends the signal to the
   * bus. Without that call a panel would keep the picture it has read.
   */
  NewIcon(): void {}

  NewToolTip(): void {}
}

const readable = (signature: string) => ({ signature, access: dbus.ACCESS_READ });

// The signatures must fit the fields' values: a(iiay) is a list of width, height and bytes, just
// as Image.pixmaps has them. The two integers of Activate are a screen position, which the methods
// ignore.
StatusNotifierItem.configureMembers({
  properties: {
    Category: readable('s'),
    Id: readable('s'),
    Title: readable('s'),
    Status: readable('s'),
    IconName: readable('s'),
    IconPixmap: readable('a(iiay)'),
    ToolTip: readable('(sa(iiay)ss)'),
    ItemIsMenu: readable('b'),
    Menu: readable('o'),
  },
  methods: { Activate: { inSignature: 'ii' }, SecondaryActivate: { inSignature: 'ii' } },
  signals: { NewIcon: {}, NewToolTip: {} },
});

/** The tray icon and its balloons on the session bus of a Linux desktop. */
export class LinuxTray extends EventEmitter<TrayEvents> implements Tray {
  /**
   * True only between a successful registration and the loss of the watcher or the bus.
   * SystemPlatform reads it whenever it has to know whether a window can be hidden.
   */
  isShown = false;

  readonly #item = exportable(new StatusNotifierItem('org.kde.StatusNotifierItem'));
  readonly #menu = exportable(new DBusMenu('com.canonical.dbusmenu'));
  readonly #warn: (text: string) => void;
  #bus: MessageBus | undefined;
  /** The numbers that the service has given to the balloons, by their ids. */
  readonly #balloons = new Map<string, number>();

  constructor(warn: (text: string) => void) {
    super();
    this.#warn = warn;
    this.#item.onActivate = () => this.emit('click');
    this.#connect().catch((error) => this.#lose(error));
  }

  setImage(image: Image | undefined): void {
    this.#item.IconPixmap = image?.pixmaps ?? [];
    this.#item.NewIcon();
  }

  setToolTip(text: string): void {
    // The text goes into the title's place, the third; icon name, pictures and description stay
    // empty.
    this.#item.ToolTip = ['', [], text, ''];
    this.#item.NewToolTip();
  }

  setMenu(menu: readonly MenuItem[]): void {
    this.#menu.setItems(menu);
  }

  async showBalloon({ icon, id, text, title }: Parameters<Tray['showBalloon']>[0]): Promise<boolean> {
    const markup = text.replace(/[&<>]/g, (sign) => ESCAPED[sign]); // a balloon's text may hold tags
    const hints = { 'desktop-entry': new Variant('s', 'quorvel') };
    const stays = 0; // until the user or the client closes it
    // The second value names the balloon to replace, and 0 asks for a new one. If the service
    // answers the first call for an id with 7, the next call for that id sends 7 and so changes
    // the same balloon. The order must follow the signature susssasa{sv}i. The action "default" is
    // what a click on the balloon itself invokes.
    const body = ['Quorvel', this.#balloons.get(id) ?? 0, icon, title, markup, ['default', ''], hints, stays];
    try {
      const reply = await this.#notify('Notify', 'susssasa{sv}i', body);
      this.#balloons.set(id, Number(reply?.body[0] ?? 0));
      return reply !== undefined;
    } catch (error) {
      this.#warn(`LinuxTray.showBalloon: ${error}`);
      return false;
    }
  }

  closeBalloon(id: string): void {
    // The entry stays in the map until the service signals NotificationClosed; #receive needs it
    // then to find the id for balloonClose.
    const number = this.#balloons.get(id);
    // the service refuses one that has gone
    if (number !== undefined) this.#notify('CloseNotification', 'u', [number]).catch(() => undefined);
  }

  destroy(): void {
    this.#bus?.disconnect();
  }

  async #connect(): Promise<void> {
    const bus = sessionBus();
    this.#bus = bus;
    onBusError(bus, (error) => this.#lose(error));
    bus.on('message', (message) => this.#receive(message));
    // Both objects are exported before #register, since a panel may read them as soon as it hears
    // of the item.
    bus.export(ITEM_PATH, this.#item);
    bus.export(MENU_PATH, this.#menu);
    // The bus passes on only signals that were asked for. Asking comes before registering, so that
    // a watcher that appears in between isn't missed.
    for (const rule of [`member='NameOwnerChanged',arg0='${WATCHER}'`, `interface='${NOTIFICATIONS}'`]) {
      await this.#call(BUS, '/org/freedesktop/DBus', 'AddMatch', 's', [`type='signal',${rule}`]);
    }
    await this.#register();
  }

  #receive({ body, interface: from, member }: Message): void {
    const [balloon] =
      from === NOTIFICATIONS ? ([...this.#balloons].find(([, number]) => number === body[0]) ?? []) : [];
    // Signals for other programs' notifications arrive here too; their numbers aren't in the map,
    // so they are passed over.
    if (balloon !== undefined && member === 'ActionInvoked') this.emit('balloonClick', balloon);
    if (balloon !== undefined && member === 'NotificationClosed') {
      this.#balloons.delete(balloon);
      this.emit('balloonClose', balloon);
    }
    // the panel has come late, or has started anew
    if (from === BUS && member === 'NameOwnerChanged' && body[0] === WATCHER) {
      this.isShown = false;
      // The body holds the name, its old owner and its new one. Without a new owner the watcher
      // has gone, and there is nothing to register with.
      if (body[2]) void this.#register();
    }
  }

  /**
   * Never rejects, which lets #receive call it without waiting. After a failure a watcher that
   * comes later starts it again.
   */
  async #register(): Promise<void> {
    try {
      await this.#call(WATCHER, '/StatusNotifierWatcher', 'RegisterStatusNotifierItem', 's', [this.#bus?.name]);
      this.isShown = true;
    } catch {
      this.#warn('LinuxTray: no panel shows tray icons; the window is minimised in place of being hidden');
    }
  }

  #notify(member: string, signature: string, body: unknown[]) {
    return this.#call(NOTIFICATIONS, '/org/freedesktop/Notifications', member, signature, body);
  }

  async #call(service: string, path: string, member: string, signature: string, body: unknown[]) {
    return this.#bus?.call(new Message({ destination: service, interface: service, path, member, signature, body }));
  }

  #lose(error: unknown): void {
    this.isShown = false;
    this.#warn(`LinuxTray: no session bus: ${error}`);
  }
}
