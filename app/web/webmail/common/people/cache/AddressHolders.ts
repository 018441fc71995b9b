import { type ContactData, isGroup } from './ContactData.ts';

/** The form in which addresses are compared. */
export function addressKey(address = ''): string {
  return address.trim().toUpperCase();
}

/** Finds the people with an e-mail address. The members of a group aren't its addresses. */
export class AddressHolders {
  readonly #holders = new Map<string, readonly ContactData[]>();

  /** In the order in which they were entered. */
  get(key: string): readonly ContactData[] {
    return this.#holders.get(key) ?? [];
  }

  keys(): string[] {
    return [...this.#holders.keys()];
  }

  /** Enters, changes or removes a contact, and answers the keys concerned. A changed one keeps its place. */
  replace(old: ContactData | undefined, contact: ContactData | undefined): string[] {
    const keys = keysOf(contact);
    const lostKeys = keysOf(old).filter((key) => !keys.includes(key));
    for (const key of lostKeys) {
      const others = this.get(key).filter(({ id }) => id !== old?.id);
      if (others.length > 0) this.#holders.set(key, others);
      else this.#holders.delete(key);
    }
    if (!contact) return lostKeys;
    for (const key of keys) {
      const holders = this.get(key);
      const place = holders.findIndex(({ id }) => id === contact.id);
      this.#holders.set(key, place < 0 ? holders.concat(contact) : holders.with(place, contact));
    }
    return keys.concat(lostKeys);
  }
}

function keysOf(contact: ContactData | undefined): string[] {
  if (!contact || isGroup(contact)) return [];
  return (contact.emailAddresses ?? []).map(({ address }) => addressKey(address)).filter(Boolean);
}
