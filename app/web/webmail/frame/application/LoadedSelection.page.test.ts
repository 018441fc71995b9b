/*
 * Plays searches and folder loads on a real list in memory, and reads the selection after each
 * load.
 */
import { expect, test } from 'vitest';
import { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import { type ListRecord, MemoryList } from '../../../ui/lists/ListData.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import { LoadedSelection } from './LoadedSelection.ts';

test('a search selects its first row, and the folder after it what was selected in there', () => {
  const store = new MemoryList<ListRecord>();
  const list = new AbstractItemList({ view: new RowView({ store, row: ({ id }) => id }) }).mount(document.body);
  const selection = new LoadedSelection(list);
  const show = (...ids: string[]) => {
    store.loadRecords(ids.map((id) => ({ id })));
    return list.getSelection().map(({ id }) => id);
  };
  const folder = ['a', 'b', 'c'];
  show(...folder);

  // Comes before the load, because it sets up the listeners that the load triggers.
  selection.searchCompleted();
  expect(show('b', 'c')).toEqual(['b']);
  // Remembers "b" while the search result is still shown; the folder's load then selects it by id
  // among new records.
  selection.searchReset();
  expect(show(...folder)).toEqual(['b']);

  selection.searchCompleted();
  expect(show()).toEqual([]);
  // Nothing is selected at this moment, so nothing is remembered and the folder opens without a
  // selection.
  selection.searchReset();
  expect(show(...folder)).toEqual([]);
  list.destroy();
});
