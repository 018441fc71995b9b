import type { Occurrence } from '../data/Occurrence.ts';

/** Gives the module's key handling the selection of a grid. */
export class CalendarSelectionModel {
  #selection: readonly Occurrence[] = [];

  select(records: Occurrence | readonly Occurrence[]): void {
    this.#selection = [records].flat();
  }

  getSelection(): Occurrence[] {
    return [...this.#selection];
  }

  /** A grid selects one occurrence at a time. */
  selectAll(): void {}
}
