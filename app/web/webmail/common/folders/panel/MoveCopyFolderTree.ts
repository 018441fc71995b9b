import type { Markup } from '../../../../ui/render.ts';
import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { MoveCopyAllStore } from '../data/MoveCopyAllStore.ts';
import type { FolderMenu } from './FolderMenu.ts';
import { FolderTree } from './FolderTree.ts';
import type { CommandsOf } from './folderCommands.ts';
import { mailNameCell } from './folderRow.ts';

const NO_COMMANDS: ReturnType<CommandsOf> = new Set();

/** Mail folders to choose one of. Nothing can be done with them here. */
export class MoveCopyFolderTree extends FolderTree {
  static override readonly alias: string = 'movecopyfoldertree';

  override readonly folderType = 'FMail';
  protected override readonly basicCommandsOf = () => NO_COMMANDS;
  override commandsOf = () => NO_COMMANDS;

  constructor(override readonly store: MoveCopyAllStore) {
    super({ store });
  }

  getSelectionFolder(): Folder | undefined {
    return this.getSelection()[0]?.folder;
  }

  /** The target of the last time, or the first folder that can be one. */
  override initialSelectNode(): void {
    const { selection } = this.getView();
    if (selection.hasSelection()) return;
    const node = this.store.getInitialNode() ?? this.store.getRange().find((one) => one.isSelectable());
    if (node) selection.select(node);
  }

  override showContextMenu(_node: FolderNode, event: MouseEvent): void {
    event.preventDefault();
    event.stopPropagation();
  }

  protected override async detectSharedFolders(): Promise<void> {}

  protected override get newFolderName(): string {
    return '';
  }

  protected override createContextMenu(): FolderMenu {
    throw new Error('These folders have no menu.');
  }

  protected override deleteFolderCallback(): void {}

  protected override renderFirstColumn(node: FolderNode): Markup {
    return mailNameCell(node);
  }
}

declare global {
  interface ComponentAliases {
    movecopyfoldertree: MoveCopyFolderTree;
  }
}
