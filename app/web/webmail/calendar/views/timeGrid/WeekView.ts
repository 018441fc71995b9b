/*
 * Draws the days as columns over half-hour rows and keeps track of which hours are seen. A redraw
 * places the now marker, lays out the events and hands the timed ones to the jumpers, which
 * compare them with the viewport. The stored viewport is the one source for scroll arithmetic:
 * user scrolling, resizing and the view's own moves write to it, and the jumpers are updated after
 * each move. Scrolling to a time waits until the grid has a height. Pointer handling starts only
 * after the first draw, because it needs the scroller element.
 */
import { environment } from '../../../../ui/environment.ts';
import { child, html, nothing } from '../../../../ui/render.ts';
import { getCurrentDate } from '../../../frame/start/clock.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { tr } from '../../../locale/translate.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import type { DayEntry } from '../../days.ts';
import { columnDayName } from '../columnDayName.ts';
import { type TimeOfDay, timeOfDay, topOf, WeekViewConsts } from '../gridTime.ts';
import type { Layout } from '../parts.ts';
import { RangeView } from '../RangeView.ts';
import type { RangeViewPanel } from '../RangeViewPanel.ts';
import { limitTopRow, topRow, topRowForJump, topRowShowing, type Viewport } from './scrolling.ts';
import { WeekViewJumpers } from './WeekViewJumpers.ts';
import { WeekViewMouseHandlers } from './WeekViewMouseHandlers.ts';
import { WeekViewNowMarker } from './WeekViewNowMarker.ts';
import { layOutWeek } from './weekLayout.ts';
import './WeekView.css';

const { t_scale } = WeekViewConsts;
const FIRST_TOP_ROW = 15; // 07:30
/** Pixels that the grid moves for each move of a pointer that marks a range beyond its edge. */
const FOLLOW_STEP = 33;
// on a day on which no zone changes its clock
const HOURS = Array.from({ length: 24 }, (_, hour) => new Date(2001, 0, 15, hour));

/** The time grid: a column for each day, a row for each half hour, and the all-day area above them. */
export class WeekView extends RangeView {
  static override readonly cls: string = 'calPanel calTimeGrid';

  /**
   * Read once, when the view is built; a later change of the environment doesn't alter it. Widths
   * are divided by it, so it has to agree with the number of days shown.
   */
  readonly t_dayColumns: number = environment.look === 'newer' && environment.isTouch ? 3 : 7;
  override readonly t_rightSpace: number = 12;
  readonly allDayContainer = division('calAllDayHeaderScrollerContent');
  /** The container of the timed boxes; it spans exactly the day columns and the 24 hours. */
  readonly partDayContainer = division('calContentBody');

  /**
   * The hour label is marked in this view's template, not in the marker's, so a change of the hour
   * has to redraw the view.
   */
  readonly #nowMarker = this.own(new WeekViewNowMarker(() => this.requestUpdate()));
  readonly #jumpers: WeekViewJumpers;
  #mouse: WeekViewMouseHandlers | undefined;
  #scroller: HTMLElement | undefined;
  /** Kept here, so that no redraw has to measure, and because the browser forgets the offset of a hidden element. */
  readonly #viewport: Viewport = { scrollTop: FIRST_TOP_ROW * t_scale, height: 0 };
  /**
   * Zero until the first resize report; that report brings the real width and a second layout.
   */
  #dayWidth = 0;
  /** A time to scroll to as soon as the grid has its height. */
  #wantedTime: TimeOfDay | undefined = timeOfDay(getCurrentDate());

  constructor(panel: RangeViewPanel) {
    super(panel);
    this.#jumpers = this.own(
      new WeekViewJumpers({
        panel,
        // Example: with 07:00 to 15:00 in view, a jump to the next event at 18:00 to 19:00 has 14
        // spare rows and gives 36 - 1 - 12 = row 23. The grid then shows 11:30 to 19:30, with one
        // row below the event.
        jump: (target, isNext) => this.#scrollToRow(topRowForJump(target, isNext, this.#viewport)),
      }),
    );
  }

  get barLayers(): readonly HTMLElement[] {
    return [this.allDayContainer];
  }

  get scroller(): HTMLElement {
    // Before the first draw there is no scroller yet. The view's own element then stands in but
    // isn't stored, so a later call still finds the real one.
    this.#scroller ??= this.el.querySelector<HTMLElement>('.calScroller') ?? undefined;
    return this.#scroller ?? this.el;
  }

  /** The row under the pointer; it may lie outside the day. */
  t_getActualIndex({ clientY }: Pick<MouseEvent, 'clientY'>): number {
    // The container moves with the scrolling, so its measured top already includes the offset.
    // With its top at -136 and the pointer at 200, the row is 336 / 24 = 14.
    return Math.floor((clientY - this.partDayContainer.getBoundingClientRect().top) / t_scale);
  }

  override t_doScroll(direction?: -1 | 1): void {
    // The current row is rounded up: from 350 px, which counts as row 15, a step up goes to 336
    // and a step down to 384.
    if (direction) this.#scrollToRow(topRow(this.#viewport) + direction);
    else this.#restoreScrolling();
  }

  override t_doScrollToTime(time: Date): void {
    this.#wantedTime = timeOfDay(time);
    this.#restoreScrolling();
  }

  /** Moves one step towards a row that isn't wholly seen. */
  scrollTowards(row: number): void {
    const { scrollTop, height } = this.#viewport;
    // A row that just touches an edge counts as well, so the grid begins to follow before the
    // pointer has left it. At offset 336 and height 600, rows 14 and 38 move it, rows 15 to 37
    // don't.
    if (row * t_scale <= scrollTop) this.#scrollTo(scrollTop - FOLLOW_STEP);
    else if ((row + 1) * t_scale >= scrollTop + height) this.#scrollTo(scrollTop + FOLLOW_STEP);
  }

  override reveal(time: Date): void {
    const top = topOf(timeOfDay(time));
    const { scrollTop, height } = this.#viewport;
    // Moves as little as possible. At offset 336 and height 600, 10:00 changes nothing, 20:00 (960
    // px) gives 960 + 24 - 600 = 384, and 06:00 gives 288. The outer minimum keeps the start of
    // the row in view even if the height is less than a row.
    this.#scrollTo(Math.min(Math.max(scrollTop, top + t_scale - height), top));
  }

  override t_trackResize(press: PointerEvent, begin: () => void): void {
    this.#mouse?.trackResize(press, begin);
  }

  protected layOut(records: readonly Occurrence[]): Layout {
    const week = layOutWeek(records, {
      days: this.days,
      rightSpace: this.t_rightSpace,
      dayWidth: this.#dayWidth,
      look: environment.look,
      allDayContainer: this.allDayContainer,
      partDayContainer: this.partDayContainer,
    });
    // on the header alone: a custom property on the whole grid would restyle every box
    const header = this.allDayContainer.closest<HTMLElement>('.calHeader');
    header?.style.setProperty('--all-day-rows', `${week.allDayRows}`);
    // The events must be handed over first, since the next call picks its targets from them.
    this.#jumpers.setEvents(week.timed, this.days.length);
    this.#jumpers.t_setPrevNextEventsJumpers(this.#viewport);
    return week.layout;
  }

  protected override draw(): void {
    const today = this.days.findIndex(({ t_isToday }) => t_isToday);
    // Comes before the drawing, so that the marker's hour is right when the template reads it. An
    // index of -1 hides the line.
    this.#nowMarker.t_handleMarker(today, this.t_dayColumns);
    super.draw();
  }

  protected override afterFirstDraw(): void {
    const { scroller } = this;
    this.#mouse = this.own(new WeekViewMouseHandlers(this, this.panel));
    this.listen(scroller, 'scroll', () => this.#onScroll(), { passive: true });
    const sizes = new ResizeObserver(() => this.#onResize());
    // The observer also reports once when it starts to observe; this first report supplies the
    // height and width that scrolling and layout wait for.
    sizes.observe(scroller);
    this.own(() => sizes.disconnect());
  }

  protected override template() {
    const { days } = this;
    const hasNames = this.t_dayColumns > 1 || environment.look === 'older';
    const columns = (cls: string) => days.map((day) => html`<div class="${cls} ${todayCls(day)}"></div>`);
    return html`
      <div class="calHeader">
        ${hasNames ? html`<div class="calWeekDaysRow">${days.map((day) => this.#dayName(day))}</div>` : nothing}
        <div class="calAllDayHeaderScroller" tabindex="-1">
          <div class="calAllDayTitle"><span>${tr('All day', 'calendar')}</span></div>
          <div class="calAllDayColumns">${columns('calAllDayColumn')}${child(this.allDayContainer)}</div>
        </div>
      </div>
      <div class="calHours">
        <div class="calScroller" tabindex="0" role="group" aria-label=${this.#label()}>
          <div class="calTimeRows" aria-hidden="true">
            ${HOURS.map(
              (time, hour) =>
                html`<div class="calTimeRowTime ${hour === this.#nowMarker.hour ? 'calCurrentHour' : ''}">${formatDate(time, 'timeBar')}</div>`,
            )}
          </div>
          <div class="calContent">${columns('calDayColumn')}${child(this.#nowMarker)}${child(this.partDayContainer)}</div>
        </div>
        ${child(this.#jumpers)}
      </div>
    `;
  }

  #label(): string {
    const ends = [this.days.at(0), this.days.at(-1)].map((day) => formatDate(day?.t_date, 'dateFullMonthYear'));
    // The set drops a repeated date, so a single day is named once and not as a span.
    return [...new Set(ends)].join(' - ');
  }

  #dayName(day: DayEntry) {
    const { t_date } = day;
    const number = html`<span class="calWeekDayNumber">${formatDate(t_date, 'j')}</span>`;
    const isNewer = environment.look === 'newer';
    const name = html`<span class="calWeekDayName">${columnDayName(t_date)}</span>`;
    const open = () => this.panel.fire('switchview', 'dayView', t_date);
    return html`<div class="calWeekDayHeaderContent ${todayCls(day)}">
      ${
        this.t_dayColumns === 1
          ? html`<span class="calWeekDayHeader">${name}</span>`
          : html`<button type="button" class="calWeekDayHeader" aria-current=${day.t_isToday ? 'date' : nothing}
              @click=${open}>${isNewer ? html`${name} ${number}` : html`${number} ${name}`}</button>`
      }
    </div>`;
  }

  #onScroll(): void {
    // hiding the grid resets its offset, which is no wish of the user
    if (!this.live) return;
    // The view's own moves end up here too, since the browser sends a scroll event for them as
    // well.
    this.#viewport.scrollTop = this.scroller.scrollTop;
    this.#jumpers.t_setPrevNextEventsJumpers(this.#viewport);
    this.panel.fire('scrolltopset', this.#viewport.scrollTop);
  }

  #onResize(): void {
    this.#restoreScrolling();
    const width = this.partDayContainer.offsetWidth / this.t_dayColumns;
    // A hidden grid has no width, and the last good one is kept for its return. If only the height
    // changed, the boxes needn't be laid out again.
    if (width === 0 || width === this.#dayWidth) return;
    this.#dayWidth = width;
    this.t_handleEvents();
    this.flush();
  }

  /** Takes the grid's height, and goes where the grid stood or was asked to go while it wasn't seen. */
  #restoreScrolling(): void {
    const height = this.rendered && this.live ? this.scroller.clientHeight : 0;
    // Without a height nothing is consumed: the wanted time and the stored offset both wait for
    // the next call.
    if (height === 0) return;
    this.#viewport.height = height;
    const row = this.#wantedTime === undefined ? undefined : topRowShowing(this.#wantedTime, this.#viewport);
    // Used up here, so that a later resize keeps the user's place and doesn't go back to this
    // time.
    this.#wantedTime = undefined;
    if (row !== undefined) this.#scrollToRow(row);
    else this.#scrollTo(this.#viewport.scrollTop);
  }

  #scrollToRow(row: number): void {
    this.panel.fire('scroll');
    // The limit depends on the measured height: with 25 rows in view the highest top row is 48 + 1
    // - 25 = 24.
    this.#scrollTo(limitTopRow(row, this.#viewport) * t_scale);
  }

  #scrollTo(scrollTop: number): void {
    this.scroller.scrollTop = scrollTop;
    // Read back because the browser caps the offset at the end of the content; storing the
    // requested number would let the jumpers reckon with hours that aren't seen.
    this.#viewport.scrollTop = this.scroller.scrollTop;
    this.#jumpers.t_setPrevNextEventsJumpers(this.#viewport);
  }
}

/** The time grid with one column. */
export class DayView extends WeekView {
  /**
   * This value is set only after the constructor of WeekView has run, so that constructor must not
   * read it: it would see 3 or 7 columns.
   */
  override readonly t_dayColumns: number = 1;
  override readonly t_rightSpace: number = 24;
}

function division(cls: string): HTMLElement {
  return Object.assign(document.createElement('div'), { className: cls });
}

const todayCls = ({ t_isToday }: DayEntry): string => (t_isToday ? 'calToday' : '');
