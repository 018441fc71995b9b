import type { Component } from '../../../ui/Component.ts';
import { Mask } from '../../../ui/panel/Mask.ts';

/** Covers the whole window with a text while the user has to wait. */
export class LoadMask {
  #mask: Mask | undefined;

  /** The viewport, once it exists. */
  over: Component | undefined;

  /** Blocks at once, and is seen after `delay` milliseconds. */
  show(text: string, delay?: number): void {
    if (!this.over) return;
    this.#mask ??= new Mask(this.over, { blocksAtOnce: true, cls: 'fullscreen-mask' });
    this.#mask.show(text, delay);
  }

  hide(): void {
    this.#mask?.hide();
  }

  /** Covers the window until the promise settles. */
  async during<T>(text: string, work: Promise<T>): Promise<T> {
    this.show(text);
    try {
      return await work;
    } finally {
      this.hide();
    }
  }
}

export const loadMask = new LoadMask();
