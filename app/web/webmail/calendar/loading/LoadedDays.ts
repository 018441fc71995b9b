import { daysBetween } from '../../../ui/dates/days.ts';
import type { DateRange } from '../data/times.ts';

const EPOCH = new Date(1970, 0, 1);

/**
 * The days that have been requested, by calendar. A day is added with its request, so that it isn't requested twice.
 */
export class LoadedDays {
  readonly #days = new Map<string, Set<number>>();

  has(range: DateRange, folderIds: readonly string[]): boolean {
    const days = numbersOf(range);
    return folderIds.every((id) => days.every((day) => this.#days.get(id)?.has(day)));
  }

  add(range: DateRange, folderIds: readonly string[]): void {
    for (const id of folderIds) {
      const days = this.#days.get(id) ?? new Set();
      for (const day of numbersOf(range)) days.add(day);
      this.#days.set(id, days);
    }
  }

  delete(range: DateRange, folderIds: readonly string[]): void {
    for (const id of folderIds) for (const day of numbersOf(range)) this.#days.get(id)?.delete(day);
  }

  /** Of one calendar, or of all. */
  clear(folderId?: string): void {
    if (folderId === undefined) this.#days.clear();
    else this.#days.delete(folderId);
  }
}

function numbersOf({ start, end }: DateRange): number[] {
  const first = daysBetween(EPOCH, start);
  return Array.from({ length: daysBetween(start, end) }, (_, index) => first + index);
}
