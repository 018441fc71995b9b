/*
 * Checks reading, validating and writing of e-mail addresses through MailAddressParser. Reading is
 * lenient: a list is split into entries in their order, and what is no address stays in the
 * result, marked as invalid. Validating is strict and judges one whole text. Writing is tested
 * against reading, since a written name has to come back unchanged, and very long nonsense must
 * neither hang the reader nor harm the entry before it.
 */
import { describe, expect, test } from 'vitest';
import { MailAddressParser } from './MailAddressParser.ts';

/** Written short: `name <mailbox@domain>`, an invalid entry with "!" before it and its source behind it. */
function read(text: string): string[] {
  return MailAddressParser.parseAddresses(text).map(({ valid, source, name = '', mailbox = '', domain = '' }) =>
    valid ? `${name}<${mailbox}@${domain}>` : `!${name}<${mailbox}@${domain}> ${source}`,
  );
}

describe('parseAddresses', () => {
  // Outside a group a semicolon ends an address but not a plain phrase, so "ann; bob" stays one
  // invalid entry. After an address, a blank is enough to begin the next entry.
  test.each([
    ['', []],
    [' ,, ', []],
    ['ann@x.org', ['<ann@x.org>']],
    ['ann@x.org, bob@x.org;carl@x.org dan@x.org', ['<ann@x.org>', '<bob@x.org>', '<carl@x.org>', '<dan@x.org>']],
    ['Ann  Lee <ann@x.org>', ['Ann Lee<ann@x.org>']],
    ['"Lee, \\"A\\"" <ann@x.org>"Bob" <bob@x.org>', ['Lee, "A"<ann@x.org>', 'Bob<bob@x.org>']],
    ['Lee, Ann <ann@x.org>', ['!<Lee@> Lee', 'Ann<ann@x.org>']],
    ['a@x.org;; Bob <bob@x.org>', ['<a@x.org>', 'Bob<bob@x.org>']],
    ['ann', ['!<ann@> ann']],
    [' ; ; ', ['!<; ;@> ']],
    ['ann; bob', ['!<ann; bob@> ann; bob']],
  ])('reads %j', (text, entries) => expect(read(text)).toEqual(entries));

  // A comment after a bare address becomes its name, while one before it is dropped. A blank after
  // the at sign spoils a bare address but is forgiven inside brackets.
  test.each([
    ['comments', 'ann@x.org (Ann (at) work\\)) , (old) b@x.org', ['Ann (at) work)<ann@x.org>', '<b@x.org>']],
    [
      'a group',
      'Team: ann@x.org , Bob <bob@x.org>, c ; d@x.org',
      ['!<Team@> Team:', '<ann@x.org>', 'Bob<bob@x.org>', '!<c@> c', '<d@x.org>'],
    ],
    ['a route', '<@a.org,@b.org:ann@x.org>', ['<ann@x.org>']],
    ['a route without an address', 'A <@a.org>, <b@x.org>', ['!A<@> A <@a.org>', '<b@x.org>']],
    ['an address as a name', 'ann@x.org <bob@x.org>', ['ann@x.org<bob@x.org>']],
    ['an address before nonsense', 'ann@x.org <bob>', ['<ann@x.org>']],
    ['brackets without an address', 'Ann <ann>', ['!Ann<ann@> Ann <ann>']],
    ['a bracket that never closes', 'Ann <ann@x.org', ['Ann<ann@x.org>']],
    ['something before the bracket', '<ann@x.org x>, <b@x.org>', ['!<ann@x.org> <ann@x.org x>', '<b@x.org>']],
    ['two at signs', 'ann@x@org more, b@x.org', ['!<ann@x> ann@x@org more', '<b@x.org>']],
    ['a blank in the mailbox', 'a b@x.org', ['!<a b@x.org> a b@x.org']],
    ['a blank before the at sign', 'a @x.org', ['!<a@x.org> a @x.org']],
    ['a blank after it', 'a@ x.org, <a@ x.org>', ['!<a@x.org> a@ x.org', '<a@x.org>']],
    ['a quoted mailbox', '"a"@x.org', ['!<a@x.org> "a"@x.org']],
    ['a dot at the end', 'a@x.org., b@x.org. c', ['<a@x.org>', '!<b@x.org.> b@x.org.', '!<c@> c']],
    ['texts that never end', 'a@x.org "b, (c', ['<a@x.org>', '!<b, (c@> "b, (c']],
  ])('reads %s', (_, text, entries) => expect(read(text)).toEqual(entries));

  test('leaves out what is empty', () => {
    // The at sign with nothing before it is read as a route that ends at the bracket, so no part
    // of an address is found. An empty string in `name`, `mailbox` or `domain` would fail here.
    expect(MailAddressParser.parseAddresses('"" <@>')).toEqual([{ valid: false, source: '"" <@>' }]);
  });
});

/**
 * The longest label that a domain may have; one more letter makes it invalid.
 */
const long = 'a'.repeat(63);
test.each([
  ['a@x', true],
  ["ö.o'b+c@x-1.org", true],
  [`a@${long}.org`, true],
  [`a@${long}a.org`, false],
  ['a@[10.0.255.001]', true],
  ['a@[10.0.256.1]', false],
  ['a@[10.0.1]', false],
  ['a@[::1]', false],
  ['a@x.1org', false],
  ['a@-x.org', false],
  ['a@x-.org', false],
  ['a@x..org', false],
  ['a@ö.org', false],
  ['a@x@y', false],
  ['.a@x', false],
  ['a.@x', false],
  ['a..b@x', false],
  ['a\u00a0b@x', false],
  [' a@x', false],
  ['"a \\" b".c@x', true],
  ['"a@x', false],
  ['a', false],
  [undefined, false],
])('isAddressValid(%j) is %s', (address, valid) => expect(MailAddressParser.isAddressValid(address)).toBe(valid));

// Unquoted, the comma would split the name, the colon would open a group, and the open parenthesis
// would begin a comment that swallows the address.
test.each([
  ['Ann Lee', 'Ann Lee <a@x.org>'],
  ['Lee, Ann', '"Lee, Ann" <a@x.org>'],
  ['"A" \\ B', '"\\"A\\" \\\\ B" <a@x.org>'],
  ['Team: x', '"Team: x" <a@x.org>'],
  ['Ann (home', '"Ann (home" <a@x.org>'],
  ['', '<a@x.org>'],
])('the name %j comes back from the form that is written', (name, written) => {
  expect(MailAddressParser.formatAddress(name, 'a@x.org')).toBe(written);
  // The second address shows that the quoting ends where it should and takes nothing from what
  // follows.
  expect(read(`${written}, b@x.org`)).toEqual([`${name}<a@x.org>`, '<b@x.org>']);
});

test.each([
  'a',
  ' ',
  '(',
  '()',
  '"',
  '"" ',
  '\\',
  '<',
  '<>',
  '<@',
  '<a@x ',
  'a@x ',
  'a@x \u00a0',
  'a@@',
  'a@x <b>',
  ',;',
  'a:',
  'a.',
  '.',
  '[',
  'a@x.org, ',
])('100,000 characters of %j are no address, and spoil none before them', (part) => {
  // `repeat` drops a fraction, so parts of 3, 7 or 9 characters give slightly less. At this
  // length, code that scans the rest again for every character needs billions of steps and runs
  // into the test's time limit.
  const noise = part.repeat(100_000 / part.length);
  // Only the first entry is compared, because the later ones differ with the noise.
  expect(read(`first@x.org, a@b${noise}`)[0]).toBe('<first@x.org>');
  // The text ends with an at sign, so it has no domain and must fail whatever the noise is.
  expect(MailAddressParser.isAddressValid(`${noise}@x@`)).toBe(false);
});
