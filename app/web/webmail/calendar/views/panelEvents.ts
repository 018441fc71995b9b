// The events of the grids, their boxes and their drags for the calendar module. All are raised on the panel.

import type { TooltipRequest } from '../../../ui/floating/Tooltip.ts';
import type { Question } from '../../../ui/Source.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { EventTimes } from '../data/times.ts';
import type { RangeViewType } from '../days.ts';
import type { ViewPanelEvents } from '../screen/BaseViewPanel.ts';
import type { TimeOfDay } from './gridTime.ts';
import type { Layout } from './parts.ts';

/** Where the user has begun to mark a new range. */
export interface RangeStart {
  t_extEvent: PointerEvent;
  t_isAllDay: boolean;
  /** Among the shown days. */
  t_dayIndex: number;
  /** The pressed day at 00:00, or at the time of the pressed row. */
  t_start: Date;
  /** Of a range of days: the top of its bar in its layer, in pixels. */
  t_top?: number;
}

/** Where the pointer is while a range is marked or an event resized. */
export type RangeUpdate = { t_extEvent: PointerEvent } & (
  | { t_isAllDay: false; t_currentTime: TimeOfDay }
  | { t_isAllDay: true; t_currentDayIndex: number; t_currentDay: Date }
);

export interface MovedTimes {
  start: Date;
  end: Date;
  modification: 'modifyThis';
}

export interface RangeViewPanelEvents extends ViewPanelEvents {
  // --- drawing
  /** Asked for a range that has been loaded; a refusal leaves the drawing as it is. */
  beforehandleevents: Question<[start: Date, end: Date]>;
  /** The layout is ready, but no box is drawn yet: the listener adds the calendars' colours and names. */
  boxesset: [layout: Layout];
  eventsdrawn: [records: readonly Occurrence[]];
  /** The shown days and the grid disagree. */
  datenotfound: [];

  // --- navigation
  switchview: [viewType: RangeViewType, day: Date];
  gonextweek: [];
  goprevweek: [];
  countofvisibleweeks: [count: number];
  /** The time grid is moved by rows: by the wheel, a jumper or a command. */
  scroll: [];
  /** The time grid has moved, for whatever reason. */
  scrolltopset: [scrollTop: number];

  // --- pointer and focus
  beforeclick: Question<[]>;
  click: [event: MouseEvent];
  beforefocus: Question<[]>;
  /** A press on free space, or one that may begin a drag. */
  mousedown: [event: PointerEvent];
  newevent: [data: EventTimes];
  /** The menu of free space is wanted at the place of the event. */
  contextmenuopened: [day: Date, time: TimeOfDay, isAllDay: boolean, event: MouseEvent];
  showtooltip: [event: MouseEvent | undefined, request: TooltipRequest];
  hidetooltip: [];

  // --- marking a range, resizing and dragging
  /** Asked before a new range is marked; note that a refusal allows it. */
  beforeproxybox: Question<[]>;
  proxyboxstart: [start: RangeStart];
  proxyboxupdate: [update: RangeUpdate];
  proxyboxend: [];
  /** The browser or Esc has broken the gesture off. */
  proxyboxcancel: [];
  xtimechanged: [start: Date, end: Date];
  beforeddeventupdate: Question<[record: Occurrence, start: Date, end: Date]>;
  updateevent: [record: Occurrence, data: MovedTimes, isFromDrag: boolean];
}
