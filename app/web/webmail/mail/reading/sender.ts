import { contactRenderer } from '../../frame/shell/people/ContactRenderer.ts';
import type { Person } from '../../frame/shell/people/Person.ts';
import { shownText } from '../../frame/utils/texts.ts';
import type { Email } from '../data/mailFields.ts';

/** A contact of the user's address book as far as senders are found in it. */
export interface NamedContact {
  firstName?: string;
  middleName?: string;
  surName?: string;
  commonName?: string;
  emailAddresses?: readonly { address?: string }[];
}

/** What the reading view knows of the address book, which enters itself when it has loaded. */
export const addressBook: { getContacts(): Iterable<NamedContact> } = { getContacts: () => [] };

/** The sender as the avatar shows it: by the name that the user has given to the address. */
export function senderOf({ address = '', name = '' }: Email): Person {
  const displayName = nameInContacts(address, addressBook.getContacts());
  // a record of its own: the chat's roster keeps the name that it has
  return displayName
    ? contactRenderer.getRenderRecord({ address, displayName }, { forceFake: true, useRealStatusIfPossible: true })
    : contactRenderer.getRenderRecord({ address, name: shownText(name) });
}

/** Of several contacts with the address the one whose name says most, else the first. */
export function nameInContacts(address: string, contacts: Iterable<NamedContact>): string | undefined {
  const wanted = address.toLowerCase();
  if (!wanted) return undefined;
  let found: NamedContact | undefined;
  let most = -1;
  for (const contact of contacts) {
    if (!contact.emailAddresses?.some((one) => one.address?.toLowerCase() === wanted)) continue;
    const parts = [contact.firstName, contact.middleName, contact.surName].filter(Boolean).length;
    if (parts <= most) continue;
    found = contact;
    most = parts;
  }
  return found?.commonName;
}
