import { TreeList } from '../../../../ui/tree/TreeList.ts';
import { changeUnasked } from '../../../../ui/unasked.ts';
import type * as api from '../../../api/api.ts';
import { shownText } from '../../../frame/utils/texts.ts';
import { type Branch, Headers, type SharingInfo, type TreeInput } from './branches.ts';
import type { Folder, FolderValues } from './Folder.ts';
import { FolderNode } from './FolderNode.ts';
import { sortFolders } from './folderOrder.ts';
import type { GlobalFolderStore } from './GlobalFolderStore.ts';

/**
 * The folder tree of one module, derived from the global folder store. A folder keeps its node, so that it stays
 * selected and expanded through every change. `load` is raised after each load of the global store, and for the first
 * folders.
 */
export abstract class MemoryFolderStore extends TreeList<FolderNode> {
  /** The type of the items in the module's folders. */
  abstract readonly folderType: api.ItemType;
  /** The values of a new folder that it doesn't inherit from its parent. */
  protected abstract readonly newFolder: FolderValues;

  readonly #headers = new Headers();
  /** Keyed by the folder object, because a new folder's id changes. */
  #nodes = new Map<Folder, FolderNode>();
  /** Folders that are being created, each with its parent and its position there. */
  readonly #unsaved = new Map<FolderNode, { parent: FolderNode; place: number }>();
  #sharing: SharingInfo = {};
  #isFrozen = false;
  #isOwed = false;

  constructor(readonly folders: GlobalFolderStore) {
    super();
    this.listen(folders, 'datachanged', () => this.#follow());
    this.listen(folders, 'unreadchange', (_, folder) => {
      const node = this.#nodes.get(folder);
      if (node) this.changed(node, 'messageUnread');
    });
    this.listen(folders, 'allfoldersloaded', (_, isNews) => isNews && this.#notifyLoad());
    // later, because the fields of derived classes are set after this
    queueMicrotask(() => {
      if (!this.isLoading() && !this.getRootNode()) this.#follow();
    });
  }

  /** Chooses and groups the folders of the tree; sorting follows. */
  protected abstract arrange(input: TreeInput): Branch[];

  override isLoading(): boolean {
    return this.folders.getCount() === 0;
  }

  getNode(folder: Folder): FolderNode | undefined {
    return this.#nodes.get(folder);
  }

  /** Asks the server for all folders; ends when the new rows are there. */
  async reloadData(): Promise<void> {
    await this.folders.reload();
  }

  /** Switched off while a name is edited; changes are applied when it is switched on again. */
  setAllowRefresh(allow: boolean): void {
    this.#isFrozen = !allow;
    if (allow && this.#isOwed) this.#follow();
  }

  /** Makes the tree show the header for shared folders even while none is subscribed. */
  setSharingInfo(sharing: SharingInfo): void {
    const { hasSharedFolders, hasResources } = this.#sharing;
    this.#sharing = sharing;
    if (hasSharedFolders === sharing.hasSharedFolders && hasResources === sharing.hasResources) return;
    changeUnasked(() => this.#follow());
  }

  /**
   * Puts in a row for a folder that the user is about to name, and opens its parent. Then either save it with
   * `folders.write.create(node.folder)` or take it out with `dropNew`.
   */
  addNew(parent: FolderNode, name: string, place = 0): FolderNode {
    const node = this.makeNode(this.folders.write.newFolder(parent.folder, { ...this.newFolder, name }));
    node.name = name;
    node.depth = parent.depth + 1;
    this.refreshNode(node);
    this.#nodes.set(node.folder, node);
    this.#unsaved.set(node, { parent, place });
    this.expandNode(parent);
    this.insertChild(parent, node, place);
    return node;
  }

  /** Removes the row of a new folder whose creation was cancelled. */
  dropNew(node: FolderNode): void {
    if (!this.#unsaved.delete(node)) return;
    this.#nodes.delete(node.folder);
    this.removeChild(node);
  }

  protected makeNode(folder: Folder): FolderNode {
    return new FolderNode(folder);
  }

  /** Brings a node in line with its folder. */
  protected refreshNode(_node: FolderNode): void {}

  protected sortNodes(nodes: FolderNode[], _parent: FolderNode): void {
    sortFolders(nodes);
  }

  #follow(): void {
    this.#isOwed = this.#isFrozen;
    const root = this.folders.getRoot();
    if (this.#isFrozen || !root) return;
    const isFirst = this.getRootNode() === undefined;
    const known = this.#nodes;
    this.#nodes = new Map();
    const input = { root, folders: this.folders.all, headers: this.#headers, sharing: this.#sharing };
    const top = this.#place({ folder: root, below: this.arrange(input) }, undefined, known);
    top.expanded = true;
    this.#placeUnsaved();
    this.setRootNode(top);
    if (isFirst) this.#notifyLoad();
  }

  #place(
    { folder, name, below }: Branch,
    parent: FolderNode | undefined,
    known: ReadonlyMap<Folder, FolderNode>,
  ): FolderNode {
    const node = known.get(folder) ?? this.makeNode(folder);
    this.#nodes.set(folder, node);
    node.parentNode = parent;
    node.depth = parent ? parent.depth + 1 : 0;
    node.name = shownText(name ?? folder.name);
    const around = parent?.role ?? 'FSubNone';
    const inherits = folder.isTypeMail() && around !== 'FSubNone' && around !== 'FakeSubType';
    node.role = inherits ? around : folder.subType;
    this.refreshNode(node);
    const children = below.map((branch) => this.#place(branch, node, known));
    this.sortNodes(children, node);
    node.childNodes = children;
    return node;
  }

  #placeUnsaved(): void {
    for (const [node, { parent, place }] of this.#unsaved) {
      if (!node.folder.phantom) this.#unsaved.delete(node);
      else if (this.#nodes.get(parent.folder) === parent) {
        node.name = node.folder.name;
        this.#nodes.set(node.folder, node);
        parent.childNodes.splice(place, 0, node);
      }
    }
  }

  #notifyLoad(): void {
    this.fire('load', this, this.getRange(), true);
  }
}
