import type { Component } from '../../../../ui/Component.ts';
import { environment } from '../../../../ui/environment.ts';
import { queryAll } from '../../../../ui/query.ts';
import { windowMode } from '../../start/windowMode.ts';

/** Keeps an element at the lower edge of the window's top bar, or at the top of a window that has none. */
export class BelowTopBar {
  readonly #sizes = new ResizeObserver(() => this.#follow());
  readonly #el: HTMLElement;

  constructor(el: HTMLElement) {
    this.#el = el;
  }

  start(): void {
    for (const bar of findTopBars()) {
      // what is above the bar moves it
      for (let at: Element | null = bar; at; at = at.previousElementSibling) this.#sizes.observe(at);
    }
    this.#follow();
  }

  stop(): void {
    this.#sizes.disconnect();
  }

  #follow(): void {
    const topBar = findTopBars().find((bar) => bar.checkVisibility());
    this.#el.style.top = `${Math.max(0, topBar?.getBoundingClientRect().bottom ?? 0)}px`;
  }
}

/** In a window that shows one message that is the toolbar; the newer look has it further down. */
function findTopBars(): Element[] {
  if (windowMode.isInWindow && environment.look === 'newer') return [];
  const bars: Component[] = windowMode.isInWindow ? queryAll('moduletoolbar') : queryAll('navigationbar');
  // on a phone, an open item has its own in place of the common one
  return [...bars.map(({ el }) => el), ...document.querySelectorAll('[role="toolbar"]:has(.previewBack)')];
}
