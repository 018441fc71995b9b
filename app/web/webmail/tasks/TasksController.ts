/*
 * Connects the task screen with its store: clicks on the round check and the completion commands
 * go through `#mark`, which also decides whether Delete is held back. A link to a task is kept in
 * `#wantedId` until the task can be selected, either at once or after a later load. That load may
 * come from opening the task's folder or from reloading the open one.
 */
import * as api from '../api/api.ts';
import { getFolders } from '../common/folders/data/startFolders.ts';
import { ItemsController } from '../common/items/ItemsController.ts';
import { areWriteable, itemCommands } from '../common/items/itemCommands.ts';
import type { Commands } from '../frame/application/CommandTable.ts';
import { places } from '../frame/application/Locations.ts';
import type { ApplicationServices } from '../frame/application/ModuleDefinition.ts';
import type { ModuleFolder } from '../frame/application/ModuleView.ts';
import { locator } from '../frame/navigation/navigation.ts';
import { tr } from '../locale/translate.ts';
import type { TaskModel } from './TaskModel.ts';
import type { Tasks } from './Tasks.ts';
import type { TasksStore, TaskValues } from './TasksStore.ts';

/** Adds to the common handling of items what only tasks have: completing, and the link that leads to a task. */
export class TasksController extends ItemsController<TaskModel, TaskValues> {
  declare viewport: Tasks;
  declare protected readonly store: TasksStore;

  /** The task that a link names, until it is selected. */
  #wantedId: string | undefined;

  override onLaunch(application: ApplicationServices): void {
    super.onLaunch(application);
    this.listen(this.viewport.listPanel.getView(), 'checkclick', (task) => {
      // This click doesn't pass through the command table, so the right to write is tested here.
      // `tick` leaves the task in its place until the list is regrouped, unlike `changeStatus`.
      if (areWriteable([task])) void this.#mark([task], () => this.store.tick(task));
    });
    this.listen(this.store, 'load', () => this.#selectWanted());
    this.own(
      locator.addListener(places.TASKS_ACTIONS, ([id], _, { action }) => {
        if (action === places.EDIT_TASK_ACTION && id) void this.#goToTask(id);
      }),
    );
  }

  protected override createCommands(): Commands<readonly TaskModel[]> {
    return {
      ...itemCommands(this),
      markAsCompleted: {
        text: () => tr('Mark as Completed', 'tasks'),
        // One open task is enough, so a mixed selection fits this command and its opposite.
        fits: (tasks) => areWriteable(tasks) && tasks.some((task) => !task.t_isDone()),
        run: (tasks) => this.#mark(tasks, () => this.store.changeStatus(tasks, 100)),
      },
      markAsNotCompleted: {
        text: () => tr('Mark as Not Completed', 'tasks'),
        fits: (tasks) => areWriteable(tasks) && tasks.some((task) => task.t_isDone()),
        run: (tasks) => this.#mark(tasks, () => this.store.changeStatus(tasks, 0)),
      },
      btnAllCompletedItem: {
        text: () => tr('Delete All Completed', 'tasks'),
        iconCls: 'deleteCompleted',
        // Concerns the whole folder, so it needs no selected task, but it isn't offered for two or
        // more.
        fits: ({ length }) => length < 2 && this.isFolderWriteable && this.store.hasCompletedTasks(),
        run: () => this.selection.duringRemoval(() => this.store.removeCompletedTasks()),
      },
    };
  }

  protected override getCtxMenuItems(): readonly string[] {
    return ['markAsNotCompleted', 'markAsCompleted', 'btnEditItem', 'btnRemoveItem', 'btnSendSourceAsAttachment'];
  }

  protected override setFolder(folder: ModuleFolder): void {
    // The choice is reset before the base class opens the folder, so the new folder doesn't begin
    // with the old one's filter.
    this.viewport.listPanel.resetChoice();
    super.setFolder(folder);
  }

  /** Completes or reopens tasks. Delete, right afterwards, must not hit another one that is selected. */
  #mark(tasks: readonly TaskModel[], change: () => Promise<boolean>): Promise<boolean> {
    // Ticking task B while A is selected holds Delete back, since it would hit A. If all the
    // marked tasks are selected, Delete stays free.
    this.holdsDelete = !tasks.every((task) => this.selection.isSelected(task));
    return change();
  }

  /** Selects a task, after opening its folder if that is another one. */
  async #goToTask(id: string): Promise<void> {
    // Noted before any waiting, so that a load which ends meanwhile can already select the task.
    this.#wantedId = id;
    if (!this.store.isLoading() && this.#selectWanted()) return;
    // The folder tree is loaded along with the task, because the folder named in the answer is
    // looked up in it.
    const [{ result }] = await Promise.all([api.attempt(api.Tasks.getById({ ids: [id] })), getFolders().load()]);
    // The task has been selected by a load in the meantime, or a newer link has replaced it; this
    // answer is then of no use.
    if (this.#wantedId !== id) return;
    const { folderPanel } = this.viewport;
    const folderId = result?.result?.[0]?.folderId;
    const node = folderId ? folderPanel.store.getNodeById(folderId) : undefined;
    // A failed request, an unknown task and an unknown folder all end here, and the wish is
    // dropped. Otherwise the selection waits for the `load` event: of the folder now opened, of
    // the reload, or of a load already running.
    if (!node) this.#wantedId = undefined;
    else if (node.id !== this.openedFolder?.id) folderPanel.getSelectionModel().select(node);
    else if (!this.store.isLoading()) void this.store.reload();
  }

  #selectWanted(): boolean {
    const task = this.#wantedId === undefined ? undefined : this.store.getById(this.#wantedId);
    if (!task) return false;
    // Cleared before the steps below, so that a load they cause doesn't select the task a second
    // time.
    this.#wantedId = undefined;
    // The task is loaded but not among the rows, so a search may be hiding it.
    if (this.store.indexOf(task) < 0) {
      this.application.resetSearch();
      this.store.resetQuickSearch();
    }
    // The editor stays open if it can't be closed; the task is selected in the list all the same.
    if (this.isEditPanelActive() && this.canCloseEditPanel()) this.switchToPreview();
    this.viewport.listPanel.reveal(task);
    this.holdsDelete = false; // it was the task that the user wanted
    this.viewport.showPreview();
    return true;
  }
}
