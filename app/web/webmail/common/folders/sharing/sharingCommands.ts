/*
 * Decides for which nodes of the folder tree the sharing and subscribing commands fit, and runs
 * them by importing the dialogs on demand. The `fits` functions work from the node alone and load
 * nothing.
 */
import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { FolderCommands } from '../panel/folderCommandTable.ts';

/** The headers above other people's folders. */
const SUBSCRIBING_HEADERS = ['SHARED_FOLDERS', 'PEOPLE', 'RESOURCES'];

/** Sharing a folder, and subscribing to other people's folders. The dialogs load on first use. */
export const sharingCommands: FolderCommands = {
  btnShare: {
    fits: (node) => (isInMailTree(node) ? canShareMailFolder(node.folder) : canShareFolder(node)),
    run: async (node, panel) => (await import('./openDialogs.ts')).openSharing(panel, node),
  },
  btnSubscribe: {
    // The id alone isn't enough: the node must also be a fake folder, which the headers are.
    fits: ({ folder, id }) => folder.isFakeFolder() && SUBSCRIBING_HEADERS.includes(id),
    run: async (node, panel) => (await import('./openDialogs.ts')).openSubscribing(panel, node),
  },
};

/** Only the mail tree has rows for mailboxes. */
const isInMailTree = ({ folder }: FolderNode) =>
  folder.isTypeMail() || (folder.type === 'FRoot' && !folder.isFakeFolder());

function canShareMailFolder(folder: Folder): boolean {
  // In a mailbox no admin right is asked for here; its root and folders that can only be listed
  // are excluded.
  if (folder.isPlaceMailbox()) return !folder.isFoldersRoot() && !folder.isAccessListingOnly();
  // Elsewhere a fake folder has to belong to the archive, and a real one to a subscribed or public
  // place, each with admin rights.
  const isInPlace = folder.isFakeFolder() ? folder.isPlaceArchive() : folder.t_isPlaceSubscribed();
  return folder.t_isAccessAdmin() && (isInPlace || folder.t_isPlacePublic());
}

function canShareFolder({ folder, parentNode }: FolderNode): boolean {
  if (parentNode?.id === 'iCal' || folder.t_isPlaceResource()) return false;
  if (folder.isFoldersRoot()) return folder.t_isAccessAdmin() && (folder.t_isPlacePublic() || folder.isPlaceArchive());
  // The default mailbox passes before the admin right is looked at.
  return folder.isDefaultMailbox() || folder.t_isAccessAdmin();
}
