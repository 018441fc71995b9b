// The day, week and month as they are printed. The boxes are placed by the views' layouts.

import { styleMap } from 'lit-html/directives/style-map.js';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { type DayEntry, weekNumberOf } from '../days.ts';
import { NEUTRAL_COLOR } from '../views/box/boxColors.ts';
import { eventMarkup, isBar, stateClasses } from '../views/box/boxMarkup.ts';
import { topOf } from '../views/gridTime.ts';
import { DAYS_A_WEEK } from '../views/month/weekParts.ts';
import type { EventPart } from '../views/parts.ts';

/**
 * The record supplies the content and the part its place; isBar, stateClasses and eventMarkup need
 * both, so they travel together.
 */
export interface PrintedBox {
  record: Occurrence;
  part: EventPart;
}

/**
 * Whole hours counted from midnight. `to` is where the range ends, not its last row: 8 to 16
 * covers eight hours, and 24 is the end of the day.
 */
export interface Hours {
  from: number;
  to: number;
}

/**
 * The height of sixty minutes on the views' scale. Dividing a box's offset by it turns pixels into
 * hours.
 */
const HOUR = topOf(60);
const WORKING_HOURS: Hours = { from: 8, to: 16 };
// on a day on which no zone changes its clock
const HOURS = Array.from({ length: 24 }, (_, hour) => new Date(2001, 0, 15, hour));

/** The hours that hold events or their travel, and always the working hours. */
export function usedHours(boxes: readonly PrintedBox[]): Hours {
  // The range starts as the working hours and can only grow, so without timed boxes it stays 8 to
  // 16. A box from 6.5 to 17.25 hours gives ceil(6.5) - 1 = 6 and ceil(17.25) = 18.
  let { from, to } = WORKING_HOURS;
  for (const { record, part } of boxes) {
    // Bars stand above the hours and have no place on the time scale.
    if (isBar(record, part)) continue;
    // Travel lies above the box, so its height is taken off the top; a part without travel counts
    // as 0.
    const { t_top, t_height, t_travelHeight = 0 } = part.t_boxModel;
    // an event on the hour gets the hour before, whose end carries the label
    from = Math.min(from, Math.ceil((t_top - t_travelHeight) / HOUR) - 1);
    to = Math.max(to, Math.ceil((t_top + t_height) / HOUR));
  }
  // A box at midnight gives -1 as its first hour, and one that reaches past the day's end more
  // than 24; both are cut to the day.
  return { from: Math.max(from, 0), to: Math.min(to, HOURS.length) };
}

/** The hours that are shown are `--from` and `--to` of the element. */
export function timeGridSheet(days: readonly DayEntry[], boxes: readonly PrintedBox[]): Markup {
  // The same test as in usedHours, so that the boxes in the hour grid are the ones that widened
  // the range.
  const bars = boxes.filter(({ record, part }) => isBar(record, part));
  const timed = boxes.filter(({ record, part }) => !isBar(record, part));
  const title = ({ t_date }: DayEntry) =>
    html`<div class="ellipsis">${formatDate(t_date, 'l')} ${formatDate(t_date, 'j')}</div>`;
  // All 24 hours are drawn, whatever range is in use, because the boxes' tops are offsets within
  // the whole day.
  return html`<div class="calendar weekView ${days.length === 1 ? 'dayView' : ''}" style="--days: ${days.length}">
    <div class="dayTitles">${days.map(title)}</div>
    ${bars.length > 0 ? html`<div class="bars columns">${dayLines(days)}${bars.map(barOf)}</div>` : nothing}
    <div class="hoursWindow">
      <div class="hours">
        ${HOURS.map((time) => html`<div class="hour"><span>${formatDate(time, 'timeBar')}</span></div>`)}
        <div class="timed columns">${dayLines(days)}${timed.map(timedBoxOf)}</div>
      </div>
    </div>
  </div>`;
}

export function monthSheet(days: readonly DayEntry[], boxes: readonly PrintedBox[]): Markup {
  // Cuts the days into rows. Their number has to be a multiple of DAYS_A_WEEK, as days beyond the
  // last full week would be dropped, and there must be at least one week, since the titles are
  // taken from the first.
  const weeks = Array.from({ length: days.length / DAYS_A_WEEK }, (_, row) =>
    days.slice(row * DAYS_A_WEEK, (row + 1) * DAYS_A_WEEK).map(({ t_date }) => t_date),
  );
  // Each box goes to the week in which its part starts. An event that runs across weeks therefore
  // needs one part for each week.
  return html`<div class="calendar monthView" style="--days: ${DAYS_A_WEEK}">
    <div class="dayTitles">${weeks[0].map((day) => html`<div class="ellipsis">${formatDate(day, 'l')}</div>`)}</div>
    ${weeks.map((week) =>
      weekOf(
        week,
        boxes.filter(({ part }) => part.t_start >= week[0] && part.t_start <= week[week.length - 1]),
      ),
    )}
  </div>`;
}

function weekOf(days: readonly Date[], boxes: readonly PrintedBox[]): Markup {
  // A hidden part counts on each day it covers: one that lasts three days adds one to three
  // counters.
  const hiddenOn = (day: Date) =>
    boxes.filter(({ part }) => part.t_isOverflow && part.t_start <= day && part.t_end >= day).length;
  // A day with nothing hidden still gets its empty div, which keeps the counters after it under
  // their own days.
  const more = (count: number) =>
    html`<div>${count ? tr('+%1 More', 'calendar', { t_args: [count], t_comment: 'more events of a day than fit' }) : nothing}</div>`;
  // The first of a month is written in a longer format, which marks where the month changes within
  // the rows.
  const number = (day: Date) =>
    html`<div class="ellipsis">${formatDate(day, day.getDate() === 1 ? 'dateFullMonth' : 'singleDate')}</div>`;
  // Overflowing parts are left out of the bars here, as they are already in the counters below.
  return html`<div class="week">
    <div class="weekNumber">${weekNumberOf(days[0])}</div>
    <div class="columns">
      ${dayLines(days)}
      <div class="dayNumbers">${days.map(number)}</div>
      <div class="bars">${boxes.filter(({ part }) => !part.t_isOverflow).map(barOf)}</div>
      <div class="more">${days.map(hiddenOn).map(more)}</div>
    </div>
  </div>`;
}

/**
 * Only the number of days matters, hence `unknown`: one empty div for each.
 */
const dayLines = (days: readonly unknown[]) => html`<div class="dayLines">${days.map(() => html`<div></div>`)}</div>`;

/**
 * Grid lines count from 1, the part's row and weekday from 0. Row 0, weekday 2 and three visible
 * days become '1 / 3 / auto / span 3'.
 */
function barOf(box: PrintedBox): Markup {
  const { t_rowIndex = 0, t_weekDay, t_countOfVisibleDays } = box.part;
  return boxOf(box, 'calAllDay', {
    gridArea: `${t_rowIndex + 1} / ${t_weekDay + 1} / auto / span ${t_countOfVisibleDays}`,
  });
}

/**
 * Top and height are numbers and get their unit here; left and right are passed on as the CSS
 * values they already are.
 */
function timedBoxOf(box: PrintedBox): Markup {
  const { t_top, t_height, t_left: left, t_right: right } = box.part.t_boxModel;
  return boxOf(box, 'calPartDay', { top: `${t_top}px`, height: `${t_height}px`, left, right });
}

/** In the calendar's own colour: those of the view are made for its theme. */
function boxOf({ record, part }: PrintedBox, cls: string, place: Record<string, string>): Markup {
  const style = styleMap({ ...place, '--evHighlightColor': part.t_boxModel.t_iconColor || NEUTRAL_COLOR });
  return html`<div class="cellEvent ${cls} ${stateClasses(record, part)}" style=${style}>${eventMarkup(record, part)}</div>`;
}
