import { daysBetween, startOfDay } from '../../../../ui/dates/days.ts';
import type { TooltipRequest } from '../../../../ui/floating/Tooltip.ts';
import { render } from '../../../../ui/render.ts';
import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import { tr } from '../../../locale/translate.ts';
import { minutesBetween } from '../../data/times.ts';
import { checkedColor, NEUTRAL_COLOR, readableOn } from '../box/boxColors.ts';
import { classes, colorStyle, placeStyle, propertiesMarkup, summaryMarkup, travelMarkup } from '../box/boxMarkup.ts';
import { rangeText } from '../box/rangeText.ts';
import { atTime, type TimeOfDay, timeOfDay, topOf, WeekViewConsts } from '../gridTime.ts';
import { weekParts } from '../month/weekParts.ts';
import type { RangeStart, RangeUpdate } from '../panelEvents.ts';
import type { BoxModel } from '../parts.ts';
import type { RangeViewPanel } from '../RangeViewPanel.ts';
import { stretched } from './dropTimes.ts';
import { FloatingBoxes } from './FloatingBoxes.ts';
import { overDays } from './overDays.ts';

/** The event that is resized, as its box describes it. */
export interface ResizeStart {
  t_isResizer: true;
  t_isAllDay: false;
  t_extEvent: PointerEvent;
  t_start: Date;
  t_end: Date;
  /** The start of the half hour that stays where it is. */
  t_swapTime: TimeOfDay;
  t_summary: string;
  t_location: string;
  t_travelHeight: number | undefined;
  travelTime: string;
  boxColor: string;
  textColor: string;
}

/** A new range takes the colour of the calendar that it is meant for; its text colour follows from that. */
export type ProxyBoxStart = ((RangeStart & { t_isResizer?: false; boxColor?: string }) | ResizeStart) & {
  t_panel: RangeViewPanel;
};

/** The marked range. An all-day end is the start of the last day. */
export interface ProxyBoxMeta {
  t_start: Date;
  t_end: Date;
  t_isAllDay: boolean;
}

export interface EventBoxProxyEvents extends SourceEvents {
  showtooltip: [event: MouseEvent | undefined, request: TooltipRequest];
  hidetooltip: [];
  hide: [];
}

interface Place {
  t_container: HTMLElement;
  t_boxModel: BoxModel;
}

const { t_allDayEventHeight, t_granularity, t_scale } = WeekViewConsts;

/** The box that shows the range of a new event while it is marked and named, or an event while it is resized. */
export class EventBoxProxy extends Source {
  static readonly alias: string = 'caleventboxproxy';
  declare readonly events: EventBoxProxyEvents;

  readonly #boxes = this.own(new FloatingBoxes());
  #start: ProxyBoxStart | undefined;
  #meta: ProxyBoxMeta | undefined;
  /** The first shown day at the last drawing: the wheel turns the month's weeks while a range is marked. */
  #drawnFrom: Date | undefined;

  t_init(start: ProxyBoxStart): void {
    this.#start = start;
    this.#meta = undefined;
    this.#show(start, start.t_start, start.t_isResizer ? start.t_end : start.t_start, start.t_extEvent);
  }

  /** Moves the free edge to the pointer. */
  t_update(update: RangeUpdate): void {
    const start = this.#start;
    if (!start) return;
    const anchor = start.t_start;
    if (update.t_isAllDay) {
      const { t_currentDay: day } = update;
      const [from, to] = day < anchor ? [day, anchor] : [anchor, day];
      this.#show(start, from, to, update.t_extEvent);
      return;
    }
    const times = stretched(start.t_isResizer ? start.t_swapTime : timeOfDay(anchor), update.t_currentTime);
    const [from, to] = times.map((time) => atTime(startOfDay(anchor), time));
    if (this.#show(start, from, to, update.t_extEvent)) start.t_panel.fire('xtimechanged', from, to);
  }

  t_hide(): void {
    this.#boxes.destroy();
    this.#start = undefined;
    this.#meta = undefined;
    this.fire('hidetooltip');
    this.fire('hide');
  }

  /** Nothing while the box is hidden. */
  t_getMeta(): ProxyBoxMeta | undefined {
    return this.#meta;
  }

  /** Of a range over several weeks, that of its first bar. */
  t_getSummaryEl(): HTMLElement | undefined {
    return this.#boxes.first?.querySelector<HTMLElement>('.calEventPropertiesSummary') ?? undefined;
  }

  /** The room for the summary, in pixels. */
  t_getEventWrapperWidth(): number {
    return this.t_getSummaryEl()?.parentElement?.offsetWidth ?? 0;
  }

  /** False when all stays as it is, as for most moves of the pointer. */
  #show(start: ProxyBoxStart, t_start: Date, t_end: Date, pointer: PointerEvent): boolean {
    const firstDay = start.t_panel.view.days[0].t_date;
    const isSame = (one: Date | undefined, other: Date) => one?.getTime() === other.getTime();
    const known = this.#meta;
    if (isSame(known?.t_start, t_start) && isSame(known?.t_end, t_end) && isSame(this.#drawnFrom, firstDay))
      return false;
    const meta = { t_start, t_end, t_isAllDay: start.t_isAllDay };
    this.#meta = meta;
    this.#drawnFrom = firstDay;
    this.#boxes.show(placesOf(start, meta), (element, { t_boxModel }) => draw(element, start, t_boxModel));
    const t_target = this.#boxes.first;
    const t_title = rangeText(t_start, t_end, start.t_isAllDay ? 'date' : 'time');
    if (t_target) this.fire('showtooltip', pointer, { t_target, t_title, t_quick: true });
    return true;
  }
}

function placesOf(start: ProxyBoxStart, { t_start, t_end }: ProxyBoxMeta): Place[] {
  const { barLayers, days, el, t_dayColumns, t_rightSpace } = start.t_panel.view;
  const [first, last] = [t_start, t_end].map((date) => daysBetween(days[0].t_date, date));
  if (start.t_isAllDay) {
    const vertical = { t_top: start.t_top ?? 0, t_height: t_allDayEventHeight + 1, t_zIndex: 0 };
    return weekParts(first, last, days.length).map(({ row, column, dayCount }) => ({
      t_container: barLayers[row],
      t_boxModel: { ...vertical, ...overDays(column, dayCount, t_dayColumns) },
    }));
  }
  const t_container = el.querySelector<HTMLElement>('.calContentBody');
  if (!t_container || !days[first]) return [];
  const rows = Math.ceil(minutesBetween(t_start, t_end) / t_granularity);
  const t_boxModel = {
    ...overDays(first, 1, t_dayColumns, t_rightSpace),
    t_top: Math.floor(topOf(timeOfDay(t_start))) - 1,
    t_height: Math.max(t_scale, rows * t_scale - 1),
    t_zIndex: 0,
  };
  return [{ t_container, t_boxModel }];
}

function draw(element: HTMLElement, start: ProxyBoxStart, model: BoxModel): void {
  const resized = start.t_isResizer ? start : undefined;
  const background = checkedColor(start.boxColor || NEUTRAL_COLOR);
  const location = resized?.t_location ?? '';
  element.className = `calEventBoxProxy calEvent calNewEvent calEventEdited ${classes({
    calAllDay: start.t_isAllDay,
    calMinHeight: model.t_height <= t_scale,
    calResizerDown: resized !== undefined,
    travelVisible: Boolean(resized?.t_travelHeight),
  })}`;
  element.style.cssText = placeStyle(model) + colorStyle(background, resized?.textColor ?? readableOn(background));
  render(
    [
      travelMarkup(resized?.t_travelHeight, resized?.travelTime ?? ''),
      propertiesMarkup(summaryMarkup(resized?.t_summary || tr('New Event', 'calendar'), location, model.t_height)),
    ],
    element,
  );
}

declare global {
  interface ComponentAliases {
    caleventboxproxy: EventBoxProxy;
  }
}
