import { Button, type ButtonConfig } from '../buttons/Button.ts';
import type { Component } from '../Component.ts';
import { Container, type ContainerConfig, type ContainerEvents } from '../Container.ts';
import { environment } from '../environment.ts';
import type { NumberField } from '../fields/NumberField.ts';
import type { Question } from '../Source.ts';
import type { ListData } from './ListData.ts';
import './Pager.css';
import { listenLoosely } from './relay.ts';

/** A list that holds one page of a longer one. */
export interface PagedData extends ListData {
  readonly currentPage: number;
  readonly pageSize: number;
  /** So many rows of the previous page are repeated at the top of the present one. */
  readonly rowsBefore?: number;
  getTotalCount(): number;
  loadPage(page: number): unknown;
}

export interface PageData {
  readonly total: number;
  readonly currentPage: number;
  /** 0 when there is nothing. */
  readonly pageCount: number;
  /** From 1. */
  readonly fromRecord: number;
  readonly toRecord: number;
}

export interface PagerEvents extends ContainerEvents {
  /** Another page is asked for; a refusal keeps the present one. */
  beforechange: Question<[pager: Pager, page: number]>;
  /** The numbers are up to date. */
  change: [pager: Pager, pageData: PageData];
}

export type PagerItem = 'first' | 'prev' | 'displayItem' | 'inputItem' | 'next' | 'last';

export interface PagerConfig extends Omit<ContainerConfig, 'items'> {
  store?: PagedData;
  /** The parts and their order; by default all but the field for a page number. */
  parts?: readonly PagerItem[];
  /** Takes the number of a page, where `inputItem` is among the parts. */
  input?: NumberField;
  /** "1 – 50 of 320" in the user's language. */
  rangeText?(page: PageData): string;
  /** The text in place of the range while there are no records. */
  emptyMsg?: string;
  /** Only shown while there are several pages. */
  hidesAtOnePage?: boolean;
}

/** Turns the pages of a list, and shows which part of it is on screen. */
export class Pager extends Container {
  static override readonly alias: string = 'pagingtoolbar';
  static override readonly cls: string = 'pager';
  static override readonly layout = 'row';
  declare readonly events: PagerEvents;

  /** The range of the shown records. A click on it is for the owner, who can offer the pages. */
  readonly displayItem = new Button({ itemId: 'displayItem', cls: 'pagerRange', isFlat: true });

  readonly #config: PagerConfig;
  readonly #buttons: Readonly<Record<'first' | 'prev' | 'next' | 'last', Button>>;
  #store: PagedData | undefined;
  #unbind: (() => void)[] = [];

  constructor(config: PagerConfig = {}) {
    super(config);
    this.#config = config;
    const { firstPage, lastPage, nextPage, previousPage } = environment.texts;
    const button = (itemId: string, tooltip: string, page: () => number, cls?: string) => {
      const look: ButtonConfig = { cls, iconCls: itemId, isFlat: true, itemId, tooltip };
      const made = new Button(look);
      made.on('click', () => this.goTo(page()));
      return made;
    };
    this.#buttons = {
      first: button('first', firstPage, () => 1, 'firstPageBtn'),
      prev: button('prev', previousPage, () => this.getPageData().currentPage - 1),
      next: button('next', nextPage, () => this.getPageData().currentPage + 1),
      last: button('last', lastPage, () => this.getPageData().pageCount, 'lastPageBtn'),
    };
    const { input } = config;
    const parts: Record<PagerItem, Component | undefined> = {
      ...this.#buttons,
      displayItem: this.displayItem,
      inputItem: input,
    };
    for (const name of config.parts ?? (['first', 'prev', 'displayItem', 'next', 'last'] as const)) {
      const part = parts[name];
      if (part) this.add(part);
    }
    input?.on('blur', () => this.#goToTyped(input));
    input?.on('specialkey', (_, event) => {
      if (event.key === 'Enter') this.#goToTyped(input);
    });
    if (config.store) this.bindStore(config.store);
  }

  get store(): PagedData | undefined {
    return this.#store;
  }

  bindStore(store: PagedData | undefined): void {
    for (const off of this.#unbind) off();
    this.#store = store;
    this.#unbind = [];
    if (store) {
      const follow = () => this.onLoad();
      this.#unbind = [
        this.listen(store, 'load', follow),
        this.listen(store, 'clear', follow),
        listenLoosely(this, store, 'localremove', follow),
      ];
    }
    this.onLoad();
  }

  getPageData(): PageData {
    const { currentPage = 1, pageSize = 0, rowsBefore = 0 } = this.#store ?? {};
    const total = this.#store?.getTotalCount() ?? 0;
    const size = pageSize > 0 ? pageSize : Math.max(total, 1);
    return {
      total,
      currentPage,
      pageCount: Math.ceil(total / size),
      fromRecord: (currentPage - 1) * size + 1 - rowsBefore,
      toRecord: Math.min(currentPage * size, total),
    };
  }

  /** Asks for another page. False when a listener refused, or when there is no such page. */
  goTo(page: number): boolean {
    const { pageCount } = this.getPageData();
    if (page < 1 || page > pageCount || !this.ask('beforechange', this, page)) return false;
    this.#store?.loadPage(page);
    return true;
  }

  /** Brings buttons and numbers up to date. */
  onLoad(): void {
    const page = this.getPageData();
    const { first, last, next, prev } = this.#buttons;
    for (const one of [first, prev]) one.setDisabled(page.currentPage <= 1);
    for (const one of [next, last]) one.setDisabled(page.currentPage >= page.pageCount);
    this.#config.input?.setValue(page.currentPage);
    if (this.#config.hidesAtOnePage) this.setVisible(page.pageCount > 1);
    this.updateInfo(page);
    this.fire('change', this, page);
  }

  updateInfo(page = this.getPageData()): void {
    const isEmpty = (this.#store?.getCount() ?? 0) === 0;
    const { emptyMsg = '' } = this.#config;
    const { pageCount, total } = page;
    const { el } = this.displayItem;
    this.displayItem.setText(isEmpty ? emptyMsg : this.#rangeOf(page));
    el.classList.toggle('noItems', isEmpty);
    // the last page has the longest figures: with room for them the arrows stay under the pointer
    const start = (pageCount - 1) * (this.#store?.pageSize ?? 0) + 1;
    el.dataset.longest = isEmpty ? '' : this.#rangeOf({ ...page, fromRecord: start, toRecord: total });
  }

  #rangeOf(page: PageData): string {
    const { fromRecord, toRecord, total } = page;
    return this.#config.rangeText?.(page) ?? `${fromRecord} – ${toRecord} / ${total}`;
  }

  #goToTyped(input: NumberField): void {
    const { currentPage } = this.getPageData();
    const page = input.getValue();
    if (page === currentPage) return;
    if (page === null || !this.goTo(page)) input.setValue(currentPage);
  }
}

declare global {
  interface ComponentAliases {
    pagingtoolbar: Pager;
  }
}
