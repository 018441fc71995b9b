/*
 * Draws the grouped rows of tasks and keeps the selection and the keyboard away from completed
 * tasks while their group is folded. A click on the round check fires `checkclick` and changes
 * nothing here; the store is asked to regroup later, when the mouse leaves the list or a finger
 * has paused. The view lends its `isHidden` test to the selection, which needs it before a
 * selection, on refresh and for the limits of keyboard moves. Folding, by the title or by code,
 * has to be followed by `followFolding`, or folded tasks would stay selected.
 */
import { environment } from '../../ui/environment.ts';
import { RowView, type RowViewEvents } from '../../ui/lists/RowView.ts';
import { html, nothing } from '../../ui/render.ts';
import { changeUnasked } from '../../ui/unasked.ts';
import { ItemSelection } from '../common/items/ItemSelection.ts';
import { getCurrentDate } from '../frame/start/clock.ts';
import { shownText } from '../frame/utils/texts.ts';
import { tr } from '../locale/translate.ts';
import './TaskListView.css';
import type { TaskModel } from './TaskModel.ts';
import { COMPLETED, type TasksStore } from './TasksStore.ts';
import { dueText, isPast } from './taskTexts.ts';

export interface TaskListViewEvents extends RowViewEvents<TaskModel> {
  /** The user has clicked a task's round check. */
  checkclick: [task: TaskModel];
}

/** A finger never leaves the list: so long after its last tick the tasks move. Milliseconds. */
const FINGER_PAUSE = 3000;

/** The rows of the task list. Completed tasks can be folded away, and are then out of the selection's reach. */
export class TaskListView extends RowView<TaskModel> {
  static override readonly alias: string = 'tasklistview';
  static override readonly cls: string = 'rowView taskListView';
  declare readonly events: TaskListViewEvents;
  declare readonly selection: TaskSelection;

  readonly #tasks: TasksStore;
  /**
   * A touch has no `mouseleave` to wait for, so this timer does the regrouping in its place.
   */
  readonly #fingerPause = this.timer(() => this.#regroup());

  constructor(store: TasksStore) {
    // Made before `super`, which needs it, so it can't be given the view yet. Until `isHidden` is
    // replaced below, its default hides nothing.
    const selection = new TaskSelection();
    super({
      itemId: 'taskListView',
      store,
      selection,
      label: tr('Tasks', 'common'),
      emptyText: tr('No tasks', 'tasks'),
      deferEmptyText: true,
      isVirtual: true,
      row: taskRow,
      groupTitle: (name) => (name === COMPLETED ? tr('Completed tasks', 'tasks') : ''),
      foldsGroups: environment.look === 'older',
      clicks: {
        checkColumn: (_element, event, task) => {
          this.fire('checkclick', task);
          // Each further touch starts the wait anew: ticks at 0 and 2 seconds regroup the list at
          // 5 seconds, not at 3.
          if (event instanceof PointerEvent && event.pointerType === 'touch') this.#fingerPause.restart(FINGER_PAUSE);
        },
      },
    });
    // `isHidden` reads this private field, which exists only after `super` has returned. That is
    // why the selection is connected below and not earlier.
    this.#tasks = store;
    this.listen(this.el, 'mouseleave', () => this.#regroup());
    selection.isHidden = (task) => this.isHidden(task);
    selection.on('beforeselect', (_, task) => !this.isHidden(task));
    this.listen(this, 'grouptoggle', () => selection.followFolding());
  }

  get hidesCompleted(): boolean {
    return this.isGroupFolded(COMPLETED);
  }

  hideCompleted(isHidden: boolean): void {
    // An unchanged state must end here: the list calls this on every data change, and
    // `followFolding` could otherwise alter the selection.
    if (isHidden === this.hidesCompleted) return;
    this.setGroupFolded(COMPLETED, isHidden);
    this.selection.followFolding();
  }

  isHidden(task: TaskModel): boolean {
    return this.hidesCompleted && this.#tasks.isAmongCompleted(task);
  }

  protected override takesPress(target: Element, task: TaskModel): boolean {
    // `closest` also finds the column from the ring or icon inside it, so a press anywhere on the
    // check is taken, besides those that the base class takes.
    return target.closest('.checkColumn') !== null || super.takesPress(target, task);
  }

  /** The pointer may be back at once, for a row that has moved meanwhile. */
  #regroup(): void {
    changeUnasked(() => this.#tasks.regroup());
  }
}

class TaskSelection extends ItemSelection<TaskModel> {
  isHidden: (task: TaskModel) => boolean = () => false;

  /** The folder in which nothing is selected, because the selected tasks were completed and are hidden now. */
  #emptied: string | undefined;

  /** Nothing takes the place of completed tasks that are hidden: the next Delete would hit it. */
  override refresh(): void {
    const folderId = this.store?.getFolder?.()?.id;
    // An empty selection stays empty as long as the folder is the one noted. In another folder, or
    // once something is selected, the note is dropped and the base class refreshes as usual.
    if (!this.hasSelection() && folderId === this.#emptied) return;
    this.#emptied = undefined;
    super.refresh();
    const selected = this.getSelection();
    // With three tasks selected and two of them folded away, the third stays and is also passed as
    // the last one. If none is left, the folder is noted, so that the next refresh selects nothing
    // either.
    const seen = selected.filter((task) => !this.isHidden(task));
    if (seen.length === selected.length) return;
    if (seen.length === 0) this.#emptied = folderId;
    this.replaceSelection(seen, seen.at(-1));
    this.announce();
  }

  /** When the user folds the selected tasks away, the last open one is selected. */
  followFolding(): void {
    // Has to be read before `refresh`, which may empty the selection. A list without a selection
    // gets none by folding.
    const hadSelection = this.hasSelection();
    this.refresh();
    if (hadSelection && !this.hasSelection()) this.select(this.#lastSeen);
  }

  protected override moveTo(position: number, event: KeyboardEvent): void {
    // With ten rows of which the last three are folded away, the last open index is 6, and a move
    // to 9 ends at 6.
    super.moveTo(Math.min(position, this.#lastSeen), event);
  }

  protected override getOnePageIndex(start: number, end: number): number {
    return super.getOnePageIndex(start, Math.min(end, this.#lastSeen));
  }

  get #lastSeen(): number {
    // Searches from the end, as completed tasks come last. The result is -1 without a store and
    // when no task is open to view.
    return this.store?.getRange().findLastIndex((task) => !this.isHidden(task)) ?? -1;
  }
}

function taskRow(task: TaskModel) {
  const isDone = task.t_isDone();
  // One moment serves both the overdue test and the due text, so the two can't disagree within a
  // row.
  const now = getCurrentDate();
  const due = task.get('due');
  // A completed task is never overdue, however long ago it was due.
  const isOverdue = !isDone && isPast(due, now);
  // Cut to 1000 characters first, so that a very long description isn't processed whole for a
  // short row text.
  const description = shownText(task.get('description').slice(0, 1000), 300);
  const checkTitle = isDone ? tr('Mark as Not Completed', 'tasks') : tr('Mark as Completed', 'tasks');
  return html`<div class="taskRow ${isDone ? 'isDone' : ''} ${isOverdue ? 'isOverdue' : ''}">
    <span class="dragHandle" aria-hidden="true" title=${tr('Move', 'common', { t_comment: 'a verb' })}><span class="icon grip"></span></span>
    <span class="checkColumn ${isDone ? 'checked' : 'unChecked'}" aria-hidden="true" title=${checkTitle}>
      <span class="ring"><span class="icon check"></span></span>
    </span>
    <span class="texts">
      ${isDone ? html`<span class="aloud">${`${tr('Completed', 'tasks')},`}</span>` : nothing}
      <span class="summary" dir="auto">${shownText(task.get('summary'))}</span>
      ${description ? html`<span class="description" dir="auto">${description}</span>` : nothing}
    </span>
    ${due ? dueBlock(dueText(due, now), isOverdue) : nothing}
  </div>`;
}

function dueBlock(text: string, isOverdue: boolean) {
  return html`<span class="due">
    ${environment.look === 'newer' ? html`<span class="dueLabel">${tr('Due', 'tasks')}</span>` : nothing}
    <span class="dueText">${isOverdue ? html`<span class="icon error"></span>` : nothing}${text}</span>
  </span>`;
}

declare global {
  interface ComponentAliases {
    tasklistview: TaskListView;
  }
}
