/*
 * Checks how names are split, searched and made fit to show, and how compact UTC dates are read
 * and written.
 */
import { expect, test } from 'vitest';
import {
  formatToIsoUtc,
  getFirstName,
  getLastName,
  parseIsoUtcDate,
  shownName,
  shownText,
  someWordBeginsWithSubstring,
} from './texts.ts';

test.each([
  ['Ann Marie Berg', 'Ann', 'Marie Berg'],
  ['Ann', 'Ann', ''],
])('the name %s has two halves', (name, first, last) =>
  expect([getFirstName(name), getLastName(name)]).toEqual([first, last]),
);

// Each sought word may begin any word, in any order, but "erg" only occurs inside one. A blank
// search leaves one empty word, which begins everything.
test.each([
  ['be an', true],
  ['an erg', false],
  [' ', true],
])('Ann Berg is found by "%s": %s', (search, isFound) =>
  expect(someWordBeginsWithSubstring('ann berg', search)).toBe(isFound),
);

// The length is measured after blanks are joined, so the row with 9 stays whole. A cut line gives
// up its last character for the ellipsis; with the emoji that is the half left by the cut.
test.each([
  [' Ann\u202e gro.knab@pleh ', 99, 'Ann gro.knab@pleh'],
  ['\u05d0\u05e0\u05d4\u200f', 99, '\u05d0\u05e0\u05d4\u200f'],
  ['\u200b\u00a0\u3164', 99, ''],
  [`Ann${'\u2800\u200b'.repeat(99)} \u3164b@c.org`, 99, 'Ann b@c.org'],
  ['\u0645\u06cc\u200c\u0634 a', 99, '\u0645\u06cc\u200c\u0634 a'],
  [`a@b.org${'\u00a0'.repeat(9)}c `, 9, 'a@b.org c'],
  ['abcdef', 5, 'abcd…'],
  ['abcd👩', 5, 'abcd…'],
  [`a${'\u0301'.repeat(100_000)}b`, 99, `a${'\u0301'.repeat(50)}b`],
])('of the name %j a line of %i shows "%s"', (name, longest, shown) => expect(shownText(name, longest)).toBe(shown));

// A name with an at sign, even a full-width one, must equal the address apart from case. Without
// an address there is nothing to contradict, and the name stays.
test.each([
  ['Ann Lee', 'thief@x.org', 'Ann Lee'],
  ['ann@x.org', 'Ann@x.org', 'ann@x.org'],
  ['"ann@x.org"', 'thief@x.org', ''],
  ['ann\uff20x.org', 'thief@x.org', ''],
  ['ann@x.org', '', 'ann@x.org'],
])('%s <%s> is called "%s"', (name, address, shown) => expect(shownName({ name, address })).toBe(shown));

test('compact dates in UTC are read and written', () => {
  // Months count from 0 here, so 0 is the "01" in the text.
  const date = new Date(Date.UTC(2026, 0, 31, 9, 5, 7));
  expect(formatToIsoUtc(date)).toBe('20260131T090507Z');
  expect(parseIsoUtcDate('20260131T090507Z')).toEqual(date);
  expect(parseIsoUtcDate('20260131T0905Z')).toEqual(new Date(Date.UTC(2026, 0, 31, 9, 5)));
  expect(parseIsoUtcDate('tomorrow')).toBeUndefined();
});
