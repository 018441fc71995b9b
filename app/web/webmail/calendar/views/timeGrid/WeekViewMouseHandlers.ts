import { Source } from '../../../../ui/Source.ts';
import { pointingDevice } from '../../../../ui/touch/PointingDevice.ts';
import { DEFAULT_EVENT_LENGTH } from '../../days.ts';
import { atTime, BAR_PITCH, clamp, type TimeOfDay, timeOfRow, WeekViewConsts } from '../gridTime.ts';
import type { RangeStart, RangeUpdate } from '../panelEvents.ts';
import type { RangeViewPanel } from '../RangeViewPanel.ts';
import type { WeekView } from './WeekView.ts';

/** A place on a day: in the all-day area, or in a row. */
interface Spot {
  dayIndex: number;
  day: Date;
  isAllDay: boolean;
  time: TimeOfDay;
}

const { t_countOfSelectableUnits, t_drawAfter } = WeekViewConsts;
const RESIZES_AFTER = 3; // pixels

/** Turns what the pointer does on the free space of the time grid into events of the panel. */
export class WeekViewMouseHandlers extends Source {
  readonly #view: WeekView;
  readonly #panel: RangeViewPanel;

  constructor(view: WeekView, panel: RangeViewPanel) {
    super();
    this.#view = view;
    this.#panel = panel;
    this.listen(view.el, 'pointerdown', (event) => this.#onPress(event));
    this.listen(view.el, 'dblclick', (event) => this.#onDoubleClick(event));
    this.listen(view.el, 'contextmenu', (event) => this.#onContextMenu(event));
    // the device must have seen a wheel event before it is asked about it
    this.own(pointingDevice.registerWheelScroller(view.scroller));
    this.listen(view.scroller, 'wheel', (event) => this.#onWheel(event), { passive: false });
  }

  trackResize(press: PointerEvent, notifyModule: () => void): void {
    this.#view.trackRange(press, {
      begin: (event) => {
        if (Math.abs(event.clientY - press.clientY) < RESIZES_AFTER) return false;
        notifyModule();
        return true;
      },
      update: (event) => this.#timeUpdate(event),
    });
  }

  #onPress(press: PointerEvent): void {
    const spot = this.#spotOf(press);
    if (!spot) return;
    const { dayIndex, day, isAllDay, time } = spot;
    const axis = isAllDay ? 'clientX' : 'clientY';
    const start = (event: PointerEvent): RangeStart | undefined => {
      if (Math.abs(event[axis] - press[axis]) <= t_drawAfter) return undefined;
      const t_top = isAllDay ? this.#barTop(press) : undefined;
      return { t_extEvent: event, t_isAllDay: isAllDay, t_dayIndex: dayIndex, t_start: atTime(day, time), t_top };
    };
    this.#view.trackNewRange(press, start, isAllDay ? this.#dayUpdates(dayIndex) : (event) => this.#timeUpdate(event));
  }

  #timeUpdate(event: PointerEvent): RangeUpdate {
    const row = this.#rowOf(event);
    this.#view.scrollTowards(row);
    return { t_extEvent: event, t_isAllDay: false, t_currentTime: timeOfRow(row) };
  }

  /** A pointer that leaves the days leaves the range on the last one over which it was seen. */
  #dayUpdates(pressed: number): (event: PointerEvent) => RangeUpdate {
    let index = pressed;
    return (event) => {
      const { left, right, top } = this.#view.allDayContainer.getBoundingClientRect();
      const { bottom } = this.#view.el.getBoundingClientRect();
      const { clientX: x, clientY: y } = event;
      if (x >= left && x < right && y >= top && y < bottom) index = this.#view.t_getDayIndexFromXMouse(x);
      return {
        t_extEvent: event,
        t_isAllDay: true,
        t_currentDayIndex: index,
        t_currentDay: this.#view.days[index].t_date,
      };
    };
  }

  #onDoubleClick(event: MouseEvent): void {
    const spot = this.#spotOf(event);
    if (!spot) return;
    const { day, isAllDay, time } = spot;
    const end = atTime(day, isAllDay ? 0 : time + DEFAULT_EVENT_LENGTH);
    this.#panel.fire('newevent', { isAllDay, start: atTime(day, time), end });
  }

  #onContextMenu(event: MouseEvent): void {
    event.preventDefault();
    const spot = this.#spotOf(event);
    if (!spot) return;
    this.#panel.fire('hidetooltip');
    this.#panel.fire('contextmenuopened', spot.day, spot.time, spot.isAllDay, event);
  }

  #onWheel(event: WheelEvent): void {
    // with Ctrl the wheel zooms the page; a touchpad scrolls by the browser's own small steps
    if (event.deltaY === 0 || event.ctrlKey || pointingDevice.isResponsiveScrolling) return;
    event.preventDefault();
    this.#view.t_doScroll(event.deltaY < 0 ? -1 : 1);
    this.#view.t_updateMouse();
  }

  #spotOf(event: MouseEvent): Spot | undefined {
    const view = this.#view;
    if (!(event.target instanceof Element) || !view.isFreeSpace(event)) return undefined;
    const isAllDay = view.allDayContainer.contains(event.target);
    if (!isAllDay && !event.target.closest('.calContent')) return undefined;
    const dayIndex = view.t_getDayIndexFromXMouse(event.clientX);
    const day = view.days.at(dayIndex)?.t_date;
    return day && { dayIndex, day, isAllDay, time: isAllDay ? 0 : timeOfRow(this.#rowOf(event)) };
  }

  #rowOf(event: MouseEvent): number {
    return clamp(this.#view.t_getActualIndex(event), 0, t_countOfSelectableUnits - 1);
  }

  /** The top of the row of bars under the pointer; half a row at the bottom moves up until it is whole. */
  #barTop({ clientY }: MouseEvent): number {
    const { top, height } = this.#view.allDayContainer.getBoundingClientRect();
    return clamp(Math.floor((clientY - top) / BAR_PITCH) * BAR_PITCH, 0, height - BAR_PITCH);
  }
}
