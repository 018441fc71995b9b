/*
 * Types into a focused editor and compares the markup that comes out, mostly as a whole. The typed
 * x or b is a probe: where it lands shows the caret, and the tags around it show the look that the
 * next letter gets. Start markup carries the caret or selection as marks, which `startEditor`
 * takes out before the first key. The cases cover Enter, pastes, lists, indents, replaced
 * selections and Backspace.
 */
import { describe, expect, test } from 'vitest';
import { bodyOf, ctrl, insert, startEditor, type } from './testEditor.ts';

const QUOTE = '<blockquote class="mori">q</blockquote>';

describe('the next letter', () => {
  test.each([
    ['off', `${ctrl('b')}a${ctrl('b')}{Enter}b`, '<div><b>a</b></div><div>b</div>'],
    ['on', `a${ctrl('b')}${ctrl('u')}{Enter}b`, '<div>a</div><div><b><u>b</u></b></div>'],
  ])('has what was switched %s before Enter above a quote', async (_, keys, value) => {
    const editor = startEditor(`<br><br>${QUOTE}`);
    await type(keys);
    // The first line may end in a filling break, which doesn't matter here. A string as pattern
    // replaces one occurrence, so the break in front of the quote stays in the comparison.
    expect(editor.getValue().replace('<br></div>', '</div>')).toBe(`${value}<br>${QUOTE}`);
  });

  test('has the colour, the size and the font that were chosen before Enter', async () => {
    const editor = startEditor(`a|<br><br>${QUOTE}`);
    editor.color('ff0000');
    editor.fontSize(5);
    editor.fontName('Arial');
    await type('{Enter}b');
    expect(editor.getValue()).toContain('<div><font color="#ff0000" face="Arial" size="5">b</font></div>');
  });

  test('has what was chosen at the end of a quoted line before Enter, and nothing of the look of that line', async () => {
    const editor = startEditor('<blockquote class="mori"><i>q|</i></blockquote>');
    await type(`${ctrl('b')}{Enter}b`);
    // The caret stood at the end of the quote, so no second half of it may remain below the new
    // line. Bold was chosen by the user and goes along; the italics belong to the quoted line and
    // don't.
    expect(editor.getValue()).toBe('<blockquote class="mori"><i>q</i></blockquote><div><b>b</b></div>');
  });

  const RED = '<span style="color: red;">r</span>';
  // Both pastes are red, yet the x must not be: it is bold after the bold a, and plain where the
  // link was replaced, since the a in front of that is plain.
  test.each([
    ['the words before', '<b>a|</b>', `<b>a</b>${RED}${RED}<b>x</b>`],
    ['the words around a link that was replaced', 'a<a href="https://a.example/">[b]</a>', `a${RED}${RED}x`],
  ])('looks after two pastes like %s', async (_, markup, value) => {
    const editor = startEditor(markup);
    insert(editor, RED);
    insert(editor, RED);
    await type('x');
    expect(editor.getValue()).toBe(value);
  });

  test.each([
    'm<sup>2</sup>',
    '<code>ls</code>',
    '<small>1</small>',
    '<del>1</del>',
    '<b style="font-size: 12px">1</b>',
  ])('is as plain as the one before behind two pastes of %s out of a page', async (markup) => {
    const editor = startEditor('a|');
    insert(editor, markup);
    insert(editor, markup);
    await type('x');
    // As the match is anchored at the end, no tag but that of the font may close behind the x. It
    // therefore stands outside the superscript, the code or whatever else was pasted.
    expect(editor.getValue()).toMatch(/^a.*>(?:<font size="2">x<\/font>|x)$/); // which is the size of the text
  });

  test('has the size that was chosen before a paste', async () => {
    const editor = startEditor('a|');
    // The size is chosen at a bare caret, with no text to carry it yet. The paste keeps its own
    // look, and the size has to wait for the x.
    editor.fontSize(5);
    insert(editor, '<b>1</b>');
    await type('x');
    expect(editor.getValue()).toBe('a<b>1</b><font size="5">x</font>');
  });

  test.each([
    ['bullets', '<ul><li>Mi<b>x</b>lk</li></ul>'],
    ['indent', '<blockquote style="margin: 0 0 0 40px; border: none; padding: 0px;">Mi<b>x</b>lk</blockquote>'],
  ] as const)('stands where the last one did after %s', async (action, value) => {
    // Bold is switched on before the line is rebuilt, so both the caret between "Mi" and "lk" and
    // the waiting bold type have to survive the change.
    const editor = startEditor('Mi|lk');
    await type(ctrl('b'));
    editor.applyAction(action);
    await type('x');
    expect(editor.getValue()).toBe(value);
  });

  test.each([
    ['Milk|', '<ul><li>Milkx</li></ul>'],
    ['<ul><li>Milk|</li></ul>', 'Milkx'],
  ])('stands behind the last one after the button for lists in a cell: %s', async (cell, value) => {
    // The filled cells on both sides show that the list is made or undone within its own cell.
    const table = (markup: string) => `<table><tbody><tr><td>a</td><td>${markup}</td><td>b</td></tr></tbody></table>`;
    const editor = startEditor(table(cell));
    editor.applyAction('bullets');
    await type('x');
    expect(editor.getValue()).toBe(table(value));
  });

  test.each([
    ['one<br><span style="color: red;">[two]</span> three', 'one<br><span style="color: red;">x</span> three'],
    ['<div><b>one<br>[two]</b> three</div>', '<div><b>one<br>x</b> three</div>'],
  ])(
    'replaces a word at the front of a line, which keeps its look and the blank behind it: %s',
    async (markup, value) => {
      const editor = startEditor(markup);
      await type('x');
      expect(editor.getValue()).toBe(value);
    },
  );

  // The selection reaches to the front of the next line, as the mark before "three" shows. Deleted
  // as it is, it would join "three" to the x.
  test.each([
    ['<div>one</div><div>[two</div><div>]three</div>', '<div>one</div><div>x</div><div>three</div>'],
    ['one<br>[two<br>]three', 'one<br>x<br>three'],
  ])(
    'replaces a line that was selected by a triple click, and leaves the next one alone: %s',
    async (markup, value) => {
      const editor = startEditor(markup); // selected as Chromium does it
      // The marks have made the selection already; `detail: 3` tells the editor that it came from
      // a third click.
      bodyOf(editor).dispatchEvent(new MouseEvent('mouseup', { detail: 3, bubbles: true }));
      await type('x');
      expect(editor.getValue()).toBe(value);
    },
  );
});

test("joined lines have no size written into them where another one than the mail's shows, as on phones", async () => {
  // The text shows at 20px by this style alone. A size written into the joined line would go out
  // with the mail.
  const editor = startEditor('<div>a</div><div>|b</div>', { cssText: 'body { font-size: 20px !important }' });
  await type('{Backspace}x');
  expect(editor.getValue()).toBe('<div>axb</div>');
});

describe('lists and indents', () => {
  const INDENTED = '<blockquote style="margin: 0 0 0 40px; border: none; padding: 0px;">';

  // With "b" as the second item, the first Backspace leaves it below the list without a bullet,
  // and the second one joins it to "a". The x is typed where the caret has ended up.
  test.each([
    ['once takes the bullet', '<li>a</li><li>|b</li>', '{Backspace}', '<ul><li>a</li></ul>xb'],
    ['twice joins the lines', '<li>a</li><li>|b</li>', '{Backspace}{Backspace}', '<ul><li>axb</li></ul>'],
    ['takes a blank first', '<li>a</li><li>&nbsp;|b</li>', '{Backspace}', '<ul><li>a</li><li>xb</li></ul>'],
    ['in its second line joins that', '<li>a<br>|b</li>', '{Backspace}', '<ul><li>axb</li></ul>'],
    [
      'in the middle, twice, leaves one list',
      '<li>a</li><li>|b</li><li>c</li>',
      '{Backspace}{Backspace}',
      '<ul><li>axb</li><li>c</li></ul>',
    ],
    ['takes one level', '<li>a</li><ul><li>|b</li></ul>', '{Backspace}', '<ul><li>a</li><li>xb</li></ul>'],
  ])('Backspace at the front of an item %s', async (_, items, keys, value) => {
    const editor = startEditor(`<ul>${items}</ul>`);
    await type(`${keys}x`);
    expect(editor.getValue()).toBe(value);
  });

  test('a list has the look of its paragraphs also for others, whose programs allow none in a paragraph', () => {
    const editor = startEditor('<p style="color: blue;">[a</p><p style="color: blue;">b]</p>');
    editor.applyAction('bullets');
    // A `p` can't hold a list in HTML, so a `div` around the list carries the colour that both
    // paragraphs had.
    expect(editor.getValue()).toBe('<div style="color: blue;"><ul><li>a</li><li>b</li></ul></div>');
  });

  test('Tab indents the selected lines', async () => {
    // The selection covers just parts of the first two lines, but these are indented whole; the
    // third, which it doesn't touch, stays outside.
    const editor = startEditor('<div>a[b</div><div>c]d</div><div>e</div>');
    await type('{Tab}');
    expect(editor.getValue()).toBe(`${INDENTED}<div>ab</div><div>cd</div></blockquote><div>e</div>`);
  });
});
