import * as api from '../api/api.ts';
import { NoteFoldersStore } from '../common/folders/data/moduleTrees.ts';
import { getFolders } from '../common/folders/data/startFolders.ts';
import { ItemFolderList } from '../common/items/ItemFolderList.ts';
import { createItemToolbar, ItemModule } from '../common/items/ItemModule.ts';
import { asMarkup } from '../locale/markup.ts';
import { t_tr, tr } from '../locale/translate.ts';
import type { NoteModel } from './NoteModel.ts';
import { NotePreview } from './NotePreview.ts';
import { NOTE_DRAG_GROUP, NotesList } from './NotesList.ts';
import type { NotesStore, NoteValues } from './NotesStore.ts';

export type NotesToolbarState = Record<'isFolderWriteable' | 'isSomeNoteSelected' | 'isSingleSelect', boolean>;

/** The screen of the notes module. */
export class Notes extends ItemModule<NoteModel, NoteValues> {
  static override readonly alias: string = 'notes';
  declare readonly listPanel: NotesList;

  constructor(store: NotesStore) {
    super({
      moduleId: 'notes',
      addText: tr('New Note', 'notes'),
      folderPanel: createFolderList(),
      listPanel: new NotesList(store),
      previewToolbar: createToolbar(),
      previewPanel: new NotePreview(),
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
    deleteWarning: (name) =>
      asMarkup(
        t_tr('Are you sure you want to permanently delete <b>%1</b>, including the notes contained?', 'notes', {
          t_args: [name],
        }),
      ),
    dragGroup: NOTE_DRAG_GROUP,
    copy: (ids, folder) => api.Notes.copy({ ids, folder }),
    move: (notes) => api.Notes.set({ notes }),
  });
}

function createToolbar() {
  return createItemToolbar<NotesToolbarState>([
    {
      itemId: 'btnNewItem',
      text: tr('New Note', 'notes'),
      iconCls: 'new',
      isDefault: true,
      when: [{ isFolderWriteable: true }],
    },
    {
      itemId: 'btnEditItem',
      text: tr('Edit', 'common'),
      tooltip: tr('Edit', 'notes'),
      iconCls: 'edit',
      when: [{ isFolderWriteable: true, isSingleSelect: true }],
    },
    {
      itemId: 'btnRemoveItem',
      text: tr('Delete', 'common'),
      tooltip: tr('Delete Note', 'notes'),
      iconCls: 'delete',
      when: [{ isFolderWriteable: true, isSomeNoteSelected: true }],
    },
    {
      itemId: 'btnSendAsMessage',
      text: tr('Send as Message', 'notes'),
      iconCls: 'mail',
      when: [{ isSomeNoteSelected: true }],
    },
  ]);
}

declare global {
  interface ComponentAliases {
    notes: Notes;
  }
}
