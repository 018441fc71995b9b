import type { Folder } from '../../common/folders/data/Folder.ts';
import type { Direction } from '../../frame/data/sorting.ts';

export type MailDateField = 'receiveDate' | 'sendDate' | 'modifiedDate';

/** The date by which a folder's mails are shown and ordered. Folders inside Sent Items hold other mails as well. */
export function getDateField(folder: Folder | undefined): MailDateField {
  if (folder?.isDraftFolder()) return 'modifiedDate';
  return folder?.isSentItems() ? 'sendDate' : 'receiveDate';
}

/** Newest first. */
export function getDefaultSort(folder: Folder | undefined): { property: MailDateField; direction: Direction } {
  return { property: getDateField(folder), direction: 'Desc' };
}
