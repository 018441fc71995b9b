import { Controller } from '../../../../ui/Controller.ts';
import { environment } from '../../../../ui/environment.ts';
import { Folders, Mails } from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import type { LaunchedController } from '../../../frame/application/ModuleDefinition.ts';
import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { NameRequest } from './FolderNameDialog.ts';
import type { FolderTree } from './FolderTree.ts';
import { type FolderCommands, folderCommandTable } from './folderCommandTable.ts';
import type { MoveCopyAll } from './MoveCopyAll.ts';

export interface GlobalDialogsHooks {
  /** A contact folder isn't shown any more, so its contacts needn't be kept. */
  removeContactFolder?(folderId: string): void;
}

/** Carries out the commands of all folder trees that concern the folders themselves, or open a dialog. */
export class GlobalDialogsController extends Controller implements LaunchedController {
  readonly #commands: FolderCommands = {
    btnNewFolder: (node, panel) => {
      if (environment.look === 'newer') void askForName(panel, { parent: node });
      else panel.createFolder(node);
    },
    btnRename: (node, panel) => {
      if (environment.look === 'newer') void askForName(panel, { folder: node });
      else panel.startInlineEdit();
    },
    btnDelete: (_node, panel) => panel.deleteFolder(),
    btnHide: ({ folder }, panel) => void this.#hide(panel, folder),
    mailBtnHide: ({ folder }, panel) => void this.#hide(panel, folder),
    mailBtnCopyAllMessages: (node, panel) => void this.#moveOrCopyAll(panel, node, false),
    mailBtnMoveAllMessages: (node, panel) => void this.#moveOrCopyAll(panel, node, true),
  };
  readonly #hooks: GlobalDialogsHooks;

  constructor(hooks: GlobalDialogsHooks = {}) {
    super();
    this.#hooks = hooks;
  }

  init(): void {
    this.own(folderCommandTable.register(this.#commands));
  }

  /** Takes a folder out of the user's subscriptions. The server takes whole lists, so an incomplete one is never sent. */
  async #hide(panel: FolderTree, { id, type }: Folder): Promise<void> {
    const { folders } = panel.store;
    const mailboxes = await folders.loader.loadSharedMailboxes({ forceLoad: true });
    if (!mailboxes) return; // the error has been shown
    const folderIds = mailboxes.flatMap(({ subscribedFolderIds }) => subscribedFolderIds).filter((one) => one !== id);
    if (!(await attempt(Folders.setSubscriptionList({ folderIds }))).ok) return;
    if (type === 'FContact') this.#hooks.removeContactFolder?.(id);
    await panel.store.reloadData();
  }

  /** The folder list waits while the dialog is open. */
  async #moveOrCopyAll(panel: FolderTree, node: FolderNode, isMove: boolean): Promise<void> {
    const view = panel.getView();
    let dialog: MoveCopyAll | undefined;
    panel.setDisabled(true);
    view.showLoading();
    try {
      dialog = await createMoveCopyAll(panel, node, isMove);
    } finally {
      view.hideLoading();
      if (!dialog) panel.setDisabled(false);
    }
    if (!dialog) return;
    view.addRowCls(node, 'ctxDialogOpened');
    dialog.on('destroy', () => {
      view.removeRowCls(node, 'ctxDialogOpened');
      panel.setDisabled(false);
      panel.focus();
    });
    dialog.showBy(view.getNode(node) ?? view);
  }
}

/** Nothing when the mails couldn't be counted; the user has seen why. */
async function createMoveCopyAll(panel: FolderTree, source: FolderNode, isMove: boolean) {
  const query = { fields: ['id'], start: 0, limit: 1 };
  const counting = attempt(Mails.get({ folderIds: [source.id], query }));
  const [{ ok, result }, { MoveCopyAll }] = await Promise.all([counting, import('./MoveCopyAll.ts')]);
  return ok ? panel.own(new MoveCopyAll({ panel, source, isMove, count: result.totalItems ?? 0 })) : undefined;
}

/** The dialogs are loaded when they are needed: the client starts sooner without them. */
async function askForName(panel: FolderTree, request: NameRequest): Promise<void> {
  const { FolderNameDialog } = await import('./FolderNameDialog.ts');
  new FolderNameDialog(panel, request).show();
}
