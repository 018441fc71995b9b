/*
 * Checks that a context menu built from a toolbar mirrors its buttons and passes clicks on to
 * them, first with the entries of button menus laid flat, then with these kept in a submenu.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Menu } from '../floating/Menu.ts';
import { Button } from './Button.ts';
import { Toolbar } from './Toolbar.ts';
import { createCtxMenu } from './ToolbarStateCtxMenu.ts';

test('a context menu repeats the buttons of a toolbar as they are, and clicks them', async () => {
  const [remove, print] = [vi.fn(), vi.fn()];
  const removeButton = new Button({ text: 'Delete', tooltip: 'Delete note', disabled: true, run: remove });
  const toolbar = new Toolbar({
    items: [
      new Button({ text: 'New', hideInCtxMenu: true }),
      removeButton,
      new Button({ text: 'More', menu: new Menu({ items: [{ text: 'Print', run: print }, { text: 'Export' }] }) }),
    ],
    ctxMenuItems: [{ text: 'Help' }],
  }).mount(document.body);
  onTestFinished(() => toolbar.destroy());
  const entriesOf = (menu: Menu) => {
    // States are copied from the buttons just before the menu shows, so it has to close and open
    // again to be up to date.
    menu.hide();
    menu.showAt([10, 60]);
    return menu.items.map(({ disabled, el }) => `${el.textContent?.trim()}${disabled ? ' (off)' : ''}`);
  };

  const menu = createCtxMenu(toolbar);
  // New is left out by its own setting, the tooltip wins over the text "Delete", and More gives
  // way to its two entries.
  expect(entriesOf(menu)).toEqual(['Delete note (off)', 'Print', 'Export', 'Help']);
  removeButton.setDisabled(false);
  expect(entriesOf(menu)[0]).toBe('Delete note');
  await page.getByRole('menuitem', { name: 'Delete note' }).click();
  // The handler gets the toolbar's button as its source, not the menu entry that was clicked.
  expect(remove.mock.calls.map(([source]) => source)).toEqual([removeButton]);
  expect(menu.isOpen).toBe(false);
  menu.destroy();

  const nested = createCtxMenu(toolbar, { serializeMenu: false });
  expect(entriesOf(nested)).toEqual(['Delete note', 'More', 'Help']);
  await page.getByRole('menuitem', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Print' }).click();
  expect(print).toHaveBeenCalledOnce();
});
