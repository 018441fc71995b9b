import { addDays, daysBetween } from '../../../../ui/dates/days.ts';
import type { DateFormat } from '../../../locale/formatDate.ts';
import type { DateRange } from '../../data/times.ts';
import type { EventBox } from '../box/EventBox.ts';
import { clamp } from '../gridTime.ts';
import { coveredDays, weekParts } from '../month/weekParts.ts';
import type { EventPart } from '../parts.ts';
import { movedToDay } from './dropTimes.ts';
import { EventDrag } from './EventDrag.ts';
import { overDays } from './overDays.ts';

/** Drags a bar through the all-day area, by days; it stays whole within the shown days. */
export class DDProxyAllDay extends EventDrag {
  protected readonly hintFormat: DateFormat | undefined = undefined;

  /** The days from the pressed day to the event's start: 0 or fewer. */
  readonly #startDayDiff: number;

  constructor(box: EventBox, press: PointerEvent) {
    super(box);
    this.#startDayDiff = daysBetween(this.firstDay, this.record.start) - this.panel.view.dayIndexAt(press);
  }

  protected get firstDay(): Date {
    return this.panel.view.days[0].t_date;
  }

  /** The nearest of the shown days on which the event may start. */
  protected limitStart(day: number): number {
    const [first, last] = coveredDays(this.record, this.firstDay);
    return clamp(day, 0, this.panel.view.days.length - 1 - (last - first));
  }

  protected rangeAt(pointer: PointerEvent): DateRange {
    const day = this.limitStart(this.panel.view.dayIndexAt(pointer) + this.#startDayDiff);
    return movedToDay(this.record, addDays(this.firstDay, day));
  }

  protected partsAt(range: DateRange): EventPart[] {
    const { barLayers, days, t_dayColumns } = this.panel.view;
    const [first, last] = coveredDays({ ...range, isAllDay: this.record.isAllDay }, this.firstDay);
    return weekParts(first, last, days.length).map(({ row, column, dayCount, holdsFirst, holdsLast }) => ({
      ...this.part,
      t_container: barLayers[row],
      t_showFromTime: holdsFirst,
      t_showToTime: holdsLast && this.part.t_isMultiDay,
      t_boxModel: { ...this.part.t_boxModel, ...overDays(column, dayCount, t_dayColumns) },
    }));
  }
}

/** Drags an event through the month; it shows as one bar in each week that it would cover. */
export class DDProxyMonth extends DDProxyAllDay {
  protected override readonly hintFormat = this.part.t_isMultiDay ? 'dateTimeFullMonth' : 'dateFullMonth';

  /** It may run out of the grid's end; out of its beginning only if it does so already. */
  protected override limitStart(day: number): number {
    return this.record.start < this.firstDay ? day : Math.max(day, 0);
  }
}
