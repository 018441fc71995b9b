/*
 * Builds the header of a printed calendar, with the key to the colours and the printed dates with
 * their week numbers. `legend` takes both ranges as finished texts, and the two functions after it
 * make such texts from a first and a last day.
 */
import { styleMap } from 'lit-html/directives/style-map.js';
import { html, type Markup } from '../../../ui/render.ts';
import { constants } from '../../frame/start/constants.ts';
import { formatDate, formatDateWithin } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { weekNumberOf } from '../days.ts';
import type { Calendars } from '../folders/Calendars.ts';
import { NEUTRAL_COLOR } from '../views/box/boxColors.ts';

/** So many entries fit into one column before a second one begins. */
const SHORT_COLUMN = 3;

/** Explains the colours: the calendars if several are shown, else the labels. */
export function legend({ checkedIds, names }: Calendars, dayRange: string, weekRange: string): Markup {
  // With one calendar or none, its colour would tell nothing apart, so the labels are explained
  // instead.
  const isByCalendar = checkedIds.length > 1;
  // A checked calendar without known names keeps its entry, in the neutral colour and without
  // text.
  const entries = isByCalendar
    ? checkedIds.map((id) => ({ color: names.get(id)?.color || NEUTRAL_COLOR, text: names.get(id)?.calendarName }))
    : Object.values(constants.calendarCategories).map(({ color, displayText }) => ({ color, text: displayText }));
  // Up to three entries stay in one column. Beyond that, calendars are spread over two columns and
  // labels over three: five calendars need ceil(5 / 2) = 3 rows, eight labels ceil(8 / 3) = 3.
  const rows = entries.length <= SHORT_COLUMN ? entries.length : Math.ceil(entries.length / (isByCalendar ? 2 : 3));
  return html`<header class="legend">
    <div class="colorLegend" style="grid-template-rows: repeat(${rows}, auto)">
      ${entries.map(
        ({ color, text }) =>
          html`<div class="ellipsis"><span class="color" style=${styleMap({ backgroundColor: color })}></span>${text}</div>`,
      )}
    </div>
    <div class="dates"><h1 class="dayRange">${dayRange}</h1><div>${tr('Week', 'calendar', { t_comment: 'name of a view; also stands before the numbers of printed weeks' })} ${weekRange}</div></div>
  </header>`;
}

/**
 * The set drops a repeated number: two days in week 12 give '12', days in weeks 12 and 15 give '12
 * - 15'.
 */
export function weekRangeText(first: Date, last: Date): string {
  return [...new Set([first, last].map(weekNumberOf))].join(' - ');
}

/**
 * Exact times are compared, so both dates need the same time of day to count as one day. The first
 * date shows its year only when it differs from the last one's.
 */
export function dayRangeText(first: Date, last: Date): string {
  if (first.getTime() === last.getTime()) return formatDate(last, 'dayHeaderYear');
  const start = formatDate(first, first.getFullYear() === last.getFullYear() ? 'dayHeader' : 'dayHeaderYear');
  return `${start} - ${formatDateWithin(last, 'dayHeaderYear')}`;
}
