/*
 * Checks joinWrappedLinks with links broken before a query parameter, with texts that must come
 * back unchanged, and with very long repetitive input.
 */
import { expect, test } from 'vitest';
import { joinWrappedLinks } from './joinWrappedLinks.ts';

test.each([
  ['see HTTPS://x.org/a\r\n  ?id=1', 'see HTTPS://x.org/a?id=1'],
  ['m-files://x/a?\nid=1&\n&b=2\n&c=3\nnext=line', 'm-files://x/a?id=1&&b=2&c=3\nnext=line'],
])('joins %j', (text, expected) => expect(joinWrappedLinks(text)).toBe(expected));

// In the third text `&` does not continue the link, because no `?` has come before it and the line
// does not end in a separator.
test.each([
  'x.org/a\n?id=1',
  'http://\n?id=1',
  'http://x.org/a\n&id=1',
  'http://x.org/a \n?id=1',
  'xhttp://x\n?a=1',
  'http://x\n?why',
])('leaves %j', (text) => expect(joinWrappedLinks(text)).toBe(text));

// a quadratic search would need many minutes for these
test.each(['http://', 'http://a?\n', '\n&a=1', ' \n'])('gets through a million times %j', (piece) => {
  expect(joinWrappedLinks(`http://x?${piece.repeat(1_000_000)}\nend`)).toMatch(/\nend$/);
});
