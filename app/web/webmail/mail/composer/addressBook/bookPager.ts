/*
 * Assembles a pager whose page number is an editable field, and keeps the "of 7" text beside that
 * field in step with the pager's `change` event.
 */
import { Component } from '../../../../ui/Component.ts';
import { NumberField } from '../../../../ui/fields/NumberField.ts';
import { type PagedData, Pager } from '../../../../ui/lists/Pager.ts';
import { tr } from '../../../locale/translate.ts';

/** "Page [2] of 7" between the four buttons; hidden while there is one page. */
export function createBookPager(store: PagedData): Pager {
  const input = new NumberField({
    label: tr('Page', 'pagingToolbar', { t_comment: 'a field with a number follows, and then "of 12"' }),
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
  // Attached before `bindStore`, so that a change fired during binding is heard too. A count of 0
  // pages reads "of 1".
  pager.on('change', (_, { pageCount }) => {
    count.el.textContent = tr('of %1', 'pagingToolbar', {
      t_args: [Math.max(pageCount, 1)],
      t_comment: 'follows "Page" and a field with a number; %1 is the number of pages',
    });
  });
  pager.bindStore(store);
  return pager;
}
