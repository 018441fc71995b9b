/*
 * Puts the notes screen together from the folder list, the list of notes, the preview with its
 * toolbar, and an editor that is fetched on demand. The store feeds the list, while toolbar and
 * preview share one command table, so a command acts alike from both. Copying and moving notes
 * between folders go straight to the API.
 */
import * as api from '../api/api.ts';
import { NoteFoldersStore } from '../common/folders/data/moduleTrees.ts';
import { getFolders } from '../common/folders/data/startFolders.ts';
import { ItemFolderList } from '../common/items/ItemFolderList.ts';
import { ItemModule } from '../common/items/ItemModule.ts';
import { createItemToolbar } from '../common/items/itemToolbars.ts';
import type { CommandTable } from '../frame/application/CommandTable.ts';
import { asMarkup } from '../locale/markup.ts';
import { t_tr, tr } from '../locale/translate.ts';
import type { NoteModel } from './NoteModel.ts';
import { NotePreview } from './NotePreview.ts';
import { NOTE_DRAG_GROUP, NotesList } from './NotesList.ts';
import type { NotesStore, NoteValues } from './NotesStore.ts';

/** The screen of the notes module. */
export class Notes extends ItemModule<NoteModel, NoteValues> {
  static override readonly alias: string = 'notes';
  /**
   * Narrows the type only. A real class field would be initialised after super() and wipe the
   * panel that was handed over there.
   */
  declare readonly listPanel: NotesList;

  constructor(store: NotesStore, commands: CommandTable<readonly NoteModel[]>) {
    super({
      moduleId: 'notes',
      addText: tr('New Note', 'notes'),
      folderPanel: createFolderList(),
      listPanel: new NotesList(store),
      previewToolbar: createItemToolbar(commands, [
        { itemId: 'btnNewItem', text: tr('New Note', 'notes'), isDefault: true },
        { itemId: 'btnEditItem', tooltip: tr('Edit', 'notes') },
        { itemId: 'btnRemoveItem', tooltip: tr('Delete Note', 'notes') },
        { itemId: 'btnSendAsMessage' },
      ]),
      previewPanel: new NotePreview(commands),
      // The form's code and styles are imported when an editor is first asked for, so merely
      // reading notes doesn't load them.
      editorPanel: async () => (await import('./NoteForm.ts')).createNoteEditor(),
    });
  }
}

function createFolderList(): ItemFolderList {
  return new ItemFolderList({
    store: new NoteFoldersStore(getFolders()),
    folderType: 'FNote',
    menuItemId: 'noteContextMenu',
    newFolderName: tr('New folder', 'notes'),
    // The translated sentence contains a <b> element and therefore has to become markup instead of
    // plain text. The folder's name goes in as %1.
    deleteWarning: (name) =>
      asMarkup(
        t_tr('Are you sure you want to permanently delete <b>%1</b>, including the notes contained?', 'notes', {
          t_args: [name],
        }),
      ),
    dragGroup: NOTE_DRAG_GROUP,
    copy: (ids, folder) => api.Notes.copy({ ids, folder }),
    // A move is an ordinary change of the notes' folder and goes through Notes.set, whereas
    // copying has a method of its own that takes ids and the target folder.
    move: (notes) => api.Notes.set({ notes }),
  });
}

declare global {
  interface ComponentAliases {
    notes: Notes;
  }
}
