/*
 * Checks in a real page how long each text stays, which repeats are dropped and where the box
 * hangs. Fake time lets the first tests meet a delay to the millisecond; the last one measures
 * real layout and goes back to real time. The box is found by its id, so none may be left behind
 * for the next test.
 */
import '../../../styles/client.css';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Component } from '../../../../ui/Component.ts';
import { addRoot } from '../../../../ui/query.ts';
import { StatusNotifier } from './StatusNotifier.ts';

class Bar extends Component {
  static override readonly alias: string = 'navigationbar';
}

let notifier: StatusNotifier;
beforeEach(() => {
  vi.useFakeTimers();
  notifier = new StatusNotifier();
});
afterEach(() => {
  document.getElementById('statusNotifier')?.remove();
  vi.useRealTimers();
});

const box = () => document.querySelector<HTMLElement>('#statusNotifier .statusContent');
const isShown = () => document.getElementById('statusNotifier')?.classList.contains('shown');

// ten characters each: two and a half seconds
const long = (name: string | undefined) => name?.padEnd(10, '.');

// A new text is compared with the next one waiting, or with the one shown if none waits. While b
// and c wait, another b is dropped, but another c is queued.
test.each([
  ['the same one five times', ['a', 'a', 'a', 'a', 'a'], ['a']],
  ['one that is due next', ['a', 'b', 'c', 'b', 'c', 'a'], ['a', 'b', 'c', 'c', 'a']],
  ['nothing', ['', undefined], []],
])('of %s each is told when the one before has had its time', (_, messages, expected) => {
  // An empty text stays empty here; padded, it would become ten dots and be shown.
  for (const message of messages) notifier.notify(message && long(message));
  const seen = [];
  while (isShown()) {
    seen.push(box()?.textContent);
    vi.advanceTimersByTime(2499);
    expect(box()?.textContent).toBe(seen.at(-1));
    vi.advanceTimersByTime(1);
  }
  expect(seen).toEqual(expected.map(long));
  vi.advanceTimersByTime(500);
  expect(box()?.textContent ?? '').toBe('');
});

test('long texts have 15 seconds, and what comes while the box leaves is shown', () => {
  // 2000 + 50 × 300 would be 17,000 ms, so the limit of 15,000 applies.
  notifier.notify('x'.repeat(300));
  vi.advanceTimersByTime(14_999);
  expect(isShown()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(isShown()).toBe(false);
  notifier.notify('next');
  // Longer than the 500 ms after which a box that has left is emptied: the new text must have
  // cancelled that.
  vi.advanceTimersByTime(600);
  expect([isShown(), box()?.textContent]).toEqual([true, 'next']);
});

test('the box hangs from the top bar, wherever that goes, and is no obstacle', async () => {
  vi.useRealTimers();
  notifier.notify('early');
  expect(document.getElementById('statusNotifier')?.getBoundingClientRect().top).toBe(0);
  document.getElementById('statusNotifier')?.remove();

  const strip = document.createElement('div');
  document.body.prepend(strip);
  const bar = new Bar({ height: 50 }).mount(document.body, strip.nextSibling);
  addRoot(bar);
  notifier = new StatusNotifier();
  notifier.notify('Saved');
  const top = () => document.getElementById('statusNotifier')?.getBoundingClientRect().top;
  expect(top()).toBe(50);
  // The bar keeps its size and is only moved: 46 + 50 = 96.
  strip.style.height = '46px';
  await expect.poll(top).toBe(96);
  expect(document.elementFromPoint(innerWidth / 2, 100)?.closest('#statusNotifier')).toBeNull();
  // a phone shows an open item without that bar
  const tools = document.createElement('div');
  tools.role = 'toolbar';
  tools.innerHTML = '<button class="previewBack" style="height: 30px"></button>';
  tools.hidden = true;
  strip.before(tools);
  notifier.notify('Sent');
  bar.hide();
  tools.hidden = false;
  await expect.poll(top).toBe(tools.getBoundingClientRect().bottom);
  tools.remove();
  bar.destroy();
  strip.remove();
});
