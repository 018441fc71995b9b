/*
 * Checks the button bars, the menu button and the editor dialog as live components in a page, by
 * their item ids, texts and events. The environment is shared by all tests, so a test sets the
 * look or the window state before it makes the component that depends on it. After each test the
 * components given to `own` are destroyed and the environment goes back to the newer look outside
 * a window.
 */
import { afterEach, expect, test } from 'vitest';
import { Component } from '../Component.ts';
import { Controller } from '../Controller.ts';
import { setEnvironment } from '../environment.ts';
import { EditorDialog } from '../floating/EditorDialog.ts';
import { Menu } from '../floating/Menu.ts';
import { Button } from './Button.ts';
import { MenuButton } from './MenuButton.ts';
import { ModuleEditorToolbar } from './ModuleEditorToolbar.ts';
import { ModuleToolbar } from './ModuleToolbar.ts';
import { SaveCancelToolbar } from './SaveCancelToolbar.ts';
import type { Toolbar } from './Toolbar.ts';

const made: Component[] = [];
const own = <T extends Component>(component: T): T => {
  made.push(component);
  return component;
};
afterEach(() => {
  // `splice(0)` empties the list as it hands over its items, so no component is destroyed a second
  // time after a later test.
  for (const component of made.splice(0)) component.destroy();
  setEnvironment({ look: 'newer', isInWindow: false });
});
const ids = (toolbar: Toolbar) => toolbar.items.map((item) => item.itemId);

test.each([
  ['newer', ['btnCancel', 'btnSave', 'x'], 'Create'],
  ['older', ['btnSave', 'btnCancel', 'x'], 'Save'],
] as const)('the %s look has its own order and words for the end of an editor', (look, order, text) => {
  setEnvironment({ look });
  const bar = own(new SaveCancelToolbar({ items: [new Button({ itemId: 'x' })] }));
  expect([ids(bar), (bar.buttons.btnSave as Button).text]).toEqual([order, text]);
  // The two bars must differ in item id although they are of one class, because controllers reach
  // the buttons through it.
  const appended = own(new SaveCancelToolbar({ appendItems: true, items: [new Button({ itemId: 'x' })] }));
  expect([ids(appended)[0], appended.itemId === bar.itemId]).toEqual(['x', false]);
});

test('module bars begin with the switch of the folders, except in a window of their own', () => {
  const bar = own(new ModuleEditorToolbar());
  expect(ids(bar)).toEqual(['btnCollapseFolderPanel', 'btnCancel', 'btnSave']);
  // If the button were missing, `?.` would skip this call, and the next line would fail on
  // `undefined`.
  bar.collapseButton?.switchState(false);
  expect(bar.collapseButton?.overflowText).toBe('Show folders');
  setEnvironment({ isInWindow: true });
  expect(ids(own(new ModuleToolbar({ items: [new Button({ itemId: 'x' })] })))).toEqual(['x']);
});

test('a menu button wears what was chosen', () => {
  const menu = new Menu({
    items: [
      { itemId: 'btnweekView', text: 'Week', value: 'weekView' },
      { itemId: 'b', text: 'Day' },
    ],
  });
  const button = own(new MenuButton({ menu, text: 'None' })).mount(document.body);
  // An item is found by its id, but the button then reports the item's `value`; "b" has none, so
  // its id stands in further down.
  button.setValue('btnweekView');
  expect([button.text, button.getValue()]).toEqual(['Week', 'weekView']);
  button.click();
  menu.items[1]?.el.click();
  expect([button.text, button.getValue()]).toEqual(['Day', 'b']);
  // No item has this id, so the second argument becomes both text and value.
  button.setValue('gone', 'Month');
  expect([button.text, button.getValue()]).toEqual(['Month', 'Month']);
});

test('an editor dialog leaves closing to its controller', () => {
  class Closer extends Controller {
    constructor() {
      super();
      this.control({ 'editordialog webmailbutton': { click: (button) => log.push(button.itemId) } });
    }
  }
  // Declared after the class that uses it, which works because the handler first runs on a click.
  const log: unknown[] = [];
  const closer = new Closer();
  const dialog = own(new EditorDialog({ form: new Component(), bottom: [new SaveCancelToolbar()] }));
  dialog.show();
  dialog.el.querySelector<HTMLElement>('.headerCloseIcon button')?.click();
  dialog.el.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  // The close icon and Escape each only report a button, and the dialog stays open.
  expect([log, dialog.isOpen]).toEqual([['modalClose', 'btnCancel'], true]);
  // The controller wasn't given to `own`, so it has to be ended here.
  closer.destroy();
});
