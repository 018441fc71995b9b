/*
 * Each row merges the user's `own` list into the server's `present` one, both judged against
 * `before`, and compares whole arrays, so order and repeated entries count as well.
 */
import { expect, test } from 'vitest';
import { changeList } from './changeList.ts';

/** Entries of a key and a value: "a1" and "a2" are the same entry. */
test.each([
  ['is added by both sides', 'a1', 'a1 b1', 'a1 c1', 'a1 b1 c1'],
  ['others take out stays out', 'a1 b1', 'a1 b1 c1', 'a1', 'a1 c1'],
  ['the user takes out goes, also when others have changed it', 'a1 b1', 'a1', 'a1 b2 c1', 'a1 c1'],
  ['others change keeps their value', 'a1 b1', 'a1 b2', 'a2 b1', 'a2 b2'],
  ["both change has the user's value", 'a1 b1', 'a2 b1', 'a3 b1 c1', 'a2 b1 c1'],
  ['the user changes comes back after others have taken it out', 'a1 b1', 'a2 b1', 'b1', 'a2 b1'],
  ['the user moves moves', 'a1 b1', 'b1 a1', 'a1 b1 c1', 'b1 a1 c1'],
  ['stands there twice stays so', 'a1 a2', 'a1 a2 b1', 'a1 a2', 'a1 a2 b1'],
])('what %s', (_, ...lists) => {
  // The first three texts are the arguments in their order, the fourth is the result.
  const [before = [], own = [], present = [], expected] = lists.map((entries) => entries.split(' '));
  // Only the letter is the key, so "a1 a2" is one key standing twice.
  expect(changeList(before, own, present, ([key = '']) => key)).toEqual(expected);
});
