import { getFolders } from '../../common/folders/data/startFolders.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';

/** The contact that "Edit contact" opens for an address. */
export interface ContactReference {
  cid: string;
  /** It lies in a shared or public folder, so the edit is saved as a new contact of the user's own. */
  createCopy: boolean;
}

/**
 * The user's own contact before one from another user's folder. Remembered addresses don't count, because no listed
 * folder has them.
 */
export function findContactReference(address: string): ContactReference | undefined {
  const holders = GlobalContactStore.getInstance()
    .getContactsByEmail(address)
    .map(({ id, folderId = '' }) => ({ id, folder: getFolders().getById(folderId) }));
  const own = holders.find(({ folder }) => folder?.isPlaceMailbox());
  const found = own ?? holders.find(({ folder }) => folder?.t_isPlacePeople() || folder?.t_isPlacePublic());
  return found && { cid: found.id, createCopy: !own };
}
