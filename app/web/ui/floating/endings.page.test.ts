/*
 * Builds each kind of widget, destroys it, and checks that the page is as it was before. A factory
 * per kind brings the widget into a state with more to undo, such as a masked panel or a shown
 * dialog. One pass goes unwatched; then the listener methods of `EventTarget.prototype` are
 * replaced for twenty more, and the leftovers are compared with an empty list.
 */
import { expect, test } from 'vitest';
import { Button } from '../buttons/Button.ts';
import { EditorToolbar } from '../buttons/ModuleToolbar.ts';
import { MoreButton } from '../buttons/MoreButton.ts';
import { Component } from '../Component.ts';
import { Panel } from '../panel/Panel.ts';
import { EditorDialog } from './EditorDialog.ts';
import { FloatingPanel } from './FloatingPanel.ts';
import { Menu } from './Menu.ts';
import { MessageBox } from './MessageBox.ts';
import { tips } from './Tip.ts';
import { Tooltip } from './Tooltip.ts';
import { Window } from './Window.ts';

const WIDGETS: Record<string, () => Component> = {
  panel: () => {
    const panel = new Panel({ title: 'x', scrolls: true, items: [new Button({ isResponsive: true, text: 'x' })] });
    tips(panel);
    panel.mount(document.body).mask('x');
    return panel;
  },
  toolbar: () => new EditorToolbar({ items: [new MoreButton({ menu: [{ text: 'x' }] })] }).mount(document.body),
  window: () => shown(new Window({ closable: true, resizable: true, title: 'x' })),
  'editor dialog': () => shown(new EditorDialog({ form: new Component() })),
  popover: () => new FloatingPanel().showBy(document.body),
  menu: () => {
    const menu = new Menu({ items: [{ text: 'x', menu: [{ text: 'y' }] }, '-', { text: 'z' }] }).showAt([50, 50]);
    menu.items[0]?.el.click();
    return menu;
  },
  box: () => {
    const box = new MessageBox();
    box.alert('x', 'y');
    return box;
  },
  tooltip: () => {
    const tooltip = new Tooltip();
    tooltip.t_setContent(undefined, { t_target: document.body, t_html: 'x' });
    return tooltip;
  },
};

function shown<T extends Component>(component: T): T {
  component.show();
  return component;
}

/** Lists the listeners that are added to things which outlive every widget. */
function watchListeners(): { added: unknown[][]; stop: () => void } {
  const { addEventListener, removeEventListener } = EventTarget.prototype;
  const added: unknown[][] = [];
  // Window, document and body count, as does any target that is no element; a listener on another
  // element is ignored.
  const lasts = (target: EventTarget) => !(target instanceof Element) || target === document.body;
  EventTarget.prototype.addEventListener = function (this: EventTarget | undefined, ...args) {
    // A bare `addEventListener(...)` in a module has no `this`; the browser then means the window,
    // and so must the record.
    const target = this ?? window;
    if (lasts(target)) added.push([target, args[0], args[1]]);
    addEventListener.apply(target, args);
  };
  EventTarget.prototype.removeEventListener = function (this: EventTarget | undefined, ...args) {
    const target = this ?? window;
    // A removal strikes out one entry with the same target, type and callback. A listener that
    // ends through `once` or an abort signal stays listed and fails the test.
    const place = added.findIndex((one) => one[0] === target && one[1] === args[0] && one[2] === args[1]);
    if (place >= 0) added.splice(place, 1);
    removeEventListener.apply(target, args);
  };
  return { added, stop: () => Object.assign(EventTarget.prototype, { addEventListener, removeEventListener }) };
}

test.each(Object.entries(WIDGETS))('a %s leaves no element and no listener behind', (_, make) => {
  make().destroy(); // what all share is made once
  // Counted after the first pass, so that shared elements which remain in the page are already
  // included.
  const before = document.querySelectorAll('*').length;
  const listeners = watchListeners();
  for (let round = 0; round < 20; round++) make().destroy();
  listeners.stop();
  expect(listeners.added).toEqual([]);
  expect(document.querySelectorAll('*').length).toBe(before);
});
