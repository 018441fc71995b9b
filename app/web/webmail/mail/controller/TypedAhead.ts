import { layer } from '../../../ui/floating/layer.ts';
import { tr } from '../../locale/translate.ts';
import type { ComposerPlace } from './composerPlaces.ts';

/**
 * Takes what the user types between the wish to write and the composer's arrival. Without it the letters would reach the
 * list of mails, where they start a search.
 */
export class TypedAhead {
  readonly #input = document.createElement('textarea'); // keeps line breaks
  #awaited: ComposerPlace | undefined;
  readonly #leave: () => void;

  /** `leave` gives the focus away when no composer comes. */
  constructor(leave: () => void) {
    const input = this.#input;
    this.#leave = leave;
    input.className = 'aloud';
    input.autocomplete = 'off';
    input.tabIndex = -1;
    input.addEventListener('keydown', (event) => {
      if (event.key !== 'Tab') return;
      event.preventDefault(); // what is typed next is meant for the composer, too
      input.setRangeText('\t', input.selectionStart, input.selectionEnd, 'end');
    });
    // the message that the composer couldn't be loaded returns the focus to this field
    input.addEventListener('focus', () => this.#awaited || leave());
    input.addEventListener('blur', () => this.#awaited || input.remove());
  }

  /** A wish that is repeated keeps what was typed since the first; another one drops it. */
  begin(place: ComposerPlace): void {
    const { action, param } = this.#awaited ?? {};
    if (place.action !== action || place.param !== param) this.#input.value = '';
    this.#awaited = place;
    this.#input.ariaLabel = tr('Loading…', 'common');
    document.body.append(this.#input);
    this.#input.focus({ preventScroll: true });
  }

  /** Who is typing here goes on, though another composer closes meanwhile, which gives the focus to the list. */
  keepFocus(close: () => void): void {
    const isTyping = document.activeElement === this.#input;
    close();
    if (isTyping) this.#input.focus({ preventScroll: true });
  }

  /** The user has gone elsewhere, and types there. */
  rest(): void {
    this.#input.blur();
  }

  /** The text, for the composer that has the focus by now, unless it is locked or lies behind a dialog. */
  take(): string {
    const { value } = this.#input;
    this.#input.value = '';
    this.#input.remove(); // while it is awaited: else a focused one would be removed by its listener, too, and that fails
    this.#awaited = undefined;
    return value;
  }

  /** This place isn't awaited any more; a later one may be. */
  end(place: ComposerPlace): void {
    if (place !== this.#awaited) return;
    this.#awaited = undefined;
    this.#input.value = '';
    if (document.activeElement === this.#input) this.#leave();
    else if (!layer.isCovered) this.#input.remove(); // a dialog gives the focus back here, from where it goes on
  }
}
