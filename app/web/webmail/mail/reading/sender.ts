import { contactRenderer } from '../../frame/shell/people/ContactRenderer.ts';
import type { Person } from '../../frame/shell/people/Person.ts';
import { type ContactNames, people } from '../../frame/shell/people/people.ts';
import { shownName } from '../../frame/utils/texts.ts';
import type { Email } from '../data/mailFields.ts';

/** The sender as the avatar shows it: by the name that the user has given to the address. */
export function senderOf({ address = '', name = '' }: Email): Person {
  const displayName = nameInContacts(people.getContacts(address));
  // a record of its own: the chat's roster keeps the name that it has
  return displayName
    ? contactRenderer.getRenderRecord({ address, displayName }, { forceFake: true, useRealStatusIfPossible: true })
    : contactRenderer.getRenderRecord({ address, name: shownName({ address, name }) });
}

/** Of several contacts with the address, the one with the fullest name, else the first. */
export function nameInContacts(contacts: Iterable<ContactNames>): string | undefined {
  let found: ContactNames | undefined;
  let most = -1;
  for (const contact of contacts) {
    const parts = [contact.firstName, contact.middleName, contact.surName].filter(Boolean).length;
    if (parts <= most) continue;
    found = contact;
    most = parts;
  }
  return found?.commonName;
}
