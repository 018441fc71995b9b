/*
 * Checks in the browser how a toolbar arranges its buttons: which of them move into a menu when
 * room runs out, and which classes mark neighbours. The tests build bars with set widths and let
 * the browser redraw before they read the result, because the arranging runs from observers and
 * not from the calls themselves.
 */
import { afterEach, expect, test } from 'vitest';
import type { Component } from '../Component.ts';
import type { Menu } from '../floating/Menu.ts';
import { redrawn } from '../testWaits.ts';
import { Button, type ButtonConfig } from './Button.ts';
import { MoreButton } from './MoreButton.ts';
import { Toolbar } from './Toolbar.ts';

const made: Component[] = [];
afterEach(() => {
  // Emptying the list while walking it keeps a later test from destroying the same bar twice.
  for (const component of made.splice(0)) component.destroy();
});
// widths are read when the browser has laid out the page

function bar(buttons: ButtonConfig[], width = 600): Toolbar {
  const items = buttons.map((config) => new Button({ width: 100, ...config }));
  const toolbar = new Toolbar({ width, items }).mount(document.body);
  made.push(toolbar);
  return toolbar;
}

test('buttons without room move into a menu, act from there, and come back', async () => {
  const names = ['Reply', 'Forward', 'Move', 'Delete'];
  const toolbar = bar(names.map((text) => ({ text, itemId: text })));
  await redrawn();
  const out = () => toolbar.items.filter((item) => item.el.classList.contains('overflowed')).map((item) => item.itemId);
  expect(out()).toEqual([]);
  // Three buttons of 100 pixels need 300, so two stay beside the button that opens the menu.
  toolbar.el.style.width = '290px';
  await redrawn();
  expect(out()).toEqual(['Move', 'Delete']);
  const log: unknown[] = [];
  (toolbar.buttons.Delete as Button).on('click', (button) => log.push(button.itemId));
  // Entries are made anew as the menu opens, so a state set before the click below shows in them.
  toolbar.buttons.Move?.setDisabled(true);
  toolbar.el.querySelector<HTMLElement>('.overflowButton button')?.click();
  // The bar owns this added button but doesn't have it among its items, hence the search through
  // `parts`.
  const menu = toolbar.parts.flatMap((part) => (part instanceof Button && part.menu ? [part.menu as Menu] : []))[0];
  expect(menu?.items.map((item) => [item.el.textContent?.trim(), item.disabled])).toEqual([
    ['Move', true],
    ['Delete', false],
  ]);
  menu?.items[1]?.el.click();
  expect(log).toEqual(['Delete']);
  // Forward and Move now take the 200 pixels, and only Delete is left out.
  toolbar.buttons.Reply?.hide(); // makes room for another
  await redrawn();
  expect(out()).toEqual(['Delete']);
  toolbar.el.style.width = '600px';
  await redrawn();
  expect(out()).toEqual([]);
  // as in a window that becomes narrow: the controls grow after the bar has got its new width
  for (const item of toolbar.items) item.el.style.width = 'calc(var(--control) * 6)';
  // Each button becomes 300 pixels wide. Reply is still hidden, so Forward alone fits into 600
  // beside the menu's button. The bar keeps its width here.
  toolbar.el.style.setProperty('--control', '50px');
  await redrawn();
  expect(out()).toEqual(['Move', 'Delete']);
});

test('the way out stays in the bar, and what has no room is found in the "More" that the bar has', async () => {
  const toolbar = bar([{ text: 'Send' }, { text: 'Sign' }], 200);
  const more = toolbar.add(new MoreButton({ width: 40, menu: [{ text: 'Urgent' }] }));
  toolbar.add(new Button({ text: 'Cancel', isCancel: true, width: 100 }));
  // Of 200 pixels, "More" and Cancel take 140, as neither may move; the 60 left are too few for
  // Send or Sign.
  await redrawn();
  const seen = [...toolbar.el.querySelectorAll('button')].filter((one) =>
    one.checkVisibility({ visibilityProperty: true }),
  );
  expect(seen.map((one) => one.ariaLabel ?? one.textContent?.trim())).toEqual(['More', 'Cancel']);
  const texts = () => (more.menu as Menu).items.map((item) => item.el.textContent?.trim());
  more.click();
  // The empty text is the separator between the moved buttons and the menu's own entry.
  expect(texts()).toEqual(['Send', 'Sign', '', 'Urgent']);
  // Closing the menu takes the moved entries out again.
  more.click();
  expect(texts()).toEqual(['Urgent']);
});

// Each row has the buttons and then the marks expected on each. A default button gets no first or
// last mark, and an icon on the first button leaves the whole bar unmarked.
test.each([
  [
    [{}, {}, {}],
    ['separator btnFirstVisible', 'separator', 'btnLastVisible'],
  ],
  [
    [{}, { isDefault: true }],
    ['spacer btnFirstVisible', ''],
  ],
  [
    [{ isDefault: true }, {}, {}],
    ['spacer', 'separator', 'btnLastVisible'],
  ],
  [
    [{ iconCls: 'reply' }, {}],
    ['', ''],
  ],
])('text buttons %o are marked for their lines and gaps', async (buttons, marks) => {
  const toolbar = bar(buttons.map((config) => ({ text: 'x', ...config })));
  await redrawn();
  const own = /separator|spacer|btnFirstVisible|btnLastVisible/;
  const found = toolbar.items.map((item) => [...item.el.classList].filter((name) => own.test(name)).join(' '));
  expect(found).toEqual(marks);
});
