import { daysBetween } from '../../ui/dates/days.ts';
import { tr } from './translate.ts';

/** "Yesterday", "Today" or "Tomorrow"; nothing for any other day. */
export function nearDayName(date: Date, now: Date): string | undefined {
  const days = daysBetween(now, date);
  if (days === 0) return tr('Today', 'calendar');
  if (days === 1) return tr('Tomorrow', 'calendar');
  return days === -1 ? tr('Yesterday', 'calendar') : undefined;
}
