import { Menu, type MenuEntry } from '../../../../ui/floating/Menu.ts';
import { MenuRowMark } from '../../../../ui/lists/MenuRowMark.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { FolderTree } from './FolderTree.ts';

export interface FolderMenuConfig {
  folderPanel: FolderTree;
  itemId?: string;
  /** The item ids of commands are those of `folderCommandTable`. */
  items: readonly MenuEntry[];
}

/** The menu of a folder tree: offers what the folder allows, and hands the choice to the tree. */
export abstract class FolderMenu extends Menu {
  static override readonly alias: string = 'foldermenu';

  readonly folderPanel: FolderTree;
  /** The folder for which the menu was opened last. */
  targetRecord: FolderNode | undefined;

  readonly #mark: MenuRowMark<FolderNode>;

  constructor({ folderPanel, ...config }: FolderMenuConfig) {
    super(config);
    this.folderPanel = folderPanel;
    this.#mark = this.own(new MenuRowMark(folderPanel.getView(), 'ctxMenuOpened'));
    // the folder may have been deleted elsewhere meanwhile
    this.listen(folderPanel.store, 'datachanged', () => {
      const { targetRecord } = this;
      if (targetRecord && folderPanel.store.getNode(targetRecord.folder) !== targetRecord) this.hide();
    });
    (this as FolderMenu).on('click', (_, item) => {
      const { targetRecord } = this;
      const command = item?.itemId;
      if (targetRecord && command && folderPanel.commandsOf(targetRecord).has(command)) {
        folderPanel.command(command, targetRecord);
      }
    });
  }

  /** Opens at a point of the window, or at the icon that asked for it; false when the folder offers nothing. */
  showAtModel(place: readonly [x: number, y: number] | Element, record: FolderNode): boolean {
    if (record !== this.targetRecord) this.hide(); // another row's icon may ask while the menu is open
    this.targetRecord = record;
    this.offer(record);
    if (!this.hasVisibleButton()) return false;
    if (!this.isOpen) this.#mark.begin([record]);
    if (place instanceof Element) this.showBy(place, undefined, undefined, place);
    else this.showAt(place);
    return true;
  }

  hasVisibleButton(): boolean {
    return this.items.some((item) => item.itemId !== undefined && !item.hidden);
  }

  /** Shows the items that fit the folder. */
  protected offer(record: FolderNode): void {
    const commands = this.folderPanel.commandsOf(record);
    for (const item of this.items) if (item.itemId !== undefined) item.setVisible(commands.has(item.itemId));
  }
}

declare global {
  interface ComponentAliases {
    foldermenu: FolderMenu;
  }
}
