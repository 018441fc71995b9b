import type { DropPosition } from '../../ui/drag/rowDrags.ts';
import { changeDistributor } from '../api/api.ts';
import { ItemStore } from '../common/items/ItemStore.ts';
import type { ModuleFolder } from '../frame/application/ModuleView.ts';
import type { Operation } from '../frame/data/Operation.ts';
import { AppActions } from '../frame/start/AppActions.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { valueAtTop, valuesForDrop } from './sortValues.ts';
import { type Done, stateOf, type TaskFields, TaskModel } from './TaskModel.ts';

/** What the editor holds of a task. */
export type TaskValues = Pick<TaskFields, 'summary' | 'description' | 'due' | 'reminder' | 'done'>;

/** The name of the group of completed tasks. */
export const COMPLETED = 'completed';
const COMPLETED_FILTER = 'completed';

/**
 * The tasks of the open folder in the user's own order, open ones before completed ones. One that is ticked in the list
 * keeps its place until `regroup`: the next tick must hit the row that the user sees.
 */
export class TasksStore extends ItemStore<TaskModel, TaskValues> {
  /** Whether the ticked tasks still stand among the completed ones, by id: a load makes new records. */
  readonly #places = new Map<string, boolean>();

  constructor() {
    super({
      model: TaskModel,
      itemType: 'itTask',
      listenerId: 'taskstore',
      searchFields: ['summary', 'description'],
      sorters: [{ property: 'sortOrder' }],
      sortOnFilter: false,
    });
    this.groupers = [
      {
        property: 'done',
        sorterFn: (one, other) => Number(this.isAmongCompleted(one)) - Number(this.isAmongCompleted(other)),
        getGroupString: (task) => (this.isAmongCompleted(task) ? COMPLETED : ''),
      },
    ];
    this.on('write', (_, operation) => announce(operation));
    this.on('update', (_, task, kind, names) => {
      if (kind === 'commit' && names.includes('done')) appInterface.dispatch(AppActions.reminderDissmised(task.id));
    });
  }

  /** Also those that a search hides: "Delete All Completed" deletes them too. */
  hasCompletedTasks(): boolean {
    return this.allRecords.some((task) => task.t_isDone());
  }

  isAmongCompleted(task: TaskModel): boolean {
    return this.#places.get(task.id) ?? task.t_isDone();
  }

  get showsOnlyCompleted(): boolean {
    return this.getFilterById(COMPLETED_FILTER) !== undefined;
  }

  /** Holds until another folder is opened. */
  showOnlyCompleted(isOn: boolean): void {
    if (isOn) this.filter({ id: COMPLETED_FILTER, filterFn: (task) => this.isAmongCompleted(task) });
    else this.removeFilterById(COMPLETED_FILTER);
  }

  override setFolder(folder: ModuleFolder | undefined): Promise<Operation<TaskModel>> {
    this.#places.clear();
    return super.setFolder(folder);
  }

  override createItem(values: TaskValues): TaskModel {
    const { value: sortOrder, others } = valueAtTop(this.allRecords);
    for (const [other, value] of others) other.set({ sortOrder: value });
    const folderId = this.targetFolderId('FTask');
    const task = new TaskModel({ ...values, ...stateOf(values.done), folderId, sortOrder });
    this.addSorted(task);
    this.sort();
    return task;
  }

  override changeItem(task: TaskModel, values: Partial<TaskValues>): void {
    task.set({ ...values, ...(values.done !== undefined && stateOf(values.done)) });
    this.#sort();
  }

  /** Completes or reopens a task where it stands. */
  tick(task: TaskModel): Promise<boolean> {
    this.#places.set(task.id, this.isAmongCompleted(task));
    return this.changeStatus([task], task.t_isDone() ? 0 : 100);
  }

  /** The ticked tasks go where they belong. */
  regroup(): void {
    if (this.#places.size === 0) return;
    this.#places.clear();
    this.#sort();
  }

  changeStatus(tasks: readonly TaskModel[], done: Done): Promise<boolean> {
    // an open task that is half done stays so when it is "reopened" with others
    const changing = tasks.filter(
      (task) => task.get('done') !== done || task.get('status') === stateOf(done ? 0 : 100).status,
    );
    for (const task of changing) task.set(stateOf(done));
    this.#sort();
    return this.save(changing);
  }

  /** Puts tasks beside another one, whose state they take. */
  updateSortOrder(over: TaskModel, position: DropPosition, tasks: readonly TaskModel[]): Promise<boolean> {
    const isCompleted = (task: TaskModel) => this.isAmongCompleted(task);
    const values = valuesForDrop(this.allRecords, tasks, over, position, isCompleted);
    const done = isCompleted(over) ? 100 : 0;
    // one that was ticked a moment before still stands among the open ones, and stays completed
    const changing = tasks.filter((task) => isCompleted(task) !== isCompleted(over));
    for (const [task, sortOrder] of values) task.set({ sortOrder });
    for (const task of changing) {
      task.set(stateOf(done));
      this.#places.delete(task.id);
    }
    this.#sort();
    return this.save([...values.keys()]);
  }

  removeCompletedTasks(): Promise<boolean> {
    return this.removeItems(this.allRecords.filter((task) => task.t_isDone()));
  }

  /** A reopened task leaves the view of the completed ones. */
  #sort(): void {
    this.sort();
    if (this.showsOnlyCompleted) this.applyFilters();
  }
}

/** Raises the local change notices of an accepted write, by which the reminders follow. */
function announce({ action, records }: Operation<TaskModel>): void {
  const ids = records.map(({ id }) => id);
  if (action === 'destroy') changeDistributor.fireChangeItemsDeleted(ids);
  else {
    const data = records.map((task) => ({ ...task.getData() }));
    changeDistributor.fireChangeItemsByPattern(ids, action === 'create' ? 'chtCreated' : 'chtModified', data);
  }
}
