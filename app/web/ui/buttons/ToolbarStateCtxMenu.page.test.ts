import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Menu } from '../floating/Menu.ts';
import { Button } from './Button.ts';
import { Toolbar } from './Toolbar.ts';

test('a context menu repeats the toolbar, follows its state and clicks its buttons', async () => {
  const [remove, print] = [vi.fn(), vi.fn()];
  const states = [{ settings: { selected: false }, state: { enabled: false } }];
  const removeButton = new Button({ text: 'Delete', tooltip: 'Delete note', states, run: remove });
  const toolbar = new Toolbar({
    items: [
      new Button({ text: 'New', hideInCtxMenu: true }),
      removeButton,
      new Button({ text: 'More', menu: new Menu({ items: [{ text: 'Print', run: print }, { text: 'Export' }] }) }),
    ],
    ctxMenuItems: [{ text: 'Help' }],
    defaultSettings: { selected: false },
  }).mount(document.body);
  onTestFinished(() => toolbar.destroy());
  const entriesOf = (menu: Menu) => {
    menu.showAt([10, 60]);
    return menu.items.map(({ disabled, el }) => `${el.textContent?.trim()}${disabled ? ' (off)' : ''}`);
  };

  const menu = toolbar.createCtxMenu();
  expect(entriesOf(menu)).toEqual(['Delete note (off)', 'Print', 'Export', 'Help']);
  toolbar.setState({ selected: true });
  await page.getByRole('menuitem', { name: 'Delete note' }).click();
  expect(remove.mock.calls.map(([source]) => source)).toEqual([removeButton]);
  expect(menu.isOpen).toBe(false);
  menu.destroy();

  expect(entriesOf(toolbar.createCtxMenu({ serializeMenu: false }))).toEqual(['Delete note', 'More', 'Help']);
  await page.getByRole('menuitem', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Print' }).click();
  expect(print).toHaveBeenCalledOnce();
});
