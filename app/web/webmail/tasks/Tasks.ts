import * as api from '../api/api.ts';
import { TaskFoldersStore } from '../common/folders/data/moduleTrees.ts';
import { getFolders } from '../common/folders/data/startFolders.ts';
import { ItemFolderList } from '../common/items/ItemFolderList.ts';
import { createItemToolbar, ItemModule } from '../common/items/ItemModule.ts';
import { asMarkup } from '../locale/markup.ts';
import { t_tr, tr } from '../locale/translate.ts';
import type { TaskModel } from './TaskModel.ts';
import { TaskPreview } from './TaskPreview.ts';
import { TASK_DRAG_GROUP, TasksList } from './TasksList.ts';
import type { TasksStore, TaskValues } from './TasksStore.ts';

export type TasksToolbarState = Record<
  'isFolderWriteable' | 'isSomeTaskSelected' | 'isSingleSelect' | 'isCompletedTasks',
  boolean
>;

/** The screen of the tasks module. */
export class Tasks extends ItemModule<TaskModel, TaskValues> {
  static override readonly alias: string = 'tasks';
  declare readonly listPanel: TasksList;
  declare readonly folderPanel: ItemFolderList;

  constructor(store: TasksStore) {
    super({
      moduleId: 'tasks',
      addText: tr('New Task', 'mail'),
      folderPanel: createFolderList(),
      listPanel: new TasksList(store),
      previewToolbar: createToolbar(),
      previewPanel: new TaskPreview(),
      editorPanel: async () => (await import('./TaskForm.ts')).createTaskEditor(),
    });
  }
}

function createFolderList(): ItemFolderList {
  return new ItemFolderList({
    store: new TaskFoldersStore(getFolders()),
    folderType: 'FTask',
    menuItemId: 'taskContextMenu',
    newFolderName: tr('New folder', 'tasks'),
    deleteWarning: (name) =>
      asMarkup(
        t_tr('Are you sure you want to permanently delete <b>%1</b>, including the tasks contained?', 'tasks', {
          t_args: [name],
        }),
      ),
    dragGroup: TASK_DRAG_GROUP,
    copy: (ids, folder) => api.Tasks.copy({ ids, folder }),
    move: (tasks) => api.Tasks.set({ tasks }),
  });
}

function createToolbar() {
  const isFolderWriteable = true;
  return createItemToolbar<TasksToolbarState>([
    {
      itemId: 'btnNewItem',
      text: tr('New Task', 'tasks'),
      iconCls: 'new',
      isDefault: true,
      when: [{ isFolderWriteable }],
    },
    {
      itemId: 'btnEditItem',
      text: tr('Edit', 'common'),
      tooltip: tr('Edit', 'notes'),
      iconCls: 'edit',
      when: [{ isFolderWriteable, isSingleSelect: true }],
    },
    {
      itemId: 'btnRemoveItem',
      text: tr('Delete', 'common'),
      iconCls: 'delete',
      when: [{ isFolderWriteable, isSomeTaskSelected: true }],
    },
    {
      itemId: 'btnAllCompletedItem',
      text: tr('Delete All Completed', 'tasks'),
      iconCls: 'deleteCompleted',
      when: [
        { isFolderWriteable, isCompletedTasks: true, isSingleSelect: true },
        { isFolderWriteable, isCompletedTasks: true, isSomeTaskSelected: false },
      ],
    },
  ]);
}

declare global {
  interface ComponentAliases {
    tasks: Tasks;
  }
}
