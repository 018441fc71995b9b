/*
 * Runs `overflowing` on one bar of five items, 360 wide in all, with a menu 40 wide.
 */
import { expect, test } from 'vitest';
import { overflowing } from './overflow.ts';

const bar = [100, 100, 0, 60, 100].map((width, n) => ({ width, canMove: n !== 3 }));

// In the last case 400 less item 1 is 300; 3 can't move, so 4 follows: 200.
test.each([
  ['nothing when all fit', 360, [], []],
  ['the last ones, with room for the menu', 359, [], [4]],
  ['past what can not move', 220, [], [4, 2, 1]],
  ['all that can, at worst', 10, [], [4, 2, 1, 0]],
  ['the least important before the last', 240, [1, 3], [1, 4]],
])('moves %s', (_, room, first, moved) => {
  expect([...overflowing(bar, room, 40, first)]).toEqual(moved);
});
