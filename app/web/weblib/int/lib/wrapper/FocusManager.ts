import { componentOf } from '../../../../ui/Component.ts';
import { tabStops } from '../../../../ui/panel/focus.ts';
import type { Source } from '../../../../ui/Source.ts';
import { type _T_BaseComponent, widgetOf } from './BaseComponent.ts';

/** Looks after the focus in a dialog or in the page's layout while that, or a part of it, is masked. */
export class FocusManager {
  readonly #element: HTMLElement;
  #isActive = true;
  #focusBefore: HTMLElement | undefined;

  constructor(element: HTMLElement) {
    this.#element = element;
    element.tabIndex = -1;
    // Enter and Esc would press the buttons beneath the mask
    element.addEventListener('keydown', (event) => this.#isActive || event.stopImmediatePropagation(), true);
  }

  /** The innermost widget that has the focus. */
  t_getCurrentItem(): _T_BaseComponent | undefined {
    for (let at: Source | undefined = componentOf(this.#focused ?? null); at; at = at.owner) {
      const widget = widgetOf(at);
      if (widget) return widget;
    }
    return undefined;
  }

  /** Moves the focus on, to the next place outside an element. */
  _t_focusNextItem(leaving: Element): void {
    const stops = tabStops(this.#element).filter((stop) => !leaving.contains(stop));
    const next = stops.find((stop) => leaving.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING);
    (next ?? stops[0] ?? this.#element).focus({ preventScroll: true });
  }

  t_deactivate(): void {
    if (!this.#isActive) return;
    this.#isActive = false;
    this.#focusBefore = this.#focused;
    if (this.#focusBefore) this.#element.focus({ preventScroll: true });
  }

  t_activate(): void {
    this.#isActive = true;
    // unless a message box or another dialog has taken the focus meanwhile
    if (document.activeElement === this.#element) this.#focusBefore?.focus({ preventScroll: true });
    this.#focusBefore = undefined;
  }

  get #focused(): HTMLElement | undefined {
    const { activeElement } = document;
    return activeElement instanceof HTMLElement && this.#element.contains(activeElement) ? activeElement : undefined;
  }
}
