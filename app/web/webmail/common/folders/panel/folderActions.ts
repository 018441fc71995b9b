import { Folders, Mails } from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { FolderTree } from './FolderTree.ts';
import { MoveCopyAll } from './MoveCopyAll.ts';

export interface FolderHooks {
  /** A contact folder isn't shown any more, so its contacts needn't be kept. */
  removeContactFolder?(folderId: string): void;
}

/** Takes a folder out of the user's subscriptions. The server takes whole lists, so an incomplete one is never sent. */
export async function hideFolder(panel: FolderTree, { folder }: FolderNode, hooks: FolderHooks): Promise<void> {
  const { id, type } = folder;
  const mailboxes = await panel.store.folders.loader.loadSharedMailboxes({ forceLoad: true });
  if (!mailboxes) return; // the error has been shown
  const folderIds = mailboxes.flatMap(({ subscribedFolderIds }) => subscribedFolderIds).filter((one) => one !== id);
  if (!(await attempt(Folders.setSubscriptionList({ folderIds }))).ok) return;
  if (type === 'FContact') hooks.removeContactFolder?.(id);
  await panel.store.reloadData();
}

/** Asks where all mails of a folder are to go. The folder list waits while the dialog is open. */
export async function moveOrCopyAll(panel: FolderTree, node: FolderNode, isMove: boolean): Promise<void> {
  const view = panel.getView();
  panel.setDisabled(true);
  view.showLoading();
  const count = await countMails(node);
  view.hideLoading();
  if (count === undefined) {
    panel.setDisabled(false);
    return;
  }
  const dialog = panel.own(new MoveCopyAll({ panel, source: node, isMove, count }));
  view.addRowCls(node, 'ctxDialogOpened');
  dialog.on('destroy', () => {
    view.removeRowCls(node, 'ctxDialogOpened');
    panel.setDisabled(false);
    panel.focus();
  });
  dialog.showBy(view.getNode(node) ?? view);
}

/** Nothing when they couldn't be counted; the user has seen why. */
async function countMails({ id }: FolderNode): Promise<number | undefined> {
  const query = { fields: ['id'], start: 0, limit: 1 };
  const { ok, result } = await attempt(Mails.get({ folderIds: [id], query }));
  return ok ? (result.totalItems ?? 0) : undefined;
}
