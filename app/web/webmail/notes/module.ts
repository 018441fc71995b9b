// Notes, the smallest whole module. `NoteModel` is the record and how it travels, `NotesStore` the list with its
// writes, `Notes` the screen with `NotesList`, `NotePreview` and `NoteForm`, and `NotesController` does what the user
// asks for there. What notes share with tasks lies in `common/items/`.

import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { Notes } from './Notes.ts';
import { NotesController } from './NotesController.ts';
import { NotesStore } from './NotesStore.ts';

const store = new NotesStore();

let controller: NotesController;

export const module: ModuleDefinition = {
  controller: () => (controller = new NotesController(store)),
  view: () => new Notes(store, controller.commands),
};
