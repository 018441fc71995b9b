import type { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { runInSlices } from '../../../frame/data/runInSlices.ts';
import { AddressHolders, addressKey } from '../cache/AddressHolders.ts';
import { type ContactData, isAutoCreated, isGroup } from '../cache/ContactData.ts';
import { inShortTasks, SLICE_TIME } from '../inShortTasks.ts';
import { recordOfGroup, recordsOfAddress } from './addressRecords.ts';
import { ContactGroups } from './ContactGroups.ts';
import { Trie } from './Trie.ts';

/** By their ids: contacts as they are now, or nothing for deleted ones. */
export type ContactUpdates = ReadonlyMap<string, ContactData | undefined>;

/** The tables of the address store. All of them follow from the contacts, in whatever order those came and changed. */
export class AddressIndex {
  readonly groups = new ContactGroups();
  readonly trie = new Trie<MailAddressModel>({
    keysAccessFn: (record) => record.get('searchFields') ?? [],
    sortAccessFn: (record) => record.get('sortValue'),
  });

  readonly #contacts = new Map<string, ContactData>();
  readonly #holders = new AddressHolders();
  readonly #records = new Map<string, readonly MailAddressModel[]>();

  /** Indexes thousands of contacts without blocking the window. */
  static async build(contacts: readonly ContactData[]): Promise<AddressIndex> {
    const index = new AddressIndex();
    // by their first character, so that no sort is long
    const piles = new Map<string, { sortText: string; record: MailAddressModel }[]>();
    const collect = (record: MailAddressModel) => {
      const sortText = record.get('sortValue') ?? '';
      const pile = piles.get(sortText.charAt(0));
      if (pile) pile.push({ sortText, record });
      else piles.set(sortText.charAt(0), [{ sortText, record }]);
    };
    await inShortTasks(contacts, (contact) => index.#enter(contact.id, contact));
    await inShortTasks(index.#holders.keys(), (key) => index.#buildAddress(key).forEach(collect));
    await runInSlices(index.groups.ids, (id) => index.#buildGroup(id).forEach(collect), SLICE_TIME);
    const ordered = [...piles.keys()].sort().map((first) => piles.get(first) ?? []);
    await runInSlices(
      ordered,
      (pile) => pile.sort((a, b) => (a.sortText < b.sortText ? -1 : Number(a.sortText > b.sortText))),
      SLICE_TIME,
    );
    await inShortTasks(ordered.flat(), ({ record }) => index.trie.add(record));
    return index;
  }

  get contacts(): ContactData[] {
    return [...this.#contacts.values()];
  }

  /** The records of an address in any letter case; the first one holds what the others were merged with. */
  recordsOf(address: string): readonly MailAddressModel[] {
    return this.#records.get(addressKey(address)) ?? [];
  }

  holdersOf(address: string): readonly ContactData[] {
    return this.#holders.get(addressKey(address));
  }

  /** The ids of the remembered addresses that a real contact has too. */
  findRedundant(): string[] {
    const isCovered = ({ emailAddresses }: ContactData) =>
      this.holdersOf(emailAddresses?.[0]?.address ?? '').some((holder) => !isAutoCreated(holder));
    return this.contacts.filter((one) => isAutoCreated(one) && !isGroup(one) && isCovered(one)).map(({ id }) => id);
  }

  /** Builds the records of every address and group that the contacts touch anew. */
  update(updates: ContactUpdates): void {
    const keys = new Set<string>();
    const changedGroups: string[] = [];
    for (const [id, contact] of updates) {
      if (this.groups.get(id) || (contact && isGroup(contact))) changedGroups.push(id);
      for (const key of this.#enter(id, contact)) keys.add(key);
    }
    const groupIds = [...this.groups.withAncestors(changedGroups)];
    // all go before any comes: the id of a record can pass from one address of a contact to another
    for (const key of keys) for (const { id } of this.#records.get(key) ?? []) this.trie.remove(id);
    for (const id of groupIds) this.trie.remove(id);
    for (const key of keys) this.trie.add(this.#buildAddress(key));
    for (const id of groupIds) this.trie.add(this.#buildGroup(id));
  }

  /** Returns the keys of the addresses concerned. */
  #enter(id: string, contact: ContactData | undefined): string[] {
    const old = this.#contacts.get(id);
    if (contact) this.#contacts.set(id, contact);
    else this.#contacts.delete(id);
    if (contact && isGroup(contact)) this.groups.set(contact);
    else this.groups.delete(id);
    return this.#holders.replace(old, contact);
  }

  #buildAddress(key: string): MailAddressModel[] {
    const records = recordsOfAddress(key, this.#holders.get(key));
    if (records.length > 0) this.#records.set(key, records);
    else this.#records.delete(key);
    return records;
  }

  #buildGroup(id: string): MailAddressModel[] {
    const group = this.groups.get(id);
    return group ? [recordOfGroup(group, this.groups.expand(id))] : [];
  }
}
