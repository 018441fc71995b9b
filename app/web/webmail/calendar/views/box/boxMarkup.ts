// What a box shows, shared with its copies in a drag and with the selection box.

import { addDays } from '../../../../ui/dates/days.ts';
import { environment } from '../../../../ui/environment.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import { getCurrentDate } from '../../../frame/start/clock.ts';
import { constants } from '../../../frame/start/constants.ts';
import { darkenColor } from '../../../frame/utils/colors.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { tr } from '../../../locale/translate.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import type { BoxModel, EventPart } from '../parts.ts';
import { type BoxColors, boxColorsOf, labelEntry, NEUTRAL_COLOR } from './boxColors.ts';
import { TravelTimeFormatter } from './TravelTimeFormatter.ts';
import './EventBox.css';

const FREE_BUSY: readonly string[] = ['Busy', 'Tentative', 'Free', 'OutOfOffice'];
/** A line of text, and the padding above and below the lines, in pixels. */
const LINE = 16;
const PADDING = 4;

/** Drawn as a bar over its days, with arrows and times, not as a box in the hours. */
export function isBar(record: Occurrence, part: EventPart): boolean {
  return record.isAllDay || part.t_isMultiDay || part.t_forceAllDayDraw === true;
}

export function hasEnded(record: Occurrence): boolean {
  // the end of an all-day event is the start of its last day
  return getCurrentDate() >= (record.isAllDay ? addDays(record.end, 1) : record.end);
}

export function colorsOf(part: EventPart): BoxColors {
  return boxColorsOf(part.t_boxModel.t_iconColor || NEUTRAL_COLOR, environment.look);
}

/** The style classes for the occurrence's kind and state. */
export function stateClasses(record: Occurrence, part: EventPart): string {
  const freeBusy = record.get('freeBusy');
  return classes({
    [FREE_BUSY.includes(freeBusy) ? freeBusy : 'Busy']: true,
    calMinHeight: record.isAllDay || part.t_isMultiDay || part.t_isMinHeight,
    calCrowded: part.t_isCrowded === true,
    calLabelled: Boolean(labelEntry(record.get('label'))?.color),
    calCancelled: record.t_isCancelled(),
    [part.t_boxModel.t_travelHeight ? 'travelVisible' : 'travelHidden']: true,
  });
}

export function classes(wanted: Record<string, boolean>): string {
  return Object.keys(wanted)
    .filter((name) => wanted[name])
    .join(' ');
}

export function placeStyle({ t_top, t_left, t_right, t_height, t_zIndex }: BoxModel): string {
  return `top:${t_top}px;left:${t_left};right:${t_right};height:${t_height}px;--evStack:${t_zIndex};`;
}

export function colorStyle(background: string, text: string, highlight = background): string {
  return `--evBackground:${background};--evText:${text};--evHighlightColor:${highlight};`;
}

/** The strong colours mark the selection in the older look, and in the newer one whatever hasn't ended. */
export function eventColorStyle(record: Occurrence, part: EventPart, isSelected: boolean): string {
  const colors = colorsOf(part);
  const isOlder = environment.look === 'older';
  return (isOlder ? isSelected : !hasEnded(record))
    ? colorStyle(colors.colorSelectedBkg, colors.colorSelectedText)
    : colorStyle(colors.colorDefaultBkg, colors.colorDefaultText, isOlder ? colors.colorSelectedBkg : undefined);
}

export function travelText(record: Occurrence): string {
  return TravelTimeFormatter.getTravelTimeString({ travelMinutes: record.get('travelMinutes') });
}

export function travelMarkup(height: number | undefined, text: string): Markup {
  if (!height) return nothing;
  return html`<div class="calTravelTime travelVisible" style="height: ${height}px"><span class="icon travelTimeTip"></span><span class="calTravelTimeInner">${text}</span></div>`;
}

/** The frame of a box around its texts. */
export function propertiesMarkup(content: Markup): Markup {
  return html`<div class="calEventProperties"><div class="calEventBackground"></div><div class="calEventStatus"></div><div class="calEventPropertiesWrapp">${content}</div></div>`;
}

/**
 * The summary takes as many lines as the box's height leaves beside the location; in a crowded box the location only
 * gets the lines that the summary leaves.
 */
export function summaryMarkup(
  summary: string,
  location: string,
  height: number,
  { hasSeparator = false, isCrowded = false } = {},
): Markup {
  const room = Math.floor((height - PADDING) / LINE);
  const lines = location && !isCrowded ? room - 1 : room;
  // in Safari and Firefox a single line in such a box would get no ellipsis
  const style = lines > 1 ? `display:-webkit-box;white-space:normal;-webkit-line-clamp:${lines}` : '';
  const limit = isCrowded && lines > 1 ? `max-height:${lines * LINE}px;overflow:clip` : '';
  const separator =
    hasSeparator && summary && location ? html` <span class="calSummaryLocationSeparator">▸</span>` : nothing;
  return html`<div class="calSummaryLocationWrap" dir="auto" style=${limit}><div class="calEventPropertiesSummary" style=${style}>${summary}</div>${separator} <div class="calEventPropertiesLocation" dir="auto">${location}</div></div>`;
}

/** Everything in the box of a part. A dragged copy goes without arrows, separator and dot. */
export function eventMarkup(record: Occurrence, part: EventPart, isCopy = false): Markup {
  const bar = isBar(record, part);
  const hasMarks = bar && !isCopy;
  const hasTimes = bar && !record.isAllDay;
  return [
    propertiesMarkup([
      hasMarks && hasDot(part) ? html`<span class="eventCircle"></span>` : nothing,
      hasMarks && !part.t_isStartVisible ? html`<span class="calContinueFrom icon prev"></span>` : nothing,
      hasTimes && part.t_showFromTime ? timeMarkup('calTimeFrom', record.start) : nothing,
      summaryMarkup(record.shownSummary, record.shownLocation, part.t_boxModel.t_height, {
        hasSeparator: hasMarks,
        isCrowded: part.t_isCrowded,
      }),
      labelMarkup(record.get('label')),
      hasTimes && part.t_showToTime ? timeMarkup('calTimeTo', record.end) : nothing,
      hasMarks && !part.t_isEndVisible ? html`<span class="calContinueTo icon next"></span>` : nothing,
    ]),
    ' ', // else the travel time is one word with the location
    travelMarkup(part.t_boxModel.t_travelHeight, part.t_boxModel.t_travelHeight ? travelText(record) : ''),
  ];
}

/** The texts of a box in the order of its markup. Its accessible name begins with them, for those who speak what they see. */
export function shownTexts(record: Occurrence, part: EventPart): string[] {
  const hasTimes = isBar(record, part) && !record.isAllDay;
  return [
    hasTimes && part.t_showFromTime ? formatDate(record.start, 'time') : '',
    record.shownSummary,
    record.shownLocation,
    hasTimes && part.t_showToTime ? formatDate(record.end, 'time') : '',
    part.t_boxModel.t_travelHeight ? travelText(record) : '',
  ].filter(Boolean);
}

/** What a crossed-out summary and a striped box mean. */
export function stateTexts(record: Occurrence): string[] {
  return [
    record.t_isCancelled() ? tr('Cancelled', 'calendar') : '',
    record.get('freeBusy') === 'Tentative' ? constants.calendarFreeBusyStates.Tentative : '',
  ].filter(Boolean);
}

/** In the month of the newer look a dot carries the colour. */
export function hasDot(part: EventPart): boolean {
  return part.t_forceAllDayDraw === true && environment.look === 'newer';
}

function timeMarkup(cls: string, time: Date): Markup {
  return html` <span class=${cls}>${formatDate(time, 'time')}</span> `;
}

function labelMarkup(label: string): Markup {
  const color = labelEntry(label)?.color;
  if (!color) return nothing;
  return html`<span class="eventLabel" style="background-color: ${color}; border-color: ${darkenColor(color, 0.35)}"></span>`;
}
