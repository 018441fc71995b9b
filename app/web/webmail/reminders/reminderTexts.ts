/*
 * Puts the time of a reminder into words for the pop-up and for a desktop notification, and finds
 * the next morning at nine. For a timed event the pop-up text is first sought to the minute or the
 * hour; where that gives nothing, and for tasks and all-day events, the day alone is named. No
 * state is kept: callers pass `now`, so rows written with the same moment agree.
 */
import { addDays, areSameDays, daysBetween, startOfDay } from '../../ui/dates/days.ts';
import { getDifferenceInMinutes } from '../frame/utils/dayAndTime.ts';
import { formatDate } from '../locale/formatDate.ts';
import { nearDayName } from '../locale/nearDayName.ts';
import { tr } from '../locale/translate.ts';
import type { ReminderModel } from './ReminderModel.ts';
import { isRunning } from './splitReminders.ts';

/** When a reminder's task is due or its event begins, as text for the pop-up. */
export function getFormattedTime(reminder: ReminderModel, now: Date): string {
  const date = reminder.get(reminder.t_isTypeTask() ? 'due' : 'start');
  if (!date) return '';
  if (reminder.t_isTypeTask()) return dayText(date, now);
  const text = reminder.get('isAllDay') ? undefined : timeText(date, reminder.get('end'), now);
  if (text) return text;
  // An event that began yesterday and has ended gets the plain day text instead.
  const runsSinceYesterday = daysBetween(now, date) === -1 && isRunning(reminder, now);
  return runsSinceYesterday ? tr('Started yesterday', 'calendar') : dayText(date, now);
}

/** The second line of a desktop notification. */
export function notificationBody(reminder: ReminderModel, now: Date): string {
  const start = reminder.get('start');
  const time =
    start && reminder.get('isAllDay')
      ? tr('All day event', 'calendar')
      : formatDate(start, start && areSameDays(start, now) ? 'time' : 'dateAndTime');
  return [time, reminder.get('location')].filter(Boolean).join(', ');
}

/** 09:00 of the next day, also when the clocks change tonight. */
export function tomorrowMorning(now: Date): Date {
  // Adding 33 hours to midnight would give 08:00 or 10:00 when the clocks change; `setHours` sets
  // the local hour itself.
  const morning = addDays(startOfDay(now), 1);
  morning.setHours(9);
  return morning;
}

/** Undefined if only the day is shown. */
function timeText(start: Date, end: Date | undefined, now: Date): string | undefined {
  const minutes = getDifferenceInMinutes(now, start);
  const counted = { t_args: [Math.abs(minutes)], t_pluralityBy: Math.abs(minutes) };
  const days = daysBetween(now, start);
  if (minutes === 0 || minutes === 1) return tr('Now', 'calendar', { t_comment: 'the event begins now' });
  // Stands before the day checks, so at 23:55 an event at 00:05 is still "In 10 minutes".
  if (minutes > 0 && minutes <= 15) return tr('In %1 [minute|minutes]', 'calendar', counted);
  if (days > 1 && start.getFullYear() === now.getFullYear()) return formatDate(start, 'dateTimeFullMonth');
  if (days !== 0) return undefined;
  // At 12:00 an event from 11:20 to 12:30 gives "40 minutes ago"; one that began at 11:00 is at
  // -60 and shows its times instead.
  if (minutes < 0 && minutes >= -59 && end && now < end) return tr('%1 [minute|minutes] ago', 'calendar', counted);
  const format = end && daysBetween(start, end) > 0 ? 'dateAndTime' : 'time';
  const ends = end && end.getTime() !== start.getTime() ? [start, end] : [start];
  return ends.map((date) => formatDate(date, format)).join(' - ');
}

function dayText(date: Date, now: Date): string {
  const format = date.getFullYear() === now.getFullYear() ? 'dateFullMonth' : 'dateFullMonthYear';
  return nearDayName(date, now) ?? formatDate(date, format);
}
