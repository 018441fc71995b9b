/*
 * Draws one day as a grid, with a line for each attendee and a column for each hour, and explains
 * what is under the pointer. `setDay` stores the day that everything else reads: the template, the
 * tooltip and the two paging buttons. Scrolling changes only the first visible row, which decides
 * the lines that get boxes at the next redraw. The panel neither loads data nor changes its own
 * day: paging fires `datechanged`, and the grid moves on when `setDay` is called again.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { Component, type ComponentEvents } from '../../../../ui/Component.ts';
import { addDays } from '../../../../ui/dates/days.ts';
import { Tooltip } from '../../../../ui/floating/Tooltip.ts';
import { child, html, type Markup, nothing } from '../../../../ui/render.ts';
import type * as api from '../../../api/api.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { region } from '../../../locale/region.ts';
import { tr, trLater } from '../../../locale/translate.ts';
import type { EventAttendee } from '../../data/occurrenceFields.ts';
import type { DateRange } from '../../data/times.ts';
import { rangeText } from '../../views/box/rangeText.ts';
import { isOrganizer, nameOf } from './AttendeeList.ts';
import './FreeBusyPanel.css';
import { type BusyInterval, overlaps, rankOf } from './status.ts';

export interface FreeBusyRow {
  attendee: EventAttendee;
  /** Missing until the server has answered. */
  intervals: readonly BusyInterval[] | undefined;
}

/**
 * The meeting may lie partly or wholly outside the day; drawing clips it. The order of the rows is
 * the order on screen, and their index leads back from an element to its attendee.
 */
export interface FreeBusyDay {
  day: DateRange;
  meeting: DateRange;
  rows: readonly FreeBusyRow[];
}

export interface FreeBusyPanelEvents extends ComponentEvents {
  /** The user wants to see another day. */
  datechanged: [panel: FreeBusyPanel, day: Date];
}

/**
 * Columns follow the wall clock, so a day on which the clocks change has 24 of them too.
 */
const HOURS = 24;
/** The style sheet shows 13 rows at most. Only these, and some on either side, get their boxes. */
const VISIBLE_ROWS = 13;
/**
 * With row 10 at the top, rows 4 to 28 get boxes: 6 above, the 13 in view and 6 below.
 */
const SPARE_ROWS = 6;

const TIPS: Record<api.FreeBusyStatus, () => string> = {
  Busy: trLater('Busy', 'freeBusyPanel', { t_comment: 'the person has no time' }),
  Tentative: trLater('Tentative', 'freeBusyPanel', { t_comment: 'the person may have no time' }),
  OutOfOffice: trLater('Out of office', 'freeBusyPanel', { t_comment: 'the person is away' }),
  NotAvailable: trLater('Availability unknown', 'freeBusyPanel'),
  Free: trLater('Free', 'freeBusyPanel', { t_comment: 'the person has time' }),
};

/**
 * The table covers the known statuses; any other value that arrives at run time reads as free.
 */
const tipOf = (status: api.FreeBusyStatus) => (TIPS[status] ?? TIPS.Free)();

/** One day of all attendees, with the meeting's time as a band across it. */
export class FreeBusyPanel extends Component {
  static override readonly alias: string = 'calfreebusypanel';
  static override readonly cls: string = 'calFreeBusy';
  declare readonly events: FreeBusyPanelEvents;

  readonly #previous = this.#pager('prev', tr('Previous', 'freeBusyPanel'), -1);
  readonly #next = this.#pager('next', tr('Next', 'freeBusyPanel'), 1);
  readonly #tooltip = this.own(new Tooltip());
  /** By answer, so that a redraw makes only the boxes of new answers. */
  readonly #boxes = new WeakMap<readonly BusyInterval[], HTMLElement>();
  /**
   * Undefined while the panel is closed. The handlers test for this, since they can run at any
   * time.
   */
  #shown: FreeBusyDay | undefined;
  #firstVisibleRow = 0;

  constructor() {
    super({ itemId: 'fbPanel', hidden: true });
    // One listener on the root element serves all rows, so redrawing them needs no new listeners.
    this.listen(this.el, 'pointermove', (event) => this.#showTip(event));
  }

  /** Without a day the grid is hidden. */
  setDay(shown: FreeBusyDay | undefined): void {
    // Has to be set before `update()`, which calls the template: without a day that renders
    // nothing, and so removes the rows.
    this.#shown = shown;
    if (!shown) {
      this.#tooltip.hide();
      this.#firstVisibleRow = 0;
      this.update(); // a hidden component would keep its rows and their scrolling
    }
    this.requestUpdate();
    this.setVisible(shown !== undefined);
  }

  /** Scrolls the hours so that the meeting's end is at the right edge, with an hour to spare. */
  revealMeeting(): void {
    // Brings the elements up to date first, because their sizes and places are measured next.
    this.update();
    const scroller = this.el.querySelector('.calFreeBusyScroller');
    const band = this.el.querySelector<HTMLElement>('.calFreeBusyMeeting');
    const hours = band?.parentElement;
    if (!scroller || !band || !hours) return;
    // With hours 40 pixels wide, a meeting from 14 to 15 has its band at 560 and ends at 600, so
    // `end` is 640. If 400 pixels are visible beside the names, the grid scrolls to 240 and shows
    // 6 to 16 o'clock.
    const end = band.offsetLeft + band.offsetWidth + hours.offsetWidth / HOURS;
    const visible = scroller.clientWidth - hours.offsetLeft;
    // A meeting too long for the view shows its start instead. For an early one the difference is
    // negative, which the browser takes as 0.
    scroller.scrollLeft = Math.min(end - visible, band.offsetLeft);
  }

  protected override template() {
    if (!this.#shown) return nothing;
    const { day, meeting, rows } = this.#shown;
    const { left, width } = placeOf(meeting, day);
    const dayText = formatDate(day.start, 'dateFullMonth');
    return html`<div class="calFreeBusyTitle">
        ${child(this.#previous)}<span class="day" aria-live="polite">${dayText}</span>${child(this.#next)}
      </div>
      <div class="calFreeBusyScroller" role="group" tabindex="0" aria-label=${dayText} @scroll=${this.#onScroll}>
        <div class="calFreeBusyGrid">
          <div class="calFreeBusyHeader" aria-hidden="true">
            <div class="corner"></div>
            <div class="hours">${hourLabels().map((text) => html`<span>${text}</span>`)}</div>
          </div>
          ${rows.map((row, index) => this.#row(row, index, day))}
          <div class="calFreeBusyColumns">
            <div class="calFreeBusyMeeting" ?hidden=${!overlaps(meeting, day)} style="left: ${left}; width: ${width}"></div>
          </div>
        </div>
      </div>`;
  }

  #row({ attendee, intervals }: FreeBusyRow, index: number, day: DateRange): Markup {
    // An address for which the server gave no list has exactly one such interval, spanning the
    // whole range. Only then is the name itself marked, and this mark takes precedence over the
    // organizer's.
    const isUnknown = intervals?.length === 1 && intervals[0].status === 'NotAvailable';
    const organizer = isOrganizer(attendee);
    const offset = index - this.#firstVisibleRow;
    const isNear = offset >= -SPARE_ROWS && offset < VISIBLE_ROWS + SPARE_ROWS;
    // Lines far from the view are still rendered, just without boxes, so row indexes and scroll
    // positions keep their meaning.
    return html`<div class="calFreeBusyLine">
      <div class="calFreeBusyAttendeeName ${isUnknown ? 'NotAvailable' : organizer ? 'organizer' : ''}"
        title=${attendee.emailAddress ?? ''}><bdi>${nameOf(attendee)}</bdi>${
          organizer ? `\u00a0${tr('(organizer)', 'freeBusyPanel')}` : nothing
        }</div>
      <div class="calFreeBusyRow ${intervals ? '' : 'NotLoadedYet'}" data-index=${index}>${
        intervals && isNear ? this.#boxesOf(intervals, day) : nothing
      }</div>
    </div>`;
  }

  /**
   * An arrow function, since the template passes it on without its object. At a scroll position of
   * 75 and a line height of 24 the first row is 3; without any line it is 0.
   */
  readonly #onScroll = ({ currentTarget }: Event): void => {
    const height = this.el.querySelector('.calFreeBusyLine')?.clientHeight;
    const first = height && currentTarget instanceof Element ? Math.floor(currentTarget.scrollTop / height) : 0;
    // Most scroll events stay within the same row and need no redraw.
    if (first === this.#firstVisibleRow) return;
    this.#firstVisibleRow = first;
    this.requestUpdate();
  };

  /** Not by a template: there are many, and none ever changes. */
  #boxesOf(intervals: readonly BusyInterval[], day: DateRange): HTMLElement {
    // The key is the answer alone, without the day. This holds as long as an array belongs to one
    // day and is never changed in place; otherwise old boxes would be shown.
    const known = this.#boxes.get(intervals);
    if (known) return known;
    const boxes = document.createElement('div');
    for (const interval of intervals) {
      if (interval.status === 'Free' || !overlaps(interval, day)) continue;
      const box = boxes.appendChild(document.createElement('div'));
      box.className = `calFreeBusyTimeSection ${interval.status}`;
      box.role = 'img';
      // The tooltip needs a pointer, so the same information is given to screen readers here.
      box.ariaLabel = `${timesOn(day, interval)}, ${tipOf(interval.status)}`;
      Object.assign(box.style, placeOf(interval, day));
    }
    this.#boxes.set(intervals, boxes);
    return boxes;
  }

  #showTip(event: PointerEvent): void {
    const line = event.target instanceof Element ? event.target.closest<HTMLElement>('.calFreeBusyRow') : null;
    const shown = this.#shown;
    const row = shown?.rows[Number(line?.dataset.index)];
    // Outside a row the index is NaN, which finds no row either.
    if (!line || !shown || !row) return;
    const { left, width } = line.getBoundingClientRect();
    // The rectangle already includes the scrolling. With its left edge at -200 and a width of 960,
    // a pointer at 180 gives 380 / 960, which is 9:30.
    const status = row.intervals ? statusAt((event.clientX - left) / width, row.intervals, shown.day) : 'NotAvailable';
    this.#tooltip.t_setContent(event, { t_target: line, t_html: tipOf(status), t_quick: true });
  }

  #pager(iconCls: string, tooltip: string, days: number): Button {
    // Reads the day at the time of the click, not when the button is made.
    const run = () => this.#shown && this.fire('datechanged', this, addDays(this.#shown.day.start, days));
    return this.own(new Button({ iconCls, tooltip, isFlat: true, run }));
  }
}

/** From 0 to 1, by the wall clock; what lies outside the day is clipped. */
function shareOf(time: Date, day: DateRange): number {
  // Clipping comes before the clock is read: the day's end is a midnight, whose hour 0 would
  // otherwise place it at the left edge.
  if (time <= day.start) return 0;
  return time >= day.end ? 1 : (time.getHours() + time.getMinutes() / 60) / HOURS;
}

/**
 * From 9 to 15 o'clock gives a left of 37.5% and a width of 25%. When the clocks go back, an end
 * can have an earlier wall time than its start; the width is then 0, not negative.
 */
function placeOf({ start, end }: DateRange, day: DateRange): { left: string; width: string } {
  const from = shareOf(start, day);
  return { left: `${100 * from}%`, width: `${100 * Math.max(0, shareOf(end, day) - from)}%` };
}

/**
 * An interval from 22:00 the day before until 10:00 is given as midnight to 10:00.
 */
function timesOn(day: DateRange, { start, end }: DateRange): string {
  if (start <= day.start && end >= day.end) return tr('All day', 'calendar');
  return rangeText(start < day.start ? day.start : start, end > day.end ? day.end : end, 'time');
}

/** The strongest of the statuses at a point of the day. */
function statusAt(share: number, intervals: readonly BusyInterval[], day: DateRange): api.FreeBusyStatus {
  // The end is exclusive, so where two intervals meet, the later one counts.
  const here = intervals.filter(
    ({ start, end, status }) => status !== 'Free' && shareOf(start, day) <= share && share < shareOf(end, day),
  );
  // Unknown has the lowest rank here, so a busy interval at the same point wins, unlike in
  // `statusDuring`. Sorting is done on the filtered copy and leaves the answer's order alone.
  return here.sort((one, other) => rankOf(other.status) - rankOf(one.status))[0]?.status ?? 'Free';
}

/** One for each line between the hours, the day's two ends included. */
function hourLabels(): string[] {
  const has12Hours = region().patterns.time.includes('A');
  // Gives 25 labels. On a 12-hour clock 13 becomes 1 and the closing 24 becomes 12, while midnight
  // and noon at 0 and 12 read AM and PM.
  return Array.from({ length: HOURS + 1 }, (_, hour) => {
    if (!has12Hours) return String(hour);
    if (hour === 0 || hour === 12) return hour === 0 ? 'AM' : 'PM';
    return String(hour % 12 || 12);
  });
}

/**
 * Makes the alias known to the type system; the key has to equal the static `alias`.
 */
declare global {
  interface ComponentAliases {
    calfreebusypanel: FreeBusyPanel;
  }
}
