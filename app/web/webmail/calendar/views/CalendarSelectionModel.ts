import type { Occurrence } from '../data/Occurrence.ts';

/** Tells the module's key handling what is selected in a grid. */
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
