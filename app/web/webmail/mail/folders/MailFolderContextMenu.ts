/*
 * Lists the entries of the menu for mail folders, while their actions are found elsewhere by
 * `itemId`. `MailFolderController` registers handlers for `mailBtnMarkAllAsRead`, `mailBtnClear`
 * and `mailBtnEmpty`, so an id has to change in both places or the entry loses its action.
 * `FolderPanel` imports this module only when a menu is first opened.
 */
import { environment } from '../../../ui/environment.ts';
import { FolderMenu } from '../../common/folders/panel/FolderMenu.ts';
import type { FolderTree } from '../../common/folders/panel/FolderTree.ts';
import { tr } from '../../locale/translate.ts';

export class MailFolderContextMenu extends FolderMenu {
  static override readonly alias: string = 'mailfoldercontextmenu';

  /**
   * The panel is needed before the entries are built, because the text of `btnSubscribe` comes
   * from its `texts` and can differ from tree to tree.
   */
  constructor(folderPanel: FolderTree) {
    super({
      folderPanel,
      itemId: environment.look === 'newer' ? 'mailContextMenu' : undefined,
      items: [
        { itemId: 'btnNewFolder', text: tr('New Folder', 'folders') },
        '-',
        { itemId: 'btnRename', text: tr('Rename', 'folders') },
        { itemId: 'btnDelete', text: tr('Delete', 'common') },
        '-',
        { itemId: 'mailBtnMarkAllAsRead', text: tr('Mark All as Read', 'folders') },
        { itemId: 'mailBtnCopyAllMessages', text: tr('Copy All Messages', 'folders') },
        { itemId: 'mailBtnMoveAllMessages', text: tr('Move All Messages', 'folders') },
        { itemId: 'mailBtnClear', text: tr('Delete All Messages', 'folders') },
        { itemId: 'mailBtnEmpty', text: tr('Empty Trash', 'folders') },
        '-',
        { itemId: 'btnShare', text: tr('Sharing', 'folders', { t_comment: 'who else may use the folder' }) },
        { itemId: 'btnSubscribe', text: folderPanel.texts.SHOW_MORE_FOLDERS },
        {
          itemId: 'mailBtnHide',
          text: tr('Hide', 'folders', { t_comment: 'a verb: take a folder of somebody else out of the list' }),
        },
      ],
    });
  }
}

declare global {
  interface ComponentAliases {
    mailfoldercontextmenu: MailFolderContextMenu;
  }
}
