/*
 * Checks how the constants are put together from the client's fixed values, those of the look and
 * the start record. `setConstants` refills one shared object, so the tests read `constants` again
 * after each call, and what one test sets has to be undone for the next.
 */
import { afterEach, expect, test } from 'vitest';
import { LIMITS } from '../../api/calls/limits.ts';
import { lib } from '../../locale/namespace.ts';
import { constants, getMyMail, lookOf, setConstants } from './constants.ts';

// This also puts the client's own timeouts back into the shared `LIMITS`, since the fixed values
// copied them when the module loaded.
afterEach(() => {
  lib.translation = undefined;
  setConstants(undefined, 'newer');
});

test('without a start record the client has its own values', () => {
  setConstants(undefined, 'newer');
  expect(getMyMail()).toEqual({ address: '', name: '' });
  expect(constants).toMatchObject({ REQUEST_TIMEOUT: 120_000, THEME_PICKER_COLORS: [], nativeHtmlSupport: true });
});

test("the start record adds the user and the server's constants, which win over the client's", () => {
  // The spread lets through names that `ServerConstants` doesn't declare. The `productVersion`
  // among them loses, because the record's own field is defined last.
  setConstants(
    {
      constants: {
        IS_NATIVE_HTML_PARSER_ENABLED: true,
        THEMES: [
          { name: '01A42E', file: 'green' },
          { name: '0169A4', file: 'blue' },
        ],
        ...{ REQUEST_TIMEOUT: 5, noSubject: 'untitled', productVersion: 'never' },
      },
      userDetails: { fullName: 'Ann Berg', loginName: 'ann', emails: ['ann@x.org', 'a@x.org'] },
      productVersion: { displayNumber: '3.1' },
    },
    'newer',
  );
  expect(getMyMail()).toEqual({ address: 'ann@x.org', name: 'Ann Berg' });
  expect(constants).toMatchObject({
    REQUEST_TIMEOUT: 5,
    noSubject: 'untitled',
    productVersion: { displayNumber: '3.1' },
    THEME_PICKER_COLORS: ['01A42E', '0169A4'],
    nativeHtmlSupport: true,
  });
  expect(LIMITS.REQUEST_TIMEOUT).toBe(5); // which the calls go by
});

test('texts follow the table, also when it comes later', () => {
  lib.translation = {
    t_currentLanguage: 'cs',
    mail: { '(No Subject)': '(Bez předmětu)' },
    category: { Birthday: 'Narozeniny' },
  };
  // `constants` was filled before the table came; the text still follows because getters are
  // copied as getters, not as their values.
  expect(constants.noSubject).toBe('(Bez předmětu)');
  expect(constants.calendarCategories.BirthDay).toMatchObject({ iconClass: 'BirthDay', displayText: 'Narozeniny' });
});

test('the looks differ in their note colours and bars', () => {
  setConstants(undefined, lookOf(2));
  // Such keys keep the order in which they were written, so index 1 is the second colour of the
  // palette.
  expect([constants.NAVIGATION_BAR_HEIGHT, Object.keys(constants.noteColors)[1]]).toEqual([50, 'Yellow']);
  setConstants(undefined, lookOf(3));
  expect([constants.NAVIGATION_BAR_HEIGHT, Object.keys(constants.noteColors)[1]]).toEqual([62, 'Blue']);
});
