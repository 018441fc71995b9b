import { ListStore } from '../../../frame/data/ListStore.ts';
import { nextOrder } from '../../../frame/data/Operation.ts';
import { runInSlices } from '../../../frame/data/runInSlices.ts';
import type { ListEvents } from '../../../frame/data/storeTypes.ts';
import { FEW_CONTACTS, SLICE_TIME } from '../inShortTasks.ts';
import { AddressHolders, addressKey } from './AddressHolders.ts';
import { CACHE_FIELDS, type ContactData } from './ContactData.ts';
import { GlobalContact } from './GlobalContact.ts';

export interface CachedContactsEvents extends ListEvents<GlobalContact> {
  /** The server holds other values of a contact, whoever wrote them. After a move it has another id, too. */
  contactchange: [previous: ContactData, contact: ContactData];
}

/** The ids of the contacts that a read or write has changed in the cache. */
export interface ContactChanges {
  created: string[];
  modified: string[];
  deleted: string[];
}

/** The memory of the contact cache: what the server is known to hold. An older answer never replaces a newer one. */
export class CachedContacts extends ListStore<GlobalContact> {
  declare readonly events: CachedContactsEvents;

  /** When a contact was last read, written or dropped, and when a folder was dropped, by `nextOrder`. */
  readonly #knownAt = new Map<string, number>();
  /** Built at the first question. */
  #holders: AddressHolders | undefined;

  constructor() {
    super({ model: GlobalContact });
  }

  getContact(id: string): ContactData | undefined {
    const record = this.getById(id);
    return record && dataOf(record);
  }

  /** All contacts, the remembered addresses included. */
  getContacts(): ContactData[] {
    return this.allRecords.map(dataOf);
  }

  /** The people, not the groups, with this address; letter case is ignored. */
  getContactsByEmail(address: string): readonly ContactData[] {
    if (!this.#holders) {
      this.#holders = new AddressHolders();
      for (const record of this.allRecords) this.#holders.replace(undefined, dataOf(record));
    }
    return this.#holders.get(addressKey(address));
  }

  /** Holds these contacts from now on, in place of those with their ids. */
  keep(contacts: readonly ContactData[], order = nextOrder()): void {
    for (const { id } of contacts) this.#knownAt.set(id, order);
    this.#put(contacts);
  }

  /** Forgets contacts, also in the answers that are on their way. Returns the ids of those that it held. */
  drop(ids: readonly string[]): string[] {
    const order = nextOrder();
    for (const id of ids) this.#knownAt.set(id, order);
    return this.#takeOut([...new Set(ids)].flatMap((id) => this.getById(id) ?? []));
  }

  protected dropFolders(folderIds: readonly string[]): string[] {
    const order = nextOrder();
    for (const id of folderIds) this.#knownAt.set(id, order);
    return this.#takeOut(this.allRecords.filter((record) => folderIds.includes(record.get('folderId'))));
  }

  /** Whether something has happened to the contact or its folder after a read of this order was sent. */
  protected isOutdated({ id, folderId = '' }: ContactData, order: number): boolean {
    return (this.#knownAt.get(id) ?? 0) > order || (this.#knownAt.get(folderId) ?? 0) > order;
  }

  /**
   * A contact from the server's cache, with its other fields as they were last read, so that a search still finds them.
   */
  protected withOtherFields(contact: ContactData): ContactData {
    const held = this.getContact(contact.id);
    if (!held) return contact;
    const unset = Object.fromEntries(CACHE_FIELDS.map((name) => [name, undefined]));
    return { ...held, ...unset, ...contact, isFullyLoaded: false };
  }

  /** Takes a read of whole folders. Held contacts that it `covers` and doesn't list are gone. */
  protected async takeList(
    contacts: readonly ContactData[],
    order: number,
    covers: (contact: ContactData) => boolean,
  ): Promise<ContactChanges> {
    const changes: ContactChanges = { created: [], modified: [], deleted: [] };
    const listed = new Set<string>();
    const takePart = (start: number) => {
      const news: ContactData[] = [];
      for (const contact of contacts.slice(start, start + FEW_CONTACTS)) {
        listed.add(contact.id);
        const held = this.getContact(contact.id);
        if (this.isOutdated(contact, order) || (held?.watermark && held.watermark === contact.watermark)) continue;
        changes[held ? 'modified' : 'created'].push(contact.id);
        news.push(this.withOtherFields(contact));
      }
      this.#put(news);
    };
    const starts = Array.from({ length: Math.ceil(contacts.length / FEW_CONTACTS) }, (_, part) => part * FEW_CONTACTS);
    await runInSlices(starts, takePart, SLICE_TIME);

    const isGone = (held: ContactData) => !listed.has(held.id) && covers(held) && !this.isOutdated(held, order);
    changes.deleted = this.#takeOut(this.allRecords.filter((record) => isGone(dataOf(record))));
    return changes;
  }

  #put(contacts: readonly ContactData[]): void {
    // by id, because pages of a list that changes meanwhile can overlap
    const added = new Map<string, GlobalContact>();
    for (const contact of contacts) {
      const record = this.getById(contact.id);
      const previous = record && dataOf(record);
      this.#holders?.replace(previous, contact);
      if (record) record.takeServerValues(contact);
      else added.set(contact.id, GlobalContact.from(contact));
      if (previous) this.fire('contactchange', previous, contact);
    }
    this.insert(this.getCount(), [...added.values()]);
  }

  #takeOut(records: readonly GlobalContact[]): string[] {
    for (const record of records) this.#holders?.replace(dataOf(record), undefined);
    this.remove(records);
    return records.map(({ id }) => id);
  }
}

function dataOf(record: GlobalContact): ContactData {
  return record.raw as ContactData; // every record here is made of such data, and takes newer data whole
}
