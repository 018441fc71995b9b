import { Timer } from '../timers.ts';

export interface RowUpdate<R> {
  readonly record: R;
  /** The fields that have changed since the last drawing, each once. */
  readonly names: readonly string[];
}

// the length of a burst: what the server reports together arrives in one turn
const BURST = 1;

/** Gathers changes of records, so that a burst of them draws each row once. */
export class RowUpdates<R> {
  readonly #pending = new Map<unknown, RowUpdate<R>>();
  readonly #timer = new Timer(() => this.#flush());
  readonly #view: { draw(updates: readonly RowUpdate<R>[]): void };

  constructor(view: { draw(updates: readonly RowUpdate<R>[]): void }) {
    this.#view = view;
  }

  /** A record that is waiting already goes to the end, with the names of all its changes. */
  add(key: unknown, record: R, names: readonly string[] = []): void {
    const known = this.#pending.get(key);
    this.#pending.delete(key);
    this.#pending.set(key, { record, names: [...new Set([...(known?.names ?? []), ...names])] });
    this.#timer.start(BURST);
  }

  clear(): void {
    this.#timer.cancel();
    this.#pending.clear();
  }

  destroy(): void {
    this.clear();
  }

  #flush(): void {
    const updates = [...this.#pending.values()];
    this.#pending.clear();
    this.#view.draw(updates);
  }
}
