/*
 * Once `init` has run, the commands in this table answer for folder trees. Each gets the node and
 * the tree it came from, and passes the work to the tree, to the name dialog or to functions that
 * are loaded on demand. Creating and renaming depend on the look: the newer one asks for the name
 * in a dialog, the other leaves it to the tree. Only hiding goes through the controller itself, as
 * it has to hand over the hooks.
 */
import { Controller } from '../../../../ui/Controller.ts';
import { environment } from '../../../../ui/environment.ts';
import { query } from '../../../../ui/query.ts';
import type { LaunchedController } from '../../../frame/application/ModuleDefinition.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { NameRequest } from './FolderNameDialog.ts';
import type { FolderTree } from './FolderTree.ts';
import type { FolderHooks } from './folderActions.ts';
import { type FolderCommands, folderCommandTable } from './folderCommandTable.ts';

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
    btnHide: (node, panel) => void this.#hide(panel, node),
    mailBtnHide: (node, panel) => void this.#hide(panel, node),
    mailBtnCopyAllMessages: (node, panel) => void moveOrCopyAll(panel, node, false),
    mailBtnMoveAllMessages: (node, panel) => void moveOrCopyAll(panel, node, true),
  };
  readonly #hooks: FolderHooks;

  constructor(hooks: FolderHooks = {}) {
    super();
    this.#hooks = hooks;
  }

  init(): void {
    // Given to `own`, so that the registration ends with the controller and another one can take
    // its place.
    this.own(folderCommandTable.register(this.#commands));
  }

  async #hide(panel: FolderTree, node: FolderNode): Promise<void> {
    const { hideFolder } = await import('./folderActions.ts');
    await hideFolder(panel, node, this.#hooks);
  }
}

// What the commands need is loaded with the first of them: the client starts sooner without it.

async function moveOrCopyAll(panel: FolderTree, node: FolderNode, isMove: boolean): Promise<void> {
  (await import('./folderActions.ts')).moveOrCopyAll(panel, node, isMove);
}

async function askForName(panel: FolderTree, request: NameRequest): Promise<void> {
  // An open dialog can only be looked for after this wait: before it, two quick clicks would both
  // find none.
  const { FolderNameDialog } = await import('./FolderNameDialog.ts');
  if (query('foldernamedialog')) return; // a second click while this code was loading
  new FolderNameDialog(panel, request).show();
}
