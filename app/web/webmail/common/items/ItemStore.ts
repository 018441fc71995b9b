import type * as api from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type { ModuleFolder, ModuleStore, QuickSearchEvents } from '../../frame/application/ModuleView.ts';
import { ChangeFollower } from '../../frame/data/ChangeFollower.ts';
import type { Model } from '../../frame/data/Model.ts';
import type { Operation } from '../../frame/data/Operation.ts';
import { QuickSearch } from '../../frame/data/QuickSearch.ts';
import { Store } from '../../frame/data/Store.ts';
import type { StoreEvents, StoreOptions } from '../../frame/data/storeTypes.ts';
import { getFolders } from '../folders/data/startFolders.ts';

/** A record that lies in a folder. */
export type FolderItem = Model & { readonly folderId: string | undefined };

export interface ItemStoreOptions<R extends FolderItem> extends StoreOptions<R> {
  itemType: api.ItemType;
  /** Names the store in the change feed. */
  listenerId: string;
  /** The fields that the quick search looks at. */
  searchFields: readonly string[];
}

export interface ItemStoreEvents<R extends FolderItem> extends StoreEvents<R>, QuickSearchEvents {
  /** Items that others have changed were read again. */
  idloaded: [];
}

const FOLDER_FILTER_NAME = 'folderIds';

/**
 * All items of one folder: loaded whole, searched locally, kept current by change notices. Writes are optimistic updates
 * that a refusal undoes. `V` are the values of the module's editor.
 */
export abstract class ItemStore<R extends FolderItem, V> extends Store<R> implements ModuleStore<R> {
  declare readonly events: ItemStoreEvents<R>;

  readonly #search: QuickSearch<R>;
  readonly #changes: ChangeFollower<R>;
  #folder: ModuleFolder | undefined;

  constructor({ itemType, listenerId, searchFields, ...options }: ItemStoreOptions<R>) {
    super({ undoRefused: true, ...options });
    this.#search = new QuickSearch(searchFields.map((name) => ({ name })));
    this.#changes = this.own(new ChangeFollower<R>(this, { id: listenerId, itemType }));
    this.#changes.on('merged', () => this.fire('idloaded'));
  }

  /** Puts a new item of the open folder into the list; `save` sends it. */
  abstract createItem(values: V): R;

  /** Changes an item in the list; `save` sends the change. */
  abstract changeItem(item: R, values: Partial<V>): void;

  /** Where a new item goes: into the open folder, or the user's own one when that has gone meanwhile. */
  protected targetFolderId(type: api.FolderType): string | undefined {
    const { all } = getFolders();
    const open = all.find(({ id }) => id === this.#folder?.id);
    return (open ?? all.find((one) => one.type === type && one.isDefaultMailbox()))?.id;
  }

  /** Deletes items at once; those that the server refuses come back. */
  removeItems(items: readonly R[]): Promise<boolean> {
    this.remove(items);
    return this.save(items);
  }

  /**
   * Gives an item as the server holds it, also when others have moved it to another folder. Nothing if it's gone; then it
   * leaves the list, too. After a failure it is as it was.
   */
  async readAgain(item: R): Promise<R | undefined> {
    await this.whenWritten([item]);
    const id = this.#changes.moved.presentId(item.id);
    const { order, response, resultSet } = await this.readByIds([id], { quiet: true });
    const [found] = resultSet?.records ?? [];
    if (found && found.folderId === this.#folder?.id) this.merge([found], order);
    if (!found && response?.hasErrors(ErrorCodeNoSuchEntity)) {
      if (id !== this.#changes.moved.presentId(id)) return this.readAgain(item); // the notice came during the read
      this.remove(item, true);
      return undefined;
    }
    return this.getById(id) ?? found ?? item;
  }

  /** Sends what was changed in an item, which may lie in another folder by now. True when the server has accepted it. */
  async saveItem(item: R): Promise<boolean> {
    return item.stores.includes(this) ? this.save([item]) : (await item.save()).successful;
  }

  /** Gives up a new item that the server hasn't confirmed. It may exist all the same, which a reload shows. */
  discardNew(item: R): void {
    if (!item.phantom || item.sending || !item.stores.includes(this)) return;
    this.remove(item, true);
    void this.reload(true, { quiet: true });
  }

  getFolder(): ModuleFolder | undefined {
    return this.#folder;
  }

  /** Loads a folder, and ends a search. */
  setFolder(folder: ModuleFolder | undefined): Promise<Operation<R>> {
    const folderIds = folder ? [folder.id] : [];
    this.#folder = folder;
    this.#search.searchText = '';
    this.#changes.follow(folderIds);
    this.setFilters({ id: FOLDER_FILTER_NAME, property: FOLDER_FILTER_NAME, value: folderIds, remoteOnlyFilter: true });
    return this.load();
  }

  /** Searches the loaded items; no other folder is ever searched. */
  quicksearch(_target: boolean | string, text: unknown): void {
    this.#search.searchText = typeof text === 'string' ? text : '';
    this.filter(this.#search.filter);
    this.fire('quicksearchcompleted', this);
  }

  resetQuickSearch(): void {
    this.#search.searchText = '';
    this.removeFilterById('quicksearch');
    this.fire('quicksearchreseted', this);
  }

  getLastSearchText(): string | undefined {
    return this.#search.searchText || undefined;
  }

  protected override onProxyLoad(operation: Operation<R>): void {
    // neither a failed load nor an unsaved item may leave items of the former folder under this one's name
    const foreign = this.allRecords.filter((item) => item.folderId !== this.#folder?.id);
    const leaving = operation.successful
      ? foreign.filter((item) => item.phantom || item.isCreatedSince(operation.order))
      : foreign;
    this.remove(leaving, true);
    super.onProxyLoad(operation);
  }
}
