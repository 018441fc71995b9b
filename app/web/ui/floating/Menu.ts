import { Separator } from '../buttons/Separator.ts';
import { Component, componentOf } from '../Component.ts';
import { environment } from '../environment.ts';
import { TypeAhead } from '../lists/TypeAhead.ts';
import { FloatingPanel, type FloatingPanelConfig, type FloatingPanelEvents } from './FloatingPanel.ts';
import './Menu.css';
import { MenuItem, type MenuItemConfig } from './MenuItem.ts';
import type { Side } from './placement.ts';

export interface MenuEvents extends FloatingPanelEvents {
  /** A choice, or without item a click beside the entries. Raised before the menu hides. */
  click: [menu: Menu, item: MenuItem | undefined, event: Event | undefined];
}

/** An item, what it is made of, any other component, or a separator. */
export type MenuEntry = Component | MenuEntryConfig | '-';
export interface MenuEntryConfig extends Omit<MenuItemConfig, 'menu'> {
  menu?: Menu | readonly MenuEntry[];
}

export interface MenuConfig extends Omit<FloatingPanelConfig, 'items'> {
  items?: readonly MenuEntry[];
  /** Has the pointer of a popover. */
  hasPointer?: boolean;
}

/**
 * A menu: `showBy(button)`, `showAt([x, y])`, or as the `menu` of a button. It is kept for the next time, closes with a
 * choice and with a press elsewhere, and doesn't open while it has nothing to show.
 */
export class Menu extends FloatingPanel {
  static override readonly alias: string = 'wmmenu';
  static override readonly cls: string = 'panel floatingPanel wmmenu';
  static override readonly autoFocus: boolean = false;
  static override readonly anchors: Readonly<Record<Side, string>> = {
    bottom: 'tl-bl',
    top: 'bl-tl',
    right: 'tl-tr',
    left: 'tr-tl',
  };
  declare readonly events: MenuEvents;

  readonly #opening = this.timer();
  #active: MenuItem | undefined;
  readonly #typeAhead = new TypeAhead<MenuItem>(this.timer(), nameOf);

  constructor({ hasPointer = false, items = [], ...config }: MenuConfig = {}) {
    super({ disablePointer: !hasPointer, ...config, items: items.map(toComponent) }, 'hide');
    this.el.setAttribute('role', 'menu');
    this.el.ariaLabel = environment.texts.more; // a context menu belongs to no button that could name it
    this.el.addEventListener('click', (event) => this.#clicked(event));
    this.el.addEventListener('pointermove', (event) => this.#pointed(event));
    this.el.addEventListener('pointerleave', () => {
      if (!this.#hasOpenSubmenu && !isTyping()) this.setActiveItem(undefined);
    });
  }

  /** The entry that the menu begins with, scrolled into view. */
  setActiveItem(item: MenuItem | undefined): void {
    this.#active?.el.classList.remove('active');
    this.#active = item;
    item?.el.classList.add('active');
    if (this.isOpen) this.#showActive();
  }

  activateFirstItem(): void {
    this.#stopAt(0);
  }

  override focus(): void {
    if (this.#active) this.#showActive();
    else this.el.focus({ preventScroll: true });
  }

  override hide(): void {
    this.#opening.cancel();
    super.hide();
    this.setActiveItem(undefined);
  }

  /** Opened by a key, it begins with its first entry. */
  override toggleBy(invoker: Component, isByKey = false): void {
    const button = invoker.el.querySelector('button') ?? invoker.el;
    this.el.ariaLabel = button.ariaLabel || button.textContent?.trim() || this.el.ariaLabel;
    super.toggleBy(invoker);
    if (isByKey && this.isOpen && !this.#active) this.activateFirstItem();
  }

  protected override get gap(): number {
    return this.#parent ? 0 : 4;
  }

  protected override mayOpen(): boolean {
    if (!super.mayOpen()) return false;
    this.#tidySeparators();
    return this.items.some((item) => !item.hidden && !(item instanceof Separator));
  }

  /** A separator is seen only between two entries; of several in a row it is the last one. */
  #tidySeparators(): void {
    let isAfterEntry = false;
    let separator: Separator | undefined;
    for (const item of this.items) {
      if (item.hidden) continue;
      if (item instanceof Separator) {
        item.el.classList.add('surplus');
        separator = item;
        continue;
      }
      if (isAfterEntry) separator?.el.classList.remove('surplus');
      separator = undefined;
      isAfterEntry = true;
    }
  }

  #clicked(event: Event): void {
    const item = this.#itemAt(event.target);
    if (item && !item.canBeChosen) return;
    if (item?.menu) {
      const isPointed = event instanceof MouseEvent && event.detail > 0;
      this.#openSubmenu(item, !isPointed);
      if (isPointed) item.menu.focus(); // a blank that is typed on chooses nothing
    } else if (item) this.#choose(item, event);
    else if (this.#isBeside(event.target)) this.fire('click', this, undefined, event);
  }

  #choose(item: MenuItem, event: Event): void {
    item.choose(event);
    if (this.destroyed) return;
    this.fire('click', this, item, event);
    if (!item.staysOpen) this.#root.close();
  }

  /** The menu from which this one is opened. */
  get #parent(): Menu | undefined {
    const menu = this.owner instanceof MenuItem ? this.owner.owner : undefined;
    return menu instanceof Menu ? menu : undefined;
  }

  get #root(): Menu {
    return this.#parent ? this.#parent.#root : this;
  }

  #pointed(event: PointerEvent): void {
    const item = this.#itemAt(event.target);
    const parent = this.#parent;
    if (parent) parent.#reached(this);
    // a field among the entries keeps the focus
    if (item === this.#active || event.pointerType === 'touch' || isTyping()) return;
    this.setActiveItem(item?.canBeChosen ? item : undefined);
    // with a delay, so that the pointer can cross other entries on its way to an open submenu
    this.#opening.restart(200, () => {
      this.#closeSubmenus(item);
      if (item?.menu && item.canBeChosen) this.#openSubmenu(item, false);
    });
  }

  /** The pointer has arrived in a submenu, perhaps across other entries. */
  #reached(submenu: Menu): void {
    this.#opening.cancel();
    if (submenu.owner instanceof MenuItem && submenu.owner !== this.#active) this.setActiveItem(submenu.owner);
  }

  get #hasOpenSubmenu(): boolean {
    return this.items.some((item) => item instanceof MenuItem && item.menu?.isOpen);
  }

  protected override onKeyDown(event: KeyboardEvent): void {
    if (isTyping() && event.key !== 'Escape') return;
    const item = this.#active;
    const isWord = this.#typeAhead.takes(event, item);
    if (!isWord && (event.ctrlKey || event.altKey || event.metaKey)) return;
    const use: Record<string, (() => void) | undefined> = {
      ArrowDown: () => this.#step(1),
      ArrowUp: () => this.#step(-1),
      Home: () => this.#stopAt(0),
      End: () => this.#stopAt(-1),
      ArrowRight: item?.menu && (() => this.#openSubmenu(item)),
      ArrowLeft: this.#parent && (() => this.close()),
      Enter: item && (() => this.#enter(item, event)),
      ' ': item && (() => this.#enter(item, event)),
      Escape: () => this.close(),
      Tab: () => this.#root.close(),
    };
    const act = isWord ? () => this.setActiveItem(this.#typeAhead.find(this.#choices)) : use[event.key];
    if (!act) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  }

  #enter(item: MenuItem, event: Event): void {
    const link = item.el.querySelector('a');
    if (link) link.click();
    else if (item.menu) this.#openSubmenu(item);
    else this.#choose(item, event);
  }

  get #choices(): MenuItem[] {
    return this.items.filter((item): item is MenuItem => item instanceof MenuItem && item.canBeChosen);
  }

  /** Up and down also stop at a row of choices, such as a palette, which handles its other keys itself. */
  get #stops() {
    return this.items.filter((item) => (item instanceof MenuItem ? item.canBeChosen : isRowOfChoices(item)));
  }

  #step(way: 1 | -1): void {
    const stops = this.#stops;
    const current = this.#active ?? this.#entryAt(document.activeElement);
    const at = current ? stops.indexOf(current) : -1;
    this.#stopAt(at < 0 && way === -1 ? -1 : (at + way) % stops.length);
  }

  /** A negative place counts from the end. */
  #stopAt(place: number): void {
    const stop = this.#stops.at(place);
    if (!stop) return;
    this.setActiveItem(stop instanceof MenuItem ? stop : undefined);
    if (!(stop instanceof MenuItem)) stop.focus();
  }

  #openSubmenu(item: MenuItem, takesFocus = true): void {
    const { menu } = item;
    if (!(menu instanceof Menu)) return;
    this.#opening.cancel();
    this.#closeSubmenus(item);
    this.setActiveItem(item);
    menu.alignOrder = ['right', 'left', 'bottom', 'top'];
    if (!menu.isOpen) menu.showBy(item, undefined, [0, -4]); // the first entry of the submenu is level with this item
    if (takesFocus) menu.#stopAt(0);
    else item.el.focus({ preventScroll: true });
  }

  #closeSubmenus(except?: MenuItem): void {
    for (const item of this.items) if (item instanceof MenuItem && item !== except) item.menu?.hide();
  }

  #showActive(): void {
    const { el } = this.#active ?? this;
    el.focus({ preventScroll: true });
    if (el !== this.el) el.scrollIntoView({ block: 'nearest' });
  }

  #itemAt(node: EventTarget | null): MenuItem | undefined {
    const entry = this.#entryAt(node);
    return entry instanceof MenuItem ? entry : undefined;
  }

  #entryAt(node: EventTarget | null): Component | undefined {
    return this.items.find((item) => node instanceof Node && item.el.contains(node));
  }

  #isBeside(node: EventTarget | null): boolean {
    return componentOf(node as Node) === this || this.#entryAt(node) instanceof Separator;
  }
}

function toComponent(entry: MenuEntry): Component {
  if (entry === '-') return new Separator();
  if (entry instanceof Component) return entry;
  const { menu, ...config } = entry;
  if (!menu) return new MenuItem(config);
  return new MenuItem({ ...config, menu: menu instanceof Menu ? menu : new Menu({ items: menu }) });
}

/** Without its shortcut. */
function nameOf({ el }: MenuItem): string {
  return el.querySelector('.menuText')?.textContent ?? '';
}

function isRowOfChoices({ disabled, el, hidden }: Component): boolean {
  return !hidden && !disabled && el.querySelector('[role=menuitemradio]') !== null;
}

function isTyping(): boolean {
  return document.activeElement instanceof HTMLElement && document.activeElement.matches('input, textarea');
}

declare global {
  interface ComponentAliases {
    wmmenu: Menu;
  }
}
