import { Button } from '../../ui/buttons/Button.ts';
import { Filler } from '../../ui/buttons/Separator.ts';
import { Toolbar } from '../../ui/buttons/Toolbar.ts';
import { ListDragZone, ListDropZone } from '../../ui/drag/rowDrags.ts';
import { environment } from '../../ui/environment.ts';
import { Menu } from '../../ui/floating/Menu.ts';
import { MenuItem } from '../../ui/floating/MenuItem.ts';
import { AbstractItemList } from '../../ui/lists/AbstractItemList.ts';
import { getFolders } from '../common/folders/data/startFolders.ts';
import { tr } from '../locale/translate.ts';
import { TaskListView } from './TaskListView.ts';
import type { TaskModel } from './TaskModel.ts';
import type { TasksStore } from './TasksStore.ts';
import { dragText } from './taskTexts.ts';

export const TASK_DRAG_GROUP = 'TaskListDragGroup';

/**
 * The task list: its rows, their reordering, and which of them show. The older look folds the completed tasks by their
 * title; the newer one has a bar above the rows for that.
 */
export class TasksList extends AbstractItemList<TaskModel> {
  static override readonly alias: string = 'taskslist';
  static override readonly cls: string = 'itemList tasksList';

  readonly #store: TasksStore;
  readonly #kinds = createTaskKinds();
  readonly #selector = new Button({ itemId: 'sortByTask', isFlat: true, menu: new Menu({ items: this.#kinds }) });
  readonly #hide = new Button({ itemId: 'hideAllCompleted', isFlat: true });
  /** What the user chose last. */
  #wantsCompleted = environment.look === 'newer';

  constructor(store: TasksStore) {
    const view = new TaskListView(store);
    super({ view });
    this.#store = store;
    const items = [this.#selector, new Filler(), this.#hide];
    this.add(new Toolbar({ itemId: 'tasksTopToolbar', items, hidden: environment.look === 'older' }), 0);
    for (const kind of this.#kinds) kind.on('click', () => this.#choose(kind.itemId === 'completedTasks', true));
    this.#hide.on('click', () => this.#choose(false, !this.#wantsCompleted));
    view.on('grouptoggle', (_, __, isFolded) => {
      this.#wantsCompleted = !isFolded;
    });
    this.listen(store, 'datachanged', () => this.#showChoice());
    this.#showChoice();
    this.#allowDrags(view);
  }

  override getView(): TaskListView {
    return super.getView() as TaskListView; // made in the constructor
  }

  /** The newer look's choices end with the folder; the older look's folding holds for all. */
  resetChoice(): void {
    if (environment.look === 'newer') this.#choose(false, true);
  }

  /** Selects a task, and shows it first if the user's choice hides it. */
  reveal(task: TaskModel): void {
    if (this.getView().isHidden(task) || this.#store.indexOf(task) < 0) this.#choose(false, true);
    if (this.#store.indexOf(task) >= 0) this.getSelectionModel().select(task);
  }

  #choose(onlyCompleted: boolean, wantsCompleted: boolean): void {
    this.#wantsCompleted = wantsCompleted;
    this.#store.showOnlyCompleted(onlyCompleted);
    this.#showChoice();
  }

  #showChoice(): void {
    const { showsOnlyCompleted } = this.#store;
    const first = this.#store.getAt(0);
    // the older look doesn't fold away all that the list has
    const opensAnyway = environment.look === 'older' && first !== undefined && this.#store.isAmongCompleted(first);
    this.getView().hideCompleted(!this.#wantsCompleted && !opensAnyway);
    this.#selector.setText(showsOnlyCompleted ? tr('Completed Tasks', 'tasks') : tr('Current Tasks', 'tasks'));
    this.#hide.setText(this.#wantsCompleted ? tr('Hide all completed', 'tasks') : tr('Show all completed', 'tasks'));
    this.#hide.setVisible(!showsOnlyCompleted);
    this.#hide.setDisabled(!this.#store.hasCompletedTasks());
  }

  #allowDrags(view: TaskListView): void {
    new ListDragZone<TaskModel>(view, {
      group: TASK_DRAG_GROUP,
      getDragText: ({ records }) => dragText(records.map((task) => task.get('summary'))),
    });
    new ListDropZone<TaskModel>(view, {
      group: TASK_DRAG_GROUP,
      isValidDropPoint: (over) => !view.isHidden(over) && getFolders().isFolderWriteableById(over.folderId ?? ''),
      dropped: (over, position, { records }) => void this.#store.updateSortOrder(over, position, records),
    });
  }
}

/** The kinds of tasks that the newer look's list can show. The list marks the present one and listens to the clicks. */
function createTaskKinds(): MenuItem[] {
  return [
    new MenuItem({ itemId: 'currentTasks', cls: 'currentItem', text: tr('Current Tasks', 'tasks') }),
    new MenuItem({ itemId: 'completedTasks', cls: 'completedItem', text: tr('Completed Tasks', 'tasks') }),
  ];
}

declare global {
  interface ComponentAliases {
    taskslist: TasksList;
  }
}
