/*
 * Checks the search for a closing bracket and the search for a member deep inside nested data.
 */
import { expect, test } from 'vitest';
import { _getPathToProperty, findEndCharInString } from './searching.ts';

// In the first row the brace at 3 raises the depth and the one at 5 lowers it again, so the one at
// 7 closes.
test.each([
  ['a{b{c}d}e', 1, 7],
  ['a{b{c}d}e', 3, 5],
  ['{}', 0, 1],
  ['a{b', 1, -1],
  ['{{}', 0, -1],
])('in %s the brace at %d closes at %d', (text, start, end) =>
  expect(findEndCharInString(text, start, '{', '}')).toBe(end),
);

const params = { query: { ids: ['x', 'folder:1'] }, mails: [{ subject: 'folder:2' }, { id: 'mail:7' }] };
const isFolder = (value: unknown) => typeof value === 'string' && value.startsWith('folder:');
const isItem = (value: unknown) => typeof value === 'string' && value.startsWith('mail:');

test('finds the way to a member by its name or by its value alone', () => {
  // Places in lists come back as numbers, names of members as strings.
  expect(_getPathToProperty(params, undefined, 5, isFolder)).toEqual(['query', 'ids', 1]);
  expect(_getPathToProperty(params, 'id', 5, isItem)).toEqual(['mails', 1, 'id']);
  expect(_getPathToProperty(params, 'subject', 5, isItem)).toBeUndefined();
  // The object and its list use up both levels, so the entry that holds `id` is not opened; it
  // takes a depth of 3.
  expect(_getPathToProperty(params, 'id', 2, isItem)).toBeUndefined();
});
