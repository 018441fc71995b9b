/*
 * Turns what the user does in the notes module into calls on the store. The order of each folder
 * is kept by sortProvider: opening a folder reads it, and choosing another order loads the notes
 * anew and writes it back. The context menu carries a palette whose choice colours the selected
 * notes.
 */
import type { Component } from '../../ui/Component.ts';
import type { Folder } from '../common/folders/data/Folder.ts';
import { ItemsController } from '../common/items/ItemsController.ts';
import { areWriteable, itemCommands } from '../common/items/itemCommands.ts';
import { type SortDirection, sortProvider } from '../common/sorting/SortProvider.ts';
import type { Commands } from '../frame/application/CommandTable.ts';
import { locations } from '../frame/application/Locations.ts';
import type { ColorPicker } from '../frame/shell/ColorPicker.ts';
import { tr } from '../locale/translate.ts';
import type { NoteModel } from './NoteModel.ts';
import type { Notes } from './Notes.ts';
import type { NotesStore, NoteValues } from './NotesStore.ts';
import { colorOf, createPalette, hexOf } from './noteColors.ts';

/** Adds to the common handling of items what only notes have: colours, an order for each folder, sending as a message. */
export class NotesController extends ItemsController<NoteModel, NoteValues> {
  declare viewport: Notes;
  declare openedFolder: Folder | undefined;
  declare protected readonly store: NotesStore;

  #palette: ColorPicker | undefined;

  init(): void {
    // The selector finds the list by its alias 'noteslist', so the two have to change together.
    this.control({
      'noteslist sortByField': { sortchanged: (_, property, direction) => this.#sort(property, direction) },
    });
  }

  protected override createCommands(): Commands<readonly NoteModel[]> {
    return {
      ...itemCommands(this),
      btnSendAsMessage: {
        text: () => tr('Send as Message', 'notes'),
        iconCls: 'mail',
        fits: (notes) => notes.length > 0,
        // Checks the selection itself as well, so an empty one sends nothing even if fits wasn't
        // asked before.
        run: (notes) => notes.length > 0 && locations.sendNoteAsMessage(notes.map(({ id }) => id)),
      },
    };
  }

  /**
   * The sorter is set before the base class opens the folder. Setting it loads nothing, so the
   * folder can be read in its own order at once. The sort button is brought into line last.
   */
  protected override setFolder(folder: Folder): void {
    const sort = sortProvider.getSort(folder, 'FNote');
    this.store.setSorter(sort.property, sort.direction);
    super.setFolder(folder);
    this.viewport.listPanel.sortByField.setSort(sort);
  }

  protected override getCtxMenuItems(): readonly (string | Component)[] {
    // Kept in a field because ctxMenuSetState has to reach the palette later, each time the menu
    // is prepared for a note.
    this.#palette = createPalette({ itemId: 'bntChangeColor', isMenuEntry: true });
    this.#palette.on('select', (_, hex) => this.#setColor(hex));
    return ['btnEditItem', 'btnSendAsMessage', 'btnRemoveItem', 'btnSendSourceAsAttachment', this.#palette];
  }

  protected override ctxMenuSetState(note: NoteModel): void {
    super.ctxMenuSetState(note);
    this.#palette?.select(hexOf(note.get('color')), true);
    // The colours disappear for a note that the user may not change.
    this.#palette?.setVisible(areWriteable([note]));
  }

  #setColor(hex: string): void {
    const color = colorOf(hex);
    // A hex value that belongs to no note colour changes nothing, but the menu still closes.
    if (color) void this.store.setColor(this.getItemListSelection(), color);
    this.contextMenu?.menu.hide();
  }

  #sort(property: string, direction: SortDirection): void {
    // Without an open folder there is nothing to load and nothing to remember the order for.
    if (!this.openedFolder) return;
    // A scroll position saved under the former order would point at other notes after the reload.
    this.listView.clearSavedScroll();
    void this.store.loadSorted(property, direction);
    // Doesn't wait for the load, so the choice is remembered even if loading fails.
    sortProvider.setSort(this.openedFolder, { property, direction }, 'FNote');
  }
}
