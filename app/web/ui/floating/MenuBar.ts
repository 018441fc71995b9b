import { Component, type ComponentConfig } from '../Component.ts';
import { html } from '../render.ts';
import { layer } from './layer.ts';
import { Menu, type MenuEntry } from './Menu.ts';
import './MenuBar.css';

export interface BarMenu {
  text: string;
  /** Plain entries, not components: the menu is made anew whenever it opens. */
  items: readonly MenuEntry[];
}

export interface MenuBarConfig extends ComponentConfig {
  menus?: readonly BarMenu[];
  /** The bar's name for screen readers. */
  label?: string;
}

/**
 * A row of menus at the top of a window. It is no stop of the Tab key: its owner calls `toggleFocus` for Alt or F10.
 * When a command runs, the focus is back where it was before, so that the command finds the user's selection.
 */
export class MenuBar extends Component {
  static override readonly alias: string = 'menubar';
  static override readonly cls: string = 'menuBar';

  #menus: readonly BarMenu[];
  #open: { index: number; menu: Menu } | undefined;
  #focusBefore: Element | null = null;

  constructor({ label, menus = [], ...config }: MenuBarConfig = {}) {
    super(config);
    this.#menus = menus;
    this.el.setAttribute('role', 'menubar');
    if (label) this.el.setAttribute('aria-label', label);
    this.el.addEventListener('keydown', (event) => this.#onKeyDown(event));
    this.listen(window, 'blur', () => this.#open?.menu.close());
  }

  /** Whether the keys go to the bar or one of its menus. */
  get isActive(): boolean {
    return layer.isWithin(this, document.activeElement);
  }

  /** A menu that is open shows its new entries at once. */
  setMenus(menus: readonly BarMenu[]): void {
    this.#menus = menus;
    this.update();
    if (this.#open) this.#show(this.#open.index, false);
  }

  toggleFocus(): void {
    if (this.isActive) this.#leave();
    else this.#focusTitle(0);
  }

  protected override template() {
    return html`${this.#menus.map(
      ({ text }, index) =>
        html`<button
          type="button"
          role="menuitem"
          tabindex="-1"
          aria-haspopup="menu"
          aria-expanded=${index === this.#open?.index}
          @mousedown=${(event: MouseEvent) => this.#onPress(event, index)}
          @click=${(event: MouseEvent) => event.detail === 0 && this.#show(index, true)}
          @pointermove=${() => this.#open && this.#open.index !== index && this.#show(index, false)}
        >${text}</button>`,
    )}`;
  }

  get #titles(): HTMLElement[] {
    return [...this.el.querySelectorAll('button')];
  }

  #onPress(event: MouseEvent, index: number): void {
    event.preventDefault(); // the title doesn't take the focus
    if (event.button !== 0) return;
    if (this.#open?.index === index) this.#leave();
    else this.#show(index, false);
  }

  #rememberFocus(): void {
    if (!this.isActive) this.#focusBefore = document.activeElement;
  }

  #focusTitle(index: number): void {
    this.#rememberFocus();
    this.#close();
    this.#titles[index]?.focus();
  }

  #show(index: number, isByKey: boolean): void {
    this.#rememberFocus();
    this.#close();
    const title = this.#titles[index];
    if (!title) return;
    const { items, text } = this.#menus[index];
    const menu = this.own(
      new Menu({
        items: items.map((entry) => this.#leavingFirst(entry)),
        cls: 'barMenu',
        closeAction: 'destroy',
        autoHideExceptionSelector: '.menuBar > button',
      }),
    );
    menu.el.setAttribute('aria-label', text);
    // keys that the menu doesn't use bubble up to here; Escape is handled before the menu closes itself
    menu.el.addEventListener('keydown', (event) => this.#onKeyDown(event));
    menu.el.addEventListener('keydown', (event) => event.key === 'Escape' && this.#onKeyDown(event), true);
    menu.on('close', () => this.#open?.menu === menu && this.#leave());
    this.#open = { index, menu };
    this.update();
    menu.showBy(title, 'tl-bl');
    if (isByKey) menu.activateFirstItem();
  }

  #leavingFirst(entry: MenuEntry): MenuEntry {
    if (entry === '-' || entry instanceof Component) return entry;
    const { menu, run } = entry;
    if (Array.isArray(menu)) return { ...entry, menu: menu.map((inner) => this.#leavingFirst(inner)) };
    return {
      ...entry,
      run: (...args) => {
        this.#leave();
        return run?.(...args);
      },
    };
  }

  #close(): void {
    const { menu } = this.#open ?? {};
    this.#open = undefined;
    menu?.destroy();
    this.update();
  }

  #leave(): void {
    const before = this.#focusBefore;
    const hadFocus = this.isActive;
    this.#focusBefore = null;
    this.#close();
    if (!hadFocus) return;
    if (before instanceof HTMLElement) before.focus({ preventScroll: true });
    if (this.isActive && document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }

  #onKeyDown(event: KeyboardEvent): void {
    if (event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey) return;
    const isOpen = this.#open !== undefined;
    const at = this.#open?.index ?? this.#titles.findIndex((title) => title.contains(document.activeElement));
    const count = this.#menus.length;
    const goTo = (index: number) => (isOpen ? this.#show(index, true) : this.#focusTitle(index));
    const byLetter = this.#menus.findIndex(({ text }) => text[0]?.toLowerCase() === event.key.toLowerCase());
    const keys: Record<string, (() => void) | undefined> = {
      ArrowRight: () => goTo((at + 1) % count),
      ArrowLeft: () => goTo((at + count - 1) % count),
      ArrowDown: () => this.#show(at, true),
      Home: () => goTo(0),
      End: () => goTo(count - 1),
      Escape: () => (isOpen ? this.#focusTitle(at) : this.#leave()),
      Tab: () => this.#leave(),
    };
    const act = byLetter >= 0 ? () => this.#show(byLetter, true) : keys[event.key];
    if (!act) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  }
}

declare global {
  interface ComponentAliases {
    menubar: MenuBar;
  }
}
