import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import { changeUnasked } from '../../../../ui/unasked.ts';
import type * as api from '../../../api/api.ts';
import type { ApiHooks } from '../../../api/calls/hooks.ts';
import { logOut } from '../../../frame/application/logOut.ts';
import { constants } from '../../../frame/start/constants.ts';
import { tr } from '../../../locale/translate.ts';
import type { SharingInfo } from './branches.ts';
import type { Folder, FolderValues } from './Folder.ts';
import { FolderList } from './FolderList.ts';
import { FolderLoader } from './FolderLoader.ts';
import { FolderLoads } from './FolderLoads.ts';
import { FolderNotices } from './FolderNotices.ts';
import { FolderPaths } from './FolderPaths.ts';
import { FolderWrites } from './FolderWrites.ts';
import { BEFORE_FOLDERS, type FolderMessages, type FolderServer } from './folderTypes.ts';
import { mergeFolders } from './mergeFolders.ts';
import { SubscribedFoldersLoader } from './SubscribedFoldersLoader.ts';

export interface GlobalFolderStoreEvents extends SourceEvents {
  /** Folders were added, removed, moved or changed. */
  datachanged: [store: GlobalFolderStore];
  /** A folder's unread count has changed. */
  unreadchange: [store: GlobalFolderStore, folder: Folder];
  /** A load has ended, and its callbacks have run. `isNews`: its list was just read from the server. */
  allfoldersloaded: [store: GlobalFolderStore, isNews: boolean];
}

export interface LoadSettings {
  callback?(load: FolderLoad): void;
  scope?: object;
}

/** The result of a load, merged with the caller's settings. */
export interface FolderLoad extends LoadSettings {
  records: readonly Folder[];
}

export interface GlobalFolderStoreOptions {
  messages?: FolderMessages;
  /** The calendars of a linked account elsewhere, as folders of the place `FPlaceMicrosoft`. */
  loadCalendars?(): Promise<readonly FolderValues[]>;
  /** Change notices of folders come in bursts: the reload starts so many milliseconds after the last. */
  quietTime?: number;
  /** The list of the window that opened this one, while that is there. */
  opener?(): OpenerFolders | undefined;
}

const RETRY_DELAY = 30_000;

/** What a window uses of the list of its opener. */
export type OpenerFolders = Pick<GlobalFolderStore, 'getUnreadCount' | 'setUnreadCount' | 'getValues'>;

/**
 * The window's cache of all folders that the user can see: own, archive, public and shared ones. All trees read from
 * it, and all writes go through it, as optimistic updates: `folders.write.rename(folder, name)`.
 */
export class GlobalFolderStore extends Source {
  declare readonly events: GlobalFolderStoreEvents;

  readonly write: FolderWrites;
  readonly loader: SubscribedFoldersLoader;

  readonly #list = new FolderList();
  /** When each folder's unread count last came from the server. */
  readonly #countedAt = new Map<string, number>();
  /** When the list was last asked for. */
  #askedAt = 0;
  /** Others have changed folders, and the list couldn't be loaded since. */
  #isBehind = false;
  readonly #retry = this.timer(() => void this.#followOthers());
  readonly #paths = new FolderPaths(this.#list);
  readonly #messages: FolderMessages;
  readonly #loads: FolderLoads;
  readonly #server: FolderServer;
  readonly #options: GlobalFolderStoreOptions;

  constructor(server: FolderServer, options: GlobalFolderStoreOptions = {}) {
    super();
    this.#server = server;
    this.#options = options;
    this.#messages = options.messages ?? plainMessages(server.hooks);
    this.loader = new SubscribedFoldersLoader(server, this.#messages);
    const { loadCalendars = async () => [] } = options;
    const folderLoader = new FolderLoader(server, this.#messages, this.loader, loadCalendars);
    this.#loads = new FolderLoads({
      ask: (showsError) => {
        this.#askedAt = performance.now();
        return folderLoader.load(showsError && !this.#isBehind, (own) => {
          if (this.getCount() === 0) this.#take(own);
        });
      },
      take: (values) => changeUnasked(() => this.#take(values)),
      hasList: () => this.getCount() > 0,
      version: () => this.write.count,
      giveUp: () => this.#giveUp(),
      finished: (isNews) => this.fire('allfoldersloaded', this, isNews),
    });
    this.write = new FolderWrites(server, this.#list, {
      messages: this.#messages,
      changed: () => this.#changed(),
      reload: () => this.reload(),
    });
    this.own(
      new FolderNotices(server.changeDistributor, options.quietTime ?? 2000, {
        isNews: (change, times) => this.write.isNews(change, times),
        count: (id, count) => {
          this.#countedAt.set(id, performance.now());
          this.setUnreadCount(id, Math.max(0, count)); // the server sends a negative count when nothing is unread
        },
        changed: () => void this.#followOthers(),
      }),
    );
  }

  // --- loading

  isLoaded(): boolean {
    return this.#loads.isLoaded;
  }

  isLoading(): boolean {
    return this.#loads.isLoading;
  }

  /** Loads the list, or returns the loaded one; always asynchronously. Concurrent callers share a load. */
  load<S extends LoadSettings>(settings?: S): Promise<S & FolderLoad> {
    return new Promise((resolve) => {
      this.#loads.wait(() => {
        // the caller's settings are part of the result
        const load = { ...settings, records: this.#list.all } as S & FolderLoad;
        resolve(load);
        settings?.callback?.call(settings.scope ?? this, load);
      });
    });
  }

  /** Starts a load and resolves as soon as the user's own folders are there. */
  async loadOwn(): Promise<void> {
    if (this.getCount() > 0) return;
    void this.load();
    await new Promise<void>((resolve) => this.on('datachanged', () => resolve(), { once: true }));
  }

  /** Marks the cache as outdated, so that the next `load` asks the server. */
  invalidateData(): void {
    this.#loads.isLoaded = false;
    this.loader.forget();
  }

  /** Asks the server, also when the list is there; the old one serves until the answer. */
  reload(): Promise<FolderLoad> {
    this.invalidateData();
    return this.load();
  }

  /** Copies the folders of the window that opened this one, without a request. */
  loadDataFromParentStore(parentStore: OpenerFolders): void {
    this.#loads.isLoaded = true;
    this.#take(parentStore.getValues());
  }

  /** Plain copies, for another window. */
  getValues(): FolderValues[] {
    return this.#list.all.map((folder) => folder.getValues());
  }

  // --- looking up

  get all(): readonly Folder[] {
    return this.#list.all;
  }

  getCount(): number {
    return this.#list.all.length;
  }

  getById(id: string): Folder | undefined {
    return this.#list.get(id);
  }

  /** The root of the user's own mailbox. */
  getRoot(): Folder | undefined {
    return this.#list.root;
  }

  isFolderWriteableById(id: string): boolean {
    return this.#list.get(id)?.isWriteableFolder() ?? false;
  }

  getInboxId(): string | undefined {
    return this.#ownId('FSubInbox');
  }

  getDraftsId(): string | undefined {
    return this.#ownId('FSubDrafts');
  }

  getSentItemsId(): string | undefined {
    return this.#ownId('FSubSentItems');
  }

  getJunkEmailId(): string | undefined {
    return this.#ownId('FSubJunkEmail');
  }

  getDeletedItemsId(): string | undefined {
    return this.#ownId('FSubDeletedItems');
  }

  /** What the function gives for each folder, without what is empty. */
  getFoldersBy<T>(choose: (folder: Folder) => T | undefined | null | false): T[] {
    return this.#list.all.flatMap((folder) => choose(folder) || []);
  }

  /**
   * The folders from the mailbox down to this one. For a shared folder only the folder itself: its parents may be
   * hidden.
   */
  getFolderPath(id: string): Folder[] {
    const folder = this.#list.get(id);
    if (!folder) return [];
    return folder.t_isPlaceSubscribed() ? [folder] : [...folder.path()].reverse();
  }

  /** The ids of the user's own folders by their path ("INBOX/Suppliers"), and of the public and archive root by name. */
  get folderNameToGuidMapping(): ReadonlyMap<string, string> {
    return this.#paths.ids;
  }

  folderIdByName(name: string): string | undefined {
    return this.#paths.ids.get(name);
  }

  // --- unread mails

  /** Nothing for a mailbox, and for a folder that isn't in the list. */
  getUnreadCount(id: string): number | undefined {
    const opener = this.#options.opener?.()?.getUnreadCount(id);
    const folder = this.#counted(id);
    return opener ?? folder?.messageUnread;
  }

  /** `silent`: trees are updated, but no local change notice is raised. */
  setUnreadCount(id: string, count: number, silent = false): void {
    this.#options.opener?.()?.setUnreadCount(id, count, true);
    const folder = this.#counted(id);
    if (!folder) return;
    if (folder.messageUnread !== count) {
      folder.messageUnread = count;
      this.fire('unreadchange', this, folder);
    }
    if (!silent) this.#server.changeDistributor.fireUnreadCountChanged(id, count);
  }

  /** Returns the new count, which is never below 0. */
  changeUnreadCount(id: string, delta: number): number {
    const before = this.getUnreadCount(id);
    if (before === undefined) return 0;
    const count = Math.max(0, before + delta);
    this.setUnreadCount(id, count);
    return count;
  }

  /** Whether the server has sent the exact count of unread mails since a time of `performance.now()`. */
  isCountedSince(id: string, time: number): boolean {
    return (this.#countedAt.get(id) ?? 0) > time;
  }

  /**
   * Undoes an optimistic change of an unread count, unless the server has sent the exact count since `changedAt` (a
   * time of `performance.now()`).
   */
  takeBackUnreadCount(id: string, delta: number, changedAt: number): void {
    if (!this.isCountedSince(id, changedAt)) this.changeUnreadCount(id, -delta);
  }

  // --- shared folders

  /** Whether others share folders of this type with the user; for calendars also whether there are any of rooms. */
  detectFolderSubscription(type: api.FolderType): Promise<SharingInfo> {
    return this.loader.detectFolders(type, this.#list.all);
  }

  // --- private

  /** A change notice comes only once, so a load that has failed is repeated; the user has been told of the first. */
  async #followOthers(): Promise<void> {
    this.#loads.expire();
    await this.reload();
    this.#isBehind = !this.isLoaded();
    if (this.#isBehind) this.#retry.start(RETRY_DELAY);
    // raises a local notice of the Inbox's count for the window title and the badge
    this.changeUnreadCount(this.getInboxId() ?? '', 0);
  }

  /** The client can't work without folders: shows the error and logs out. */
  async #giveUp(): Promise<void> {
    const message = tr('Failed to load folders. Try to log in again.');
    await this.#messages.mustLogIn(message, tr('Go to the login page'));
    const { ok } = await logOut(this.#server.Session, BEFORE_FOLDERS);
    if (!ok) this.#messages.serverError(tr('Failed to logout user', 'calendar'));
  }

  #take(values: readonly FolderValues[]): void {
    const present = values.map((value) => {
      const { id = '' } = value;
      // a notice that came while the list was on its way has the newer count
      const messageUnread = this.isCountedSince(id, this.#askedAt) ? this.#list.get(id)?.messageUnread : undefined;
      this.#countedAt.set(id, performance.now());
      return messageUnread === undefined ? value : { ...value, messageUnread };
    });
    this.#list.replace(mergeFolders(present, this.#list, (id) => this.write.isRemoved(id)));
    this.write.reapply();
    this.#changed();
  }

  #changed(): void {
    this.#paths.forget();
    this.#followContacts();
    this.fire('datachanged', this);
  }

  /** Subscribes to all contact folders: address completion needs their change notices whichever module is open. */
  #followContacts(): void {
    const { changeDistributor } = this.#server;
    for (const { id, type } of this.#list.all) {
      if (type === 'FContact') changeDistributor.subscribeFolder(id, constants.CONTACTS_AUTOCOMPLETE);
    }
  }

  #ownId(subType: api.FolderSubType): string | undefined {
    return this.#list.all.find((folder) => folder.subType === subType && folder.isPlaceMailbox())?.id || undefined;
  }

  #counted(id: string): Folder | undefined {
    const folder = this.#list.get(id);
    return folder?.type === 'FRoot' ? undefined : folder;
  }
}

/** The fallback for a store that was made without `messages`. */
function plainMessages(hooks: ApiHooks): FolderMessages {
  return {
    serverError: (message) => hooks.serverErrors({ message }),
    mustLogIn: async (message) => hooks.serverErrors({ message }),
  };
}
