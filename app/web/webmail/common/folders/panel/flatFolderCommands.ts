/*
 * Decides which basic commands a folder outside mail offers. A phantom gets none; for the rest the
 * first matching case wins, so special places are dealt with before the rule for renaming and
 * deleting is reached.
 */
import type { FolderNode } from '../data/FolderNode.ts';
import type { CommandsOf, FolderCommand } from './folderCommands.ts';

/** The basic commands of a folder in the flat lists of all modules but mail. */
export const flatFolderCommands: CommandsOf = (node) => new Set(node.folder.phantom ? [] : commandsIn(node));

function commandsIn({ folder, parentNode }: FolderNode): FolderCommand[] {
  const isAdmin = folder.t_isAccessAdmin();
  if (parentNode?.id === 'iCal' || folder.isDefaultMailbox()) return [];
  if (folder.isFoldersRoot()) {
    return isAdmin && (folder.t_isPlacePublic() || folder.isPlaceMailbox()) ? ['btnNewFolder'] : [];
  }
  if (folder.t_isPlaceResource()) return ['btnHide'];
  // A delegated folder can be hidden here only with admin access.
  if (folder.t_isPlacePeople()) return isAdmin || !folder.isDelegated ? ['btnHide'] : [];
  const isAddressBook = folder.subType === 'FSubGalContacts' || folder.subType === 'FSubGalResources';
  return isAdmin && !isAddressBook ? ['btnRename', 'btnDelete'] : [];
}
