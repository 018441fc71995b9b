import type { Component } from '../Component.ts';
import { environment } from '../environment.ts';
import { Mask } from '../panel/Mask.ts';
import type { Off } from '../Source.ts';
import type { ListData } from './ListData.ts';

// a load that is given up ends without an event
const CHECK = 300;

/** Covers a list while its data load: at once for the pointer, after a moment for the eye. */
export class ListLoadMask {
  readonly #mask: Mask;
  readonly #check;
  #store: ListData | undefined;
  #unbind: Off[] = [];
  readonly #view: Component;
  readonly #listener: { appeared(): void; ended(): void };

  constructor(view: Component, delay: number | undefined, listener: { appeared(): void; ended(): void }) {
    this.#view = view;
    this.#listener = listener;
    this.#mask = view.own(new Mask(view, { delay, blocksAtOnce: true, onAppear: () => listener.appeared() }));
    this.#check = view.timer(() => this.#look());
  }

  get isSeen(): boolean {
    return this.#mask.isSeen;
  }

  watch(store: ListData | undefined): void {
    for (const off of this.#unbind) off();
    this.#store = store;
    this.#unbind = store
      ? [
          // others may still refuse
          this.#view.listen(store, 'beforeload', () => queueMicrotask(() => this.#look())),
          this.#view.listen(store, 'load', () => this.#look()),
        ]
      : [];
    this.#look();
  }

  #look(): void {
    if (this.#store?.isLoading()) {
      this.#mask.show(environment.texts.loading);
      this.#check.restart(CHECK);
    } else if (this.#mask.isOn) {
      this.#check.cancel();
      this.#mask.hide();
      this.#listener.ended();
    }
  }
}
