import { addDays, areSameDays, daysBetween, startOfDay } from '../../../ui/dates/days.ts';
import { environment } from '../../../ui/environment.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { type DayEntry, dayEntries, type HighlightDays, type ScrollerEnd, type ViewType } from '../days.ts';
import type { BaseViewPanel } from './BaseViewPanel.ts';
import {
  type DayCountPurpose,
  type DayLayout,
  dayCount,
  firstDayFor,
  firstOfMonth,
  firstVisibleDayFor,
  weeksOfMonth,
} from './dayRanges.ts';

export interface NavigationEvents extends SourceEvents {
  /** A switch was asked for, also one to the view that is shown. The selection ends here. */
  beforeswitch: [type: ViewType];
  /** `viewType` is the new one; the days and the panel follow. */
  viewchange: [type: ViewType, previous: ViewType | undefined];
  /** The base day has moved, or the view has changed. */
  basedaychange: [isViewChanged: boolean];
  /** `days` are new and need their events; the panel gets them next. */
  rangechange: [isBaseDayChanged: boolean, scrollerEnd: ScrollerEnd | undefined];
  /** The panel shows the days for this date. */
  datechange: [date: Date];
  /** Midnight has passed; the displayed days have stayed. */
  todaychange: [today: Date];
}

export interface DateChange {
  /** Makes the date the base day; one outside the allowed range becomes it anyway. */
  changesBaseDay?: boolean;
  isFromScroller?: boolean;
  scrollerEnd?: ScrollerEnd;
}

export type NavigatedView = Pick<BaseViewPanel, 't_setDays' | 'getHighlightDays'>;

/** Milliseconds. A timer set for midnight would be late after the machine has slept. */
const TODAY_CHECK = 5000;
const ALLOWED_MONTHS = 13;

/** Decides which days the calendar shows, and moves the user through them. */
export class CalendarNavigation<V extends NavigatedView = BaseViewPanel> extends Source {
  declare readonly events: NavigationEvents;

  readonly #showPanel: (type: ViewType) => V;
  #view: V | undefined;
  #viewType: ViewType | undefined;
  #usualWeekCount = 5;
  #weekCount = this.#usualWeekCount;
  #days: readonly DayEntry[] = [];
  #today = startOfDay(getCurrentDate());
  /** What today was when the user last moved. */
  #todayAtLastMove = this.#today;
  #firstDay = this.#today;
  /** Scrolled or not, a month whose first week is on top is shown whole, and the steps begin at it. */
  #topMonth = this.#today;
  #baseDay = this.#today;
  #lastVisibleDay: Date | undefined;

  /** `showPanel` brings the panel of a type into view, and makes it first if need be. */
  constructor(showPanel: (type: ViewType) => V) {
    super();
    this.#showPanel = showPanel;
    this.every(TODAY_CHECK, () => this.#followToday());
  }

  /** The shown panel; none before the first switch. */
  get view(): V | undefined {
    return this.#view;
  }

  get viewType(): ViewType | undefined {
    return this.#viewType;
  }

  /** Empty before the first switch. */
  get days(): readonly DayEntry[] {
    return this.#days;
  }

  /** The agenda lists events from this day on. */
  get baseDay(): Date {
    return this.#baseDay;
  }

  /** The first day after the allowed range. */
  get maxBaseDay(): Date {
    return firstOfMonth(this.#baseDay, ALLOWED_MONTHS);
  }

  isInAllowedRange(date: Date): boolean {
    return date >= this.#baseDay && date < this.maxBaseDay;
  }

  getDayCount(purpose: DayCountPurpose): number {
    return dayCount(this.#layout, purpose);
  }

  getHighlightDays(): HighlightDays {
    const { firstDay = this.#firstVisibleDay, dayCount = this.getDayCount('forhighlight') } =
      this.#view?.getHighlightDays() ?? {};
    return { firstDay, dayCount };
  }

  isDayDisplayed(date: Date | null | undefined): boolean {
    if (!date || !this.#view) return false;
    const index = daysBetween(this.#firstVisibleDay, date);
    return index >= 0 && index < this.getHighlightDays().dayCount;
  }

  /** The day at which the next view opens. */
  setVisibleDay(day: Date): void {
    this.#lastVisibleDay = day;
  }

  /** A switch to the view that is shown does nothing unless it is forced. */
  switchToView(type: ViewType, day?: Date, isForced = false): void {
    const previous = this.#viewType;
    if (previous) this.fire('beforeswitch', type);
    if (type === previous && !isForced) return;
    const date = day ?? this.#getDayToOpen(type);
    this.#viewType = type;
    this.fire('viewchange', type, previous);
    this.#setBaseDay(date, true);
    this.#computeDays(date, false);
    this.#view = this.#showPanel(type);
    this.changeDate(date, { changesBaseDay: true });
  }

  changeDate(date: Date, { changesBaseDay = false, isFromScroller = false, scrollerEnd }: DateChange = {}): void {
    const view = this.#view;
    if (!view) return;
    const isBaseDayChanged = changesBaseDay || !this.isInAllowedRange(date);
    if (isBaseDayChanged) this.#setBaseDay(date, false);
    this.#computeDays(date, isFromScroller);
    this.fire('rangechange', isBaseDayChanged, scrollerEnd);
    view.t_setDays(this.#days, { baseDay: this.#baseDay, isFromScroller });
    this.#lastVisibleDay = date;
    this.fire('datechange', date);
  }

  goToday(): void {
    this.changeDate(startOfDay(getCurrentDate()), { changesBaseDay: true });
  }

  /** One step forward or back. */
  go(direction: 1 | -1): void {
    const { type, isCompact } = this.#layout;
    if (type === 'monthView') this.changeDate(firstOfMonth(this.#topMonth, direction));
    else if (type === 'agendaView') this.changeDate(addDays(this.#baseDay, direction), { changesBaseDay: true });
    else if (isCompact) this.changeDate(addDays(this.#firstDay, direction), { changesBaseDay: true });
    else this.changeDate(addDays(this.#firstDay, direction * this.getDayCount('formove')));
  }

  /** Moves the month by one row. */
  scrollByWeek(direction: 1 | -1): void {
    this.changeDate(addDays(this.#firstVisibleDay, direction * 7), { isFromScroller: true });
  }

  /** The number of rows that the month reports; a long month gets one more. */
  setWeekCount(count: number): void {
    if (count === this.#usualWeekCount) return;
    this.#usualWeekCount = count;
    this.changeDate(this.#firstDay);
  }

  /** After a new login on a later day, a view of "today" moves to the new day. */
  updateAfterRelogin(): void {
    this.#followToday();
    const [before, today] = [this.#todayAtLastMove, this.#today];
    if (areSameDays(before, today)) return;
    if (this.isDayDisplayed(before) || this.isDayDisplayed(today)) this.changeDate(today);
  }

  get #layout(): DayLayout {
    return {
      type: this.#viewType ?? 'weekView',
      firstWeekday: environment.firstWeekday,
      weekCount: this.#weekCount,
      isCompact: environment.look === 'newer' && environment.isTouch,
    };
  }

  get #firstVisibleDay(): Date {
    return this.#days[0]?.t_date ?? this.#firstDay;
  }

  #computeDays(date: Date, isFromScroller: boolean): void {
    this.#followToday();
    const layout = this.#layout;
    this.#todayAtLastMove = this.#today;
    this.#firstDay = firstDayFor(layout, date, isFromScroller);
    const firstVisibleDay = firstVisibleDayFor(layout, this.#firstDay);
    this.#topMonth = firstOfMonth(addDays(firstVisibleDay, 6), 0);
    this.#weekCount = weeksOfMonth(this.#topMonth, layout.firstWeekday, this.#usualWeekCount);
    this.#days = dayEntries(firstVisibleDay, this.getDayCount('forshow'), this.#today);
  }

  #setBaseDay(date: Date, isViewChanged: boolean): void {
    if (!isViewChanged && areSameDays(date, this.#baseDay)) return;
    this.#baseDay = startOfDay(date);
    this.fire('basedaychange', isViewChanged);
  }

  #getDayToOpen(type: ViewType): Date {
    const today = startOfDay(getCurrentDate());
    const last = this.#lastVisibleDay ?? today;
    if (!this.#view) return today;
    if (type === this.#viewType) return last;
    if (this.#viewType === 'dayView') return this.#firstVisibleDay;
    if (this.#viewType === 'agendaView') return this.#baseDay;
    return [last, today].find((day) => this.isDayDisplayed(day)) ?? last;
  }

  #followToday(): void {
    const today = startOfDay(getCurrentDate());
    if (areSameDays(today, this.#today)) return;
    this.#today = today;
    this.#days = dayEntries(this.#firstVisibleDay, this.#days.length, today);
    this.#view?.t_setDays(this.#days, { baseDay: this.#baseDay, isFromScroller: true });
    this.fire('todaychange', today);
  }
}
