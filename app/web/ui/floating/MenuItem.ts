import { Component, type ComponentConfig, type ComponentEvents } from '../Component.ts';
import { html, type Markup, nothing } from '../render.ts';

export interface MenuItemEvents extends ComponentEvents {
  /** Raised before the menu closes. */
  click: [item: MenuItem, event: Event | undefined];
  checkchange: [item: MenuItem, checked: boolean];
}

/** What a menu item needs of its submenu. */
export interface Submenu extends Component {
  readonly isOpen: boolean;
}

export interface MenuItemConfig extends ComponentConfig {
  text?: Markup;
  /** What a choice does; the same as hearing `click`. */
  run?(item: MenuItem, event: Event | undefined): unknown;
  iconCls?: string;
  /** The keys that do the same, as they are shown at the end of the row. The item doesn't listen for them. */
  shortcut?: string;
  /** True or false make it an item that can be ticked. */
  checked?: boolean;
  /** Of the items of one group only one is ticked. */
  group?: string;
  /** Opens beside the item. */
  menu?: Submenu;
  /** Makes it a link to this address. */
  href?: string;
  target?: string;
  /** Names the entries below it, and can't be chosen. */
  isHeading?: boolean;
  /** The menu stays open after a choice. */
  staysOpen?: boolean;
  /** The value of the choice. */
  value?: unknown;
}

/** An entry of a menu: a command, a choice, a link or the way to a further menu. */
export class MenuItem extends Component {
  static override readonly alias: string = 'menuitem';
  static override readonly cls: string = 'menuItem';
  declare readonly events: MenuItemEvents;

  readonly menu: Submenu | undefined;
  readonly value: unknown;
  readonly group: string | undefined;
  readonly isHeading: boolean;
  readonly staysOpen: boolean;
  readonly shortcut: string | undefined;
  readonly #target: string | undefined;
  #text: Markup;
  #iconCls: string;
  #checked: boolean | undefined;
  #href: string | undefined;

  constructor(config: MenuItemConfig = {}) {
    super(config);
    this.#text = config.text ?? '';
    this.#iconCls = config.iconCls ?? '';
    this.#checked = config.checked;
    this.#href = config.href;
    this.#target = config.target;
    this.value = config.value;
    this.shortcut = config.shortcut;
    this.group = config.group;
    this.isHeading = config.isHeading ?? false;
    this.staysOpen = config.staysOpen ?? false;
    this.menu = config.menu && this.own(config.menu);
    if (config.run) (this as MenuItem).on('click', config.run);
    this.menu?.on('show', () => this.requestUpdate());
    this.menu?.on('hide', () => this.requestUpdate());
    if (this.isHeading) this.el.classList.add('heading');
    else this.el.tabIndex = -1;
  }

  get text(): Markup {
    return this.#text;
  }

  get iconCls(): string {
    return this.#iconCls;
  }

  get checked(): boolean {
    return this.#checked ?? false;
  }

  get canBeChosen(): boolean {
    return !this.hidden && !this.disabled && !this.isHeading;
  }

  setText(text: Markup): void {
    this.#text = text;
    this.requestUpdate();
  }

  setIconCls(iconCls: string): void {
    this.#iconCls = iconCls;
    this.requestUpdate();
  }

  setHref(href: string | undefined): void {
    this.#href = href;
    this.requestUpdate();
  }

  setChecked(checked: boolean, isSilent = false): void {
    if (checked === this.#checked) return;
    if (checked && this.group !== undefined) {
      for (const other of this.owner?.parts ?? []) {
        if (other instanceof MenuItem && other !== this && other.group === this.group)
          other.setChecked(false, isSilent);
      }
    }
    this.#checked = checked;
    this.requestUpdate();
    if (!isSilent) this.fire('checkchange', this, checked);
  }

  /** Acts as a choice of the user does; the menu around it then closes. */
  choose(event?: Event): void {
    // of a group one item always stays ticked
    if (this.#checked !== undefined) this.setChecked(this.group !== undefined || !this.#checked);
    this.fire('click', this, event);
  }

  protected override template() {
    const isTicked = this.#checked !== undefined;
    this.el.setAttribute('role', this.isHeading ? 'presentation' : isTicked ? this.#tickRole : 'menuitem');
    this.#set('aria-checked', isTicked ? String(this.#checked) : undefined);
    this.#set('aria-haspopup', this.menu ? 'menu' : undefined);
    this.#set('aria-expanded', this.menu ? String(this.menu.isOpen) : undefined);
    const inside = html`${
      isTicked ? html`<span class="menuIcon menuTick" aria-hidden="true"></span>` : nothing
    }${this.#iconCls ? html`<span class="icon menuIcon ${this.#iconCls}" aria-hidden="true"></span>` : nothing}<span
        class="menuText"
        >${typeof this.#text === 'string' ? html`<bdi>${this.#text}</bdi>` : this.#text}</span
      >${this.shortcut ? html`<kbd class="menuShortcut">${this.shortcut}</kbd>` : nothing}${this.menu ? html`<span class="icon submenu" aria-hidden="true"></span>` : nothing}`;
    if (this.#href === undefined) return html`${inside}`;
    return html`<a class="menuLink" href=${this.#href} target=${this.#target ?? nothing} tabindex="-1">${inside}</a>`;
  }

  get #tickRole(): string {
    return this.group === undefined ? 'menuitemcheckbox' : 'menuitemradio';
  }

  #set(name: string, value: string | undefined): void {
    if (value === undefined) this.el.removeAttribute(name);
    else this.el.setAttribute(name, value);
  }
}

declare global {
  interface ComponentAliases {
    menuitem: MenuItem;
  }
}
