/*
 * Runs movedRule over a table in which each row gives a rule, the old and new day of one
 * occurrence, and the expected wording. The result passes through RecurrenceRule, and its
 * sentence, days of the month and last day are joined into one text, so a single comparison covers
 * the day lists, the frequency and the end.
 */
import { expect, test } from 'vitest';
import type * as api from '../../api/api.ts';
import '../../locale/english.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { RecurrenceRule } from '../editor/repeat/RecurrenceRule.ts';
import { movedRule } from './movedRule.ts';

/**
 * Numbered as by getDay, where 0 is Sunday.
 */
const WORK = [1, 2, 3, 4, 5];
const ALL = [0, 1, 2, 3, 4, 5, 6];
/**
 * Without a zone the text is read as local time, so getDay and getDate give the written day
 * everywhere.
 */
const day = (text: string) => new Date(`2015-${text}T00:00`);

// 1 May 2015 is a Friday
test.each<[string, api.FrequencyType, api.PreciseBy, string, string]>([
  ['turns its days', 'Weekly', { byDay: [4] }, '05-14 05-15', 'on Friday until 16/05/2015'],
  ['turns them all', 'Weekly', { byDay: [1, 4] }, '05-14 05-13', 'on Sunday and Wednesday until 15/05/2015'],
  ['names the new day already', 'Weekly', { byDay: [2, 4] }, '05-12 05-14', 'on Tuesday and Thursday until 15/05/2015'],
  ['was chosen for other days', 'Weekly', { byDay: [4] }, '05-13 05-15', 'on Thursday until 15/05/2015'],
  ['follows its start', 'Weekly', {}, '05-14 05-15', 'until 16/05/2015'],
  ['of weekdays stays one', 'Daily', { byDay: WORK }, '05-14 05-15', 'every weekday until 15/05/2015'],
  ['of weekdays lasts as long as its start', 'Daily', { byDay: WORK }, '05-15 05-18', 'every weekday until 18/05/2015'],
  [
    'of weekdays, to a Saturday',
    'Daily',
    { byDay: WORK },
    '05-14 05-16',
    'on Wednesday, Thursday, Friday, Saturday and Sunday until 17/05/2015',
  ],
  ['by position', 'Monthly', { byDay: [4], byPosition: [2] }, '05-14 05-15', 'on 3rd Friday until 16/05/2015'],
  [
    'from the fourth to a fifth',
    'Monthly',
    { byDay: [4], byPosition: [4] },
    '04-23 04-30',
    'on last Thursday until 22/05/2015',
  ],
  [
    'from the last to the last',
    'Monthly',
    { byDay: [4], byPosition: [-1] },
    '02-26 02-27',
    'on last Friday until 16/05/2015',
  ],
  ['on the last day', 'Monthly', { byDay: ALL, byPosition: [-1] }, '04-30 05-31', 'on last day until 31/05/2015'],
  ['no longer on it', 'Monthly', { byDay: ALL, byPosition: [-1] }, '04-30 04-29', 'on the 29th until 15/05/2015'],
  [
    'nor on the last weekday',
    'Monthly',
    { byDay: WORK, byPosition: [-1] },
    '04-30 04-29',
    'on the 29th until 15/05/2015',
  ],
  ['nor on that date', 'Monthly', { byMonthDay: [-1] }, '04-30 04-29', 'on the 29th until 15/05/2015'],
  [
    'in another month',
    'Yearly',
    { byMonth: [4], byMonthDay: [30] },
    '04-30 05-01',
    'every year in May on the 1st until 16/05/2015',
  ],
])('a series %s', (_, frequency, preciseBy, move, expected) => {
  const [from, to] = move.split(' ').map(day);
  // Every series ends on 15 May before the move. From 05-14 to 05-15 that becomes the 16th, while
  // a move back leaves it. A rule that keeps its days only stretches to the new day: 05-18 gives
  // the 18th.
  const endBy = { type: 'ByRecurrenceDate', date: day('05-15') } as const;
  const moved = new RecurrenceRule(movedRule({ isSet: true, frequency, preciseBy, endBy }, from, to));
  // These endings suffice for the 1st and the 29th, to which the rows lead.
  const dates = moved.preciseBy.byMonthDay.map((date) => `on the ${date}${date === 1 ? 'st' : 'th'} `);
  const sentence = moved.humanize(false, true);
  // Each date brings its own space and an empty sentence leaves one in front, so spaces are
  // collapsed before comparing.
  expect([sentence, ...dates, 'until', formatDate(moved.lastDay, 'd/m/Y')].join(' ').replace(/\s+/g, ' ').trim()).toBe(
    expected,
  );
});
