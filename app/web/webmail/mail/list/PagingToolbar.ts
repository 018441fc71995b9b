import { environment } from '../../../ui/environment.ts';
import type { PagedData } from '../../../ui/lists/Pager.ts';
import { PageMenuPager } from '../../common/paging/PageMenuPager.ts';
import { SortByField } from '../../common/sorting/SortByField.ts';
import { tr } from '../../locale/translate.ts';
import './PagingToolbar.css';
import { SortByDate } from './SortByDate.ts';
import { createMailFilterMenu, createMailSortMenu } from './sortMenus.ts';

export interface PagingToolbarConfig {
  store: PagedData;
  itemId?: string;
  /** With the orders and filters of the mail list; true by default. */
  addSortField?: boolean;
}

/** The pager of the mail list, with its orders and filters. */
export class PagingToolbar extends PageMenuPager {
  static override readonly alias: string = 'mailpagingtoolbar';
  static override readonly cls: string = 'pager pageMenuPager mailListPagingToolbar';

  /** Newest or oldest first: only the newer look has it. */
  readonly sortByDate: SortByDate | undefined;
  /** In the older look all orders, in the newer one the quick filters. */
  readonly sortByField: SortByField | undefined;

  constructor({ addSortField = true, ...config }: PagingToolbarConfig) {
    super({ ...config, emptyMsg: tr('No messages', 'mail') });
    if (!addSortField) return;
    const isNewer = environment.look === 'newer';
    if (isNewer) this.sortByDate = this.add(new SortByDate(), 0);
    this.sortByField = this.add(
      new SortByField(
        isNewer
          ? {
              itemId: 'sortByField',
              iconCls: 'filter',
              menu: createMailFilterMenu(),
              sortByText: tr('Filter By', 'mail', {
                t_comment: 'heading of a menu: show unread mails only, and so on',
              }),
            }
          : {
              itemId: 'sortByField',
              iconCls: 'sort',
              menu: createMailSortMenu(),
              sortByText: tr('Sort by:', 'mail'),
            },
      ),
    );
  }
}

declare global {
  interface ComponentAliases {
    mailpagingtoolbar: PagingToolbar;
  }
}
