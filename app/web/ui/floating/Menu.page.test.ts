/*
 * Drives menus as a user does, by keys and clicks, and checks the focus, the events raised and
 * what is still open. `open` builds a button with a menu and clicks it; `press` sends each key to
 * whatever has the focus by then, so the keys of one call build on each other. The tests read the
 * result at once, as the timers are faked and never moved on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Button } from '../buttons/Button.ts';
import type { Component } from '../Component.ts';
import { redraw } from '../redraw.ts';
import { layer } from './layer.ts';
import { Menu, type MenuEntry } from './Menu.ts';
import { MenuItem } from './MenuItem.ts';
import { Window } from './Window.ts';

const made: Component[] = [];
const own = <T extends Component>(component: T): T => {
  made.push(component);
  return component;
};
beforeEach(() => void vi.useFakeTimers());
// Destroying what is in `made` must also clear the layer of menus that a test has left open.
afterEach(() => {
  vi.useRealTimers();
  for (const component of made.splice(0)) component.destroy();
  expect(layer.el.childElementCount).toBe(0);
});

const press = (...keys: string[]) => {
  for (const key of keys) {
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  }
};
const focused = () => document.activeElement?.textContent?.trim();

/**
 * The button gets the focus first, so that there is a place to give it back to. Only the button
 * goes into `made`: its menu has to vanish with it. The log takes `isOpen` too, which shows
 * whether a click is told before the menu closes.
 */
function open(items: readonly MenuEntry[]) {
  const menu = new Menu({ items });
  const button = own(new Button({ text: 'Open', menu })).mount(document.body);
  button.focus();
  const log: unknown[] = [];
  menu.on('click', (_, item) => log.push(item?.itemId, menu.isOpen));
  button.click();
  return { button, log, menu };
}

test('works by keyboard alone, with submenus, and gives the focus back', () => {
  const { log, menu } = open([
    { text: 'Heading', isHeading: true },
    { text: 'Reply', itemId: 'reply' },
    { text: 'Off', disabled: true },
    { text: 'Move to', itemId: 'move', menu: [{ text: 'Archive', itemId: 'archive' }, { text: 'Trash' }] },
  ]);
  press('ArrowDown');
  expect(focused()).toBe('Reply');
  // Down passes the disabled entry and reaches "Move to", Right enters its submenu at "Archive",
  // and Up goes round from there to the last entry, "Trash".
  press('ArrowDown', 'ArrowRight', 'ArrowUp');
  expect(focused()).toBe('Trash');
  press('ArrowLeft');
  expect([focused(), menu.isOpen]).toEqual(['Move to', true]);
  press('ArrowUp', 'Enter');
  // The true in the log means that the listener ran while the menu was still open; only afterwards
  // does the focus return to the button.
  expect([focused(), menu.isOpen, log]).toEqual(['Open', false, ['reply', true]]);
});

test('a submenu that was given as a ready menu opens beside its entry', () => {
  const submenu = new Menu({ items: [{ text: 'Archive' }] });
  const { menu } = open([{ text: 'Move to', menu: submenu }]);
  press('ArrowDown', 'ArrowRight');
  // One pixel of overlap with the entry is allowed.
  expect(submenu.el.getBoundingClientRect().left).toBeGreaterThanOrEqual(
    menu.items[0].el.getBoundingClientRect().right - 1,
  );
});

test('a key opens it at the first entry, and letters go to the next one that begins with them', () => {
  const { menu } = open([{ text: 'Print' }, { text: 'Reply' }, { text: 'Reply to all' }, { text: 'Ring' }]);
  menu.close();
  press('ArrowDown');
  expect(focused()).toBe('Print');
  // The same letter twice steps on: first to "Reply", then to "Reply to all". The next two go to
  // "Ring" and round to "Reply", in capitals or not.
  press('r', 'r');
  expect(focused()).toBe('Reply to all');
  press('R', 'r');
  expect(focused()).toBe('Reply');
  press('ArrowDown', ...'ring');
  expect(focused()).toBe('Ring');
  // Down starts a new word. Its blank counts as a letter here, since "Reply to all" goes on with
  // it, and chooses nothing.
  press('ArrowDown', ...'reply t');
  expect(focused()).toBe('Reply to all');
  press(...'x');
  expect(menu.el.querySelector('.active')).toBeNull();
  press('ArrowDown', 'p', ' ', 'Enter'); // no entry goes on with the blank
  expect(menu.isOpen).toBe(false);
});

test('a blank after a click that has opened a submenu chooses nothing', () => {
  const chosen = vi.fn();
  const { menu } = open([{ text: 'Calendar', menu: [{ text: 'Holidays' }] }]);
  const [item] = menu.items as MenuItem[];
  const submenu = item.menu as Menu;
  submenu.on('click', chosen);
  // A `detail` of 1 marks a click by mouse; `click()` would send 0, as a key does.
  item.el.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  press(' ');
  expect([submenu.isOpen, chosen.mock.calls.length]).toEqual([true, 0]);
  // Down first makes an entry current, and then the blank chooses it.
  press('ArrowDown', ' ');
  expect(chosen).toHaveBeenCalledOnce();
});

test('a choice in a submenu closes all, and a dialog it opens returns the focus to the button', () => {
  const { menu } = open([{ text: 'More', menu: [{ text: 'Rename', itemId: 'rename' }] }]);
  const dialog = own(new Window({ title: 'Rename', closeAction: 'hide' }));
  const inner = (menu.items[0] as MenuItem).menu as Menu;
  // The dialog opens from within the click, while the focus is still in a menu that is about to
  // close. It must go back to the button, not to the vanished entry.
  inner.on('click', () => dialog.show());
  press('ArrowDown', 'Enter', 'Enter');
  expect([menu.isOpen, inner.isOpen, dialog.isOpen]).toEqual([false, false, true]);
  dialog.close();
  expect(focused()).toBe('Open');
});

test('ticks one of a group, and tells each change once', () => {
  const { menu } = open([
    { text: 'By date', itemId: 'date', checked: true, group: 'sort', staysOpen: true },
    { text: 'By size', itemId: 'size', checked: false, group: 'sort', staysOpen: true },
    { text: 'Unread first', itemId: 'unread', checked: false },
  ]);
  const log: unknown[] = [];
  for (const item of menu.items) (item as MenuItem).on('checkchange', (one, checked) => log.push(one.itemId, checked));
  // Clicks "By size" and "Unread first". The first unticks "By date" before its own tick is told;
  // the second is in no group and lacks `staysOpen`, so it also closes the menu.
  for (const item of menu.items.slice(1)) item.el.click();
  expect(log).toEqual(['date', false, 'size', true, 'unread', true]);
  expect(menu.isOpen).toBe(false);
  menu.showAt([100, 100]);
  redraw();
  expect(menu.items.map((item) => item.el.getAttribute('aria-checked'))).toEqual(['false', 'true', 'true']);
});

test('shows no separators without a purpose, and nothing at all without entries', () => {
  const menu = own(new Menu({ items: ['-', { text: 'a' }, '-', { text: 'b' }, '-', { text: 'c' }, '-'] }));
  // What isn't drawn has no height, so this tells something only while the menu is open. A
  // separator appears as an empty text.
  const seen = () => menu.items.filter((item) => item.el.offsetHeight > 0).map((item) => item.el.textContent?.trim());
  // Without "b" two separators would meet between "a" and "c"; one remains, and those at both ends
  // go. The next opening works this out afresh.
  menu.items[3]?.hide();
  menu.showAt([100, 100]);
  expect(seen()).toEqual(['a', '', 'c']);
  menu.hide();
  menu.items[3]?.show();
  menu.showAt([100, 100]);
  expect(seen()).toEqual(['a', '', 'b', '', 'c']);
  menu.hide();
  // Only the separators are left unhidden, and they don't count as entries, so `showAt` opens
  // nothing.
  for (const item of menu.items) if (item instanceof MenuItem) item.hide();
  menu.showAt([100, 100]);
  expect(menu.isOpen).toBe(false);
});
