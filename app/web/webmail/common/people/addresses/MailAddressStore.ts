import { plainSigns } from '../../../../ui/inputMethods.ts';
import { type Question, Source, type SourceEvents } from '../../../../ui/Source.ts';
import * as api from '../../../api/api.ts';
import type { Change } from '../../../api/feed/Change.ts';
import type { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { sharedStores } from '../../../frame/data/sharedStores.ts';
import { people } from '../../../frame/shell/people/people.ts';
import { windowMode } from '../../../frame/start/windowMode.ts';
import { soughtName } from '../../../frame/utils/unspacedNames.ts';
import { addressKey } from '../cache/AddressHolders.ts';
import { autoFolderId, type ContactData, hasId } from '../cache/ContactData.ts';
import type { ContactPatch } from '../cache/ContactWriter.ts';
import { GlobalContactStore } from '../cache/GlobalContactStore.ts';
import { FEW_CONTACTS } from '../inShortTasks.ts';
import { AddressIndex, type ContactUpdates } from './AddressIndex.ts';
import { contactIdOf } from './addressRecords.ts';

export interface MailAddressStoreEvents extends SourceEvents {
  beforeload: Question<[store: MailAddressStore]>;
  /** The records have changed: views that show some read them again. */
  datachanged: [store: MailAddressStore];
  /** Follows `datachanged` when contacts were loaded, added or changed. */
  dataloaded: [store: MailAddressStore];
  load: [store: MailAddressStore];
}

export interface FindOptions {
  /** Also groups without members. */
  isEmptyAllowed?: boolean;
  /** Leaves out this group and all that contain it. */
  excludedId?: string;
  /** 100 by default. */
  limit?: number;
}

export interface Recipient {
  address?: string;
  name?: string;
  /** A signed mail whose certificate the server is to give to the contact. */
  certSourceId?: string;
}

declare global {
  interface SharedStores {
    MailAddressStore: MailAddressStore;
  }
}

const LISTENER = 'mailaddressstore_contactlistener';
const MAX_RECORDS = 100;
/** Redundant remembered addresses are removed when the start has calmed down. */
const CLEANUP_DELAY = 5000;

let instance: MailAddressStore | undefined;

/**
 * All that can be offered for a typed address: each address of each contact, the contact groups, and the addresses that
 * the user has written to. It follows the contact cache. It is never filtered: `find` returns a new list.
 */
export class MailAddressStore extends Source {
  declare readonly events: MailAddressStoreEvents;

  static getInstance(): MailAddressStore {
    if (!instance || instance.destroyed) sharedStores.MailAddressStore = instance = new MailAddressStore();
    return instance;
  }

  readonly #cache = GlobalContactStore.getInstance();
  #index = new AddressIndex();
  #isLoaded = false;
  #loading: Promise<void> | undefined;
  /** The index that is being built; the former one serves meanwhile. */
  #building: Promise<AddressIndex> | undefined;
  /** The changes that wait for an index. */
  readonly #pending = new Map<string, ContactData | undefined>();
  readonly #removingIds = new Set<string>();
  /** The addresses that are being remembered just now. */
  readonly #creatingKeys = new Set<string>();

  constructor() {
    super();
    this.own(
      api.changeDistributor.setListener({
        id: LISTENER,
        isFolder: false,
        itemTypes: ['itContact'],
        changeTypes: ['chtCreated', 'chtModified', 'chtDeleted'],
        onChanges: (changes, isLocal) => {
          // the cache announces the server's changes when it has read them
          if (isLocal) this.#follow(changes);
        },
      }),
    );
    // another part of the client has loaded the contacts, perhaps after a failure here
    this.listen(this.#cache, 'load', () => void this.onLoaded());
  }

  // Loading

  isLoaded(): boolean {
    return this.#isLoaded;
  }

  get loading(): boolean {
    return this.#loading !== undefined;
  }

  /** Loads unless that is done. Resolves when the load has ended, also after a failure: see `isLoaded`. */
  async onLoaded(): Promise<void> {
    if (!this.#isLoaded) await this.load();
  }

  /** Builds all records anew from the contact cache. */
  load(): Promise<void> {
    this.#loading ??= this.#loadFromCache().finally(() => {
      this.#loading = undefined;
    });
    return this.#loading;
  }

  /** Takes these contacts in place of all others, or with `addRecords` beside them. A short list is taken at once. */
  async loadRecords(list: readonly api.Contact[], { addRecords = false } = {}): Promise<void> {
    const contacts = list.filter(hasId);
    if (addRecords) return this.#update(byId(contacts));
    this.#pending.clear();
    const building = contacts.length > FEW_CONTACTS ? AddressIndex.build(contacts) : undefined;
    this.#building = building;
    const index = building ? await building : new AddressIndex();
    if (this.#building !== building) return; // a later list has taken its place
    index.update(building ? this.#pending : byId(contacts));
    this.#building = undefined;
    this.#pending.clear();
    this.#index = index;
    this.#isLoaded = true;
    this.#notify(true);
  }

  // Finding

  /** The records with a name or address that begins with the text, people before groups. Starts the load if need be. */
  find(
    text: string,
    { isEmptyAllowed = false, excludedId, limit = MAX_RECORDS }: FindOptions = {},
  ): MailAddressModel[] {
    void this.onLoaded();
    const { groups, trie } = this.#index;
    const excluded = groups.withAncestors(excludedId ? [excludedId] : []);
    const isOffered = (_key: string, record: MailAddressModel) =>
      !record.isDistributionList() ||
      (!excluded.has(record.id) && (isEmptyAllowed || Boolean(record.get('emailAddresses')?.length)));
    const find = (key: string) => trie.find(soughtName(key.toUpperCase()), isOffered, limit);
    const found = find(text);
    return found.length > 0 ? found : find(plainSigns(text)); // wide letters are those of a name, or else of an address
  }

  /** All records in their order, empty groups included. */
  getRange(): MailAddressModel[] {
    return this.#index.trie.find();
  }

  getCount(): number {
    return this.#index.trie.size;
  }

  getById(id: string): MailAddressModel | undefined {
    return this.#index.trie.getById(id);
  }

  getContactByEmail(address: string): MailAddressModel | undefined {
    return this.#index.recordsOf(address)[0];
  }

  /** The contacts behind the records of an address. */
  getContactsByEmail(address: string): readonly ContactData[] {
    return this.#index.holdersOf(address);
  }

  getPhotoUrl(address: string): string | undefined {
    return this.getContactByEmail(address)?.get('photoUrl');
  }

  findContactCertificateByEmail(address: string): MailAddressModel | undefined {
    return this.#index.recordsOf(address).find((record) => record.get('hasValidCertificate'));
  }

  // Remembered addresses

  /** New contacts for the recipients who are in no contact and no group; none while the store isn't loaded. */
  getUnknowContacts(recipients: readonly Recipient[]): api.Contact[] {
    if (!this.#isLoaded || !autoFolderId()) return [];
    const isUnknown = (key: string) =>
      key.includes('@') && !this.getContactByEmail(key) && !this.#index.groups.hasMemberAddress(key);
    return recipients.filter(({ address }) => isUnknown(addressKey(address))).map(contactToRemember);
  }

  /** Remembers the unknown ones among the recipients, each address once. */
  async checkAndCreateUnknown(recipients: readonly Recipient[]): Promise<void> {
    const keys: string[] = [];
    const contacts = this.getUnknowContacts(recipients).filter(({ emailAddresses }) => {
      const key = addressKey(emailAddresses?.[0]?.address);
      if (this.#creatingKeys.has(key)) return false;
      this.#creatingKeys.add(key);
      keys.push(key);
      return true;
    });
    await this.createContactsToAutoFolder(contacts);
    for (const key of keys) this.#creatingKeys.delete(key);
  }

  /** These three answer whether the server has accepted everything; the user has been shown what it hasn't. */
  async createContactsToAutoFolder(contacts: readonly api.Contact[]): Promise<boolean> {
    return (await this.#cache.write.create(contacts)).ok;
  }

  /** Takes the ids of contacts or of records. */
  async updateAutoCreateContacts(patches: readonly ContactPatch[]): Promise<boolean> {
    return (await this.#cache.write.update(patches.map((patch) => ({ ...patch, id: contactIdOf(patch.id) })))).ok;
  }

  /** Takes the ids of contacts or of records; those whose removal is under way aren't sent again. */
  async removeAutocreatedContacts(ids: readonly string[], { quiet = false } = {}): Promise<boolean> {
    const own = [...new Set(ids.map(contactIdOf))].filter((id) => !this.#removingIds.has(id));
    for (const id of own) this.#removingIds.add(id);
    const { ok } = await this.#cache.write.remove(own, { quiet });
    for (const id of own) this.#removingIds.delete(id);
    return ok;
  }

  isRemoving(id: string): boolean {
    return this.#removingIds.has(contactIdOf(id));
  }

  async #loadFromCache(): Promise<void> {
    if (!this.ask('beforeload', this)) return;
    await this.#cache.onLoaded();
    if (!this.#cache.isLoaded) return;
    await this.loadRecords(this.#cache.getContacts());
    if (windowMode.isInWindow) return;
    const redundant = new Set(this.#index.findRedundant());
    if (redundant.size === 0) return;
    this.after(CLEANUP_DELAY, () => {
      // the real contact may have gone meanwhile
      const ids = this.#index.findRedundant().filter((id) => redundant.has(id));
      void this.removeAutocreatedContacts(ids, { quiet: true });
    });
  }

  #follow(changes: readonly Change[]): void {
    if (!this.#isLoaded && !this.#building) return; // the load takes what the cache holds by then
    const updates = new Map<string, ContactData | undefined>();
    const unread: string[] = [];
    for (const { itemId = '', type } of changes) {
      const contact = type === 'chtDeleted' ? undefined : this.#cache.getContact(itemId);
      if (contact || type === 'chtDeleted') updates.set(itemId, contact);
      else unread.push(itemId);
    }
    void this.#update(updates);
    // another window has written these
    if (unread.length === 0) return;
    void this.#cache.loadContacts(unread, { quiet: true }).then(({ contacts }) => this.#update(byId(contacts)));
  }

  async #update(updates: ContactUpdates): Promise<void> {
    if (updates.size === 0) return;
    if (this.#building) for (const [id, contact] of updates) this.#pending.set(id, contact);
    else if (updates.size > FEW_CONTACTS) {
      const contacts = new Map([...byId(this.#index.contacts), ...updates]);
      await this.loadRecords([...contacts.values()].filter((contact) => contact !== undefined));
    } else {
      this.#index.update(updates);
      this.#notify([...updates.values()].some(Boolean));
    }
  }

  #notify(hasLoaded: boolean): void {
    this.fire('datachanged', this);
    people.fire('addressbookchange');
    if (!hasLoaded) return;
    this.fire('dataloaded', this);
    this.fire('load', this);
  }
}

function byId(contacts: readonly ContactData[]): ContactUpdates {
  return new Map(contacts.map((contact) => [contact.id, contact]));
}

function contactToRemember({ address, name = '', certSourceId = '' }: Recipient): api.Contact {
  const [firstName, ...rest] = name.split(/\s+/).filter(Boolean);
  return {
    folderId: autoFolderId(),
    ...(firstName && { firstName }),
    ...(rest.length > 0 && { surName: rest.join(' ') }),
    emailAddresses: [{ address, type: 'EmailOther', preferred: true }],
    certSourceId,
  };
}
