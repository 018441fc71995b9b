/*
 * Checks the form in which quick search compares texts, and how the sought words are sorted into
 * found and missing ones.
 */
import { expect, test } from 'vitest';
import { checkMatches, getStandardizedString } from './matching.ts';

test('quick search compares trimmed capitals without accents', () => {
  expect(getStandardizedString(' \tPříliš\n  žluťoučký ')).toBe('PRILIS ZLUTOUCKY');
  expect(getStandardizedString(7)).toBe(false);
});

test('words that occur in the text are told from the others, in their order', () => {
  expect(checkMatches('HELLO WORLD', ['XYZ', 'WOR', 'HELL'])).toEqual({ matched: ['WOR', 'HELL'], unmatched: ['XYZ'] });
  // Without a text no word can match, so all go to `unmatched`.
  expect(checkMatches(undefined, ['A'])).toEqual({ matched: [], unmatched: ['A'] });
});
