import type { Folder } from '../../common/folders/data/Folder.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { afterCondition } from '../../frame/search/searchWords.ts';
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
  const text = words && terms.length > 0 ? afterCondition(words) : words;
  const value = [...terms, text].filter(Boolean).join(' AND ');
  if (!value) return { folderIds };
  const [id = ''] = folderIds;
  // in sent mail the search covers recipients instead of senders
  const usual = isWithinSentItems(getFolders().getById(id)) ? 'QUICKSEARCHSENT' : 'QUICKSEARCH';
  const property = useFulltext && constants.IS_FULLTEXT_ENABLED ? 'FULLTEXT' : usual;
  return { folderIds, condition: { property, value } };
}

/** Whether the server's full-text index covers a folder. */
export function hasFulltext(folder: Folder): boolean {
  return Boolean(constants.IS_FULLTEXT_ENABLED && (!folder.isPlaceArchive() || constants.IS_ARCHIVE_FULLTEXT_INDEXED));
}

export function isWithinSentItems(folder: Folder | undefined): boolean {
  return folder ? [...folder.path()].some((one) => one.isSentItems()) : false;
}

/** A key that is equal for equal selections. */
export function keyOf({ condition, folderIds }: MailSelection): string {
  return JSON.stringify([folderIds, condition?.property, condition?.value]);
}
