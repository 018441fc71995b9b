import { type DateFormat, formatDate } from '../../../locale/formatDate.ts';

/** "9:00 - 10:30"; one text alone where both read the same. */
export function rangeText(from: Date, to: Date, format: DateFormat): string {
  const [first, last] = [formatDate(from, format), formatDate(to, format)];
  return first === last ? first : `${first} - ${last}`;
}
