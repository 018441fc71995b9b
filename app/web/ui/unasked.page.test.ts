/*
 * Checks, in a page with real layout, which row or button a press means right after rows have
 * moved without the user's doing, and which once the reaction time of 500 ms is over. Most tests
 * fill a `RowView` from a `MemoryList`, change the store through `changeUnasked` or
 * `finishRemoval`, and then look up or press a point on the screen. Two clocks are in play: the
 * hold on buttons ends by a timer, which the tests fake, while the memory of where rows stood
 * compares the time stamps of events, for which the pressing tests go back to real timers.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { Component } from './Component.ts';
import { FloatingPanel } from './floating/FloatingPanel.ts';
import { MemoryList } from './lists/ListData.ts';
import { RowCommands } from './lists/RowCommands.ts';
import { RowView } from './lists/RowView.ts';
import { child, html } from './render.ts';
import { changeUnasked, finishRemoval, holdBack } from './unasked.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** What a press in the middle of an element hits: that element, or one around it. */
function hitAt(element: Element | null | undefined): Element | null {
  // Without an element all four numbers are 0, so the point looked up is the corner of the window.
  const { height = 0, left = 0, top = 0, width = 0 } = element?.getBoundingClientRect() ?? {};
  return document.elementFromPoint(left + width / 2, top + height / 2);
}

// The last column tells what is hit at once and after 500 ms. Only rows that stood there before
// and have moved cause a hold, so an arrival below leaves the buttons working.
test.each([
  ['an arrival above', true, (rows: MemoryList) => rows.insert(0, { id: 'new' }), ['row', 'button']],
  ['an arrival below', true, (rows: MemoryList) => rows.add({ id: 'new' }), ['button', 'button']],
  [
    'a row that another client has removed',
    true,
    (rows: MemoryList) => rows.remove(rows.getRange(0, 0)),
    ['row', 'button'],
  ],
  [
    'a row that the user has removed',
    false,
    (rows: MemoryList) => rows.remove(rows.getRange(0, 0)),
    ['button', 'button'],
  ],
])('%s: what a press on the bin of a row hits, at once and later', (_, isUnasked, change, hits) => {
  const store = new MemoryList([{ id: 'a' }, { id: 'b' }, { id: 'c' }]);
  const view = new RowView({ store, row: () => html`<button class="bin">Delete</button>` });
  view.mount(document.body, document.body.firstChild);
  if (isUnasked) changeUnasked(() => change(store));
  else change(store);
  // The second row is looked up anew each time, as another one stands there after the change: with
  // "new" on top it is "a", and with "a" gone it is "c".
  const hit = () => (hitAt(view.getNodes()[1]?.querySelector('.bin'))?.matches('.bin') ? 'button' : 'row');
  const atOnce = hit();
  expect(view.getNodes()[1]?.contains(hitAt(view.getNodes()[1]))).toBe(true); // it can be selected
  // Exactly the reaction time, at which the timer of `holdBack` takes the mark off the list.
  vi.advanceTimersByTime(500);
  expect([atOnce, hit()]).toEqual(hits);
  view.destroy();
});

test.each(['the list', 'a pane around it'])(
  'where %s scrolls, rows that move out of sight leave its buttons alone, and one that comes into sight does not',
  (scroller) => {
    const store = new MemoryList(['a', 'b', 'c', 'd', 'e'].map((id) => ({ id })));
    const view = new RowView({ store, row: () => html`<p style="height: 20px; margin: 0"></p>` });
    const pane = document.body.appendChild(document.createElement('div'));
    view.mount(pane);
    onTestFinished(() => {
      view.destroy();
      pane.remove();
    });
    // The search for a clipping edge starts at the list itself and goes up through its parents, so
    // both places have to count.
    (scroller === 'the list' ? view.el : pane).style.cssText = 'height: 40px; overflow: auto';
    const isHeldWithout = (id: string) => {
      changeUnasked(() => store.remove([store.getById(id) ?? expect.unreachable()]));
      return view.el.querySelector('[data-unasked]') !== null;
    };
    // The order matters, as the mark of a hold stays while the faked clock stands still. Of rows
    // 20 px high, "a" and "b" fill the 40 px. Without "c", "d" moves from 60 to 40, still below
    // the edge; without "b", it moves from 40 to 20 and comes into sight.
    expect(['c', 'b'].map(isHeldWithout)).toEqual([false, true]);
  },
);

/** Three rows, and a press on the middle of their places. It gives what was clicked, and what was selected then. */
function pressable() {
  vi.useRealTimers();
  const store = new MemoryList([{ id: 'a' }, { id: 'b' }, { id: 'c' }]);
  const view = new RowView({ store, row: ({ id }) => html`<p>${id}</p>` });
  view.mount(document.body, document.body.firstChild);
  onTestFinished(() => view.destroy());
  // Measured once, before any change, so each press goes to the place where "b" stood at first,
  // whatever is there by then.
  const { left = 0, top = 0 } = view.getNodes()[1]?.getBoundingClientRect() ?? {};
  const clicked: unknown[] = [];
  // The selection is noted during the event, which proves that the pressed row is already selected
  // when listeners hear of the click.
  view.on('itemclick', (_view, { id }) => clicked.push([id, view.selection.getSelection().map((one) => one.id)]));
  const press = (delay = 0, detail = 1) => {
    const before = clicked.length;
    const target = document.elementFromPoint(left + 5, top + 5);
    for (const type of ['mousedown', 'mouseup', 'click']) {
      const event = new MouseEvent(type, { bubbles: true, clientX: left + 5, clientY: top + 5, detail });
      // The delay is written into the event instead of waited for. `timeStamp` has only a getter
      // on the prototype, so a property of the event's own has to cover it.
      target?.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: performance.now() + delay }));
    }
    // Undefined if the press has led to no `itemclick`.
    return clicked[before];
  };
  return { press, store };
}

// The columns after the change are the row meant at once, the one meant later, and whether the
// change goes through `finishRemoval`. If "b" goes unasked, a press at once means nothing, as its
// row is gone; if the user has removed it, "c" is meant straight away.
test.each<[string, (rows: MemoryList) => void, string | undefined, string, boolean?]>([
  ['an arrival', (rows: MemoryList) => rows.insert(0, { id: 'new' }), 'b', 'a'],
  [
    'another order',
    (rows: MemoryList) => rows.loadRecords(['b', 'a', 'c'].flatMap((id) => rows.getById(id) ?? [])),
    'b',
    'a',
  ],
  ['the end of that row', (rows: MemoryList) => rows.remove(rows.getRange(1, 1)), undefined, 'c'],
  ['the end of that row by the user himself', (rows: MemoryList) => rows.remove(rows.getRange(1, 1)), 'c', 'c', true],
  [
    'the end of a row above by the user himself',
    (rows: MemoryList) => rows.remove(rows.getRange(0, 0)),
    'b',
    'c',
    true,
  ],
])(
  'a press right after %s means the row that stood there, if it can, and later the one that stands there',
  (_, change, atOnce, later, isRemoval = false) => {
    const { press, store } = pressable();
    (isRemoval ? finishRemoval : changeUnasked)(() => change(store));
    expect([press(), press(500)]).toEqual([atOnce, later].map((id) => id && [id, [id]]));
  },
);

test.each([
  ['stands elsewhere in the row that has come there', 'box'],
  ['is missing in the row that has come there', 'flag'],
  ['shows only under the pointer', 'bin'],
])('a press right after an arrival means the small thing that the user saw there, also if it %s', (_, thing) => {
  vi.useRealTimers();
  const store = new MemoryList([{ id: 'a' }, { id: 'b' }]);
  const done: string[] = [];
  const view = new RowView({
    store,
    // The things lie 20 px apart. Where "a" has its bin, the new row has its box, so a press taken
    // at face value would do the wrong thing to the wrong row.
    row: ({ id }) =>
      id === 'new'
        ? html`<i></i><i></i><i class="box"></i>`
        : html`<i class="box"></i><i class="flag"></i><i class="bin"></i>`,
    clicks: { box: (_element, _event, { id }) => done.push(`box ${id}`) },
  });
  new RowCommands(view, { bin: 'bin', flag: 'flag' }, ({ id }, command) => done.push(`${command} ${id}`));
  const style = document.createElement('style');
  style.textContent = `.listRow > i { display: inline-block; width: 20px; height: 20px }
    .listRow:not(:hover, [data-pointed]) > .bin { display: none }`;
  view.mount(document.body, document.body.firstChild);
  view.el.append(style);
  onTestFinished(() => view.destroy());

  const row = view.getNodes()[0];
  // A bin that isn't displayed has no box to measure. The attribute goes again before the change,
  // so that `partSeenAt` has to show the bin by itself.
  row?.setAttribute('data-pointed', '');
  const { left = 0, top = 0 } = row?.querySelector(`.${thing}`)?.getBoundingClientRect() ?? {};
  row?.removeAttribute('data-pointed');
  changeUnasked(() => store.insert(0, { id: 'new' }));
  const place = { bubbles: true, clientX: left + 10, clientY: top + 10 };
  const target = document.elementFromPoint(place.clientX, place.clientY);
  for (const type of ['mousedown', 'mouseup', 'click']) target?.dispatchEvent(new MouseEvent(type, place));
  expect(done).toEqual([`${thing} a`]);
});

test('a press right after two rows have gone, one after the other, means the row that has come there', () => {
  const { press, store } = pressable();
  store.add({ id: 'd' });
  // After the first removal "c" stands in the pressed place, and after the second "d" does. "b" is
  // struck from the remembered places as it goes, which leaves "c" as the first row seen there.
  for (let count = 0; count < 2; count++) finishRemoval(() => store.remove(store.getRange(0, 0)));
  expect(press()).toEqual(['c', ['c']]);
});

test('the second press of a double click means the row of the first', () => {
  const { press, store } = pressable();
  changeUnasked(() => store.insert(0, { id: 'new' }));
  // By its time alone the second press, 600 ms after the arrival, would mean "a". Its `detail` of
  // 2 ties it to the first.
  expect([press(400), press(600, 2)]).toEqual([
    ['b', ['b']],
    ['b', ['b']],
  ]);
});

// A click where no remembered row lay and a letter both make the page forget the old places; a
// modifier alone changes nothing and keeps them.
test.each([
  [
    'a click elsewhere',
    'a',
    () => document.body.dispatchEvent(new MouseEvent('click', { clientY: 500, bubbles: true })),
  ],
  ['a letter', 'a', () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'x', bubbles: true }))],
  ['Shift', 'b', () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Shift', bubbles: true }))],
])('after %s of the user, a press right after an arrival means "%s"', (_, meant, act) => {
  const { press, store } = pressable();
  changeUnasked(() => store.insert(0, { id: 'new' }));
  // Only after the change, as the listeners that forget are added when rows have moved.
  act();
  expect(press()).toEqual([meant, [meant]]);
});

test('a list that draws itself at the end of the turn is held back, too', () => {
  const makeRow = () => Object.assign(document.createElement('p'), { role: 'listitem', textContent: 'Row' });
  class List extends Component {
    rows = [makeRow()];
    protected override template() {
      return html`${this.rows.map((row) => child(row))}`;
    }
  }
  const list = new List();
  list.mount(document.body, document.body.firstChild);
  changeUnasked(() => {
    // The old row keeps its element, by which its move is recognised.
    list.rows = [makeRow(), ...list.rows];
    list.requestUpdate();
  });
  // Asked in the same turn: `changeUnasked` redraws before it measures, or the row would seem not
  // to have moved.
  expect(list.el.matches('[data-unasked]')).toBe(true);
  list.destroy();
});

test('an arrival below holds nothing back while rows still slide to where the user has moved them', () => {
  const store = new MemoryList([{ id: 'a' }, { id: 'b' }, { id: 'c' }]);
  const view = new RowView({ store, row: () => html`<button>Delete</button>` });
  view.mount(document.body, document.body.firstChild);
  const slide = { transform: ['translateY(40px)', 'none'] };
  const move = () => view.getNodes()[0]?.animate(slide, 10_000);
  move();
  const isHeld = () => view.el.querySelector('[data-unasked]') !== null;
  changeUnasked(() => store.add({ id: 'new' }));
  const before = isHeld();
  // This starts another animation on the row. The one from before the change was the same before
  // and after, and so didn't count as a move.
  changeUnasked(move);
  expect([before, isHeld()]).toEqual([false, true]);
  view.destroy();
});

test('a pop-up that nobody has opened takes the press from what it covers, and does nothing with it', () => {
  const popup = new FloatingPanel();
  const content = popup.contentEl.appendChild(document.createElement('button'));
  content.style.cssText = 'width: 200px; height: 100px';
  popup.showAt([20, 20]);
  holdBack(popup.el);
  // The panel itself is hit, neither its button nor the page below.
  expect(hitAt(content)).toBe(popup.el);
  vi.advanceTimersByTime(500);
  expect(hitAt(content)).toBe(content);
  popup.destroy();
});
