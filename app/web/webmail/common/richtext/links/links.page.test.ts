/*
 * Drives the link popovers through a real editor in a browser and compares the resulting markup,
 * focus and selection. In the markup given to `startEditor`, `|` stands for the caret and `[` and
 * `]` enclose the selection. The first table covers inserting, replacing and removing links by
 * keyboard, each followed by undo; the second covers leaving without a change. The last test
 * follows one link through the tooltip, where each step relies on the state left by the one
 * before.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { locations } from '../../../frame/application/Locations.ts';
import { ctrl, find, startEditor, type } from '../testEditor.ts';

afterEach(() => vi.restoreAllMocks());

const old = (inside: string, host = 'old') => `<a href="http://${host}/" target="_blank">${inside}</a>`;
/**
 * New links have a `title` and no `target`, so the expected markup shows which parts were linked
 * anew and which kept their old link.
 */
const made = (inside: string, href = 'http://new') => `<a href="${href}" title="${href}">${inside}</a>`;
/**
 * A closed popover stays in the page as hidden, so null here means that it isn't open.
 */
const field = () => document.querySelector<HTMLInputElement>('.linkEditor:not([hidden]) input');
/**
 * Tab goes from the field to the cross and Enter presses it. The focus then returns to the field,
 * so a further Enter confirms.
 */
const CROSS = '{Tab}{Enter}';

// The columns are the name, the markup, the field's text on opening, the keys and the final
// markup. The `!` in the first row is typed after confirming and shows that the caret has left the
// new link.
test.each([
  ['at a caret', 'a|b', '', 'new/a%20b c{Enter}!', `a${made('new/a%20b%20c', 'http://new/a%20b c')}!b`],
  ['selected text', 'a[bc]d', 'bc', 'mailto:a@b{Enter}', `a${made('bc', 'mailto:a@b')}d`],
  ['a place in the text', '[a]', 'a', '#top{Enter}', made('a', '#top')],
  ['a caret in a link', old('a|<b>b</b>'), 'http://old/', 'new{Enter}', made('a<b>b</b>')],
  [
    'part of a link',
    old('<i>a[b]c</i>'),
    'http://old/',
    'new{Enter}',
    old('<i>a</i>') + made('<i>b</i>') + old('<i>c</i>'),
  ],
  ['the rest is a picture', old('<img>[a]'), 'http://old/', 'new{Enter}', old('<img>') + made('a')],
  ['two links', `${old('a[b')}c${old('d]e', 'two')}`, '', 'new{Enter}', old('a') + made('bcd') + old('e', 'two')],
  ['two paragraphs', '<p>a[b</p>\n<p>c]d</p>', 'b\nc', 'new{Enter}', `<p>a${made('b')}</p>\n<p>${made('c')}d</p>`],
  ['the cross', old('a|b'), 'http://old/', `${CROSS}{Enter}`, '<span>ab</span>'],
  [
    'the cross for two',
    `${old('[b')}c${old('d]e', 'two')}`,
    '',
    `${CROSS}{Enter}`,
    `<span>bcd</span>${old('e', 'two')}`,
  ],
  ['typing after the cross', old('a|b'), 'http://old/', `${CROSS}new{Enter}`, made('ab')],
])('the link editor, by keys alone: %s', async (_, markup, startText, keys, value) => {
  const editor = startEditor(markup);
  await type(ctrl('k'));
  // The text of two paragraphs contains a line break, which the field doesn't keep: `b\nc` is
  // shown as `bc`.
  expect(field()?.value).toBe(startText.replace('\n', ''));
  await type(keys);
  expect([editor.getValue(), field(), document.activeElement]).toEqual([value, null, editor.frame.el]);
  editor.undo();
  // The `!` is an undo step of its own; the change to the links must be undone by a single one.
  if (keys.endsWith('!')) editor.undo();
  expect(editor.isDirty()).toBe(false);
});

// Opening selects the field's text, so one Backspace empties it. Without the cross, Enter then
// neither inserts nor removes a link.
test.each(['{Escape}', '{Backspace}{Enter}'])('opening it and leaving by %s changes nothing', async (keys) => {
  const editor = startEditor('<a id="x" href="#mcnty">a[b</a>c]');
  await type(ctrl('k'));
  expect(field()?.value).toBe('#mcnty');
  await type(keys);
  expect([editor.isDirty(), field(), editor.frame.selection?.toString()]).toEqual([false, null, 'bc']);
});

test('a click offers to visit or change the link, beside it; with Ctrl it opens', async () => {
  const open = vi.spyOn(locations, 'openInNewWindow').mockReturnValue(undefined);
  // These 59 characters exceed the limit of 50, so the tooltip shows the first 47 and the dots.
  const href = `http://x.org/a%20b/${'c'.repeat(40)}`;
  const editor = startEditor(`<a class="k" href="${href}">a|</a>`);
  const link = find(editor, 'a');
  const click = (ctrlKey = false) =>
    link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ctrlKey }));
  click(true);
  expect(open.mock.calls).toEqual([[href]]);
  click();
  const tooltip = document.querySelector<HTMLElement>('.linkTooltip');
  expect(tooltip?.textContent).toBe(`Visit URL: ${href.slice(0, 47)}... - Change`);
  // The link's box is relative to the frame's viewport and the tooltip's to the page, so the top
  // of the frame is added.
  const linkBottom = editor.frame.el.getBoundingClientRect().top + link.getBoundingClientRect().bottom;
  expect(tooltip?.getBoundingClientRect().top).toBeGreaterThan(linkBottom);
  await page.getByTitle(href).click();
  expect([open.mock.calls.length, tooltip?.hidden]).toEqual([2, true]);
  click();
  await page.getByText('Change').click();
  await type('new{Enter}');
  // The class and target remain because a link chosen in the tooltip is changed in place, not
  // wrapped anew.
  expect(editor.getValue()).toBe('<a class="k" href="http://new" target="_blank" title="http://new">a</a>');
  // Choosing Change selected the whole link, and a click opens the tooltip only while no text is
  // selected.
  click(); // its text is selected now
  expect(tooltip?.hidden).toBe(true);
});
