/*
 * Picks translated labels by a folder's role or by the current look, anew on each call.
 */
import { environment } from '../../../../ui/environment.ts';
import type * as api from '../../../api/api.ts';
import { tr } from '../../../locale/translate.ts';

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
    // Also reached by `FSubNone`, which folders inside the Inbox have, so only the special folder
    // itself gets a fixed name.
    default:
      return undefined;
  }
}

/**
 * Each spelling goes to `tr` as its own text; upper case isn't applied after translation.
 */
export function publicFoldersText(): string {
  return environment.look === 'newer' ? tr('Public Folders', 'folders') : tr('PUBLIC FOLDERS', 'folders');
}
