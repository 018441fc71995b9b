import { Source } from '../../../ui/Source.ts';
import { TYPING_PAUSE } from '../../../ui/typing.ts';

/**
 * Holds a message box back while the user types. The box would swallow the next letters, and the next space would close
 * it unread.
 */
export class TypingPause extends Source {
  #waiting: (() => void) | undefined;
  readonly #timer = this.timer(() => this.end());

  keyPressed(): void {
    this.#timer.restart(TYPING_PAUSE);
  }

  /** Runs `show` now, or when the typing has stopped; it replaces one that still waits. */
  whenPaused(show: () => void): void {
    this.#waiting = show;
    if (!this.#timer.isPending) this.end();
  }

  /** Whether this still waits. */
  holds(show: () => void): boolean {
    return this.#waiting === show;
  }

  /** The user has given a command, whose outcome replaces what waits. */
  clear(): void {
    this.#waiting = undefined;
    this.#timer.cancel();
  }

  /** Shows what waits. */
  end(): void {
    const show = this.#waiting;
    this.clear();
    show?.();
  }
}
