/*
 * Takes the tray watcher's name on the session bus, remembers which program registered an icon,
 * and then acts as the panel's user by calling that program's icon and menu objects.
 * `#watcher.item` links the two halves: a program sets it by registering, `restart` clears it, and
 * the calls for tooltip, click and menu are sent to it, so a test should wait for `hasIcon` first.
 */
import { interface as dbus, Message, type MessageBus, sessionBus, Variant } from '@jellybrick/dbus-next';
import { exportable, MENU_PATH, onBusError } from '../../app/platform/DBusMenu.ts';

const WATCHER = 'org.kde.StatusNotifierWatcher';
const ITEM = 'org.kde.StatusNotifierItem';
const MENU = 'com.canonical.dbusmenu';

type Layout = [id: number, properties: Record<string, Variant | undefined>, children: Variant<Layout>[]];

class Watcher extends dbus.Interface {
  /** The bus name of the program whose icon shows. */
  item: string | undefined;

  RegisterStatusNotifierItem(name: string): void {
    this.item = name;
  }
}
Watcher.configureMembers({ methods: { RegisterStatusNotifierItem: { inSignature: 's' } } });

/** Plays the panel that shows tray icons. */
export class TrayHost {
  readonly #bus: MessageBus;
  readonly #watcher = exportable(new Watcher(WATCHER));

  static async start(busAddress: string): Promise<TrayHost> {
    const host = new TrayHost(sessionBus({ busAddress }));
    await host.restart();
    return host;
  }

  constructor(bus: MessageBus) {
    this.#bus = bus;
    onBusError(bus, () => undefined); // the bus ends with its desktop
    bus.export('/StatusNotifierWatcher', this.#watcher);
  }

  /**
   * The remembered name outlives its program, so the bus is asked whether anyone still owns it.
   */
  async hasIcon(): Promise<boolean> {
    return this.#watcher.item !== undefined && this.isOnBus(this.#watcher.item);
  }

  /** As a panel does that has crashed: it knows no icon afterwards. */
  async restart(): Promise<void> {
    // The entry is cleared while the name is free. Cleared after the request, it could wipe out a
    // program that registers as soon as the name is back. At the first start there is nothing to
    // release, which the bus answers with a code and not an error.
    await this.#bus.releaseName(WATCHER);
    this.#watcher.item = undefined;
    await this.#bus.requestName(WATCHER, 0);
  }

  async isOnBus(name: string): Promise<boolean> {
    const bus = 'org.freedesktop.DBus';
    return Boolean(await this.#call(bus, '/org/freedesktop/DBus', bus, 'NameHasOwner', 's', name));
  }

  async toolTip(): Promise<string> {
    const properties = 'org.freedesktop.DBus.Properties';
    const [tip] = await this.#callAll<Variant<string[]>>(
      this.#watcher.item,
      '/StatusNotifierItem',
      properties,
      'Get',
      'ss',
      ITEM,
      'ToolTip',
    );
    // The tooltip is a struct of icon name, icon pixels, title and text, so index 2 is the title.
    return tip.value[2];
  }

  async clickIcon(): Promise<void> {
    await this.#call(this.#watcher.item, '/StatusNotifierItem', ITEM, 'Activate', 'ii', 0, 0);
  }

  /** All items of the menu and its submenus. */
  async items(): Promise<{ id: number; label: unknown; isEnabled: unknown; isChecked: boolean }[]> {
    // Asks from the root (0), to any depth (-1), for all properties (empty list). The answer is a
    // revision number and the root's layout.
    const [, root] = await this.#callAll<Layout>(this.#watcher.item, MENU_PATH, MENU, 'GetLayout', 'iias', 0, -1, []);
    // Puts each entry before its own children and leaves out the root: File with Open inside, then
    // Quit, gives File, Open, Quit.
    const flatten = ([, , children]: Layout): Layout[] => children.flatMap(({ value }) => [value, ...flatten(value)]);
    return flatten(root).map(([id, given]) => ({
      id,
      label: given.label?.value,
      isEnabled: given.enabled?.value,
      isChecked: given['toggle-state']?.value === 1,
    }));
  }

  async choose(label: string): Promise<void> {
    const item = (await this.items()).find((one) => one.label === label);
    // An entry whose `enabled` property wasn't sent counts as not offered.
    if (!item?.isEnabled) throw new Error(`The tray's menu doesn't offer "${label}".`);
    await this.#call(this.#watcher.item, MENU_PATH, MENU, 'EventGroup', 'a(isvu)', [
      [item.id, 'clicked', new Variant('i', 0), 0],
    ]);
  }

  stop(): void {
    this.#bus.disconnect();
  }

  async #call(...args: Call): Promise<unknown> {
    return (await this.#callAll(...args))[0];
  }

  /**
   * A reply without a body gives an empty list, and `#call` then gives undefined.
   */
  async #callAll<T>(...[destination, path, name, member, signature, ...body]: Call): Promise<T[]> {
    const reply = await this.#bus.call(new Message({ destination, path, interface: name, member, signature, body }));
    return (reply?.body ?? []) as T[]; // what the protocol says of this member
  }
}

type Call = [
  destination: string | undefined,
  path: string,
  name: string,
  member: string,
  signature: string,
  ...body: unknown[],
];
