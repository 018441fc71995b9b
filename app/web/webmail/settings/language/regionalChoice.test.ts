/*
 * Checks the way from stored settings to the shown choice and back, including the fallbacks for
 * missing or unusable values.
 */
import { expect, test } from 'vitest';
import { choiceOf, settingsOf } from './regionalChoice.ts';

test.each([
  [{ langExtension: 'default', firstWeekDay: 1 }, ['en-us', true, 'n/j/Y', 'g:i A', 0, 'UTC']],
  [
    { langExtension: 'fr', dateFormat: 'fr', timeFormat: 'fr', firstWeekDay: 5 },
    ['fr', true, 'd/m/Y', 'G:i', 1, 'UTC'],
  ],
  [
    { langExtension: 'en-gb', timeFormat: 'cs', timeZone: 'Asia/Tokyo' },
    ['en-gb', false, 'd/m/Y', 'G:i', 1, 'Asia/Tokyo'],
  ],
])('%j shows as %j', (stored, shown) => {
  // Compares by position, so the expected lists follow the order of the properties in the object
  // that `choiceOf` returns.
  expect(Object.values(choiceOf(stored, 'en-us', 'UTC'))).toEqual(shown);
});

test('formats are stored as locales: that of the language, or the one that stands for the pattern', () => {
  const choice = choiceOf({ langExtension: 'en-gb' }, 'de', 'UTC');
  expect(settingsOf(choice)).toMatchObject({ 'webmail.lang': 'en', 'webmail.timeFormat': 'en-gb' });
  // No longer following the language, each pattern is stored as its locale in the tables: "g:i A",
  // the time format of "en-gb", becomes "en-us".
  expect(settingsOf({ ...choice, accordingLanguage: false, dateFormat: 'Y-m-d' })).toMatchObject({
    'webmail.dateFormat': 'pl',
    'webmail.timeFormat': 'en-us',
  });
});
