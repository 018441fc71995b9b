import { expect, test } from 'vitest';
import { parseAddresses, parseMailAddress } from './HTMLParser.ts';
import { isVisible } from './isVisible.ts';

test.each([
  ['see www.x.org/a_(b).', ['www.x.org/a_(b).']],
  ['www.x and HTTP://X.ORG:80/é?a=(b)#c? d', ['HTTP://X.ORG:80/é?a=(b)#c?']],
  ['<http://x.org/a>\u00a0http://y.org/b\u00a0c', ['http://x.org/a', 'http://y.org/b']],
  ['ftp://ann@x.org, ann@www.x.org', ['ftp://ann@x.org', 'ann@www.x.org']],
])('addresses in %s', (text, found) => expect(parseAddresses(text).map(({ str }) => str)).toEqual(found));

test.each([
  ['@x.org a.@x.org a@', []],
  ['a@b a@b.c', []],
  ['a@bc.d', [[0, 'a@bc']]],
  ['a@b@cd.org', [[2, 'b@cd.org']]],
  [
    'Ann <ann+é@x-y.org>, b@cd--e',
    [
      [5, 'ann+é@x-y.org'],
      [21, 'b@cd'],
    ],
  ],
])('mail addresses in %s', (text, found) => {
  expect(parseMailAddress(text).map(({ index, str }) => [index, str])).toEqual(found);
});

test.each([
  ['<p> </p><br><!-- a --><p title="a>b">', false],
  ['<!-- a', false],
  ['<p>&nbsp;</p>', true],
  ['<p><IMG src=a></p>', true],
  ['<br>a', true],
])('%s can be seen: %s', (markup, isSeen) => expect(isVisible(markup)).toBe(isSeen));
