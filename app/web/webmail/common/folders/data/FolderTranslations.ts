import { environment } from '../../../../ui/environment.ts';
import type * as api from '../../../api/api.ts';
import { constants } from '../../../frame/start/constants.ts';
import { tr } from '../../../locale/translate.ts';

const { baseFolders, rootFolders } = constants;

/** The shown names of folders whose stored names are fixed. Other folders are called as they are stored. */
export function nameBySubType(subType: api.FolderSubType): string | undefined {
  switch (subType) {
    case 'FSubInbox':
      return tr('Inbox', 'mail');
    case 'FSubSentItems':
      return tr('Sent', 'mail');
    case 'FSubDrafts':
      return tr('Drafts', 'mail');
    case 'FSubJunkEmail':
      return tr('Spam', 'mail');
    case 'FSubDeletedItems':
      return tr('Trash', 'mail');
    case 'FSubGalResources':
      return tr('Resources', 'folders');
    case 'FSubGalContacts':
      return tr('Contacts', 'contacts');
    default:
      return undefined;
  }
}

/**
 * A path as it is shown. Only its first part can have a translated name; a leading "~login" names the owner of the
 * mailbox.
 */
export function folderPathToName(path: string): string {
  const parts = path.split('/');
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
  return role && nameBySubType(role);
}

export function publicFoldersText(): string {
  return environment.look === 'newer' ? tr('Public Folders', 'folders') : tr('PUBLIC FOLDERS', 'folders');
}
