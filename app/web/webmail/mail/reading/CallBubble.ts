/*
 * Puts a button beside a phone number that is selected in a mail, and dials the number on a click.
 * `#number` holds the state: `#offer` sets it after a selection, `#withdraw` clears it and hides
 * the button. In between the pointer decides: over the number or the button it is shown, elsewhere
 * it hides after a delay but can come back.
 */
import { Component } from '../../../ui/Component.ts';
import { html } from '../../../ui/render.ts';
import { dialNumber } from '../../common/calls/dialNumber.ts';
import { TextSelection } from '../../common/richtext/links/TextSelection.ts';
import { tr } from '../../locale/translate.ts';
import './CallBubble.css';

/**
 * Long enough for the pointer to cross from the number to the button.
 */
const HIDE_DELAY = 250;

/**
 * Drops spaces and the usual separators, then wants digits only: "+1 (555) 010-22" becomes
 * "155501022". An empty selection fails, as at least one digit is needed.
 */
export const isPhoneNumber = (text: string): boolean => /^\d+$/.test(text.replace(/[\s+,\-./(){}[\]*]/g, ''));

/** Offers "Call" beside a number that the user has selected in a mail. */
export class CallBubble extends Component {
  static override readonly tag: string = 'button';
  static override readonly cls: string = 'callHelper';

  /** The selected text, while a call is offered. */
  #number: string | undefined;
  readonly #view: HTMLElement;
  /**
   * Leaves `#number` as it is, so the button returns with the pointer. It doesn't vanish while it
   * has the focus.
   */
  readonly #hiding = this.timer(() => {
    if (document.activeElement !== this.el) this.hide();
  });

  constructor(view: HTMLElement) {
    super({ hidden: true });
    this.#view = view;
    this.mount(view, view.firstChild); // before all markup, where redraws leave it alone
    this.listen(view, 'mouseup', ({ target }) => this.#holds(target) || this.#offer());
    // Letting go of Shift ends a selection made with the keyboard.
    this.listen(view, 'keyup', ({ key }) => key === 'Shift' && this.#offer());
    this.listen(view, 'mousemove', (event) => this.#followPointer(event));
    // Scroll events don't bubble; capturing also gets those of elements inside the view.
    this.listen(view, 'scroll', () => this.#number && this.#place(), { capture: true, passive: true });
    this.listen(document, 'mousedown', ({ target }) => this.#holds(target) || this.#withdraw(), { capture: true });
    // also when another mail is shown
    this.listen(document, 'selectionchange', () => {
      if (this.#number && TextSelection.getSelectedText() !== this.#number) this.#withdraw();
    });
    this.listen(this.el, 'mousedown', (event) => event.preventDefault()); // keeps the selection
    this.listen(this.el, 'click', () => this.#call());
  }

  protected override template() {
    return html`<span class="icon call" aria-hidden="true"></span>${tr('Call', 'click2call')}`;
  }

  #holds(target: EventTarget | null): boolean {
    return target instanceof Node && this.el.contains(target);
  }

  #offer(): void {
    const text = TextSelection.getSelectedText();
    if (!isPhoneNumber(text) || !this.#view.contains(TextSelection.getSelectedEl() ?? null)) return;
    this.#number = text;
    this.#reveal();
  }

  /** A mail that replaces the selected one raises no `selectionchange` in every browser, so the text is checked again. */
  #call(): void {
    // Read first, because `#withdraw` clears it.
    const number = this.#number;
    this.#withdraw();
    if (number && number === TextSelection.getSelectedText()) dialNumber({ number });
  }

  #withdraw(): void {
    this.#number = undefined;
    this.hide();
  }

  #reveal(): void {
    this.#hiding.cancel();
    this.show();
    this.#place();
  }

  #place(): void {
    const selection = TextSelection.getRangeClientRect(document, true);
    if (!selection) {
      this.#withdraw();
      return;
    }
    const view = this.#view.getBoundingClientRect();
    const { offsetHeight, offsetWidth, style } = this.el;
    // Keeps the button inside the view: 80 pixels wide in a view of 700, it has room up to 620, so
    // 660 becomes 620. Negative room gives 0.
    const within = (place: number, room: number) => `${Math.max(0, Math.min(place, room))}px`;
    style.left = within(selection.right - view.left + 2, view.width - offsetWidth);
    style.top = within(selection.bottom - view.top - 8, view.height - offsetHeight);
  }

  #followPointer({ clientX: x, clientY: y, target }: MouseEvent): void {
    if (!this.#number) return;
    const rect = TextSelection.getRangeClientRect(document, true);
    if (!rect) this.#withdraw();
    else if (this.#holds(target) || (x >= rect.left && x <= rect.right && y >= rect.top && y <= rect.bottom)) {
      this.#reveal();
    } else this.#hiding.restart(HIDE_DELAY);
  }
}
