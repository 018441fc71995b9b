import type { ListDataEvents, ListRecord } from '../../../ui/lists/ListData.ts';
import { Source } from '../../../ui/Source.ts';
import * as api from '../../api/api.ts';
import type { Change } from '../../api/feed/Change.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { ALL_CONTACTS } from '../../common/folders/data/moduleTrees.ts';
import type { ContactDropStore } from '../../common/folders/panel/ContactFolderViewDrop.ts';
import { type ContactData, isAutoCreated } from '../../common/people/cache/ContactData.ts';
import type { ContactPatch, WriteSettings } from '../../common/people/cache/ContactWriter.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import { inShortTasks } from '../../common/people/inShortTasks.ts';
import { sortProvider } from '../../common/sorting/SortProvider.ts';
import type { ModuleStore, QuickSearchEvents } from '../../frame/application/ModuleView.ts';
import { placeIn } from '../../frame/data/sorting.ts';
import type { SearchStore, SearchTarget } from '../../frame/search/searchTypes.ts';
import { type ContactSort, comparisonFor } from './contactOrder.ts';
import { matcherFor, searchTextOf } from './contactSearch.ts';
import { ListedContact } from './ListedContact.ts';

export interface ContactListStoreEvents extends ListDataEvents<ListedContact>, QuickSearchEvents {
  /** Contacts were added, changed or removed, while folder and search have stayed the same. */
  datamodified: [];
  /** The list shows what a search has found: so many contacts. */
  found: [count: number];
}

/** So many changed contacts are placed one by one; for more, sorting everything is quicker. */
const MOST_PLACED = 100;
/** The search texts are prepared when the rows of a folder have been painted. */
const PREPARE_SEARCH_AFTER = 500;

/**
 * The contacts of one folder, or of all, sorted and searched in memory. It reads the contact cache, follows its local
 * change notices and writes through it. Only deleted and moved rows leave before the server has answered.
 */
export class ContactListStore extends Source implements ModuleStore<ListedContact>, ContactDropStore, SearchStore {
  declare readonly events: ContactListStoreEvents;

  readonly #cache = GlobalContactStore.getInstance();
  /** Records outlive a folder change, with their sort keys. */
  readonly #records = new WeakMap<ContactData, ListedContact>();
  /** The ids of the contacts whose deletion or move is under way. */
  readonly #leaving = new Set<string>();
  readonly #prepareSearch = this.timer(() => void inShortTasks(this.#all, (one) => searchTextOf(this.#latest(one))));
  #folder: Folder | undefined;
  #sort: ContactSort = sortProvider.getDefaultSort(undefined, 'FContact');
  #searchText: string | undefined;
  #state: 'loading' | 'loaded' | 'failed' | undefined;
  /** The folder's contacts in order, and those of them that the search lets through. */
  #all: ListedContact[] = [];
  #shown: readonly ListedContact[] = [];
  #byId = new Map<string, ListedContact>();

  constructor() {
    super();
    this.own(
      api.changeDistributor.setListener({
        id: 'contactstore',
        isFolder: false,
        itemTypes: ['itContact'],
        changeTypes: ['chtCreated', 'chtModified', 'chtDeleted'],
        onChanges: (changes, isLocal) => {
          if (isLocal) void this.#onChanges(changes);
        },
      }),
    );
    // another part of the client has loaded the contacts
    this.listen(this.#cache, 'load', () => {
      if (this.#state === 'failed') void this.reload();
    });
  }

  // What lists read

  getCount(): number {
    return this.#shown.length;
  }

  getAt(position: number): ListedContact | undefined {
    return this.#shown[position];
  }

  /**
   * Also by the id that it had in another folder. Not one that the search hides: it must leave the selection, or Delete
   * would hit it unseen.
   */
  getById(id: string): ListedContact | undefined {
    const record = this.#byId.get(id) ?? this.#byId.get(this.#cache.moved.presentId(id));
    return record && this.indexOf(record) >= 0 ? record : undefined;
  }

  indexOf(record: ListedContact): number {
    return this.#shown[record.index] === record ? record.index : -1;
  }

  getRange(start = 0, end = this.#shown.length - 1): readonly ListedContact[] {
    return this.#shown.slice(start, end + 1);
  }

  isLoading(): boolean {
    return this.#state === 'loading' || this.#owed !== undefined;
  }

  getGroupString({ keys }: ListedContact): string {
    return this.isSortedByDate() ? '' : keys.letter;
  }

  // Folder, order and search

  getFolder(): Folder | undefined {
    return this.#folder;
  }

  /** Shows a folder in its own order, and ends a search. */
  setFolder(folder: Folder): Promise<void> {
    this.#folder = folder;
    this.#sort = sortProvider.getSort(folder, 'FContact');
    this.#searchText = undefined;
    return this.reload();
  }

  /** Whether the contacts of a folder belong in this list. */
  showsFolder(folderId: string | undefined): boolean {
    return this.#folder?.id === ALL_CONTACTS ? !isAutoCreated({ folderId }) : this.#folder?.id === folderId;
  }

  async reload(): Promise<void> {
    let isRead = this.#cache.isLoaded;
    if (!isRead) {
      // the load that is under way shows whichever folder is wanted by then
      if (this.#state === 'loading') return;
      this.#state = 'loading';
      this.ask('beforeload', this, undefined);
      isRead = (await this.#cache.load({ fireBeforeLoad: true, limit: 0 })) !== undefined;
    }
    this.#state = isRead ? 'loaded' : 'failed';
    this.#fill(isRead ? this.#cache.getContacts() : []);
    this.#show();
    const folder = this.#folder;
    if (this.#owed) {
      this.ask('beforeload', this, undefined);
      await this.#owed;
      if (this.#folder !== folder) return;
    }
    this.fire('load', this, this.#shown, isRead);
    this.#prepareSearch.restart(PREPARE_SEARCH_AFTER);
  }

  /** An empty folder on another person's server may not have been read yet. */
  get #owed(): Promise<void> | undefined {
    return this.#folder && this.#all.length === 0 ? this.#cache.owed(this.#folder.id) : undefined;
  }

  getSortOrder(): ContactSort {
    return { property: this.isSortedByDate() ? 'createDate' : 'surName', direction: this.#sort.direction };
  }

  isSortedByDate(): boolean {
    return this.#sort.property === 'createDate';
  }

  setSortOrder(sort: ContactSort): void {
    if (!this.#folder) return;
    this.#sort = sort;
    sortProvider.setSort(this.#folder, sort, 'FContact');
    void this.reload();
  }

  /** Searches the open folder. Notes and job titles are known only of contacts that were opened. */
  quicksearch(_target: SearchTarget, text: string): void {
    this.#searchText = text;
    this.#show();
    this.fire('quicksearchcompleted', this);
    if (this.#state === 'loaded' && !this.#owed) this.fire('found', this.#shown.length);
  }

  resetQuickSearch(): void {
    if (this.#searchText === undefined) return;
    this.#searchText = undefined;
    this.#show();
    this.fire('quicksearchreseted', this);
  }

  getLastSearchText(): string | undefined {
    return this.#searchText;
  }

  // Writes. The user is shown what the server refuses.

  /** Gives the contact once the server has created it. */
  async addLocal(contact: api.Contact, settings?: WriteSettings): Promise<ContactData | undefined> {
    return (await this.#cache.write.create([contact], settings)).contacts[0];
  }

  /** Writes by id, whether the list shows the contact or not. `previous` is what the editor was filled with. */
  async updateLocal(
    patch: ContactPatch,
    previous: ContactData,
    settings?: WriteSettings,
  ): Promise<ContactData | undefined> {
    if (Object.keys(patch).length === 1) return this.#latest({ contact: previous });
    return (await this.#cache.write.update([patch], settings)).contacts[0];
  }

  async removeLocal(records: readonly ListRecord[]): Promise<void> {
    const ids = records.map(({ id }) => id);
    await this.#withoutRows(ids, this.#cache.write.remove(ids));
  }

  moveContacts(records: readonly ListRecord[], folderId: string): Promise<unknown> {
    const ids = records.map(({ id }) => id);
    const write = this.#cache.write.move(ids, folderId);
    return this.showsFolder(folderId) ? write : this.#withoutRows(ids, write);
  }

  /** The copies come with the server's change notices. */
  copyContacts(records: readonly ListRecord[], folder: string): Promise<unknown> {
    return api.attempt(api.Contacts.copy({ ids: records.map(({ id }) => id), folder }));
  }

  /** Hides rows for the time of a write; those that the cache still holds afterwards come back. */
  async #withoutRows<T>(ids: readonly string[], write: Promise<T>): Promise<T> {
    for (const id of ids) this.#leaving.add(id);
    this.#follow(ids);
    try {
      return await write;
    } finally {
      for (const id of ids) this.#leaving.delete(id);
      this.#follow(ids);
    }
  }

  async #onChanges(changes: readonly Change[]): Promise<void> {
    this.#follow(changes.flatMap(({ itemId }) => itemId ?? []));
    // a message window has created these
    const unread = changes.flatMap(({ itemId, type }) =>
      itemId && type === 'chtCreated' && !this.#cache.getById(itemId) ? itemId : [],
    );
    if (unread.length === 0) return;
    await this.#cache.loadContacts(unread, { quiet: true });
    this.#follow(unread);
  }

  /** Makes the rows of these contacts what the cache holds. One that has moved leaves and comes in one step. */
  #follow(ids: readonly string[]): void {
    if (this.#state !== 'loaded') return;
    const all = new Set([...ids, ...ids.map((id) => this.#cache.moved.presentId(id))]);
    const changed = [...all].filter((id) => this.#byId.get(id)?.contact !== this.#wanted(id));
    if (changed.length === 0) return;
    if (changed.length > MOST_PLACED) this.#fill(this.#cache.getContacts());
    else for (const id of changed) this.#replace(id, this.#wanted(id));
    this.#show();
    this.fire('datamodified');
  }

  #wanted(id: string): ContactData | undefined {
    const contact = this.#cache.getContact(id);
    return contact && this.#belongs(contact) ? contact : undefined;
  }

  #belongs({ id, folderId }: ContactData): boolean {
    return this.showsFolder(folderId) && !this.#leaving.has(id);
  }

  #fill(contacts: readonly ContactData[]): void {
    const compare = comparisonFor(this.#sort);
    this.#all = contacts
      .filter((contact) => this.#belongs(contact))
      .map((contact) => this.#recordOf(contact))
      .sort((one, other) => compare(one.keys, other.keys));
    this.#byId = new Map();
    for (const record of this.#all) this.#byId.set(record.id, record);
  }

  #replace(id: string, contact: ContactData | undefined): void {
    const old = this.#byId.get(id);
    const oldPlace = old ? this.#all.indexOf(old) : -1;
    if (old) this.#all.splice(oldPlace, 1);
    this.#byId.delete(id);
    if (!contact) return;
    const record = this.#recordOf(contact);
    // among namesakes a row stays where it was
    const stays = old && comparisonFor(this.#sort)(old.keys, record.keys) === 0;
    this.#all.splice(stays ? oldPlace : this.#placeFor(record), 0, record);
    this.#byId.set(id, record);
  }

  #placeFor({ keys }: ListedContact): number {
    const compare = comparisonFor(this.#sort);
    return placeIn(this.#all, (record) => compare(record.keys, keys) <= 0);
  }

  #show(): void {
    const matches = this.#searchText === undefined ? undefined : matcherFor(this.#searchText);
    const shown = matches ? this.#all.filter((record) => matches(this.#latest(record))) : [...this.#all];
    for (let position = 0; position < shown.length; position++) shown[position].index = position;
    this.#shown = shown;
    this.fire('datachanged', this);
    this.fire('refresh', this);
  }

  #recordOf(contact: ContactData): ListedContact {
    let record = this.#records.get(contact);
    if (!record) this.#records.set(contact, (record = new ListedContact(contact)));
    return record;
  }

  /** The cache completes a contact without a change notice. */
  #latest({ contact }: { contact: ContactData }): ContactData {
    return this.#cache.getContact(contact.id) ?? contact;
  }
}
