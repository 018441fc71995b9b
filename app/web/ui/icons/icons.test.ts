/*
 * Compares the stored icons.css with a fresh drawing, so a changed table with an old sheet fails.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { drawIcons } from './draw.ts';

test('the style sheet shows the icons of the table; after a change run `node tools/begin.js icons`', () => {
  expect(readFileSync(new URL('icons.css', import.meta.url), 'utf8') === drawIcons()).toBe(true);
});
