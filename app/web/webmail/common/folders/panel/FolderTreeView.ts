import type { DragData } from '../../../../ui/drag/DragZone.ts';
import type { RowDrag } from '../../../../ui/drag/rowDrags.ts';
import { environment } from '../../../../ui/environment.ts';
import type { ListRecord } from '../../../../ui/lists/ListData.ts';
import { Mask } from '../../../../ui/panel/Mask.ts';
import { TreeSelectionModel } from '../../../../ui/tree/TreeSelectionModel.ts';
import { TreeView, type TreeViewConfig, type TreeViewEvents } from '../../../../ui/tree/TreeView.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import './FolderTree.css';

/** Mails that are dropped on a folder. Not only drags bring them: a dialog that moves mails raises the same event. */
export interface MailDrag extends DragData {
  readonly records: readonly ListRecord[];
}

export interface FolderTreeViewEvents extends TreeViewEvents<FolderNode> {
  folderDrop: [drag: RowDrag<FolderNode>, target: FolderNode];
  mailDrop: [drag: MailDrag, folderId: string];
}

/** Folders in these are directly below them in the list; all others have a header above them. */
const SPECIAL: readonly string[] = ['FSubInbox', 'FSubDeletedItems', 'FSubDrafts', 'FSubJunkEmail', 'FSubSentItems'];

/** The rows of a folder tree. */
export class FolderTreeView extends TreeView<FolderNode> {
  static override readonly alias: string = 'wmtreeview';
  static override readonly cls: string = 'rowView treeView folderTreeView';
  declare readonly events: FolderTreeViewEvents;

  readonly #mask = this.own(new Mask(this));

  constructor(config: TreeViewConfig<FolderNode>) {
    const selection = new TreeSelectionModel<FolderNode>();
    // before other listeners, which may ask the user something
    selection.on('beforeselect', (_, node) => node.isSelectable());
    super({ ...config, selection, isVirtual: true }); // some people have thousands
  }

  /** Brings a folder into sight, whatever is closed around it. */
  showRow(node: FolderNode): void {
    if (!this.live || this.store?.getNodeById(node.id) !== node) return;
    this.selection.reveal(node);
    this.scrollToRow(node);
  }

  /** Shows that work on the folders is under way, if it takes longer than a moment. */
  showLoading(): void {
    this.#mask.show(environment.texts.loading);
  }

  hideLoading(): void {
    this.#mask.hide();
  }

  /** The icon at the end of a row opens something, and never the folder. */
  protected override takesPress(target: Element, node: FolderNode): boolean {
    return super.takesPress(target, node) || target.closest('.rowEnd > .icon') !== null;
  }

  override handleKey(event: KeyboardEvent): boolean {
    const node = this.selection.getLastFocused();
    // Enter on the selected folder is left to the dialog around the tree
    if (event.key === 'Enter' && node && this.selection.isSelected(node)) return false;
    return super.handleKey(event);
  }

  protected override rowCls(node: FolderNode): string {
    const { folder } = node;
    if (folder.isFakeFolder()) return 'rootFolder';
    const isOpen = node.isSelectable() || folder.phantom || folder.type === 'FRoot';
    return isOpen ? '' : 'listingOnly';
  }

  protected override decorateRow(element: HTMLElement, node: FolderNode, index: number): void {
    super.decorateRow(element, node, index);
    element.setAttribute('aria-posinset', String((node.index ?? 0) + 1));
    element.setAttribute('aria-setsize', String(node.parentNode?.childNodes.length ?? 1));
    // a header takes no step of its own there
    const isBelowHeader = environment.look === 'older' && node.depth > 1 && !SPECIAL.includes(node.role);
    if (isBelowHeader && this.config.fixedIndent === undefined) {
      element.style.setProperty('--indent', `${(node.depth - 2) * 10 + 26}px`);
    }
  }
}

declare global {
  interface ComponentAliases {
    wmtreeview: FolderTreeView;
  }
}
