// The rows and day titles of the agenda, on screen and in print.

import { styleMap } from 'lit-html/directives/style-map.js';
import { areSameDays, nthDayFrom, startOfDay } from '../../../ui/dates/days.ts';
import { environment } from '../../../ui/environment.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { darkenColor } from '../../frame/utils/colors.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { region } from '../../locale/region.ts';
import { tr } from '../../locale/translate.ts';
import { writeNumber } from '../../locale/writeNumber.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { labelEntry, NEUTRAL_COLOR } from '../views/box/boxColors.ts';
import './agendaRow.css';

/**
 * Keyed by the part of a longer event that a record stands for: its first day, a day between, its
 * last day. An event of one day has no icon.
 */
const DAY_PART_ICONS = { firstChild: 'toNextDay', child: 'fromPrevDayToNextDay', parent: 'fromPrevDay', '': '' };
/** Minutes. Longer travel times are shown in hours. */
const LONG_TRAVEL = 180;

/**
 * The older look writes the date as one text and can mark today; the other cuts it into words with
 * their own classes and shows no mark, whatever `marksToday` says.
 */
export function groupTitle(day: Date, marksToday = true): Markup {
  const now = getCurrentDate();
  const isThisYear = day.getFullYear() === now.getFullYear();
  const today = marksToday && areSameDays(day, now) ? 'isToday' : '';
  if (environment.look === 'older') {
    const text = formatDate(day, isThisYear ? 'dayHeader' : 'dayHeaderYear');
    return html`<div class="agendaDay ${today}">${today ? `${text} (${tr('Today', 'calendar')})` : text}</div>`;
  }
  // The days are below each other, so all have two digits, but not within "5月1日". The year is set off by its colour, not
  // by a comma.
  const pattern = region().patterns[isThisYear ? 'dayHeader' : 'dayHeaderYear'].replace(' j', ' d').replace(',', '');
  // Pattern and text are cut at their spaces and matched by position: 'D d F' and 'Wed 10 March'
  // give three pairs. A pattern letter whose text had a space of its own would shift the classes
  // after it.
  const texts = formatDate(day, pattern).split(' ');
  return html`<div class="agendaDay">${pattern.split(' ').map((part, index) => titlePart(part, texts[index]))}</div>`;
}

/**
 * The first match counts, so a part with a day number is 'day' even if it holds the month too, as
 * in "5月1日". A month alone gets no class. The space behind the tag keeps the words apart.
 */
function titlePart(pattern: string, text: string | undefined): Markup {
  const cls = /[dj]/.test(pattern) ? 'day' : pattern === 'D' ? 'weekday' : pattern.includes('Y') ? 'year' : '';
  return html`<span class=${cls}>${text}</span> `;
}

/**
 * An empty or absent colour gives the neutral one. Location, travel time and label leave out their
 * whole element when there is nothing to show.
 */
export function agendaRow(record: Occurrence, color: string | undefined): Markup {
  const [location, travel] = [record.shownLocation, travelText(record)];
  const dayPart = DAY_PART_ICONS[record.get('isLinked')];
  const isCancelled = record.t_isCancelled();
  return html`<div class="agendaRow">
    <div class="folderBar" style=${styleMap({ backgroundColor: color || NEUTRAL_COLOR })}></div>
    <div class="eventTimes">
      <div class="occurTime">
        <span class="occurTimeInner">${timeText(record)}</span>${dayPart ? icon(dayPart) : nothing}
        ${record.get('isRecurrent') ? icon('isRecurrent') : nothing}
      </div>
      ${travel ? html`<div class="agendaTravelTime">${icon('travelTimeTip')}${travel}</div>` : nothing}
    </div>
    <div class="subjectAndLocation" dir="auto">
      <div class="subject ${isCancelled ? 'calCancelled' : ''}">${record.shownSummary}${
        isCancelled ? html` <span role="img" aria-label=${tr('Cancelled', 'calendar')}></span>` : nothing
      }</div>
      ${location ? html`<div class="place">${location}</div>` : nothing}
    </div>
    ${labelBar(record)}
  </div>`;
}

/**
 * An event that runs from midnight to the next midnight reads like one marked all-day. The end is
 * compared with the next day's date and not with 24 hours, as a day on which the clocks change is
 * shorter or longer.
 */
export function timeText(record: Occurrence): string {
  const [start, { end }] = [record.getDisplayStart(), record];
  const day = startOfDay(start);
  const fillsDay = start.getTime() === day.getTime() && end.getTime() === nthDayFrom(day, 1).getTime();
  if (record.isAllDay || fillsDay) return tr('All day', 'calendar');
  // An end that isn't after the start is left out, so an event without length shows one time. A
  // first day that ends at midnight reads '10:00 AM – 12:00 AM'.
  return (end > start ? [start, end] : [start]).map((time) => formatDate(time, 'time')).join(' – ');
}

/** Only on the day on which the journey is made. */
export function travelText(record: Occurrence): string {
  const [minutes, part] = [record.get('travelMinutes'), record.get('isLinked')];
  // The comparison is negated so that a missing number also gives no text. 'firstChild' passes,
  // and so does an event of one day.
  if (!(minutes > 0) || part === 'child' || part === 'parent') return '';
  // 90 minutes stay minutes, 120 become 2 hours, and from 180 on hours are shown.
  if (minutes < LONG_TRAVEL && minutes % 60 !== 0) {
    return tr('%1 [minute|minutes]', 'calendar', { t_args: [minutes], t_pluralityBy: minutes });
  }
  // Rounds to half hours: 200 / 30 is 6.67, rounded 7, which makes 3.5 hours.
  const hours = Math.round(minutes / 30) / 2;
  // a half takes the form of few hours: "5,5 часа"
  const t_pluralityBy = Number.isInteger(hours) ? hours : 2;
  return tr('%1 [hour|hours]', 'calendar', { t_args: [writeNumber(hours)], t_pluralityBy });
}

const icon = (name: string) => html`<span class="icon ${name}"></span>`;

/**
 * A label that is unknown or has no colour gives no bar, just as a missing one does.
 */
function labelBar(record: Occurrence): Markup {
  const color = labelEntry(record.get('label'))?.color;
  if (!color) return nothing;
  return html`<div class="labelBar" style=${styleMap({ backgroundColor: color, borderColor: darkenColor(color, 0.35) })}></div>`;
}
