/*
 * Drives lists, trees and plain zones with synthetic pointer events in a real layout, and checks
 * the label's sign, the log, and the order or selection left behind. The mouse object keeps the
 * pointer's place and keys between calls, so a release acts where the last move went. Time is
 * faked, so waiting over a folder or at an edge is advanced by hand. After each test the
 * components are destroyed, and no label, drop line or drag class may remain.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../webmail/styles/client.css';
import { Component } from '../Component.ts';
import { MemoryList } from '../lists/ListData.ts';
import { RowView } from '../lists/RowView.ts';
import { type ListedNode, TreeList } from '../tree/TreeList.ts';
import { TreeView } from '../tree/TreeView.ts';
import { changeUnasked } from '../unasked.ts';
import { DragZone, lockDrags, unlockDrags } from './DragZone.ts';
import { DropZone } from './DropZone.ts';
import { EdgeScroller } from './EdgeScroller.ts';
import { ListDragZone, ListDropZone, type RowDrag, TreeDragZone, TreeDropZone } from './rowDrags.ts';

interface Item {
  id: string;
  index?: number;
}
interface Folder extends ListedNode<Folder> {
  id: string;
}

const parts: Component[] = [];
const put = <T extends Component>(part: T, left: number): T => {
  parts.push(part);
  // Hit testing goes by coordinates, so parts must not overlap: at left 0 and 300, with a width of
  // 200, they leave a gap of 100 pixels.
  part.el.style.cssText += `;position:fixed;top:0;left:${left}px;width:200px;height:300px`;
  return part.mount(document.body);
};
beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  for (const part of parts.splice(0)) part.destroy();
  expect(document.querySelectorAll('.dragLabel, .dropLine, .x-drag-drop-fix')).toHaveLength(0);
  vi.useRealTimers();
});

/** A mouse with real hit testing; the part of the element's height decides between before and after. */
const mouse = {
  at: { clientX: 0, clientY: 0 },
  keys: {},
  send(name: string, type: typeof MouseEvent | typeof PointerEvent = PointerEvent) {
    const target = document.elementFromPoint(mouse.at.clientX, mouse.at.clientY) ?? document.body;
    const init = { bubbles: true, cancelable: true, pointerId: 1, pointerType: 'mouse', ...mouse.at, ...mouse.keys };
    target.dispatchEvent(new type(name, init));
  },
  to(element: Element | undefined, part = 0.5) {
    const { height, left, top } = element?.getBoundingClientRect() ?? expect.unreachable('nothing there');
    mouse.at = { clientX: left + 60, clientY: top + height * part };
  },
  down(element: Element | undefined, keys = {}) {
    mouse.keys = keys;
    mouse.to(element);
    mouse.send('pointerdown');
    mouse.send('mousedown', MouseEvent);
  },
  // Answers the label's sign, or undefined while no label is in the page, which is how the tests
  // see that no drag began.
  move(element: Element | undefined, part = 0.5, keys = {}) {
    mouse.keys = keys;
    mouse.to(element, part);
    mouse.send('pointermove');
    return document.querySelector<HTMLElement>('.dragLabel')?.dataset.sign;
  },
  up() {
    mouse.send('pointerup');
    mouse.send('mouseup', MouseEvent);
    mouse.send('click', MouseEvent);
    vi.advanceTimersByTime(0);
  },
};
// there is no real pointer that could be captured
Element.prototype.setPointerCapture = () => {};

function setUp() {
  const store = new MemoryList<Item>(['a', 'b', 'c', 'd', 'e'].map((id) => ({ id })));
  const list = put(new RowView<Item>({ store, row: ({ id }) => id }), 0);
  // Only root starts expanded, so sub has no node until its parent is opened.
  const folder = (id: string, ...childNodes: Folder[]): Folder => ({ id, childNodes, expanded: id === 'root' });
  const folders = new TreeList<Folder>(folder('root', folder('in', folder('sub')), folder('out')));
  const tree = put(new TreeView<Folder>({ store: folders, node: ({ id }) => id }), 300);
  const log: string[] = [];
  const from = new ListDragZone(list, {
    group: 'mails',
    getDragText: ({ records }) => `${records.length} mails`,
    afterInvalidDrop: () => log.push('refused'),
  });
  const into = new TreeDropZone<Folder, RowDrag>(tree, {
    group: 'mails',
    isValidDropPoint: ({ id }) => id !== 'out',
    drop: ({ id }, { copy, records }) => log.push(`${copy ? 'copy' : 'move'} ${records.map((one) => one.id)} ${id}`),
  });
  const row = (id: string) => list.getNode(store.getById(id) ?? 0);
  const node = (id: string) => tree.getNode(folders.getNodeById(id) ?? 0);
  return { folders, from, into, list, log, node, row, store, tree };
}

test('a drag takes the whole selection; a press that stays selects one row', () => {
  const { list, log, node, row, store } = setUp();
  list.selection.select(store.getRange(1, 3));
  list.focus();
  mouse.down(row('c'));
  expect(mouse.move(node('in'))).toBe('move');
  expect(document.querySelector('.dragLabel')?.textContent).toBe('3 mails');
  // The release sends the keys of this last move again, and Drag.end reads them anew; without
  // ctrlKey there the drop would be a move.
  expect(mouse.move(node('in'), 0.5, { ctrlKey: true })).toBe('copy');
  mouse.up();
  expect([log, document.activeElement === list.el]).toEqual([['copy b,c,d in'], true]);
  expect(list.selection.getCount()).toBe(3);
  mouse.down(row('c'));
  mouse.up();
  expect(list.selection.getSelection()).toEqual([store.getById('c')]);
});

test('what a zone refuses, or takes nobody, changes nothing', () => {
  const { list, log, node, row, tree } = setUp();
  mouse.down(row('a'));
  expect([mouse.move(node('out')), mouse.move(tree.el, 0.9)]).toEqual(['none', 'none']);
  mouse.up();
  mouse.down(row('b'));
  mouse.move(node('in'));
  // Escape ends the drag over a node that would have taken it. That still counts as refused, and
  // the release after it must log nothing more.
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  mouse.up();
  expect(log).toEqual(['refused', 'refused']);
  lockDrags();
  mouse.down(row('b'));
  expect(mouse.move(node('in'))).toBe(undefined);
  mouse.up();
  // The count of locks belongs to the module, so one left over would stop the drags of later
  // tests.
  unlockDrags();
  list.on('beforeitemmousedown', () => false);
  mouse.down(row('b'));
  expect(mouse.move(node('in'))).toBe(undefined);
  mouse.up();
});

test('a drag held over a closed folder opens it', () => {
  const { log, node, row } = setUp();
  mouse.down(row('a'));
  mouse.move(node('in'));
  // The folder is still closed after 499 milliseconds and must be open after 500.
  vi.advanceTimersByTime(499);
  expect(node('sub')).toBe(undefined);
  vi.advanceTimersByTime(1);
  mouse.move(node('sub'));
  mouse.up();
  expect(log).toEqual(['move a sub']);
});

test('folders go neither onto themselves nor below themselves', () => {
  const { folders, into, node, tree } = setUp();
  const open = folders.getNodeById('in') ?? expect.unreachable();
  folders.expandNode(open);
  into.destroy();
  new TreeDragZone(tree, { group: 'folders' });
  // The config allows every point, so the two refusals below come from the zone itself: one node
  // is the dragged folder, the other its child.
  new TreeDropZone<Folder>(tree, { group: 'folders', isValidDropPoint: () => true, drop: () => {} });
  mouse.down(node('in'));
  expect(['out', 'sub', 'in'].map((id) => mouse.move(node(id)))).toEqual(['move', 'none', 'none']);
  mouse.up();
});

test('a drop right after others have added a folder means the one that stood there', () => {
  const { folders, log, node, row } = setUp();
  mouse.down(row('a'));
  mouse.move(node('in'));
  const [root, made] = [folders.getRootNode(), { id: 'made', childNodes: [], expanded: false }];
  // The new folder takes the first place under root and pushes the others down while the pointer
  // rests. The drop must still mean the folder chosen before, not what has slid under the pointer.
  changeUnasked(() => root && folders.insertChild(root, made, 0));
  mouse.up();
  expect(log).toEqual(['move a in']);
});

// An undefined order means a refusal. A part of 0.2 aims before the row, 0.8 after it: b before c
// is where b already stands, while b after d turns abcde into acdbe.
test.each([
  ['before the next row', 'b', 'c', 0.2, undefined],
  ['after the one before', 'b', 'a', 0.8, undefined],
  ['onto itself', 'b', 'b', 0.2, undefined],
  ['further down', 'b', 'd', 0.8, 'acdbe'],
  ['further down, after the list has been loaded anew', 'b', 'd', 0.8, 'acdbe'],
  ['to the top', 'd', 'a', 0.2, 'dabce'],
])('a row is dropped %s', (how, moved, onto, part, order) => {
  const { from: other, list, row, store } = setUp();
  other.destroy();
  new ListDragZone(list, { group: 'order' });
  new ListDropZone(list, { group: 'order' });
  mouse.down(row(moved));
  mouse.move(row('e'), 0.9);
  // New objects with the old ids: the records the drag began with are no longer those in the
  // store, so the row must be found by its id.
  if (how.includes('loaded')) store.loadRecords(store.getRange().map(({ id }) => ({ id })));
  expect(mouse.move(row(onto), part)).toBe(order ? 'move' : 'none');
  mouse.up();
  expect(
    store
      .getRange()
      .map(({ id }) => id)
      .join(''),
  ).toBe(order ?? 'abcde');
  if (order) expect(list.selection.getSelection()).toEqual([store.getById(moved)]);
});

test('Alt and an arrow move the selected rows past the next one', () => {
  const { from: other, list, store } = setUp();
  other.destroy();
  new ListDropZone(list, { group: 'order', isValidDropPoint: ({ id }) => id !== 'a' });
  list.selection.select([1, 2].flatMap((at) => store.getAt(at) ?? []));
  const press = (key: string) => {
    list.el.dispatchEvent(new KeyboardEvent('keydown', { key, altKey: true, bubbles: true }));
    return store.getRange().map(({ id }) => id);
  };
  expect(press('ArrowDown').join('')).toBe('adbce');
  // The first press brings back abcde; from then on b and c would have to pass a, which
  // isValidDropPoint refuses.
  for (const _ of 'abc') press('ArrowUp');
  expect(press('ArrowUp').join('')).toBe('abcde');
});

test('other things have zones too: the innermost one of the group is asked', () => {
  const log: string[] = [];
  const [source, outer] = [put(new Component(), 0), put(new Component(), 300)];
  const inner = new Component({ height: 50 }).mount(outer.el);
  outer.own(inner);
  new DragZone(source, { group: 'tokens', getDragData: () => ({ copy: false }) });
  const zones = [outer, inner].map((component, n) => {
    // push answers the new length, at least 1, so the drop counts as taken.
    return new DropZone(component, { group: 'tokens', onNodeDrop: () => log.push(`${n}`) > 0 });
  });
  new DropZone(inner, { group: 'others', onNodeDrop: () => true });
  const drop = () => {
    mouse.down(source.el);
    mouse.move(inner.el);
    mouse.up();
  };
  drop();
  // dropZoneAt passes over a locked zone and climbs on, so the second drop reaches the outer one
  // and logs 0.
  zones[1].lock();
  drop();
  expect(log).toEqual(['1', '0']);
});

test('a drag scrolls the faster the longer it stays at the edge, and begins anew after it has left', () => {
  const { el } = put(new Component(), 0);
  el.style.overflow = 'auto';
  el.append(Object.assign(document.createElement('div'), { style: 'height:9999px' }));
  // Follows again after each step, as Drag does; one call of follow starts just one step, so the
  // scrolling would otherwise stop.
  const scroller = new EdgeScroller(() => hold(299));
  // The element ends at 300: at 299 the depth is 27 of 28, which speedAt rounds up to 10 pixels a
  // step.
  const hold = (clientY: number) => scroller.follow(el, new PointerEvent('pointermove', { clientY }));
  const scrolled = () => {
    const before = el.scrollTop;
    vi.advanceTimersByTime(2000);
    return el.scrollTop - before;
  };
  hold(299);
  const first = scrolled();
  expect(scrolled()).toBeGreaterThan(1.5 * first);
  // From 28 to 272 the speed is 0, which cancels the timer and sets the pause back to 50
  // milliseconds, hence the same distance as at first.
  hold(150);
  hold(299);
  expect(scrolled()).toBe(first);
  scroller.destroy();
});
