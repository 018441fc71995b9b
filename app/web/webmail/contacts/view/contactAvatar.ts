/*
 * Turns a contact into the person record that the shared contact renderer works with, and draws
 * the photo from that same record, so name, photo and group icon are chosen in one place.
 */
import type { Markup } from '../../../ui/render.ts';
import { type ContactData, isGroup } from '../../common/people/cache/ContactData.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import { contactRenderer } from '../../frame/shell/people/ContactRenderer.ts';
import type { Person } from '../../frame/shell/people/Person.ts';

/** A contact with its own name and photo, and the chat status of its first address. */
export function personOf(contact: ContactData): Person {
  const displayName = ContactsUtils.getFullName(contact);
  // The computed full name comes after the spread, so it replaces a displayName that the contact
  // may carry. Without a photo the address is an empty string, not undefined.
  return contactRenderer.getRenderRecord(
    { ...contact, displayName },
    {
      forceFake: true,
      useRealStatusIfPossible: true,
      photoUrl: contact.photo?.url ?? '',
      icon: isGroup(contact) ? 'blankImageGroup' : undefined,
      contactRecordId: contact.id,
    },
  );
}

export function contactAvatar(contact: ContactData, size: number): Markup {
  return contactRenderer.getPhotoTpl(personOf(contact), size);
}
