import type { Folder } from '../../common/folders/data/Folder.ts';
import { FolderNode } from '../../common/folders/data/FolderNode.ts';
import { constants } from '../../frame/start/constants.ts';
import type { ColorProvider } from '../../frame/utils/ColorProvider.ts';
import { darkenColor, isHexColor, lightenColor } from '../../frame/utils/colors.ts';

/** A calendar in the tree of calendars, with the colours and the name by which its events are known. */
export class CalendarNode extends FolderNode {
  /** "#" and six hexadecimal digits; nothing for a calendar without a colour. */
  color: string | undefined;
  borderColor: string | undefined;
  boxColor: string | undefined;
  #stored: string | undefined;
  readonly #colors: ColorProvider;

  constructor(folder: Folder, colors: ColorProvider) {
    super(folder);
    this.#colors = colors;
  }

  get calendarName(): string {
    return this.getFormattedCalendarName();
  }

  /** A published calendar is read-only here: its publisher writes it. */
  isWriteableFolder(): boolean {
    return this.folder.isWriteableFolder() && !this.folder.published;
  }

  getFormattedCalendarName(): string {
    const { folder } = this;
    const { name, ownerName } = folder;
    if (folder.isFakeFolder()) return this.name;
    const isDefault = folder.t_isSubtypeDefault();
    if (folder.t_isPlacePeople()) return isDefault && name === 'Calendar' ? ownerName : `${name} - ${ownerName}`;
    if (!isDefault) return name;
    return folder.t_isPlaceResource() ? ownerName : ownCalendarName();
  }

  /** Updates check box and colours from the folder, and the palette's count of uses. */
  followFolder(): void {
    const { folder } = this;
    this.checked = folder.isFoldersRoot() ? null : folder.checked;
    if (folder.isFoldersRoot() || this.#stored === folder.color) return;
    this.#stored = folder.color;
    const before = this.color;
    const found = this.#colors.t_getColor(checkedColor(folder.color), folder.isDefaultMailbox());
    const { normal, light } = typeof found === 'object' ? found : { normal: found, light: undefined };
    this.color = normal;
    this.borderColor = normal && darkenColor(normal, 0.3);
    this.boxColor = normal && (light ?? lightenColor(normal, 0.2));
    this.#colors.t_changeColor(before, normal ?? '');
  }
}

/** The server stores any text; what is no colour shows as black. */
function checkedColor(color: string): string {
  return color === '' || isHexColor(color) ? color : '#000000';
}

/** The user's own default calendar is called after the user. */
export function ownCalendarName(): string {
  return constants.fullName || constants.loginName.split('@')[0];
}
