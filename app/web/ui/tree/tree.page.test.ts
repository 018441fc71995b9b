/*
 * Runs a tree list, its selection and its view together in a real page. A short text such as `a(b
 * c)` becomes a tree, which `show` mounts with each node's id as the content of its row. The tests
 * then change the tree or send mouse and key events, and compare strings of ids: the rows from top
 * to bottom, the selected node, the path of the focus.
 */
import { afterEach, expect, test } from 'vitest';
import '../../webmail/styles/client.css';
import { html } from '../render.ts';
import { type ListedNode, TreeList } from './TreeList.ts';
import { TreeView } from './TreeView.ts';

interface Folder extends ListedNode<Folder> {
  id: string;
  checked?: boolean;
}

/** `a(b c(d))`: c lies in a, d in c. All nodes are open. */
function folders(text: string, isSelectable = (_id: string) => true): Folder {
  const make = (id: string): Folder => ({
    id,
    childNodes: [],
    expanded: true,
    isSelectable: () => isSelectable(id),
  });
  // The open parents, innermost first. In `a(b c(d))` the first bracket puts a in front, so b and
  // c become its children; the second puts c in front for d; each closing bracket takes one off,
  // until the root is left. Parents and indexes are not set here, TreeList does that when it
  // adopts the nodes.
  const around = [make('root')];
  for (const [sign] of text.matchAll(/\w+|[()]/g)) {
    if (sign === '(') around.unshift(around[0].childNodes.at(-1) ?? around[0]);
    else if (sign === ')') around.shift();
    else around[0].childNodes.push(make(sign));
  }
  return around[0];
}

const views: TreeView<Folder>[] = [];
afterEach(() => {
  for (const view of views.splice(0)) view.destroy();
});

function show(text: string, isSelectable?: (id: string) => boolean) {
  const tree = new TreeList<Folder>(folders(text, isSelectable));
  const view = new TreeView<Folder>({ store: tree, height: 300, node: ({ id }) => html`<b>${id}</b>` });
  views.push(view);
  view.mount(document.body);
  // Looks in the present tree, so after `setRootNode` the same id gives the new node. Nodes below
  // closed ones are found too.
  const node = (id: string) => tree.getNodeById(id) ?? expect.unreachable(id);
  const selected = () => view.selection.getSelection().map(({ id }) => id)[0];
  const rows = () =>
    view
      .getNodes()
      .map((row) => row.textContent)
      .join('');
  const press = (element: Element | null | undefined) => {
    for (const name of ['mousedown', 'mouseup', 'click'])
      element?.dispatchEvent(new MouseEvent(name, { bubbles: true }));
  };
  return { node, press, rows, selected, tree, view };
}

// A removed node keeps its parent and index. c had index 1, and of the remaining b and d the one
// at 1 is d. d had index 2, which is capped to 1 and gives c. An only child leaves no siblings, so
// its parent is next.
test.each([
  ['its following sibling', 'a(b c d)', 'c', 'd'],
  ['the one before the last', 'a(b c d)', 'd', 'c'],
  ['the parent of an only child', 'a(b(c)) d', 'c', 'b'],
  ['the default when nothing is near', 'a b(x)', 'b', 'a'],
])('a vanished node gives way to %s', (_, text, gone, next) => {
  const { node, selected, tree, view } = show(text);
  view.selection.select(node(gone));
  tree.removeChild(node(gone));
  expect(selected()).toBe(undefined);
  view.selection.autoselect(node('a'));
  expect(selected()).toBe(next);
});

test('the choice after a reload: the same folder, the named one, or one that can be selected', () => {
  const { node, selected, tree, view } = show('a(b c)', (id) => id !== 'a');
  view.selection.select(node('c'));
  tree.setRootNode(folders('a(b c)'));
  view.selection.autoselect(node('b'));
  // The new tree has other objects with the same ids; the last selection is found again by id,
  // before the fallback b is considered.
  expect(view.selection.getSelection()).toEqual([node('c')]);
  tree.setRootNode(folders('a(z) n(m)', (id) => id !== 'a'));
  tree.collapseNode(node('n'));
  view.selection.selectByIdOrAuto('m');
  expect([selected(), node('n').expanded]).toEqual(['m', true]);
  // a cannot be selected, so the choice falls back to the last selected node, m.
  view.selection.selectByIdOrAuto('a');
  expect(selected()).toBe('m');
});

test('nodes open and close at their arrows; what is selected stays so below a closed one', () => {
  const { node, press, rows, selected, view } = show('a(b(c) d) e');
  view.selection.select(node('c'));
  press(view.getNode(node('a'))?.querySelector('.expander'));
  // The list reports b, c and d as removed, but the tree still knows them by id, so the selection
  // keeps c.
  expect([rows(), selected()]).toEqual(['ae', 'c']);
  press(view.getNode(node('a'))?.querySelector('.expander'));
  expect([rows(), selected()]).toEqual(['abcde', 'c']);
  expect(view.getNode(node('c'))?.className).toContain('selected');
  // c, b and a have a parent each, which makes 3: the root counts although it has no row.
  expect(view.getNode(node('c'))?.getAttribute('aria-level')).toBe('3');
});

test('presses select folders only; a tick doesn’t', () => {
  const { node, press, selected, view } = show('a b', (id) => id !== 'a');
  const log: unknown[] = [];
  view.on('checkchange', ({ id }, checked) => log.push(id, checked));
  press(view.getNode(node('a')));
  expect(selected()).toBe(undefined);
  // Set behind the view's back, so the box is there only after a refresh.
  node('b').checked = false;
  view.refresh();
  press(view.getNode(node('b'))?.querySelector('.treeCheck'));
  expect([selected(), log, node('b').checked]).toEqual([undefined, ['b', true], true]);
  press(view.getNode(node('b')));
  expect(selected()).toBe('b');
});

test('the keys walk through the tree and select nothing on the way', () => {
  const { rows, selected, view } = show('a(b(c) d) e');
  view.focus();
  const reached: string[] = [];
  for (const key of [
    'ArrowDown',
    'ArrowRight',
    'ArrowRight',
    'ArrowLeft',
    'ArrowLeft',
    'ArrowLeft',
    'End',
    'ArrowUp',
  ]) {
    view.el.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    reached.push(view.selection.getLastFocused()?.id ?? '');
  }
  // The second ArrowLeft closes b and leaves the focus on it, hence the double b; the third goes
  // up to a. With c out of sight, End reaches e and ArrowUp d.
  expect([reached.join(''), rows(), selected()]).toEqual(['abcbbaed', 'abde', undefined]);
  view.el.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(selected()).toBe('d');
});

test('a new folder has its row at once, and a moved one keeps what is open in it', () => {
  const { node, rows, tree, view } = show('a(b) c');
  const field = document.createElement('input');
  view.getNode(node('c'))?.append(field);
  field.focus();
  tree.insertChild(node('a'), folders('n').childNodes[0], 0);
  expect(view.getNode(node('n'))?.isConnected).toBe(true);
  // Nothing comes or goes, only the order changes, so the list fires `refresh`. The field keeps
  // the focus only if the row of c stays in the document while the others are arranged around it.
  tree.insertChild(node('root'), node('c'), 0);
  expect([rows(), document.activeElement]).toEqual(['canb', field]);
});
