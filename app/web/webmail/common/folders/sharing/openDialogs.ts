/*
 * Opens the sharing and subscribing dialogs and connects them with the server and the folder
 * stores. Both functions take the same path: create the dialog, attach the save handler, lock the
 * folder panel, show the dialog, then load under a mask and either fill it or show a failure.
 * Calls go through `attempt`, whose outcome is read from `ok`. The user can close a dialog during
 * each wait, so `destroyed` is checked before a dialog is filled.
 */
import type { Floating } from '../../../../ui/floating/Floating.ts';
import { attempt, Folders } from '../../../api/api.ts';
import { sharedStores } from '../../../frame/data/sharedStores.ts';
import { statusNotifier } from '../../../frame/notices/status/StatusNotifier.ts';
import { tr } from '../../../locale/translate.ts';
import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { GlobalFolderStore } from '../data/GlobalFolderStore.ts';
import type { FolderTree } from '../panel/FolderTree.ts';
import { FlatSubscribing } from './FlatSubscribing.ts';
import { Sharing } from './Sharing.ts';
import { Subscribing } from './Subscribing.ts';

/** Shows the rights on a folder, and saves the changes. */
export async function openSharing(panel: FolderTree, node: FolderNode): Promise<void> {
  if (panel.disabled) return; // a second click while this code was loading
  // Some nodes show a folder that stands for another one. The rights are read from and written to
  // that other folder, while the title keeps the node's name.
  const folder = node.folder.standsFor ?? node.folder;
  const folderId = folder.id;
  const isMail = panel.folderType === 'FMail';
  const sharing = new Sharing({
    folderName: node.name,
    hasSaveMenu: isMail,
    ignoreDelegates: isMail,
    hasPublicLink: folder.t_isTypeCalendar(),
  });
  const save = async (recursive: boolean) => {
    // The rights are read again right before writing, so that the dialog's changes are applied to
    // what the server has now and not to what it had on opening.
    const { ok, result } = await attempt(Folders.getPermissions({ folderId }));
    // Nothing has been written at this point, hence `uncertain: false`.
    if (!ok || sharing.destroyed) return { ok: false, uncertain: false };
    const permissions = sharing.applyTo(result.permissions ?? []);
    const written = await attempt(Folders.setPermissions({ folderId, permissions, recursive }));
    // also when the dialog has been closed meanwhile
    if (written.ok) markShared(panel.store.folders, folder, permissions.length > 0, recursive);
    return written;
  };
  sharing.on('save', async (recursive) => {
    const { ok } = await sharing.whileSaving(save(recursive));
    if (!ok) return;
    statusNotifier.notify(tr('Share settings were saved successfully.', 'sharing'));
    sharing.dialog.close();
  });
  // Runs before the first `await`, so a second click finds the panel disabled and returns at the
  // top.
  holdPanel(panel, node, sharing.dialog);
  // The view may have no element for the node, and then the panel itself is the anchor.
  sharing.showBy(panel.getView().getNode(node) ?? panel);

  const loaded = await whileLoading(sharing.dialog, attempt(Folders.getPermissions({ folderId })));
  if (sharing.destroyed) return;
  if (loaded.ok) sharing.setData(loaded.result.permissions ?? [], folder);
  else sharing.showLoadFailure();
}

/** Shows the folders that others share with the user, and writes which of them the user wants to see. */
export async function openSubscribing(panel: FolderTree, header: FolderNode): Promise<void> {
  if (panel.disabled) return;
  const { folderType, store } = panel;
  const dialog = folderType === 'FMail' ? new Subscribing(folderType) : new FlatSubscribing(folderType);
  dialog.on('save', async (folderIds, offered) => {
    const { aborted, ok, uncertain } = await dialog.whileSaving(attempt(Folders.setSubscriptionList({ folderIds })));
    if (ok) dialog.close();
    // An uncertain outcome may mean that the server did store the list, so the folders are loaded
    // again to show what is true. After an aborted call that isn't done.
    if (ok || (uncertain && !aborted)) await store.reloadData();
    if (!ok || folderType !== 'FContact') return;
    // `isSubscribed` is the state at loading, `folderIds` the new choice. A folder that was
    // subscribed and is no longer in the list counts as changed and goes to `idsOf(true)`, to be
    // removed; one newly in the list goes to `idsOf(false)`, to be added.
    const changed = offered.filter(({ id, isSubscribed }) => folderIds.includes(id) !== isSubscribed);
    const idsOf = (wasSubscribed: boolean) =>
      changed.flatMap(({ id, isSubscribed }) => (isSubscribed === wasSubscribed ? id : []));
    sharedStores.GlobalContactStore?.removeContactFolder(idsOf(true));
    await sharedStores.GlobalContactStore?.addContactFolder(idsOf(false));
  });
  holdPanel(panel, header, dialog);
  dialog.showBy(panel.getView().getNode(header)?.querySelector('.gearsIcon') ?? panel);

  const mailboxes = await whileLoading(dialog, store.folders.loader.loadSharedMailboxes({ forceLoad: true }));
  if (dialog.destroyed) return;
  // An empty array is truthy and counts as loaded: the dialog then says that nobody shares such
  // folders.
  if (mailboxes) dialog.setData(mailboxes, folderType, header.id);
  else dialog.showLoadFailure();
}

/** The folder list waits while the dialog is open, and marks the row that it concerns. */
function holdPanel(panel: FolderTree, node: FolderNode, dialog: Floating): void {
  const view = panel.getView();
  panel.setDisabled(true);
  view.addRowCls(node, 'ctxDialogOpened');
  // Tied to `destroy` rather than to a button, so the panel is released however the dialog ends.
  dialog.on('destroy', () => {
    view.removeRowCls(node, 'ctxDialogOpened');
    panel.setDisabled(false);
    panel.focus();
  });
}

async function whileLoading<T>(dialog: Floating, loading: Promise<T>): Promise<T> {
  dialog.mask(tr('Loading…', 'common'));
  const loaded = await loading;
  dialog.unmask();
  return loaded;
}

function markShared(folders: GlobalFolderStore, folder: Folder, isShared: boolean, isRecursive: boolean): void {
  // With `isRecursive`, each folder whose path contains the changed one gets the same mark.
  const concerned = isRecursive ? folders.all.filter((one) => [...one.path()].includes(folder)) : [folder];
  for (const one of concerned) one.isShared = isShared;
  // Fired once, after all marks are set, so listeners don't see a half-updated tree.
  folders.fire('datachanged', folders);
}
