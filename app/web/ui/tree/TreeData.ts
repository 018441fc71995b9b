import type { ListData, ListDataEvents, ListRecord } from '../lists/ListData.ts';

/** What a tree needs of a node. Only the id, its parent and children, and whether it is open are required. */
export interface TreeNode extends ListRecord {
  /** None at the root. */
  parentNode?: TreeNode;
  readonly childNodes: readonly TreeNode[];
  expanded: boolean;
  /** The place among its siblings. */
  index?: number;
  /** The rows at the top have 1; missing: it is counted. */
  readonly depth?: number;
  /** Shows the arrow although there are no children yet; false hides it although there are some. */
  readonly expandable?: boolean;
  /** True or false draw a check box. */
  checked?: boolean | null;
  readonly allowDrag?: boolean;
  readonly allowDrop?: boolean;
  isSelectable?(): boolean;
}

export interface TreeDataEvents<N extends TreeNode = TreeNode> extends ListDataEvents<N> {
  expand: [data: TreeData<N>, node: N];
  collapse: [data: TreeData<N>, node: N];
}

/** What tree views read: a list of the nodes in sight, from top to bottom, in which nodes open and close. */
export interface TreeData<N extends TreeNode = TreeNode> extends ListData<N> {
  readonly events: TreeDataEvents<N>;
  getRootNode(): N | undefined;
  /** Also finds nodes below closed ones. */
  getNodeById(id: string): N | undefined;
  /** The rows are drawn when the call returns. */
  expandNode(node: N): void;
  collapseNode(node: N): void;
}

/** The row's level, from 1. */
export function depthOf(node: TreeNode): number {
  if (node.depth !== undefined) return node.depth;
  let depth = 0;
  for (let at = node.parentNode; at; at = at.parentNode) depth++;
  return depth;
}

export function isExpandable(node: TreeNode): boolean {
  return node.expandable ?? node.childNodes.length > 0;
}

/** Whether one node is another, or lies below it. */
export function isWithin(node: TreeNode | undefined, other: TreeNode): boolean {
  for (let at = node; at; at = at.parentNode) if (at.id === other.id) return true;
  return false;
}
