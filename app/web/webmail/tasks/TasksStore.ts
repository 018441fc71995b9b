import type { DropPosition } from '../../ui/drag/rowDrags.ts';
import { changeDistributor } from '../api/api.ts';
import { ItemStore } from '../common/items/ItemStore.ts';
import type { Operation } from '../frame/data/Operation.ts';
import { AppActions } from '../frame/start/AppActions.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { valueAtTop, valuesForDrop } from './sortValues.ts';
import { type Done, stateOf, type TaskFields, TaskModel } from './TaskModel.ts';

/** What the editor holds of a task. */
export type TaskValues = Pick<TaskFields, 'summary' | 'description' | 'due' | 'reminder' | 'done'>;

const COMPLETED_FILTER = 'completed';

/** The tasks of the open folder in the user's own order, open ones before completed ones. */
export class TasksStore extends ItemStore<TaskModel, TaskValues> {
  constructor() {
    super({
      model: TaskModel,
      itemType: 'itTask',
      listenerId: 'taskstore',
      searchFields: ['summary', 'description'],
      groupField: 'done',
      sorters: [{ property: 'sortOrder' }],
      sortOnFilter: false,
    });
    this.on('write', (_, operation) => announce(operation));
    this.on('update', (_, task, kind, names) => {
      if (kind === 'commit' && names.includes('done')) appInterface.dispatch(AppActions.reminderDissmised(task.id));
    });
  }

  /** Also those that a search hides: "Delete All Completed" deletes them too. */
  hasCompletedTasks(): boolean {
    return this.allRecords.at(-1)?.t_isDone() ?? false;
  }

  get showsOnlyCompleted(): boolean {
    return this.getFilterById(COMPLETED_FILTER) !== undefined;
  }

  /** Holds until another folder is opened. */
  showOnlyCompleted(isOn: boolean): void {
    if (isOn) this.filter({ id: COMPLETED_FILTER, filterFn: (task) => task.t_isDone() });
    else this.removeFilterById(COMPLETED_FILTER);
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
    this.#regroup();
  }

  changeStatus(tasks: readonly TaskModel[], done: Done): Promise<boolean> {
    // an open task that is half done stays so when it is "reopened" with others
    const changing = tasks.filter(
      (task) => task.get('done') !== done || task.get('status') === stateOf(done ? 0 : 100).status,
    );
    for (const task of changing) task.set(stateOf(done));
    this.#regroup();
    return this.save(changing);
  }

  /** Puts tasks beside another one, whose state they take. */
  updateSortOrder(over: TaskModel, position: DropPosition, tasks: readonly TaskModel[]): Promise<boolean> {
    const values = valuesForDrop(this.allRecords, tasks, over, position);
    const done = over.get('done');
    for (const [task, sortOrder] of values) task.set({ sortOrder });
    for (const task of tasks) if (task.get('done') !== done) task.set(stateOf(done));
    this.#regroup();
    return this.save([...values.keys()]);
  }

  removeCompletedTasks(): Promise<boolean> {
    return this.removeItems(this.allRecords.filter((task) => task.t_isDone()));
  }

  /** A reopened task leaves the view of the completed ones. */
  #regroup(): void {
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
