import { Component } from '../Component.ts';
import type { Off } from '../Source.ts';
import { Floating, type FloatingConfig, type FloatingEvents, whenOwnerHides } from './Floating.ts';
import './FloatingPanel.css';
import { type FloatOptions, layer } from './layer.ts';
import {
  aimPointer,
  align,
  chooseSide,
  keepInside,
  type Margins,
  moveTo,
  type Rect,
  regionOf,
  type Side,
  sideOf,
} from './placement.ts';

export interface FloatingPanelEvents extends FloatingEvents {}

/** What a popover can be placed beside. */
export type Target = Component | Element | Rect;

export interface FloatingPanelConfig extends FloatingConfig {
  /** A press outside closes it; true by default. */
  autoHide?: boolean;
  /** Presses on these elements don't close it: selectors. */
  autoHideExceptionSelector?: string | readonly string[];
  /** The anchors of its place, such as `tr-br`; by default the first side with room. */
  align?: string;
  /** The sides of the target to try. */
  alignOrder?: readonly Side[];
  /** What it stays inside of; missing: the page. */
  constrainToEl?: Component | Element;
  /** One distance for all edges; or how far the edges move, from top clockwise, where positive is right or down. */
  constrainToElMargins?: number | readonly (number | undefined)[] | { [edge in Side]?: number };
  /** Stays where it was put when its size changes. */
  disablePositionAdjusting?: boolean;
  /** Directly at its target, without the little arrow. */
  disablePointer?: boolean;
  /** How near the pointer may come to a corner. */
  pointerPadding?: number;
  /** Leaves the focus where it is. */
  keepsFocusOutside?: boolean;
}

interface Placement {
  target: Target;
  rect: Rect;
  align: string | undefined;
  offset: readonly [x: number, y: number];
}

const OPPOSITE = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;
const SIDES = ['top', 'right', 'bottom', 'left'] as const;

/**
 * The popover: opens beside its target and points at it, stays in view, and closes with a press elsewhere.
 * `showBy(button, 'auto', undefined, button)` opens it, and closes it when the same button asks again.
 */
export class FloatingPanel extends Floating {
  static override readonly alias: string = 'floatingpanel';
  static override readonly cls: string = 'panel floatingPanel';
  static override readonly autoFocus: boolean = true;
  /** The anchors for each side of the target. */
  static readonly anchors: Readonly<Record<Side, string>> = { top: 'b-t', bottom: 't-b', right: 'l-r', left: 'r-l' };
  declare readonly events: FloatingPanelEvents;

  readonly #config: FloatingPanelConfig;
  readonly #margins: Margins;
  readonly #exceptions: string;
  readonly #anchors: Readonly<Record<Side, string>>;
  /** The sides of the target, in the order in which they are tried. */
  protected alignOrder: readonly Side[];
  readonly #pointer = document.createElement('div');
  #constrainToEl: Component | Element | undefined;
  #pointerWidth = 0;
  #isPointerWanted: boolean;
  #placement: Placement | undefined;
  #invoker: Element | undefined;
  #whileOpen: Off[] = [];

  constructor(config: FloatingPanelConfig = {}, closeAction?: 'destroy' | 'hide') {
    super(config, closeAction);
    this.#config = config;
    this.#margins = marginsOf(config.constrainToElMargins);
    this.#exceptions = selectorOf(config.autoHideExceptionSelector);
    this.#anchors = new.target.anchors;
    this.#constrainToEl = config.constrainToEl;
    this.alignOrder = config.alignOrder ?? ['bottom', 'top', 'right', 'left'];
    this.#isPointerWanted = !config.disablePointer;
    this.#pointer.className = 'floatingPanel-pointer';
    this.#pointer.hidden = true;
    this.el.prepend(this.#pointer);
    this.el.setAttribute('role', 'dialog');
    this.listen(window, 'resize', () => {
      if (this.isOpen) this.#settle();
    });
  }

  /**
   * Opens beside a target. `alignment` names an anchor of the panel and one of the target (`tl-bl`), or two sides
   * (`tb`); 'auto' or nothing takes the first side with room. Asked twice by the same `invoker` (true: the target), it
   * closes, unless `staysOnInvoker`.
   */
  showBy(
    target: Target,
    alignment?: string,
    offset: readonly [x: number, y: number] = [0, 0],
    invoker?: true | Component | Element,
    staysOnInvoker = false,
  ): this {
    const asker = invoker && elementOf(invoker === true ? target : invoker);
    if (asker && this.isOpen && this.#invoker) {
      const isSame = asker === this.#invoker;
      if (isSame && staysOnInvoker) return this;
      if (isSame) this.close();
      else this.hide(); // it is only hidden, since it opens again beside another target
      if (isSame) return this;
    }
    this.#placement = { target, rect: rectOf(target), align: alignment ?? this.#config.align, offset };
    if (this.isOpen) {
      layer.toFront(this);
      this.#settle();
    } else this.show();
    if (this.isOpen) this.#invoker = asker;
    return this;
  }

  showByRect(rect: Rect | DOMRect, alignment?: string, offset?: readonly [x: number, y: number]): this {
    const { bottom, left, right, top } = rect;
    return this.showBy({ left, top, right, bottom }, alignment, offset);
  }

  /** Opens beside a point of the window, such as that of a click. */
  showAt([x, y]: readonly [x: number, y: number]): this {
    return this.showBy({ left: x - 10, top: y - 10, right: x + 10, bottom: y + 10 });
  }

  /** Opens beside a button, or closes what this button has opened. */
  toggleBy(invoker: Component, _isByKey?: boolean): void {
    this.showBy(invoker, undefined, undefined, invoker);
  }

  setConstrainToEl(element: Component | Element | undefined): void {
    this.#constrainToEl = element;
    if (this.isOpen) this.#settle();
  }

  hidePointer(): void {
    this.setPointerVisible(false);
  }

  setPointerVisible(visible: boolean): void {
    this.#isPointerWanted = visible && !this.#config.disablePointer;
    this.#pointer.hidden = !this.#isPointerWanted;
    if (this.isOpen) this.#settle();
  }

  /** A panel with something unfinished answers false, and a press outside leaves it open. */
  isAutoHideAllowed(): boolean {
    return true;
  }

  override hide(): void {
    for (const off of this.#whileOpen.splice(0)) off();
    this.#invoker = undefined;
    super.hide();
  }

  override destroy(): void {
    this.#whileOpen = []; // ends with the panel's listeners
    super.destroy();
  }

  protected override open(options: FloatOptions = {}): void {
    if (this.#config.autoHide ?? true) {
      this.#whileOpen.push(
        this.own(layer.onPressOutside(this, (event) => this.#pressedOutside(event))),
        this.listen(document, 'keydown', (event) => this.#typedOutside(event), { capture: true }),
      );
    }
    this.#whileOpen.push(whenOwnerHides(this, () => this.close()));
    super.open(options, this.takesFocus);
  }

  /** Asked at each opening. */
  protected get takesFocus(): boolean {
    return !this.#config.keepsFocusOutside;
  }

  /** Esc does what a press outside does, unless something in here has used it. */
  protected override onKeyDown(event: KeyboardEvent): void {
    const isMeant = event.key === 'Escape' && !event.defaultPrevented;
    if (!isMeant || !(this.#config.autoHide ?? true) || !this.isAutoHideAllowed()) {
      super.onKeyDown(event);
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    this.close();
  }

  protected override settle(): void {
    if (!this.#config.disablePositionAdjusting || this.el.style.left === '') this.#settle();
  }

  /** The distance to the target when there is no pointer between them. */
  protected get gap(): number {
    return 0;
  }

  #pressedOutside(event: Event): void {
    const pressed = event.target instanceof Element ? event.target : null;
    const isException = this.#invoker?.contains(pressed) || (this.#exceptions && pressed?.closest(this.#exceptions));
    if (isException || !this.isAutoHideAllowed()) return;
    this.close();
    if (event instanceof PointerEvent && event.pointerType === 'touch' && this.takesFocus) dropTap(pressed);
  }

  /**
   * The focus may have stayed at the button that has opened this, nowhere, or in an editor beneath, which would take Esc
   * as "Cancel".
   */
  #typedOutside(event: KeyboardEvent): void {
    const isMeant = event.key === 'Escape' && !event.defaultPrevented && layer.front === this;
    if (!isMeant || layer.isWithin(this, event.target as Node) || !this.isAutoHideAllowed()) return;
    event.preventDefault();
    event.stopPropagation();
    this.close();
  }

  #settle(otherAxis?: string): void {
    const { el } = this;
    const region = regionOf(this.#constrainToEl, this.#margins);
    const size = { width: el.offsetWidth, height: el.offsetHeight };
    const placement = this.#placement;
    // also where the target is hidden, as the folders of a narrow window are
    if (!placement || isUnseen(placement)) {
      this.#pointer.hidden = true;
      const at = keepInside(align(size, region, 'c-c'), size, region);
      moveTo(el, at.left, at.top);
      return;
    }
    const target = this.#currentRect(placement);
    const anchors = otherAxis ?? this.#resolve(placement.align, size, target, region);
    let { left, top } = align(size, target, anchors, placement.offset, region);
    const [x, y] = placement.offset;
    const side = sideOf(
      { left: left - x, top: top - y, right: left - x + size.width, bottom: top - y + size.height },
      target,
    );
    this.#measurePointer();
    const gap = this.#isPointerWanted ? Math.floor(this.#pointerWidth / 2) + 3 : this.gap;
    if (side === 'right') left += gap;
    else if (side === 'left') left -= gap;
    else if (side === 'bottom') top += gap;
    else if (side === 'top') top -= gap;
    ({ left, top } = keepInside({ left, top }, size, region));
    moveTo(el, left, top);
    if (!this.#isPointerWanted) return;
    const isLost = this.#aim({ left, top, right: left + size.width, bottom: top + size.height }, target, side);
    if (isLost && !otherAxis) this.#settle(anchors === 'l-r' ? 't-b?' : 'l-r?');
  }

  /** Draws the pointer on the edge that faces the target; true when it would leave the page. */
  #aim(panel: Rect, target: Rect, side: Side | undefined): boolean {
    const edge = OPPOSITE[side ?? 'right'];
    const isSideways = edge === 'left' || edge === 'right';
    const [start, end] = isSideways ? (['top', 'bottom'] as const) : (['left', 'right'] as const);
    const length = panel[end] - panel[start];
    const width = this.#pointerWidth;
    const half = Math.floor(width / 2);
    const along = aimPointer(
      width,
      { start: panel[start], size: length },
      { start: target[start], size: target[end] - target[start] },
      this.#config.pointerPadding,
    );
    const { style } = this.#pointer;
    this.#pointer.dataset.edge = edge;
    style.inset = '';
    style[edge] = `${-half}px`;
    style[start] = `${along}px`;

    const across = panel[edge] - half;
    const from = panel[start] + along;
    const box: Rect = isSideways
      ? { left: across, top: from, right: across + width, bottom: from + width }
      : { left: from, top: across, right: from + width, bottom: across + width };
    const isLoose = along < 0 || along + width > length;
    this.#pointer.hidden = isLoose || holds(target, box) || holds(panel, target);
    return !holds(panel, target) && !holds(regionOf(), box);
  }

  #resolve(given: string | undefined, size: { width: number; height: number }, target: Rect, region: Rect): string {
    if (!given || given === 'auto') {
      return this.#anchors[chooseSide(size, target, this.alignOrder, region)];
    }
    return given.includes('-') ? given : `${[...given].join('-')}?`;
  }

  /** A target that has left the page is remembered where it stood. */
  #currentRect(placement: Placement): Rect {
    const element = elementOf(placement.target);
    if (element?.isConnected && element.getClientRects().length > 0) placement.rect = rectOf(placement.target);
    return placement.rect;
  }

  #measurePointer(): void {
    if (this.#pointerWidth || !this.#isPointerWanted) return;
    this.#pointer.hidden = false;
    this.#pointerWidth = this.#pointer.offsetWidth;
  }
}

/** A finger that closes a panel doesn't mean what lies beneath: no click follows. */
function dropTap(pressed: Element | null): void {
  const touch = new AbortController();
  const end = (event: Event) => {
    if (event.cancelable) event.preventDefault(); // otherwise the finger has scrolled
    touch.abort();
  };
  for (const name of ['touchend', 'touchcancel']) pressed?.addEventListener(name, end, { signal: touch.signal });
}

function elementOf(target: Target): Element | undefined {
  if (target instanceof Element) return target;
  return target instanceof Component ? target.el : undefined;
}

function rectOf(target: Target): Rect {
  return elementOf(target)?.getBoundingClientRect() ?? (target as Rect); // neither element nor component
}

function isUnseen({ rect, target }: Placement): boolean {
  const element = elementOf(target);
  if (!element || element.getClientRects().length > 0) return false;
  return rect.right === 0 || (element.isConnected && document.documentElement.hasAttribute('data-narrow'));
}

function holds(outer: Rect, inner: Rect): boolean {
  const isWide = outer.left <= inner.left && outer.right >= inner.right;
  return isWide && outer.top <= inner.top && outer.bottom >= inner.bottom;
}

function marginsOf(given: FloatingPanelConfig['constrainToElMargins']): Margins {
  const usual: Margins = [5, -5, -5, 5];
  if (!given) return usual;
  if (typeof given === 'number') return [given, -given, -given, given];
  const own = Array.isArray(given) ? given : SIDES.map((side) => (given as { [edge in Side]?: number })[side]);
  return [own[0] ?? usual[0], own[1] ?? usual[1], own[2] ?? usual[2], own[3] ?? usual[3]];
}

/** One selector from a list, or from the form `:any(a|b)`. */
function selectorOf(given: string | readonly string[] = ''): string {
  if (typeof given !== 'string') return given.filter(Boolean).map(selectorOf).join(', ');
  const any = /^:any\((.*)\)$/s.exec(given.trim());
  return any ? `:is(${any[1].split('|').join(', ')})` : given;
}

declare global {
  interface ComponentAliases {
    floatingpanel: FloatingPanel;
  }
}
