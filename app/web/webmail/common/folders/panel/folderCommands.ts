import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';

/** What people do with folders, by the item ids of the menus. */
export type FolderCommand =
  | 'btnNewFolder'
  | 'btnRename'
  | 'btnDelete'
  | 'btnHide'
  | 'mailBtnMarkAllAsRead'
  | 'mailBtnCopyAllMessages'
  | 'mailBtnMoveAllMessages'
  | 'mailBtnClear'
  | 'mailBtnEmpty'
  | 'mailBtnHide';

/** The basic commands that a folder allows. */
export type CommandsOf = (node: FolderNode) => ReadonlySet<FolderCommand>;

const FIXED_ROLES: readonly string[] = [
  'FSubInbox',
  'FSubDrafts',
  'FSubSentItems',
  'FSubJunkEmail',
  'FSubDeletedItems',
];

const MAIL_RULES: Readonly<Partial<Record<FolderCommand, (folder: Folder) => boolean>>> = {
  btnNewFolder: (folder) =>
    (folder.isPlaceMailbox() && !folder.isReadOnlyFolder()) ||
    (folder.t_isAccessAdmin() &&
      (folder.t_isPlacePublic() || (folder.t_isPlaceSubscribed() && !folder.isFoldersRoot()))),
  btnRename: (folder) =>
    isOwnOrdinary(folder) || isManaged(folder, folder.t_isPlacePublic() || folder.isPlaceArchive()),
  btnDelete: (folder) => isOwnOrdinary(folder) || isManaged(folder, folder.t_isPlacePublic()),
  mailBtnMarkAllAsRead: (folder) => !folder.isReadOnlyFolder() && !folder.isFoldersRoot(),
  mailBtnCopyAllMessages: (folder) => !folder.isAccessListingOnly() && !folder.isFoldersRoot(),
  mailBtnMoveAllMessages: (folder) => !folder.isReadOnlyFolder() && !folder.isFoldersRoot(),
  mailBtnClear: (folder) => !folder.isReadOnlyFolder() && !folder.isFoldersRoot() && !isTrash(folder),
  mailBtnEmpty: (folder) => !folder.isReadOnlyFolder() && isTrash(folder),
  // a mailbox is only the container of its folders, and the user has rarely subscribed to it itself
  mailBtnHide: (folder) => folder.t_isPlaceSubscribed() && folder.isSubscribed && !folder.isAccessListingOnly(),
};

/** The commands of a mail folder. Only the special folders themselves are fixed, not what lies in them. */
export const mailFolderCommands: CommandsOf = ({ folder }) => {
  const commands = new Set<FolderCommand>();
  if (folder.phantom) return commands;
  for (const [command, isOffered] of Object.entries(MAIL_RULES)) {
    if (isOffered(folder)) commands.add(command as FolderCommand); // the table's keys are commands
  }
  return commands;
};

function isOwnOrdinary(folder: Folder): boolean {
  const isFixed = folder.isFoldersRoot() || FIXED_ROLES.includes(folder.subType);
  return folder.isPlaceMailbox() && !folder.isReadOnlyFolder() && !isFixed;
}

function isManaged(folder: Folder, isInPlace: boolean): boolean {
  return isInPlace && folder.t_isAccessAdmin() && !folder.isFoldersRoot();
}

function isTrash(folder: Folder): boolean {
  return folder.subType === 'FSubDeletedItems' && folder.isPlaceMailbox();
}
