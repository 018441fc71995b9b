/*
 * Gives the folder menu its fixed list of commands and leaves the rest to the base class, which
 * shows, for the folder at hand, the items whose ids the tree offers and passes a click back to
 * that tree.
 */
import { tr } from '../../../locale/translate.ts';
import { FolderMenu } from './FolderMenu.ts';
import type { FolderTree } from './FolderTree.ts';

export interface FolderContextMenuConfig {
  folderPanel: FolderTree;
  itemId: string;
  /** What the command for a new folder is called. */
  newFolderText?: string;
}

/** The menu of the folder lists of contacts, tasks and notes. */
export class FolderContextMenu extends FolderMenu {
  static override readonly alias: string = 'foldercontextmenu';

  constructor({ folderPanel, itemId, newFolderText = tr('New Folder', 'folders') }: FolderContextMenuConfig) {
    // An item whose id `commandsOf` doesn't give for the folder stays hidden, so the list can name
    // more than one folder allows.
    super({
      folderPanel,
      itemId,
      items: [
        { itemId: 'btnNewFolder', text: newFolderText },
        { itemId: 'btnRename', text: tr('Rename', 'folders') },
        { itemId: 'btnDelete', text: tr('Delete', 'common') },
        { itemId: 'btnShare', text: tr('Sharing', 'folders') },
        { itemId: 'btnSubscribe', text: folderPanel.texts.SHOW_MORE_FOLDERS },
        { itemId: 'btnHide', text: tr('Hide', 'folders') },
      ],
    });
  }
}

declare global {
  interface ComponentAliases {
    foldercontextmenu: FolderContextMenu;
  }
}
