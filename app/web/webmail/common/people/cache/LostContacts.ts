import type * as api from '../../../api/api.ts';
import type { CallError } from '../../../api/calls/types.ts';
import { addressKey } from './AddressHolders.ts';
import { type ContactData, isGroup } from './ContactData.ts';
import type { GlobalContactStore } from './GlobalContactStore.ts';

/**
 * New contacts whose answer was lost, so that the server may hold them or not. Before one is sent again it is looked for
 * in its folder, by its names and addresses: a second Save makes a new record, which nothing else connects to the first.
 */
export class LostContacts {
  /** By likeness; `others` are the ids of the contacts that looked the same before. */
  readonly #lost = new Map<string, { folderId: string; others: readonly string[] }>();
  readonly #cache: GlobalContactStore;

  constructor(cache: GlobalContactStore) {
    this.#cache = cache;
  }

  /** The ids of the cached contacts that have the same values. */
  lookalikes(contact: api.Contact): string[] {
    const likeness = likenessOf(contact);
    const address = isGroup(contact) ? undefined : contact.emailAddresses?.[0]?.address;
    const candidates = address ? this.#cache.getContactsByEmail(address) : this.#cache.getContacts();
    return candidates.filter((other) => likenessOf(other) === likeness).map(({ id }) => id);
  }

  note(contact: api.Contact, others: readonly string[]): void {
    this.#lost.set(likenessOf(contact), { folderId: contact.folderId ?? '', others });
  }

  has(contact: api.Contact): boolean {
    return this.#lost.has(likenessOf(contact));
  }

  /** Reads the folders concerned again; answers why that failed, if it did. */
  look(): Promise<readonly CallError[]> {
    const folderIds = new Set([...this.#lost.values()].map(({ folderId }) => folderId));
    return this.#cache.refreshFolders([...folderIds]);
  }

  /** The contact that a lost creation has made, if the cache holds it. */
  find(contact: api.Contact): ContactData | undefined {
    const others = this.#lost.get(likenessOf(contact))?.others;
    const id = others && this.lookalikes(contact).find((one) => !others.includes(one));
    return id ? this.#cache.getContact(id) : undefined;
  }

  /** The same, and ends the search for the lost creation. */
  take(contact: api.Contact): ContactData | undefined {
    const found = this.find(contact);
    this.#lost.delete(likenessOf(contact));
    return found;
  }
}

function likenessOf(contact: api.Contact): string {
  const { folderId, commonName, firstName, surName, companyName, emailAddresses = [] } = contact;
  // the server may give a person without a common name one of its own making
  const names = isGroup(contact) ? [commonName] : [firstName, surName, companyName];
  const addresses = emailAddresses.map(({ address }) => addressKey(address));
  return JSON.stringify([folderId, names.map((name) => name?.trim() ?? ''), addresses]);
}
