import { type DateFormat, formatDate, formatDateWithin } from '../../../locale/formatDate.ts';

/** "9:00 - 10:30"; one text alone where both read the same. */
export function rangeText(from: Date, to: Date, format: DateFormat): string {
  const first = formatDate(from, format);
  return first === formatDate(to, format) ? first : `${first} - ${formatDateWithin(to, format)}`;
}
