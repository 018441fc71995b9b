import { environment } from '../../../ui/environment.ts';
import { changeUnasked } from '../../../ui/unasked.ts';
import { attempt, changeDistributor, Mails } from '../../api/api.ts';
import { isRecord } from '../../api/calls/CallResponse.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import type { Filter } from '../../frame/data/filters.ts';
import type { Plain } from '../../frame/data/mapping.ts';
import type { Action, Operation, OperationOptions } from '../../frame/data/Operation.ts';
import { Store } from '../../frame/data/Store.ts';
import { comparisonOf, type Direction, type Sorter } from '../../frame/data/sorting.ts';
import type { LoadOptions, StoreEvents } from '../../frame/data/storeTypes.ts';
import type { SavedSearch, SearchStore, SearchTarget } from '../../frame/search/searchTypes.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { LeavingMails } from './LeavingMails.ts';
import { MailModel } from './MailModel.ts';
import { mailWrites } from './MailWrites.ts';
import { mailCache } from './mailCache.ts';
import { getDefaultSort } from './mailOrder.ts';
import { hasFulltext, isWithinSentItems, keyOf, type MailSelection, selectionOf } from './mailSelection.ts';

declare module '../../frame/data/Operation.ts' {
  interface OperationOptions {
    /** Marks a read that appends the rows missing at the end of a page. */
    isRefill?: boolean;
    /** The selected mails keep their rows, also when they belong to another page now. */
    keepsSelected?: boolean;
  }
}

export interface MailStoreEvents extends StoreEvents<MailModel> {
  quicksearchcompleted: [store: MailStore];
  quicksearchreseted: [store: MailStore];
  /** The list shows what the user's search or quick filter has found: so many mails on all pages. */
  found: [count: number];
  /** Text and terms of the search were forgotten, by a reset or because a folder was opened. */
  searchended: [store: MailStore];
  /** Rows were removed from the list; `left` rows remain. */
  localremove: [store: MailStore, left: number];
  /** Between these two events the page is refilled in the background: no load mask, no full redraw. */
  beforeloadrestofpage: [store: MailStore];
  afterloadrestofpage: [store: MailStore];
  /** In a message window: its mail has been moved or deleted. */
  removeDone: [store: MailStore];
}

export interface MailStoreOptions {
  storeId?: string;
  /** For the store of a reading view, which holds one mail and no pages. */
  dontListenPageSize?: boolean;
}

/** The quick filters of the folder's list. Other terms belong to the search and end with it. */
const FOLDER_FILTERS = new Set(['isSeen', 'hasAttachment', 'isFlagged']);
const DEFAULT_PAGE_SIZE = 50;
const LARGEST_PAGE_SIZE = 500;
/** The delay before a failed load is retried; it doubles with each failure. */
const RETRY_DELAY = 4000;
const LONGEST_RETRY_DELAY = 300_000;
/** Characters of the preview in a row. */
const PREVIEW_LENGTH = 100;

/**
 * The mails of a folder, or those that a search has found, page by page.
 *
 *     const mails = new MailStore();
 *     await mails.setFolder(inbox, { property: 'receiveDate', direction: 'Desc' });
 *     const staying = await mails.moveToFolder(mails.getRange(0, 2), trashId);
 *
 * A mail is the same record in all lists and views of the window, also after a reload. `LeavingMails` carries out moves
 * and deletions.
 */
export class MailStore extends Store<MailModel> implements SearchStore {
  declare readonly events: MailStoreEvents;

  /** False for the store of a reading view, which has no pages. */
  readonly isList: boolean;
  /** The open folder; none while a search looks elsewhere. */
  folder: Folder | undefined;
  /** The last search, in whatever form the search field stores it. */
  searchText: string | SavedSearch | undefined;
  /** Extra search terms by name, in the server's query language. They apply from the next load on. */
  readonly queryFilters = new Map<string, string>();
  /** Gives what the user has selected in the list. */
  selected: () => readonly MailModel[] = () => [];

  #folderAside: Folder | undefined;
  #isSearch = false;
  /** The searched text, bubbles included. */
  #words = '';
  #selection: MailSelection = { folderIds: [constants.baseFolders.inbox] };
  /** The selected mail: a reload requests the page that holds it. */
  #selectedId: string | undefined;
  /** The key of the query that gave the present records. */
  #shownKey = '';
  #wanted: Operation<MailModel> | undefined;
  /** What is being read is the present page once more, in the background. */
  #isReadAgain = false;
  #rowsBefore = 0;
  #failures = 0;
  /** Quiet: the user has been shown the first failure. */
  readonly #retry = this.timer(() => void this.reload(true, { quiet: true }));
  readonly #leaving: LeavingMails;
  /** The mails that the server gave for this page, each with whether it sorted it behind the others for its mark. */
  #placed = new Map<MailModel, boolean>();

  constructor({ dontListenPageSize = false, storeId }: MailStoreOptions = {}) {
    super({
      model: MailModel,
      storeId,
      pageSize: pageSizeOf(settings.get('webmail.pageSize')),
      remoteFilter: true,
      remoteSort: true,
    });
    this.isList = !dontListenPageSize;
    this.#leaving = this.own(new LeavingMails(this));
    if (dontListenPageSize) return;
    const listener = 'mailPageSize';
    this.own(
      changeDistributor.setStateListener({
        id: listener,
        changeTypes: [listener],
        onChange: ({ data }) => {
          this.pageSize = data.pageSize;
          void this.reload();
        },
      }),
    );
  }

  getFolder(): Folder | undefined {
    return this.folder;
  }

  // --- what is shown

  /** Opens a folder at its first page, or at the page that holds a mail. Ends a search; quick filters stay on. */
  setFolder(folder: Folder, sorter?: Sorter<MailModel>, mailId?: string): Promise<Operation<MailModel>> {
    this.folder = folder;
    if (sorter?.property) this.setSorter(sorter.property, sorter.direction);
    this.#isSearch = false;
    this.#forgetSearch();
    return this.#show(selectionOf([folder.id], [...this.queryFilters.values()], '', hasFulltext(folder)), mailId);
  }

  /** Remembers the selected mail, whose page a reload shows. */
  updateSelectedItem(itemId?: string): void {
    this.#selectedId = itemId;
  }

  /** Orders by a field, and by the folder's own order where that leaves mails equal. Loads nothing. */
  setSorter(field: string, direction: Direction = 'Asc'): void {
    const isAscending = direction.toLowerCase() === 'asc';
    // the server sorts by "is read", the user by "is unread"
    const first: Direction = isAscending === (field !== 'isSeen') ? 'Asc' : 'Desc';
    const second = getDefaultSort(this.folder ?? this.#folderAside);
    this.sorters = [{ id: 'sortorder', property: field, direction: first }];
    if (second.property !== field) this.sorters.push(second);
  }

  loadSorted(field: string, direction?: Direction): Promise<Operation<MailModel>> {
    this.setSorter(field, direction);
    return this.load();
  }

  // --- search

  /** Searches the open folder (`false`), all folders (`true`), or the one with an id. */
  quicksearch(target: SearchTarget, words: string, useFulltext = false): void {
    this.searchText = this.#words = words;
    const folder = target ? undefined : (this.folder ?? this.#folderAside);
    if (!target && !folder) return;
    const folderIds = target === true ? [] : [target || (folder?.id ?? '')];
    const selection = selectionOf(folderIds, [...this.queryFilters.values()], words, useFulltext);
    const isSame = selection.condition && keyOf(selection) === keyOf(this.#selection);
    if (isSame && this.queryFilters.size === 0 && this.#failures === 0) return;

    if (target && this.folder) this.#folderAside = this.folder;
    this.folder = folder;
    this.#isSearch = Boolean(target || words) || this.hasSearchTerms();
    void this.#show(selection).then(({ aborted, successful }) => {
      if (successful && !aborted) this.fire('found', this.totalCount);
    });
    this.fire('quicksearchcompleted', this);
  }

  /** Runs the present search of the open folder again, after its quick filters have changed. */
  reQuickSearch(): void {
    const { folder, searchText } = this;
    this.quicksearch(false, this.#words, folder && hasFulltext(folder));
    this.searchText = searchText;
  }

  /** The terms of the search, without the folder's quick filters. */
  getSearchTerms(): [name: string, term: string][] {
    return [...this.queryFilters].filter(([name]) => !FOLDER_FILTERS.has(name));
  }

  hasSearchTerms(): boolean {
    return this.getSearchTerms().length > 0;
  }

  /**
   * Shows the folder again that was open before the search; its quick filters stay. The newer look turns to the mail that
   * was found, the older one begins at the top.
   */
  resetQuickSearch(): void {
    this.#forgetSearch();
    const folder = this.folder ?? this.#folderAside;
    if (!this.#isSearch || !folder) return;
    const found = environment.look === 'newer' ? this.getById(this.#selectedId ?? '') : undefined;
    void this.setFolder(folder, undefined, found?.folderId === folder.id ? found.id : undefined);
    this.fire('quicksearchreseted', this);
  }

  getLastSearchText(): string | SavedSearch | undefined {
    return this.searchText;
  }

  /** There is no folder to search. */
  forbiddenQuickSearch(): boolean {
    return !this.folder && !this.#folderAside;
  }

  /** The list shows what a search has found. Quick filters alone are no search: the list then follows the folder. */
  isSearchResults(): boolean {
    return this.#isSearch;
  }

  /** The list is of this folder, alone or among others that were named. */
  isListOf(folderId: string): boolean {
    return this.#selection.folderIds.includes(folderId);
  }

  isFolderWithinSentItems(): boolean {
    return isWithinSentItems(this.folder ?? getFolders().getById(this.#selection.folderIds[0] ?? ''));
  }

  #forgetSearch(): void {
    this.searchText = undefined;
    this.#words = '';
    for (const [name] of this.getSearchTerms()) this.queryFilters.delete(name);
    this.fire('searchended', this);
  }

  #show(selection: MailSelection, mailId?: string): Promise<Operation<MailModel>> {
    this.#selection = selection;
    this.#selectedId = mailId;
    this.turnTo(1);
    return this.load();
  }

  // --- loading

  override load(options: LoadOptions<MailModel> = {}): Promise<Operation<MailModel>> {
    this.#leaving.finish();
    return this.#isOnPage ? this.loadByMailId(false, options) : super.load(options);
  }

  override reload(silent = false, options?: LoadOptions<MailModel>): Promise<Operation<MailModel>> {
    this.#leaving.finish();
    return this.#isOnPage ? this.loadByMailId(silent, options) : super.reload(silent, options);
  }

  /** Loads the page again after others have added or removed mails. The list stays where it is, with all selected mails. */
  followOthers(): Promise<Operation<MailModel>> {
    mailWrites.enforceSend(); // the server sorts by the marks that it has
    this.#leaving.finish();
    // another page, order or folder that is on its way is only asked for once more
    const wanted = this.#isReadAgain ? undefined : this.#wanted;
    if (!wanted) return super.reload(true, { keepsSelected: true });
    const isForMail = wanted.action === 'readPage' && this.#selectedId !== undefined; // it may have been deselected since
    return isForMail ? this.loadByMailId(true) : super.reload(true);
  }

  /** The same after missed change notices: a selected mail that is no longer on the page may have been removed, too. */
  async followMissed(): Promise<void> {
    const operation = await this.followOthers();
    const listed = idsIn(operation);
    const kept = operation.successful ? this.selected().filter(({ id }) => !listed.has(id)) : [];
    if (kept.length === 0) return;
    const { refused } = await attempt(Mails.getById({ ids: kept.map(({ id }) => id) }, { quiet: true }));
    const gone = kept.filter((_, place) => refused.get(place)?.code === ErrorCodeNoSuchEntity);
    if (gone.length > 0) changeUnasked(() => this.takeOut(gone));
  }

  override loadPage(page: number, options?: LoadOptions<MailModel>): Promise<Operation<MailModel>> {
    // the present page may be on its way once more, because others have changed it
    const isShown = !this.isBeingRead || this.#isReadAgain;
    const goesOn = page === this.currentPage + 1 && isShown;
    const staying = this.records.filter((mail) => this.#staysBefore(mail)).length;
    const missing = goesOn ? Math.max(0, this.pageLength - staying) : 0;
    mailWrites.enforceSend(); // the server counts by the marks that it has
    this.turnTo(page - Math.floor(missing / this.pageSize), missing % this.pageSize);
    // also where the number of the page stays, none of its mails takes the place of a selected one
    for (const mail of this.records) mail.index = Number.POSITIVE_INFINITY;
    this.#selectedId = undefined;
    return this.load(options);
  }

  /** Sets the current page without loading it. */
  turnTo(page: number, rowsBefore = 0): void {
    this.currentPage = page;
    this.#rowsBefore = rowsBefore;
  }

  /**
   * The number of rows that had moved up to the previous page when the user turned to this one: some of its mails were
   * deleted, or read in the list of unread ones. They are shown at the top of this page, or the user would skip them.
   */
  get rowsBefore(): number {
    return this.#rowsBefore;
  }

  /** The position of the page's first row in the server's list. */
  override get pageStart(): number {
    return Math.max(0, super.pageStart - this.#rowsBefore);
  }

  /** How many rows the present page has when it is full. */
  get pageLength(): number {
    return this.pageSize + this.#rowsBefore;
  }

  /** Loads the page that holds the selected mail. */
  loadByMailId(silent = false, options: LoadOptions<MailModel> = {}): Promise<Operation<MailModel>> {
    const operation = this.createReadOperation(options, 'readPage');
    operation.start = undefined; // the server finds it
    return this.read(operation, options, silent);
  }

  /** Whether a reload can request the page of the selected mail. */
  get #isOnPage(): boolean {
    return this.#selectedId !== undefined && this.#rowsBefore === 0 && !this.#leftOut;
  }

  /**
   * The selected mail, if it no longer passes the quick filters: one that was just read, in the list of unread mails.
   */
  get #leftOut(): MailModel | undefined {
    const mail = this.#selectedId === undefined ? undefined : this.getById(this.#selectedId);
    return mail && !this.#isSearch && !this.#passes(mail) ? mail : undefined;
  }

  #passes(mail: MailModel): boolean {
    const isRead = this.queryFilters.has('isSeen') && mail.isSeen();
    return !isRead && (mail.isFlagged() || !this.queryFilters.has('isFlagged'));
  }

  #place(mails: readonly MailModel[], { isRefill, keepsSelected }: OperationOptions): void {
    const before = this.#placed;
    // what others have brought to the end of the page may be out of sight, so the next page shows it again
    const last = mails.findLastIndex((mail) => this.#staysBefore(mail));
    // a whole page of new mails is at its beginning
    const isNew = last < 0 && (this.getCount() === 0 || this.records.some((mail) => this.#staysBefore(mail)));
    const end = keepsSelected && !isNew ? last + 1 : mails.length;
    const placed = mails.slice(0, end).map((mail) => [mail, this.#isBehind(mail)] as const);
    this.#placed = new Map([...(isRefill ? before : []), ...placed]);
  }

  /** Whether the mail still lies before those of the next page. */
  #staysBefore(mail: MailModel): boolean {
    const wasBehind = this.#placed.get(mail);
    return this.#passes(mail) && (wasBehind || (wasBehind === false && !this.#isBehind(mail)));
  }

  /** In a list that is sorted by a mark: the mail comes after those with the other value. */
  #isBehind(mail: MailModel): boolean {
    const [{ direction, property } = {}] = this.sorters;
    const isMarked = property === 'isSeen' ? mail.isSeen() : property === 'isFlagged' && mail.isFlagged();
    return isMarked === (direction === 'Asc');
  }

  protected override async read(
    operation: Operation<MailModel>,
    options: LoadOptions<MailModel>,
    silent?: boolean,
  ): Promise<Operation<MailModel>> {
    const { isRefill } = operation.options;
    if (!isRefill) {
      this.#isReadAgain = silent === true && (!this.isBeingRead || this.#isReadAgain);
      this.#wanted = operation;
      this.#retry.cancel();
    }
    await super.read(operation, options, silent);
    // `onProxyLoad` never ran if the read was given up, as during a logout that the server then refused
    if (this.#wanted === operation) this.#wanted = undefined;
    if (operation.successful && !isRefill) this.#failures = 0;
    if (!operation.successful && !operation.aborted && !this.destroyed) {
      this.#retry.start(Math.min(RETRY_DELAY * 2 ** this.#failures++, LONGEST_RETRY_DELAY));
    }
    return operation;
  }

  /** A load that will replace the list is in flight. */
  get isBeingRead(): boolean {
    return this.#wanted !== undefined;
  }

  protected override createReadOperation(options: LoadOptions<MailModel>, action?: Action): Operation<MailModel> {
    const preview = environment.look === 'newer' ? { plainPreviewLimit: PREVIEW_LENGTH } : {};
    const operation = super.createReadOperation({ ...preview, ...options }, action);
    if (options.limit === undefined) operation.limit = this.pageLength;
    const { condition, folderIds } = this.#selection;
    const filters: Filter<MailModel>[] = [{ property: 'folderIds', value: folderIds }];
    if (condition) filters.push({ property: condition.property, value: { cmp: '~', value: condition.value } });
    if (action === 'readPage') filters.push({ property: 'id', value: this.#selectedId });
    operation.filters = [...filters, ...operation.filters];
    return operation;
  }

  protected override onProxyLoad(operation: Operation<MailModel>): void {
    if (this.#wanted === operation) this.#wanted = undefined;
    this.fire('afterloadrestofpage', this);
    const { options, resultSet, successful } = operation;
    const key = keyOf(this.#selection);
    const isOther = key !== this.#shownKey;
    this.#shownKey = key;
    // or the mails of the previous folder would be shown under the new name
    if (!successful && isOther) this.removeAll();
    if (!successful || !resultSet) {
      if (isOther) this.totalCount = 0;
      super.onProxyLoad(operation);
      return;
    }
    if (operation.start !== undefined && !options.isRefill) {
      this.currentPage = Math.floor((operation.start + this.#rowsBefore) / this.pageSize) + 1;
    }
    const listed = idsIn(operation);
    resultSet.total = this.#leaving.shownTotal(resultSet.total, listed, operation.order, options.isRefill ?? false);
    const hasHidden = resultSet.records.length < listed.size;
    resultSet.records = resultSet.records.map((mail) => known(mail, operation.order));
    this.#place(resultSet.records, options);
    const open = options.isRefill ? undefined : this.#leftOut;
    // the user is reading it, so it keeps its row until another mail is selected
    const kept = new Set(open && [open]);
    // not those of the folder before, which are still here if the read that opened this one was given up
    if (options.keepsSelected && !isOther) {
      for (const mail of this.selected()) if (mail.stores.includes(this)) kept.add(mail);
    }
    const loaded = resultSet.records;
    for (const mail of kept) {
      if (loaded.includes(mail)) continue;
      const compare = comparisonOf(this.sorters);
      const next = isOther
        ? loaded.find((other) => compare(mail, other) < 0)
        : this.getRange(this.indexOf(mail) + 1).find((other) => loaded.includes(other));
      loaded.splice(next ? loaded.indexOf(next) : loaded.length, 0, mail);
      if (mail === open) resultSet.total++;
    }
    if (options.isRefill) {
      this.totalCount = resultSet.total;
      resultSet.records = resultSet.records
        .filter((mail) => !mail.stores.includes(this))
        .slice(0, this.#leaving.missing);
    }
    super.onProxyLoad(operation);
    this.#leaving.afterAnswer(!options.isRefill && (hasHidden || resultSet.records.length === 0));
  }

  // --- moving and deleting

  /**
   * Moves mails. Returns those that the server refused, so that the caller can correct the unread counts it has
   * adjusted.
   */
  moveToFolder(mails: readonly MailModel[], folderId: string): Promise<readonly MailModel[]> {
    const folders = getFolders();
    const isRead = folderId === folders.getDeletedItemsId() || folderId === folders.getJunkEmailId();
    if (isRead) for (const mail of mails) if (mail.isUnread() && !mail.isReadOnly()) void mail.write({ isSeen: true });
    return this.#leaving.leave(mails, folderId);
  }

  /** Deletes mails for good and gives those that stay. With `isMove` they only leave the list. */
  override async remove(records: MailModel | readonly MailModel[], isMove = false): Promise<readonly MailModel[]> {
    const mails = [records].flat();
    if (!isMove) return this.#leaving.leave(mails);
    this.takeOut(mails);
    return [];
  }

  /**
   * Removes the rows of mails that another client has moved or deleted, and refills the page. The total comes with the
   * refill, since the last answer may already have left them out.
   */
  takeOut(mails: readonly MailModel[]): void {
    mailWrites.noteGone(mails.map(({ id }) => id));
    this.takeRows(mails);
    this.#leaving.awaitAnswers();
    this.#leaving.settle();
    this.fire('localremove', this, this.getCount());
  }

  /** Removes only the rows, without a refill or a request. Gives their number. */
  takeRows(mails: readonly MailModel[]): number {
    const { length } = this.records;
    // the server can't find the page of a mail that is gone
    if (mails.some(({ id }) => id === this.#selectedId)) this.#selectedId = undefined;
    void super.remove(mails, true);
    return length - this.records.length;
  }

  /** Appends rows from the server. Gives all ids of the answer, those of hidden mails included. */
  async readRest(start: number, limit: number): Promise<string[] | undefined> {
    this.#selectedId = undefined;
    const options = { start, limit, addRecords: true, isRefill: true };
    const operation = await this.read(this.createReadOperation(options), options, true);
    return operation.successful ? [...idsIn(operation)] : undefined;
  }

  override destroy(): void {
    super.destroy();
    this.removeAll(true); // releases the records from the cache
  }

  /** Identifies the folder or search that the list shows. */
  get listKey(): string {
    return this.#shownKey;
  }
}

function idsIn({ response }: Operation): Set<string> {
  const result = response?.decoded?.result;
  const list = isRecord(result) && Array.isArray(result.list) ? result.list : [];
  return new Set(list.map((mail) => String(mail.id)));
}

/** The cached record of a mail, updated with what was loaded; else the loaded record. */
function known(loaded: MailModel, readOrder: number): MailModel {
  const mail = mailCache.get(loaded.id);
  mail?.takeOver(loaded.raw as Plain, readOrder); // a plain object of the server's
  return mail ?? loaded;
}

/** The stored page size if it is usable: the server refuses a non-number, and a huge page would freeze the window. */
function pageSizeOf(stored: unknown): number {
  const size = Math.floor(Number(stored));
  return size > 1 && size <= LARGEST_PAGE_SIZE ? size : DEFAULT_PAGE_SIZE;
}
