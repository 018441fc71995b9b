import { place } from '../place.ts';
import './HiddenSelectionField.css';

/** An owner of a selection that can be copied. Owners are compared by identity. */
export interface SelectionOwner {
  /** The element that holds the field, so that the focus stays inside the owner and inside a modal dialog around it. */
  readonly host: HTMLElement;
  /** What a screen reader calls the selection. */
  readonly label?: string;
  keydown?(event: KeyboardEvent): void;
  /** The focus has gone elsewhere, another owner has taken over, or the field was reset. */
  blur?(): void;
}

/**
 * An unseen text field, one per window. It holds the text form of a selection that isn't text, and the focus, so that
 * the platform's own copy command copies it.
 */
export class HiddenSelectionField {
  static #instance: HiddenSelectionField | undefined;

  static getInstance(): HiddenSelectionField {
    HiddenSelectionField.#instance ??= new HiddenSelectionField();
    return HiddenSelectionField.#instance;
  }

  readonly input = document.createElement('input');
  #owner: SelectionOwner | undefined;

  private constructor() {
    const { input } = this;
    input.className = 'hiddenselectionfield';
    input.tabIndex = -1;
    input.readOnly = true; // keeps input methods and on-screen keyboards away
    input.addEventListener('keydown', (event) => this.#owner?.keydown?.(event));
    input.addEventListener('blur', () => {
      // it stays the active element while another window is in front
      if (document.activeElement !== input) this.#release();
    });
  }

  /** Takes the focus with the whole text selected. */
  set(text: string, owner: SelectionOwner): void {
    const { input } = this;
    if (owner !== this.#owner) this.#release();
    if (input.parentElement !== owner.host) place(owner.host, input);
    this.#owner = owner;
    input.hidden = false;
    input.ariaLabel = owner.label ?? null;
    input.value = text;
    input.focus({ preventScroll: true });
    this.selectText();
  }

  /** Forgets text and owner; with an owner given, only if the field is working for that one. The focus stays. */
  reset(owner?: SelectionOwner): void {
    if (!owner || owner === this.#owner) this.#release();
  }

  selectText(): void {
    this.input.select();
  }

  /** Puts a text on the clipboard, also on plain http; false when the browser refuses. Call it inside the click. */
  copy(text: string, host: HTMLElement): boolean {
    const focused = document.activeElement;
    this.set(text, { host });
    const isCopied = document.execCommand('copy');
    this.reset();
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
    this.input.remove();
    return isCopied;
  }

  #release(): void {
    const owner = this.#owner;
    this.#owner = undefined;
    this.input.value = '';
    // an unused field must not be found as the first text field of a form
    this.input.hidden = document.activeElement !== this.input;
    owner?.blur?.();
  }
}
