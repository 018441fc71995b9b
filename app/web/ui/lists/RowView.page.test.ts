/*
 * Mounts real lists in the page and drives them through their store and through dispatched mouse
 * and key events, then compares row texts, classes, scroll positions and logs. It needs a browser
 * with layout, since heights, hit testing and computed styles are read. Timers are faked, so
 * changes gathered in a burst, delayed scrolling and the load mask move on only when a test
 * advances the clock. Most tests build their view through one helper and leave it in a shared
 * array, from which it is destroyed after the test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../webmail/styles/client.css';
import { html } from '../render.ts';
import { AbstractItemList } from './AbstractItemList.ts';
import { MemoryList } from './ListData.ts';
import { RowCommands } from './RowCommands.ts';
import { RowView, type RowViewConfig } from './RowView.ts';
import { SingleView } from './SingleView.ts';

interface Person {
  id: string;
  index?: number;
  name: string;
}

const people = (count: number): Person[] =>
  Array.from({ length: count }, (_, n) => ({ id: `p${n}`, name: `Name ${n}` }));

const views: { destroy(): void }[] = [];
beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // Emptying the array while reading it lets the next test start with none. The views go while the
  // timers are still faked, so what they cancel belongs to the same clock that started it.
  for (const view of views.splice(0)) view.destroy();
  vi.useRealTimers();
});

/**
 * The config is spread last, so a test can replace the store, the height or the row markup, and an
 * explicit undefined takes the default height away.
 */
function show(count: number, config: RowViewConfig<Person> = {}) {
  const store = new MemoryList(people(count));
  const drawn: string[] = [];
  const view = new RowView<Person>({
    store,
    height: 200,
    row: (person) => {
      drawn.push(person.id);
      return html`<i class="bead"></i><b>${person.name}</b>`;
    },
    ...config,
  });
  views.push(view);
  view.mount(document.body);
  // The first drawing is forgotten, so that a test sees only the rows drawn after mounting.
  drawn.length = 0;
  // Dispatches the three events of a press in their natural order. A missing target is passed over
  // silently, so a wrong selector shows up only in what the test expects afterwards.
  const press = (target: Element | undefined | null, keys: MouseEventInit = {}) => {
    for (const name of ['mousedown', 'mouseup', 'click']) {
      target?.dispatchEvent(new MouseEvent(name, { bubbles: true, cancelable: true, ...keys }));
    }
  };
  const texts = () => view.getNodes().map((node) => node.textContent);
  return { drawn, press, store, texts, view };
}

// The limit is a third of the rows, but at least 1, and must be exceeded. Of 30 rows, 10 are drawn
// singly, while 11 cause a refresh that draws all 30. Of 2 rows the limit is 1, so the second
// change already draws both. A blocked view stays with single rows, hence 11 draws and no refresh.
test.each([
  [30, 10, false, 10, 0],
  [30, 11, false, 30, 1],
  [30, 11, true, 11, 0],
  [2, 1, false, 1, 0],
  [2, 2, false, 2, 1],
])('of %i rows %i change in one burst (blocked: %s): %i are drawn', (count, changed, isBlocked, draws, refreshes) => {
  const { drawn, store, view } = show(count);
  let refreshed = 0;
  view.on('refresh', () => refreshed++);
  view.blockRefresh(isBlocked);
  for (const person of store.getRange(0, changed - 1)) store.changed(person, 'name');
  // The second round hits records that are waiting already. They are kept by id, so the number of
  // updates that is held against the limit doesn't double.
  for (const person of store.getRange(0, changed - 1)) store.changed(person, 'name');
  expect(drawn).toEqual([]);
  vi.advanceTimersByTime(1);
  expect([drawn.length, refreshed]).toEqual([draws, refreshes]);
});

test('changes of one record are drawn once, after the others, with all names', () => {
  const seen: string[] = [];
  class Noting extends RowView<Person> {
    protected override updateRow(person: Person, names: readonly string[]): void {
      seen.push(`${person.id} ${names}`);
    }
  }
  const store = new MemoryList(people(30));
  const view = new Noting({ store });
  views.push(view);
  const [first, second] = store.getRange();
  // The view isn't rendered yet, so this change is dropped: the first drawing shows the record as
  // it is anyway.
  store.changed(first, 'lost');
  view.mount(document.body);
  store.changed(first, 'isSeen');
  store.changed(second, 'name');
  // This takes p0 out of the queue and puts it behind p1. Its names are merged as a set in order
  // of arrival: isSeen, then isFlagged, and the repeated isSeen adds nothing.
  store.changed(first, 'isFlagged', 'isSeen');
  vi.advanceTimersByTime(1);
  expect(seen).toEqual(['p1 name', 'p0 isSeen,isFlagged']);
});

test('records come, go and move: each keeps its row, with the field that is open in it', () => {
  const { drawn, store, texts, view } = show(3);
  const field = document.createElement('input');
  // The field is put into the row by hand, not by its markup. It survives only if the element
  // itself is kept and moved, and keeps the focus only if that element never leaves the page on
  // the way.
  view.getNode(1)?.append(field);
  field.focus();
  store.insert(0, { id: 'new', name: 'New' });
  expect([texts(), drawn]).toEqual([['New', 'Name 0', 'Name 1', 'Name 2'], ['new']]);
  store.remove(store.getRange(1, 1));
  // After the removal of Name 0 the store holds New, Name 1, Name 2. The range is copied before it
  // is reversed, because reversing works in place.
  store.loadRecords([...store.getRange()].reverse());
  expect(texts()).toEqual(['Name 2', 'Name 1', 'New']);
  expect(document.activeElement).toBe(field);
});

test('a row follows its record through a new id', () => {
  const { store, texts, view } = show(3);
  const [first] = store.getRange();
  const row = view.getNode(first);
  view.selection.select(first);
  Object.assign(first, { id: 'from server', name: 'Saved' });
  store.changed(first, 'name');
  // The selection moves on before the burst is drawn, so the old row has to lose its classes at a
  // moment when its record has the new id already.
  view.selection.select(1);
  vi.advanceTimersByTime(1);
  expect([texts()[0], view.getNode(first), row?.className]).toEqual(['Saved', row, 'listRow']);
});

test('marks and selection outlive redraws, and ids may repeat', () => {
  const { store, view } = show(3);
  view.addRowCls(1, 'openCtxMenu');
  view.selection.select(2);
  // These are new objects with the old ids: marks are kept by id, and the selection finds its
  // records again by id.
  store.loadRecords(people(3));
  expect(view.getNodes().map((node) => node.className)).toEqual([
    'listRow',
    'listRow openCtxMenu',
    'listRow selected focused',
  ]);
  view.removeRowCls(1, 'openCtxMenu');
  expect(view.getNode(1)?.className).toBe('listRow');
  const twins = ['a', 'b'].map((name) => ({ id: '', name }));
  store.loadRecords(twins);
  expect(view.getNodes().map((node) => node.textContent)).toEqual(['a', 'b']);
  // With an id shared by two records, only the record itself can tell which row is meant.
  expect(view.getNode(twins[1])?.textContent).toBe('b');
});

test('presses select, unless somebody refuses; small things in a row have commands of their own', () => {
  const { press, view } = show(3);
  const log: string[] = [];
  const panel = new AbstractItemList<Person>({ view });
  // Put before the view, so that the panel is destroyed first.
  views.unshift(panel);
  panel.mount(document.body);
  panel.on('selectionchange', (_, records) => log.push(`selected ${records.map(({ id }) => id)}`));
  panel.on('itemclick', (_, { id }) => log.push(`click ${id}`));
  new RowCommands(view, { bead: 'read' }, ({ id }, command) => log.push(`${command} ${id}`));
  press(view.getNode(1)?.querySelector('b'));
  press(view.getNode(2)?.querySelector('.bead'));
  // The button goes down on the bead but comes up elsewhere in the row, and no click follows:
  // neither a command nor a selection may come of it.
  view
    .getNode(0)
    ?.querySelector('.bead')
    ?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  view.getNode(0)?.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  // A press of the secondary button selects nothing, yet its click is reported: this is the second
  // "click p2" in the log. The press on the ground after it adds nothing.
  press(view.getNode(2), { button: 2 });
  press(view.el);
  // From here on the refusal keeps p0 from being selected, but its click still arrives.
  panel.on('beforeitemmousedown', () => false);
  press(view.getNode(0));
  expect(log).toEqual(['selected p1', 'click p1', 'read p2', 'click p2', 'click p2', 'click p0']);
});

test('the key for menus means the row that the keys have reached', () => {
  const { view } = show(3);
  const log: string[] = [];
  view.on('itemcontextmenu', (_, { id }, __, ___, event) => {
    log.push(id);
    event.preventDefault();
  });
  view.on('containercontextmenu', () => log.push('ground'));
  const ask = (init: MouseEventInit) => {
    const event = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, ...init });
    view.el.dispatchEvent(event);
    return event.defaultPrevented;
  };
  view.selection.select(1);
  // Both events hit the list itself, not a row. Button -1 stands for the keyboard and is taken to
  // the selected p1, whose listener prevents the default; button 2 means the ground. The log is
  // read last, after both calls have filled it.
  expect([ask({ button: -1 }), ask({ button: 2 }), log]).toEqual([true, false, ['p1', 'ground']]);
});

test('lists come and go without a trace', () => {
  const store = new MemoryList(people(50));
  const count = () => document.querySelectorAll('*').length;
  const before = count();
  for (let round = 0; round < 100; round++) {
    const view = new RowView<Person>({ store, isVirtual: round % 2 === 0, row: ({ name }) => name, height: 100 });
    view.mount(document.body).selection.select(3);
    // Leaves a burst waiting at the moment the view is destroyed.
    store.changed(store.getRange()[0]);
    view.destroy();
  }
  const draws = vi.fn();
  const last = new RowView<Person>({ store, row: draws });
  last.mount(document.body).destroy();
  // Mounting has drawn rows, so the count starts again here; a draw after this would come from a
  // listener or timer that outlived the view.
  draws.mockClear();
  store.loadRecords(people(3));
  vi.runAllTimers();
  expect([count(), draws.mock.calls.length]).toEqual([before, 0]);
});

test('a hidden list misses nothing and comes back where it was', () => {
  const { drawn, store, texts, view } = show(100);
  view.setScrollTop(500);
  view.hide();
  store.insert(100, { id: 'new', name: 'New' });
  store.changed(store.getRange()[0]);
  vi.advanceTimersByTime(1);
  expect(drawn).toEqual([]);
  view.show();
  expect([texts().at(-1), view.el.scrollTop]).toEqual(['New', 500]);
});

test('of two nested things the first in the table is meant', () => {
  const log: string[] = [];
  const view = new SingleView<Person>({
    content: ({ name }) => html`<p class="outer"><i class="inner">${name}</i></p>`,
    clicks: { inner: () => log.push('inner'), outer: (_, __, { id }) => log.push(`outer ${id}`) },
  });
  views.push(view);
  view.mount(document.body).setModel(people(1)[0]);
  view.el.querySelector('i')?.click();
  view.el.querySelector('p')?.click();
  expect(log).toEqual(['inner', 'outer p0']);
  view.setModel(undefined);
  expect(view.el.textContent).toBe('');
});

test('keys bring the row into view, and a scrolled list stays where it is over a redraw', () => {
  const { store, view } = show(100);
  view.focus();
  const key = (name: string) => view.el.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true }));
  key('End');
  // Scrolling to the focused row waits for a timer of 1 ms, so nothing has moved yet.
  expect(view.el.scrollTop).toBe(0);
  vi.advanceTimersByTime(1);
  const end = view.el.scrollHeight - view.el.clientHeight;
  expect(view.el.scrollTop).toBe(end);
  expect(document.getElementById(view.el.getAttribute('aria-activedescendant') ?? '')).toBe(view.getNode(99));
  store.loadRecords(people(100));
  expect([view.el.scrollTop, document.activeElement]).toEqual([end, view.el]);
  // Counts for one redraw only; without it, the reload above kept the position.
  view.clearSavedScroll();
  store.loadRecords(people(100));
  expect(view.el.scrollTop).toBe(0);
});

test('the ring around a row shows while people move by keys, and not when they use the mouse', () => {
  const { press, view } = show(3);
  // The index of the first row with a computed shadow, or -1 when none has one; this depends on
  // the imported styles.
  const ring = () => view.getNodes().findIndex((node) => getComputedStyle(node).boxShadow !== 'none');
  view.focus(); // which looks like the work of keys, since no mouse was used before
  view.selection.select(0);
  expect(ring()).toBe(-1);
  view.el.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }));
  expect(ring()).toBe(1);
  view.getNode(2)?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  press(view.getNode(2));
  expect([ring(), view.selection.isSelected(2)]).toEqual([-1, true]);
});

test('an empty list says so in words once nothing more can come, and a loading one takes no press', async () => {
  class Loading extends MemoryList<Person> {
    loads = true;
    override isLoading() {
      return this.loads;
    }
  }
  const store = new Loading();
  const view = new RowView<Person>({ store, emptyText: 'No people', height: 200 });
  views.push(view);
  view.mount(document.body);
  const said = () => [...view.el.querySelectorAll('.emptyText:not([hidden]), .maskMsg')].map((one) => one.textContent);
  // The mask covers the list at once and catches presses, but says nothing until the load has
  // lasted a while. The empty text stays away too, since records may still come.
  expect([said(), document.elementFromPoint(50, 50)?.className]).toEqual([[], 'mask']);
  vi.advanceTimersByTime(250);
  expect(said()).toEqual(['Loading…']);
  store.loads = false; // given up, without an event
  vi.advanceTimersByTime(300);
  expect(said()).toEqual(['No people']);
  store.on('beforeload', () => false);
  // A listener refuses the load, so it ends before it began. The mask must be gone after one
  // microtask, without any advance of the clock.
  store.loads = store.ask('beforeload', store, undefined);
  await Promise.resolve();
  expect(document.elementFromPoint(50, 50)?.className).not.toBe('mask');
  store.loadRecords(people(1));
  expect(said()).toEqual([]);
});

test('the list is as high as its first rows', () => {
  // The undefined height overrides the helper's 200, leaving the height to the rows: 4 of 10 at
  // first, then both of the 2 that remain after the reload.
  const { store, view } = show(10, { height: undefined, maxVisibleRows: 4 });
  const row = view.getNode(0)?.offsetHeight ?? 0;
  expect(view.el.offsetHeight).toBe(4 * row);
  store.loadRecords(people(2));
  expect(view.el.offsetHeight).toBe(2 * row);
});
