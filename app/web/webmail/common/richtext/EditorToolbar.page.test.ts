/*
 * Drives the formatting bar and an editor in a browser page, and reads the outcome from the bar's
 * elements and the editor's markup. The tests that need both go through one helper, which shows
 * the bar, opens an editor on the given markup and binds the two. Clicks and keys go through the
 * page, so focus and selection are tested along with the commands. The last two tests need no
 * editor: one builds a bar for each look, the other calls the size conversion directly.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from '../../../ui/buttons/Button.ts';
import { setEnvironment } from '../../../ui/environment.ts';
import { EditorToolbar, type EditorToolbarConfig } from './EditorToolbar.ts';
import { convertFontSize } from './formats.ts';
import { setMode, show, startEditor, type } from './testEditor.ts';

/**
 * An itemId that the bar's buttons lack falls back to the bar's own element, so a click on it
 * would land there.
 */
function start(markup: string, config?: EditorToolbarConfig) {
  const toolbar = show(new EditorToolbar(config));
  const editor = startEditor(markup);
  toolbar.bindHtmlEditor(editor);
  const elementOf = (itemId: string) => toolbar.buttons[itemId]?.el ?? toolbar.el;
  const state = () => ({
    pressed: toolbar.items.flatMap((item) => (item instanceof Button && item.pressed ? item.itemId : [])),
    shown: [...toolbar.el.querySelectorAll<HTMLInputElement>('.comboBox input')].map((input) => input.value),
    color: elementOf('textColor').style.getPropertyValue('--ink'),
  });
  return { editor, toolbar, state, click: (itemId: string) => userEvent.click(elementOf(itemId)) };
}

test.each(['light', 'dark'] as const)("shows what holds at the caret, in the text's own colour: %s", async (mode) => {
  setMode(mode);
  // Callbacks are swallowed until the mock is restored, so the first check holds only if the bar
  // follows the caret without waiting for a frame.
  const frame = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0); // a busy browser paints late
  const { state, toolbar } = start(
    '<div><b><font face="Courier New" size="7" color="#720000">a|a</font></b></div><ul><li style="font-family:Papyrus">bb</li></ul>',
  );
  await expect.poll(state).toEqual({ pressed: ['bold'], shown: ['Courier New', '48'], color: 'rgb(114, 0, 0)' });
  frame.mockRestore();
  await type('{ArrowDown}');
  // Papyrus isn't among the fonts on offer, so the chooser says Default.
  await expect.poll(state).toEqual({ pressed: ['bullist'], shown: ['Default', '13'], color: 'rgb(0, 0, 0)' });
  toolbar.clean();
  expect(state()).toEqual({ pressed: [], shown: ['Default', '13'], color: '' });
});

test('buttons, choosers and palette act on the selection, and typing goes on', async () => {
  const { click, editor, state } = start('[a]b');
  const pick = async (itemId: string, role: 'option' | 'radio', name: string) => {
    await click(itemId);
    await page.getByRole(role, { name }).click();
  };
  await click('bold');
  await pick('fontComboBox', 'option', 'Times New Roman');
  await pick('fontSizeComboBox', 'option', '24');
  await pick('textColor', 'radio', '#CD0000');
  expect(editor.getValue()).toBe('<b><font face="Times New Roman" size="5" color="#cd0000">a</font></b>b');
  expect(state()).toEqual({ pressed: ['bold'], shown: ['Times New Roman', '24'], color: 'rgb(205, 0, 0)' });
  await pick('fontComboBox', 'option', 'Default');
  expect(editor.getValue()).not.toContain('Times');
  await type('{End}');
  // The same swatch as before has to count again; with only a caret, the colour goes to the next
  // letter typed.
  await pick('textColor', 'radio', '#CD0000');
  await type('c');
  expect(editor.getValue()).toMatch(/b<font color="#cd0000">c<\/font>$/);
  // Closing the list without a choice has to bring the focus back, or the d would miss the text.
  await click('fontComboBox');
  await type('{Escape}d');
  expect(editor.getValue()).toMatch(/>cd<\/font>$/);
});

test('while the source shows, only its button can be used', async () => {
  const { click, state, toolbar } = start('a', { enableEditSource: true });
  const usable = () => toolbar.items.filter((item) => !item.disabled).map((item) => item.itemId);
  await click('sourceedit');
  expect([usable(), state().pressed, document.activeElement?.localName]).toEqual([
    ['sourceedit'],
    ['sourceedit'],
    'textarea',
  ]);
  await click('sourceedit');
  expect([usable().length, state().pressed]).toEqual([toolbar.items.length, []]);
});

test.each([
  ['newer', {}, 'outdent indent bullist numlist'],
  ['newer', { enableInsertImage: true }, 'outdent indent bullist numlist addImageBtn'],
  ['older', {}, 'bullist numlist indent outdent linkEditorBtn addImageBtn'],
] as const)('the %s look with %o ends in: %s', (look, config, end) => {
  // Has to come before the bar is made, which reads the look while it is constructed.
  setEnvironment({ look });
  const { items } = show(new EditorToolbar(config));
  const ids = items.flatMap(({ hidden, itemId }) => (!hidden && itemId) || []);
  expect(ids.slice(ids.indexOf('textColor') + 1).join(' ')).toBe(end);
});

test('sizes in pixels are put on the scale of the commands', () => {
  // 24px still gives 5, while 25px and 40px both give 6; a bare 3 is kept, and a word gives
  // undefined.
  const sizes = ['10px', '13px', '16px', '18px', '24px', '25px', '40px', '3', 'large'];
  expect(sizes.map(convertFontSize)).toEqual([1, 2, 3, 4, 5, 6, 6, 3, undefined]);
});
