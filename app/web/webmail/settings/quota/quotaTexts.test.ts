/*
 * Runs the four texts with the same used amount, 2048, against a limit for each case: none, not
 * reached, just reached and exceeded.
 */
import { expect, test } from 'vitest';
import { itemsFigures, itemsSentence, spaceFigures, spaceSentence } from './quotaTexts.ts';

// With a limit of 2000 the sizes are rounded, so both read 2kB and only the excess of 48B tells
// them apart.
test.each([
  [0, 'uses 2kB of disk space', '2kB of Unlimited', 'contains 2048 items', '2048 out of Unlimited'],
  [4096, '2kB out of 4kB', '2kB of 4kB', '2048 out of 4096 items', '2048 out of 4096'],
  [2048, 'limit 2kB has been reached', '2kB of 2kB', 'limit 2048 has been reached', '2048 out of 2048'],
  [2000, 'exceeded by 48B', '2kB of 2kB (exceeded by 48B)', 'exceeded by 48.', '2048 out of 2000 (exceeded by 48)'],
])('2048 used of a limit of %i', (limit, space, spaceLine, items, itemsLine) => {
  const usage = { used: 2048, limit };
  expect([spaceFigures(usage), itemsFigures(usage)]).toEqual([spaceLine, itemsLine]);
  expect(spaceSentence(usage)).toContain(space);
  expect(itemsSentence(usage)).toContain(items);
});
