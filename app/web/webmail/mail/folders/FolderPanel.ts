import { LazyPart } from '../../../ui/LazyPart.ts';
import type { Markup } from '../../../ui/render.ts';
import { isWithin } from '../../../ui/tree/TreeData.ts';
import { changeUnasked } from '../../../ui/unasked.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';
import type { FolderStore } from '../../common/folders/data/FolderStore.ts';
import { getMailFolders } from '../../common/folders/data/startFolders.ts';
import type { FolderMenu } from '../../common/folders/panel/FolderMenu.ts';
import { FolderTree, type FolderTreeEvents } from '../../common/folders/panel/FolderTree.ts';
import { mailFolderCommands } from '../../common/folders/panel/folderCommands.ts';
import { mailNameCell, unreadBadge } from '../../common/folders/panel/folderRow.ts';
import { tr } from '../../locale/translate.ts';

export interface FolderPanelEvents extends FolderTreeEvents {
  /** All mails of a folder have been marked as read on the server: those of this folder in the list follow. */
  localmarkallasread: [folderId: string];
}

/** The mail folders, with their unread mails. Folders that are deleted go to the trash first. */
export class FolderPanel extends FolderTree {
  static override readonly alias: string = 'mailfolderpanel';
  static override readonly cls: string = 'itemList folderTree mailFolderPanel';
  declare readonly events: FolderPanelEvents;

  override readonly folderType = 'FMail';
  protected override readonly basicCommandsOf = mailFolderCommands;
  readonly menuCode = this.own(
    new LazyPart(async () => (await import('./MailFolderContextMenu.ts')).MailFolderContextMenu),
  );

  constructor(store: FolderStore = getMailFolders()) {
    super({ store });
    this.texts.DELETE_FOLDER_BUTTONS = { yes: tr('Delete ', 'folders'), no: tr('Cancel', 'common') };
  }

  /** Moves a folder into another one and scrolls to it; moving it to the trash is a deletion. */
  async moveFolder(folder: Folder, target: Folder): Promise<void> {
    const view = this.getView();
    view.showLoading();
    if (target.isDeletedFolder() && !folder.isDeletedFolder()) await this.moveToTrash(folder);
    else {
      const { successful } = await this.store.folders.write.move(folder, target);
      const node = successful && this.store.getNode(target);
      if (node) changeUnasked(() => this.store.expandNode(node));
    }
    view.hideLoading();
  }

  /** True when the folder was moved; after a refusal it is in its former place. */
  async moveToTrash(folder: Folder): Promise<boolean> {
    const { id } = folder;
    const { selection } = this.getView();
    const node = this.store.getNode(folder);
    const next = (node && selection.nearest(node)) ?? this.store.getAt(0);
    const { successful } = await this.store.folders.write.moveToTrash(folder);
    if (!successful) return false;
    const [selected] = this.getSelection();
    // the selected folder is now hidden in the closed trash, so another one has to be selected
    const isHidden = selected && node && isWithin(selected, node) && !this.store.getById(selected.id);
    if (isHidden && next) selection.select(next);
    this.fire('folderdeleted', id);
    return true;
  }

  protected override get newFolderName(): string {
    return tr('New Folder', 'mail');
  }

  override showContextMenu(node: FolderNode, event: MouseEvent, icon?: Element): void {
    event.preventDefault();
    event.stopPropagation();
    this.menuCode.use(() => super.showContextMenu(node, event, icon));
  }

  protected override createContextMenu(): FolderMenu {
    const MailFolderContextMenu = this.menuCode.part;
    if (!MailFolderContextMenu) throw new Error('The menu opens by showContextMenu.');
    return new MailFolderContextMenu(this);
  }

  protected override deleteFolderCallback(folder: Folder): void {
    if (folder.isDeletedFolder()) void this.doDeleteFolder(folder);
    else void this.moveToTrash(folder);
  }

  protected override renderFirstColumn(node: FolderNode): Markup {
    return mailNameCell(node);
  }

  protected override renderCustomIcons({ folder }: FolderNode): Markup {
    return unreadBadge(folder);
  }
}

declare global {
  interface ComponentAliases {
    mailfolderpanel: FolderPanel;
  }
}
