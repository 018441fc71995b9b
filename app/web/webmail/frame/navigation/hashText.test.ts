/*
 * Pins down the text form of a location in both directions, how masks find their place in it, and
 * how nested lists are packed into a single part. The expected texts are written out in full, so a
 * change of the encoding shows up here even if writing and reading still agree.
 */
import { describe, expect, test } from 'vitest';
import { decodeComponent, encodeComponent, packArray, toHash, toLocation, unpackArray } from './hashText.ts';
import { matchMask } from './masks.ts';

test.each([
  ['', []],
  ['#', []],
  ['#mail//x', ['mail', 'x']],
  ['#a$20b/$C3$A9$24$3B', ['a b', 'é$;']],
])('the address %s is read as %j', (hash, location) => expect(toLocation(hash)).toEqual(location));

test('parts are written so that no browser changes them', () => {
  expect(toHash(['mail', 'a/b: 100%', 'é#'])).toBe('#mail/a$2Fb$3A$20100$25/$C3$A9$23');
  expect(toHash([])).toBe('');
  // A lone surrogate would make `encodeURIComponent` throw, so it is replaced before encoding.
  expect(decodeComponent(encodeComponent('half \ud83d'))).toBe('half \ufffd');
  expect(decodeComponent('$C3')).toBe('$C3');
});

describe('masks', () => {
  const edit = ['mail/edit', 'mail/replyall', 'mail/reply'];
  // Masks match by prefix, so in a list the longer one must come first: "mail/reply" ahead of
  // "mail/replyall" leaves "all" as a part of the rest.
  test.each([
    ['', '#mail/view/m1', ['mail', 'view', 'm1'], ['mail', 'view', 'm1']],
    ['mail/view/', '#mail/view/m1', ['mail', 'view'], ['m1']],
    ['mail/view/', '#window/mail/view/m1', ['mail', 'view'], ['m1']],
    ['/calendar', '#calendar/new/ab', ['calendar'], ['new', 'ab']],
    ['settings', '#settings/mailOptions', ['settings'], ['mailOptions']],
    ['settings', '#mail/view/settings', ['settings'], []],
    [edit, '#window/mail/replyall/m1', ['mail', 'replyall'], ['m1']],
    [['mail/reply', 'mail/replyall'], '#window/mail/replyall/m1', ['mail', 'reply'], ['all', 'm1']],
  ])('"%s" matches %s', (mask, hash, matched, rest) => expect(matchMask(mask, hash)).toEqual({ mask: matched, rest }));

  // An encoded slash, "$2F", begins no part, so "settings" inside an id doesn't match.
  test.each([
    ['', '#'],
    ['/calendar', '#window/calendar'],
    ['settings', '#mail/view/x$2Fsettings$2F7'],
    ['settings', '#mail/view/mysettings'],
  ])('"%s" leaves %s alone', (mask, hash) => expect(matchMask(mask, hash)).toBeUndefined());
});

describe('lists in one part', () => {
  // Each level of nesting puts one more backslash before its separators, and unpacking takes one
  // away per level. A literal "$5C" travels as "$245C"; "$24" is decoded last, so it doesn't turn
  // into a backslash.
  test.each([
    [['m1', 'x;y', 'p$q'], 'm1;x$3By;p$24q'],
    [
      [
        ['m1', 'Report.eml', '2048'],
        ['m2', 'Notes; draft.eml', ''],
      ],
      'm1\\;Report.eml\\;2048;m2\\;Notes$3B draft.eml\\;',
    ],
    [[['a', ['b', 'c']], 'd'], 'a\\;b\\\\;c;d'],
    [['ends in \\', '$5C', 'next'], 'ends in $5C;$245C;next'],
  ])('%j', (list, packed) => {
    expect(packArray(list)).toBe(packed);
    expect(unpackArray(packed)).toEqual(list);
  });
});
