/*
 * Builds the trees of contact, task and note folders from the common folder list. Each store fixes
 * the type it covers, and its arrange method passes the input on to flatTree, which returns the
 * branches. Contacts also get a leading entry of their own and names that depend on a folder's
 * subtype. Only the contact tree is cached for the window here.
 */
import { tr } from '../../../locale/translate.ts';
import type { Branch, TreeInput } from './branches.ts';
import { nameBySubType } from './FolderTranslations.ts';
import { flatTree } from './flatTree.ts';
import { MemoryFolderStore } from './MemoryFolderStore.ts';
import { getFolders } from './startFolders.ts';

/** The id of the entry for the contacts of all folders. */
export const ALL_CONTACTS = 'ALL_CONTACTS';

export class ContactFoldersStore extends MemoryFolderStore {
  override readonly folderType = 'itContact';
  protected override readonly newFolder = { type: 'FContact', access: 'FAccessAdmin' } as const;

  protected override arrange(input: TreeInput): Branch[] {
    // Made from fixed values instead of a folder in the input, with nothing below it and read-only
    // access.
    const all = input.headers.branch(
      ALL_CONTACTS,
      {
        name: tr('All contacts', 'contacts'),
        type: 'FContact',
        subType: 'FSubNone',
        placeType: undefined,
        access: 'FAccessReadOnly',
      },
      [],
    );
    const defaultName = tr('My contacts', 'folders');
    return [
      all,
      ...flatTree(input, { type: 'FContact', defaultName, nameOf: ({ subType }) => nameBySubType(subType) }),
    ];
  }
}

let contactFolders: ContactFoldersStore | undefined;

/** The tree of contact folders that the window shows. */
export function getContactFolders(): ContactFoldersStore {
  // The first call finds no store, and a call after startFolders finds one that is bound to the
  // former list. Both cases build a new store, so a result shouldn't be kept across startFolders.
  if (contactFolders?.folders !== getFolders()) contactFolders = new ContactFoldersStore(getFolders());
  return contactFolders;
}

export class TaskFoldersStore extends MemoryFolderStore {
  override readonly folderType = 'itTask';
  protected override readonly newFolder = { type: 'FTask', access: 'FAccessAdmin' } as const;

  protected override arrange(input: TreeInput): Branch[] {
    return flatTree(input, { type: 'FTask', defaultName: tr('My tasks', 'tasks') });
  }
}

export class NoteFoldersStore extends MemoryFolderStore {
  override readonly folderType = 'itNote';
  protected override readonly newFolder = { type: 'FNote', access: 'FAccessAdmin' } as const;

  protected override arrange(input: TreeInput): Branch[] {
    return flatTree(input, { type: 'FNote', defaultName: tr('My notes', 'notes') });
  }
}
