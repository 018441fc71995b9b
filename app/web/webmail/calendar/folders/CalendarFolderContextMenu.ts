/*
 * Adds a colour picker to the folder menu for calendars. Each time the menu is offered for a
 * folder, the picker made for the one before is replaced by one that shows the present colour; the
 * root gets none. A choice closes the menu and goes out as an event, so saving is left to the
 * listener. Colours are compared without `#` and in capitals, and get the `#` back in the event.
 */
import type { MenuEvents } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { child } from '../../../ui/render.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';
import { FolderContextMenu } from '../../common/folders/panel/FolderContextMenu.ts';
import type { FolderTree } from '../../common/folders/panel/FolderTree.ts';
import { ColorPicker } from '../../frame/shell/ColorPicker.ts';
import type { ColorProvider } from '../../frame/utils/ColorProvider.ts';
import { tr } from '../../locale/translate.ts';

export interface CalendarFolderMenuEvents extends MenuEvents {
  /** A colour was chosen: "#" and six digits. */
  changecolor: [color: string];
}

/** The menu of the calendars, which also gives them their colours. */
export class CalendarFolderContextMenu extends FolderContextMenu {
  static override readonly alias: string = 'calendarfoldercontextmenu';
  declare readonly events: CalendarFolderMenuEvents;

  readonly #colors: readonly string[];

  constructor({ colorProvider, folderPanel }: { folderPanel: FolderTree; colorProvider: ColorProvider }) {
    super({ folderPanel, itemId: 'calendarContextMenu', newFolderText: tr('New calendar', 'folders') });
    this.#colors = colorProvider.t_getColorCodes().map(plain);
  }

  protected override offer(record: FolderNode): void {
    super.offer(record);
    const before = this.items.find(({ itemId }) => itemId === 'bntChangeColor');
    if (before) this.remove(before);
    if (!record.folder.isFoldersRoot()) this.add(this.#createPicker(plain(record.folder.color)));
  }

  /** A calendar may have a colour that the palette lacks. */
  #createPicker(color: string): MenuItem {
    // A colour that the palette lacks goes last, in a new array, since `#colors` has to serve the
    // next folder unchanged.
    const colors = color && !this.#colors.includes(color) ? [...this.#colors, color] : this.#colors;
    const picker = new ColorPicker({ colors, value: color, label: tr('Color', 'calendar') });
    const item = new MenuItem({ itemId: 'bntChangeColor', cls: 'colors', text: child(picker), staysOpen: true });
    item.own(picker);
    item.el.addEventListener('focus', () => picker.focus());
    picker.on('select', (_, chosen) => {
      // The item stays open when it is used, so the menu has to be closed here.
      this.hide();
      this.fire('changecolor', `#${chosen}`);
    });
    return item;
  }
}

/**
 * `#17b18f` becomes `17B18F`, the form in which `includes` can find it.
 */
const plain = (color: string) => color.replace(/^#/, '').toUpperCase();

declare global {
  interface ComponentAliases {
    calendarfoldercontextmenu: CalendarFolderContextMenu;
  }
}
