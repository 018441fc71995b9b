import type { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import type { ListData, ListRecord } from '../../../ui/lists/ListData.ts';
import { Source } from '../../../ui/Source.ts';

/** Sees to what is selected, and in sight, once a list has loaded: after a search that is the first row found. */
export class LoadedSelection<R extends ListRecord> extends Source {
  #isSearch = false;
  #beforeSearch: R | undefined;
  #waitsForRefresh = false;

  constructor(private readonly list: AbstractItemList<R>) {
    super();
  }

  /** The next load brings the selected row into view. */
  followLoad(): void {
    if (this.#waitsForRefresh) return;
    this.#waitsForRefresh = true;
    const listenForLoad = () => {
      this.#waitsForRefresh = false;
      const store: ListData<R> | undefined = this.list.getStore();
      if (store) this.listen(store, 'load', () => this.#select(), { once: true });
    };
    this.listen(this.list.getView(), 'refresh', listenForLoad, { once: true });
  }

  searchCompleted(): void {
    this.#isSearch = true;
    this.followLoad();
  }

  /** What was selected before the search is selected again. */
  searchReset(): void {
    this.#isSearch = false;
    [this.#beforeSearch] = this.list.getSelection();
    this.followLoad();
  }

  #select(): void {
    const selection = this.list.getSelectionModel();
    const store = this.list.getStore();
    const record = this.#isSearch ? store?.getAt(0) : this.#beforeSearch && store?.getById(this.#beforeSearch.id);
    // a search that finds nothing selects nothing in what the list shows next
    this.#isSearch = false;
    this.#beforeSearch = undefined;
    if (record) selection.select(record);
    const last = selection.getSelection().at(-1);
    if (last) selection.setLastFocused(last);
  }
}
