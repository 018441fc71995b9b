import { areSameDays, nthDayFrom } from '../../../ui/dates/days.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type { CalendarContext } from '../context.ts';
import type { DateRange } from '../data/times.ts';
import type { ScrollerEnd } from '../days.ts';
import type { AgendaCheck, AgendaDays } from '../loading/AgendaDays.ts';
import type { AgendaRows } from './AgendaRows.ts';
import { common, holds, joined, missingOf, windowsFrom } from './ranges.ts';

export interface AgendaRangesEvents extends SourceEvents {
  /** A range has been answered, or has failed. */
  answered: [isComplete: boolean];
}

/** What the ranges need from the list on screen. */
export interface AgendaView {
  /** So many rows can be seen at most. */
  readonly rowCapacity: number;
  selectDay(day: Date): void;
}

// In days. Growing steps cross an empty year in four requests.
const DEFAULT_LENGTH = 28;
const FORWARD_STEPS = [28, 84, 290];
const BACKWARD_STEPS = [-28, -28, -84];
const FORWARD_TRIM_STEPS = [28, 28, 28, 84];
// rows ahead of the first shown day, and behind it
const FEWEST_ROWS = 20;
const MOST_ROWS = 50;

/**
 * Decides which days the agenda loads and lists. It can't know how many days fill the screen, so it asks in growing
 * steps until there are enough rows around the first shown day, and cuts the range again where too many pile up.
 */
export class AgendaRanges extends Source implements AgendaDays {
  declare readonly events: AgendaRangesEvents;

  /** Missing until the list has been made. */
  view: AgendaView | undefined;

  readonly #context: Pick<CalendarContext, 'store' | 'navigation'>;
  /** Its days are those that have been answered; they stay through a reload. */
  readonly #rows: AgendaRows;
  /** The days that have been requested, even if their answer is still to come. */
  #loaded: DateRange | undefined;
  readonly #pending = new Set<DateRange>();
  /** What has been asked for of each calendar that is being reloaded by itself. */
  readonly #reloads = new Map<string, DateRange | undefined>();

  constructor(context: Pick<CalendarContext, 'store' | 'navigation'>, rows: AgendaRows) {
    super();
    this.#context = context;
    this.#rows = rows;
    // also raised when only a Microsoft calendar has failed: the others' events are listed then
    this.listen(context.store, 'afterload', (start, end) => {
      const range = [...this.#pending].find((one) => one.start === start && one.end === end);
      // the last answer completes all that is loaded
      const answered = range && common(this.#pending.size > 1 ? range : this.#loaded, this.#allowed);
      if (!answered || !common(answered, this.#loaded)) return;
      const days = joined(rows.days, answered);
      // one for later days may overtake the others, and would replace what is listed
      if (days.start <= this.#firstDay && days.end > this.#firstDay) rows.setDays(days);
    });
  }

  get isPending(): boolean {
    return this.#pending.size > 0;
  }

  getRangeToLoad(firstDay: Date, check: AgendaCheck): DateRange | undefined {
    const { checkedRange, folderId, isUnlimited = false } = check;
    const range = this.#defaultRange(firstDay);
    if (folderId !== undefined) return this.#rangeOfReload(range, folderId, check);
    if (!checkedRange) return missingOf(range, this.#loaded);
    return checkedRange === 'rangeNext'
      ? this.#nextRange(firstDay, range, check)
      : this.#prevRange(firstDay, isUnlimited);
  }

  isInLoadedRange(range: DateRange, folderId?: string): boolean {
    return holds(folderId === undefined ? this.#loaded : this.#reloads.get(folderId), range);
  }

  dayIsInAllowedRangeBorder(day: Date, direction: ScrollerEnd): boolean {
    const [loaded, allowed, first] = [this.#loaded, this.#allowed, this.#rows.getAt(0)];
    if (!loaded || !first) return false;
    const isAtTop = areSameDays(day, first.groupStart);
    return direction === 'backward' ? isAtTop && loaded.start <= allowed.start : !isAtTop && loaded.end >= allowed.end;
  }

  isReloading(folderId: string): boolean {
    return this.#reloads.has(folderId);
  }

  noteAsked(range: DateRange, folderId?: string): void {
    if (folderId !== undefined) this.#reloads.set(folderId, joined(this.#reloads.get(folderId), range));
    else {
      this.#loaded = joined(this.#loaded, range);
      this.#pending.add(range);
    }
  }

  noteAnswered(range: DateRange, isComplete: boolean, folderId?: string): void {
    const isCurrent = folderId === undefined ? this.#pending.delete(range) : this.#reloads.has(folderId);
    if (isCurrent && !isComplete) {
      // a calendar whose reload has failed is outdated on all days
      this.#loaded = folderId === undefined ? this.#loadedWithout(range) : undefined;
      if (folderId !== undefined) this.#reloads.delete(folderId);
    }
    this.fire('answered', isComplete);
  }

  endChain(folderId?: string): void {
    if (folderId !== undefined) this.#reloads.delete(folderId);
    const loaded = this.#loaded;
    if (!loaded || this.isPending) return;
    const { store } = this.#context;
    this.#rows.setDays(common(loaded, this.#allowed));
    store.remove(store.getEventsOutOfRange(loaded.start, loaded.end), true);
  }

  clear(forReload: boolean, folderId?: string): void {
    if (folderId !== undefined) return void this.#reloads.set(folderId, undefined);
    this.#loaded = undefined;
    this.#pending.clear();
    this.#reloads.clear();
    if (!forReload) this.#rows.setDays(undefined);
  }

  reduceLoadedRange(isViewChanged: boolean): void {
    if (isViewChanged) this.clear(false);
    else this.#cutTo(this.#allowed);
  }

  getLoadedRange(): DateRange | undefined {
    return this.#loaded;
  }

  selectDay(day: Date): void {
    this.view?.selectDay(day);
  }

  /** The first shown one. */
  get #firstDay(): Date {
    const { baseDay, days } = this.#context.navigation;
    return days[0]?.t_date ?? baseDay;
  }

  get #allowed(): DateRange {
    const { baseDay, maxBaseDay } = this.#context.navigation;
    return { start: baseDay, end: maxBaseDay };
  }

  /** A list that doesn't overflow its view can't be scrolled, and so could never ask for more. */
  #atLeastAScreen(rowCount: number): number {
    return Math.max(rowCount, (this.view?.rowCapacity ?? 0) + 1);
  }

  #defaultRange(firstDay: Date): DateRange {
    const { end: limit } = this.#allowed;
    const end = nthDayFrom(firstDay, DEFAULT_LENGTH);
    return end < limit ? { start: firstDay, end } : { start: nthDayFrom(limit, -DEFAULT_LENGTH), end: limit };
  }

  #nextRange(firstDay: Date, range: DateRange, { isUnlimited, requiredDayCount }: AgendaCheck): DateRange | undefined {
    const [loaded, rows] = [this.#loaded, this.#rows];
    if (!loaded || !this.#isAnswered(range)) return undefined;
    const lacksRows = rows.countBetween(firstDay, loaded.end) < this.#atLeastAScreen(FEWEST_ROWS);
    const lacksDays = requiredDayCount && rows.firstDays(firstDay, requiredDayCount).length < requiredDayCount;
    if (isUnlimited || lacksRows || lacksDays) {
      return this.#firstMissing(windowsFrom(range.end, FORWARD_STEPS, this.#allowed));
    }
    if (!requiredDayCount) this.#trim(firstDay, windowsFrom(range.start, FORWARD_TRIM_STEPS, this.#allowed), 'end');
    return undefined;
  }

  #prevRange(firstDay: Date, isUnlimited: boolean): DateRange | undefined {
    const windows = windowsFrom(firstDay, BACKWARD_STEPS, this.#allowed);
    const loaded = this.#loaded;
    if (!loaded || isUnlimited || this.#rows.countBetween(loaded.start, firstDay) < FEWEST_ROWS) {
      return this.#firstMissing(windows);
    }
    this.#trim(firstDay, windows, 'start');
    return this.#firstMissing(windows.slice(0, 1));
  }

  /** A window whose answer is awaited ends the walk. */
  #firstMissing(windows: readonly DateRange[]): DateRange | undefined {
    const window = windows.find((one) => !this.#isAnswered(one));
    return window && !this.#isAwaited(window) ? missingOf(window, this.#loaded) : undefined;
  }

  /** Cuts one end off behind the first window with which there are more than enough rows. */
  #trim(firstDay: Date, windows: readonly DateRange[], edge: 'start' | 'end'): void {
    for (const window of windows) {
      if (!this.#isAnswered(window)) return;
      const kept = { start: firstDay, end: firstDay, [edge]: window[edge] };
      if (this.#rows.countBetween(kept.start, kept.end) <= this.#atLeastAScreen(MOST_ROWS)) continue;
      this.#cutTo({ ...this.#allowed, [edge]: window[edge] });
      return;
    }
  }

  #cutTo(range: DateRange): void {
    this.#loaded = common(this.#loaded, range);
    this.#rows.setDays(common(this.#rows.days, range));
  }

  #isAwaited(range: DateRange): boolean {
    return [...this.#pending].some((one) => common(one, range));
  }

  #isAnswered(range: DateRange): boolean {
    return holds(this.#loaded, range) && !this.#isAwaited(range);
  }

  /** The days at the first shown one, then the rest after them, then those before. */
  #rangeOfReload(range: DateRange, folderId: string, { checkedRange }: AgendaCheck): DateRange | undefined {
    const [asked, loaded] = [this.#reloads.get(folderId), this.#loaded];
    if (!checkedRange) return missingOf(range, asked);
    if (!asked || !loaded || !common(asked, loaded)) return undefined;
    const rest = checkedRange === 'rangeNext' ? { ...loaded, start: asked.end } : { ...loaded, end: asked.start };
    return rest.start < rest.end ? rest : undefined;
  }

  /** The loaded range has no gaps: of its two sides the one with the first shown day stays. */
  #loadedWithout(failed: DateRange): DateRange | undefined {
    const loaded = this.#loaded;
    if (!loaded || !common(loaded, failed)) return loaded;
    const isAhead = failed.start > loaded.start && failed.end > this.#firstDay;
    const rest = isAhead ? { ...loaded, end: failed.start } : { ...loaded, start: failed.end };
    return rest.start < rest.end ? rest : undefined;
  }
}
