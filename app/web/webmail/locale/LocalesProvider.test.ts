/*
 * Builds providers from partial settings and compares the patterns and the first day of the week
 * that come out, so the fallback from an empty setting to the chosen or detected language is
 * covered too. Only the readable patterns depend on the language of the texts, which their test
 * puts into the shared `lib.translation` before it asks.
 */
import { expect, test } from 'vitest';
import { LocalesProvider, type Look, type RegionalSettings } from './LocalesProvider.ts';
import { lib } from './namespace.ts';

const provider = (settings: RegionalSettings, detected = 'en-us', look: Look = 'older') =>
  new LocalesProvider(settings, detected, look);

// With the language at "default", a detected "en-us" gives Sunday even over a stored 1; with
// "en-us" chosen, the stored 1 wins.
test.each<[RegionalSettings, string, number]>([
  [{ langExtension: 'default', firstWeekDay: 1 }, 'en-us', 0],
  [{ langExtension: 'default', firstWeekDay: 0 }, 'cs', 0],
  [{ langExtension: 'cs' }, 'en-us', 1],
  [{ langExtension: 'en-us' }, 'cs', 0],
  [{ langExtension: 'en-us', firstWeekDay: 1 }, 'cs', 1],
])('the first day of the week with %o, detected %s: %i', (settings, detected, day) => {
  expect(provider(settings, detected).getFirstWeekDay()).toBe(day);
});

test('the patterns of a user with German dates and an American clock', () => {
  // The zero in the numeric "d.m.Y" turns "j. F" into "d. F", while `multiDay` keeps "j.n."
  // because short dates skip that step.
  expect(provider({ dateFormat: 'de', timeFormat: 'en-us', langExtension: 'cs' }).getDatePatternsForLocales()).toEqual({
    iso: 'Ymd\\THisO',
    time: 'g:i A',
    date: 'd.m.Y',
    dayHeader: 'l, d. F',
    dayHeaderYear: 'l, d. F Y',
    weekHeader: 'F Y',
    weekDayHeader: 'j l',
    dateAndTime: 'd.m.Y g:i A',
    multiDay: 'l j.n. g:i A',
    timeBar: 'g A',
    dateTimeFullMonth: 'd. F G:i',
    dateFullMonth: 'd. F',
    dateFullMonthYear: 'd. F Y',
  });
});

// "xx" has no row of its own: its month keeps "F" in the newer look, but beside a year it becomes
// "M".
test.each([
  ['en-us', 'older', ['F j', 'F j, Y', 'l, F j', 'F Y']],
  ['en-us', 'newer', ['M j', 'M j, Y', 'D M j', 'F Y']],
  ['hu', 'older', ['F d.', 'Y. F d.', 'l, F d.', 'Y. F']],
  ['pl', 'newer', ['d M', 'd M Y', 'D d M', 'F Y']],
  ['ja', 'older', ['n月j日', 'Y年n月j日', 'n月j日 l', 'Y年n月']],
  ['zh', 'newer', ['n月j日', 'Y年n月j日', 'n月j日 D', 'Y年n月']],
  ['xx', 'newer', ['F j', 'M j, Y', 'D F j', 'F Y']],
] as const)('months in words for %s in the %s look', (dateFormat, look, patterns) => {
  const all = provider({ dateFormat }, 'en-us', look).getDatePatternsForLocales();
  expect([all.dateFullMonth, all.dateFullMonthYear, all.dayHeader, all.weekHeader]).toEqual(patterns);
});

test.each([
  ['en', 'j.n.Y', 'D.M.YYYY'],
  ['en', 'g:i A', 'H:MM AM'],
  ['de', 'G:i', 'H:MM'],
  ['ru', 'G:i', 'Ч:ММ'],
  ['de', 'd.m.Y', 'TT.MM.JJJJ'],
  ['fr', 'd/m/Y', 'JJ/MM/AAAA'],
  ['hu', 'Y.m.d', 'ÉÉÉÉ.HH.NN'],
  ['ru', 'd.m.Y', 'ДД.ММ.ГГГГ'],
  ['zh', 'Y/n/j', 'YYYY/M/D'],
])('in %s, %s reads %s', (t_currentLanguage, pattern, readable) => {
  lib.translation = { t_currentLanguage };
  expect(provider({}).getHumanReadablePattern(pattern)).toBe(readable);
  delete lib.translation;
});
