import { constants } from '../../../frame/start/constants.ts';
import { tr } from '../../../locale/translate.ts';
import type { Folder } from '../data/Folder.ts';
import type { GlobalFolderStore } from '../data/GlobalFolderStore.ts';
import { folderPathToName } from './folderPathToName.ts';

/** A folder that mails can be moved to. */
export interface TargetFolder {
  readonly folder: Folder;
  /** `realPath` behind the name of the user's mailbox. */
  readonly fullRealPath: string;
  /** The path as the server's rules name it: "INBOX/Suppliers". */
  readonly realPath: string;
  /** The path as people read it: "Inbox/Suppliers". */
  readonly path: string;
}

/** The mail folders that the user may write to, in the order of the store; those of other people only if wanted. */
export function accessibleMailFolders(folders: GlobalFolderStore, allowShared: boolean): TargetFolder[] {
  const mailbox = folders.getRoot()?.name ?? '';
  return folders.getFoldersBy((folder) => {
    const isWritable = folder.isTypeMail() && !folder.isReadOnlyFolder() && !folder.phantom;
    if (!isWritable || (!allowShared && folder.t_isPlaceSubscribed())) return undefined;
    const realPath = namesOf(folders.getFolderPath(folder.id)).join('/');
    return { folder, fullRealPath: `${mailbox}/${realPath}`, realPath, path: folderPathToName(realPath) };
  });
}

function namesOf([top, ...below]: readonly Folder[]): string[] {
  const { archiveFolders, publicFolders } = constants.rootFolders;
  const names = below.map(({ name }) => name);
  if (top.t_isPlacePublic()) return [publicFolders, ...names];
  if (top.isPlaceArchive()) return [archiveFolders, ...names];
  return top.t_isPlaceSubscribed() ? [tr('SHARED FOLDERS', 'folders'), top.ownerName, top.name, ...names] : names;
}
