import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { FilterItem, SortByFieldMenu, SortItem } from '../../common/sorting/SortByFieldMenu.ts';
import { tr } from '../../locale/translate.ts';

/** The orders of the older look's mail list. */
export function createMailSortMenu(): SortByFieldMenu {
  return new SortByFieldMenu({
    items: [
      // each folder says which date it goes by
      new SortItem({ itemId: 'sendDate', text: tr('Date', 'mail'), value: 'sendDate' }),
      new SortItem({ text: tr('Subject', 'mail'), value: 'subject' }),
      new SortItem({ text: tr('Size', 'mail'), value: 'size' }),
      new SortItem({ itemId: 'toItem', text: tr('To', 'mail'), value: 'to' }),
      new SortItem({ itemId: 'fromItem', text: tr('From', 'mail'), value: 'from' }),
      new SortItem({ itemId: 'unread', text: tr('Unread', 'mail'), value: 'isSeen' }),
      new SortItem({ itemId: 'attachments', text: tr('Attachments', 'mail'), value: 'hasAttachment' }),
      new SortItem({ itemId: 'priority', text: tr('Priority', 'mail'), value: 'priority' }),
      new SortItem({ itemId: 'flag', text: tr('Flag', 'mail'), value: 'isFlagged' }),
    ],
  });
}

/** The quick filters of the newer look's mail list. */
export function createMailFilterMenu(): SortByFieldMenu {
  return new SortByFieldMenu({
    items: [
      new MenuItem({ text: tr('Filter By', 'mail'), isHeading: true }),
      new FilterItem({
        itemId: 'unread',
        text: tr('Unread', 'mail'),
        value: 'isSeen',
        fullTextFilter: 'is:unread',
      }),
      new FilterItem({
        itemId: 'attachments',
        text: tr('Has attachments', 'mail'),
        value: 'hasAttachment',
        fullTextFilter: 'has:attachment',
      }),
      new FilterItem({
        itemId: 'flag',
        text: tr('Has flag', 'mail'),
        value: 'isFlagged',
        fullTextFilter: 'is:flagged',
      }),
    ],
  });
}

/** Newest or oldest first: the two orders of the newer look's mail list. */
export function createMailDateMenu(): SortByFieldMenu {
  return new SortByFieldMenu({
    toggleSelection: false,
    items: [
      new SortItem({
        itemId: 'sendDate',
        cls: 'recentItem',
        text: tr('Recent (Newest on top)', 'mail'),
        value: 'sendDate',
        direction: 'Desc',
      }),
      new SortItem({
        itemId: 'sendDateAsc',
        cls: 'oldestItem',
        text: tr('Oldest  (Oldest on top)', 'mail'),
        value: 'sendDate',
        direction: 'Asc',
      }),
    ],
  });
}
