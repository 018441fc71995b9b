import { tr } from '../../locale/translate.ts';

/**
 * Takes what the user types between the wish to write and the composer's arrival. Without it the letters would reach the
 * list of mails, where they start a search.
 */
export class TypedAhead {
  readonly #input = document.createElement('input');
  #isAwaited = false;
  readonly #leave: () => void;

  /** `leave` gives the focus away when no composer comes. */
  constructor(leave: () => void) {
    const input = this.#input;
    this.#leave = leave;
    input.className = 'aloud';
    input.autocomplete = 'off';
    input.tabIndex = -1;
    // the message that the composer couldn't be loaded returns the focus to this field
    input.addEventListener('focus', () => this.#isAwaited || leave());
    input.addEventListener('blur', () => this.#isAwaited || input.remove());
  }

  begin(): void {
    this.#isAwaited = true;
    this.#input.value = '';
    this.#input.ariaLabel = tr('Loading…', 'common');
    document.body.append(this.#input);
    this.#input.focus({ preventScroll: true });
  }

  /** The text, for the composer that has the focus by now, unless it is locked or lies behind a dialog. */
  take(): string {
    const { value } = this.#input;
    this.#input.value = '';
    this.#input.remove(); // while it is awaited: else a focused one would be removed by its listener, too, and that fails
    this.#isAwaited = false;
    return value;
  }

  /** Nothing is awaited any more. */
  end(): void {
    this.#isAwaited = false;
    if (document.activeElement === this.#input) this.#leave();
  }
}
