/*
 * Checks how addresses and subjects are read and written as text, and the cycle of mark colours.
 */
import { expect, test } from 'vitest';
import { createEmailsString, formatSubject, getNextColor, parseEmailAddresses, subjectDirection } from './mailTexts.ts';

test('addresses are read and written in one form', () => {
  // The comma inside the quotes doesn't separate, and a word without "@" is kept as an address.
  const list = parseEmailAddresses('"Smith, J." <j@x.org>, bob@x.org, nobody');
  expect(list.map(({ name, address }) => [name, address])).toEqual([
    ['Smith, J.', 'j@x.org'],
    [undefined, 'bob@x.org'],
    [undefined, 'nobody'],
  ]);
  expect(createEmailsString(list.slice(0, 2))).toBe('"Smith, J." <j@x.org>, <bob@x.org>');
  expect(createEmailsString([])).toBe('');
});

test.each([
  ['Blue', 'Red'],
  ['Red', 'Yellow'],
  ['Yellow', 'Blue'],
  [undefined, 'Blue'],
])('after %s comes %s', (color, next) => expect(getNextColor(color)).toBe(next));

// The first letter behind the reply prefixes decides. A Hebrew word before a colon is no prefix,
// so it counts; symbols, direction marks and digits don't.
test.each([
  ['דוח של Microsoft', 'rtl'],
  ['Re: דוח', 'rtl'],
  ['AW: Fwd: RE : ⚠️ گزارش', 'rtl'],
  ['דוח: Zoom', 'rtl'],
  ['\u200fReport', 'ltr'],
  ['⚠️ Report ❤️ דוח', 'ltr'],
  ['Re: 2026', 'ltr'],
])('"%s" runs %s', (subject, direction) => expect(subjectDirection(subject)).toBe(direction));

test('a blank subject is named', () => {
  expect([formatSubject(' Plan '), formatSubject('  ')]).toEqual(['Plan', '(No Subject)']);
});
