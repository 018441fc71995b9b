import { Timer } from '../../ui/timers.ts';
import { loadMask } from '../frame/application/LoadMask.ts';

const DELAY = 300; // milliseconds

/** Covers the window when a page's work lasts longer than a moment. Until then the user can go on. */
export class Preloader {
  readonly #timer = new Timer(() => this.#appear());
  #text = '';
  #isShown = false;

  show(text: string): void {
    this.#text = text;
    if (this.#isShown) this.#appear();
    else this.#timer.start(DELAY);
  }

  /** Leaves a mask alone that other code has shown. */
  hide(): void {
    this.#timer.cancel();
    if (this.#isShown) loadMask.hide();
    this.#isShown = false;
  }

  destroy(): void {
    this.hide();
  }

  #appear(): void {
    this.#isShown = true;
    loadMask.show(this.#text, 0);
  }
}
