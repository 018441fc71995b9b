// The framework in short.
//
// - Events are synchronous. `fire` raises one; `ask` asks a question, and is false exactly when a listener returned
//   false. An exception in a listener is reported, and the others still run. Keys that an input method uses reach no
//   listener (`page.ts`).
// - `own` ties parts, timers and undo functions to their owner, which destroys them with itself. `on` is for a
//   component's own parts; `listen` is for others, and ends with either side. Nothing is cleaned up by hand.
// - A component has its element from the constructor on, and draws when it first becomes visible. Setters change a
//   field and call `requestUpdate`, which joins all changes of a turn. Values in templates are text; markup is its own
//   type (`SafeHtml`, made by the sanitizer only).
// - A template places a part by `child(part)`. A component without a template of its own can be a `Container`, whose
//   `items` are added and removed in a `layout`. Both move elements without losing frames, focus and scroll position.
// - Windows, menus and popovers are in one layer, and close with their owner. Whether a press is "inside" one depends
//   on owners, not on the DOM.
// - Texts, clock and look of the framework come from `environment.ts`; it knows nothing of the client.

import { requestRedraw } from './redraw.ts';
import { type Markup, nothing, render } from './render.ts';
import { type Question, Source, type SourceEvents } from './Source.ts';

export interface ComponentEvents extends SourceEvents {
  /** The component has been drawn for the first time. */
  afterrender: [component: Component];
  /** Became the shown card of its container, or stopped being it. */
  activate: [component: Component];
  deactivate: [component: Component];
  beforeshow: Question<[component: Component]>;
  show: [component: Component];
  hide: [component: Component];
  /** Raised only after `watchSize`. */
  resize: [component: Component, width: number, height: number];
}

/** What can be said of a component when it is made; a missing member leaves its class's own choice. */
export interface ComponentConfig {
  itemId?: string;
  /** Style classes beside those of the class itself. */
  cls?: string;
  hidden?: boolean;
  disabled?: boolean;
  /** Shown on hover; also the accessible name of a component that is only an icon. */
  tooltip?: string;
  /** A number is in pixels. */
  width?: number | string;
  height?: number | string;
  minWidth?: number | string;
  maxWidth?: number | string;
  minHeight?: number | string;
  maxHeight?: number | string;
  /** The share of the free room in a row or column. */
  flex?: number;
}

const SIZES = ['width', 'height', 'minWidth', 'maxWidth', 'minHeight', 'maxHeight'] as const;

const byElement = new WeakMap<Element, Component>();

/** The component whose element holds this node. */
export function componentOf(node: Node | null): Component | undefined {
  for (let at = node instanceof Element ? node : (node?.parentElement ?? null); at; at = at.parentElement) {
    const component = byElement.get(at);
    if (component) return component;
  }
  return undefined;
}

/**
 * A thing on the screen: it has its element from birth, so setters act at once, and draws its markup when it is first
 * seen. A derived class gives the markup in `template` and asks for a redraw when what it shows has changed.
 */
export class Component extends Source {
  static readonly alias: string = 'component';
  /** The element's tag, and the style classes it always has. */
  static readonly tag: string = 'div';
  static readonly cls: string = '';
  /** Classes of an element of its own for the markup or items, for a class that sets headers and bars around them. */
  static readonly bodyCls: string = '';

  declare readonly events: ComponentEvents;

  readonly el: HTMLElement;
  /** The element that holds the markup or the items: `el` itself, unless the class has a `bodyCls`. */
  readonly contentEl: HTMLElement;

  #disabled = false;
  #drawn = false;
  #stale = true;
  #drawing = false;

  constructor(config: ComponentConfig = {}) {
    super();
    const type = new.target;
    this.el = document.createElement(type.tag);
    byElement.set(this.el, this);
    this.el.setAttribute('data-waits', '');
    if (type.cls) this.el.className = type.cls;
    this.contentEl = this.el;
    if (type.bodyCls) {
      this.contentEl = document.createElement('div');
      this.contentEl.className = type.bodyCls;
      this.el.append(this.contentEl);
    }
    if (config.cls) this.el.classList.add(...config.cls.split(/\s+/).filter(Boolean));
    this.itemId = config.itemId;
    if (config.hidden) this.el.hidden = true;
    if (config.tooltip) this.el.title = config.tooltip;
    if (config.flex !== undefined) this.el.style.flex = `${config.flex} 1 0`;
    for (const size of SIZES) {
      const value = config[size];
      if (value !== undefined) this.el.style[size] = typeof value === 'number' ? `${value}px` : value;
    }
    if (config.disabled) Component.prototype.setDisabled.call(this, true);
  }

  // --- what is seen

  /** In the document and visible, and so is everything around it. */
  get live(): boolean {
    return this.el.isConnected && !this.el.closest('[hidden], .parking');
  }

  get hidden(): boolean {
    return this.el.hasAttribute('hidden');
  }

  /** Has been drawn at least once. */
  get rendered(): boolean {
    return this.#drawn;
  }

  show(): void {
    if (!this.el.hidden || !this.ask('beforeshow', this)) return;
    this.el.hidden = false;
    this.wake();
    this.fire('show', this);
  }

  hide(): void {
    if (this.el.hidden) return;
    this.el.hidden = true;
    this.fire('hide', this);
  }

  setVisible(visible: boolean): void {
    if (visible) this.show();
    else this.hide();
  }

  get disabled(): boolean {
    return this.#disabled;
  }

  setDisabled(disabled: boolean): void {
    if (this.#disabled === disabled) return;
    this.#disabled = disabled;
    // not `inert` or `disabled`, which would also take the tooltip that says why
    this.el.toggleAttribute('data-disabled', disabled);
    if (disabled) this.el.setAttribute('aria-disabled', 'true');
    else this.el.removeAttribute('aria-disabled');
    this.requestUpdate();
    // fields inside are disabled with it
    for (const field of this.el.querySelectorAll('[data-field]')) byElement.get(field)?.requestUpdate();
  }

  setTooltip(text: string): void {
    if (text) this.el.title = text;
    else this.el.removeAttribute('title');
  }

  focus(): void {
    this.el.focus({ preventScroll: true });
  }

  // --- drawing

  /** The markup inside the element; values in it are text. */
  protected template(): Markup {
    return nothing;
  }

  protected get hasTemplate(): boolean {
    return this.template !== Component.prototype.template;
  }

  /** Brings the element up to date. Classes that draw by other means than a template replace this. */
  protected draw(): void {
    if (this.hasTemplate) render(this.template(), this.contentEl);
  }

  /** Runs once, after the first drawing. */
  protected afterFirstDraw(): void {}

  /** Runs now if the component has been drawn, else right after its first drawing. */
  whenRendered(run: () => void): void {
    if (this.#drawn) run();
    else this.on('afterrender', run, { once: true });
  }

  /** Draws now, or as soon as it is seen. */
  update(): void {
    this.#stale = true;
    // Chromium raises `blur` while a focused field is taken away; a handler that redraws then waits for its turn
    if (this.#drawing || this.destroyed) return;
    if (!this.live) {
      this.el.setAttribute('data-waits', '');
      return;
    }
    this.#drawing = true;
    try {
      for (let rounds = 0; this.#stale; rounds++) {
        if (rounds > 20) throw new Error(`${this.constructor.name} never stops redrawing`);
        this.#stale = false;
        this.draw();
      }
    } finally {
      this.#drawing = false;
    }
    this.el.removeAttribute('data-waits');
    if (this.#drawn) return;
    this.#drawn = true;
    this.#wakeInside(); // the children are drawn before the component says that it is
    this.afterFirstDraw();
    this.fire('afterrender', this);
  }

  /** Joins all changes of this turn into one redraw. */
  requestUpdate(): void {
    if (this.#drawn) requestRedraw(this);
    else this.#stale = true;
  }

  /** Draws everything in here that was put off until it can be seen. Call it after bringing the element into view. */
  wake(): void {
    if (!this.live) return;
    if (this.el.hasAttribute('data-waits')) this.update();
    this.#wakeInside();
  }

  #wakeInside(): void {
    // drawing one may already have drawn others
    for (const element of this.el.querySelectorAll('[data-waits]')) {
      const component = element.hasAttribute('data-waits') ? byElement.get(element) : undefined;
      if (component?.live) component.update();
    }
  }

  /** Puts the component into an element of the page that no other component writes. */
  mount(parent: Element, before: Node | null = null): this {
    parent.insertBefore(this.el, before);
    this.wake();
    return this;
  }

  /** From now on `resize` is raised when the element's size changes, whatever the reason. */
  watchSize(): void {
    if (this.#isWatched) return;
    this.#isWatched = true;
    sizes.observe(this.el);
    this.own(() => sizes.unobserve(this.el));
  }

  #isWatched = false;

  override destroy(): void {
    if (this.destroyed) return;
    super.destroy();
    this.el.remove();
  }
}

const sizes =
  typeof ResizeObserver === 'undefined'
    ? { observe() {}, unobserve() {} }
    : new ResizeObserver((entries) => {
        for (const { target, borderBoxSize } of entries) {
          const component = byElement.get(target);
          component?.fire('resize', component, borderBoxSize[0].inlineSize, borderBoxSize[0].blockSize);
        }
      });

declare global {
  /** From the alias of a class to its type: selectors are typed by it. */
  interface ComponentAliases {
    component: Component;
  }
}
