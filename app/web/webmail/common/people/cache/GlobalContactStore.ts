import * as api from '../../../api/api.ts';
import type { CallError, Quiet } from '../../../api/calls/types.ts';
import { ErrorCodeNoSuchEntity } from '../../../api/catalogue/consts.ts';
import { MovedIds } from '../../../frame/data/MovedIds.ts';
import { nextOrder } from '../../../frame/data/Operation.ts';
import { openerStore, sharedStores } from '../../../frame/data/sharedStores.ts';
import { byServer, OWN_SERVER, serverOf, tellAway } from '../../folders/data/servers.ts';
import { getFolders } from '../../folders/data/startFolders.ts';
import { inShortTasks } from '../inShortTasks.ts';
import { announce } from './announce.ts';
import { CachedContacts, type CachedContactsEvents } from './CachedContacts.ts';
import { autoFolderId, type ContactData, hasId, isAutoCreated } from './ContactData.ts';
import { ContactLists } from './ContactLists.ts';
import { ContactNotices } from './ContactNotices.ts';
import { ContactWriter, showErrors } from './ContactWriter.ts';

export interface GlobalContactStoreEvents extends CachedContactsEvents {
  /** The contact folders couldn't be read. The errors haven't been shown. */
  contactloadfailed: [errors: readonly CallError[]];
  /** The same for the folder of the remembered addresses. */
  contactautocompleteloadfailed: [errors: readonly CallError[]];
}

export interface LoadRequest {
  /** Doesn't wait for the remembered addresses. */
  fireBeforeLoad?: boolean;
  /** Without any: all contact folders. */
  folderIds?: readonly string[];
  includeAutoCreated?: boolean;
  start?: number;
  limit?: number;
}

export interface LookUpRequest {
  /** False asks for all fields. */
  fromServerCache?: boolean;
  /** Asks the server also for contacts that the cache holds. */
  isLoadOnChanges?: boolean;
  quiet?: Quiet;
}

export interface LookUp {
  /** Those that were found, in the order of their ids. */
  contacts: ContactData[];
  errors: readonly CallError[];
}

declare global {
  interface SharedStores {
    GlobalContactStore: GlobalContactStore;
  }
}

let instance: GlobalContactStore | undefined;

/**
 * All contacts of the user, loaded at the first demand and kept current. Every write of a contact goes through `write`.
 * The cache announces each change as a local change notice after it has taken it in, and all views of contacts follow
 * those notices, not the server's.
 *
 *     const cache = GlobalContactStore.getInstance();
 *     await cache.onLoaded();
 *     const [contact] = cache.getContactsByEmail('ben@example.org');
 *     if (contact) await cache.write.update([{ id: contact.id, nickName: 'Ben' }]);
 */
export class GlobalContactStore extends CachedContacts {
  declare readonly events: GlobalContactStoreEvents;

  static getInstance(): GlobalContactStore {
    if (!instance || instance.destroyed) sharedStores.GlobalContactStore = instance = new GlobalContactStore();
    return instance;
  }

  isLoaded = false;
  readonly write = new ContactWriter(this);
  readonly moved = new MovedIds();

  /** By server: one that doesn't answer holds up only its own. */
  readonly #lists = new Map<string, ContactLists>();
  /** The two stages of the load in progress; each answers whether it has succeeded. */
  #load: { folders: Promise<boolean>; all: Promise<boolean> } | undefined;
  #hasFolders = false;
  /** The reads of other people's servers that are under way, by server. */
  readonly #owed = new Map<string, Promise<void>>();

  constructor() {
    super();
    this.own(new ContactNotices(this));
  }

  get loading(): boolean {
    return this.#load !== undefined;
  }

  /** Whether it holds the contact folders, or is about to. */
  get isInUse(): boolean {
    return this.#hasFolders || this.loading;
  }

  /** Resolves when the load has ended, also after a failure: see `isLoaded`. The next call tries again. */
  async onLoaded(): Promise<void> {
    if (!this.isLoaded) await this.#startLoad().all;
  }

  /** The read that may still bring contacts of a folder, if it lies on another person's server. */
  owed(folderId: string): Promise<void> | undefined {
    return this.#owed.get(serverOf(getFolders().getById(folderId)));
  }

  /** The chosen contacts in the cache's order; nothing when they couldn't be loaded. */
  async load(request: LoadRequest = {}): Promise<ContactData[] | undefined> {
    const { fireBeforeLoad, folderIds = [], includeAutoCreated, start = 0, limit = -1 } = request;
    if (!this.isLoaded && !(await this.#startLoad()[fireBeforeLoad ? 'folders' : 'all'])) return undefined;
    const isChosen = (contact: ContactData) =>
      folderIds.includes(contact.folderId ?? '') || (isAutoCreated(contact) ? includeAutoCreated : !folderIds.length);
    return this.getContacts()
      .filter(isChosen)
      .slice(start, limit < 0 ? undefined : start + limit);
  }

  /** Reads everything again and announces the differences; false when that failed. */
  async reload(): Promise<boolean> {
    const errors = [...(await this.refreshFolders([])), ...(await this.#readRemembered(true))];
    return errors.length === 0;
  }

  /** Single contacts, from memory where it has what is asked for. Announces nothing. */
  async loadContacts(
    contacts: string | { id: string } | readonly (string | { id: string })[],
    request: LookUpRequest = {},
  ): Promise<LookUp> {
    const { fromServerCache = true, isLoadOnChanges, quiet } = request;
    const ids = [contacts].flat().map((one) => (typeof one === 'string' ? one : one.id));
    const isEnough = (held?: ContactData) => held && !isLoadOnChanges && (fromServerCache || held.isFullyLoaded);
    const missing = new Set(ids.filter((id) => !isEnough(this.getContact(id))));
    const errors: CallError[] = [];
    for (let asked = [...missing]; asked.length > 0; ) {
      const order = nextOrder();
      const method = fromServerCache ? api.Contacts.getByIdFromCache : api.Contacts.getById;
      const answer = await api.attempt(method({ ids: asked }, { quiet }));
      errors.push(...answer.errors);
      const read = (answer.result?.result ?? []).filter(hasId);
      const current = read.filter((contact) => !this.isOutdated(contact, order));
      for (const { id } of current) missing.delete(id);
      // what was written while the read was under way is read once more
      asked = read.filter(({ id }) => missing.has(id) && this.getById(id)).map(({ id }) => id);
      const complete = (one: ContactData) =>
        fromServerCache ? this.withOtherFields(one) : { ...one, isFullyLoaded: true };
      this.keep(current.map(complete), order);
    }
    return { contacts: ids.flatMap((id) => (missing.has(id) ? [] : (this.getContact(id) ?? []))), errors };
  }

  /** Loads folders that the user has subscribed to, and announces their contacts. */
  async addContactFolder(folderIds: string | readonly string[]): Promise<void> {
    const ids = [folderIds].flat();
    if (ids.length > 0) showErrors(await this.refreshFolders(ids));
  }

  /** Drops the contacts of folders and announces them as deleted; the server isn't asked to do anything. */
  removeContactFolder(folderIds: string | readonly string[]): void {
    const ids = [folderIds].flat();
    if (ids.length > 0) announce({ deleted: this.dropFolders(ids) });
  }

  /** Reads folders, without any all of them, and announces the differences. Returns the errors, which have not been shown. */
  refreshFolders(folderIds: readonly string[]): Promise<readonly CallError[]> {
    return this.#readFolders(folderIds, true);
  }

  // Loading

  #startLoad(): { folders: Promise<boolean>; all: Promise<boolean> } {
    if (this.#load) return this.#load;
    const opener = openerStore('GlobalContactStore');
    const isCopy = opener?.isLoaded === true;
    const folders = isCopy ? this.#copy(opener.getContacts()) : this.#loadFolders();
    const all = folders
      .then(async (isDone) => (this.isLoaded = isDone && (isCopy || (await this.#loadRemembered()))))
      .finally(() => {
        this.#load = undefined;
        if (this.isLoaded) this.fire('load', this, this.records, true);
      });
    this.#load = { folders, all };
    return this.#load;
  }

  async #loadFolders(): Promise<boolean> {
    if (this.#hasFolders) return true;
    const errors = await this.#readFolders([], false);
    if (errors.length > 0) this.fire('contactloadfailed', errors);
    return (this.#hasFolders = errors.length === 0);
  }

  async #loadRemembered(): Promise<boolean> {
    const errors = await this.#readRemembered(false);
    if (errors.length > 0) this.fire('contactautocompleteloadfailed', errors);
    return errors.length === 0;
  }

  /** A mailbox that has no such folder has nothing remembered. */
  async #readRemembered(announces: boolean): Promise<readonly CallError[]> {
    const errors = autoFolderId() ? await this.#readFolders([autoFolderId()], announces) : [];
    return errors.filter(({ code }) => code !== ErrorCodeNoSuchEntity);
  }

  /** Doesn't wait for other people's servers beside the user's own: their contacts are announced when they come. */
  async #readFolders(folderIds: readonly string[], announces: boolean): Promise<readonly CallError[]> {
    const [[server, ids] = [OWN_SERVER, folderIds], ...others] = await byServer(folderIds, 'FContact');
    for (const [owner, theirs] of others) {
      const reading = this.#readServer(owner, theirs, true).then((errors) => {
        if (errors.length > 0) tellAway(owner);
        if (this.#owed.get(owner) === reading) this.#owed.delete(owner);
      });
      this.#owed.set(owner, reading);
    }
    return this.#readServer(server, ids, announces);
  }

  async #readServer(server: string, folderIds: readonly string[], announces: boolean): Promise<readonly CallError[]> {
    const lists = this.#lists.get(server) ?? new ContactLists();
    this.#lists.set(server, lists);
    const { contacts, errors, order } = await lists.read(folderIds);
    if (!contacts) return errors;
    const changes = await this.takeList(contacts, order, (contact) =>
      folderIds.length > 0 ? folderIds.includes(contact.folderId ?? '') : !isAutoCreated(contact),
    );
    if (announces) announce(changes);
    return [];
  }

  /** A message window gets no change notices, so it reads a contact's other fields itself when it needs them. */
  async #copy(contacts: readonly ContactData[]): Promise<boolean> {
    const order = nextOrder();
    const copies: ContactData[] = [];
    // objects of the opener would keep that window in memory when it closes
    await inShortTasks([...contacts], (contact) => copies.push({ ...structuredClone(contact), isFullyLoaded: false }));
    await this.takeList(copies, order, () => false);
    return (this.#hasFolders = true);
  }
}
