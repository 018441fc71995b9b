/*
 * Checks how reminders are flagged, ordered and worded, and which morning follows a given time.
 * The clock is never read: a fixed noon is passed in as the current time, and the builders place
 * events and tasks relative to it, so the outcome doesn't depend on when the tests run. Dates are
 * built in local time.
 */
import { expect, test } from 'vitest';
import { type ReminderFields, ReminderModel } from './ReminderModel.ts';
import { getFormattedTime, notificationBody, tomorrowMorning } from './reminderTexts.ts';
import { splitReminders } from './splitReminders.ts';

const now = new Date(2026, 2, 11, 12, 0);
const at = (seconds: number) => new Date(now.getTime() + seconds * 1000);
/**
 * Counts calendar days from local midnight, not from noon; the Date constructor rolls over, so
 * day(-3) is March 8 and day(365) is March 11, 2027.
 */
const day = (days: number, hours = 0) => new Date(2026, 2, 11 + days, hours);
const HOUR = 3600;

/**
 * The default reminder lies three days back, so the grace for events reminded at their start
 * applies only where a row overrides it.
 */
const event = (start: Date, end: Date, more: Partial<ReminderFields> = {}) =>
  new ReminderModel({ itemId: 'e', type: 'itCalendar', start, end, reminderTime: day(-3), ...more });
/**
 * The end is the midnight that opens the last day, and that day still counts: allDay(0, 0) runs
 * until tomorrow's midnight.
 */
const allDay = (first: number, last: number) => event(day(first), day(last), { isAllDay: true });
const task = (more: Partial<ReminderFields>) => new ReminderModel({ itemId: 't', type: 'itTask', ...more });

test.each<[string, ReminderModel, string]>([
  ['starts now', event(now, at(600)), 'isRunning'],
  ['starts in 60 s', event(at(60), at(600)), 'isUnderMinute'],
  ['starts in 61 s', event(at(61), at(600)), ''],
  ['is just over, reminded at its start', event(at(-90), at(-30), { reminderTime: at(-90) }), ''],
  ['was over minutes ago', event(at(-180), at(-120), { reminderTime: at(-180) }), 'isMissed'],
  ['lasts all of today', allDay(0, 0), 'isRunning'],
  ['lasted all of yesterday', allDay(-1, -1), 'isMissed'],
])('an event that %s', (_, reminder, flag) => {
  reminder.isMissed = true; // from before it was moved
  splitReminders([reminder], now);
  // Joining the names also catches two flags set at once; an empty string means none.
  expect((['isRunning', 'isUnderMinute', 'isMissed'] as const).filter((name) => reminder[name]).join()).toBe(flag);
});

test('tasks come first, latest first; then coming events; then missed ones, latest first', () => {
  const due = [
    task({ itemId: 't7', reminderTime: day(0, 7) }),
    task({ itemId: 't8', reminderTime: day(0, 8) }),
    ...[8, 9, 13, 14].map((hour) => event(day(0, hour), day(0, hour + 1), { itemId: `e${hour}` })),
  ];
  // Missed events are only reversed, not sorted, so the input has to be in order of start.
  expect(splitReminders(due, now).map(({ id }) => id)).toEqual(['t8', 't7', 'e13', 'e14', 'e9', 'e8']);
});

// The rows sit at the borders: 80 s ahead is still "Now", 90 s is "In 2 minutes"; 59 minutes past
// are counted, a full hour gives the range.
test.each<[ReminderModel, string]>([
  [event(at(80), at(HOUR)), 'Now'],
  [event(at(-29), at(HOUR)), 'Now'],
  [event(at(90), at(HOUR)), 'In 2 minutes'],
  [event(at(-31), at(HOUR)), '1 minute ago'],
  [event(at(-59 * 60), at(HOUR)), '59 minutes ago'],
  [event(at(-HOUR), at(HOUR)), '11:00 AM - 1:00 PM'],
  [event(at(-1800), at(-600)), '11:30 AM - 11:50 AM'],
  [event(day(0, 14), day(0, 14)), '2:00 PM'],
  [event(day(0, 22), day(1, 2)), '3/11/2026 10:00 PM - 3/12/2026 2:00 AM'],
  [event(day(1, 9), day(1, 10)), 'Tomorrow'],
  [event(day(3, 9), day(3, 10)), 'Mar 14 9:00 AM'],
  [event(day(-1, 22), day(0, 14)), 'Started yesterday'],
  [event(day(-1, 22), day(-1, 23)), 'Yesterday'],
  [allDay(-1, 0), 'Started yesterday'],
  [allDay(-2, 0), 'Mar 9'],
  [task({}), ''],
  [task({ due: day(0) }), 'Today'],
  [task({ due: day(365) }), 'Mar 11, 2027'],
])('time text %#', (reminder, text) => expect(getFormattedTime(reminder, now)).toBe(text));

test('a notification tells time and place', () => {
  const reminders = [event(day(0, 14), day(0, 15), { location: 'Quay' }), event(day(1, 9), day(1, 10)), allDay(0, 0)];
  expect(reminders.map((one) => notificationBody(one, now))).toEqual([
    '2:00 PM, Quay',
    '3/12/2026 9:00 AM',
    'All day event',
  ]);
});

// Just after midnight the result is still the next calendar day, not the same day's 9:00.
test.each([
  [new Date(2026, 2, 28, 23, 59), new Date(2026, 2, 29, 9)],
  [new Date(2026, 2, 29, 0, 1), new Date(2026, 2, 30, 9)],
])('the morning after %s', (time, morning) => expect(tomorrowMorning(time)).toEqual(morning));
