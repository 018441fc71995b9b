const keepers = new WeakMap<Element, ScrollKeeper>();

const sizes =
  typeof ResizeObserver === 'undefined'
    ? undefined
    : new ResizeObserver((entries) => {
        for (const { contentRect, target } of entries) keepers.get(target)?.resized(contentRect.height > 0);
      });

/**
 * Puts a scrolled element back to its offsets after redraws, and after it was away from the page: a browser forgets
 * them when an element is hidden or taken out of the document.
 */
export class ScrollKeeper {
  /** The vertical offset is kept elsewhere. */
  ignoresTop = false;
  #top = 0;
  #left = 0;
  #isAway = false;
  readonly #el: HTMLElement;

  constructor(el: HTMLElement) {
    this.#el = el;
    el.addEventListener('scroll', this.#remember, { passive: true });
  }

  /** Runs a redraw that may shorten the content for a moment. */
  over(redraw: () => void): void {
    const { scrollLeft, scrollTop } = this.#el;
    redraw();
    if (scrollLeft === 0 && scrollTop === 0) return;
    this.#top = scrollTop;
    this.#left = scrollLeft;
    this.#restore();
  }

  /** Forgets the offsets and starts at the top left. */
  clear(): void {
    this.#top = this.#left = 0;
    this.#el.scrollTo(0, 0);
  }

  resized(isSeen: boolean): void {
    if (isSeen && this.#isAway) this.#restore();
    this.#isAway = !isSeen;
  }

  destroy(): void {
    sizes?.unobserve(this.#el);
  }

  #restore(): void {
    const el = this.#el;
    if (!this.ignoresTop && el.scrollTop !== this.#top) el.scrollTop = this.#top;
    if (el.scrollLeft !== this.#left) el.scrollLeft = this.#left;
  }

  readonly #remember = (): void => {
    // the offsets of an element without a box are 0
    if (this.#isAway || this.#el.clientHeight === 0) return;
    this.#top = this.#el.scrollTop;
    this.#left = this.#el.scrollLeft;
    if (keepers.has(this.#el)) return;
    keepers.set(this.#el, this);
    sizes?.observe(this.#el);
  };
}
