/*
 * Builds the paging toolbar for a store of paged data, with a field for the page number and a
 * count that follows the store.
 */
import { Component } from '../../../../ui/Component.ts';
import { NumberField } from '../../../../ui/fields/NumberField.ts';
import { type PagedData, Pager } from '../../../../ui/lists/Pager.ts';
import { tr } from '../../../locale/translate.ts';

/** "Page [2] of 7" between the four buttons; hidden while there is one page. */
export function createBookPager(store: PagedData): Pager {
  const input = new NumberField({
    label: tr('Page', 'pagingToolbar'),
    minValue: 1,
    selectOnFocus: true,
    validateOnBlur: false,
  });
  const pager = new Pager({
    itemId: 'pagingToolbar',
    cls: 'pagingToolbar',
    parts: ['first', 'prev', 'inputItem', 'next', 'last'],
    hidesAtOnePage: true,
    input,
  });
  const count = pager.add(new Component({ cls: 'pageCount' }), pager.items.indexOf(input) + 1);
  pager.on('change', (_, { pageCount }) => {
    // An empty store with 0 pages still reads "of 1".
    count.el.textContent = tr('of %1', 'pagingToolbar', { t_args: [Math.max(pageCount, 1)] });
  });
  // Bound last, so that a change raised while binding already reaches the listener.
  pager.bindStore(store);
  return pager;
}
