import { child } from '../../../ui/render.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { RangeViewType } from '../days.ts';
import { BaseViewPanel } from '../screen/BaseViewPanel.ts';
import { CalendarSelectionModel } from './CalendarSelectionModel.ts';
import { boxesOf } from './DrawnBoxes.ts';
import { EventOperations, type OccurrenceSource } from './EventOperations.ts';
import { MonthView } from './month/MonthView.ts';
import type { RangeViewPanelEvents } from './panelEvents.ts';
import type { EventPart } from './parts.ts';
import type { RangeView } from './RangeView.ts';
import { DayView, WeekView } from './timeGrid/WeekView.ts';
import './RangeViewPanel.css';

export interface RangeViewPanelConfig {
  t_id: RangeViewType;
  store: OccurrenceSource;
}

/** Shows a day, a week or a month. Its grid and the grid's boxes and drags all raise their events here. */
export class RangeViewPanel extends BaseViewPanel {
  static override readonly alias: string = 't_calviewpanel';
  static override readonly cls: string = 'calViewPanel';
  declare readonly events: RangeViewPanelEvents;

  readonly t_id: RangeViewType;
  readonly occurrences: EventOperations;
  readonly view: RangeView;
  /** Set by the drag of an event, from its start to its end. */
  t_isEventDragging = false;

  readonly #selection = new CalendarSelectionModel();

  constructor({ t_id, store }: RangeViewPanelConfig) {
    super({ itemId: t_id, cls: t_id });
    this.t_id = t_id;
    this.occurrences = new EventOperations(store);
    this.view = this.own(makeView(this));
    this.listen(this.el, 'click', (event) => this.#onClick(event));
    for (const name of ['keydown', 'keyup'] as const) this.listen(this.el, name, (event) => this.#onKey(name, event));
  }

  override t_handleEvents(start?: Date, end?: Date): void {
    if (start && end && !this.ask('beforehandleevents', start, end)) return;
    this.view.t_handleEvents();
  }

  override t_doScroll(direction?: -1 | 1): void {
    this.view.t_doScroll(direction);
  }

  override t_doScrollToTime(time: Date): void {
    this.view.t_doScrollToTime(time);
  }

  /** Lets a range that is being marked follow, after the days have changed under the pointer. */
  t_updateMouse(): void {
    this.view.t_updateMouse();
  }

  t_trackResize(press: PointerEvent, begin: () => void): void {
    this.view.t_trackResize(press, begin);
  }

  /** The parts of an occurrence in the shown days; a redraw that is due comes first. */
  t_getParts(record: Occurrence): readonly EventPart[] {
    this.view.flush();
    return this.view.boxes.partsOf(record);
  }

  /** Hides the boxes of an occurrence while it is dragged or resized, and shows them again. */
  t_setDisplayed(record: Occurrence, isDisplayed: boolean): void {
    this.view.boxes.setDisplayed(record, isDisplayed);
  }

  override t_addOpacity(record: Occurrence): void {
    for (const box of boxesOf(this.t_getParts(record))) box.t_addOpacityCls();
  }

  override t_removeOpacity(record: Occurrence): void {
    for (const box of boxesOf(this.t_getParts(record))) box.t_removeOpacityCls();
  }

  getSelectionModel(): CalendarSelectionModel {
    return this.#selection;
  }

  select(records: Occurrence | readonly Occurrence[]): void {
    this.#selection.select(records);
  }

  /** An event that has the focus keeps it. */
  override focus(): void {
    if (this.el.contains(document.activeElement) || !this.view.rendered) return;
    if (this.ask('beforefocus')) this.view.scroller.focus({ preventScroll: true });
  }

  protected override showDays(): void {
    this.view.t_handleEvents();
  }

  protected override template() {
    return child(this.view);
  }

  #onClick(event: MouseEvent): void {
    if (!this.ask('beforeclick')) {
      event.preventDefault();
      event.stopPropagation();
      return;
    }
    this.fire('click', event);
    if (this.live) this.focus();
  }

  #onKey(name: 'keydown' | 'keyup', event: KeyboardEvent): void {
    // Enter on a day's link follows the link, and doesn't open the selected event
    if (event.key === 'Enter' && event.target instanceof HTMLButtonElement) return;
    this.fire(name, event, event.keyCode);
  }
}

function makeView(panel: RangeViewPanel): RangeView {
  if (panel.t_id === 'monthView') return new MonthView(panel);
  return panel.t_id === 'dayView' ? new DayView(panel) : new WeekView(panel);
}

declare global {
  interface ComponentAliases {
    t_calviewpanel: RangeViewPanel;
  }
}
