import type { ApiEnum } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Account } from './account.ts';
import type { Folder } from './folder.ts';
import { itemId } from './ids.ts';
import type { StoredFile } from './mail.ts';
import type { World } from './world.ts';

/** What the server keeps of every item, beside its content. */
export interface Item {
  readonly folder: Folder;
  /** Counted within the folder, and never used again: an old id must not suddenly name another item. */
  readonly number: number;
  watermark: number;
}

/**
 * The content of an item, independent of its folder. Copies share its lists and records: replace them, never change
 * them in place.
 */
export type Content<T extends Item> = Omit<T, keyof Item>;

export type ItemFolderType = Exclude<ApiEnum<'folders.FolderType'>, 'FRoot'>;

export interface NamedFile {
  name: string;
  contentType: string;
  content: Uint8Array;
}

/** Mails, notes, tasks, contacts or events. A folder holds items of one kind only. */
export interface ItemKind<T extends Item = Item> {
  readonly folderType: ItemFolderType;
  /** Adds the initial items of a folder, at its first use. */
  seed(folder: Folder, world: World): void;
  /** The item as a file, for its source view and for attaching it to a mail. */
  toFile(item: T, reader: Account, world: World): NamedFile;
  /** The attachments that this reader may download. */
  filesOf?(item: T, reader: Account): readonly StoredFile[];
}

/** How ids and change notices name the items of each type of folder. */
export const ITEM_NAMES = {
  FMail: { inId: 'mail', inNotice: 'itMail' },
  FCalendar: { inId: 'event', inNotice: 'itCalendar' },
  FContact: { inId: 'contact', inNotice: 'itContact' },
  FTask: { inId: 'task', inNotice: 'itTask' },
  FNote: { inId: 'note', inNotice: 'itNote' },
} as const;

export function idOf({ folder, number }: Item): string {
  if (folder.type === 'FRoot') throw new Error('A root folder holds no items.');
  return itemId(ITEM_NAMES[folder.type].inId, folder.id, number);
}
