/*
 * Shows one task as a sheet of summary, dates and description, with its commands as icons above
 * and, in the newer look, the completion command in words below. Both bars get their completion
 * buttons from `completionControls`, under the same item ids. `setData` then matches the two
 * buttons in each bar to the task's status, so a change of status becomes visible only when the
 * task is set again.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { PreviewToolbar } from '../../ui/buttons/ModuleToolbar.ts';
import { environment } from '../../ui/environment.ts';
import { child, html, nothing } from '../../ui/render.ts';
import { linkedText } from '../common/html/linkedText.ts';
import { ItemPreview } from '../common/items/ItemPreview.ts';
import type { CommandTable } from '../frame/application/CommandTable.ts';
import { shownText } from '../frame/utils/texts.ts';
import { formatDate } from '../locale/formatDate.ts';
import { tr } from '../locale/translate.ts';
import type { TaskModel } from './TaskModel.ts';
import './TaskPreview.css';

/** In which state a task has one of these commands. In any other, as other clients set it, it has neither. */
const STATUS_FOR: Readonly<Record<string, string | undefined>> = {
  markAsCompleted: 'tsNotStarted',
  markAsNotCompleted: 'tsCompleted',
};

export class TaskPreview extends ItemPreview<TaskModel> {
  static override readonly alias: string = 'taskspreviewpanel';

  /** The newer look repeats the completion control below the text, in words. */
  readonly #completion = this.own(
    new PreviewToolbar({
      cls: 'completion',
      hideCollapseFolderButton: true,
      hasOverflow: false,
      hidden: environment.look === 'older',
      items: completionControls().map(
        ({ tooltip, cls, ...config }) =>
          new Button({ ...config, cls: `${cls}Lbl`, text: tooltip, isResponsive: false }),
      ),
    }),
  );

  constructor(commands: CommandTable<readonly TaskModel[]>) {
    super({
      cls: 'tasksPreview',
      label: tr('Task', 'tasks'),
      commands,
      icons: [
        ...completionControls(),
        { itemId: 'btnEditItem', cls: 'editTask', tooltip: tr('Edit task', 'tasks') },
        { itemId: 'btnRemoveItem', cls: 'removeTask', tooltip: tr('Remove task', 'tasks') },
        { itemId: 'btnSendSourceAsAttachment', cls: 'sendTask', iconCls: 'send', tooltip: tr('Send task', 'tasks') },
      ],
    });
  }

  /**
   * Without a task the status is `undefined`, which equals neither entry of STATUS_FOR, so both
   * completion buttons are hidden. The same happens with a status such as `tsInProgress`.
   */
  override setData(task: TaskModel | undefined): void {
    super.setData(task);
    for (const bar of [this.toolbar, this.#completion]) {
      // Buttons whose id isn't in STATUS_FOR, such as those for editing and removing, are left as
      // they are.
      const controls = bar?.items.filter(({ itemId = '' }) => STATUS_FOR[itemId]) ?? [];
      // Must be asked before the visibility changes: a button that is hidden can lose the focus,
      // and the answer would then be no.
      const hadFocus = controls.some(({ el }) => el.contains(document.activeElement));
      for (const control of controls) control.setVisible(STATUS_FOR[control.itemId ?? ''] === task?.get('status'));
      // the button that was just used is replaced by its opposite, which takes the focus
      if (hadFocus) controls.find(({ hidden }) => !hidden)?.focus();
    }
  }

  protected override sheet(task: TaskModel) {
    // An empty value drops the whole line, label included, so a task without a due date or
    // reminder shows no bare label.
    const line = (icon: string, label: string, value: string) =>
      value ? html`<div><span class="icon ${icon}"></span><span class="label">${label}</span> ${value}</div>` : nothing;
    return html`<h2 class="sheetText" dir="auto">${shownText(task.get('summary'))}</h2>
      <div class="dates">
        ${line('calendar', tr('Due:', 'tasks'), formatDate(task.get('due'), 'date'))}
        ${line('reminders', tr('Reminder:', 'tasks'), formatDate(task.get('reminder').date, 'dateAndTime'))}
      </div>
      <div class="sheetText description" dir="auto">${linkedText(task.get('description'))}</div>
      ${child(this.#completion)}`;
  }
}

/**
 * Returns new objects at each call, one set for each bar.
 */
function completionControls() {
  // The id doubles as the class. The bar below the text appends `Lbl` to it, so `markAsCompleted`
  // becomes `markAsCompletedLbl` there, and turns the tooltip into the button's text.
  const control = (itemId: string, iconCls: string, tooltip: string) => ({ itemId, cls: itemId, iconCls, tooltip });
  return [
    control('markAsCompleted', 'check', tr('Mark as Completed', 'tasks')),
    control('markAsNotCompleted', 'undo', tr('Mark as not Completed', 'tasks')),
  ];
}

declare global {
  interface ComponentAliases {
    taskspreviewpanel: TaskPreview;
  }
}
