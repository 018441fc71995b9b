import type { Branch, TreeInput } from './branches.ts';
import type { Folder } from './Folder.ts';
import { FolderNode } from './FolderNode.ts';
import type { GlobalFolderStore } from './GlobalFolderStore.ts';
import { MemoryFolderStore } from './MemoryFolderStore.ts';
import { mailTree } from './mailTree.ts';

/** The target folders for moving or copying all mails of a folder. Its expanded state is not stored. */
export class MoveCopyAllStore extends MemoryFolderStore {
  override readonly folderType = 'itMail';
  protected override readonly newFolder = { type: 'FMail' } as const;
  #isFirst = true;
  readonly #source: Folder;
  readonly #initialSelection: string | undefined;

  /** `initialSelection`: the id of the last target. The source can't be chosen, so it is never that. */
  constructor(folders: GlobalFolderStore, source: Folder, initialSelection?: string) {
    super(folders);
    this.#source = source;
    this.#initialSelection = initialSelection;
  }

  /** The node to begin with, if it is there and can be chosen. */
  getInitialNode(): FolderNode | undefined {
    const node = this.#initialSelection === undefined ? undefined : this.getNodeById(this.#initialSelection);
    return node?.isSelectable() ? node : undefined;
  }

  protected override makeNode(folder: Folder): FolderNode {
    return new TargetNode(folder, folder === this.#source);
  }

  protected override arrange(input: TreeInput): Branch[] {
    return mailTree(input, { isOpen: (folder) => folder.isWriteableFolder(), hasEmptyGroups: false });
  }

  override setRootNode(root: FolderNode | undefined): void {
    super.setRootNode(root);
    if (!root || !this.#isFirst) return;
    this.#isFirst = false;
    for (let node = this.getInitialNode()?.parentNode; node?.parentNode; node = node.parentNode) this.expandNode(node);
  }
}

class TargetNode extends FolderNode {
  readonly #isSource: boolean;

  constructor(folder: Folder, isSource: boolean) {
    super(folder);
    this.#isSource = isSource;
  }

  override isSelectable(): boolean {
    return super.isSelectable() && this.folder.isWriteableFolder() && !this.#isSource;
  }
}
