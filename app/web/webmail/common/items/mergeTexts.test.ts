/*
 * Checks `mergeLines` on short texts in a notation of one letter per line. The first table holds
 * merges that need no question, the last one those where both sides have touched the same line,
 * and the test between them covers line ends and outer blank lines.
 */
import { expect, test } from 'vitest';
import { mergeLines } from './mergeTexts.ts';

/**
 * "a _ b" becomes three lines, the middle one empty: spaces turn into line breaks before the
 * underscores go.
 */
const inLines = (text: string) => text.replaceAll(' ', '\n').replaceAll('_', '');

/** Lines are parted by spaces, and `_` is a blank one; lines in question are written as "before>theirs". */
test.each([
  ['one side has changed, added or deleted', 'a b c d', 'A b c d m', 'a b x d', 'A b x d m'],
  ['both have added in the same place', 'a', 'a m n', 'a x', 'a m n x'],
  ['both have added the same', 'a', 'a m n', 'a n x', 'a m n x'],
  [
    'one side has changed a list from which the other has deleted',
    'milk egg',
    'milk egg oil',
    'egg salt',
    'egg oil salt',
  ],
  ['one side has emptied a text to which the other has added', 'a b', '', 'a b x', 'x'],
  ['both have deleted', 'a b c', 'a', 'b', ''],
  ['there was no text before', '', 'm', 'x', 'm x'],
  ['the same line stands there many times', '- - - -', '- - -', '- - - - x', '- - - x'],
  ['both have added the same, and others have deleted what stood above it', 'a b', 'a m b', 'm b', 'm b'],
  ['others have added blank lines', 'a b', 'a b m', 'a _ _ b', 'a _ _ b m'],
  ['both have added a paragraph', 'a b', 'a _ m b', 'a _ x b', 'a _ m _ x b'],
  ['a line is moved', 'a b c', 'b c a', 'a b x c', 'b x c a'],
])('lines are merged without a question: %s', (_, before, own, theirs, expected) => {
  const [first, second, third] = [before, own, theirs].map(inLines);
  const merged = mergeLines(first, second, third);
  // With no line in question, `own` and `both` have to be the same text, so the expected one is
  // compared twice.
  expect([merged.clashes, merged.own, merged.both]).toEqual([[], ...Array(2).fill(inLines(expected))]);
});

test('line ends and blank lines around a text are no changes', () => {
  // Only the blank lines around a text are dropped. The one before m is the user's addition and
  // stays, while the others' x replaces b.
  expect(mergeLines('\r\na\r\nb\r\n\r\n', 'a\nb\n\nm', '\na\nx\n\n').both).toBe('a\nx\n\nm');
});

// After the three versions come the question, `own` and `both`. In the second case b has become "m
// n" and "x y": x stands against b and is in question, so it is missing from `own`, while y counts
// as added and is in both results.
test.each([
  ['changed', 'a b c', 'a m c', 'a x c', 'b>x', 'a m c', 'a m x c'],
  ['changed, with more lines', 'a b c', 'a m n c', 'a x y c', 'b>x', 'a m n y c', 'a m n x y c'],
  ['rewritten as a whole', 'a b', 'm n', 'x y', 'a>x b>y', 'm n', 'm n x y'],
  ['changed, and deleted by others', 'a b c', 'a m c', 'a c', 'b>', 'a m c', 'a m c'],
  ['deleted, and changed by others', 'a b c', 'a c', 'a x c', 'b>x', 'a c', 'a x c'],
])('a line is in question when both sides have %s it', (_, before, own, theirs, question, mine, both) => {
  const [first, second, third] = [before, own, theirs].map(inLines);
  const merged = mergeLines(first, second, third);
  // A line that others have deleted has no `theirs`, which gives "b>" with nothing behind it.
  const clashes = merged.clashes.map((one) => `${one.before}>${one.theirs ?? ''}`);
  expect([clashes.join(' '), merged.own, merged.both]).toEqual([question, ...[mine, both].map(inLines)]);
});
