import type { ClickTable } from '../lists/clickTable.ts';
import { RowView, type RowViewConfig, type RowViewEvents } from '../lists/RowView.ts';
import { html, type Markup, nothing } from '../render.ts';
import { depthOf, isExpandable, type TreeData, type TreeNode } from './TreeData.ts';
import { TreeSelectionModel } from './TreeSelectionModel.ts';
import './TreeView.css';

export interface TreeViewEvents<N extends TreeNode = TreeNode> extends RowViewEvents<N> {
  /** The user has ticked a node, or has taken the tick away; the node holds the new value already. */
  checkchange: [node: N, checked: boolean];
}

export interface TreeViewConfig<N extends TreeNode = TreeNode> extends Omit<RowViewConfig<N>, 'row' | 'selection'> {
  store?: TreeData<N>;
  selection?: TreeSelectionModel<N>;
  /** The content of the row behind the arrow. */
  node?(node: N): Markup;
  /** The content at the end of the row, whatever the length of the name. */
  action?(node: N): Markup;
  /** The colour of the node's check box, as `--check-color` of its row. */
  checkColor?(node: N): string | undefined;
  /** All rows begin so many pixels from the edge, and have no arrow. */
  fixedIndent?: number;
}

/**
 * The nodes of a tree, one row each. The arrows move the focus, Enter selects: a folder opens when it is wanted, not on
 * the way past it.
 *
 *     new TreeView({ store: folders, label: 'Folders', node: (folder) => html`<span class="ellipsis">${folder.name}</span>` })
 */
export class TreeView<N extends TreeNode = TreeNode> extends RowView<N> {
  static override readonly alias: string = 'treeview';
  static override readonly cls: string = 'rowView treeView';
  declare readonly events: TreeViewEvents<N>;
  declare readonly selection: TreeSelectionModel<N>;
  declare protected readonly config: TreeViewConfig<N>;

  #unfollow: (() => void)[] = [];

  constructor(config: TreeViewConfig<N> = {}) {
    super({ ...config, store: undefined, selection: config.selection ?? new TreeSelectionModel<N>() });
    this.el.setAttribute('role', 'tree');
    if (config.store) this.bindStore(config.store);
  }

  override get store(): TreeData<N> | undefined {
    return super.store as TreeData<N> | undefined; // `bindStore` takes nothing else
  }

  override bindStore(store: TreeData<N> | undefined): void {
    if (store === this.store) return;
    for (const off of this.#unfollow) off();
    super.bindStore(store);
    if (!store) return;
    const turnArrow = (_: unknown, node: N) => this.painter.redraw(node);
    this.#unfollow = [this.listen(store, 'expand', turnArrow), this.listen(store, 'collapse', turnArrow)];
  }

  override get clicks(): ClickTable<[node: N]> {
    return {
      ...super.clicks,
      expander: (_element, _event, node) => this.toggleNode(node),
      treeCheck: (_element, _event, node) => this.toggleCheck(node),
    };
  }

  toggleNode(node: N): void {
    if (node.expanded) this.store?.collapseNode(node);
    else this.store?.expandNode(node);
  }

  protected override takesPress(target: Element, node: N): boolean {
    return super.takesPress(target, node) || target.closest('.expander, .treeCheck') !== null || !isSelectable(node);
  }

  override handleKey(event: KeyboardEvent): boolean {
    if (event.ctrlKey || event.altKey || event.metaKey) return false;
    const node = this.selection.getLastFocused();
    switch (event.key) {
      case 'Enter':
        if (node && isSelectable(node)) this.selection.select(node);
        else if (node) this.toggleNode(node);
        return node !== undefined;
      case ' ':
        if (!this.el.classList.contains('byKeys')) return true; // the user came by mouse, and types something
        if (node && typeof node.checked === 'boolean') this.toggleCheck(node);
        else if (node) this.toggleNode(node);
        return true;
      case 'ArrowRight':
        if (node && isExpandable(node) && !node.expanded) this.store?.expandNode(node);
        else if (node?.expanded && node.childNodes[0]) this.#focusNode(node.childNodes[0] as N);
        return true;
      case 'ArrowLeft':
        if (node?.expanded && isExpandable(node)) this.store?.collapseNode(node);
        else if (node?.parentNode?.parentNode) this.#focusNode(node.parentNode as N);
        return true;
      default:
        return this.#moveFocus(event.key);
    }
  }

  protected override row(node: N): Markup {
    const { action, fixedIndent } = this.config;
    const opens = fixedIndent === undefined && isExpandable(node);
    return html`<span class="folderIndent">${
      opens ? html`<span class=${node.expanded ? 'expander expanded' : 'expander'}></span>` : nothing
    }</span>${
      typeof node.checked === 'boolean'
        ? html`<span class=${node.checked ? 'treeCheck checked' : 'treeCheck'}></span>`
        : nothing
    }<span class="treeNode">${this.config.node?.(node)}</span>${action?.(node)}`;
  }

  /** Not set over that of the list: Firefox takes a row whose role changes for a new one, and has it read aloud. */
  protected override get rowRole(): string {
    return 'treeitem';
  }

  protected override decorateRow(element: HTMLElement, node: N, index: number): void {
    super.decorateRow(element, node, index);
    const depth = depthOf(node);
    const { fixedIndent } = this.config;
    element.setAttribute('aria-level', String(depth));
    if (isExpandable(node)) element.setAttribute('aria-expanded', String(node.expanded));
    else element.removeAttribute('aria-expanded');
    if (typeof node.checked === 'boolean') element.setAttribute('aria-checked', String(node.checked));
    else element.removeAttribute('aria-checked');
    element.style.setProperty('--check-color', this.config.checkColor?.(node) ?? '');
    element.style.setProperty('--indent', `${fixedIndent ?? (depth - 1) * 10 + 26}px`);
  }

  #moveFocus(key: string): boolean {
    const count = this.store?.getCount() ?? 0;
    const focused = this.selection.getLastFocused();
    const at = focused ? (this.store?.indexOf(focused) ?? -1) : -1;
    const page = Math.max(this.getRowsVisible() - 1, 1);
    const targets: Record<string, number> = {
      ArrowDown: at + 1,
      ArrowUp: at - 1,
      Home: 0,
      End: count - 1,
      PageDown: at + page,
      PageUp: at - page,
    };
    if (!Object.hasOwn(targets, key)) return false;
    const node = this.store?.getAt(Math.min(Math.max(targets[key], 0), count - 1));
    if (node) this.#focusNode(node);
    return true;
  }

  #focusNode(node: N): void {
    this.selection.setLastFocused(node);
  }

  /** Does what a click on the box of the node does. */
  toggleCheck(node: N): void {
    const checked = !node.checked;
    node.checked = checked;
    this.painter.redraw(node);
    this.fire('checkchange', node, checked);
  }
}

function isSelectable(node: TreeNode): boolean {
  return node.isSelectable?.() ?? true;
}

declare global {
  interface ComponentAliases {
    treeview: TreeView;
  }
}
