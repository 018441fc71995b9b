import { addDays } from '../../ui/dates/days.ts';
import type { ReminderModel } from './ReminderModel.ts';

const MINUTE = 60_000;
/** A short event that was reminded at its start may be over at the next check, but wasn't missed. */
const GRACE = 2 * MINUTE;

export function isRunning(reminder: ReminderModel, now: Date): boolean {
  const [start, end] = [reminder.get('start'), reminder.get('end')];
  if (!start || !end || start > now) return false;
  return reminder.get('isAllDay') ? now < addDays(end, 1) : now <= end;
}

/**
 * Sets the flags of reminders that are due, given in the order of their starts, and puts them into display order: tasks
 * (latest reminder first), coming and running events, missed events (latest first).
 */
export function splitReminders(due: readonly ReminderModel[], now: Date): ReminderModel[] {
  const timeOf = (reminder: ReminderModel) => Number(reminder.get('reminderTime'));
  for (const reminder of due) {
    const isEvent = !reminder.t_isTypeTask();
    const start = Number(reminder.get('start'));
    const ahead = start - now.getTime();
    const isJustOver = Math.abs(ahead) < GRACE && Math.abs(start - timeOf(reminder)) < GRACE;
    reminder.isRunning = isEvent && isRunning(reminder, now);
    reminder.isUnderMinute = isEvent && !reminder.isRunning && ahead >= 0 && ahead <= MINUTE;
    reminder.isMissed = isEvent && !reminder.isRunning && ahead < 0 && !isJustOver;
  }
  return [
    ...due.filter((reminder) => reminder.t_isTypeTask()).sort((one, other) => timeOf(other) - timeOf(one)),
    ...due.filter((reminder) => !reminder.t_isTypeTask() && !reminder.isMissed),
    ...due.filter((reminder) => reminder.isMissed).reverse(),
  ];
}
