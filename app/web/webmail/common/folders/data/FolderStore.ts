import type { Branch, Ground } from './branches.ts';
import type { FolderNode } from './FolderNode.ts';
import type { GlobalFolderStore } from './GlobalFolderStore.ts';
import { MemoryFolderStore } from './MemoryFolderStore.ts';
import { mailTree } from './mailTree.ts';

/** The tree of mail folders. The server remembers which of them are open. */
export class FolderStore extends MemoryFolderStore {
  override readonly folderType = 'itMail';
  protected override readonly newFolder = { type: 'FMail' } as const;

  constructor(folders: GlobalFolderStore) {
    super(folders);
    this.on('expand', (_, node) => this.#remember(node));
    this.on('collapse', (_, node) => this.#remember(node));
  }

  /** Nothing without a trash folder. */
  getTrashId(): string | undefined {
    return this.folders.getDeletedItemsId();
  }

  protected override arrange(ground: Ground): Branch[] {
    return mailTree(ground);
  }

  #remember(node: FolderNode): void {
    const { folder, expanded } = node;
    if (this.getNode(folder) !== node) return; // deleted while a dialog offered it
    // a folder that only shows the way isn't the user's to change, but the mailbox around it is
    const isForeign = folder.isAccessListingOnly() && folder.type !== 'FRoot';
    if (folder.isFakeFolder() || folder.phantom || isForeign || folder.checked === expanded) return;
    void this.folders.write.setOpen(folder, expanded);
  }
}
