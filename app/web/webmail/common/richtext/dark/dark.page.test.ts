/*
 * Checks in a real browser that HTML written for white paper can be read on a dark page and that
 * its own colours come back untouched. Markup is first recoloured directly in a bare element and
 * judged by its computed styles, then put through the cleaning of pasted HTML, and last edited in
 * a whole editor under both themes. The expected numbers rest on a dark page with ground rgb(45,
 * 45, 45) and text rgb(224, 224, 224). In the editor recolouring waits for a frame, so those tests
 * redraw or poll before they compare.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { blend, contrast, luminance, parseColor } from '../../../../ui/colors.ts';
import { cleanInserted } from '../../../../ui/fields/richText/cleanInserted.ts';
import { redrawn, useClipboard } from '../../../../ui/testWaits.ts';
import { rgbToHsl } from '../../../frame/utils/colors.ts';
import { bodyOf, ctrl, find, insert, setMode, startEditor, type } from '../testEditor.ts';
import { DarkContent, MAX_ELEMENTS } from './DarkContent.ts';
import { PAGE_BACKGROUND } from './darkColors.ts';

describe('recolouring', () => {
  const root = document.createElement('div');
  afterEach(() => root.remove());

  // The root's text colour is set before adapting because DarkContent reads it as the dark page's
  // own, and the root must be in the document for styles to be computed. The returned style is
  // live, so it shows the element as recoloured. Where a colour can't be parsed, as with a
  // transparent background, colorOf gives the page's ground.
  function adapt(markup: string) {
    root.style.color = 'rgb(224, 224, 224)';
    root.innerHTML = markup;
    document.body.append(root);
    const state = DarkContent.adapt(root);
    const element = root.querySelector<HTMLElement>('#x') ?? root;
    const colorOf = (name: string) => parseColor(getComputedStyle(element).getPropertyValue(name)) ?? PAGE_BACKGROUND;
    return { state, element, colorOf, style: getComputedStyle(element) };
  }

  const NONE = 'rgba(0, 0, 0, 0)';
  // Left open, so that markup appended to it is parsed as a child of the banner.
  const BANNER = '<p style="color:#fff;background:#036">';
  const PICTURE = 'background-image:linear-gradient(white,white)';
  // Grounds are judged as they look on paper: a tenth of red over white gives 255, 230, 230, which
  // is #ffe6e6, so both rows end at the same dark tone. Half-transparent black counts as dark
  // already and keeps its alpha. A repeated parent colour looks inherited at first and is only
  // caught by the second pass over the computed styles.
  test.each([
    ['black on white', '<p id=x style="color:#000;background-color:#fff">', 'rgb(255, 255, 255)', 'rgb(45, 45, 45)'],
    ['a dark banner', '<p id=x style="color:#fff;background:#036">', 'rgb(255, 255, 255)', 'rgb(0, 51, 102)'],
    ['a pale notice', '<p id=x style="background:#ffe6e6">', 'rgb(224, 224, 224)', 'rgb(78, 53, 53)'],
    ['the same as a tint', '<p id=x style="background:rgba(255,0,0,.1)">', 'rgb(224, 224, 224)', 'rgb(78, 53, 53)'],
    ['half-transparent black', '<p id=x style="background:#00000080">', 'rgb(224, 224, 224)', 'rgba(0, 0, 0, 0.5)'],
    ['half-transparent white', '<p id=x style="background:#ffffff80">', 'rgb(224, 224, 224)', 'rgb(45, 45, 45)'],
    [
      'half-transparent letters on a banner',
      `${BANNER}<b id=x style="color:#ffffffcc">`,
      'rgba(255, 255, 255, 0.8)',
      NONE,
    ],
    [
      "the parent's colour, said again",
      '<p style="color:#000"><b id=x style="color:#000">',
      'rgb(255, 255, 255)',
      NONE,
    ],
    ['on a picture', `<p id=x style="${PICTURE}">`, 'rgb(0, 0, 0)', 'rgb(255, 255, 255)'],
    ['cut out of a picture', `<p id=x style="color:transparent;${PICTURE}">`, NONE, 'rgb(255, 255, 255)'],
    [
      'deep in a picture',
      `<div style="color:#333"><p style="${PICTURE}"><b id=x style="background:#eee">`,
      'rgb(51, 51, 51)',
      'rgb(238, 238, 238)',
    ],
  ])('%s', (_, markup, color, backgroundColor) => {
    const { style } = adapt(markup);
    expect([style.color, style.backgroundColor]).toEqual([color, backgroundColor]);
  });

  // with the hue of the letters and that of the ground, in degrees
  test.each([
    ['black on a thin tint', 'color:#000;background:rgba(255,0,0,.1)', [0, 0]],
    ['the same on a thin tint of black', 'color:#000;background:rgba(0,0,0,.05)', [0, 0]],
    ['half-transparent letters', 'color:rgba(0,0,128,.6)', [240, 0]],
    ['half-transparent elements', 'color:#00c;opacity:.7', [240, 0]],
    ['new notations', 'color:oklch(0.3 0.15 264);background:lab(95% 0 20)', [225, 46]],
    [
      'more vivid than the screen, and without a hue',
      'color:color(display-p3 .4 0 0);background:oklch(1 0 none)',
      [0, 0],
    ],
  ])('%s can be read', (_, css, hues) => {
    const { colorOf, style } = adapt(`<p style="color:#000"><b id=x style="${css}">`);
    const ground = blend(colorOf('background-color'), PAGE_BACKGROUND);
    // The element's opacity is used as the alpha of the letters, so that at .7 the contrast is
    // measured on the mixture that reaches the eye.
    const letters = blend({ ...colorOf('color'), a: Number(style.opacity) }, ground);
    expect(contrast(letters, ground)).toBeGreaterThanOrEqual(4.5);
    // Greys have no hue and count as 0 here, the same as red.
    expect([letters, ground].map((color) => Math.round(rgbToHsl(color)[0] * 360))).toEqual(hues);
  });

  // The border of #ddd matches neither the yellow inside nor the white outside, so it is a real
  // line and is brought to the border luminance. The one of #800 is dark enough to stay.
  test('colours keep their hue and can be read; only light borders darken', () => {
    const { colorOf, style } = adapt(
      '<p id=x style="color:#00008b;background:#ffe08a;border-top:1px solid #ddd;border-left:1px solid #800">',
    );
    expect(contrast(colorOf('color'), colorOf('background-color'))).toBeGreaterThanOrEqual(4.5);
    expect(luminance(colorOf('background-color'))).toBeLessThan(0.09);
    expect(rgbToHsl(colorOf('color'))[0]).toBeCloseTo(240 / 360);
    expect(rgbToHsl(colorOf('background-color'))[0]).toBeCloseTo(44 / 360);
    expect(luminance(colorOf('border-top-color'))).toBeCloseTo(0.13);
    expect(style.borderLeftColor).toBe('rgb(136, 0, 0)');
  });

  // A border in the colour of the ground inside it turns transparent; one that matches only the
  // ground outside takes that ground's dark colour, here the page's. On the banner neither ground
  // gets darker, so the white outline is left alone.
  test.each([
    ['white on white', '<p id=x style="border:9px solid #fff">', NONE],
    ['as a part of a button', '<p id=x style="background:#eee;border:9px solid #eee">', NONE],
    ['as a gap between cells', '<p id=x style="background:#ccf;border:1px solid #fff">', 'rgb(45, 45, 45)'],
    ['around a button on a banner', `${BANNER}<b id=x style="border:1px solid #fff">`, 'rgb(255, 255, 255)'],
  ])('a border %s looks like that in the dark', (_, markup, color) => {
    expect(adapt(markup).style.borderTopColor).toBe(color);
  });

  // The empty style attribute, the capitals and the odd spacing would be lost if the styles were
  // merely serialised again, so they show that the original text is put back.
  test('is taken back to the letter, but for what was edited since', () => {
    const markup =
      '<font color="black" style="">a</font><p id="x" style="COLOR:#000 ; background:white" lang="de">b</p>';
    const { element, state } = adapt(markup);
    const once = root.innerHTML;
    DarkContent.adapt(root);
    expect([DarkContent.getOriginalHtml(state), root.innerHTML]).toEqual([markup, once]);
    // A colour set after the recolouring is an edit and must survive, while the untouched
    // background still returns to white.
    element.style.color = 'red';
    // A record that can't be parsed must not stop the restoring, and has to disappear as well.
    root.firstElementChild?.setAttribute('data-dedov-dark-content', '{');
    DarkContent.restore(state);
    expect([element.style.color, element.style.backgroundColor]).toEqual(['red', 'white']);
    expect(root.innerHTML).not.toContain('data-dedov');
  });
});

describe('pasted colours', () => {
  const WHITE = 'color: rgb(255, 255, 255)';
  const NAVY = 'background-color: rgb(0, 0, 128)';
  // Rows without a third entry must come out unchanged, so their markup is already spelled the way
  // the browser serialises styles.
  test.each([
    ['white letters whose ground stayed behind', `<p style="${WHITE}">a</p>`, '<p>a</p>'],
    ['pale grey ones', '<p style="color:#ccd">a</p>', '<p>a</p>'],
    ['readable ones', '<p style="color: rgb(255, 143, 0);">a</p>'],
    [
      'a ground further in than its colour',
      `<p style="${WHITE}">a<b style="${NAVY}">b</b></p>`,
      `<p>a<b style="${NAVY}; ${WHITE};">b</b></p>`,
    ],
    ['white ones on a picture', `<table background="a.png" style="${WHITE};"><tbody></tbody></table>`],
    ['black on white paper', '<p style="color:#000;background-color:#fff">a</p>', '<p>a</p>'],
    [
      'new notations and tints',
      '<p style="color:oklch(.3 .15 264);background-color:rgba(255,0,0,.1)">a</p>',
      '<p style="color: rgb(4, 32, 119); background-color: rgb(255, 230, 230);">a</p>',
    ],
  ])('%s', (_, markup, left = markup) => {
    expect(cleanInserted(markup).innerHTML).toBe(left);
  });

  // Black and #400 would be lost on navy, so they are dropped and the letters inherit the cell's
  // white; yellow is readable there and stays.
  test('can be read in a coloured cell, whose colours others take on', async () => {
    const editor = startEditor(`<table><tbody><tr><td style="${NAVY};${WHITE}">|</td></tr></tbody></table>`);
    insert(
      editor,
      '<p style="color:black">a <a href="//x.org">b</a> <i style="color:#400">c</i><b style="color: yellow;">d</b></p>',
    );
    expect(find(editor, 'td').innerHTML).toBe(
      '<p>a <a href="//x.org">b</a> <i>c</i><b style="color: yellow;">d</b></p>',
    );
  });
});

describe('the editor in the dark', () => {
  const TEXT =
    '<div style="color:#222;background:#fff">one</div><div>t|wo <font color="#000080">blue</font></div>' +
    '<p style="color:#800;background:#ffd">three</p><div>four</div>';

  test.each([
    ['joining backwards', '{Home}{Backspace}x'],
    ['joining forwards', '{End}{Delete}x'],
    ['joining into a colour', `${ctrl('{End}')}{Home}{Backspace}x`],
    ['typing over paragraphs', '{Shift>}{ArrowDown}{/Shift}xy'],
    ['typing where a colour was', `{End}${'{Backspace}'.repeat(4)}xy`],
    ['new lines and formats', `{End}{Enter}x${ctrl('b')}y${ctrl('a')}${ctrl('u')}`],
    ['cutting and pasting', `{Shift>}{ArrowDown}{/Shift}${ctrl('x')}${ctrl('{End}')}${ctrl('v')}`],
    ['copying and pasting', `${ctrl('a')}${ctrl('c')}${ctrl('{Home}')}{End}${ctrl('v')}`],
    ['undoing', `{Home}{Backspace}x${ctrl('zzy')}`],
  ])('%s gives the same value as in the light', async (_, keys) => {
    await useClipboard();
    const values: string[] = [];
    for (const mode of ['light', 'dark'] as const) {
      setMode(mode);
      const editor = startEditor(TEXT);
      // a frame between the keys, so that each of them meets the dark colours
      for (const key of keys.match(/\{(\w+)>\}.*?\{\/\1\}|\{\w+\}|./g) ?? []) {
        // The pattern keeps a held modifier with its keys as one step: Shift with ArrowDown, then
        // x, then y.
        await redrawn();
        await type(key);
      }
      await redrawn();
      // Without this, equal values could also come from a dark run in which nothing was
      // recoloured.
      expect(bodyOf(editor).innerHTML.includes('data-dedov-dark-content')).toBe(mode === 'dark');
      expect(editor.isDirty()).toBe(true);
      values.push(editor.getValue());
      editor.destroy();
    }
    expect(values[1]).toBe(values[0]);
  });

  test('what is copied has its own colours', async () => {
    await useClipboard();
    setMode('dark');
    startEditor(TEXT);
    await redrawn();
    await type(`${ctrl('a')}${ctrl('c')}`);
    const target = document.body.appendChild(document.createElement('input'));
    // The handler is attached before the paste, since the clipboard's HTML can only be read during
    // that event.
    const pasted = new Promise((done) => (target.onpaste = (event) => done(event.clipboardData?.getData('text/html'))));
    target.focus();
    await userEvent.paste();
    target.remove();
    // This is the #222 of the first block, as the browser writes it when it copies computed
    // styles.
    expect(await pasted).toContain('rgb(34, 34, 34)');
    expect(await pasted).not.toMatch(/data-dedov|224, 224, 224|45, 45, 45/);
  });

  test('follows the theme and the rules without being changed; what is too large stays on white paper', async () => {
    const editor = startEditor(TEXT);
    const shown = () =>
      [find(editor, 'div'), editor.frame.el].map((element) => getComputedStyle(element).backgroundColor);
    setMode('dark');
    await expect.poll(shown).toEqual(['rgb(45, 45, 45)', 'rgb(45, 45, 45)']);
    // The last block has no colour of its own until this rule; its black then has to become white,
    // though the markup is the same.
    editor.setCSS('div:last-child{color:black}');
    await expect.poll(() => getComputedStyle(find(editor, 'div:last-child')).color).toBe('rgb(255, 255, 255)');
    // If recolouring were recorded as an edit, the editor would be dirty here.
    editor.undo();
    expect(editor.isDirty()).toBe(false);
    setMode('light');
    await expect.poll(shown).toEqual(['rgb(255, 255, 255)', 'rgb(255, 255, 255)']);
    setMode('dark');
    // The wrapping div brings the count to one above the limit, which itself would still be
    // recoloured.
    editor.setValue(`<div style="background:white">${'<i></i>'.repeat(MAX_ELEMENTS)}</div>`);
    await redrawn();
    expect(shown()).toEqual(['rgb(255, 255, 255)', 'rgb(255, 255, 255)']);
  });
});
