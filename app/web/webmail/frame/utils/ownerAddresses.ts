import { getMailFromItemId } from '../../api/feed/GuidParser.ts';
import { constants, getMyMail } from '../start/constants.ts';

/** The address from which the raw source of an item is downloaded. */
export function getSourceUrl(item: string | { readonly id: string }): string {
  const id = typeof item === 'string' ? item : item.id;
  // an occurrence's id ends in "#" and a number, which would cut the address there
  const path = id.replace('tavrostorage://', constants.SOURCE_PATH).replaceAll('#', '%23');
  return `${path}?target-user=${getTargetUser(id)}`;
}

/** A photo's address with the mailbox that holds the photo, taken from an item of that mailbox. */
export function getPhotoUrl(itemId: string, photoUrl: string): string {
  if (!photoUrl || /target-user=/i.test(photoUrl)) return photoUrl;
  return `${photoUrl}${photoUrl.includes('?') ? '&' : '?'}target-user=${getTargetUser(itemId)}`;
}

/** The owner of an item as part of an address; the user for what is no item. */
export function getTargetUser(itemId: string): string {
  const owner = getMailFromItemId(itemId) ?? getMyMail().address;
  return encodeURIComponent(owner.replace(/^\.(?=public@)/, '#')); // the server's name for public folders
}

/** The mailbox in which things are done for a folder: its owner's, or the user's own. */
export function getTargetUserFromFolder(folder: { readonly emailAddress?: string | null } | undefined): string {
  return folder?.emailAddress || getMyMail().address;
}

/** The name part of a login name. */
export function getUserName(loginName: string): string {
  return loginName.replace(/@.*/s, '');
}

export function getLoggedUserDomain(): string {
  return constants.loginName.replace(/^[^@]*$|^.*@/s, '');
}
