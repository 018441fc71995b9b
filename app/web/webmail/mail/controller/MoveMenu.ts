/*
 * Fills a floating menu with the folders that can take a given set of mails, and reports the
 * chosen one. `offer` stores the mails and rebuilds the items from the folder tree; a click then
 * fires `movemailto` with those stored mails and the item's folder id. Moving them is left to
 * whoever listens.
 */
import { Menu, type MenuEvents } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';
import { getMailFolders } from '../../common/folders/data/startFolders.ts';
import { folderIcon } from '../../common/folders/panel/folderRow.ts';
import type { MailModel } from '../data/MailModel.ts';
import { canTakeMails } from '../folders/mailDrops.ts';
import './MoveMenu.css';

export interface MoveMenuEvents extends MenuEvents {
  /** The user has chosen where these mails are to go. */
  movemailto: [mails: readonly MailModel[], folderId: string];
}

/** The folders into which mails can be moved: `menu.offer(mails).showBy(row)`. */
export class MoveMenu extends Menu {
  static override readonly alias: string = 'filterfrommail';
  static override readonly cls: string = 'panel floatingPanel wmmenu moveMenu';
  declare readonly events: MoveMenuEvents;

  #mails: readonly MailModel[] = [];

  constructor() {
    super({ alignOrder: ['right', 'bottom', 'top'], maxHeight: 400, maxWidth: 320 });
    (this as MoveMenu).on('click', (_, item) => {
      // A click may come without an item, and then nothing is fired.
      if (item) this.fire('movemailto', this.#mails, String(item.value));
    });
  }

  /** Lists the folders that can take these mails, in closed folders too. */
  offer(mails: readonly MailModel[]): this {
    // Has to be set before `#add`, which tests each folder against these mails.
    this.#mails = mails;
    this.removeAll();
    // Without a root node the menu stays empty.
    this.#add(getMailFolders().getRootNode()?.childNodes ?? []);
    return this;
  }

  #add(nodes: readonly FolderNode[], level = 0): void {
    for (const node of nodes) {
      const isTarget = canTakeMails(node, this.#mails, false);
      if (isTarget) {
        const item = new MenuItem({ iconCls: folderIcon(node.folder), text: node.name, value: node.id });
        item.el.style.setProperty('--level', String(level));
        this.add(item);
      }
      // Subfolders are visited even when their parent can't take the mails, but only a listed
      // parent indents them: below a listed folder at level 0 they get 1, below a skipped one they
      // stay at 0.
      this.#add(node.childNodes, isTarget ? level + 1 : level);
    }
  }
}

declare global {
  interface ComponentAliases {
    filterfrommail: MoveMenu;
  }
}
