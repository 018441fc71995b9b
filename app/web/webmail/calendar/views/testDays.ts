import { daysBetween } from '../../../ui/dates/days.ts';
import { formatDate } from '../../locale/formatDate.ts';

/** "2 09:30": that time, two days after Monday, 6 January 2031. */
export function at(text: string): Date {
  const [day, hour = 0, minute = 0] = text.split(/[ :]/).map(Number);
  return new Date(2031, 0, 6 + day, hour, minute);
}

/** The reverse of `at`. */
export function short(date: Date): string {
  return `${daysBetween(at('0'), date)} ${formatDate(date, 'H:i')}`;
}
