import type { Component } from '../Component.ts';
import { dropDown } from '../floating/dropDown.ts';
import { Source } from '../Source.ts';

const GAP = 4; // pixels between the entry and what is said of it

let made = 0;
let shown: ErrorTip | undefined;

/** Shows the error of a field on hover and while it has the focus. Only one is shown at a time. */
export class ErrorTip extends Source {
  readonly el = document.createElement('div');

  readonly #field: Component;

  constructor(field: Component) {
    super();
    this.#field = field;
    this.el.id = `fieldError-${++made}`;
    this.el.className = 'fieldError';
    this.el.popover = 'manual'; // in the top layer, so above windows and menus
    field.el.append(this.el);
    for (const name of ['pointerenter', 'focusin']) this.listen(field.el, name, () => this.#show());
    this.listen(field.el, 'pointerleave', () => this.#hideUnlessNeeded());
    this.listen(field.el, 'focusout', () => queueMicrotask(() => this.#hideUnlessNeeded()));
    this.listen(document, 'scroll', () => this.#place(), { capture: true, passive: true });
  }

  setText(text: string): void {
    if (text) this.el.textContent = text;
    else this.#hide();
    this.el.toggleAttribute('data-empty', !text);
    if (text && this.#isNeeded) this.#show();
  }

  override destroy(): void {
    this.#hide();
    super.destroy();
    this.el.remove();
  }

  get #isNeeded(): boolean {
    return this.#field.el.matches(':hover, :focus-within');
  }

  #show(): void {
    if (this.el.hasAttribute('data-empty') || !this.el.isConnected) return;
    if (shown && shown !== this) shown.#hide();
    shown = this;
    this.el.showPopover();
    this.#place();
  }

  #hideUnlessNeeded(): void {
    if (!this.#isNeeded) this.#hide();
  }

  #hide(): void {
    if (shown !== this) return;
    shown = undefined;
    if (this.el.isConnected) this.el.hidePopover();
  }

  #place(): void {
    if (shown !== this) return;
    const body = this.#field.el.querySelector('.fieldBody') ?? this.#field.el;
    const { bottom, left, right, top } = body.getBoundingClientRect();
    dropDown(this.el, { left, right, top: top - GAP, bottom: bottom + GAP });
  }
}
