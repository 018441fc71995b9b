import type { DateRange } from '../data/times.ts';
import type { ScrollerEnd } from '../days.ts';

/** The range after the shown one, or the one before it. */
export type CheckedRange = 'rangeNext' | 'rangePrev';

export interface AgendaCheck {
  /** Absent for the range that begins with the first day. */
  checkedRange?: CheckedRange;
  /** On so many different days rows have to begin. */
  requiredDayCount?: number;
  /** Asks for a further range however many rows there are. */
  isUnlimited?: boolean;
  /** The calendar that is reloaded by itself. */
  folderId?: string;
}

/**
 * What the loader asks of the agenda, which keeps one loaded range in place of single days. A `folderId` always names a
 * calendar that is reloaded by itself, with a range of its own from `clear` to `endChain`.
 */
export interface AgendaDays {
  getRangeToLoad(firstDay: Date, check: AgendaCheck): DateRange | undefined;
  /** Both ends are inclusive. */
  isInLoadedRange(range: DateRange, folderId?: string): boolean;
  dayIsInAllowedRangeBorder(day: Date, direction: ScrollerEnd): boolean;
  /** False when another chain has ended the calendar's reload, or a reload of all has taken its place. */
  isReloading(folderId: string): boolean;
  noteAsked(range: DateRange, folderId?: string): void;
  /** A range that isn't complete has to be asked for again. */
  noteAnswered(range: DateRange, isComplete: boolean, folderId?: string): void;
  /** Nothing is missing any more: the time to trim the list. */
  endChain(folderId?: string): void;
  /** Forgets what is loaded. `forReload` keeps the rows until the new answers are there. */
  clear(forReload: boolean, folderId?: string): void;
  /** The base day has moved, or the agenda has just been switched to. */
  reduceLoadedRange(isViewChanged: boolean): void;
  /** The days that are loaded, for the view that follows. */
  getLoadedRange(): DateRange | undefined;
  /** Selects the first row at or after the day. */
  selectDay(day: Date): void;
}
