import { SelectionModel } from '../lists/SelectionModel.ts';
import type { TreeData, TreeNode } from './TreeData.ts';

/** The selection of a tree: one node, and a sensible other one when it disappears. */
export class TreeSelectionModel<N extends TreeNode = TreeNode> extends SelectionModel<N> {
  static readonly alias: string = 'treeselmodel';

  /** Also known after it has left the tree. */
  #last: N | undefined;

  constructor() {
    super({ mode: 'SINGLE' });
  }

  get #tree(): TreeData<N> | undefined {
    return this.store as TreeData<N> | undefined; // tree views bind nothing else
  }

  /** Selects the node with this id, opening what lies around it, or chooses one. */
  selectByIdOrAuto(id: string | undefined): void {
    const node = id === undefined ? undefined : this.#selectable(id);
    if (!node) {
      this.autoselect();
      return;
    }
    this.reveal(node);
    this.select(node);
  }

  /**
   * Selects the node that was selected last or, when that has gone, the sibling in its place or its parent; failing all
   * these the default, or the first row.
   */
  autoselect(fallback?: N): void {
    const last = this.#last;
    const node = (last && (this.#selectable(last.id) ?? this.nearest(last))) ?? fallback ?? this.store?.getAt(0);
    if (node) this.select(node);
  }

  /** What takes the place of a node that has left the tree, or is about to: the sibling there, or the parent. */
  nearest(gone: N): N | undefined {
    const parent = gone.parentNode;
    if (!parent) return undefined;
    const siblings = parent.childNodes.filter(({ id }) => id !== gone.id);
    const next = siblings[Math.min(gone.index ?? 0, siblings.length - 1)];
    const found = (next && this.#selectable(next.id)) ?? this.#selectable(parent.id);
    // a whole branch may have gone
    return found ?? (this.#tree?.getNodeById(parent.id) ? undefined : this.nearest(parent as N));
  }

  /** Opens all nodes around one, so that it has a row. */
  reveal(node: N): void {
    const around: N[] = [];
    for (let at = node.parentNode; at?.parentNode; at = at.parentNode) around.unshift(at as N);
    for (const one of around) if (!one.expanded) this.#tree?.expandNode(one);
  }

  override doMultiSelect(records: N | readonly N[], keepExisting = false, suppressEvent = false): void {
    super.doMultiSelect(records, keepExisting, suppressEvent);
    this.#last = this.getLastSelected() ?? this.#last;
  }

  /** A node below one that was closed is still there, and stays selected. */
  protected override onStoreRemove(nodes: readonly N[]): void {
    const gone = nodes.filter((node) => this.#tree?.getNodeById(node.id) !== node);
    if (gone.length > 0) super.onStoreRemove(gone);
  }

  protected override find(node: N): N | undefined {
    return this.#tree?.getNodeById(node.id);
  }

  #selectable(id: string): N | undefined {
    const node = this.#tree?.getNodeById(id);
    return node && (node.isSelectable?.() ?? true) ? node : undefined;
  }
}
