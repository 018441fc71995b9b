import { Filler } from '../../../ui/buttons/Separator.ts';
import { environment } from '../../../ui/environment.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { type PagedData, Pager, type PagerEvents } from '../../../ui/lists/Pager.ts';
import { tr } from '../../locale/translate.ts';
import './PageMenuPager.css';

export interface PageMenuPagerEvents extends PagerEvents {
  /** A page was chosen from the menu, whether or not it may be shown. */
  gotopageitemclick: [pager: PageMenuPager, menu: Menu, item: MenuItem];
}

export interface PageMenuPagerConfig {
  store: PagedData;
  itemId?: string;
  /** The text in place of the numbers while there are no records. */
  emptyMsg: string;
}

/** Shows which part of a list is on screen, and turns the pages. A click on the numbers offers all pages. */
export class PageMenuPager extends Pager {
  static override readonly alias: string = 'pagemenupager';
  static override readonly cls: string = 'pager pageMenuPager';
  declare readonly events: PageMenuPagerEvents;

  readonly #pages = this.own(new Menu({ cls: 'pageMenu', maxHeight: 196 }));

  constructor(config: PageMenuPagerConfig) {
    const isNewer = environment.look === 'newer';
    super({
      ...config,
      parts: isNewer ? ['prev', 'displayItem', 'next'] : undefined,
      rangeText: ({ fromRecord, toRecord, total }) =>
        tr('%1 - %2 of %3', 'mailPagingToolbar', {
          t_args: [fromRecord, toRecord, total],
          t_comment: 'the first and the last shown mail, and the number of all',
        }),
    });
    if (!isNewer) {
      this.add(new Filler(), 0);
      this.add(new Filler());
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
    pagemenupager: PageMenuPager;
  }
}
