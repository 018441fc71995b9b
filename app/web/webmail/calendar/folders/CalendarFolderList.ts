/*
 * Shows the calendars as a flat list and passes on to `Calendars` what the user does there: a
 * check shows or hides a calendar, a selection names the one for new events, and the menu changes
 * colours. Saves aren't awaited; their outcome comes back through the tree, and each change of the
 * calendars also tries the first selection again. The other overrides adapt texts, names, colours
 * and row buttons to calendars.
 */
import { environment } from '../../../ui/environment.ts';
import type { Markup } from '../../../ui/render.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';
import { FlatFolderTree } from '../../common/folders/panel/FlatFolderTree.ts';
import { nameCell } from '../../common/folders/panel/folderRow.ts';
import { asMarkup } from '../../locale/markup.ts';
import { t_tr, tr } from '../../locale/translate.ts';
import { CalendarFolderContextMenu } from './CalendarFolderContextMenu.ts';
import { CalendarNode, ownCalendarName } from './CalendarNode.ts';
import type { Calendars } from './Calendars.ts';

/** The calendars with their coloured check boxes. The selected one takes new events. */
export class CalendarFolderList extends FlatFolderTree {
  static override readonly alias: string = 't_calendarfolderlist';

  override readonly folderType = 'FCalendar';
  protected override readonly newFolderName = tr('New calendar', 'calendar');
  readonly #calendars: Calendars;

  constructor(calendars: Calendars) {
    super({ store: calendars.tree, cls: 'calendarFolderList', fixedIndent: 6 });
    this.#calendars = calendars;
    // Only the outer level is merged: `ERROR_MESSAGES` and `DELETE_FOLDER_BUTTONS` replace
    // whatever objects were there as a whole, so each has to be complete.
    Object.assign(this.texts, {
      CREATE_NEW_FOLDER: tr('Create a new calendar', 'calendar'),
      SHOW_MORE_FOLDERS: tr('Show more calendars', 'calendar'),
      INVALID_FOLDER_NAME_TITLE: tr('Invalid calendar name', 'calendar'),
      ERROR_MESSAGES: {
        emptyText: tr('Calendar name cannot be empty', 'calendar'),
        tooLongName: tr('Calendar name is too long', 'calendar'),
        invalidCharacters: tr('Calendar name contains invalid characters', 'calendar'),
      },
      DELETE_FOLDER_TITLE: tr('Delete calendar', 'calendar'),
      // the blank at the end is part of the text, by which the translations are found
      DELETE_FOLDER_BUTTONS: { yes: tr('Permanently delete ', 'calendar'), no: tr('Cancel', 'common') },
    });
    const view = this.getView();
    view.on('checkchange', (node, isChecked) => {
      if (node instanceof CalendarNode) void calendars.setChecked(node, isChecked);
    });
    // With nothing selected `node` is undefined, and new events fall back to the first writable
    // calendar.
    view.selection.on('selectionchange', (_, [node]) => {
      calendars.selectedId = node?.id;
    });
    // The new calendar is selected, which makes it the target of new events.
    this.on('foldercreated', (folder) => {
      const node = this.store.getNode(folder);
      if (node) view.selection.select(node);
    });
    this.listen(calendars, 'change', () => this.initialSelectNode());
  }

  /** No drag begins in the views meanwhile. */
  get isEditing(): boolean {
    return this.naming.part?.isEditing ?? false;
  }

  /** The user's own calendar keeps the first place. */
  override createFolder(parent = this.getTargetFolder(), position = parent?.id === '' ? 1 : 0): void {
    super.createFolder(parent, position);
  }

  /**
   * Runs again at each change of the calendars, so it must leave an existing selection alone.
   * `getFirstWritable` may fall back to a calendar that isn't shown; that one isn't selected.
   */
  override initialSelectNode(): void {
    const { selection } = this.getView();
    const first = this.#calendars.getFirstWritable();
    if (first?.checked && !selection.hasSelection()) selection.select(first);
  }

  override getDeleteWarningText(name: string): Markup {
    return asMarkup(
      t_tr('Are you sure you want to permanently delete <b>%1</b>, including the events contained?', 'calendar', {
        t_args: [name],
      }),
    );
  }

  protected override createContextMenu(): CalendarFolderContextMenu {
    const colorProvider = this.#calendars.tree.t_getColorProvider();
    const menu = new CalendarFolderContextMenu({ folderPanel: this, colorProvider });
    // The event brings only the colour. The calendar is the one that the list has as its target
    // when the event arrives.
    menu.on('changecolor', (color) => {
      const node = this.getTargetFolder();
      if (node instanceof CalendarNode) void this.#calendars.setColor(node, color);
    });
    return menu;
  }

  /** Every calendar has a menu: its colours, if nothing else. */
  protected override actionOf(node: FolderNode) {
    // `Calendars` saves nothing for a phantom folder, so choosing a colour would have no effect
    // there.
    const hasColors = !node.folder.isFoldersRoot() && !node.folder.phantom;
    return super.actionOf(node) ?? (hasColors ? { cls: 'downIcon' as const, tooltip: this.texts.MORE } : undefined);
  }

  protected override setValuesToModel(folder: Folder, name: string): void {
    super.setValuesToModel(folder, name);
    // A colour that is already set stays, so a new name doesn't recolour the calendar.
    folder.color ||= this.#calendars.getLeastUsedColor();
  }

  /**
   * Another person's default calendar named `Calendar` goes by its owner alone; their other
   * calendars show name and owner. A resource's default calendar has the owner's name, and the
   * user's own has the user's.
   */
  protected override renderFirstColumn({ folder, name }: FolderNode): Markup {
    if (folder.isFoldersRoot()) return nameCell(name);
    const { ownerName } = folder;
    const isDefault = folder.t_isSubtypeDefault();
    if (folder.t_isPlacePeople()) {
      return isDefault && folder.name === 'Calendar' ? nameCell(ownerName) : nameCell(name, '', ownerName);
    }
    if (isDefault) return nameCell(folder.t_isPlaceResource() ? ownerName : ownCalendarName());
    return nameCell(
      folder.published && folder.t_isPlacePublic()
        ? `${name} ${tr('(public)', 'calendar', { t_comment: "follows a calendar's name" })}`
        : name,
    );
  }

  /**
   * Changes the check box only: the node's own colour, which labels the events, stays `#17B18F`.
   */
  protected override checkColorOf(node: FolderNode): string | undefined {
    const color = node instanceof CalendarNode ? node.color : undefined;
    // the newer palette has a green of its own
    return environment.look === 'newer' && color === '#17B18F' ? '#01A42E' : color;
  }
}

declare global {
  interface ComponentAliases {
    t_calendarfolderlist: CalendarFolderList;
  }
}
