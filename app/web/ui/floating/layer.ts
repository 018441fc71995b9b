import { type Component, componentOf } from '../Component.ts';
import { place } from '../place.ts';
import { addRoot } from '../query.ts';
import type { Off, Source } from '../Source.ts';
import './layer.css';

export interface FloatOptions {
  /** Covers what lies below and takes it out of reach. */
  modal?: boolean;
  /** Stays above whatever opens later: message boxes, the request to sign in again. */
  alwaysOnTop?: boolean;
  /** A tooltip, or the progress of work in the background: it never becomes the active window. */
  isPassive?: boolean;
  /** A press on what a modal component covers. */
  onCoverPress?(event: PointerEvent): void;
}

interface Floating extends FloatOptions {
  component: Component;
  /** Had the focus when this one opened. */
  focusBefore: Element | null;
}

/**
 * Everything that floats over the page is in one layer at the end of the body; the order there is the stacking order.
 * Owners decide what belongs together: a menu that a dialog has opened is inside the dialog.
 */
class FloatingLayer {
  readonly el: HTMLElement = document.createElement('div');
  readonly #cover = document.createElement('div');
  readonly #open: Floating[] = [];
  readonly #watchers = new Set<() => void>();
  readonly #known = new WeakSet<Component>();

  constructor() {
    this.el.className = 'floatingLayer';
    this.#cover.className = 'cover';
    this.#cover.addEventListener('pointerdown', (event) => {
      const covering = this.#open.findLast((one) => one.modal);
      event.preventDefault(); // the focus stays in the dialog
      covering?.onCoverPress?.(event);
    });
  }

  /** The front-most floating component. */
  get front(): Component | undefined {
    return this.#open.findLast((one) => !one.isPassive)?.component;
  }

  /** How many float above each other, a menu over its dialog counted too. */
  get depth(): number {
    return this.#open.filter((one) => !one.isPassive).length;
  }

  /** A modal dialog keeps the page out of reach. */
  get isCovered(): boolean {
    return this.#open.some((one) => one.modal);
  }

  isOpen(component: Component): boolean {
    return this.#open.some((one) => one.component === component);
  }

  /** Shows a component in front of the others; the caller gives it its place and focus. */
  open(component: Component, options: FloatOptions = {}): void {
    if (!this.isOpen(component)) {
      this.#open.push({ ...options, component, focusBefore: document.activeElement });
      if (!component.owner) addRoot(component);
      if (!this.#known.has(component)) component.own(() => this.close(component));
      this.#known.add(component);
    }
    if (!this.el.isConnected) document.body.append(this.el);
    component.el.classList.add('floating');
    this.toFront(component);
    component.el.hidden = false;
    component.wake();
  }

  /** Takes a component off the layer, and gives the focus back to where it was when that is still sensible. */
  close(component: Component, returnsFocus = true): void {
    // what it has opened goes first, and gives the focus back to it
    for (const other of [...this.#open].reverse()) {
      if (other.component !== component && isOwnedBy(other.component, component)) other.component.hide();
    }
    const index = this.#open.findIndex((one) => one.component === component);
    if (index < 0) return;
    const hadFocus = component.el.contains(document.activeElement);
    const [{ focusBefore }] = this.#open.splice(index, 1);
    component.el.hidden = true;
    // a dialog that was opened from this menu gives the focus back to where the menu had it from
    for (const one of this.#open) if (component.el.contains(one.focusBefore)) one.focusBefore = focusBefore;
    this.#arrange();
    if (!returnsFocus || !(hadFocus || document.activeElement === document.body)) return;
    if (focusBefore instanceof HTMLElement) focusBefore.focus({ preventScroll: true });
    // a dialog that opened beneath this one has covered the place where the focus was
    const now = document.activeElement;
    if (now === document.body || component.el.contains(now)) this.#open.findLast((one) => one.modal)?.component.focus();
  }

  /** True when the order changed. Those that stay on top keep their order among themselves. */
  toFront(component: Component): boolean {
    const before = [...this.#open];
    // what it has opened stays above it; moving a window past its own editor would lose the click that raised it
    const moved = before.filter((one) => isOwnedBy(one.component, component) && !one.alwaysOnTop);
    const others = before.filter((one) => !moved.includes(one) && !one.alwaysOnTop);
    const onTop = before.filter((one) => one.alwaysOnTop);
    const { el } = component;
    if (el.parentNode === this.el && !el.hidden) {
      // it stays, and the others go beneath: the browser drops the click on an element that was moved during the press
      for (const other of others) if (liesAbove(other.component.el, el)) place(this.el, other.component.el, el);
    }
    this.#open.splice(0, before.length, ...others, ...moved, ...onTop);
    this.#arrange();
    return this.#open.some((one, n) => one !== before[n]);
  }

  /** Runs whenever something opens, closes or comes to the front. */
  onChange(run: () => void): Off {
    this.#watchers.add(run);
    return () => this.#watchers.delete(run);
  }

  /** Whether a node belongs to a component: it lies in it, or in something that the component has opened. */
  isWithin(component: Source, node: Node | null): boolean {
    const inner = componentOf(node);
    return inner !== undefined && isOwnedBy(inner, component);
  }

  /**
   * Listens to presses anywhere else in the page, also in frames that report theirs through `pressedInFrame`. While a
   * modal dialog covers the component, presses are ignored.
   */
  onPressOutside(component: Component, run: (event: Event) => void): Off {
    const onPress = (event: Event) => {
      if (component.el.closest('[inert]') || this.isWithin(component, event.target as Node)) return;
      run(event);
    };
    document.addEventListener('pointerdown', onPress, true);
    document.addEventListener('framepress', onPress, true);
    return () => {
      document.removeEventListener('pointerdown', onPress, true);
      document.removeEventListener('framepress', onPress, true);
    };
  }

  #arrange(): void {
    const top = this.#open.findLastIndex((one) => one.modal);
    // only what is out of order moves: a press may be under way, and some browsers load a moved frame anew
    let below: Element | undefined;
    for (const { el } of this.#open.map((one) => one.component)) {
      if (el.parentNode !== this.el || (below && !liesAbove(el, below))) place(this.el, el);
      below = el;
    }
    if (top >= 0) place(this.el, this.#cover, this.#open[top].component.el);
    else this.#cover.remove();
    // out of reach for pointer, keyboard and screen readers; notices stay readable
    for (const element of document.body.children) {
      if (element !== this.el && !element.hasAttribute('data-notices')) element.toggleAttribute('inert', top >= 0);
    }
    for (const [n, { component }] of this.#open.entries()) component.el.toggleAttribute('inert', n < top);
    for (const run of this.#watchers) run();
  }
}

function liesAbove(one: Element, other: Element): boolean {
  return (other.compareDocumentPosition(one) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;
}

function isOwnedBy(source: Source, owner: Source): boolean {
  for (let at: Source | undefined = source; at; at = at.owner) if (at === owner) return true;
  return false;
}

export const layer = new FloatingLayer();

/** Presses inside a frame don't reach the page, so the owner of the frame reports them here. */
export function pressedInFrame(frame: Element): void {
  frame.dispatchEvent(new Event('framepress', { bubbles: true }));
}
