import { Source } from '../Source.ts';
import type { TreeData, TreeDataEvents, TreeNode } from './TreeData.ts';

/** A node whose children may change. */
export interface ListedNode<N extends TreeNode> extends TreeNode {
  parentNode?: N;
  childNodes: N[];
}

/**
 * A tree in memory, from its root. The root itself has no row; all below it that lies in open nodes does.
 *
 *     const folders = new TreeList<FolderNode>(root);
 *     folders.insertChild(inbox, draft, 0);
 */
export class TreeList<N extends ListedNode<N>> extends Source implements TreeData<N> {
  declare readonly events: TreeDataEvents<N>;

  #root: N | undefined;
  #visible: N[] = [];
  #byId = new Map<string, N>();

  constructor(root?: N) {
    super();
    if (root) this.#take(root);
  }

  // --- the nodes in sight

  getCount(): number {
    return this.#visible.length;
  }

  getAt(position: number): N | undefined {
    return this.#visible[position];
  }

  getById(id: string): N | undefined {
    const node = this.getNodeById(id);
    return node && this.#visible.includes(node) ? node : undefined;
  }

  indexOf(node: N): number {
    return this.#visible.indexOf(node);
  }

  getRange(start = 0, end = this.#visible.length - 1): readonly N[] {
    return this.#visible.slice(start, end + 1);
  }

  isLoading(): boolean {
    return false;
  }

  // --- the whole tree

  getRootNode(): N | undefined {
    return this.#root;
  }

  /** Another tree in place of the present one. */
  setRootNode(root: N | undefined): void {
    this.#take(root);
    this.fire('datachanged', this);
    this.fire('refresh', this);
  }

  getNodeById(id: string): N | undefined {
    return this.#byId.get(id);
  }

  /** The first node that fits, parents before their children. */
  find(fits: (node: N) => boolean, below = this.#root): N | undefined {
    for (const node of below?.childNodes ?? []) {
      const found = fits(node) ? node : this.find(fits, node);
      if (found) return found;
    }
    return undefined;
  }

  // --- changes

  expandNode(node: N): void {
    if (node.expanded) return;
    node.expanded = true;
    this.#follow();
    this.fire('expand', this, node);
  }

  collapseNode(node: N): void {
    if (!node.expanded) return;
    node.expanded = false;
    this.#follow();
    this.fire('collapse', this, node);
  }

  /** Puts a node, new or from elsewhere in the tree, among the children of another. */
  insertChild(parent: N, node: N, position = parent.childNodes.length): void {
    const before = node.parentNode?.childNodes;
    const place = before?.indexOf(node) ?? -1;
    if (before && place >= 0) {
      before.splice(place, 1);
      before.forEach(number);
      if (before === parent.childNodes && place < position) position--;
    }
    parent.childNodes.splice(position, 0, node);
    this.#adopt(parent);
    this.#follow();
  }

  /** The node still knows where it was, so that a neighbour can replace it in the selection. */
  removeChild(node: N): void {
    const siblings = node.parentNode?.childNodes;
    const place = siblings?.indexOf(node) ?? -1;
    if (!siblings || place < 0) return;
    siblings.splice(place, 1);
    siblings.forEach(number);
    this.#forget(node);
    this.#follow();
  }

  /** Call it after changing a node in place. */
  changed(node: N, ...names: string[]): void {
    this.fire('update', this, node, 'edit', names);
  }

  #take(root: N | undefined): void {
    this.#root = root;
    this.#byId.clear();
    if (root) this.#adopt(root);
    this.#visible = this.#list();
  }

  #adopt(parent: N): void {
    this.#byId.set(parent.id, parent);
    parent.childNodes.forEach((node, place) => {
      node.parentNode = parent;
      node.index = place;
      this.#adopt(node);
    });
  }

  #forget(node: N): void {
    if (this.#byId.get(node.id) === node) this.#byId.delete(node.id);
    for (const child of node.childNodes) this.#forget(child);
  }

  #list(): N[] {
    const visible: N[] = [];
    const visit = (node: N) => {
      for (const child of node.childNodes) {
        visible.push(child);
        if (child.expanded) visit(child);
      }
    };
    if (this.#root) visit(this.#root);
    return visible;
  }

  /** Raises the events for the rows that have come and gone. */
  #follow(): void {
    const before = this.#visible;
    const now = this.#list();
    this.#visible = now;
    const stay = new Set(now);
    const gone = before.filter((node) => !stay.has(node));
    const known = new Set(before);
    const come = now.filter((node) => !known.has(node));
    if (gone.length > 0) this.fire('remove', this, gone);
    if (come.length > 0) this.fire('add', this, come, now.indexOf(come[0]));
    const hasMoved = gone.length + come.length === 0 && now.some((node, place) => node !== before[place]);
    if (hasMoved) this.fire('refresh', this);
    this.fire('datachanged', this);
  }
}

function number(node: TreeNode, place: number): void {
  node.index = place;
}
