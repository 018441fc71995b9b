import type { Component } from '../../../../ui/Component.ts';
import { environment } from '../../../../ui/environment.ts';
import { queryAll } from '../../../../ui/query.ts';
import { windowMode } from '../../start/windowMode.ts';

/** Keeps an element at the lower edge of the window's top bar, or at the top of a window that has none. */
export class BelowTopBar {
  readonly #sizes = new ResizeObserver(() => this.#follow());
  #topBar: Component | undefined;
  readonly #el: HTMLElement;

  constructor(el: HTMLElement) {
    this.#el = el;
  }

  start(): void {
    this.#topBar = findTopBar();
    // what is above the bar moves it
    for (let at = this.#topBar?.el ?? null; at; at = at.previousElementSibling as HTMLElement | null) {
      this.#sizes.observe(at);
    }
    this.#follow();
  }

  stop(): void {
    this.#sizes.disconnect();
  }

  #follow(): void {
    const edge = this.#topBar?.live ? this.#topBar.el.getBoundingClientRect().bottom : 0;
    this.#el.style.top = `${Math.max(0, edge)}px`;
  }
}

/** In a window that shows one message that is the toolbar; the newer look has it further down. */
function findTopBar(): Component | undefined {
  if (windowMode.isInWindow && environment.look === 'newer') return undefined;
  const bars: Component[] = windowMode.isInWindow ? queryAll('moduletoolbar') : queryAll('navigationbar');
  return bars.find((bar) => bar.live);
}
