import { Source } from '../../../../ui/Source.ts';
import { pointingDevice } from '../../../../ui/touch/PointingDevice.ts';
import { getCurrentDate } from '../../../frame/start/clock.ts';
import { DEFAULT_EVENT_LENGTH } from '../../days.ts';
import { atTime, BAR_PITCH, clamp, type TimeOfDay } from '../gridTime.ts';
import type { RangeStart, RangeUpdate } from '../panelEvents.ts';
import type { RangeViewPanel } from '../RangeViewPanel.ts';
import type { MonthView } from './MonthView.ts';
import { DAYS_A_WEEK } from './weekParts.ts';

/** Pixels that a press may move before it marks a range. */
const DRAW_AFTER = 4;
/** A touch pad sends so many wheel events for one step of a week. */
const EVENTS_A_STEP = 10;

/** Turns what the pointer does on the free space of the month into events of the panel. */
export class MonthViewMouseHandlers extends Source {
  readonly #view: MonthView;
  readonly #panel: RangeViewPanel;

  constructor(view: MonthView, panel: RangeViewPanel) {
    super();
    this.#view = view;
    this.#panel = panel;
    const { scroller } = view;
    this.listen(scroller, 'pointerdown', (event) => this.#onPress(event));
    this.listen(scroller, 'dblclick', (event) => this.#onDoubleClick(event));
    this.listen(view.el, 'contextmenu', (event) => this.#onContextMenu(event));
    // the device must have seen a wheel event before it is asked about it
    this.own(pointingDevice.registerWheelScroller(scroller));
    this.listen(scroller, 'wheel', (event) => this.#onWheel(event), { passive: true });
  }

  #onPress(press: PointerEvent): void {
    const t_start = this.#freeDayAt(press);
    if (!t_start) return;
    const t_dayIndex = this.#view.dayIndexAt(press);
    const start = (event: PointerEvent): RangeStart | undefined => {
      const moved = Math.max(Math.abs(event.clientX - press.clientX), Math.abs(event.clientY - press.clientY));
      if (moved <= DRAW_AFTER) return undefined;
      return { t_extEvent: event, t_isAllDay: true, t_dayIndex, t_start, t_top: this.#barTop(press, t_dayIndex) };
    };
    this.#view.trackNewRange(press, start, (event) => this.#update(event));
  }

  #update(event: PointerEvent): RangeUpdate {
    const index = this.#view.dayIndexAt(event);
    return {
      t_extEvent: event,
      t_isAllDay: true,
      t_currentDayIndex: index,
      t_currentDay: this.#view.days[index].t_date,
    };
  }

  #onDoubleClick(event: MouseEvent): void {
    const day = this.#freeDayAt(event);
    if (!day) return;
    const time = nextHour();
    const [start, end] = [atTime(day, time), atTime(day, time + DEFAULT_EVENT_LENGTH)];
    this.#panel.fire('newevent', { isAllDay: false, start, end });
  }

  #onContextMenu(event: MouseEvent): void {
    event.preventDefault();
    const onDay = event.target instanceof Element && event.target.closest('.calDayBox');
    if (!onDay) return;
    this.#panel.fire('hidetooltip');
    this.#panel.fire(
      'contextmenuopened',
      this.#view.days[this.#view.dayIndexAt(event)].t_date,
      nextHour(),
      false,
      event,
    );
  }

  #onWheel(event: WheelEvent): void {
    const { scrollHeight, clientHeight } = this.#view.scroller;
    // a grid that is too high for its room scrolls, and with Ctrl the wheel zooms the page
    if (scrollHeight > clientHeight || event.ctrlKey || event.deltaY === 0 || this.#panel.t_isEventDragging) return;
    if (pointingDevice.isResponsiveScrolling && pointingDevice.eventCounter % EVENTS_A_STEP !== 1) return;
    this.#panel.fire('hidetooltip');
    this.#panel.fire(event.deltaY < 0 ? 'goprevweek' : 'gonextweek');
  }

  #freeDayAt(event: MouseEvent): Date | undefined {
    const isOnDay = event.target instanceof Element && event.target.closest('.calDayBox');
    return isOnDay && this.#view.isFreeSpace(event) ? this.#view.days[this.#view.dayIndexAt(event)].t_date : undefined;
  }

  /** The top of the row of bars under the pointer, or of the nearest one that lies wholly in the week. */
  #barTop({ clientY }: MouseEvent, dayIndex: number): number {
    const { top, height } = this.#view.barLayers[Math.floor(dayIndex / DAYS_A_WEEK)].getBoundingClientRect();
    return clamp(Math.floor((clientY - top) / BAR_PITCH), 0, Math.floor(height / BAR_PITCH) - 1) * BAR_PITCH;
  }
}

/** After 23:00 that is the next day's midnight. */
function nextHour(): TimeOfDay {
  return (getCurrentDate().getHours() + 1) * 60;
}
