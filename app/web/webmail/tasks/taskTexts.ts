/*
 * Words a task's due date and the label of a drag, and tells whether a task is overdue. Both date
 * functions count days from the `now` that the caller passes, so a text and its overdue mark agree
 * when they get the same moment.
 */
import { daysBetween } from '../../ui/dates/days.ts';
import { shortened } from '../frame/utils/texts.ts';
import { formatDate } from '../locale/formatDate.ts';
import { nearDayName } from '../locale/nearDayName.ts';
import { tr } from '../locale/translate.ts';

/** A due date further away is shown as a date. */
const MOST_DAYS_LEFT = 10;
/**
 * Applies to the summary of a single dragged task; the count of several is not shortened.
 */
const LONGEST_DRAG_TEXT = 200;

export function dueText(due: Date | undefined, now: Date): string {
  if (!due) return '';
  const days = daysBetween(now, due);
  // Yesterday, today and tomorrow go by name, 2 to 10 days ahead fall through to the countdown,
  // and the rest, such as -2 or 11, get a date because `nearDayName` has no name for them.
  if (days < 2 || days > MOST_DAYS_LEFT) return nearDayName(due, now) ?? formatDate(due, 'date');
  return tr('%1 [day|days] left', 'calendar', {
    t_args: [days],
    t_pluralityBy: days,
    t_comment: 'until a task is due',
  });
}

export function isPast(due: Date | undefined, now: Date): boolean {
  // A task due today gives 0 and is not past yet; one without a due date never is.
  return due !== undefined && daysBetween(now, due) < 0;
}

export function dragText(summaries: readonly string[]): string {
  const { length } = summaries;
  // An empty list also goes on to the counted text, so `summaries[0]` is read only when it exists.
  if (length === 1) return shortened(summaries[0], LONGEST_DRAG_TEXT);
  return tr('%1 [task|tasks]', 'tasks', {
    t_args: [length],
    t_pluralityBy: length,
    t_comment: 'tasks that are being dragged',
  });
}
