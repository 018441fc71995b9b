import { Component, type ComponentConfig, type ComponentEvents } from '../Component.ts';
import { media } from '../media.ts';
import { html, nothing } from '../render.ts';
import type { Question } from '../Source.ts';
import './Button.css';

export interface ButtonEvents extends ComponentEvents {
  /** Raised by pointer and keyboard, and by code that acts for the user: Enter, Esc, a menu that mirrors the button. */
  click: [button: Button, event: Event | undefined];
  toggle: [button: Button, pressed: boolean];
  beforepress: Question<[button: Button]>;
  press: [button: Button];
  beforeunpress: Question<[button: Button]>;
  unpress: [button: Button];
  defaultchanged: [button: Button, isDefault: boolean];
}

/** What a button can open: a menu or a popover. */
export interface Opening extends Component {
  readonly isOpen: boolean;
  /** Opens beside the button, or closes what it had opened. */
  toggleBy(invoker: Component, isByKey?: boolean): void;
}

export interface ButtonConfig extends ComponentConfig {
  text?: string;
  /** What a click does; the same as hearing `click`. */
  run?(button: Button, event: Event | undefined): unknown;
  iconCls?: string;
  menu?: Opening;
  /** The button acts, and only its arrow opens the menu. */
  split?: boolean;
  showMenuArrow?: boolean;
  /** Enter in the container presses it. */
  isDefault?: boolean;
  /** Esc in the container presses it. */
  isCancel?: boolean;
  isFlat?: boolean;
  isLight?: boolean;
  isSlim?: boolean;
  /** Shows only its icon while the window is narrow. */
  isResponsive?: boolean;
  /** The tooltip stays when the text shows. */
  tooltipAlways?: boolean;
  enableToggle?: boolean;
  /** Of the buttons of one group in a container only one is pressed. */
  toggleGroup?: string;
  pressed?: boolean;
  /** What the button is called where it has moved into the menu of a full toolbar. */
  overflowText?: string;
  /** Left out of the context menu that mirrors its toolbar. */
  hideInCtxMenu?: boolean;
  /** The click doesn't bubble; true by default. */
  stopPropagation?: boolean;
  /** False leaves it out of the order of the Tab key. */
  isTabStop?: boolean;
  /** Makes it a link to this address. */
  href?: string;
  target?: string;
}

/** From this width of the window on, responsive buttons show their texts. */
const ROOM_FOR_TEXTS = '(min-width: 1000px)';

/** The button of the client: in toolbars, dialogs, message boxes and the navigation. */
export class Button extends Component {
  static override readonly alias: string = 'webmailbutton';
  static override readonly tag: string = 'span';
  static override readonly cls: string = 'webmailButton';
  declare readonly events: ButtonEvents;

  menu: Opening | undefined;
  readonly enableToggle: boolean;
  readonly toggleGroup: string | undefined;

  readonly #config: ButtonConfig;
  #text: string;
  #iconCls: string;
  #tooltip: string;
  #subject = '';
  #pressed: boolean;
  #isOn: boolean | undefined;
  #isDefault: boolean;
  #isCancel: boolean;
  #isResponsive = false;

  constructor(config: ButtonConfig = {}) {
    // a given width holds also where it is less than that of other buttons
    super({ ...config, minWidth: config.minWidth ?? config.width, tooltip: undefined });
    this.#config = config;
    this.#text = config.text ?? '';
    this.#iconCls = config.iconCls ?? '';
    this.#tooltip = config.tooltip ?? '';
    this.#pressed = config.pressed ?? false;
    this.#isDefault = Boolean(config.isDefault && !config.menu && !config.split);
    this.#isCancel = config.isCancel ?? false;
    this.enableToggle = config.enableToggle ?? config.toggleGroup !== undefined;
    this.toggleGroup = config.toggleGroup;
    if (config.run) (this as Button).on('click', config.run);
    if (config.isResponsive) this.makeResponsive();
    if (config.menu) this.setMenu(config.menu);
  }

  /** Gives the button its menu, once. */
  protected setMenu(menu: Opening): void {
    this.menu = this.own(menu);
    this.el.addEventListener('keydown', (event) => this.#onKey(event));
    menu.on('show', () => this.requestUpdate());
    menu.on('hide', () => this.requestUpdate());
  }

  get text(): string {
    return this.#text;
  }

  /** What the button is called in a list of words. */
  get overflowText(): string {
    return this.#config.overflowText ?? (this.#text || this.#tooltip);
  }

  get tooltip(): string {
    return this.#tooltip;
  }

  get hideInCtxMenu(): boolean {
    return this.#config.hideInCtxMenu ?? false;
  }

  get iconCls(): string {
    return this.#iconCls;
  }

  /** Acts by itself, and has a menu beside that. */
  get isSplit(): boolean {
    return Boolean(this.#config.split && this.menu);
  }

  get pressed(): boolean {
    return this.#pressed;
  }

  get isDefault(): boolean {
    return this.#isDefault;
  }

  get isCancel(): boolean {
    return this.#isCancel;
  }

  setText(text: string): void {
    this.#text = text;
    this.requestUpdate();
  }

  setIconCls(iconCls: string): void {
    this.#iconCls = iconCls;
    this.requestUpdate();
  }

  override setTooltip(text: string): void {
    this.#tooltip = text;
    this.requestUpdate();
  }

  /** What it acts on, read aloud after its text: in a list each row has such a button. */
  setSubject(subject: string): void {
    this.#subject = subject;
    this.requestUpdate();
  }

  /** Whether what it switches is on, read aloud: those who see know it by the icon. */
  setOn(isOn: boolean): void {
    this.#isOn = isOn;
    this.requestUpdate();
  }

  setDefault(isDefault = true): void {
    this.#isDefault = isDefault;
    this.requestUpdate();
    this.fire('defaultchanged', this, isDefault);
  }

  setCancel(isCancel = true): void {
    this.#isCancel = isCancel;
    this.requestUpdate();
  }

  /** Shows only its icon while the window is narrow, unless its maker has refused that. */
  makeResponsive(): void {
    if (this.#isResponsive || this.#config.isResponsive === false) return;
    this.#isResponsive = true;
    this.listen(media(ROOM_FOR_TEXTS), 'change', () => this.requestUpdate());
    this.requestUpdate();
  }

  /** Presses a toggle button down, unless a listener refuses. */
  press(): void {
    if (this.#pressed || !this.ask('beforepress', this)) return;
    this.#releaseGroup(true);
    this.toggle(true);
    this.fire('press', this);
  }

  unpress(): void {
    if (!this.#pressed || !this.ask('beforeunpress', this)) return;
    this.toggle(false);
    this.fire('unpress', this);
  }

  /** Sets the pressed state without a question. */
  toggle(pressed = !this.#pressed): void {
    if (pressed === this.#pressed) return;
    if (pressed) this.#releaseGroup(false);
    this.#pressed = pressed;
    this.requestUpdate();
    this.fire('toggle', this, pressed);
  }

  /** Acts as a click of the user; a disabled button does nothing. */
  click(event?: Event): void {
    if (this.#isOff) return;
    if (this.menu && !this.#config.split) {
      this.menu.toggleBy(this, isKeyClick(event));
      return;
    }
    // of a group one button always stays down
    if (this.enableToggle) this.toggle(this.toggleGroup !== undefined || !this.#pressed);
    this.fire('click', this, event);
  }

  override focus(): void {
    this.update();
    this.el.querySelector<HTMLElement>('button, a')?.focus({ preventScroll: true });
  }

  /** Disabled, by itself or by something around it. */
  get #isOff(): boolean {
    return this.el.closest('[data-disabled]') !== null;
  }

  get #isIconOnly(): boolean {
    return !this.#text || Boolean(this.#isResponsive && this.#iconCls && !media(ROOM_FOR_TEXTS).matches);
  }

  protected override template() {
    const { href, menu, showMenuArrow, split, target, tooltipAlways } = this.#config;
    const isIconOnly = this.#isIconOnly;
    const opens = menu ? 'menu' : nothing;
    const isOpen = menu ? String(menu.isOpen) : nothing;
    const hasArrow = showMenuArrow ?? Boolean((menu || split) && this.#text);
    const title = isIconOnly && !(tooltipAlways && this.#tooltip) ? this.#tooltip || this.overflowText : this.#tooltip;
    const inside = html`${this.#iconCls ? html`<span class="icon ${this.#iconCls}" aria-hidden="true"></span>` : nothing}${
      isIconOnly ? nothing : html`<span class="text">${this.#text}</span>`
    }${hasArrow && !split ? html`<span class="icon menuArrow menuBtn" aria-hidden="true"></span>` : nothing}${this.extra()}`;
    const name = isIconOnly ? title : this.#subject && this.#text;
    const tabIndex = this.#config.isTabStop === false || this.disabled ? -1 : 0; // without one, Safari's Tab skips it
    this.#setClasses(isIconOnly);
    return html`${
      href === undefined
        ? html`<button
            type="button"
            tabindex=${tabIndex}
            title=${title || nothing}
            aria-label=${(name && `${name} ${this.#subject}`.trim()) || nothing}
            aria-disabled=${this.#isOff ? 'true' : nothing}
            aria-pressed=${(this.enableToggle ? this.#pressed : this.#isOn) ?? nothing}
            aria-haspopup=${split ? nothing : opens}
            aria-expanded=${split ? nothing : isOpen}
            @click=${this.#onClick}
          >
            ${inside}
          </button>`
        : html`<a href=${href} target=${target ?? nothing} title=${title || nothing} @click=${this.#onClick}>${inside}</a>`
    }${
      split && menu
        ? html`<button
            type="button"
            class="menuArrow split"
            aria-label=${this.overflowText}
            aria-haspopup="menu"
            aria-expanded=${isOpen}
            @click=${this.#onArrow}
          >
            <span class="icon menuArrow" aria-hidden="true"></span>
          </button>`
        : nothing
    }`;
  }

  /** More markup behind the text, such as a counter. */
  protected extra(): ReturnType<typeof html> | typeof nothing {
    return nothing;
  }

  #setClasses(isIconOnly: boolean): void {
    const { isFlat, isLight, isSlim, menu, split } = this.#config;
    const states = {
      noMenu: !menu && !split,
      withIcon: Boolean(this.#iconCls),
      default: this.#isDefault,
      cancel: this.#isCancel,
      flat: Boolean(isFlat),
      light: Boolean(isLight),
      slim: Boolean(isSlim),
      responsiveBtn: this.#isResponsive,
      iconOnly: isIconOnly,
      pressed: this.#pressed,
      menuActive: Boolean(menu?.isOpen),
      splitButton: Boolean(split),
    };
    for (const [name, isOn] of Object.entries(states)) this.el.classList.toggle(name, isOn);
  }

  readonly #onClick = (event: Event): void => {
    if (this.#config.stopPropagation ?? true) event.stopPropagation();
    if (this.#isOff) event.preventDefault();
    this.click(event);
  };

  readonly #onArrow = (event: Event): void => {
    event.stopPropagation();
    if (!this.#isOff) this.menu?.toggleBy(this, isKeyClick(event));
  };

  #onKey(event: KeyboardEvent): void {
    if (event.key !== 'ArrowDown' || event.defaultPrevented || this.#isOff || this.menu?.isOpen) return;
    event.preventDefault();
    this.menu?.toggleBy(this, true);
  }

  /** Releases the pressed button of the same group: with its questions and events when one is pressed by `press`. */
  #releaseGroup(tells: boolean): void {
    if (this.toggleGroup === undefined) return;
    for (const other of this.owner?.parts ?? []) {
      if (!(other instanceof Button) || other === this || other.toggleGroup !== this.toggleGroup) continue;
      if (tells) other.unpress();
      else other.toggle(false);
    }
  }
}

/** Enter and Space arrive as clicks without a press. */
function isKeyClick(event: Event | undefined): boolean {
  return event instanceof MouseEvent && event.isTrusted && event.detail === 0;
}

declare global {
  interface ComponentAliases {
    webmailbutton: Button;
  }
}
