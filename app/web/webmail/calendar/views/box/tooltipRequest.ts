/*
 * Gathers what the tooltip of an event's box says: its title, times, attendee details, links from
 * the notes, and label with calendar. tooltipContent joins the pieces in reading order; the
 * smaller functions each supply one from the occurrence, and EventBoxTooltip writes most of the
 * markup. The part adds only what depends on the drawn box, such as its colours and whether it
 * spans several days.
 */
import type { TooltipRequest } from '../../../../ui/floating/Tooltip.ts';
import { html, type Markup } from '../../../../ui/render.ts';
import { BLACK, WHITE } from '../../../frame/utils/colors.ts';
import { shortened } from '../../../frame/utils/texts.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import type { EventPart } from '../parts.ts';
import { EventBoxTooltip, type TooltipData } from './EventBoxTooltip.ts';
import { rangeText } from './rangeText.ts';

/** The box may cut a title, and the tooltip gives it whole; this only keeps endless ones off the screen. */
const LONGEST_TITLE = 500;

export function timeText(record: Occurrence, part: EventPart): string {
  // All-day is tested first, so an all-day event over several days shows dates without times.
  return rangeText(record.start, record.end, record.isAllDay ? 'date' : part.t_isMultiDay ? 'multiDay' : 'time');
}

export function tooltipTitle(record: Occurrence): string {
  return shortened(record.shownSummary, LONGEST_TITLE, '...');
}

/**
 * The location is the stored field, not the shownLocation that the box draws.
 */
export function tooltipDataOf(record: Occurrence): TooltipData {
  return {
    location: record.get('location'),
    attendees: record.get('attendees'),
    access: record.get('access'),
    isPrivate: record.isPrivate(),
    travelMinutes: record.get('travelMinutes'),
    isRecurrent: record.get('isRecurrent'),
    isLinked: record.get('isLinked'),
  };
}

export function notesLinks(record: Occurrence): Markup {
  return EventBoxTooltip.getNotesLinksHtml(record.get('description'), record.get('descriptionHtml'));
}

/** The content of a box's tooltip. */
export function tooltipContent(record: Occurrence, part: EventPart): Pick<TooltipRequest, 't_title' | 't_html'> {
  const { t_iconColor: color, t_borderColor } = part.t_boxModel;
  // Without a calendar colour the mark is white with a black border; with a colour but no border
  // colour, the border takes the same colour.
  const colors = color ? { color, borderColor: t_borderColor ?? color } : { color: WHITE, borderColor: BLACK };
  return {
    t_title: tooltipTitle(record),
    t_html: [
      html`<div>${timeText(record, part)}</div>`,
      EventBoxTooltip.getAttendeeTooltipHtml(tooltipDataOf(record), record.t_isCreator()),
      notesLinks(record),
      EventBoxTooltip.getLabelAndCalendarTooltipHtml(record.get('label'), part.t_folderInfo?.calendarName, colors),
    ],
  };
}
