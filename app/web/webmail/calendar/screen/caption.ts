/*
 * Turns the first and last shown day of a view into its caption, and the first day of a week into
 * a week label. Month and week views share one helper, which names one month or two in the order
 * that the region's date pattern sets. Agenda and day views format the first day alone.
 */
import { addDays } from '../../../ui/dates/days.ts';
import { environment } from '../../../ui/environment.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { formatDate, formatDateWithin } from '../../locale/formatDate.ts';
import { region } from '../../locale/region.ts';
import { tr } from '../../locale/translate.ts';
import { type ViewType, weekNumberOf } from '../days.ts';

/** Names the days from `first` to `last`; the agenda gives its base day for both. */
export function captionOf(type: ViewType, first: Date, last: Date): string {
  switch (type) {
    // From 2026-11-29 to 2027-01-02 the months compared are those of December 6 and December 26,
    // so December alone is named.
    case 'monthView':
      // the first and the last row may lie mostly in the months around
      return monthsOf(addDays(first, 7), addDays(last, -7), false);
    case 'weekView':
      return monthsOf(first, last, first.getFullYear() !== last.getFullYear());
    case 'agendaView':
      return tr('Agenda starting %1', 'calendar', { t_args: [formatDate(first, 'date')] });
    case 'dayView':
      if (environment.look === 'newer') return formatDate(first, region().locales.getLongDayFormat());
      return formatDate(
        first,
        first.getFullYear() === getCurrentDate().getFullYear() ? 'dateFullMonth' : 'dateFullMonthYear',
      );
  }
}

/** The number of the first shown week. */
export function weekLabelOf(type: ViewType, first: Date): string {
  return type === 'weekView' ? tr('week %1', 'calendarToolbar', { t_args: [weekNumberOf(first)] }) : '';
}

function monthsOf(from: Date, to: Date, namesBothYears: boolean): string {
  if (from.getMonth() === to.getMonth()) return formatDate(from, 'weekHeader');
  const { weekHeader } = region().patterns;
  // Where the year leads, the first month carries it, and the second repeats it only when the year
  // changes.
  if (weekHeader.startsWith('Y')) {
    const isOneYear = from.getFullYear() === to.getFullYear();
    // `\W*` takes whatever separates year and month, 年 included, which gives "2026年11月 - 12月".
    const monthOnly = weekHeader.replace(/^Y\W*/, '');
    return `${formatDate(from, weekHeader)} - ${formatDateWithin(to, isOneYear ? monthOnly : weekHeader)}`;
  }
  return `${formatDate(from, namesBothYears ? weekHeader : 'F')} - ${formatDateWithin(to, weekHeader)}`;
}
