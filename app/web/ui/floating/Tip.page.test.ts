/*
 * Drives `tips`, `tipAt` and `Tooltip` with dispatched pointer and mouse events and a faked clock,
 * then reads from the page what is visible in the layer. Each test mounts its rows through `row`,
 * which also notes them in `roots` for the cleanup. The `Tip` behind `tips` and `tipAt` is one
 * object shared by the module, so it and its hiding timer outlive a component.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Component } from '../Component.ts';
import { html, type Markup } from '../render.ts';
import { layer } from './layer.ts';
import { tipAt, tips } from './Tip.ts';
import { Tooltip } from './Tooltip.ts';

const roots: Component[] = [];
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
// Destroying comes first, as it may leave the shared tip's hiding timer pending; the timers then
// run while the clock is still the fake one.
afterEach(() => {
  for (const component of roots.splice(0)) component.destroy();
  vi.runAllTimers();
  vi.useRealTimers();
});

class Row extends Component {
  protected override template() {
    return html`<b data-tip="Ann\nann@x.org">A</b><i data-tip="Bob">B</i><u>C</u>`;
  }
}
const row = () => {
  const component = new Row();
  roots.push(component);
  return component.mount(document.body);
};
const point = (at: Element | null, type = 'pointerover') =>
  at?.dispatchEvent(new PointerEvent(type, { bubbles: true }));
/**
 * A `Tooltip` has the class `tip` too, so this reads either kind; undefined means that none is
 * visible.
 */
const said = () => layer.el.querySelector('.tip:not([hidden])')?.textContent;

test('a tip comes after a moment, one at a time, and goes with the pointer or a press', () => {
  const component = row();
  const { el } = component;
  tips(component, { text: (element) => (element.tagName === 'I' ? undefined : element.dataset.tip) });
  point(el.querySelector('b'));
  vi.advanceTimersByTime(499);
  expect(said()).toBe(undefined);
  vi.advanceTimersByTime(1);
  expect([said(), layer.front]).toEqual(['Ann\nann@x.org', undefined]);
  // `enter` first leaves `b`, which hides its tip after 0 ms; 500 ms later `text` gives undefined
  // for `i`, so `show` isn't called.
  point(el.querySelector('i'));
  vi.advanceTimersByTime(600);
  expect(said()).toBe(undefined); // refused
  point(el.querySelector('b'));
  vi.advanceTimersByTime(500);
  point(el, 'pointerdown');
  vi.advanceTimersByTime(0);
  expect(said()).toBe(undefined);
  tipAt([200, 200], 'Copied');
  expect(said()).toBe('Copied');
  vi.advanceTimersByTime(2000);
  expect(said()).toBe(undefined);
});

test('the shared tooltip waits, follows the pointer when asked to, and stays within its target', () => {
  const [first, second] = [row().el, row().el];
  const tooltip = new Tooltip();
  roots.push(tooltip);
  const over = (target: Element, clientX = 50) => {
    const event = new MouseEvent('mouseover', { clientX, clientY: 50, bubbles: true });
    target.dispatchEvent(event); // gives it its target
    return event;
  };
  tooltip.t_setContent(over(first), { t_target: first, t_title: 'Meeting', t_html: 'Room 5' });
  vi.advanceTimersByTime(749);
  expect(tooltip.isOpen).toBe(false);
  vi.advanceTimersByTime(1);
  expect(said()).toBe('MeetingRoom 5');
  tooltip.t_hideTooltip(over(first), first);
  expect(tooltip.isOpen).toBe(true);
  tooltip.t_setContent(over(second), { t_target: second, t_html: '10:15', t_quick: true });
  const { left } = tooltip.el.getBoundingClientRect();
  // Doesn't bubble, yet a quick tooltip hears it, since it listens on the document in the capture
  // phase. From x 50 to 90 makes the 40 expected below.
  second.dispatchEvent(new PointerEvent('pointermove', { clientX: 90, clientY: 50 }));
  expect([said(), tooltip.el.getBoundingClientRect().left - left]).toEqual(['10:15', 40]);
  point(second, 'pointerleave');
  expect(tooltip.isOpen).toBe(false);
  tooltip.t_setContent(over(first), { t_target: first, t_html: 'Moved' });
  vi.advanceTimersByTime(750);
  point(tooltip.el);
  expect(said()).toBe('Moved');
  // Without an event only the current target, here `first`, may renew the content, so this request
  // is ignored.
  tooltip.t_setContent(undefined, { t_target: second, t_html: 'Another' });
  expect(said()).toBe('Moved');
  tooltip.t_setContent(undefined, { t_target: first, t_html: 'Moved again' });
  tooltip.update();
  expect(said()).toBe('Moved again');
  point(second); // a target that was moved in the page hears of no leave
  expect(tooltip.isOpen).toBe(false);
  // Without a box the target measures 0 by 0, so `#appear` gives up when the 750 ms are over.
  first.style.display = 'none';
  tooltip.t_setContent(over(first), { t_target: first, t_html: 'x', checkVisibility: true });
  vi.advanceTimersByTime(1000);
  expect(tooltip.isOpen).toBe(false);
});

test('a tooltip with a link waits for the pointer, also if that crosses another target on its way', () => {
  const [first, second] = [row().el, row().el];
  const tooltip = new Tooltip();
  roots.push(tooltip);
  const enter = (t_target: Element, t_html: Markup) => {
    const event = new MouseEvent('mouseover', { bubbles: true });
    t_target.dispatchEvent(event); // gives it its target
    tooltip.t_setContent(event, { t_target, t_html });
  };
  enter(first, html`<a href="https://x.org">Join</a>`);
  vi.advanceTimersByTime(750);
  point(first, 'pointerleave');
  // The 300 ms for the way to the link are running, so this request is kept as `#next`; entering
  // the tooltip then drops it and stops the timer.
  enter(second, 'Lunch');
  point(tooltip.el, 'pointerenter');
  vi.advanceTimersByTime(2000);
  expect(said()).toBe('Join');
  point(tooltip.el, 'pointerleave');
  expect(said()).toBe(undefined);
});
