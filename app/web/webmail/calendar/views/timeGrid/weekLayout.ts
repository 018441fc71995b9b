// The places of the occurrences in the time grid, bars above it and boxes in it, computed without measuring the page.

import { daysBetween } from '../../../../ui/dates/days.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import { lastDayOf } from '../../data/times.ts';
import type { DayEntry } from '../../days.ts';
import { BAR_PITCH, clamp, MINUTES_A_DAY, type TimeOfDay, timeOfDay, topOf, WeekViewConsts } from '../gridTime.ts';
import { type ColumnPlace, packColumns, packRows } from '../packing.ts';
import { type BoxModel, columnsWide, type EventPart, type Layout } from '../parts.ts';

export interface WeekFrame {
  /**
   * Consecutive days, at least one: all indexes are counted from `days[0]`.
   */
  days: readonly DayEntry[];
  /** Pixels that timed boxes leave free at the right of a day. */
  rightSpace: number;
  /** In pixels. */
  dayWidth: number;
  /**
   * Here it changes only the top and height of timed boxes, by a pixel or less.
   */
  look: 'newer' | 'older';
  allDayContainer: HTMLElement;
  partDayContainer: HTMLElement;
}

/** An occurrence that lies within one day. */
export interface TimedEvent {
  record: Occurrence;
  /**
   * Index into the shown days, not a weekday number.
   */
  day: number;
  from: TimeOfDay;
  /** Up to 24:00, and never before `from`. */
  to: TimeOfDay;
}

export interface WeekLayout {
  layout: Layout;
  /**
   * The number of rows that the bars need, 0 when there are none.
   */
  allDayRows: number;
  timed: readonly TimedEvent[];
}

const { t_allDayEventHeight, t_granularity, t_minEventLength, t_scale } = WeekViewConsts;
/**
 * Timed boxes add their column to this, so a box further right lies above its left neighbours.
 */
const LOWEST_Z_INDEX = 1000;
/** Pixels. In a narrower box `EventBox.css` gives the room to the summary. */
const NARROW_BOX = 100;
const LAST_ROW: TimeOfDay = MINUTES_A_DAY - t_granularity;

/** Takes the occurrences in display order. */
export function layOutWeek(records: readonly Occurrence[], frame: WeekFrame): WeekLayout {
  // the keys keep the display order
  const layout = new Map<Occurrence, EventPart[]>(records.map((record) => [record, []]));
  // Both passes below use this one test, so that a record is placed either as a bar or as a box
  // and never as both.
  const isBar = (record: Occurrence) => record.isAllDay || record.t_isMultiday();

  const bars = records.filter(isBar).map((record) => barOf(record, frame.days));
  // Both ends are inclusive day indexes. The rows come back in the order of the bars, which is why
  // the same index serves both.
  const rows = packRows(bars.map(({ first, last }) => [first, last]));
  for (const [index, bar] of bars.entries()) layout.set(bar.record, [barPart(bar, rows[index], frame)]);

  const timed = records.filter((record) => !isBar(record)).map((record) => timedOf(record, frame.days));
  for (const day of frame.days.keys()) {
    // Each day is packed by itself, so a crowded day does not narrow the boxes of the next one.
    const events = timed.filter((event) => event.day === day);
    // The span that is packed is longer than the event where its drawing is: it begins with the
    // travel and has at least the minimum length. Without this, the box of a ten-minute event
    // would cover one that starts soon after it.
    const places = packColumns(
      events.map(({ record, from, to }) => [
        from - record.getAdjustedTravelTime(),
        Math.max(to, from + t_minEventLength),
      ]),
    );
    for (const [index, event] of events.entries()) layout.set(event.record, [timedPart(event, places[index], frame)]);
  }
  // Row indexes start at 0, so rows 0, 1, 1, 0 make a count of 2.
  return { layout, timed, allDayRows: rows.reduce((count, row) => Math.max(count, row + 1), 0) };
}

interface Bar {
  record: Occurrence;
  /** The shown days that it covers. */
  first: number;
  last: number;
  isStartVisible: boolean;
  isEndVisible: boolean;
}

/**
 * The record must touch the shown days. Clamping would otherwise put an event of the next week on
 * the last day instead of dropping it.
 */
function barOf(record: Occurrence, days: readonly DayEntry[]): Bar {
  const firstDay = daysBetween(days[0].t_date, record.start);
  const lastDay = daysBetween(days[0].t_date, lastDayOf(record));
  const [first, last] = [firstDay, lastDay].map((day) => clamp(day, 0, days.length - 1));
  // An edge is visible if clamping left it alone. For days -3 to 0 the first becomes 0, so the
  // start is hidden and the end is not.
  return { record, first, last, isStartVisible: first === firstDay, isEndVisible: last === lastDay };
}

function barPart({ record, first, last, isStartVisible, isEndVisible }: Bar, row: number, frame: WeekFrame): EventPart {
  const { days } = frame;
  // True for an event with times that runs over several days; an all-day event gets false however
  // long it is, and so shows no times.
  const isMultiDay = !record.isAllDay;
  return {
    t_start: days[first].t_date,
    t_end: days[last].t_date,
    t_container: frame.allDayContainer,
    t_isMultiDay: isMultiDay,
    t_showFromTime: isMultiDay && isStartVisible,
    t_showToTime: isMultiDay && isEndVisible,
    t_isStartVisible: isStartVisible,
    t_isEndVisible: isEndVisible,
    t_isPartlyHidden: !isStartVisible || !isEndVisible,
    t_isMinHeight: !isMultiDay,
    t_weekDay: first,
    t_countOfVisibleDays: last - first + 1,
    t_rowIndex: row,
    t_boxModel: {
      t_top: row * BAR_PITCH,
      t_height: t_allDayEventHeight + 1,
      t_left: columnsWide(first, days.length),
      t_right: columnsWide(days.length - last - 1, days.length),
      t_zIndex: LOWEST_Z_INDEX,
    },
  };
}

function timedOf(record: Occurrence, days: readonly DayEntry[]): TimedEvent {
  const { start, end } = record;
  const from = timeOfDay(start);
  // An end at the next midnight becomes 1 * 1440 + 0 = 1440, which is 24:00 of the starting day
  // and not 0. An end before the start is raised to the start.
  const to = clamp(daysBetween(start, end) * MINUTES_A_DAY + timeOfDay(end), from, MINUTES_A_DAY);
  // The day is not clamped. An event that starts outside the shown days would match no day in
  // layOutWeek and keep its empty list of parts.
  return { record, day: daysBetween(days[0].t_date, start), from, to };
}

function timedPart(event: TimedEvent, place: ColumnPlace, frame: WeekFrame): EventPart {
  const { record, day, from, to } = event;
  // Crowding depends on the width after packing: with days of 150 px and 12 px left free, one of
  // two columns has 138 / 2 = 69 px and is crowded, while a box over both has 138 and is not.
  return {
    t_start: record.start,
    t_end: record.end,
    t_container: frame.partDayContainer,
    t_isMultiDay: false,
    t_showFromTime: false,
    t_showToTime: false,
    t_isStartVisible: true,
    t_isEndVisible: true,
    t_isPartlyHidden: false,
    t_isMinHeight: to - from <= t_minEventLength,
    t_isCrowded: ((frame.dayWidth - frame.rightSpace) * place.width) / place.count < NARROW_BOX,
    t_weekDay: day,
    t_countOfVisibleDays: 1,
    t_boxModel: {
      ...verticalPlace(event, frame.look),
      ...horizontalPlace(day, place, frame),
      t_zIndex: LOWEST_Z_INDEX + place.column,
    },
  };
}

function verticalPlace({ record, from, to }: TimedEvent, look: WeekFrame['look']) {
  const travel = record.getAdjustedTravelTime();
  const top = pixelOf(from);
  // The extra pixel makes the box reach onto the line at its end. Very short boxes are raised to
  // one grid row plus that pixel before the look takes its share off.
  const height = pixelOf(to) - top + 1;
  return {
    t_top: Math.max(0, look === 'newer' ? top : top - 1),
    t_height: (height < t_scale ? t_scale + 1 : height) - (look === 'newer' ? 1.5 : 2),
    t_travelHeight: travel > 0 ? top - pixelOf(Math.max(from - travel, 0)) : undefined,
  };
}

/** Times in the last row are moved to its start, so that no box reaches beyond the day. */
function pixelOf(time: TimeOfDay): number {
  // 24:00 itself is let through, or an event until midnight would lose its last half hour.
  // Rounding comes before any subtraction, so an end and a start at the same time fall on the same
  // pixel.
  return Math.round(topOf(time < MINUTES_A_DAY ? Math.min(time, LAST_ROW) : time));
}

function horizontalPlace(
  day: number,
  { column, width, count }: ColumnPlace,
  { days, rightSpace }: WeekFrame,
): Pick<BoxModel, 't_left' | 't_right'> {
  // the edges as shares of the day's width less its free strip
  const [left, right] = [column / count, (column + width) / count];
  // Two decimals are enough, and Number drops trailing zeros, so a third of 12 px is written as
  // 4px.
  const pixels = (share: number) => `${Number((share * rightSpace).toFixed(2))}px`;
  // Each edge gives up its share of the free strip, which keeps the columns equally wide. On day 1
  // of 7, the second of two columns runs from 1.5 columns less 6 px to 2 columns less 12 px.
  return {
    t_left: `calc(${columnsWide(day + left, days.length)} - ${pixels(left)})`,
    t_right: `calc(${columnsWide(days.length - day - right, days.length)} + ${pixels(right)})`,
  };
}
