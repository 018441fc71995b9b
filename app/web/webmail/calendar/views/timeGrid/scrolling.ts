// The arithmetic of the time grid's scrolling, in rows.

import { clamp, rowOf, type TimeOfDay, timeOfRow, WeekViewConsts } from '../gridTime.ts';
import type { TimedEvent } from './weekLayout.ts';

const { t_afterScroller, t_countOfSelectableUnits, t_granularity, t_scale } = WeekViewConsts;

/** What is seen of the day, in pixels. */
export interface Viewport {
  scrollTop: number;
  height: number;
}

export function rowsInView({ height }: Viewport): number {
  return Math.ceil(height / t_scale);
}

export function topRow({ scrollTop }: Viewport): number {
  // at some zoom levels the browser's offset differs by a fraction from the one that was set
  return Math.ceil(Math.round(scrollTop) / t_scale);
}

export function limitTopRow(row: number, view: Viewport): number {
  return clamp(row, 0, t_countOfSelectableUnits + 1 - rowsInView(view));
}

/** The top row that shows this time with some rows below it; nothing when the grid shows it so already. */
export function topRowShowing(time: TimeOfDay, view: Viewport): number | undefined {
  const row = Math.ceil(time / t_granularity);
  const above = Math.max(rowsInView(view) - t_afterScroller, 0);
  const top = topRow(view);
  return row < top || row > top + above ? row - above : undefined;
}

/** From the top edge to the end of the row at the bottom edge. */
export function visibleTimes({ scrollTop, height }: Viewport): [from: TimeOfDay, to: TimeOfDay] {
  return [timeOfRow(scrollTop / t_scale), timeOfRow(Math.ceil((scrollTop + height) / t_scale))];
}

export interface JumperTargets {
  prev: TimedEvent | undefined;
  next: TimedEvent | undefined;
}

/** Among the events of one day, the nearest that lie wholly above and wholly below the visible hours. */
export function jumperTargets(events: readonly TimedEvent[], view: Viewport): JumperTargets {
  const [top, bottom] = visibleTimes(view);
  return {
    // an event of no length at the top edge is seen
    prev: events.findLast(({ from, to }) => from < top && to <= top),
    next: events.find(({ from }) => from >= bottom),
  };
}

/** A jump leaves a row above the event; coming from above it goes only until a row is seen below it. */
export function topRowForJump({ from, to }: TimedEvent, isNext: boolean, view: Viewport): number {
  const [top, bottom] = visibleTimes(view);
  const spare = (bottom - top - (to - from)) / t_granularity;
  return rowOf(from) - 1 - (isNext && spare > 0 ? spare - 2 : 0);
}
