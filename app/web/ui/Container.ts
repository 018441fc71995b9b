import { Component, type ComponentConfig, type ComponentEvents } from './Component.ts';
import './layout.css';
import { firstTextField, focusField } from './panel/focus.ts';
import { type HandledKeys, pressedRole, pressRole } from './panel/keys.ts';
import { Mask } from './panel/Mask.ts';
import { place } from './place.ts';
import type { Source } from './Source.ts';
import { focusedText } from './typing.ts';

export interface ContainerEvents extends ComponentEvents {
  add: [container: Container, item: Component, index: number];
  remove: [container: Container, item: Component];
}

/** `cards` shows one item at a time; see `setActive`. `fields` sets labels and entries in two columns. */
export type Layout = 'row' | 'column' | 'fit' | 'cards' | 'fields';

export interface ContainerConfig extends ComponentConfig {
  layout?: Layout;
  items?: readonly Component[];
  /** Enter presses the default button in here, Esc the cancel button; a list names the keys that do. */
  handleKeys?: HandledKeys;
  /** Shortly after each `show` the first text field takes the focus. */
  autoFocus?: boolean;
  /** Takes the focus that is given to the container; missing: its first text field. */
  defaultFocus?: Component;
}

/** A changing list of components, laid out by style sheet. What is added is owned, and ends with the container. */
export class Container extends Component {
  static override readonly alias: string = 'container';
  static readonly layout: Layout | undefined = undefined;
  static readonly handleKeys: HandledKeys = false;
  static readonly autoFocus: boolean = false;
  declare readonly events: ContainerEvents;

  readonly #items: Component[] = [];
  readonly #layout: Layout | undefined;
  readonly #autoFocus: boolean;
  #active: Component | undefined;
  #mask: Mask | undefined;
  /** Takes the focus that is given to the container; missing: its first text field. */
  defaultFocus: Component | undefined;

  constructor(config: ContainerConfig = {}) {
    super(config);
    this.defaultFocus = config.defaultFocus;
    this.#autoFocus = config.autoFocus ?? new.target.autoFocus;
    const keys = config.handleKeys ?? new.target.handleKeys;
    if (keys) this.el.addEventListener('keydown', (event) => this.#onKey(event, keys));
    this.#layout = config.layout ?? new.target.layout;
    if (this.#layout) this.contentEl.classList.add(`layout-${this.#layout}`);
    for (const item of config.items ?? []) this.add(item);
  }

  get items(): readonly Component[] {
    return this.#items;
  }

  /** Adds a component at the end or at an index. One that is in another container moves here with its state. */
  add<T extends Component>(item: T, index = this.#items.length): T {
    if (this.hasTemplate) {
      throw new Error('A class with a template keeps its items in a container of their own');
    }
    const before = this.#items.indexOf(item);
    if (before >= 0) {
      this.#items.splice(before, 1);
      if (before < index) index--;
    }
    this.own(item);
    this.#items.splice(index, 0, item);
    place(this.contentEl, item.el, this.#items[index + 1]?.el ?? null);
    if (this.#layout === 'cards') {
      if (this.#active) item.el.hidden = item !== this.#active;
      else this.setActive(item);
    }
    item.wake();
    if (before < 0) this.fire('add', this, item, index);
    return item;
  }

  /** Removes an item, and destroys it by default. */
  remove(item: Component, destroys = true): void {
    if (!this.#items.includes(item)) return;
    if (destroys) {
      item.destroy();
      return;
    }
    this.disown(item);
    item.el.remove();
  }

  removeAll(destroys = true): void {
    for (const item of [...this.#items]) this.remove(item, destroys);
  }

  // also reached when an item ends by itself or moves to another owner
  override disown(thing: Parameters<Component['disown']>[0]): void {
    super.disown(thing);
    const index = this.#items.indexOf(thing as Component);
    if (index < 0) return;
    const [item] = this.#items.splice(index, 1);
    if (this.#active === item) {
      this.#active = undefined;
      item.el.hidden = false;
    }
    this.fire('remove', this, item);
  }

  /** Also takes the buttons and fields in here out of use. */
  override setDisabled(disabled: boolean): void {
    if (disabled === this.disabled) return;
    super.setDisabled(disabled);
    const tell = (source: Source) => {
      for (const part of source.parts) {
        if (part instanceof Component) part.requestUpdate();
        tell(part);
      }
    };
    tell(this);
  }

  // --- focus and keys

  /** Gives the focus to the part that is meant to have it, or to the first text field, or to the element itself. */
  override focus(): void {
    if (this.defaultFocus) {
      this.defaultFocus.focus();
      return;
    }
    const field = firstTextField(this.el);
    if (field) focusField(field, this);
    else super.focus();
  }

  override show(): void {
    const wasHidden = this.hidden;
    super.show();
    if (wasHidden && !this.hidden) this.focusSoon();
  }

  /**
   * Where `autoFocus` is set, the first text field takes the focus once the click or key that led here is over, unless
   * the user already types in here.
   */
  protected focusSoon(): void {
    if (!this.#autoFocus) return;
    this.after(50, () => {
      const isTyping = this.el.contains(focusedText() ?? null);
      const field = this.live && !isTyping ? firstTextField(this.el) : undefined;
      if (field) focusField(field, this);
    });
  }

  /** What Enter does in here; a key without a use goes on to the component around it. */
  protected onEnterKey(event: KeyboardEvent): void {
    pressRole(this.el, 'isDefault', event);
  }

  protected onEscKey(event: KeyboardEvent): void {
    pressRole(this.el, 'isCancel', event);
  }

  #onKey(event: KeyboardEvent, keys: HandledKeys): void {
    const role = pressedRole(event, keys);
    if (role === 'isDefault') this.onEnterKey(event);
    else if (role === 'isCancel') this.onEscKey(event);
  }

  // --- work in progress

  /** Covers the container when the work lasts longer than a moment; one `unmask` ends all requests before it. */
  mask(text = ''): void {
    this.#mask ??= this.own(new Mask(this, { delay: 300 }));
    this.#mask.show(text);
  }

  unmask(): void {
    this.#mask?.hide();
  }

  // --- cards

  get active(): Component | undefined {
    return this.#active;
  }

  /** Shows one card, named by itself, its item id or its index, in place of the one before. */
  setActive(card: Component | string | number): void {
    const next =
      typeof card === 'number' ? this.#items[card] : this.#items.find((item) => item === card || item.itemId === card);
    if (!next || next === this.#active) return;
    const before = this.#active;
    this.#active = next;
    for (const item of this.#items) item.el.hidden = item !== next;
    next.wake();
    before?.fire('deactivate', before);
    next.fire('activate', next);
  }
}

declare global {
  interface ComponentAliases {
    container: Container;
  }
}
