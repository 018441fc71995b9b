/*
 * Sends whole pages through filterPage in a browser, where the cost of painting can be measured: a
 * costly page loses its style rules and attributes together, while words and small pictures stay.
 */
import { expect, test } from 'vitest';
import { filterPage } from './filterPage.ts';
import { HUGE, PIXEL, SLOW_TO_PAINT } from './testSlowMails.ts';

test.each([
  ['nothing costly', '', true],
  ['a huge picture', `<img src="${HUGE}">`, true],
  ['a huge background', `<p style="background:url(${HUGE})">a</p>`, false],
  ['many shadows', SLOW_TO_PAINT['shadows of boxes'], false],
])('a page with %s keeps its words and only what is quick to paint', async (_, more, keepsStyles) => {
  const page = `<style>h1{color:red}</style><h1 style="margin:0">Hello</h1><img src="${PIXEL}">${more}`;
  const html = await filterPage(page, { innerWidth: 1000, innerHeight: 700 });
  expect([html.includes('<style>'), html.includes(' style=')]).toEqual([keepsStyles, keepsStyles]);
  expect([html.includes('Hello'), html.includes(PIXEL), html.includes(HUGE)]).toEqual([true, true, false]);
  // The hidden measuring frame must be gone once the promise settles.
  expect(document.querySelector('iframe')).toBeNull();
});
