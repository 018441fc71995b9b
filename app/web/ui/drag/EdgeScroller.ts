import { Timer } from '../timers.ts';

const EDGE = 28; // pixels
const STEP = 50; // milliseconds
const MOST = 10; // pixels in a step

/** Scrolls an element while the pointer is held near its upper or lower edge: the nearer, the faster. */
export class EdgeScroller {
  readonly #timer = new Timer(() => this.#scroll());
  #element: HTMLElement | undefined;
  #speed = 0;
  readonly #scrolled: () => void;

  constructor(scrolled: () => void) {
    this.#scrolled = scrolled;
  }

  follow(element: HTMLElement | undefined, { clientY }: PointerEvent): void {
    this.#element = element;
    this.#speed = 0;
    if (element) {
      const { bottom, top } = element.getBoundingClientRect();
      if (clientY < top + EDGE) this.#speed = -speedAt(top + EDGE - clientY);
      else if (clientY > bottom - EDGE) this.#speed = speedAt(clientY - bottom + EDGE);
    }
    if (this.#speed === 0) this.#timer.cancel();
    else this.#timer.start(STEP);
  }

  destroy(): void {
    this.#timer.cancel();
  }

  #scroll(): void {
    const element = this.#element;
    if (!element) return;
    const before = element.scrollTop;
    element.scrollTop += this.#speed;
    // other rows lie under the pointer now; this also starts the next step
    if (element.scrollTop !== before) this.#scrolled();
  }
}

/** Rises slowly, so that one can stop at a certain row, and no further beyond the edge. */
function speedAt(depth: number): number {
  return Math.ceil(MOST * Math.min(1, depth / EDGE) ** 2);
}
