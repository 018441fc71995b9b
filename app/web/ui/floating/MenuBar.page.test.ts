/*
 * Drives a menu bar by keys and by pointer in a browser page, and checks which commands ran and
 * that the text field had the focus again by then. Every test gets a new bar and a focused field,
 * and its commands record themselves in `ran`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MenuBar } from './MenuBar.ts';

let bar: MenuBar;
let field: HTMLInputElement;
let ran: [command: string, hadFieldFocus: boolean][];

const command = (text: string, disabled = false) => ({
  text,
  disabled,
  // Read while the command runs, so a focus that returns only afterwards counts as false.
  run: () => ran.push([text, document.activeElement === field]),
});
const menus = (isCutDisabled: boolean) => [
  { text: 'File', items: [command('Print'), { text: 'Recent', menu: [command('Letter')] }] },
  { text: 'Edit', items: [command('Cut', isCutDisabled), '-' as const, command('Paste')] },
];

beforeEach(() => {
  ran = [];
  bar = new MenuBar({ menus: menus(true) }).mount(document.body);
  field = document.body.appendChild(document.createElement('input'));
  field.focus();
});

afterEach(() => {
  bar.destroy();
  field.remove();
});

// With Cut disabled, Edit begins at Paste. ArrowLeft from File, index 0 of 2, wraps to (0 + 2 - 1)
// % 2 = 1, which is Edit.
test.each([
  ['{ArrowDown}{Enter}', ['Print']],
  ['{Enter}{ArrowDown}{ArrowRight}{Enter}', ['Letter']],
  ['{ArrowLeft}{ArrowDown}{Enter}', ['Paste']],
  ['{ArrowDown}{ArrowRight}{Enter}', ['Paste']],
  ['e{Escape}f{Enter}', ['Print']],
  ['{ArrowDown}{Escape}{Escape}', []],
  ['{ArrowDown}{Tab}', []],
])('the keys %s run %j, with the focus back where it was', async (keys, commands) => {
  bar.toggleFocus();
  await userEvent.keyboard(keys);
  expect(ran).toEqual(commands.map((name) => [name, true]));
  expect(document.activeElement).toBe(field);
});

test('the pointer moves from menu to menu, and an open menu follows a change', async () => {
  await page.getByRole('menuitem', { name: 'File' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).hover();
  await expect.element(page.getByRole('menu', { name: 'Edit' })).toBeVisible();
  // Edit is rebuilt while open, now with Cut enabled.
  bar.setMenus(menus(false));
  await page.getByRole('menuitem', { name: 'Cut' }).click();
  expect(ran).toEqual([['Cut', true]]);
  expect(page.getByRole('menu').elements()).toEqual([]);
});
