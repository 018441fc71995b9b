/*
 * Checks with fixed numbers which side `chooseSide` picks and where `aimPointer` sets the pointer;
 * no page is needed.
 */
import { expect, test } from 'vitest';
import { aimPointer, chooseSide, type Rect, type Side } from './placement.ts';

const page: Rect = { left: 5, top: 5, right: 995, bottom: 695 };
const all: Side[] = ['bottom', 'top', 'right', 'left'];
const at = (left: number, top: number): Rect => ({ left, top, right: left + 80, bottom: top + 30 });

// For the target at 465, 695 - 495 = 200 is too little below, while 460 above is enough for 300.
// In the last case only 15 remain on the right, but the first side allowed is the fallback.
test.each<[string, [number, number], Rect, Side[], Side]>([
  ['below where there is room', [200, 300], at(100, 100), all, 'bottom'],
  ['above when only there is room', [200, 300], at(100, 465), all, 'top'],
  ['beside when it is too high for both', [200, 500], at(100, 300), all, 'right'],
  ['on the first side when it fits nowhere', [2000, 2000], at(100, 300), all, 'bottom'],
  ['only where it may', [200, 300], at(900, 100), ['right'], 'right'],
])('a panel opens %s', (_, [width, height], target, order, side) => {
  expect(chooseSide({ width, height }, target, order, page)).toBe(side);
});

// The last regular place is 200 - 12 - 5 = 183. A target at 330 lies further out, so its corner
// decides: 230 - 6 = 224.
test.each([
  ['in the middle of the target', { start: 150, size: 40 }, 64],
  ['at the last place of a wide panel', { start: 280, size: 40 }, 183],
  ['at the corner of a target far out', { start: 330, size: 10 }, 224],
  ['at the near corner of a target before the panel', { start: 90, size: 10 }, -4],
])('the pointer stands %s', (_, target, place) => {
  expect(aimPointer(12, { start: 100, size: 200 }, target)).toBe(place);
});
