/*
 * Checks that Latin letters lose their marks while other scripts keep theirs, and that any
 * character beyond ASCII is noticed.
 */
import { describe, expect, test } from 'vitest';
import { isMultibyteString, latinize } from './latinize.ts';

describe('latinize', () => {
  test.each([
    ['Antonín Dvořák', 'Antonin Dvorak'],
    ['ŁÓDŹ', 'LODZ'],
    ['Ærøskøbing, Đà Nẵng', 'AEroskobing, Da Nang'],
    ['STRAẞE straße', 'STRASSE strasse'],
    ['marks apart: e\u0301', 'marks apart: e'],
    ['Алёхин, Пе\u0308тр', 'Алехин, Петр'],
    ['й ї ў が Ωμέγα עִבְרִית', 'й ї ў が Ωμέγα עִבְרִית'],
    ['naïve 😀 \u2126', 'naive 😀 \u2126'],
  ])('%s', (text, plain) => expect(latinize(text)).toBe(plain));
});

test('a name is multibyte as soon as one letter lies beyond ASCII', () => {
  expect([isMultibyteString('Zoe~'), isMultibyteString('Élan'), isMultibyteString('\u0080')]).toEqual([
    false,
    true,
    true,
  ]);
});
