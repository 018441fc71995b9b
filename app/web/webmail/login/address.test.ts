/*
 * Checks the functions that take the sign-in page's address apart and build the form's address
 * from it. They work on plain strings, so no page is needed.
 */
import { expect, test } from 'vitest';
import {
  ownPath,
  parametersToPassOn,
  previewScale,
  readParameters,
  tokenFromCookie,
  withPlace,
  withQuery,
} from './address.ts';

// Values stay encoded, and what follows a second "=" is dropped. A repeated name keeps its first
// position but takes the later value. `%E0` can't be decoded, so it is compared as it stands and
// passes.
test.each([
  ['', []],
  ['?reason=expired&lang=de', [['lang', 'de']]],
  [
    '?note=a%20b&x=a=b&flag',
    [
      ['note', 'a%20b'],
      ['x', 'a'],
      ['flag', ''],
    ],
  ],
  [
    '?a=1&b=2&a=3',
    [
      ['a', '3'],
      ['b', '2'],
    ],
  ],
  // a link mustn't fill in the form or stand in for its token
  ['?csrf_token=1&dedov_username=x&dedov_sso=1&hash=a&Dedov%5FPassword=x&dedov.remember%5B%5D=1&%E0=1', [['%E0', '1']]],
])('%s goes on as %j', (search, expected) => {
  expect(parametersToPassOn(readParameters(search))).toEqual(expected);
});

test('further parameters join the query of the form', () => {
  expect(
    withQuery('/login/', [
      ['a', '1'],
      ['b', ''],
    ]),
  ).toBe('/login/?a=1&b=');
});

test('the wanted place goes along, however long it is, and only to the own server', () => {
  // Far beyond the longest query, so the place stays behind the "#" and isn't encoded.
  const long = `#mail/view/${'x'.repeat(5000)}`;
  expect(withPlace('/login/?x=1', '#calendar/week')).toBe('/login/?x=1&hash=calendar%2Fweek');
  expect(withPlace('/login/', long)).toBe(`/login/${long}`);
  expect([withPlace('/login/', ''), ownPath('//x.org/login/')]).toEqual(['/login/', '/x.org/login/']);
});

test.each([
  ['0.5', 0.5],
  ['1', 1],
  ['0', undefined],
  ['2', undefined],
  ['-1', undefined],
  ['', undefined],
  ['big', undefined],
])('zoom=%s is a preview of %s', (zoom, scale) => expect(previewScale(new Map([['zoom', zoom]]))).toBe(scale));

// The whole name must match, in capitals or not, and the value ends at the first sign that no
// token contains.
test.each([
  ['a=1; TOKEN_QUORVEL_WEBMAIL=12ab-cd; b=2', '12ab-cd'],
  ['OLD_TOKEN_QUORVEL_WEBMAIL=1; token_quorvel_webmail=2"x', '2'],
  ['TOKEN_QUORVEL_WEBMAIL=', undefined],
  ['', undefined],
])('the token in %j is %s', (cookies, token) => expect(tokenFromCookie(cookies)).toBe(token));
