import { EventEmitter } from 'node:events';
import { interface as dbus, type Interface, type MessageBus, Variant } from '@jellybrick/dbus-next';
import type { MenuItem } from './menus.ts';

export const MENU_PATH = '/MenuBar';

type Properties = Record<string, Variant>;
type Layout = [id: number, properties: Properties, children: Variant[]];

/** The package's base class gives each instance empty tables, which would hide those of `configureMembers`. */
export function exportable<T extends Interface>(object: T): T {
  delete object.$properties;
  delete object.$methods;
  delete object.$signals;
  return object;
}

/** The package's types leave this event out; unheard, it would end the process. */
export function onBusError(bus: MessageBus, listener: (error: unknown) => void): void {
  EventEmitter.prototype.on.call(bus, 'error', listener);
}

/** A menu as panels read it from the session bus. The capitalised members' names are the protocol's. */
export class DBusMenu extends dbus.Interface {
  readonly Version = 3;
  readonly Status = 'normal';
  readonly TextDirection = 'ltr';

  /** The present items with the ids of their submenus' items; the root is 0. */
  #items = new Map<number, MenuItem & { children?: number[] }>([[0, { children: [] }]]);
  /** An item keeps its id for good: the menu may change between the panel's drawing and the user's click. */
  readonly #ids = new Map<string, number>();
  #shown = '';
  #revision = 1;

  setItems(menu: readonly MenuItem[]): void {
    const shown = JSON.stringify(menu);
    if (shown === this.#shown) return;
    this.#shown = shown;
    this.#items = new Map();
    this.#items.set(0, { children: this.#register(menu, 0) });
    this.LayoutUpdated(++this.#revision);
    this.ItemsPropertiesUpdated(); // panels cache the items by id
  }

  GetLayout(parent: number, depth: number): [revision: number, layout: Layout] {
    return [this.#revision, this.#layoutOf(parent, depth)];
  }

  GetGroupProperties(ids: number[]): [id: number, properties: Properties][] {
    return (ids.length > 0 ? ids : [...this.#items.keys()]).map((id) => [id, this.#propertiesOf(id)]);
  }

  Event(id: number, kind: string): void {
    const item = this.#items.get(id);
    // on the next turn, so that a fault in the action reaches the shell and isn't sent to the panel
    if (kind === 'clicked' && item?.enabled !== false) setImmediate(() => item?.click?.(undefined));
  }

  EventGroup(events: [id: number, kind: string][]): number[] {
    for (const [id, kind] of events) this.Event(id, kind);
    return [];
  }

  AboutToShow(): boolean {
    return false;
  }

  AboutToShowGroup(): [number[], number[]] {
    return [[], []];
  }

  LayoutUpdated(revision: number): [revision: number, parent: number] {
    return [revision, 0];
  }

  ItemsPropertiesUpdated(): [changed: [id: number, properties: Properties][], removed: []] {
    return [this.GetGroupProperties([]), []];
  }

  #register(menu: readonly MenuItem[], parent: number): number[] {
    return menu.map((item, index) => {
      const key = `${parent}/${item.label ?? index}`;
      const id = this.#ids.get(key) ?? this.#ids.size + 1;
      this.#ids.set(key, id);
      this.#items.set(id, { ...item, children: item.submenu && this.#register(item.submenu, id) });
      return id;
    });
  }

  #layoutOf(id: number, depth: number): Layout {
    const children = depth === 0 ? [] : (this.#items.get(id)?.children ?? []);
    const layouts = children.map((child) => this.#layoutOf(child, depth - 1));
    return [id, this.#propertiesOf(id), layouts.map((layout) => new Variant('(ia{sv}av)', layout))];
  }

  #propertiesOf(id: number): Properties {
    const { checked, children, enabled = true, label, visible = true } = this.#items.get(id) ?? { visible: false };
    if (label === undefined && !children) return { type: new Variant('s', 'separator') };
    return {
      label: new Variant('s', (label ?? '').replaceAll('_', '__')),
      enabled: new Variant('b', enabled),
      visible: new Variant('b', visible),
      ...(children && { 'children-display': new Variant('s', 'submenu') }),
      ...(checked !== undefined && {
        'toggle-type': new Variant('s', 'checkmark'),
        'toggle-state': new Variant('i', Number(checked)),
      }),
    };
  }
}

DBusMenu.configureMembers({
  properties: {
    Version: { signature: 'u', access: dbus.ACCESS_READ },
    Status: { signature: 's', access: dbus.ACCESS_READ },
    TextDirection: { signature: 's', access: dbus.ACCESS_READ },
  },
  methods: {
    GetLayout: { inSignature: 'iias', outSignature: 'u(ia{sv}av)' },
    GetGroupProperties: { inSignature: 'aias', outSignature: 'a(ia{sv})' },
    Event: { inSignature: 'isvu' },
    EventGroup: { inSignature: 'a(isvu)', outSignature: 'ai' },
    AboutToShow: { inSignature: 'i', outSignature: 'b' },
    AboutToShowGroup: { inSignature: 'ai', outSignature: 'aiai' },
  },
  signals: { LayoutUpdated: { signature: 'ui' }, ItemsPropertiesUpdated: { signature: 'a(ia{sv})a(ias)' } },
});
