/*
 * Drives a selection model with clicks, keys, reloads and removals, on a store and a view that
 * live in memory. `setUp` binds the three together and returns shortcuts; the tests then compare
 * the selected ids in their order, the focused id and the list of announced changes. Where a
 * reload matters, it is played as `loadRecords` with new objects of the same ids, followed by
 * `model.refresh()`.
 */
import { expect, test } from 'vitest';
import { changeUnasked } from '../unasked.ts';
import { MemoryList } from './ListData.ts';
import { RowSelectionModel } from './RowSelectionModel.ts';
import { SelectionModel, type SelectionView } from './SelectionModel.ts';

interface Row {
  id: string;
  index?: number;
  folderId?: string;
}

/**
 * The tests set these fields by hand to play another page, folder or filter.
 */
class Pages extends MemoryList<Row> {
  currentPage = 1;
  pageSize = 0;
  folder: string | undefined;
  listKey = '';
  /**
   * A new object at each call, so its id alone tells whether the folder is still the same.
   */
  getFolder() {
    return this.folder === undefined ? undefined : { id: this.folder };
  }
}

const rows = (...ids: (string | number)[]): Row[] => ids.map((id) => ({ id: String(id) }));
/**
 * The ids run from '0', so a row's id equals its index until something is removed: without row 2,
 * index 4 holds '5'.
 */
const upTo = (count: number) => rows(...Array.from({ length: count }, (_, n) => n));

class View implements SelectionView<Row> {
  rows = 20;
  /**
   * While unset, `getRowEdges` knows no edges, and the page keys are tested against `rows` alone.
   */
  heights: number[] | undefined;
  onRowSelect() {}
  onRowDeselect() {}
  onRowFocus() {}
  getRowsVisible() {
    return this.rows;
  }
  getVisibleHeight() {
    return 100;
  }
  /**
   * Edges are running sums: with heights 30, 30, 300 the row at index 2 reaches from 60 to 360.
   */
  getRowEdges(index: number) {
    const top = this.heights?.slice(0, index).reduce((sum, height) => sum + height, 0);
    return top === undefined ? undefined : { top, bottom: top + (this.heights?.[index] ?? 0) };
  }
}

/**
 * The list starts with nothing selected: `autoselect` takes effect at a `refresh()` or a removal,
 * not at `bind`. `config` is spread last and so can override it.
 */
function setUp(store = new Pages(upTo(10)), config = {}) {
  const view = new View();
  const model = new RowSelectionModel<Row>({ autoselect: true, ...config });
  model.bind(store, view);
  // One entry for each announcement, the ids joined by commas; an emptied selection gives ''.
  const changes: string[] = [];
  model.on('selectionchange', (_, records) => changes.push(records.map(({ id }) => id).join()));
  const ids = () => model.getSelection().map(({ id }) => id);
  const focused = () => model.getLastFocused()?.id;
  // Press and release together, because one of several selected rows is singled out at the
  // release. The index is looked up at the time of the click.
  const click = (index: number, keys: Partial<MouseEvent> = {}) => {
    const event = { button: 0, ctrlKey: false, shiftKey: false, ...keys } as MouseEvent;
    const record = store.getAt(index);
    if (record) model.press(record, event);
    model.release(event);
  };
  const key = (name: string, keys: Partial<KeyboardEvent> = {}) =>
    model.handleKey({ key: name, altKey: false, ctrlKey: false, shiftKey: false, ...keys } as KeyboardEvent);
  return { changes, click, focused, ids, key, model, store, view };
}

test('Shift ranges turn around the row where the first one began', () => {
  const { click, focused, ids } = setUp();
  click(2);
  click(5, { shiftKey: true });
  expect([ids(), focused()]).toEqual([['2', '3', '4', '5'], '5']);
  // The range still turns around row 2 and is now built upwards from it, hence the order 2, 1, 0.
  click(0, { shiftKey: true });
  expect([ids(), focused()]).toEqual([['2', '1', '0'], '0']);
  click(7);
  click(8, { shiftKey: true });
  expect(ids()).toEqual(['7', '8']);
  click(1, { ctrlKey: true });
  click(8, { ctrlKey: true });
  expect(ids()).toEqual(['7', '1']);
});

test('one of several selected rows is selected alone at the release, and keeps the others for a drag', () => {
  const { click, ids, model, store } = setUp();
  model.select(store.getRange(1, 3));
  const event = { button: 0 } as MouseEvent;
  model.press(store.getRange()[2], event);
  expect(ids()).toEqual(['1', '2', '3']);
  // The drag takes all three rows and uses up the press, so the release that follows doesn't
  // single out '2'.
  expect(model.startDrag(store.getRange()[2])).toHaveLength(3);
  model.release(event);
  expect(ids()).toEqual(['1', '2', '3']);
  click(2);
  expect(ids()).toEqual(['2']);
  click(4, { button: 2 });
  expect(ids()).toEqual(['2']);

  // This object is from before the reload. The drag must still find its row, by id.
  const [pressed] = store.getRange(2, 2);
  const loadAgain = () => {
    store.loadRecords(upTo(10));
    model.refresh();
  };
  loadAgain();
  expect(model.startDrag(pressed)).toEqual([store.getAt(2)]);
  model.select(1);
  model.selectRange(2, 3, true);
  expect(ids()).toEqual(['1', '2', '3']);
  model.press(store.getRange()[3], event);
  // The reload falls between press and release; the release must still know which row was pressed.
  loadAgain();
  model.release(event);
  expect(ids()).toEqual(['3']);
});

test.each([
  ['a row in the middle of page 2', 2, '53'],
  ['the last row of the page', 3, '52'],
])('%s is removed: its place is taken', (_, at, next) => {
  const store = new Pages();
  store.currentPage = 2;
  store.pageSize = 50;
  store.folder = 'in';
  const page = rows(50, 51, 52, 53).map((row) => ({ ...row, folderId: 'in' }));
  store.loadRecords(page);
  // `index` counts through the whole folder: page 2 of 50 rows begins at 50. Used as a place in
  // the store, 52 would lie far beyond its four rows.
  page.forEach((row, n) => {
    row.index = 50 + n;
  });
  const { changes, focused, ids, model } = setUp(store);
  model.select(page[at]);
  store.remove(page[at]);
  // Two announcements, the selection and its replacement: the empty state between them isn't
  // announced.
  expect([ids(), focused(), changes.length]).toEqual([[next], next, 2]);
});

test('a reload finds the selection again by id; another folder begins with its first row', () => {
  const { changes, focused, ids, model, store } = setUp();
  model.select([store.getRange()[1], store.getRange()[4]]);
  store.loadRecords(upTo(10));
  model.refresh();
  expect([ids(), focused()]).toEqual([['1', '4'], '4']);
  // `toBe`, since the selection must hold the newly loaded object and not the old one with the
  // same id.
  expect(model.getSelection()[0]).toBe(store.getAt(1));
  store.folder = 'other';
  store.loadRecords(rows('a', 'b'));
  model.refresh();
  expect([ids(), changes.at(-1)]).toEqual([['a'], 'a']);
  store.loadRecords([]);
  model.refresh();
  expect([ids(), changes.at(-1)]).toEqual([[], '']);
});

test('nothing takes the place of what a filter takes out', () => {
  const { ids, model, store } = setUp();
  // The key is set before the load, so that `refresh` sees the new filter together with its rows.
  const show = (listKey: string, ...shown: number[]) => {
    store.listKey = listKey;
    store.loadRecords(rows(...shown));
    model.refresh();
  };
  store.folder = 'in';
  show('all', 1, 2, 3);
  model.select(1);
  // The key has changed, so the missing '2' counts as filtered out and the selection stays empty,
  // also at the next load.
  show('unread', 1, 3);
  show('unread', 0, 1, 3); // an arrival
  expect(ids()).toEqual([]);
  model.select(2);
  // Under the same key the missing '3' counts as removed, so the list selects again, here its
  // first row.
  show('unread', 0, 1); // somebody else has removed it
  expect(ids()).toEqual(['0']);
  store.folder = 'other';
  // The folder is new but the rows are still the old ones. This refresh mustn't use up the fresh
  // start: '7' has to be selected once the rows arrive.
  model.refresh(); // the list still has to load
  show('other', 7, 8);
  expect(ids()).toEqual(['7']);
});

test.each([
  ['comes back selected', () => undefined, ['1', '2']],
  ['leaves the user where he is by now', (click: (index: number) => void) => click(4), ['6']],
  ['leaves the neighbour selected that the user has clicked', (click: (index: number) => void) => click(1), ['3']],
])('what the server refuses to remove %s', async (_, act, expected) => {
  const { click, ids, model, store } = setUp();
  const leaving = store.getRange(1, 2);
  model.select(leaving);
  // Plays a refusal: the rows go at once and are put back after a wait. The code up to the `await`
  // has run when `duringRemoval` returns, so '3' is already selected below.
  const removing = model.duringRemoval(async () => {
    store.remove(leaving);
    await Promise.resolve();
    store.insert(1, leaving);
  });
  expect(ids()).toEqual(['3']);
  // Acts while the removal is pending. Rows 1 and 2 are gone, so index 4 is '6' and index 1 is
  // '3'.
  act(click);
  await removing;
  expect(ids()).toEqual(expected);
});

test.each([
  ['others have', changeUnasked, []],
  ['the user has', (remove: () => void) => remove(), ['3']],
])('when %s removed the selected row, a command at once is meant for %j', (_, carryOut, expected) => {
  const { click, ids, model, store } = setUp();
  click(2);
  carryOut(() => store.remove(store.getRange(2, 2)));
  // `getMeant` differs from the selection: '3' is selected both times, but after a removal by
  // others a command would hit a row that the user hasn't chosen. His next click makes the two
  // agree again.
  expect([ids(), model.getMeant().map(({ id }) => id)]).toEqual([['3'], expected]);
  click(4);
  expect(model.getMeant().map(({ id }) => id)).toEqual(['5']);
});

test('what two quick removals leave in the list is selected when both are over', async () => {
  const { ids, model, store } = setUp();
  const [first, second] = store.getRange(1, 2);
  // Collects the resolvers, so that the test decides which removal ends first.
  const ends: (() => void)[] = [];
  const remove = (record: typeof first) =>
    model.duringRemoval(() => {
      store.remove(record);
      return new Promise<void>((resolve) => ends.push(resolve));
    });
  model.select(first);
  const removals = [first, second].map(remove);
  // The later removal ends first. As the other still runs, nothing is restored and '3' stays.
  ends[1]();
  await removals[1];
  expect(ids()).toEqual(['3']);
  store.insert(1, [first, second]); // the one load that both wait for
  ends[0]();
  await removals[0];
  expect(ids()).toEqual(['1', '2']);
});

test('a row taken out of the selection stays out when the list is drawn anew', () => {
  const { click, ids, model, store } = setUp();
  click(1);
  click(2, { ctrlKey: true });
  click(2, { ctrlKey: true });
  store.loadRecords(upTo(10));
  model.refresh();
  expect(ids()).toEqual(['1']);
  // Takes out the last selected row. Despite `autoselect` the reload leaves the selection empty,
  // as these are the same rows; unknown ids below bring the first row back.
  click(1, { ctrlKey: true });
  store.loadRecords(upTo(10));
  model.refresh();
  expect(ids()).toEqual([]);
  store.loadRecords(rows('of another folder'));
  model.refresh();
  expect(ids()).toEqual(['of another folder']);
});

test.each<[string, (list: ReturnType<typeof setUp>) => unknown, string[]]>([
  ['the list has selected at first', ({ model }) => model.refresh(), []],
  ['has taken the place of a removed row', ({ click, store }) => [click(2), store.remove(store.getRange(2, 2))], []],
  ['a search has found', ({ click, model }) => [click(2), model.select(3)], []],
  ['the user has clicked', ({ click }) => click(2), ['2']],
  ['he has reached by key', ({ key }) => key('ArrowDown'), ['0']],
  ['is left of his range', ({ click, model }) => [click(1), click(3, { shiftKey: true }), model.select(2)], ['2']],
  ['is remembered of him', ({ model, store }) => model.setSelection(store.getRange(1, 2), true), ['1', '2']],
])('Ctrl adds only to what the user has selected: what %s', (_, act, staying) => {
  for (const mark of ['click', 'key']) {
    const list = setUp();
    act(list);
    if (mark === 'click') list.click(8, { ctrlKey: true });
    else {
      // Ctrl+Space acts on the focused row, so the focus is put on the last one, which none of the
      // cases has selected.
      list.model.setLastFocused(list.store.getAt(list.store.getCount() - 1));
      list.key(' ', { ctrlKey: true });
    }
    // Drops the row that Ctrl has just added, so that what stayed remains.
    expect(list.ids().slice(0, -1)).toEqual(staying);
  }
});

test.each<[string, (store: Pages) => Row[]]>([
  ['has new records', () => rows(3, 6)],
  ['has the same ones', (store) => [...store.getRange(3, 3), ...store.getRange(6, 6)]],
])('a remembered selection is announced once the list is there, also when that %s', (_, remembered) => {
  // `setSelection` works silently; the one announcement comes with `refresh`, even if the objects
  // are the same before and after.
  const { changes, ids, model, store } = setUp();
  model.setSelection(remembered(store));
  expect([ids(), changes]).toEqual([['3', '6'], []]);
  model.refresh();
  expect(model.getSelection()).toEqual([store.getAt(3), store.getAt(6)]);
  expect(changes).toEqual(['3,6']);
});

test.each([
  [true, ['next']],
  [false, []],
])('a remembered row is gone from the list that opens, which selects by itself: %s', (selectsFirst, selected) => {
  class Selection extends RowSelectionModel<Row> {
    protected override selectsFirst() {
      return selectsFirst;
    }
  }
  const model = new Selection({ autoselect: true });
  const [first, gone, next] = rows('first', 'gone', 'next');
  // 'gone' carries its place, 1. After the reload 'next' stands there, and so it is selected
  // instead of 'first'.
  const store = new Pages([first, { ...gone, index: 1 }, next]);
  model.bind(store, new View());
  model.select(1);
  model.setSelection(model.getSelection());
  store.loadRecords([first, next]);
  model.refresh();
  expect(model.getSelection().map(({ id }) => id)).toEqual(selected);
});

test('a refusal keeps what it is about', () => {
  const { click, ids, model } = setUp();
  model.on('beforeselect', (_, { id }) => id !== '3');
  click(2);
  click(3);
  expect(ids()).toEqual(['2']);
  // The range covers 2 to 4; the refused '3' is left out and the rest goes through.
  click(4, { shiftKey: true });
  expect(ids()).toEqual(['2', '4']);
});

test('where one record is selected, a refused one leaves it in its place', () => {
  const { changes, click, ids, model } = setUp(undefined, { mode: 'SINGLE' });
  click(2);
  // Added after the first click, or '2' would have been refused too. The single entry in `changes`
  // shows that '2' wasn't deselected for a moment.
  model.on('beforeselect', () => false);
  click(3);
  expect([ids(), changes]).toEqual([['2'], ['2']]);
});

test('page keys move by one screenful, at least by one row', () => {
  const { focused, ids, key, model, store, view } = setUp(new Pages(upTo(100)));
  model.select(3);
  key('PageDown');
  expect(ids()).toEqual(['23']);
  model.select(95);
  key('PageDown');
  expect(ids()).toEqual(['99']);
  // With Ctrl the focus alone moves, from 99 by 20 rows to 79.
  key('PageUp', { ctrlKey: true });
  expect([ids(), focused()]).toEqual([['99'], '79']);

  store.loadRecords(upTo(6));
  // Now the heights decide, in a view 100 high. From row 0 two rows fit (60), a third would make
  // 360, so the key stops at 1. From 1 the tall row doesn't fit, but the key still moves by one.
  // From 5 upwards three rows fit (90), which leads to 3.
  view.heights = [30, 30, 300, 30, 30, 30];
  model.select(0);
  key('PageDown');
  expect(ids()).toEqual(['1']);
  key('PageDown');
  expect(ids()).toEqual(['2']);
  key('End');
  key('PageUp');
  expect(ids()).toEqual(['3']);
  // A view that shows no rows has no screenful to move by, so the key does nothing.
  view.rows = 0;
  key('PageUp');
  expect(ids()).toEqual(['3']);
});

test('keys select, extend, and with Ctrl move the focus alone', () => {
  const { focused, ids, key, model } = setUp();
  // The first press selects row 0, as nothing was selected. Shift then extends from 1 to 3, and
  // ArrowUp takes the range back to 2.
  key('ArrowDown');
  key('ArrowDown');
  key('ArrowDown', { shiftKey: true });
  key('ArrowDown', { shiftKey: true });
  key('ArrowUp', { shiftKey: true });
  expect([ids(), focused()]).toEqual([['1', '2'], '2']);
  key('ArrowDown', { ctrlKey: true });
  key('ArrowDown', { ctrlKey: true });
  expect([ids(), focused()]).toEqual([['1', '2'], '4']);
  key(' ', { ctrlKey: true });
  expect(ids()).toEqual(['1', '2', '4']);
  key('a', { ctrlKey: true });
  expect(ids()).toHaveLength(10);
  // Locked, the model ignores Home, which would otherwise leave one row selected.
  model.setLocked(true);
  key('Home');
  expect(ids()).toHaveLength(10);
});

test('arrows may go round', () => {
  const { ids, key } = setUp(undefined, { wraps: true });
  key('ArrowUp');
  expect(ids()).toEqual(['9']);
  key('ArrowDown');
  expect(ids()).toEqual(['0']);
});

test('all records are selected at once, and announced once', () => {
  const { changes, model } = setUp(new Pages(upTo(25_000)));
  model.selectAll();
  expect([model.getCount(), changes.length]).toEqual([25_000, 1]);
});

test('single selection holds one record, which a click can take away where that is allowed', () => {
  const store = new MemoryList(upTo(5));
  const model = new SelectionModel<Row>({ allowDeselect: true });
  model.bind(store);
  // Of several records given at once the last one stays.
  model.select(store.getRange(0, 2));
  expect(model.getSelection()).toEqual([store.getAt(2)]);
  model.press(store.getRange()[2], { button: 0 } as MouseEvent);
  expect(model.getSelection()).toEqual([]);
});
