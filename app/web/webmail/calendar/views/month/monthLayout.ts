// The places of the occurrences in the month, computed without measuring the page.

import type { Occurrence } from '../../data/Occurrence.ts';
import type { DayEntry } from '../../days.ts';
import { overDays } from '../drag/overDays.ts';
import { BAR_PITCH, WeekViewConsts } from '../gridTime.ts';
import { packRows } from '../packing.ts';
import type { EventPart, Layout } from '../parts.ts';
import { coveredDays, DAYS_A_WEEK, type WeekPart, weekParts } from './weekParts.ts';

export interface MonthFrame {
  days: readonly DayEntry[];
  /** The container of each week's boxes. */
  layers: readonly HTMLElement[];
  /** The rows of boxes that a week has room for. */
  fittingRows: number;
}

export interface MonthLayout {
  layout: Layout;
  /** For each day, how many of the parts that cover it have no room. */
  moreCounts: number[];
  /** An occurrence lies on a day for which the grid has no box. */
  hasLostDays: boolean;
}

const Z_INDEX = 1000;
/** Pixels, for the line at the bottom of a day with the number of hidden events. */
const MORE_LINE = 20;

export function rowsThatFit(layerHeight: number): number {
  return Math.max(0, Math.floor((layerHeight - MORE_LINE) / BAR_PITCH));
}

/** Takes the occurrences in display order. */
export function layOutMonth(records: readonly Occurrence[], frame: MonthFrame): MonthLayout {
  const { days, layers, fittingRows } = frame;
  const weeks = layers.map((): { record: Occurrence; span: WeekPart }[] => []);
  let hasLostDays = false;
  for (const record of records) {
    for (const span of weekParts(...coveredDays(record, days[0].t_date), days.length)) {
      if (span.row < weeks.length) weeks[span.row].push({ record, span });
      else hasLostDays = true;
    }
  }

  const layout = new Map(records.map((record): [Occurrence, EventPart[]] => [record, []]));
  const moreCounts = days.map(() => 0);
  for (const week of weeks) {
    const rows = packRows(week.map(({ span }) => [span.column, span.column + span.dayCount - 1]));
    for (const [index, { record, span }] of week.entries()) {
      layout.get(record)?.push(partOf(record, span, rows[index], frame));
      if (rows[index] < fittingRows) continue;
      for (let day = 0; day < span.dayCount; day++) moreCounts[span.row * DAYS_A_WEEK + span.column + day]++;
    }
  }
  return { layout, moreCounts, hasLostDays };
}

function partOf(record: Occurrence, span: WeekPart, rowIndex: number, frame: MonthFrame): EventPart {
  const { row, column, dayCount, holdsFirst, holdsLast } = span;
  const firstDay = row * DAYS_A_WEEK + column;
  const isMultiDay = record.t_isMultiday();
  return {
    t_start: frame.days[firstDay].t_date,
    t_end: frame.days[firstDay + dayCount - 1].t_date,
    t_container: frame.layers[row],
    t_isMultiDay: isMultiDay,
    t_forceAllDayDraw: true,
    t_showFromTime: holdsFirst && !record.isAllDay,
    t_showToTime: holdsLast && isMultiDay,
    t_isStartVisible: holdsFirst,
    t_isEndVisible: holdsLast,
    t_isPartlyHidden: false,
    t_isMinHeight: true,
    t_weekDay: column,
    t_countOfVisibleDays: dayCount,
    t_rowIndex: rowIndex,
    t_isOverflow: rowIndex >= frame.fittingRows,
    t_boxModel: {
      t_top: rowIndex * BAR_PITCH,
      t_height: WeekViewConsts.t_allDayEventHeight + 1,
      t_zIndex: Z_INDEX,
      ...overDays(column, dayCount, DAYS_A_WEEK),
    },
  };
}
