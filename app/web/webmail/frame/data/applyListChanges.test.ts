/*
 * Runs a table of three-way list merges, where the first letter of an entry is its key and the
 * joined result checks order too: the user's new b1 lands behind the server's c1.
 */
import { expect, test } from 'vitest';
import { applyListChanges } from './applyListChanges.ts';

/** Entries of a key and a value: "a1" and "a2" are the same entry. */
test.each([
  ['is added by both sides', 'a1', 'a1 b1', 'a1 c1', 'a1 c1 b1'],
  ['is taken out by others stays out', 'a1 b1', 'a1 b1 c1', 'a1', 'a1 c1'],
  ['is taken out by the user goes, also when others have changed it', 'a1 b1', 'a1', 'a1 b2 c1', 'a1 c1'],
  ['is changed by others keeps their value', 'a1 b1', 'a1 b2', 'a2 b1', 'a2 b2'],
  ["is changed by both has the user's value", 'a1 b1', 'a2 b1', 'a3 b1 c1', 'a2 b1 c1'],
  ['is changed by the user comes back after others have taken it out', 'a1 b1', 'a2 b1', 'b1', 'b1 a2'],
  ['has only moved moves, if nobody else was there', 'a1 b1', 'b1 a1', 'a1 b1', 'b1 a1'],
])('what %s', (_, before, after, present, expected) => {
  // Rows are written as before, after, present, whereas the function takes `present` first.
  const [was, is, now] = [before, after, present].map((entries) => entries.split(' '));
  expect(applyListChanges(now ?? [], was ?? [], is ?? [], ([key]) => key).join(' ')).toBe(expected);
});
