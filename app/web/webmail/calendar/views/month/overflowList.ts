/*
 * Builds the table behind a day's "more" link, one row per occurrence in the order given, with its
 * time, summary and location.
 */
import { html, type Markup } from '../../../../ui/render.ts';
import { shortened } from '../../../frame/utils/texts.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import { rangeText } from '../box/rangeText.ts';

const LONGEST_SUMMARY = 30;
const LONGEST_LOCATION = 15;

/** The table that a day's "more" link shows: all its events, also those that have a box. */
export function overflowList(records: readonly Occurrence[]): Markup {
  return html`<table class="calMoreDetailsTable">${records.map(rowOf)}</table>`;
}

function rowOf(record: Occurrence): Markup {
  // All-day is tested first, so an all-day event gets dates without times however many days it
  // covers. A timed one from 22:00 to 02:00 the next day needs the dates too, if it counts as
  // multi-day.
  const format = record.isAllDay ? 'date' : record.t_isMultiday() ? 'dateTimeFullMonth' : 'time';
  return html`<tr>
    <td class="calMoreDetailsTime">${rangeText(record.start, record.end, format)}</td>
    <td class="calMoreDetailsValue" dir="auto"><b>${shortened(record.shownSummary, LONGEST_SUMMARY, '...')}</b></td>
    <td class="calMoreDetailsValue" dir="auto">${shortened(record.shownLocation, LONGEST_LOCATION, '...')}</td>
  </tr>`;
}
