import { daysBetween } from '../../../../ui/dates/days.ts';
import { EdgeScroller } from '../../../../ui/drag/EdgeScroller.ts';
import type { DateRange } from '../../data/times.ts';
import type { EventBox } from '../box/EventBox.ts';
import { clamp, rowOf, timeOfDay, topOf, WeekViewConsts } from '../gridTime.ts';
import type { EventPart } from '../parts.ts';
import { fittingRow, movedToDay, movedToRow } from './dropTimes.ts';
import { EventDrag } from './EventDrag.ts';
import { overDays } from './overDays.ts';

const { t_scale } = WeekViewConsts;

/** Drags a timed event through the time grid, by half hours and days. */
export class DDProxy extends EventDrag {
  protected readonly hintFormat = 'time';

  /** Where the grid was pressed, in pixels from the top of the day. */
  readonly #pressedY: number;
  readonly #edges = this.own(new EdgeScroller(() => this.followAgain()));

  constructor(box: EventBox, press: PointerEvent) {
    super(box);
    this.#pressedY = this.#gridY(press.clientY);
  }

  override onDrag(pointer: PointerEvent): void {
    if (!this.destroyed) this.#edges.follow(this.panel.view.scroller, pointer);
    super.onDrag(pointer);
  }

  protected rangeAt({ clientX, clientY }: PointerEvent): DateRange {
    const { view } = this.panel;
    // beyond an edge the grid scrolls, and the event stays in sight
    const { top, bottom } = view.scroller.getBoundingClientRect();
    const rows = Math.round((this.#gridY(clamp(clientY, top, bottom - 1)) - this.#pressedY) / t_scale);
    const day = view.days[view.t_getDayIndexFromXMouse(clientX)].t_date;
    // at its old height an event keeps its minutes, which needn't be those of a row
    if (rows === 0) return movedToDay(this.record, day);
    return movedToRow(this.record, day, fittingRow(this.record, rowOf(timeOfDay(this.record.start)) + rows));
  }

  protected partsAt({ start }: DateRange): EventPart[] {
    const { view } = this.panel;
    const t_boxModel = {
      ...this.part.t_boxModel,
      ...overDays(daysBetween(view.days[0].t_date, start), 1, view.t_dayColumns, view.t_rightSpace),
      t_top: topOf(timeOfDay(start)),
    };
    return [{ ...this.part, t_boxModel }];
  }

  #gridY(clientY: number): number {
    return clientY - this.part.t_container.getBoundingClientRect().top;
  }
}
