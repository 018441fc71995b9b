/*
 * Drives the navigation commands through a mounted viewport with two module buttons and the shared
 * locator. The tests click buttons by their labels, then read the address, the pressed buttons or
 * the folder columns. Locator and folder columns outlive a test, so what a test changes there has
 * to be undone by it or by the next setup.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { query } from '../../../ui/query.ts';
import { locator } from '../navigation/navigation.ts';
import { Viewport } from '../shell/Viewport.ts';
import { NavigationCommands } from './commands.ts';
import { folderColumns } from './FolderColumns.ts';

const button = (id: string) => ({ id, text: () => id, tooltip: () => id, icon: 'mail' });
let view: Viewport;
let commands: NavigationCommands;

beforeEach(() => {
  locator.setParts(['module', 'action', 'param']);
  locator.run({ module: 'mail' });
  view = new Viewport({ modules: [button('mail'), button('notes')] }).mount(document.body);
  view.pressButton('mail');
  commands = new NavigationCommands(() => view);
  locator.go({ module: 'mail' });
});
afterEach(() => {
  commands.destroy();
  view.destroy();
});

const press = (name: string) => document.querySelector<HTMLElement>(`nav [aria-label="${name}"]`)?.click();
const pressed = () => ['mail', 'notes'].filter((id) => query(`navigationbutton#${id}`, view)?.pressed);

test('a module button leads to its module, and the one shown leads nowhere', () => {
  const go = vi.spyOn(locator, 'go');
  press('mail');
  press('notes');
  // One call for two clicks: mail is the current module, so its button returns before the locator
  // is asked.
  expect(go.mock.calls).toEqual([[{ module: 'notes' }]]);
  expect([locator.hash, pressed()]).toEqual(['#notes', ['notes']]);
  go.mockRestore();
});

test('where unsaved work keeps the user, the button of the module shown stays pressed', () => {
  // The listener returns a function, and the `false` of that function is what refuses the leaving.
  // It is handed over while mail is entered, so the listener itself can go before the click.
  const off = locator.addListener('mail', () => () => false);
  locator.go({ module: 'mail' });
  off();
  press('notes');
  expect([locator.hash, pressed()]).toEqual(['#mail', ['mail']]);
  locator.go({ module: 'mail' }); // refused too
  locator.set({ module: 'mail' });
});

test('one click hides the folders of all modules', () => {
  press('Show/Hide folders');
  expect([folderColumns.isVisible('mail'), folderColumns.isVisible('notes')]).toEqual([false, false]);
  press('Show/Hide folders');
  // No button for tasks exists here; the switch covers modules that the bar doesn't show.
  expect(folderColumns.isVisible('tasks')).toBe(true);
});
