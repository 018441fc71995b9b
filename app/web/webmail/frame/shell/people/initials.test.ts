/*
 * Pins down how names are cut to at most two letters, and how a colour is chosen from the name and
 * the look.
 */
import { afterEach, expect, test } from 'vitest';
import { setEnvironment } from '../../../../ui/environment.ts';
import { colorOf, filterWordCharacters, initialsOf } from './initials.ts';

afterEach(() => setEnvironment({ look: 'newer' }));

// `***` has no word characters, so the name itself is cut. Of 99 marks on one letter, four remain.
test.each([
  ['Red Blue Green', 'RG'],
  ['Violet', 'VI'],
  ['  ann   berg ', 'AB'],
  ['ann.berg@example.org', 'AB'],
  ['info@example.org', 'IN'],
  ['"Smith, J."', 'SJ'],
  ['***', '**'],
  ['佐藤 美咲', '佐美'],
  ['e\u0301milie', 'ÉM'],
  ['𝒜da', '𝒜D'],
  [`Z${'\u0316'.repeat(99)}oe`, `Z${'\u0316'.repeat(4)}O`],
  ['', ''],
])('%s is drawn as %s', (name, initials) => expect(initialsOf(name)).toBe(initials));

test('a name keeps its colour whatever its case and blanks, in the shade of the look', () => {
  // 5381 + 97 + 98 + 99 = 5675, and 5675 % 7 = 5 picks the sixth shade; `abd` gives 6.
  expect(colorOf('A B C')).toBe('#b8b8b8');
  setEnvironment({ look: 'older' });
  expect(colorOf('abc')).toBe('#cccccc');
  expect(colorOf('abd')).toBe('#f9c38d');
});

test('word characters are letters, marks and digits of all scripts', () => {
  expect(filterWordCharacters('"Smith, J." (東京) क्षि ٣ — a@b.org!')).toBe('Smith J. 東京 क्षि ٣  a@b.org');
});
