/*
 * Shows the contact folders as a flat tree that also acts as a drop target. The constructor gives
 * the folder store to the base class and then ties a drop zone to the finished tree. The zone
 * answers to the drag group that the contact list's rows carry, so that constant is the link
 * between the two components. The overrides supply what differs for contacts: the warning before a
 * deletion, the icons and the context menu.
 */
import type { Markup } from '../../../ui/render.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';
import { ALL_CONTACTS, getContactFolders } from '../../common/folders/data/moduleTrees.ts';
import { AbstractFolderViewDragDrop } from '../../common/folders/panel/AbstractFolderViewDragDrop.ts';
import { ContactFolderViewDrop } from '../../common/folders/panel/ContactFolderViewDrop.ts';
import { FlatFolderTree } from '../../common/folders/panel/FlatFolderTree.ts';
import { FolderContextMenu } from '../../common/folders/panel/FolderContextMenu.ts';
import { asMarkup } from '../../locale/markup.ts';
import { t_tr, tr } from '../../locale/translate.ts';
import { CONTACT_DRAG_GROUP } from './ContactsList.ts';

/** The contact folders, below "All contacts". They take contacts that are dragged from the list. */
export class ContactsFolderList extends FlatFolderTree {
  static override readonly alias: string = 'contactsfolderlist';

  override readonly folderType = 'FContact';
  protected override readonly newFolderName = tr('New folder', 'contacts');

  constructor() {
    super({ store: getContactFolders(), cls: 'contactsFolderList' });
    // The drop zone takes the tree itself, so it can only be made after `super()`. With another
    // group than the one `ContactsList` gives its `ListDragZone`, the two would no longer belong
    // together.
    this.dragDrop = new ContactFolderViewDragDrop(new ContactFolderViewDrop(this, CONTACT_DRAG_GROUP));
  }

  override getDeleteWarningText(name: string): Markup {
    return asMarkup(
      t_tr('Are you sure you want to permanently delete <b>%1</b>, including the contacts contained?', 'contacts', {
        t_args: [name],
      }),
    );
  }

  /** "All contacts" takes no drops, but is no folder that the user may only read. */
  protected override renderIcons(node: FolderNode): Markup {
    return node.id === ALL_CONTACTS ? undefined : super.renderIcons(node);
  }

  protected override createContextMenu(): FolderContextMenu {
    return new FolderContextMenu({ folderPanel: this, itemId: 'contactContextMenu' });
  }
}

class ContactFolderViewDragDrop extends AbstractFolderViewDragDrop {
  /**
   * This tree supplies only the dropping side; the dragging side belongs to the contact list.
   */
  protected override readonly dragZone = undefined;

  /**
   * A parameter property is assigned after `super()` returns, so the base constructor can't read
   * `dropZone` yet.
   */
  constructor(protected override readonly dropZone: ContactFolderViewDrop) {
    super();
  }
}

declare global {
  interface ComponentAliases {
    contactsfolderlist: ContactsFolderList;
  }
}
