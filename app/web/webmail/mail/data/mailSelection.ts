import type { Folder } from '../../common/folders/data/Folder.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { constants } from '../../frame/start/constants.ts';

/** Which mails a list shows. */
export interface MailSelection {
  /** Empty for all folders. */
  folderIds: readonly string[];
  condition?: { property: 'QUICKSEARCH' | 'QUICKSEARCHSENT' | 'FULLTEXT'; value: string };
}

/** `terms` are in the server's search language, `words` are what the user has typed. */
export function selectionOf(
  folderIds: readonly string[],
  terms: readonly string[],
  words: string,
  useFulltext = false,
): MailSelection {
  const text = words && terms.length > 0 ? `all:${words}` : words;
  const value = [...terms, text].filter(Boolean).join(' AND ');
  if (!value) return { folderIds };
  const [id = ''] = folderIds;
  // in sent mail the search covers recipients instead of senders
  const usual = isWithinSentItems(getFolders().getById(id)) ? 'QUICKSEARCHSENT' : 'QUICKSEARCH';
  const property = useFulltext && constants.IS_FULLTEXT_ENABLED ? 'FULLTEXT' : usual;
  return { folderIds, condition: { property, value } };
}

export function isWithinSentItems(folder: Folder | undefined): boolean {
  return folder ? [...folder.path()].some((one) => one.isSentItems()) : false;
}

/** A key that is equal for equal selections. */
export function keyOf({ condition, folderIds }: MailSelection): string {
  return JSON.stringify([folderIds, condition?.property, condition?.value]);
}
