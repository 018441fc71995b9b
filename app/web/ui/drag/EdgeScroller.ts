import { Timer } from '../timers.ts';

const EDGE = 28; // pixels
const MOST = 10; // pixels in a step
/** Milliseconds between two steps, at first and at last: the names that pass can still be read. */
const [LONGEST_PAUSE, SHORTEST_PAUSE] = [50, 10];

/** Scrolls an element while the pointer is held near its upper or lower edge: the nearer and the longer, the faster. */
export class EdgeScroller {
  readonly #timer = new Timer(() => this.#scroll());
  #element: HTMLElement | undefined;
  #speed = 0;
  #pause = LONGEST_PAUSE;
  readonly #scrolled: () => void;

  constructor(scrolled: () => void) {
    this.#scrolled = scrolled;
  }

  follow(element: HTMLElement | undefined, { clientY }: PointerEvent): void {
    let speed = 0;
    if (element) {
      const { bottom, top } = element.getBoundingClientRect();
      if (clientY < top + EDGE) speed = -speedAt(top + EDGE - clientY);
      else if (clientY > bottom - EDGE) speed = speedAt(clientY - bottom + EDGE);
    }
    if (element !== this.#element || speed * this.#speed <= 0) this.#pause = LONGEST_PAUSE; // at another edge, or at none
    this.#element = element;
    this.#speed = speed;
    if (speed === 0) this.#timer.cancel();
    else this.#timer.start(this.#pause);
  }

  destroy(): void {
    this.#timer.cancel();
  }

  #scroll(): void {
    const element = this.#element;
    if (!element) return;
    const before = element.scrollTop;
    element.scrollTop += this.#speed;
    this.#pause = Math.max(this.#pause * 0.99, SHORTEST_PAUSE);
    // other rows lie under the pointer now; this also starts the next step
    if (element.scrollTop !== before) this.#scrolled();
  }
}

/** Rises slowly, so that one can stop at a certain row, and no further beyond the edge. */
function speedAt(depth: number): number {
  return Math.ceil(MOST * Math.min(1, depth / EDGE) ** 2);
}
