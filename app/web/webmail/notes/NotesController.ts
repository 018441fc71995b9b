import type { Component } from '../../ui/Component.ts';
import type { MenuConfig } from '../../ui/floating/Menu.ts';
import type { Folder } from '../common/folders/data/Folder.ts';
import { ItemsController } from '../common/items/ItemsController.ts';
import { type SortDirection, sortProvider } from '../common/sorting/SortProvider.ts';
import { locations } from '../frame/application/Locations.ts';
import type { ColorPicker } from '../frame/shell/ColorPicker.ts';
import { tr } from '../locale/translate.ts';
import type { NoteModel } from './NoteModel.ts';
import type { Notes, NotesToolbarState } from './Notes.ts';
import type { NotesStore, NoteValues } from './NotesStore.ts';
import { colorOf, createPalette, hexOf } from './noteColors.ts';

/** Adds to the common handling of items what only notes have: colours, an order for each folder, sending as a message. */
export class NotesController extends ItemsController<NoteModel, NoteValues> {
  declare viewport: Notes;
  declare openedFolder: Folder | undefined;
  declare protected readonly store: NotesStore;

  #palette: ColorPicker | undefined;

  init(): void {
    this.control({
      'noteslist sortByField': { sortchanged: (_, property, direction) => this.#sort(property, direction) },
    });
  }

  override onItemClick(command: string | undefined, source: Component): void {
    if (command === 'btnSendAsMessage') locations.sendNoteAsMessage(this.getItemListSelection().map(({ id }) => id));
    else super.onItemClick(command, source);
  }

  protected override setFolder(folder: Folder): void {
    const sort = sortProvider.getSort(folder, 'FNote');
    this.store.setSorter(sort.property, sort.direction);
    super.setFolder(folder);
    this.viewport.listPanel.sortByField.setSort(sort);
  }

  protected override getToolbarStateCfg(): NotesToolbarState {
    const { length } = this.selection.getSelection();
    return { isFolderWriteable: this.isFolderWriteable, isSomeNoteSelected: length > 0, isSingleSelect: length === 1 };
  }

  protected override getCtxMenuConfig(): MenuConfig {
    this.#palette = createPalette({
      itemId: 'bntChangeColor',
      isMenuEntry: true,
      states: [{ settings: { isWriteable: true } }],
    });
    this.#palette.on('select', (_, hex) => this.#setColor(hex));
    return {
      itemStateSettings: { defaultState: { visible: false }, alternativeState: { visible: true } },
      items: [
        {
          itemId: 'btnEditItem',
          text: tr('Edit', 'common'),
          states: [{ settings: { isWriteable: true, isOne: true } }],
        },
        { itemId: 'btnSendAsMessage', text: tr('Send as Message', 'notes') },
        { itemId: 'btnRemoveItem', text: tr('Delete', 'common'), states: [{ settings: { isWriteable: true } }] },
        { itemId: 'btnSendSourceAsAttachment', text: tr('Forward as Attachment', 'common') },
        this.#palette,
      ],
    };
  }

  protected override ctxMenuSetState(note: NoteModel): void {
    this.#palette?.select(hexOf(note.get('color')), true);
    this.contextMenu?.menu.setState({ isWriteable: this.isWriteable(note), isOne: this.itemsAt(note).length === 1 });
  }

  #setColor(hex: string): void {
    const color = colorOf(hex);
    if (color) void this.store.setColor(this.getItemListSelection(), color);
    this.contextMenu?.menu.hide();
  }

  #sort(property: string, direction: SortDirection): void {
    if (!this.openedFolder) return;
    this.listView.clearSavedScroll();
    void this.store.loadSorted(property, direction);
    sortProvider.setSort(this.openedFolder, { property, direction }, 'FNote');
  }
}
