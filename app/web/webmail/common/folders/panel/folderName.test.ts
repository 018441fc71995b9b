/*
 * Checks which names `findNameFault` rejects, mostly just around its limit of 97 bytes.
 */
import { expect, test } from 'vitest';
import { findNameFault } from './folderName.ts';

const PATTERN = '^[^/]+$';

// An emoji counts six bytes here, so 16 make 96 and 17 make 102.
test.each([
  ['   ', 'emptyText'],
  ['a'.repeat(96), undefined],
  ['é'.repeat(48), undefined],
  ['é'.repeat(49), 'tooLongName'],
  ['漢'.repeat(33), 'tooLongName'],
  ['😀'.repeat(16), undefined],
  ['😀'.repeat(17), 'tooLongName'],
  // blanks around the name count, though they aren't stored
  [`${'é'.repeat(47)}   `, undefined],
  [`${'é'.repeat(47)}    `, 'tooLongName'],
  ['a/b', 'invalidCharacters'],
])('the name "%s": %s', (name, fault) => expect(findNameFault(name, PATTERN)).toBe(fault));
