import type * as api from './types.ts';

/** The kind of an item stands right after the scheme of its identifier; names of folders and users never count. */
const KINDS = new Map<string, { itemType: api.ItemType; folderType: api.FolderType }>([
  ['mail', { itemType: 'itMail', folderType: 'FMail' }],
  ['event', { itemType: 'itCalendar', folderType: 'FCalendar' }],
  ['occurrence', { itemType: 'itCalendar', folderType: 'FCalendar' }],
  ['contact', { itemType: 'itContact', folderType: 'FContact' }],
  ['task', { itemType: 'itTask', folderType: 'FTask' }],
  ['note', { itemType: 'itNote', folderType: 'FNote' }],
]);

/** Nothing for folders, mailboxes and attachments. */
export function itemTypeOf(itemId: unknown): api.ItemType | undefined {
  return kindOf(itemId)?.itemType;
}

/** The type of the folders that hold such items. */
export function folderTypeOf(itemId: unknown): api.FolderType | undefined {
  return kindOf(itemId)?.folderType;
}

function kindOf(itemId: unknown) {
  return KINDS.get(/^tavrostorage:\/\/([^/]+)\//.exec(String(itemId))?.[1] ?? '');
}
