/*
 * Checks RecurrenceRule from four sides: the sentence it gives, whether the form can express it,
 * when two rules count as equal, and what is saved. Most cases are table rows built by one helper
 * from shared day lists and dates. The translation in lib is state shared by all the tests, so
 * those that replace it have to put it back.
 */
import { afterEach, describe, expect, test } from 'vitest';
import type * as api from '../../../api/api.ts';
import '../../../locale/english.ts';
import { lib } from '../../../locale/namespace.ts';
import { RecurrenceRule } from './RecurrenceRule.ts';

/**
 * Deliberately not in ascending order: cases that use it pass only if workdays are recognized in
 * any order.
 */
const WORK = [5, 1, 2, 3, 4];
const ALL = [0, 1, 2, 3, 4, 5, 6];
/**
 * Months count from 0, so this is 13 May 2015. NIGHT is the last minute of the same day, which
 * lets the two differ in time alone.
 */
const MORNING = new Date(2015, 4, 13, 9);
const NIGHT = new Date(2015, 4, 13, 23, 59);

/**
 * Without a date, endBy is undefined and the rule never ends.
 */
const rule = (frequency: api.FrequencyType, preciseBy: api.PreciseBy = {}, date?: Date) =>
  new RecurrenceRule({ isSet: true, frequency, preciseBy, endBy: date && { type: 'ByRecurrenceDate', date } });

// Each row holds a rule, its sentence without the frequency and its sentence with it. A rule that
// the form can't express may still have a sentence, as "every 3 days" shows. Position 9 is dropped
// from [1, 9, 3], while eight weekdays make the whole rule "Incompatible repeat rule". An unset
// rule gives null, unlike the empty text of a plain daily one.
test.each<[RecurrenceRule, string | null, string | null]>([
  [rule('Daily'), '', 'Daily'],
  [rule('Daily', { byDay: WORK }), 'every weekday', 'every weekday'],
  [rule('Daily', { byDay: WORK, byInterval: 2 }), 'every 2 weekdays', 'every 2 weekdays'],
  [rule('Daily', { byInterval: 3 }), 'every 3 days', 'every 3 days'],
  [rule('Weekly', { byDay: [1, 2, 5] }), 'on Monday, Tuesday and Friday', 'Weekly on Monday, Tuesday and Friday'],
  [
    rule('Weekly', { byInterval: 2, byDay: [2] }, MORNING),
    'every 2 weeks on Tuesday until 13/05/2015',
    'every 2 weeks on Tuesday until 13/05/2015',
  ],
  [rule('Weekly', { byDay: WORK }), 'on weekdays', 'Weekly on weekdays'],
  [rule('Weekly', { byDay: ALL }), 'every day', 'Weekly every day'],
  [rule('Monthly', { byDay: [4], byPosition: [2] }), 'on 2nd Thursday', 'Monthly on 2nd Thursday'],
  [rule('Monthly', { byDay: ALL, byPosition: [-1] }), 'on last day', 'Monthly on last day'],
  [rule('Monthly', { byDay: WORK, byPosition: [-1] }), 'on last weekday', 'Monthly on last weekday'],
  [rule('Monthly', { byInterval: 3, byMonthDay: [15] }), 'every 3 months', 'every 3 months'],
  [
    rule('Monthly', { byDay: [2], byPosition: [1, 9, 3] }),
    'every month on 1st or 3rd Tuesday',
    'Monthly on 1st or 3rd Tuesday',
  ],
  [rule('Yearly', { byMonth: [2, 10] }), 'every year in February or October', 'Yearly in February or October'],
  [rule('Weekly', { byDay: [...ALL, 1] }), 'Incompatible repeat rule', 'Incompatible repeat rule'],
  [new RecurrenceRule(), null, null],
])('sentence %#', (one, plain, withFrequency) => {
  // The date format is passed in, so the expected dates don't depend on the region.
  expect([one.humanize(false, false, 'd/m/Y'), one.humanize(true, false, 'd/m/Y')]).toEqual([plain, withFrequency]);
});

describe('languages without blanks', () => {
  // Runs even after a failed case, so no later test meets a foreign translation.
  afterEach(() => {
    lib.translation = undefined;
  });

  // Each row names a language, its words and the expected sentence. Both join the parts without
  // blanks, but only Japanese puts a mark between them. The weekday names are not among the words
  // given here.
  test.each<[string, Record<string, string>, string]>([
    [
      'ja',
      { Weekly: '毎週', on: '日程：', and: 'と', until: '終了日：' },
      '毎週、日程：月曜日、火曜日と金曜日、終了日：2015/5/13',
    ],
    ['zh', { Weekly: '每周', on: '逢', and: '和', until: '直到' }, '每周逢星期一、星期二和星期五直到2015/5/13'],
  ])('%s', (t_currentLanguage, calendar, sentence) => {
    lib.translation = { t_currentLanguage, calendar };
    expect(rule('Weekly', { byDay: [1, 2, 5] }, MORNING).humanize(true, false, 'Y/n/j')).toBe(sentence);
  });
});

// The table supplies only the masculine "2º". Monday is feminine in Portuguese and has to turn it
// into "2ª", while Sunday and "dia útil" leave it alone.
test('an ordinal takes the gender of its day, and no other name changes it', () => {
  lib.translation = { t_currentLanguage: 'pt', calendar: { on: '–', '2nd': '2º', weekday: 'dia útil' } };
  const sentences = [[1], [0], WORK].map((byDay) => rule('Monthly', { byDay, byPosition: [2] }).humanize(false));
  // Reset before the assertion, so that a mismatch can't leave Portuguese words behind.
  lib.translation = undefined;
  expect(sentences.map((text) => text?.slice(text.indexOf('2')))).toEqual([
    '2ª segunda-feira',
    '2º domingo',
    '2º dia útil',
  ]);
});

// A position is held against 1 to 4 and -1 only for a single weekday: [5] with Monday fails, [7]
// with all seven days passes. "Hourly" is cast past the type to reach the default branch.
test.each<[api.FrequencyType, api.PreciseBy, boolean]>([
  ['Daily', { byDay: WORK }, true],
  ['Daily', { byDay: [1] }, false],
  ['Daily', { byInterval: 2 }, false],
  ['Weekly', { byInterval: 9, byDay: [0, 6] }, true],
  ['Weekly', { byMonth: [1] }, false],
  ['Monthly', { byMonthDay: [-1] }, true],
  ['Monthly', { byMonthDay: [1, 15] }, false],
  ['Monthly', { byDay: ALL, byPosition: [7] }, true],
  ['Monthly', { byDay: [1], byPosition: [5] }, false],
  ['Monthly', { byDay: [1] }, false],
  ['Yearly', { byMonthDay: [3] }, true],
  ['Yearly', { byInterval: 2 }, false],
  ['Hourly' as never, {}, false],
])('the form can express %s %j: %s', (frequency, detail, expected) => {
  expect(rule(frequency, detail).isCompatible).toBe(expected);
});

describe('comparing', () => {
  const lastDay = rule('Monthly', { byMonthDay: [-1] });

  // Every pair is compared in both directions. [1, 1, 5] and [1, 5, 5] have the same length and
  // the same distinct days, so they differ only if repeats are counted.
  test.each<[string, RecurrenceRule, RecurrenceRule, boolean]>([
    ['two that the form cannot express', rule('Daily', { byInterval: 2 }), rule('Yearly', { byMonth: [1] }), true],
    ['unset and daily', new RecurrenceRule(), rule('Daily'), false],
    ['the 15th and no day', rule('Monthly', { byMonthDay: [15] }), rule('Monthly'), true],
    ['the last day and the day of the start', lastDay, rule('Monthly'), false],
    ['both forms of the last day', lastDay, rule('Monthly', { byDay: ALL, byPosition: [-1] }), true],
    ['weekdays in another order', rule('Weekly', { byDay: [5, 1] }), rule('Weekly', { byDay: [1, 5] }), true],
    ['repeated weekdays', rule('Weekly', { byDay: [1, 1, 5] }), rule('Weekly', { byDay: [1, 5, 5] }), false],
    ['intervals', rule('Weekly', { byInterval: 2 }), rule('Weekly'), false],
    ['with and without an end', rule('Weekly', {}, NIGHT), rule('Weekly'), false],
  ])('%s', (_, one, other, same) => {
    expect([one.equals(other), other.equals(one)]).toEqual([same, same]);
  });

  // RecurrenceDetailPanel relies on the second form to recognize an unchanged rule.
  test('the time of the last day counts unless it is ignored', () => {
    const [one, other] = [rule('Daily', {}, MORNING), rule('Daily', {}, NIGHT)];
    expect([one.equals(other), one.equals(other, true)]).toEqual([false, true]);
  });
});

// The end goes in as 09:00 and comes out as 23:59. The unset rule loses even the frequency it was
// given.
test('a series is saved with the last minute of its last day, and an unset rule with nothing else', () => {
  expect(rule('Daily', {}, MORNING).asJson().endBy).toEqual({ type: 'ByRecurrenceDate', date: NIGHT });
  expect(new RecurrenceRule({ isSet: false, frequency: 'Weekly' }).asJson()).toEqual({ isSet: false });
});
