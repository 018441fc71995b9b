import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { Notes } from './Notes.ts';
import { NotesController } from './NotesController.ts';
import { NotesStore } from './NotesStore.ts';

const store = new NotesStore();

export const module: ModuleDefinition = {
  controller: () => new NotesController(store),
  view: () => new Notes(store),
};
