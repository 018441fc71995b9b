import type * as api from '../../../api/api.ts';
import type { FolderValues } from '../data/Folder.ts';
import { nameBySubType } from '../data/FolderTranslations.ts';
import type { SharedMailboxFolders } from '../data/SubscribedFoldersLoader.ts';

/** Another user's folder to which the user can subscribe. */
export interface OfferedFolder extends FolderValues {
  id: string;
  /** As it is shown. */
  name: string;
  /** The offered folders around it, outermost first, each followed by a slash. */
  path: string;
}

const isListingOnly = ({ access }: FolderValues) => access === 'FAccessListingOnly';
const isResource = ({ placeType }: FolderValues) => placeType === 'FPlaceLocations' || placeType === 'FPlaceResources';

/** Whether each folder is subscribed, of every type: the server takes only the whole list. */
export function subscriptionsOf(mailboxes: readonly SharedMailboxFolders[]): Map<string, boolean> {
  const switches = new Map<string, boolean>();
  for (const { folders, isLoaded, subscribedFolderIds } of mailboxes) {
    // a mailbox whose folders couldn't be loaded keeps what it has
    if (!isLoaded) for (const id of subscribedFolderIds) switches.set(id, true);
    const subscribed = new Set(subscribedFolderIds);
    for (const folder of folders) {
      if (folder.id && !isListingOnly(folder)) switches.set(folder.id, subscribed.has(folder.id));
    }
  }
  return switches;
}

/** The folders of one mailbox that the dialog shows when it is opened on this header of a tree. */
export function offeredFolders(
  { folders }: SharedMailboxFolders,
  type: api.FolderType,
  headerId: string,
): OfferedFolder[] {
  // the calendar of a user whose delegate one is shows without a subscription
  const hidesDelegations = headerId === 'PEOPLE' || headerId === 'DELEGATION';
  const isInPlace = (folder: FolderValues) =>
    headerId === 'RESOURCES'
      ? isResource(folder)
      : folder.placeType === 'FPlacePeople' &&
        !(hidesDelegations && folder.isDelegated && folder.subType === 'FSubDefault');

  // by a folder's id, the path of its children; parents come first in the list
  const paths = new Map<string | undefined, string>();
  return folders.flatMap((folder) => {
    const { id, parentId, subType = 'FSubNone' } = folder;
    if (!id) return [];
    const path = paths.get(parentId) ?? '';
    if (isListingOnly(folder)) paths.set(id, path);
    if (isListingOnly(folder) || folder.type !== type || !isInPlace(folder)) return [];
    const name = (type === 'FMail' && nameBySubType(subType)) || folder.name || '';
    paths.set(id, `${path}${name}/`);
    return [{ ...folder, id, name, path }];
  });
}
