/*
 * Checks `mergeHtml` with the DOM of a page, which it needs for parsing. The cases go from merges
 * that raise no question, through a line in question and the nesting of lists and tables, to
 * markup that would run a handler if it were parsed in the page itself.
 */
import { expect, test } from 'vitest';
import { mergeHtml } from './mergeHtml.ts';

// The columns are name, before, own, theirs and result. In "broken lines" the user adds m, while
// the others make a bold and turn b into x. The user's markup of a is unchanged, so the bold one
// wins, and m gets a `<br>` because each line outside a block is written with one.
test.each([
  ['paragraphs', '<p>a</p><p>b</p>', '<p>a</p><p>b</p><p>m</p>', '<p>a</p><p>x</p>', '<p>a</p><p>x</p><p>m</p>'],
  ['broken lines', 'a<br>b', 'a<br>b<br>m', '<b>a</b><br>x', '<b>a</b><br>x<br>m<br>'],
  [
    'items of a list in a block',
    '<div class="x"><ul><li>milk</li><li>egg</li></ul></div>',
    '<div class="x"><ul><li>milk</li><li>egg</li><li>oil</li></ul></div>',
    '<div class="x"><ul><li>egg</li><li>salt</li></ul></div>',
    '<div class="x"><ul><li>egg</li><li>oil</li><li>salt</li></ul></div>',
  ],
  [
    'other markup for the same',
    '<P>a</P><p>b</p>',
    '<p>a </p><p><i>b</i></p>',
    '<p>a</p><p>b</p><p>x</p>',
    '<p>a </p><p><i>b</i></p><p>x</p>',
  ],
  [
    'equal words with formats of their own',
    '<p>a</p><p><b>a</b></p>',
    '<p>a</p><p><b>a</b></p><p>m</p>',
    '<p>a</p><p><b>a</b></p><p>x</p>',
    '<p>a</p><p><b>a</b></p><p>m</p><p>x</p>',
  ],
])('%s are merged without a question', (_, before, own, theirs, expected) => {
  // `own` and `both` differ only in lines in question, so without clashes they must be equal.
  expect(mergeHtml(before, own, theirs)).toMatchObject({ clashes: [], own: expected, both: expected });
});

test('a line that both sides have changed is named by its words', () => {
  // Both sides have replaced a. The clash shows plain words, without the bold and with `&`
  // decoded, but `both` keeps the others' markup.
  const { clashes, ...texts } = mergeHtml('<p>a</p><p>b</p>', '<p>m</p><p>b</p>', '<p><b>x</b> &amp; y</p><p>b</p>');
  expect(clashes).toEqual([{ before: 'a', theirs: 'x & y' }]);
  expect(texts).toMatchObject({ own: '<p>m</p><p>b</p>', both: '<p>m</p><p><b>x</b> &amp; y</p><p>b</p>' });
});

test('what both have added stands in a list or table of its kind', () => {
  const table = (...rows: string[]) =>
    `<table><tbody>${rows.map((row) => `<tr><td>${row}</td></tr>`).join('')}</tbody></table>`;
  const list = (...items: string[]) => `<ul>${items.map((item) => `<li>${item}</li>`).join('')}</ul>`;
  // Two new lists have equal tags, yet x begins a list of its own in its version, so they aren't
  // joined into one.
  expect(mergeHtml('', list('m', 'n'), list('x', 'y')).own).toBe(list('m', 'n') + list('x', 'y'));
  // Row x stands against the deleted paragraph and stays out of `own`; y is new and still gets its
  // table and body around it.
  expect(mergeHtml('<p>a</p>', '', table('x', 'y')).own).toBe(table('y'));
  const nested = (...items: string[]) => `<ul><li>a<br>${list(...items)}</li><li>b</li></ul>`;
  expect(mergeHtml(nested('c'), nested('c', 'm'), nested('x', 'c')).own).toBe(nested('x', 'c', 'm'));
});

test('no script of a merged text runs', async () => {
  const picture = `<img src="" onerror="document.title = 'has run'">`;
  // The picture is in both changed texts, so parsing either of them in the page would set the
  // title.
  mergeHtml('a', `a<br>${picture}`, `${picture}<br>a`);
  // handlers run in the order in which their pictures fail
  const later = new Image();
  const hasFailed = new Promise((resolve) => later.addEventListener('error', resolve));
  // The listener is added before this, so the failure can't be missed and the wait ends.
  later.src = '';
  await hasFailed;
  expect(document.title).not.toBe('has run');
});
