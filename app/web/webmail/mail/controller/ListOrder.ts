/*
 * Turns events of the pager's fields, the list and the sort menu into a new read of the mails and
 * a stored choice for the open folder. Sorting and filtering both send waiting marks first, then
 * call `willLoad`, and only then start the read. Hidden columns and the address choice are stored
 * without a read.
 */
import { Source } from '../../../ui/Source.ts';
import type { FilterItem } from '../../common/sorting/SortByFieldMenu.ts';
import { type FolderSort, type SortDirection, sortProvider } from '../../common/sorting/SortProvider.ts';
import type { MailStore } from '../data/MailStore.ts';
import { mailWrites } from '../data/MailWrites.ts';
import type { MailListPanel } from '../list/MailListPanel.ts';
import { MailSortMenu } from '../list/sortMenus.ts';

/** Sorts and filters the list as the user chooses above it, and remembers that for the folder. */
export class ListOrder extends Source {
  readonly #list: MailListPanel;
  readonly #mails: MailStore;
  readonly #willLoad: () => void;

  /** `willLoad`: the list is about to be read in another order. */
  constructor(list: MailListPanel, mails: MailStore, willLoad: () => void) {
    super();
    this.#list = list;
    this.#mails = mails;
    this.#willLoad = willLoad;
    for (const field of this.#fields) {
      this.listen(field, 'sortchanged', (_, property, direction) => this.#sort(property, direction));
      this.listen(field, 'filterschanged', (_, filters) => this.#filter(filters));
    }
    this.listen(list, 'changesort', (_, property, direction) => this.#sort(property, direction));
    for (const name of ['columnshow', 'columnhide'] as const) {
      this.listen(list, name, () => this.#remember({ columnList: list.getHiddenColumnIds?.() }));
    }
    const menu = list.pager.sortByField?.menu;
    if (menu instanceof MailSortMenu) this.listen(menu, 'switchaddress', (_, address) => this.#remember({ address }));
  }

  /**
   * Either field may be missing from the pager.
   */
  get #fields() {
    const { sortByDate, sortByField } = this.#list.pager;
    return [sortByDate, sortByField].filter((field) => field !== undefined);
  }

  #sort(property: string, direction: SortDirection): void {
    const { sortByDate, sortByField } = this.#list.pager;
    // The choice may come from either field or from the list itself, so both fields are set to
    // agree.
    sortByField?.setSort({ property, direction });
    sortByDate?.setSort({ property, direction }, true);
    mailWrites.enforceSend(); // the server sorts by the marks that it has
    this.#willLoad();
    void this.#mails.loadSorted(property, direction);
    this.#remember({ property, direction });
  }

  /**
   * Takes only the part that has changed; without an open folder nothing is stored.
   */
  #remember(changes: Partial<FolderSort>): void {
    if (this.#mails.folder) sortProvider.setSort(this.#mails.folder, changes);
  }

  #filter(filters: readonly FilterItem[]): void {
    const { folder, queryFilters } = this.#mails;
    // Only the values named in the event change; other entries of `queryFilters` stay. With A
    // selected and B not, A is set, B is deleted, and the folder remembers just A.
    for (const { filterSelected, fullTextFilter, value } of filters) {
      if (filterSelected) queryFilters.set(value, fullTextFilter);
      else queryFilters.delete(value);
    }
    mailWrites.enforceSend();
    this.#willLoad();
    this.#mails.reQuickSearch();
    const selected = filters.filter(({ filterSelected }) => filterSelected);
    // With nothing selected an empty list is stored, which replaces the earlier choice.
    if (folder) {
      sortProvider.setFilters(
        folder,
        selected.map(({ value }) => value),
      );
    }
  }
}
