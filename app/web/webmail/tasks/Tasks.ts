/*
 * Puts the tasks screen together from a folder list, the task list, a toolbar, the preview and an
 * editor. The toolbar and the preview are given the same command table, so a button with the same
 * id runs the same command in both. The store comes from outside and goes to the task list alone.
 */
import * as api from '../api/api.ts';
import { TaskFoldersStore } from '../common/folders/data/moduleTrees.ts';
import { getFolders } from '../common/folders/data/startFolders.ts';
import { ItemFolderList } from '../common/items/ItemFolderList.ts';
import { ItemModule } from '../common/items/ItemModule.ts';
import { createItemToolbar } from '../common/items/itemToolbars.ts';
import type { CommandTable } from '../frame/application/CommandTable.ts';
import { asMarkup } from '../locale/markup.ts';
import { t_tr, tr } from '../locale/translate.ts';
import type { TaskModel } from './TaskModel.ts';
import { TaskPreview } from './TaskPreview.ts';
import { TASK_DRAG_GROUP, TasksList } from './TasksList.ts';
import type { TasksStore, TaskValues } from './TasksStore.ts';

/** The screen of the tasks module. */
export class Tasks extends ItemModule<TaskModel, TaskValues> {
  static override readonly alias: string = 'tasks';
  declare readonly listPanel: TasksList;
  declare readonly folderPanel: ItemFolderList;

  constructor(store: TasksStore, commands: CommandTable<readonly TaskModel[]>) {
    super({
      moduleId: 'tasks',
      addText: tr('New Task', 'mail'),
      folderPanel: createFolderList(),
      listPanel: new TasksList(store),
      previewToolbar: createItemToolbar(commands, [
        { itemId: 'btnNewItem', text: tr('New Task', 'tasks'), isDefault: true },
        { itemId: 'btnEditItem', tooltip: tr('Edit', 'notes') },
        { itemId: 'btnRemoveItem' },
        { itemId: 'btnAllCompletedItem' },
      ]),
      previewPanel: new TaskPreview(commands),
      // The form's module is imported when an editor is first asked for; later calls get the
      // module that is already loaded, but a new editor.
      editorPanel: async () => (await import('./TaskForm.ts')).createTaskEditor(),
    });
  }
}

/**
 * The folder list uses the drag group of the task list's own drag zone, which is what lets tasks
 * be dropped on a folder.
 */
function createFolderList(): ItemFolderList {
  return new ItemFolderList({
    store: new TaskFoldersStore(getFolders()),
    folderType: 'FTask',
    menuItemId: 'taskContextMenu',
    newFolderName: tr('New folder', 'tasks'),
    // The name goes in as an argument of the translated sentence, so each language can place it
    // where it belongs.
    deleteWarning: (name) =>
      asMarkup(
        t_tr('Are you sure you want to permanently delete <b>%1</b>, including the tasks contained?', 'tasks', {
          t_args: [name],
        }),
      ),
    dragGroup: TASK_DRAG_GROUP,
    copy: (ids, folder) => api.Tasks.copy({ ids, folder }),
    // A move is an ordinary update of the tasks given, while a copy needs a call of its own with
    // the target folder.
    move: (tasks) => api.Tasks.set({ tasks }),
  });
}

declare global {
  interface ComponentAliases {
    tasks: Tasks;
  }
}
