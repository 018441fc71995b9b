// What the layout of a grid hands to the event boxes.

import type { Occurrence } from '../data/Occurrence.ts';
import type { CalendarNames } from '../folders/CalendarFolders.ts';
import type { EventBox } from './box/EventBox.ts';

/** The place of a box in its container, which spans exactly the day columns. */
export interface BoxModel {
  /** In pixels. */
  t_top: number;
  t_height: number;
  /** CSS lengths from the container's left and right edge, so that a new width needs no new layout. */
  t_left: string;
  t_right: string;
  t_zIndex: number;
  /** The band of the travel time above a timed box, in pixels. */
  t_travelHeight?: number;
  /** The calendar's light colour, its border colour and the colour itself; set by the listener of `boxesset`. */
  t_colorCls?: string;
  t_borderColor?: string;
  t_iconColor?: string;
}

/** One box of an occurrence: its only one in the time grid, one for each week row in the month. */
export interface EventPart {
  /** A timed box has the occurrence's times; a bar has its first and its last day, at 00:00. */
  t_start: Date;
  t_end: Date;
  t_container: HTMLElement;
  /** Timed, and over more than one day. */
  t_isMultiDay: boolean;
  /** A bar whatever the occurrence, as in the month. */
  t_forceAllDayDraw?: boolean;
  t_showFromTime: boolean;
  t_showToTime: boolean;
  /** The part holds the occurrence's first day, or its last. */
  t_isStartVisible: boolean;
  t_isEndVisible: boolean;
  /** The occurrence reaches beyond the days of the time grid, and so can't be dragged. */
  t_isPartlyHidden: boolean;
  /** There is room for one line only. */
  t_isMinHeight: boolean;
  /** The box is narrow: the summary takes the room of everything else. */
  t_isCrowded?: boolean;
  /** The day column in which the part begins, and how many it covers. */
  t_weekDay: number;
  t_countOfVisibleDays: number;
  /** Of a bar: its row among the bars. */
  t_rowIndex?: number;
  /** There is no room for the part: it gets no box, and is included in the "more" of its days. */
  t_isOverflow?: boolean;
  t_boxModel: BoxModel;
  /** Set by the listener of `boxesset`. */
  t_folderInfo?: CalendarNames;
  /** Set when the part is drawn. */
  t_eventBox?: EventBox;
}

/** The parts of each occurrence, in display order. */
export type Layout = ReadonlyMap<Occurrence, readonly EventPart[]>;

/** So many of all day columns, as a CSS length. */
export function columnsWide(count: number, dayColumns: number): string {
  return `${Number(((count / dayColumns) * 100).toFixed(4))}%`;
}
