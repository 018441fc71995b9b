/*
 * Connects the commands of the folder menu and the drops of folders with the calls that carry them
 * out. Clearing and emptying ask the user first and then share `#deleteAll`, which in turn uses
 * `markAllAsRead`. After a successful call the panel raises an event for the mail list and the
 * folder store gets its new unread count; after a refused one that step is left out, so the window
 * goes on showing what it had.
 */
import { Controller } from '../../../ui/Controller.ts';
import { Folders, Mails } from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';

import type { FolderTree } from '../../common/folders/panel/FolderTree.ts';
import { folderCommandTable } from '../../common/folders/panel/folderCommandTable.ts';

import { loadMask } from '../../frame/application/LoadMask.ts';
import type { LaunchedController } from '../../frame/application/ModuleDefinition.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';
import type { FolderPanel } from './FolderPanel.ts';

/** Carries out what concerns all mails of a folder, and the drops of folders. */
export class MailFolderController extends Controller implements LaunchedController {
  init(): void {
    const mailPanel = (panel: FolderTree) => panel as FolderPanel; // no other tree offers these commands
    this.own(
      folderCommandTable.register({
        mailBtnMarkAllAsRead: (node, panel) => void this.markAllAsRead(mailPanel(panel), node),
        mailBtnClear: (node, panel) => this.clearFolder(mailPanel(panel), node),
        mailBtnEmpty: (node, panel) => this.emptyFolder(mailPanel(panel), node),
      }),
    );
    this.control({
      'mailfolderpanel wmtreeview': {
        // Taking the first record is enough, because `FolderViewDragDrop` accepts a drag of
        // folders only if it holds exactly one.
        folderDrop: ({ records: [dragged], view }, target) => {
          const panel = view.owner as FolderPanel; // the view is part of the panel
          void panel.moveFolder(dragged.folder, target.folder);
        },
      },
    });
  }

  /** `silent`: no notice for the other views, because the mails are about to be deleted. */
  async markAllAsRead(panel: FolderPanel, { folder }: FolderNode, silent = false): Promise<void> {
    // The count and the list change only after the server has agreed, so a failure needs no
    // undoing.
    if (!(await attempt(Mails.setAllSeen({ folderId: folder.id }))).ok) return;
    if (!silent) panel.fire('localmarkallasread', folder.id);
    panel.store.folders.setUnreadCount(folder.id, 0, silent);
  }

  clearFolder(panel: FolderPanel, node: FolderNode): void {
    msg().show({
      title: tr('Delete all messages', 'mail'),
      msg: tr('Do you really want to delete all messages in folder %1?', 'mail', { t_args: [node.name] }),
      buttons: 'YESNO',
      buttonText: { yes: tr('Delete', 'common'), no: tr('Cancel', 'common') },
      fn: (answer) => {
        if (answer === 'yes') void loadMask.during(tr('Deleting all messages…', 'mail'), this.#deleteAll(panel, node));
      },
    });
  }

  emptyFolder(panel: FolderPanel, node: FolderNode): void {
    msg().show({
      title: tr('Empty trash', 'mail'),
      msg: tr('Do you really want to empty your trash?', 'mail'),
      buttons: 'YESNO',
      buttonText: { yes: tr('Empty Trash', 'mail'), no: tr('Cancel', 'common') },
      // Any answer but "yes" ends here, before something is sent or masked.
      fn: (answer) => {
        if (answer !== 'yes') return;
        // Subfolders and mails are removed by separate calls that don't wait for each other. The
        // mask lasts as long as the deletion of the mails and doesn't cover the subfolders.
        void panel.store.folders.write.removeAllSubfolders(node.folder);
        void loadMask.during(tr('Deleting your trash…', 'mail'), this.#deleteAll(panel, node));
      },
    });
  }

  async #deleteAll(panel: FolderPanel, node: FolderNode): Promise<void> {
    const { id } = node.folder;
    // This isn't awaited, so the deletion starts at once and goes on even if the marking fails.
    void this.markAllAsRead(panel, node, true);
    if (!(await attempt(Folders.clearToItemId({ itemId: id }))).ok) return;
    panel.fire('localremoveall', id);
    // The silent marking gave no notice of its count, so this call without `silent` is the one
    // that lets other views know.
    panel.store.folders.setUnreadCount(id, 0);
  }
}
