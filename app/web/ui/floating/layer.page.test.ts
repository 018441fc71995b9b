/*
 * Tries the shared `layer`, `align` and `dropDown` in a real page, where focus, `inert` and
 * measured boxes come from the browser. The tests use one layer, so each component comes from
 * `make` and is destroyed after its test. The label of its input identifies it when stacking order
 * or focus is read back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component } from '../Component.ts';
import { dropDown } from './dropDown.ts';
import { layer } from './layer.ts';
import { align } from './placement.ts';

const made: Component[] = [];
const make = (text: string): Component => {
  const component = new Component();
  component.el.innerHTML = `<input aria-label="${text}">`;
  made.push(component);
  return component;
};
afterEach(() => {
  // `splice(0)` empties the list as it hands over the components, so none is destroyed twice.
  for (const component of made.splice(0)) component.destroy();
  // The cover is a child of the layer too, so zero also means that no modal entry is left.
  expect(layer.el.childElementCount).toBe(0);
});
const order = () => [...layer.el.querySelectorAll('input')].map((input) => input.getAttribute('aria-label'));

test('what stays on top keeps its place above all that opens later', () => {
  const [box, relogin, dialog] = [make('box'), make('relogin'), make('dialog')];
  layer.open(box, { alwaysOnTop: true, modal: true });
  layer.open(relogin, { alwaysOnTop: true });
  layer.open(dialog);
  expect(order()).toEqual(['dialog', 'box', 'relogin']);
  // The box is already in its place among those on top, between `dialog` and `relogin`, so nothing
  // changes.
  expect(layer.toFront(box)).toBe(false);
  expect(dialog.el.hasAttribute('inert')).toBe(true);
  layer.close(box);
  expect(dialog.el.hasAttribute('inert')).toBe(false);
});

test('the focus returns to where it was, and a press in what a component opened counts as inside', () => {
  const field = make('field').mount(document.body);
  field.el.querySelector('input')?.focus();
  const [dialog, menu] = [make('dialog'), make('menu')];
  dialog.own(menu);
  layer.open(dialog, { modal: true });
  layer.open(menu);
  menu.el.querySelector('input')?.focus();
  // The menu's element lies beside the dialog's, not in it; only the owner set by
  // `dialog.own(menu)` makes this true.
  expect(layer.isWithin(dialog, document.activeElement)).toBe(true);
  const pressed: unknown[] = [];
  const off = layer.onPressOutside(dialog, (event) => pressed.push(event.target));
  menu.el.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(pressed).toEqual([document.body]);
  off();
  layer.close(menu);
  // `close` returns the focus only if the component has it or the body does. The field can take it
  // because `inert` is lifted first.
  dialog.el.querySelector('input')?.focus();
  layer.close(dialog);
  expect(document.activeElement?.getAttribute('aria-label')).toBe('field');
});

test('a dialog that opened beneath a box gets the focus when the box closes', () => {
  const [field, box, dialog] = [make('field').mount(document.body), make('box'), make('dialog')];
  field.el.querySelector('input')?.focus();
  layer.open(box, { alwaysOnTop: true, modal: true });
  box.el.querySelector('input')?.focus();
  layer.open(dialog, { modal: true });
  dialog.focus = () => dialog.el.querySelector('input')?.focus();
  // The box had the focus from the field, but the field is still inert under the modal dialog and
  // can't take it. `close` therefore calls `focus` on the front-most modal component, which is the
  // dialog.
  layer.close(box);
  expect(document.activeElement?.getAttribute('aria-label')).toBe('dialog');
});

// The outcome is whether the popover is still open, and how many clicks the dialog received.
test.each([
  ['closes', [false, 1]],
  ['goes beneath', [true, 1]],
])('a click in a dialog arrives, although by its press a popover in front %s', async (fate, outcome) => {
  const [dialog, popover] = [make('dialog'), make('popover')];
  layer.open(dialog, { modal: true });
  layer.open(popover);
  popover.el.style.top = '100px';
  const onPress = () => (fate === 'closes' ? layer.close(popover) : layer.toFront(dialog));
  popover.own(layer.onPressOutside(popover, onPress));
  const clicked = vi.fn();
  dialog.el.addEventListener('click', clicked);
  // The click has to include a press, since the popover reacts to `pointerdown` before the click
  // is due; `el.click()` would skip that step.
  await userEvent.click(dialog.el.children[0]);
  expect([layer.isOpen(popover), clicked.mock.calls.length]).toEqual(outcome);
});

// The target is 80 by 40 and the box 60 by 60. For `b-t`, left is 100 + 40 - 30 = 110 and top is
// 100 - 60 = 40.
test.each([
  ['tl-bl', [100, 140]],
  ['b-t', [110, 40]],
  ['l-r', [180, 90]],
  ['tl-br?', [180, 140]],
])('aligns %s', (anchors, place) => {
  const target = { left: 100, top: 100, right: 180, bottom: 140 };
  const { left, top } = align({ width: 60, height: 60 }, target, anchors);
  expect([left, top]).toEqual(place);
});

test('what drops down covers neither its field nor the keyboard, which lies over the page', () => {
  // With a margin of 5, the visible region runs from 105 to 395. It is used only if the page is
  // more than 1 pixel higher than 300.
  const seen = { scale: 1, offsetTop: 100, height: 300 } as VisualViewport;
  const viewport = vi.spyOn(window, 'visualViewport', 'get').mockReturnValue(seen);
  const list = make('list');
  layer.open(list);
  // `moveTo` subtracts the layer's origin, so the boxes measured below must still come out in
  // window coordinates.
  layer.el.style.top = '100px';
  list.el.style.height = '250px';
  const between = (top: number, staysWhole = false) => {
    dropDown(list.el, { left: 20, top, right: 120, bottom: top + 40 }, staysWhole);
    const box = list.el.getBoundingClientRect();
    return [box.top, box.bottom];
  };
  // For the field at 320, 35 pixels remain below and 215 above, so the list of 250 opens upwards,
  // cut to 105 through 320.
  expect([110, 200, 320].map((top) => between(top))).toEqual([
    [150, 395],
    [240, 395],
    [105, 320],
  ]);
  // Neither 155 below nor 95 above holds the whole list, so it stands to the right at 120, moved
  // up from 200 to 395 - 250 = 145.
  expect([between(200, true), list.el.getBoundingClientRect().left]).toEqual([[145, 395], 120]);
  layer.el.style.top = '';
  viewport.mockRestore();
});
