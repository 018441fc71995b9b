import { nthDayFrom, startOfDay } from '../../../ui/dates/days.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { tr } from '../../locale/translate.ts';
import type { CalendarContext } from '../context.ts';
import type { DateRange, EventTimes } from '../data/times.ts';
import type { ScrollerEnd } from '../days.ts';
import type { AgendaDays } from './AgendaDays.ts';
import { LoadedDays } from './LoadedDays.ts';
import { RangeReads } from './RangeReads.ts';

/** What the requests of one chain share. Everything but `folderId` concerns the agenda alone. */
export interface Chain {
  /** The one calendar that is reloaded. */
  folderId?: string;
  scrollerEnd?: ScrollerEnd;
  /** On so many different days rows have to begin. */
  requiredDayCount?: number;
}

/** Whether the shown days have all their events. */
export type LoadState = 'complete' | 'loading' | 'failed';

export interface RangeLoaderEvents extends SourceEvents {
  /** `state` may have changed. */
  progress: [];
}

/**
 * Keeps the store filled for the shown days. A chain asks for one range at a time: the shown days, those after them,
 * those before them, as they are when each answer comes. Chains may run side by side.
 */
export class RangeLoader extends Source {
  declare readonly events: RangeLoaderEvents;

  /** Set by the agenda when it is made. */
  agenda: AgendaDays | undefined;

  readonly #context: CalendarContext;
  readonly #reads: RangeReads;
  readonly #loaded = new LoadedDays();
  #isReloadDue = false;

  constructor(context: CalendarContext) {
    super();
    this.#context = context;
    const { navigation, calendars, store } = context;
    this.#reads = this.own(new RangeReads(context));
    this.listen(this.#reads, 'change', () => this.fire('progress'));
    this.listen(this.#reads, 'lateanswer', (ids) => {
      for (const id of ids) void this.reload(id);
    });
    this.listen(navigation, 'viewchange', (type) => {
      if (type !== 'agendaView' && store.isQuickSearchEnabled()) this.#endQuickSearch();
    });
    this.listen(navigation, 'basedaychange', (isViewChanged) => this.#followBaseDay(isViewChanged));
    this.listen(navigation, 'rangechange', (isBaseDayChanged, end) => void this.#followDays(isBaseDayChanged, end));
    this.listen(calendars, 'load', () => this.#reloadOnce());
    this.listen(calendars, 'checkchange', (_, isChecked) => isChecked && !calendars.isLoadEnding && this.#reloadOnce());
    this.listen(store, 'outdated', () => void this.reload());
  }

  get state(): LoadState {
    const { calendars, navigation } = this.#context;
    const [first, last] = [navigation.days.at(0), navigation.days.at(-1)];
    if (!calendars.isLoaded || !first || !last) return 'loading';
    const shown = { start: first.t_date, end: nthDayFrom(last.t_date, 1) };
    const isMissing = (id: string) =>
      this.#shownAgenda
        ? this.#reads.isLagging(id) || this.#reads.isAwaited(id)
        : !this.#loaded.has(shown, [id]) || this.#reads.isAwaited(id, shown);
    const missing = calendars.checkedIds.filter(isMissing);
    if (missing.length === 0) return 'complete';
    return missing.some((id) => this.#reads.isAwaited(id)) ? 'loading' : 'failed';
  }

  /** Asks again for what couldn't be loaded. */
  async retry(): Promise<void> {
    await Promise.all([this.prefetchData(), this.#reloadLagging()]);
  }

  /** Asks for what is missing. True when everything is there; false after a failure, and with no calendar to ask. */
  async prefetchData(chain: Chain = {}): Promise<boolean> {
    let fetchedCount = 0;
    while (!this.destroyed) {
      const folderIds = this.#calendarsOf(chain);
      const firstDay = this.#context.navigation.days[0]?.t_date;
      if (!firstDay || folderIds.length === 0) return false;
      const agenda = this.#shownAgenda;
      if (agenda && chain.folderId !== undefined && !agenda.isReloading(chain.folderId)) return false;
      const range = agenda
        ? nextOfAgenda(agenda, firstDay, chain, fetchedCount)
        : this.#nextOfGrid(firstDay, folderIds);
      if (!range) {
        agenda?.endChain(chain.folderId);
        if (chain.folderId !== undefined) this.#reads.rejoin(chain.folderId);
        this.fire('progress');
        return true;
      }
      const count = await this.#loadEvents(range, folderIds, chain);
      if (count === undefined) return false;
      fetchedCount = count;
    }
    return false;
  }

  /** Reads one calendar anew, or all that are checked. While another module is shown, that waits for the return. */
  async reload(folderId?: string): Promise<boolean> {
    const { calendars, store, isActive } = this.#context;
    if (folderId !== undefined && !calendars.isChecked(folderId)) return false;
    const only = isActive() ? folderId : undefined;
    this.#loaded.clear(only);
    if (only === undefined) this.#reads.rejoin();
    const agenda = this.#shownAgenda;
    const isEmpty = calendars.checkedIds.length === 0;
    agenda?.clear(!isEmpty, only);
    if (agenda && isEmpty) store.removeAll();
    return isActive() && this.prefetchData({ folderId });
  }

  /** The agenda shows only what holds all words of the text; none ends the search. */
  setQuickSearch(text: string): Promise<boolean> {
    const { store } = this.#context;
    if (text) store.addQuickSearchFilter(text);
    else if (store.isQuickSearchEnabled()) store.disableQuickSearch();
    else return Promise.resolve(true);
    return this.reload();
  }

  /** Whether neither the first nor the last day of an event has been asked for. */
  isOutOfLoadedRange({ start, end }: Pick<EventTimes, 'start' | 'end'>, folderId: string): boolean {
    // the agenda trims its list at any time
    if (this.#shownAgenda) return true;
    return [start, end]
      .map(startOfDay)
      .every((day) => !this.#loaded.has({ start: day, end: nthDayFrom(day, 1) }, [folderId]));
  }

  get #shownAgenda(): AgendaDays | undefined {
    return this.#context.navigation.viewType === 'agendaView' ? this.agenda : undefined;
  }

  /** Several calendars may be checked in one turn, each with an event of its own. */
  #reloadOnce(): void {
    if (this.#isReloadDue) return;
    this.#isReloadDue = true;
    queueMicrotask(() => {
      this.#isReloadDue = false;
      void this.reload();
    });
  }

  #calendarsOf({ folderId }: Chain): readonly string[] {
    const { checkedIds } = this.#context.calendars;
    if (folderId !== undefined) return checkedIds.filter((id) => id === folderId);
    const working = checkedIds.filter((id) => !this.#reads.isLagging(id));
    return working.length > 0 ? working : checkedIds;
  }

  #nextOfGrid(firstDay: Date, folderIds: readonly string[]): DateRange | undefined {
    const { navigation } = this.#context;
    const [shown, buffer] = [navigation.days.length, navigation.getDayCount('forbuffer')];
    const days = (from: number, to: number) => ({ start: nthDayFrom(firstDay, from), end: nthDayFrom(firstDay, to) });
    return [days(0, shown), days(shown, shown + buffer), days(-buffer, 0)].find(
      (range) => !this.#loaded.has(range, folderIds),
    );
  }

  /** Gives the number of occurrences that came; nothing after a failure. */
  async #loadEvents(range: DateRange, ids: readonly string[], { folderId }: Chain): Promise<number | undefined> {
    const { messages } = this.#context;
    const agenda = this.#shownAgenda;
    if (agenda) agenda.noteAsked(range, folderId);
    else this.#loaded.add(range, ids);

    const { failedIds, count, microsoftErrors } = await this.#reads.read(range, ids, agenda === undefined);
    const hasFailed = failedIds.length > 0;
    const isRetry = folderId !== undefined && this.#reads.isLagging(folderId);
    const lags = hasFailed && agenda === this.#shownAgenda && failedIds.length < ids.length;
    if (lags) this.#reads.leaveBehind(failedIds);
    if (hasFailed) this.#loaded.delete(range, failedIds);
    this.fire('progress');
    // the other calendars' days stay loaded
    if (hasFailed && isRetry) return void agenda?.endChain(folderId);
    agenda?.noteAnswered(range, lags || !hasFailed, folderId);
    for (const error of new Set(microsoftErrors)) {
      const text = tr('Failed to load calendar events from Microsoft Account. ', 'folders');
      messages().showError(tr('Webmail error', 'mail'), text + error);
    }
    return lags || !hasFailed ? count : undefined;
  }

  async #followDays(isBaseDayChanged: boolean, scrollerEnd: ScrollerEnd | undefined): Promise<void> {
    const agenda = this.#shownAgenda;
    const day = this.#context.navigation.days[0].t_date;
    if (agenda && !isBaseDayChanged) {
      const isDone = scrollerEnd
        ? agenda.dayIsInAllowedRangeBorder(day, scrollerEnd)
        : agenda.isInLoadedRange({ start: day, end: day });
      if (isDone) return;
    }
    void this.#reloadLagging();
    const isComplete = await this.prefetchData(isBaseDayChanged ? {} : { scrollerEnd });
    if (!isComplete || !isBaseDayChanged) return;
    const { navigation } = this.#context;
    if (agenda) this.#shownAgenda?.selectDay(navigation.isInAllowedRange(day) ? day : navigation.baseDay);
  }

  async #reloadLagging(): Promise<void> {
    const ids = this.#reads.lagging.filter((id) => !this.#shownAgenda?.isReloading(id) && !this.#reads.isAwaited(id));
    await Promise.all(ids.map((id) => this.reload(id)));
  }

  /** Every switch of the view begins with nothing loaded, but for the days that the agenda hands on. */
  #followBaseDay(isViewChanged: boolean): void {
    const agenda = this.#shownAgenda;
    if (isViewChanged) {
      const range = agenda ? undefined : this.agenda?.getLoadedRange();
      this.#loaded.clear();
      this.agenda?.clear(agenda !== undefined);
      if (range) this.#loaded.add(range, this.#calendarsOf({}));
      this.#reads.rejoin();
    }
    agenda?.reduceLoadedRange(isViewChanged);
  }

  /** What the search has left in the store isn't all that its days hold. */
  #endQuickSearch(): void {
    this.#context.store.disableQuickSearch();
    this.agenda?.clear(true);
  }
}

/** At an end of the list, further ranges are asked for until one brings something. */
function nextOfAgenda(agenda: AgendaDays, firstDay: Date, chain: Chain, fetchedCount: number): DateRange | undefined {
  const { folderId, requiredDayCount } = chain;
  const end = fetchedCount === 0 ? chain.scrollerEnd : undefined;
  const checks = [
    {},
    { checkedRange: 'rangeNext', requiredDayCount, isUnlimited: end === 'forward' },
    { checkedRange: 'rangePrev', isUnlimited: end !== undefined },
  ] as const;
  for (const check of checks) {
    const range = agenda.getRangeToLoad(firstDay, { ...check, folderId });
    if (range && !agenda.isInLoadedRange(range, folderId)) return range;
  }
  return undefined;
}
