/*
 * Turns the path of a folder into the text shown for it: the names of system folders are
 * translated, and any other name stays as it is.
 */
import type * as api from '../../../api/api.ts';
import { constants } from '../../../frame/start/constants.ts';
import { tr } from '../../../locale/translate.ts';
import { nameBySubType, publicFoldersText } from '../data/FolderTranslations.ts';

const { baseFolders, rootFolders } = constants;

/**
 * A path as it is shown. Only its first part can have a translated name; a leading "~login" names the owner of the
 * mailbox.
 */
export function folderPathToName(path: string): string {
  const parts = path.split('/');
  // In '~ann/Inbox/Plans' the owner's part is dropped, so 'Inbox' is the part that is looked up
  // and 'Plans' is kept. Of '~ann' alone nothing remains, and `first` becomes an empty string.
  if (path.startsWith('~')) parts.shift();
  const [first = '', ...others] = parts;
  return [nameOfRoot(first) ?? nameOfSpecial(first) ?? first, ...others].join('/');
}

function nameOfRoot(name: string): string | undefined {
  if (name === rootFolders.publicFolders) return publicFoldersText();
  return name === rootFolders.archiveFolders ? tr('ARCHIVE FOLDERS', 'folders') : undefined;
}

function nameOfSpecial(name: string): string | undefined {
  const roles = new Map<string, api.FolderSubType>([
    [baseFolders.inbox, 'FSubInbox'],
    ['Inbox', 'FSubInbox'],
    [baseFolders.sentItems, 'FSubSentItems'],
    [baseFolders.drafts, 'FSubDrafts'],
    [baseFolders.junkEmail, 'FSubJunkEmail'],
    [baseFolders.deleteItems, 'FSubDeletedItems'],
  ]);
  const role = roles.get(name);
  // A name without a role gives undefined, which lets the caller fall back to the name itself.
  return role && nameBySubType(role);
}
