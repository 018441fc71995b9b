/*
 * A button in the pager whose text names the direction of the date order. It begins with the first
 * direction of `sortProvider`; after that `showSort` changes the text along with the menu.
 */
import { SortByField } from '../../common/sorting/SortByField.ts';
import type { SortItem } from '../../common/sorting/SortByFieldMenu.ts';
import { type SortDirection, sortProvider } from '../../common/sorting/SortProvider.ts';
import { tr } from '../../locale/translate.ts';
import { createMailDateMenu } from './sortMenus.ts';

/** Shows whether the newest or the oldest mails come first, and lets the user reverse the order. */
export class SortByDate extends SortByField {
  static override readonly alias: string = 'sortByDate';

  constructor() {
    super({
      itemId: 'sortByDate',
      cls: 'sortByDate',
      text: nameOf(sortProvider.getFirstDirection()),
      menu: createMailDateMenu(),
      sortByText: tr('Sort by:', 'mail'),
    });
  }

  /**
   * Without an item the list isn't sorted by date, so the direction is ignored and the text says
   * so. With one, 'Asc' gives "Oldest".
   */
  protected override showSort(item: SortItem | undefined, direction: SortDirection, property?: string): void {
    super.showSort(item, direction, property);
    this.setText(
      item ? nameOf(direction) : tr('Unselected', 'mail', { t_comment: "the list isn't sorted by its date" }),
    );
  }
}

/**
 * Whatever isn't 'Asc' counts as newest first.
 */
const nameOf = (direction: SortDirection) =>
  direction === 'Asc'
    ? tr('Oldest', 'mail', { t_comment: 'the oldest mails stand on top' })
    : tr('Recent', 'mail', { t_comment: 'the newest mails stand on top' });

declare global {
  interface ComponentAliases {
    sortByDate: SortByDate;
  }
}
