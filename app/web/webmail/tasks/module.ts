// Tasks, built like notes (`notes/module.ts`). In addition the user can order them by hand (`sortValues.ts`).

import type { ModuleDefinition } from '../frame/application/ModuleDefinition.ts';
import { Tasks } from './Tasks.ts';
import { TasksController } from './TasksController.ts';
import { TasksStore } from './TasksStore.ts';

const store = new TasksStore();

let controller: TasksController;

export const module: ModuleDefinition = {
  controller: () => (controller = new TasksController(store)),
  view: () => new Tasks(store, controller.commands),
};
