import { environment } from '../../../ui/environment.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { formatDate } from '../../locale/formatDate.ts';

/** The name above a day's column. In the older look it is the long one, or the short one where the column is narrow. */
export function columnDayName(day: Date): Markup {
  const short = formatDate(day, 'D');
  if (environment.look === 'newer') return html`${short}`;
  return html`<span class="calLongDayName">${formatDate(day, 'l')}</span><span class="calShortDayName">${short}</span>`;
}
