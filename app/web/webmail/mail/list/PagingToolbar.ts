import { Filler } from '../../../ui/buttons/Separator.ts';
import { environment } from '../../../ui/environment.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { type PagedData, Pager, type PagerEvents } from '../../../ui/lists/Pager.ts';
import { tr } from '../../locale/translate.ts';
import './PagingToolbar.css';
import { SortByField } from '../../common/sorting/SortByField.ts';
import { SortByDate } from './SortByDate.ts';
import { createMailFilterMenu, createMailSortMenu } from './sortMenus.ts';

export interface PagingToolbarEvents extends PagerEvents {
  /** A page was chosen from the menu, whether or not it may be shown. */
  gotopageitemclick: [pager: PagingToolbar, menu: Menu, item: MenuItem];
}

export interface PagingToolbarConfig {
  store: PagedData;
  itemId?: string;
  /** With the orders and filters of the mail list; true by default. */
  addSortField?: boolean;
  emptyMsg?: string;
}

/** Shows which part of a folder is on screen, and turns the pages. A click on the numbers offers all pages. */
export class PagingToolbar extends Pager {
  static override readonly alias: string = 'mailpagingtoolbar';
  static override readonly cls: string = 'pager mailListPagingToolbar';
  declare readonly events: PagingToolbarEvents;

  /** Newest or oldest first: only the newer look has it. */
  readonly sortByDate: SortByDate | undefined;
  /** In the older look all orders, in the newer one the quick filters. */
  readonly sortByField: SortByField | undefined;

  readonly #pages = this.own(new Menu({ cls: 'mailListPagingToolbarMenu', maxHeight: 196 }));

  constructor({ addSortField = true, emptyMsg, itemId, store }: PagingToolbarConfig) {
    const isNewer = environment.look === 'newer';
    super({
      itemId,
      store,
      parts: isNewer ? ['prev', 'displayItem', 'next'] : undefined,
      emptyMsg: emptyMsg ?? tr('No messages', 'mail'),
      rangeText: ({ fromRecord, toRecord, total }) =>
        tr('%1 - %2 of %3', 'mailPagingToolbar', {
          t_args: [fromRecord, toRecord, total],
          t_comment: 'the first and the last shown mail, and the number of all',
        }),
    });
    if (addSortField && isNewer) this.sortByDate = this.add(new SortByDate(), 0);
    if (!isNewer) this.add(new Filler(), 0);
    if (!isNewer) this.add(new Filler());
    if (addSortField) {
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
    this.displayItem.on('click', () => this.#offerPages());
    this.#pages.on('click', (menu, item) => {
      if (!item) return;
      this.goTo(Number(item.value));
      this.fire('gotopageitemclick', this, menu, item);
    });
  }

  #offerPages(): void {
    const { currentPage, pageCount, total } = this.getPageData();
    const size = this.store?.pageSize ?? total;
    this.#pages.removeAll();
    for (let page = 1; page <= pageCount; page++) {
      const text = `${(page - 1) * size + 1} - ${Math.min(page * size, total)}`;
      this.#pages.add(new MenuItem({ text, value: page }));
    }
    // centred, above the bar or below it
    this.#pages.showBy(this.displayItem, environment.look === 'newer' ? 't-b' : 'b-t', undefined, this.displayItem);
    const current = this.#pages.items[currentPage - 1];
    if (this.#pages.isOpen && current instanceof MenuItem) {
      this.#pages.setActiveItem(current);
      current.el.scrollIntoView({ block: 'start' });
    }
  }
}

declare global {
  interface ComponentAliases {
    mailpagingtoolbar: PagingToolbar;
  }
}
