/*
 * Holds the calendar folders as a tree of `CalendarNode`s and answers look-ups on them: which are
 * checked, which can be written, how they are called and coloured. Each look-up walks the tree
 * anew through `#calendars` and returns a fresh array or map, so a caller has to ask again after a
 * change. Colours come from the nodes, which take them from their folders when they are refreshed.
 * All trees share one colour provider, which counts the uses.
 */
import type { Branch, TreeInput } from '../../common/folders/data/branches.ts';
import type { Folder, FolderValues, PlaceType } from '../../common/folders/data/Folder.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';
import { compareNames } from '../../common/folders/data/folderOrder.ts';
import { MemoryFolderStore } from '../../common/folders/data/MemoryFolderStore.ts';
import { ColorProvider } from '../../frame/utils/ColorProvider.ts';
import { tr } from '../../locale/translate.ts';
import { CalendarNode, ownCalendarName } from './CalendarNode.ts';
import { calendarTree } from './calendarTree.ts';

export interface CalendarColors {
  color?: string;
  borderColor?: string;
  boxColor?: string;
}

/** The names and colours with which a calendar's events are labelled. */
export interface CalendarNames {
  folderName: string;
  userName: string;
  calendarName: string;
  isMyDefaultCal: boolean;
  placeType?: PlaceType;
  color?: string;
  borderColor?: string;
}

/** A calendar into which an event can be written, with its name in a list of such. */
export type WriteableCalendar = FolderValues & { id: string; nameFormated: string };

let colors: ColorProvider | undefined;

/** The calendar tree, with the look-ups that the calendar module needs. */
export class CalendarFolders extends MemoryFolderStore {
  override readonly folderType = 'itCalendar';
  protected override readonly newFolder = { type: 'FCalendar', access: 'FAccessAdmin', checked: true } as const;
  /** The result of the last `t_getCheckedCalendars`. */
  t_checkedCalendars: CalendarNode[] = [];

  /** The calendars whose events are shown. */
  t_getCheckedCalendars(): CalendarNode[] {
    this.t_checkedCalendars = this.#calendars().filter((node) => node.checked === true);
    return this.t_checkedCalendars;
  }

  t_getCheckedFolderIds(): string[] {
    return this.t_getCheckedCalendars().map(({ id }) => id);
  }

  t_getFolderColors(): Map<string, CalendarColors> {
    return new Map(
      this.#calendars().map(({ id, color, borderColor, boxColor }) => [id, { color, borderColor, boxColor }]),
    );
  }

  /**
   * `folderName` is the folder's bare name, while `calendarName` may include the owner, as in
   * `Team - Anna` for another person's calendar.
   */
  t_getFolderIdsToCalendarNames(): Map<string, CalendarNames> {
    return new Map(
      this.#calendars().map(({ id, folder, calendarName, color, borderColor }) => [
        id,
        {
          folderName: folder.name,
          userName: folder.ownerName,
          calendarName,
          isMyDefaultCal: folder.isDefaultMailbox(),
          placeType: folder.placeType,
          color,
          borderColor,
        },
      ]),
    );
  }

  t_getWriteableFolders(): WriteableCalendar[] {
    // The node's colour has to follow the folder's values, which hold the stored text, and that
    // needn't be a colour.
    return this.#calendars()
      .filter((node) => node.isWriteableFolder())
      .map((node) => ({ ...node.folder.getValues(), color: node.color, nameFormated: nameInList(node) }));
  }

  /** One provider per window, so that all trees agree on which colours are in use. */
  t_getColorProvider(): ColorProvider {
    return (colors ??= new ColorProvider());
  }

  /**
   * Until there is a root, `Calendars` derives nothing from the tree.
   */
  t_isRebuilded(): boolean {
    return this.getRootNode() !== undefined;
  }

  protected override arrange(input: TreeInput): Branch[] {
    return calendarTree(input);
  }

  protected override makeNode(folder: Folder): CalendarNode {
    return new CalendarNode(folder, this.t_getColorProvider());
  }

  /**
   * A node is built without colours; `followFolder` gives it these and its check box.
   */
  protected override refreshNode(node: FolderNode): void {
    if (node instanceof CalendarNode) node.followFolder();
  }

  /**
   * Under `PEOPLE` the composed names decide: two default calendars named `Calendar` would tie by
   * folder name, but sort by their owners here.
   */
  protected override sortNodes(nodes: FolderNode[], parent: FolderNode): void {
    if (parent.id !== 'PEOPLE') super.sortNodes(nodes, parent);
    else nodes.sort((one, other) => compareNames(nameOf(one), nameOf(other)));
  }

  #calendars(): CalendarNode[] {
    const found: CalendarNode[] = [];
    // `find` serves as a walk: the callback returns false for each node, so that the search
    // doesn't stop at a match.
    this.find((node) => {
      if (node instanceof CalendarNode && !node.folder.isFoldersRoot()) found.push(node);
      return false;
    });
    return found;
  }
}

function nameOf(node: FolderNode): string {
  return node instanceof CalendarNode ? node.calendarName : node.name;
}

function nameInList(node: CalendarNode): string {
  // The user's default calendar is tested first and goes by the user's name. Resource and public
  // calendars get a suffix that tells them apart from the user's own in a plain list;
  // `calendarName` has no such suffix.
  const { folder, calendarName } = node;
  if (folder.isDefaultMailbox()) return ownCalendarName();
  if (folder.t_isPlacePeople()) return calendarName;
  if (folder.t_isPlaceResource())
    return `${folder.ownerName} ${tr('(resource)', 'calendar', { t_comment: "follows the name of a room's or a device's calendar" })}`;
  return folder.t_isPlacePublic()
    ? `${folder.name} ${tr('(public folder)', 'calendar', { t_comment: "follows a calendar's name" })}`
    : folder.name;
}
