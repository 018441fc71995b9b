/*
 * Sends synthetic touch events to the second row of a small list and checks what comes of them:
 * taps and offsets from T_TouchController, right clicks from TouchAndHoldController. Each test
 * gets a fresh list whose item events are noted in `heard`. Timers are faked, so a hold lasts
 * exactly as long as the test advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MemoryList } from '../lists/ListData.ts';
import { RowView } from '../lists/RowView.ts';
import { T_TouchController } from './T_TouchController.ts';
import { HOLD_TIME, TouchAndHoldController } from './TouchAndHoldController.ts';

let list: RowView;
let heard: string[];

beforeEach(() => {
  const store = new MemoryList([{ id: 'first' }, { id: 'second' }]);
  list = new RowView({ store, row: ({ id }) => id, height: 200 }).mount(document.body, document.body.firstChild);
  list.refresh();
  heard = [];
  for (const name of ['itemclick', 'itemcontextmenu'] as const)
    list.on(name, (_, { id }) => heard.push(`${name} ${id}`));
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  list.destroy();
});

const row = () => list.el.querySelectorAll('.listRow')[1];

/** `fingers` are those on the surface after the event; the first one is `x` pixels from where it began. */
function touch(type: string, { fingers = type === 'start' || type === 'move' ? 1 : 0, time = 0, x = 0 } = {}): Event {
  const { left, top } = row().getBoundingClientRect();
  const all = [0, 1, 2].map((identifier) => ({ identifier, clientX: left + 5 + x, clientY: top + 5 }));
  const event = new Event(`touch${type}`, { bubbles: true, cancelable: true });
  // `timeStamp` is a read-only getter of Event, so an own property has to cover it.
  Object.defineProperty(event, 'timeStamp', { value: time });
  // The first finger is always the one that changed. With `fingers: 2`, `touches` holds
  // identifiers 0 and 1; after a lift it is empty, and only `changedTouches` tells the position.
  row().dispatchEvent(Object.assign(event, { touches: all.slice(0, fingers), changedTouches: all.slice(0, 1) }));
  return event;
}
const mouse = (type: string) => row().dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true }));

test.each([
  { fingers: 1, end: 'end', time: 150, taps: ['single'] },
  { fingers: 1, end: 'end', time: 400, taps: [] },
  { fingers: 1, end: 'cancel', time: 150, taps: [] },
  { fingers: 2, end: 'end', time: 150, taps: ['double'] },
  { fingers: 3, end: 'end', time: 150, taps: [] },
])('$fingers fingers, $end after $time ms: $taps', ({ end, fingers, taps, time }) => {
  const tracker = list.own(
    new T_TouchController({
      t_element: list.el,
      t_onSingleTap: () => heard.push('single'),
      t_onDoubleTap: () => heard.push('double'),
    }),
  );
  for (let down = 1; down <= fingers; down++) expect(touch('start', { fingers: down }).defaultPrevented).toBe(true);
  touch(end, { time, x: 300 });
  expect(heard).toEqual(taps);
  // The status can still be read after the lift: 300 pixels in 150 ms give a velocity of 2.
  expect(tracker.t_status).toMatchObject({ t_totalOffsetX: 300, t_duration: time, t_velocityX: 300 / time });
  touch('start', { time: 1000 });
  expect(tracker.t_status).toMatchObject({ t_isFirstTouch: true, t_startTime: 1000, t_maxFingers: 1 });
});

// 3 pixels lie within the tremble of 8, so the hold goes on. The system's own menu is swallowed
// and flushes the hold early; the full wait afterwards must not add a second one.
test.each([
  ['rests', () => touch('move', { x: 3 })],
  ['is also reported by the system', () => mouse('contextmenu')],
])('a finger that %s selects its row and opens one menu, without a click', (_, meanwhile) => {
  list.own(new TouchAndHoldController('.rowView'));
  expect(touch('start').defaultPrevented).toBe(false);
  meanwhile();
  vi.advanceTimersByTime(HOLD_TIME);
  mouse('contextmenu');
  touch('end');
  mouse('click');
  expect([heard, list.selection.getSelection()]).toMatchObject([['itemcontextmenu second'], [{ id: 'second' }]]);

  // No time has passed since the lift, so the echo has not run out: it is the new touch that lets
  // clicks through again.
  touch('start');
  touch('end');
  mouse('click');
  expect(heard.at(-1)).toBe('itemclick second');
});

test('a finger that rests on a grip is about to drag', () => {
  list.own(new TouchAndHoldController('.rowView'));
  row().innerHTML = '<span class="icon grip"></span>';
  touch('start');
  // Swallowed for its `pointerType`, though no hold has begun on the grip. The plain MouseEvent
  // below has none and reaches the list.
  row().dispatchEvent(new PointerEvent('contextmenu', { bubbles: true, pointerType: 'touch' }));
  vi.advanceTimersByTime(HOLD_TIME);
  expect(heard).toEqual([]);
  mouse('contextmenu');
  expect(heard).toEqual(['itemcontextmenu second']);
});

test.each([
  ['is lifted', () => touch('end')],
  ['swipes', () => touch('move', { x: 30 })],
  ['is cancelled', () => touch('cancel')],
  ['is joined by another', () => touch('start', { fingers: 2 })],
])('a finger that %s in time opens nothing', (_, meanwhile) => {
  list.own(new TouchAndHoldController('.rowView'));
  touch('start');
  // 700 ms pass here and 800 more after the interruption, so a hold that was not cancelled would
  // have fired.
  vi.advanceTimersByTime(HOLD_TIME - 100);
  expect(meanwhile().defaultPrevented).toBe(false);
  vi.advanceTimersByTime(HOLD_TIME);
  expect(heard).toEqual([]);
});
