import { describe, expect, test } from 'vitest';
import { filterWordCharacters, isMultibyteString, latinize } from './latinize.ts';

describe('latinize', () => {
  test.each([
    ['Antonín Dvořák', 'Antonin Dvorak'],
    ['ŁÓDŹ', 'LODZ'],
    ['Ærøskøbing, Đà Nẵng', 'AEroskobing, Da Nang'],
    ['STRAẞE straße', 'STRASSE strasse'],
    ['marks apart: e\u0301', 'marks apart: e'],
    ['й が Ωμέγα עִבְרִית', 'й が Ωμέγα עִבְרִית'],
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

test('word characters are letters, marks and digits of all scripts', () => {
  expect(filterWordCharacters('"Smith, J." (東京) क्षि ٣ — a@b.org!')).toBe('Smith J. 東京 क्षि ٣  a@b.org');
});
