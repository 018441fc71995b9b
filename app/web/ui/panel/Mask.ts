import type { Component } from '../Component.ts';
import { Timer } from '../timers.ts';
import './Mask.css';

type Covered = Pick<Component, 'el' | 'live'>;

const SCROLLS = ['wheel', 'touchmove'];

export interface MaskOptions {
  /** How long the work may last before the mask is seen. */
  delay?: number;
  /** Takes the pointer from the first moment, while the mask can't be seen yet: the mask of a loading list. */
  blocksAtOnce?: boolean;
  text?: string;
  cls?: string;
  /** The mask can be seen from now on. */
  onAppear?(): void;
}

/** Covers a component while something is going on in it; work that ends within a moment shows nothing. */
export class Mask {
  readonly #timer = new Timer(() => this.#appear());
  readonly #options: MaskOptions;
  #text: string;
  #cover: HTMLElement | undefined;
  readonly #component: Covered;

  constructor(component: Covered, options: MaskOptions = {}) {
    this.#component = component;
    this.#options = options;
    this.#text = options.text ?? '';
  }

  /** Asked for, though perhaps not seen yet. */
  get isOn(): boolean {
    return this.#cover !== undefined || this.#timer.isPending;
  }

  get isSeen(): boolean {
    return this.#cover?.hasAttribute('data-seen') ?? false;
  }

  show(text?: string, delay = this.#options.delay ?? 250): void {
    const isNew = text !== undefined && text !== this.#text;
    if (isNew) this.#text = text;
    if (this.isSeen) {
      if (isNew) this.#say(); // a ring that is made anew turns from the beginning
      return;
    }
    const { blocksAtOnce } = this.#options;
    if (!blocksAtOnce) {
      this.#timer.restart(delay);
      return;
    }
    this.#block();
    if (delay > 0) this.#timer.start(delay);
    else this.#appear();
  }

  hide(): void {
    this.#timer.cancel();
    if (!this.#cover) return;
    this.#cover.remove();
    this.#cover = undefined;
    this.#component.el.removeAttribute('aria-busy');
    this.#component.el.removeEventListener('scroll', this.#follow);
    for (const name of SCROLLS) this.#component.el.removeEventListener(name, this.#stayInPlace);
  }

  destroy(): void {
    this.hide();
  }

  #block(): void {
    if (this.#cover) return;
    const { el } = this.#component;
    const { scrollLeft, scrollTop } = el; // asked for after the changes below, the page would be laid out once more
    const cover = document.createElement('div');
    cover.className = `mask ${this.#options.cls ?? ''}`.trim();
    this.#cover = cover;
    el.classList.add('masked');
    el.setAttribute('aria-busy', 'true');
    el.prepend(cover); // before all markup, where redraws leave it alone
    el.addEventListener('scroll', this.#follow, { passive: true });
    // not on the cover, which may let presses through
    for (const name of SCROLLS) el.addEventListener(name, this.#stayInPlace, { passive: false });
    this.#moveTo(scrollLeft, scrollTop);
  }

  #appear(): void {
    if (!this.#component.live) return;
    this.#block();
    this.#cover?.setAttribute('data-seen', '');
    this.#say();
    this.#options.onAppear?.();
  }

  #say(): void {
    if (!this.#cover) return;
    const icon = document.createElement('span');
    icon.className = 'icon loading-icon';
    const text = document.createElement('span');
    text.textContent = this.#text;
    const message = document.createElement('div');
    message.className = 'maskMsg';
    message.setAttribute('role', 'status');
    message.append(icon, ...(this.#text ? [text] : []));
    this.#cover.replaceChildren(message);
  }

  /** What already scrolls can't be stopped. */
  readonly #stayInPlace = (event: Event): void => {
    if (event.cancelable) event.preventDefault();
  };

  /** Stays over what is seen of a component that scrolls. */
  readonly #follow = (): void => {
    this.#moveTo(this.#component.el.scrollLeft, this.#component.el.scrollTop);
  };

  #moveTo(left: number, top: number): void {
    if (this.#cover) this.#cover.style.translate = left || top ? `${left}px ${top}px` : '';
  }
}
