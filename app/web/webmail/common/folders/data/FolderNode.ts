import type { ListedNode } from '../../../../ui/tree/TreeList.ts';
import type * as api from '../../../api/api.ts';
import type { Folder } from './Folder.ts';

/** A node of the folder tree: a folder or the header of a group, with its place and its name. */
export class FolderNode implements ListedNode<FolderNode> {
  parentNode: FolderNode | undefined;
  childNodes: FolderNode[] = [];
  expanded: boolean;
  /** The place among its siblings. */
  index = 0;
  /** 1 for the rows at the top. */
  depth = 0;
  /** The shown name: "Sent" for `Sent Items`, a person's name for their mailbox. */
  name = '';
  /**
   * The role of the nearest special folder: `FSubInbox` for the Inbox and everything below it. Whether a folder is the
   * Inbox itself is known by `Folder`.
   */
  role: api.FolderSubType = 'FSubNone';
  /** True or false draw a check box. */
  checked: boolean | null | undefined;
  readonly allowDrop = true;

  /** The folder is the same object in every tree; a header has one of its own. */
  constructor(readonly folder: Folder) {
    this.expanded = folder.isFakeFolder() || folder.checked === true;
  }

  get id(): string {
    return this.folder.id;
  }

  /** Special folders, roots and other people's folders can't be moved. */
  get allowDrag(): boolean {
    const { folder } = this;
    const isFixed = folder.isFoldersRoot() || folder.t_isPlaceSubscribed() || folder.subType !== 'FSubNone';
    return folder.t_isAccessAdmin() && !isFixed;
  }

  isSelectable(): boolean {
    return this.folder.isSelectable();
  }
}
