import type { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import type { ListData, ListRecord } from '../../../ui/lists/ListData.ts';
import { Source } from '../../../ui/Source.ts';

/** Sees to what is selected, and in sight, once a list has loaded: after a search that is the first row found. */
export class LoadedSelection<R extends ListRecord> extends Source {
  #isSearch = false;
  #beforeSearch: R | undefined;
  #waitsForRefresh = false;
  readonly #list: AbstractItemList<R>;
  readonly #afterReset;

  /** `afterReset` decides what is selected when a search has ended; it gets what was selected at that moment. */
  constructor(list: AbstractItemList<R>, afterReset = (record: R) => selectAgain(list, record)) {
    super();
    this.#list = list;
    this.#afterReset = afterReset;
  }

  /** The next load brings the selected row into view. */
  followLoad(): void {
    if (this.#waitsForRefresh) return;
    this.#waitsForRefresh = true;
    const listenForLoad = () => {
      this.#waitsForRefresh = false;
      const store: ListData<R> | undefined = this.#list.getStore();
      if (store) this.listen(store, 'load', () => this.#select(), { once: true });
    };
    this.listen(this.#list.getView(), 'refresh', listenForLoad, { once: true });
  }

  searchCompleted(): void {
    this.#isSearch = true;
    this.followLoad();
  }

  /** Another folder opens: what a search has left to be selected no longer applies. */
  forgetSearch(): void {
    this.#isSearch = false;
    this.#beforeSearch = undefined;
  }

  searchReset(): void {
    this.#isSearch = false;
    [this.#beforeSearch] = this.#list.getSelection();
    this.followLoad();
  }

  #select(): void {
    const selection = this.#list.getSelectionModel();
    const first = this.#isSearch ? this.#list.getStore()?.getAt(0) : undefined;
    const remembered = this.#isSearch ? undefined : this.#beforeSearch;
    // a search that finds nothing selects nothing in what the list shows next
    this.forgetSearch();
    if (first) selection.select(first);
    if (remembered) this.#afterReset(remembered);
    const last = selection.getSelection().at(-1);
    if (last) selection.setLastFocused(last);
  }
}

/** Selects a record by its id, if the list still holds it. */
export function selectAgain<R extends ListRecord>(list: AbstractItemList<R>, { id }: R): void {
  const record = list.getStore()?.getById(id);
  if (record) list.getSelectionModel().select(record);
}
