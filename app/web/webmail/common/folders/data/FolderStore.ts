import type { Branch, TreeInput } from './branches.ts';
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

  protected override arrange(input: TreeInput): Branch[] {
    return mailTree(input);
  }

  #remember(node: FolderNode): void {
    const { folder, expanded } = node;
    if (this.getNode(folder) !== node) return; // the folder was deleted while a dialog still listed it
    // the user may not change a listing-only folder, except for a mailbox root
    const isForeign = folder.isAccessListingOnly() && folder.type !== 'FRoot';
    if (folder.isFakeFolder() || folder.phantom || isForeign || folder.checked === expanded) return;
    void this.folders.write.setOpen(folder, expanded);
  }
}
