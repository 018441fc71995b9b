/*
 * Checks both ways of writing a size, the rough one and the one with three digits, and the length
 * of folder names in bytes.
 */
import { expect, test } from 'vitest';
import { lib } from '../../locale/namespace.ts';
import { bytesToBestUnits, formatSize, getByteLength } from './sizes.ts';

test.each([
  [500, '500B'],
  [1536, '2kB'],
  [1048576, '1MB'],
  [1572864, '1.5MB'],
  [1099511627776, '1TB'],
])('%d bytes are roughly %s', (bytes, text) => expect(bytesToBestUnits(bytes)).toBe(text));

// 1023488 is 999.5 kB, which would round to 1000, so the next unit begins exactly there.
test.each([
  [0, '0 B'],
  [999, '999 B'],
  [1000, '1 kB'],
  [1536, '1.5 kB'],
  [123456, '121 kB'],
  [1023487, '999 kB'],
  [1023488, '1 MB'],
  [1048051711, '999 MB'],
  [1048051712, '1 GB'],
  [2000000000, '1.9 GB'],
  ['2048 bytes', '2 kB'],
  ['abc', ''],
  [undefined, ''],
])('a message of %s shows as "%s"', (size, text) => expect(formatSize(size)).toBe(text));

test('a language has its own decimal sign', () => {
  lib.translation = { t_currentLanguage: 'de' };
  expect([bytesToBestUnits(1572864), formatSize(1536)]).toEqual(['1,5\u00A0MB', '1,5 kB']);
  // The translation is shared, so German signs would otherwise stay for later tests.
  lib.translation = undefined;
});

test('folder names are measured by UTF-16 units', () => {
  // The emoji is two units of three bytes each, though UTF-8 needs four for it.
  expect([getByteLength('abc'), getByteLength('é'), getByteLength('€'), getByteLength('😀')]).toEqual([3, 2, 3, 6]);
});
