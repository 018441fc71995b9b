/*
 * Pins the numbers that `fingerprint` gives for small values, and checks that small changes to
 * larger settings change the number. A hash that gave other numbers here would no longer agree
 * with those already stored.
 */
import { expect, test } from 'vitest';
import { fingerprint } from './fingerprint.ts';

test('small values have the numbers that are stored with settings', () => {
  expect(fingerprint('ab')).toBe(97 * 7 + 98);
  // "a" is 97 and `true` is 2, so the first member gives 293; then 293 * 13 + 98 * 3 + 0 for
  // `null` is 4103. The function is skipped.
  expect(fingerprint({ a: true, b: null, run: () => 1 })).toBe((97 * 3 + 2) * 13 + 98 * 3);
  expect([fingerprint(1014.5), fingerprint(false), fingerprint(undefined)]).toEqual([1.5, 1, 0]);
});

/**
 * The text has 1200 letters, enough to need the modulus many times over.
 */
const settings = {
  isEnabled: true,
  text: 'I am away until Monday. '.repeat(50),
  isTimeRangeEnabled: false,
  timeRangeStart: '20260131T090500+0100',
  timeRangeEnd: '20260207T170000+0100',
  share: 0.25,
};

test('the same settings give the same whole number', () => {
  expect(fingerprint(structuredClone(settings))).toBe(fingerprint(settings));
  expect(Number.isSafeInteger(fingerprint(settings))).toBe(true);
});

test.each([
  ['a switch in the middle', { isTimeRangeEnabled: true }],
  ['the last letter of a long text', { text: `${settings.text.slice(0, -1)}!` }],
  ['the end of a date', { timeRangeEnd: '20260207T170000+0200' }],
  ['a fraction', { share: 0.5 }],
])('%s changes the number', (_, change) => {
  expect(fingerprint({ ...settings, ...change })).not.toBe(fingerprint(settings));
});
