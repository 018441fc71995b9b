import { areSameDays, daysBetween, startOfDay } from '../../../ui/dates/days.ts';
import type { RowView } from '../../../ui/lists/RowView.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { HighlightDays, ScrollerEnd } from '../days.ts';
import type { AgendaRow, AgendaRows } from './AgendaRows.ts';

export interface AgendaScrollerEvents extends SourceEvents {
  /** The user has moved the list. */
  scroll: [];
  /** The list has come to rest on another day, or has reached an end. */
  scrolledToOtherDay: [day: Date, end: ScrollerEnd | undefined];
}

// milliseconds
const REST = 200;
/** A key brings its row into view a moment later. */
const AFTER_KEY = 20;

const MOVING_KEYS = /^(?:Arrow(?:Up|Down)|Page(?:Up|Down)|Home|End)$/;

/** Keeps the agenda's top row in its place while rows come and go, and reports where the user has scrolled to. */
export class AgendaScroller extends Source {
  declare readonly events: AgendaScrollerEvents;

  readonly #view: RowView<Occurrence>;
  readonly #rows: AgendaRows;
  readonly #report = this.timer();
  /** The rows as they were last drawn. */
  #drawn: readonly AgendaRow[] = [];
  #firstDay: Date | undefined;
  /** The first day has been chosen by navigation, and stays at the top until the user moves the list. */
  #isPinned = false;

  /** Create it before the view's listeners, because it has to run before them when rows change. */
  constructor(view: RowView<Occurrence>, rows: AgendaRows) {
    super();
    this.#view = view;
    this.#rows = rows;
    this.listen(rows, 'refresh', () => this.#choosePivot());
    this.listen(view, 'userscroll', () => this.#onMove());
    this.listen(view.el, 'keydown', ({ key }) => MOVING_KEYS.test(key) && this.after(AFTER_KEY, () => this.#onMove()));
    // at an end the list doesn't scroll, but the user still asks for more
    const onWheel = ({ deltaY }: WheelEvent) =>
      (deltaY > 0 ? this.#isAtEnd : view.el.scrollTop <= 0) && this.#onMove(deltaY > 0);
    this.listen(view.el, 'wheel', onWheel, { passive: true });
  }

  get isPinned(): boolean {
    return this.#isPinned;
  }

  setFirstDay(day: Date, isFromScroller: boolean): void {
    this.#firstDay = day;
    if (isFromScroller) return;
    this.#report.cancel();
    this.#isPinned = true;
    this.#choosePivot();
    this.#view.refresh();
  }

  unpin(): void {
    this.#isPinned = false;
  }

  /** A report that is still due would move another view. */
  stop(): void {
    this.#report.cancel();
  }

  /** The days in sight; nothing while there are no rows. */
  getHighlightDays(): HighlightDays | undefined {
    const { first, last } = this.#view.getVisibleRange();
    const [top, bottom] = [first, last].map((index) => this.#dayAt(index));
    return top && bottom && { firstDay: top, dayCount: daysBetween(top, bottom) + 1 };
  }

  get #isAtEnd(): boolean {
    const { scrollTop, clientHeight, scrollHeight } = this.#view.el;
    // scaled pages stop a fraction of a pixel before the end
    return scrollTop + clientHeight >= scrollHeight - 2;
  }

  #dayAt(index: number): Date | undefined {
    const row = this.#drawn[index];
    return row && startOfDay(new Date(row.time));
  }

  /**
   * The view keeps its top row by itself, unless that is gone or was moved, or the list is scrolled to the very top.
   */
  #choosePivot(): void {
    const [rows, view, firstDay] = [this.#rows, this.#view, this.#firstDay];
    const top = this.#drawn[view.getVisibleRange().first];
    this.#drawn = rows.all;
    if (!firstDay) return;
    let time: number;
    if (this.#isPinned || !top) time = firstDay.getTime();
    else if (view.el.scrollTop <= 0) time = Math.min(firstDay.getTime(), top.time);
    else if (rows.getById(top.record.id)?.getDisplayStart().getTime() !== top.time) time = top.time;
    else return;
    const pivot = rows.getAt(Math.min(rows.indexAt(time), rows.getCount() - 1));
    if (pivot) view.setPivotRecord(pivot);
  }

  #onMove(isDownwards = this.#view.el.scrollTop > 0): void {
    const { first } = this.#view.getVisibleRange();
    const day = this.#dayAt(first);
    if (!day || !this.#view.live) return;
    this.#isPinned = false;
    this.fire('scroll');
    const end = isDownwards && this.#isAtEnd ? 'forward' : first === 0 ? 'backward' : undefined;
    if (!end && this.#firstDay && areSameDays(day, this.#firstDay)) this.#report.cancel();
    else this.#report.restart(end ? 1 : REST, () => this.fire('scrolledToOtherDay', day, end));
  }
}
