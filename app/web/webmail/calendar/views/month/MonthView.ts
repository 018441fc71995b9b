/*
 * Draws a month as week rows and places the bars of the occurrences in one layer per row. A layout
 * splits the occurrences into parts for these layers and counts, per day, the parts that have no
 * room; it stores the counts and asks for another round, in which the template writes the "+n
 * More" links. The number of bar rows that fit is kept between layouts and measured again when the
 * count of weeks changes or a resize yields another number. Clicks on day numbers, week numbers
 * and links leave as events of the panel.
 */
import { addDays } from '../../../../ui/dates/days.ts';
import { environment } from '../../../../ui/environment.ts';
import { tips } from '../../../../ui/floating/Tip.ts';
import { child, html, type Markup, nothing } from '../../../../ui/render.ts';
import { formatDate, formatDateWithin } from '../../../locale/formatDate.ts';
import { tr } from '../../../locale/translate.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import { type DayEntry, weekNumberOf } from '../../days.ts';
import { rangeText } from '../box/rangeText.ts';
import { columnDayName } from '../columnDayName.ts';
import { clamp } from '../gridTime.ts';
import type { Layout } from '../parts.ts';
import { RangeView } from '../RangeView.ts';
import { MonthViewMouseHandlers } from './MonthViewMouseHandlers.ts';
import { layOutMonth, rowsThatFit } from './monthLayout.ts';
import { overflowList } from './overflowList.ts';
import { DAYS_A_WEEK } from './weekParts.ts';
import './MonthView.css';

const COUNT_OF_WEEKS = 5;
const MOST_WEEKS = 6;

/** The month grid: a row for each shown week, five or six, with a layer for its bars. */
export class MonthView extends RangeView {
  static override readonly cls: string = 'calPanel calMonthGrid';

  readonly t_dayColumns = DAYS_A_WEEK;
  /**
   * Created once and reused by every draw, because the parts of a layout hold these elements as
   * their containers. A grid of five weeks leaves the sixth out.
   */
  readonly #layers: readonly HTMLElement[] = Array.from({ length: MOST_WEEKS }, () =>
    Object.assign(document.createElement('div'), { className: 'eventWrap' }),
  );

  /** Measured only when the height of the weeks changes, so that no other redraw waits for a layout of the page. */
  #fittingRows: number | undefined;
  #measuredWeeks = 0;
  /**
   * Indexed like `days`; empty until the first layout, so the template falls back to 0.
   */
  #moreCounts: readonly number[] = [];

  get barLayers(): readonly HTMLElement[] {
    // 35 days give five layers and 42 give six. With no days yet the quotient is 0 and five are
    // taken, so `barLayers[0]` exists for measuring and observing.
    return this.#layers.slice(0, this.days.length / DAYS_A_WEEK || COUNT_OF_WEEKS);
  }

  get scroller(): HTMLElement {
    return this.el.querySelector<HTMLElement>('.calScroller') ?? this.el;
  }

  override dayIndexAt(point: Pick<MouseEvent, 'clientX' | 'clientY'>): number {
    const { top, height } = (this.el.querySelector('.calContent') ?? this.el).getBoundingClientRect();
    const weeks = this.barLayers.length;
    // With five weeks in 500 pixels, a point 250 below the top gives 2.5, so row 2, and 14 is
    // added to the base class's index. The clamp keeps a pointer that has left the grid, as in a
    // drag, in the first or last row.
    const row = clamp(Math.floor(((point.clientY - top) / height) * weeks), 0, weeks - 1);
    return Math.min(row * DAYS_A_WEEK + super.dayIndexAt(point), this.days.length - 1);
  }

  protected layOut(records: readonly Occurrence[]): Layout {
    const { days, barLayers: layers } = this;
    if (this.#fittingRows === undefined || this.#measuredWeeks !== layers.length) {
      this.#fittingRows = rowsThatFit(layers[0].offsetHeight);
      this.#measuredWeeks = layers.length;
    }
    const month = layOutMonth(records, { days, layers, fittingRows: this.#fittingRows });
    // at the first drawing the module doesn't know yet how many weeks there are
    if (month.hasLostDays && this.rendered) this.panel.fire('datenotfound');
    this.#moreCounts = month.moreCounts;
    this.update(); // one more round of the running redraw, for the "more" links
    return month.layout;
  }

  protected override afterFirstDraw(): void {
    this.own(new MonthViewMouseHandlers(this, this.panel));
    tips(this);
    const sizes = new ResizeObserver(() => this.#onResize());
    // The first layer stands for all of them, as in `layOut`. The observer also reports once when
    // it starts, which `#onResize` ignores if the row count is unchanged.
    sizes.observe(this.barLayers[0]);
    this.own(() => sizes.disconnect());
    this.panel.fire('countofvisibleweeks', COUNT_OF_WEEKS);
  }

  protected override template() {
    const { days } = this;
    const isNewer = environment.look === 'newer';
    const weekDay = ({ t_date }: DayEntry) =>
      html`<div class="calWeekDayHeaderContent ellipsis">${columnDayName(t_date)}</div>`;
    const [first, last] = [days.at(0), days.at(-1)];
    const label = first && last && rangeText(first.t_date, last.t_date, 'dateFullMonthYear');
    return html`
      <div class="calScroller" tabindex="0" role="group" aria-label=${label ?? nothing}>
        <div class="calHeader"><div class="calHeaderWrap">${days.slice(0, DAYS_A_WEEK).map(weekDay)}</div></div>
        <div class="calWeekRows" ?hidden=${isNewer}>${this.barLayers.map((_, row) => this.#weekNumber(row))}</div>
        <div class="calContent">${this.barLayers.map((layer, row) => this.#week(layer, row))}</div>
      </div>
    `;
  }

  #weekNumber(row: number): Markup {
    const day = this.days.at(row * DAYS_A_WEEK)?.t_date;
    if (!day) return nothing;
    const number = weekNumberOf(day);
    const tip = tr('Go to week %1', 'calendar', { t_args: [number] });
    const open = () => this.panel.fire('switchview', 'weekView', day);
    return html`<div class="calWeekRow">
      <button type="button" class="calWeekRowLink" aria-label=${tip} data-tip=${tip} @click=${open}>${number}</button>
    </div>`;
  }

  #week(layer: HTMLElement, row: number): Markup {
    const first = row * DAYS_A_WEEK;
    const days = this.days.slice(first, first + DAYS_A_WEEK);
    return html`<div class="weekBox">${days.map((day, column) => this.#day(day, first + column))}${child(layer)}</div>`;
  }

  #day({ t_date, t_isToday }: DayEntry, index: number): Markup {
    const { days } = this;
    // The day in the middle decides which month is shown, index 18 of 35 or 21 of 42, because the
    // outer rows may belong to the neighbouring months.
    const isInMonth = t_date.getMonth() === days.at(Math.ceil(days.length / 2))?.t_date.getMonth();
    // The first or last day of a month: 31 January qualifies because the day after it is a 1st.
    const isEdge = t_date.getDate() === 1 || addDays(t_date, 1).getDate() === 1;
    const text = formatDate(
      t_date,
      environment.look === 'older' && (isEdge || t_isToday) ? 'dateFullMonth' : 'singleDate',
    );
    const tip = tr('Go to %1', 'calendar', {
      t_args: [formatDateWithin(t_date, 'dateFullMonth')],
      t_comment: '%1 is a date',
    });
    const today = t_isToday ? 'calToday' : '';
    const more = this.#moreCounts[index] ?? 0;
    const open = () => this.panel.fire('switchview', 'dayView', t_date);
    return html`<div class="calDayBox ${isInMonth ? 'odd' : 'even'} ${today}">
      <div class="calDayBoxLinkWrap">
        <button type="button" class="calDayBoxLink ellipsis ${today}" aria-label=${tip} data-tip=${tip}
          aria-current=${t_isToday ? 'date' : nothing} @click=${open}>${text}</button>
      </div>
      <div class="calMoreLinkWrap">
        <button type="button" class="calMoreLink ellipsis" ?hidden=${more === 0} @click=${open}
          @pointerenter=${(event: PointerEvent) => this.#showOverflow(event, t_date)}
          >${more ? tr('+%1 More', 'calendar', { t_args: [more] }) : nothing}</button>
      </div>
    </div>`;
  }

  #showOverflow(event: PointerEvent, day: Date): void {
    // While a button is held, the pointer is dragging across the link, so no list opens.
    if (event.buttons !== 0 || !(event.target instanceof Element)) return;
    const t_html = overflowList(this.panel.occurrences.t_getEvents(day));
    this.panel.fire('showtooltip', event, { t_target: event.target, t_html, checkVisibility: true });
  }

  #onResize(): void {
    const rows = rowsThatFit(this.barLayers[0].offsetHeight);
    if (!this.live || rows === this.#fittingRows) return;
    // Must be set before the redraw: `layOut` measures again only for another number of weeks, and
    // would otherwise place the bars by the old count.
    this.#fittingRows = rows;
    this.t_handleEvents();
  }
}
