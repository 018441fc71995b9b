import type { Markup } from '../../../../ui/render.ts';
import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import { FolderTree, type FolderTreeConfig } from './FolderTree.ts';
import { flatFolderCommands } from './flatFolderCommands.ts';
import type { CommandsOf } from './folderCommands.ts';
import { nameCell } from './folderRow.ts';

/** The folder lists of the modules without subfolders. They have no trash: what is deleted there is gone. */
export abstract class FlatFolderTree extends FolderTree {
  protected override readonly basicCommandsOf: CommandsOf = flatFolderCommands;

  constructor({ cls = '', ...config }: FolderTreeConfig) {
    super({ fixedIndent: 18, ...config, cls: `flatFolderTree ${cls}` });
  }

  protected override deleteFolderCallback(folder: Folder): void {
    void this.doDeleteFolder(folder);
  }

  /** Rows of other people's folders also name the owner. */
  protected override renderFirstColumn({ folder, name }: FolderNode): Markup {
    const { ownerName } = folder;
    if (!folder.t_isPlacePeople() || folder.isFakeFolder() || !ownerName) return nameCell(name);
    return folder.t_isSubtypeDefault() ? nameCell(ownerName) : nameCell(name, '', ownerName);
  }
}
