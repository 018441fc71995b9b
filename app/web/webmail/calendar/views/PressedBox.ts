import type { Component } from '../../../ui/Component.ts';
import { notePassedClick } from '../../../ui/secondClicks.ts';

interface Press {
  element: Element;
  clientX: number;
  clientY: number;
}

/** A pointer that has moved so far has left what it pressed, or drags it. Pixels. */
const LEAVES_AFTER = 4;

/**
 * What was pressed last in a grid. A press ends the naming of another event, and the boxes make room for that one before
 * the button is released. What the press leads to still belongs to the pressed box, not to the one that has come there.
 * Something else lies there by the second click of a double click, which `secondClicks.ts` would drop unless it is told.
 */
export class PressedBox {
  readonly #area: HTMLElement;
  #press: Press | undefined;
  /** Of a double click, which means one event. */
  #first: Press | undefined;

  constructor(grid: Component) {
    this.#area = grid.el;
    const listen = <K extends keyof HTMLElementEventMap>(name: K, run: (event: HTMLElementEventMap[K]) => void) =>
      grid.listen(grid.el, name, run, { capture: true });
    listen('pointerdown', ({ target, clientX, clientY }) => {
      const element = target instanceof Element ? (target.closest('.calEvent, button') ?? target) : undefined;
      // the marked range gives its place to the new event, which is meant then
      this.#press = element?.matches('.calEventBoxProxy') === false ? { element, clientX, clientY } : undefined;
    });
    listen('mousedown', ({ detail }) => {
      if (detail === 2) this.#press = this.#first;
      else this.#first = this.#press;
    });
    // what follows a key is meant for what it has changed, or for the event that has the focus
    listen('keydown', () => (this.#press = this.#first = undefined));
    for (const name of ['click', 'dblclick', 'contextmenu'] as const) listen(name, (event) => this.#passOn(event));
  }

  get element(): Element | undefined {
    return this.#press?.element;
  }

  #passOn(event: MouseEvent): void {
    const press = this.#press;
    if (!press || event.composedPath().includes(press.element)) return;
    if (Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) >= LEAVES_AFTER) return;
    event.stopImmediatePropagation();
    notePassedClick(this.#area);
    if (!press.element.dispatchEvent(new PointerEvent(event.type, event))) event.preventDefault();
  }
}
