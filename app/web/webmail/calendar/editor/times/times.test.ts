/*
 * Checks how an event's times settle after an edit, when an event is too long for its frequency,
 * and how reminders become choices, are stored again and are put into words. The tables hold short
 * texts such as `0310 14:00`, or functions, instead of dates: they are read before the hook has
 * set the time zone, and a date built then would belong to the machine's zone. All tests share the
 * zone and the translations, which are reset at the end.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { ItemReminder } from '../../../common/items/reminderField.ts';
import { lib } from '../../../locale/namespace.ts';
import { ReminderFormatter } from './ReminderFormatter.ts';
import { choiceOf, type ReminderChoice, reminderOf } from './reminderChoices.ts';
import { outlastsFrequency, settleTimes } from './timeRules.ts';

// here the clocks go forward on 30 March 2031
const machineZone = process.env.TZ;
beforeAll(() => {
  process.env.TZ = 'Europe/Oslo';
  lib.t_translation = { calendar: {} };
});
afterAll(() => {
  lib.t_translation = undefined;
  // An environment variable holds text, so assigning undefined would leave the word `undefined` as
  // the zone.
  if (machineZone === undefined) delete process.env.TZ;
  else process.env.TZ = machineZone;
});

function time(text: string): Date {
  // Takes the digits in pairs: `0310 14:00` gives 3, 10, 14 and 0. Without a clock time it is
  // midnight.
  const [month, day, hour = 0, minute = 0] = text.match(/\d\d/g)?.map(Number) ?? [];
  return new Date(2031, month - 1, day, hour, minute);
}
const range = (text: string) => ({ start: time(text.split(' - ')[0]), end: time(text.split(' - ')[1]) });
const relative = (minutesBeforeStart: number): ItemReminder => ({
  isSet: true,
  type: 'ReminderRelative',
  minutesBeforeStart,
});
const absolute = (text: string): ItemReminder => ({ isSet: true, type: 'ReminderAbsolute', date: time(text) });

// Each row has the old times, the times after the edit and the result. The row over the clock
// change needs a length by the clock on the wall: 47 hours pass between its midnights, yet two
// whole days must come out. Exactly one day already counts as longer, so an event from 14:00 to
// 14:00 keeps its last day.
test.each([
  ['a new start keeps the length', '0310 10:00 - 0310 11:00', '0310 14:00 - 0310 11:00', '0310 14:00 - 0310 15:00'],
  ['whole days survive a clock change', '0329 - 0331', '0405 - 0331', '0405 - 0407'],
  [
    'an early end time means the next day',
    '0310 22:00 - 0310 23:00',
    '0310 22:00 - 0310 01:00',
    '0310 22:00 - 0311 01:00',
  ],
  ['a late one comes back from it', '0310 23:00 - 0311 00:00', '0310 23:00 - 0311 23:30', '0310 23:00 - 0310 23:30'],
  [
    'the time of the start means no length',
    '0310 22:00 - 0311 01:00',
    '0310 22:00 - 0311 22:00',
    '0310 22:00 - 0310 22:00',
  ],
  [
    'longer events keep their last day',
    '0310 14:00 - 0311 14:00',
    '0310 14:00 - 0311 15:00',
    '0310 14:00 - 0311 15:00',
  ],
  [
    'an early end date takes the start along',
    '0310 09:00 - 0310 10:00',
    '0310 09:00 - 0308 10:00',
    '0308 09:00 - 0308 10:00',
  ],
  ['or puts it on the day before', '0310 22:00 - 0311 08:00', '0310 22:00 - 0310 08:00', '0309 22:00 - 0310 08:00'],
  ['two new values stay as typed', '0310 09:00 - 0310 10:00', '0312 09:00 - 0311 10:00', '0312 09:00 - 0311 10:00'],
])('%s', (_, old, typed, expected) => {
  expect(settleTimes(range(old), range(typed))).toMatchObject(range(expected));
});

test('an end that is typed for a skipped start follows it to the next hour', () => {
  // 02:00 has become 03:00 on that night
  const [old, typed] = [range('0330 03:00 - 0330 04:00'), range('0330 03:00 - 0330 03:00')];
  // The end of 03:00 isn't after the start, so the 60 minutes are added and give 04:00. Without
  // them, start and end stay equal.
  expect(settleTimes(old, typed, 60)).toEqual(old);
  expect(settleTimes(old, typed)).toEqual(typed);
});

// The end may fall exactly on the limit. Calendar units count, not hours: 29 to 30 March is one
// day, though only 23 hours long, and a month from 31 January ends on 28 February.
test.each([
  ['Daily', '0329 10:00 - 0330 10:00', false],
  ['Daily', '0329 10:00 - 0330 10:01', true],
  ['Weekly', '0310 10:00 - 0317 10:01', true],
  ['Monthly', '0131 10:00 - 0228 10:00', false],
  ['Monthly', '0131 10:00 - 0301 10:00', true],
] as const)('%s, %s: too long is %s', (frequency, times, expected) => {
  expect(outlastsFrequency(range(times), frequency)).toBe(expected);
});

describe('a stored reminder becomes a choice, and is stored the same again', () => {
  // The number is the travel time, the last value whether the event repeats. Bare negative numbers
  // are special choices, such as -1 for none, so a reminder one minute after the start has to be
  // an object with its minutes.
  test.each<[string, () => ItemReminder, number, () => ReminderChoice, boolean?]>([
    ['none', () => ({ isSet: false }), 30, () => -1],
    ['a preset with travel time', () => relative(45), 30, () => 15],
    ['at leaving', () => relative(30), 30, () => -2],
    ['at the start, whatever the travel time', () => relative(0), 30, () => 0],
    ['no preset', () => relative(67), 30, () => ({ minutes: 37, addsTravel: true })],
    ['on the way', () => relative(10), 30, () => ({ minutes: 10, addsTravel: false })],
    ['a minute after the start', () => relative(-1), 0, () => ({ minutes: -1, addsTravel: false })],
    ['ten minutes after the start', () => relative(-10), 0, () => ({ minutes: -10, addsTravel: false })],
    ['the morning before a clock change', () => absolute('0329 09:00'), 0, () => -11],
    ['a morning in a series', () => relative(25 * 60), 30, () => -10, true],
    ['a fixed date', () => absolute('0329 08:30'), 30, () => ({ date: time('0329 08:30') })],
  ])('%s', (_, stored, travelMinutes, choice, isRepeating = false) => {
    const start = time('0331 10:00');
    expect(choiceOf({ start, reminder: stored(), travelMinutes, isAllDay: false })).toEqual(choice());
    expect(reminderOf(choice(), { start, travelMinutes, isRepeating })).toEqual(stored());
  });
});

test('a fixed date becomes minutes when the event is made to repeat', () => {
  const context = { start: time('0310 10:00'), travelMinutes: 30, isRepeating: true };
  expect(reminderOf({ date: time('0310 07:30') }, context)).toEqual(relative(150));
});

// A unit has to fit evenly: 1500 minutes stay 25 hours, while 2880 become two days.
test.each([
  [0, /^On event start$/],
  [45, /^45 minutes before$/],
  [1500, /^25 hours before$/],
  [2880, /^2 days before$/],
  [10_080, /^1 week before$/],
  [300, /^on the same day at /],
])('%i minutes before 14:00 in words', (minutes, expected) => {
  const text = ReminderFormatter.getHumanString({ start: time('0310 14:00'), reminder: relative(minutes) }, true);
  expect(text).toMatch(expected);
});
