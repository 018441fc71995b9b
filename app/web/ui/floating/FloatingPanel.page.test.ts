/*
 * Checks in a real page where a popover ends up, what closes it and who has the focus. `target`
 * puts fixed boxes of 80 by 30 on the page, `popover` builds a panel around content of 200 by 100,
 * and `press` sends a bare `pointerdown`; the tests then read positions, `isOpen` or the focused
 * element. What has to go again passes through `own` into the shared list `made`, which is emptied
 * after each test, since a panel left on the layer would disturb the next one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { TextField } from '../fields/TextField.ts';
import { FloatingPanel, type FloatingPanelConfig } from './FloatingPanel.ts';
import { layer } from './layer.ts';
import { MessageBox } from './MessageBox.ts';

const made: Component[] = [];
const own = <T extends Component>(component: T): T => {
  made.push(component);
  return component;
};
// The real timers come back first, also after a test that failed halfway. `splice(0)` empties the
// list as it hands out the components, and the count shows that `destroy` takes a panel off the
// layer that was still open.
afterEach(() => {
  vi.useRealTimers();
  for (const component of made.splice(0)) component.destroy();
  expect(layer.el.childElementCount).toBe(0);
});

function target(left: number, top: number, cls = 'target'): Component {
  const component = own(new Component({ width: 80, height: 30, cls })).mount(document.body);
  component.el.style.cssText += `position:fixed;left:${left}px;top:${top}px`;
  return component;
}
/**
 * `hide` keeps the panel usable after a close. The config is spread last, so a test's own `items`
 * replace `content`, which is then in no panel.
 */
function popover(config: FloatingPanelConfig = {}, height = 100) {
  const content = new Component({ width: 200, height });
  const panel = own(new FloatingPanel({ closeAction: 'hide', items: [content], ...config }));
  const pointer = panel.el.querySelector<HTMLElement>('.floatingPanel-pointer');
  const box = () => {
    const { bottom, left, right, top } = panel.el.getBoundingClientRect();
    return { left, top, right, bottom };
  };
  return { panel, content, pointer, box };
}
const press = (component: Component) => component.el.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));

test('stands beside its target, points at it, and follows its own growth', async () => {
  const { box, content, panel, pointer } = popover();
  panel.showBy(target(400, 500));
  // The target spans 400 to 480, so a panel of 200 is centred on 440 and begins at 340. Its top is
  // 530 plus a gap of 9: half the pointer's width, 6, and 3 more. The pointer begins at 100 - 6 =
  // 94.
  expect(box()).toEqual({ left: 340, top: 539, right: 540, bottom: 639 });
  expect([pointer?.dataset.edge, pointer?.style.left, pointer?.hidden]).toEqual(['top', '94px', false]);
  // With a height of 400 it would reach down to 939, so it changes to the side above, where it
  // ends at 500 - 9 = 491.
  content.el.style.height = '400px';
  await new Promise((drawn) => panel.on('resize', drawn, { once: true }));
  expect([box().bottom, pointer?.dataset.edge]).toEqual([491, 'bottom']);
});

// A right edge of 1275 is the last one within the usual margin of 5, which puts a panel of 200 at
// 1075. In the second case 1270 + 9 is pushed back to the same place, over the target. Single
// margins run clockwise from the top, so the 20 is the left one.
test.each<[string, FloatingPanelConfig, [number, number], [number, number]]>([
  ['moves back into the page', {}, [1190, 100], [1075, 139]],
  ['keeps to the sides it may use', { alignOrder: ['right'] }, [1190, 300], [1075, 265]],
  ['touches its target without a pointer', { disablePointer: true }, [400, 100], [340, 130]],
  ['keeps a wider margin', { constrainToElMargins: 50 }, [0, 100], [50, 139]],
  ['takes single margins', { constrainToElMargins: [undefined, undefined, undefined, 20] }, [0, 100], [20, 139]],
])('%s', (_, config, at, place) => {
  const { box, panel } = popover(config);
  panel.showBy(target(...at));
  expect([box().left, box().top]).toEqual(place);
});

test('the same invoker closes, another one takes it over', () => {
  const { box, panel } = popover();
  const [one, other] = [target(100, 100), target(600, 100)];
  panel.toggleBy(one);
  press(one); // comes before the click, and must not close
  expect(panel.isOpen).toBe(true);
  panel.toggleBy(one);
  expect(panel.isOpen).toBe(false);
  panel.toggleBy(one);
  // Another invoker hides the panel and opens it anew: its middle, 640, less 100 gives 540.
  panel.toggleBy(other);
  expect([panel.isOpen, box().left]).toEqual([true, 540]);
  // The last argument, `staysOnInvoker`, makes the same invoker leave it open.
  panel.showBy(other, undefined, undefined, other, true);
  expect(panel.isOpen).toBe(true);
});

test('a press elsewhere closes it, but not on exceptions, on what it opened, or under a dialog', () => {
  const { panel } = popover({ autoHideExceptionSelector: ':any(.a|.b)' });
  const [a, elsewhere] = [target(100, 300, 'a'), target(100, 400)];
  const inner = popover().panel;
  panel.own(inner);
  panel.showBy(target(400, 100), 'tb');
  inner.showBy(panel);
  const box = own(new MessageBox());
  box.alert('Sure?', '');
  press(box);
  box.hide();
  press(inner);
  expect([panel.isOpen, inner.isOpen]).toEqual([true, true]);
  press(a);
  expect(panel.isOpen).toBe(true);
  // `inner` has no exceptions of its own, so the press on `a` may have closed it; `showBy` works
  // in either case.
  inner.showBy(panel);
  press(elsewhere);
  expect([panel.isOpen, inner.isOpen]).toEqual([false, false]);
});

test('closes with the card that it belongs to', () => {
  const cards = own(new Container({ layout: 'cards', items: [new Container(), new Container()] }));
  cards.mount(document.body);
  const { panel } = popover();
  // The card must own the panel before it opens, since `whenOwnerHides` walks up the owners at
  // that moment.
  cards.items[0]?.own(panel);
  panel.showAt([500, 300]);
  cards.setActive(1);
  expect(panel.isOpen).toBe(false);
});

test('the first field has the focus, also when the press that opened it ends elsewhere; who is in the next one stays', () => {
  // Faked before the panel opens, so that the delayed second focus waits until the test has moved
  // the focus.
  vi.useFakeTimers();
  const fields = [0, 1].map(() => new TextField());
  const { panel } = popover({ items: fields });
  const opener = target(100, 100);
  opener.el.tabIndex = 0;
  for (const [focused, expected] of [
    [opener, fields[0]],
    [fields[1], fields[1]],
  ]) {
    panel.showBy(opener);
    expect(fields[0].el.contains(document.activeElement)).toBe(true);
    focused.focus();
    vi.runOnlyPendingTimers();
    expect(expected.el.contains(document.activeElement)).toBe(true);
    panel.hide();
  }
});

test('Esc closes it as a press elsewhere does, unless something inside has a use for the key', () => {
  const { content, panel } = popover();
  const pressEsc = () =>
    content.el.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  panel.showAt([500, 300]);
  // The key bubbles from the content to the panel, which finds it already used. `once` leaves the
  // second Esc to the panel.
  content.el.addEventListener('keydown', (event) => event.preventDefault(), { once: true });
  pressEsc();
  expect(panel.isOpen).toBe(true);
  pressEsc();
  expect(panel.isOpen).toBe(false);
});

test('Esc closes the front-most one also when the focus is elsewhere, and leaves the others', () => {
  const pressEsc = () =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  const [below, above] = [popover().panel, popover().panel];
  below.showBy(target(100, 100));
  above.showBy(target(600, 100));
  // `dispatchEvent` gives false when a listener has called `preventDefault`, so false means that a
  // panel used the key. The array is evaluated from left to right: the key comes before both
  // states are read.
  expect([pressEsc(), below.isOpen, above.isOpen]).toEqual([false, true, false]);
  expect([pressEsc(), below.isOpen, pressEsc()]).toEqual([false, false, true]);
});

test('a finger that closes a panel clicks nothing beneath; the next one does', () => {
  const { panel } = popover();
  const beneath = target(600, 400);
  const tap = () => {
    // The press closes the panel and leaves a listener for one `touchend` on the pressed element,
    // which cancels it. At the second tap nothing is open, so the event passes.
    beneath.el.dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'touch', bubbles: true }));
    return beneath.el.dispatchEvent(new Event('touchend', { cancelable: true, bubbles: true })); // false: no click follows
  };
  panel.showBy(target(100, 100));
  expect([tap(), panel.isOpen, tap()]).toEqual([false, false, true]);
});
