/*
 * Provides the editor for a single task: the form turns a `TaskModel` into field values and the
 * fields back into `TaskValues`. `setData` fills the form, `isChanged` and `validate` report on
 * it, and `getData` reads it. `editedFields` and `showTexts` let the shared editor name, merge and
 * replace single values. The check box for completion governs the reminder, which is disabled
 * while it is checked and left out of the values.
 */
import { DateField } from '../../ui/dates/DateField.ts';
import { DateTime } from '../../ui/dates/DateTime.ts';
import { environment } from '../../ui/environment.ts';
import { Checkbox } from '../../ui/fields/Checkbox.ts';
import { Form } from '../../ui/fields/Form.ts';
import { TextArea } from '../../ui/fields/TextArea.ts';
import { TextField } from '../../ui/fields/TextField.ts';
import type { EditedField } from '../common/items/EditedRecord.ts';
import { createItemEditor, ItemForm } from '../common/items/itemEditor.ts';
import { FormMsg } from '../frame/notices/FormMsg.ts';
import { getCurrentDate } from '../frame/start/clock.ts';
import { formatDate } from '../locale/formatDate.ts';
import { region } from '../locale/region.ts';
import { tr } from '../locale/translate.ts';
import './TaskForm.css';
import type { TaskModel } from './TaskModel.ts';
import type { TaskValues } from './TasksStore.ts';

/**
 * Each call makes a form of its own. It serves both new and existing tasks, for which only title
 * and button differ here.
 */
export function createTaskEditor() {
  return createItemEditor(new TaskForm(), {
    itemId: 'taskseditorpanel',
    height: 615,
    create: { title: tr('New Task', 'tasks'), button: tr('Create', 'tasks') },
    edit: { title: tr('Edit Task', 'tasks'), button: tr('Save', 'tasks') },
  });
}

class TaskForm extends ItemForm<TaskModel, TaskValues> {
  static override readonly cls: string = 'itemForm taskForm';
  static override readonly layout = 'fields';

  /**
   * Created when `super` returns, so no method that the base constructor might call can use it.
   */
  readonly #form = this.own(new Form(createFields()));

  constructor() {
    super({ itemId: 'editTask' });
    const { fields } = this.#form;
    // The order of the keys in `createFields` is the order in which the fields are added.
    for (const field of Object.values(fields)) this.add(field);
    fields.complete.on('change', () => this.#followCompleted());
  }

  /**
   * Computed at each call, because the list depends on the check box: four entries while it is
   * unchecked, three without the reminder. The two texts name a way to merge; the dates have none
   * and are given in words instead.
   */
  override get editedFields(): readonly EditedField<TaskValues>[] {
    const { summary, due, description, complete } = this.#form.fields;
    const reminder: EditedField<TaskValues> = {
      names: ['reminder'],
      label: tr('Reminder', 'tasks'),
      inWords: (task) => formatDate(task.reminder?.date, 'dateAndTime'),
    };
    return [
      { names: ['summary'], label: String(summary.label), merge: { between: ' / ' } },
      { names: ['due'], label: String(due.label), inWords: (task) => formatDate(task.due, 'date') },
      // that of a completed task ends with it, whatever others have made of it
      ...(complete.checked ? [] : [reminder]),
      { names: ['description'], label: String(description.label), merge: 'lines' },
    ];
  }

  override setData(task: TaskModel | undefined): void {
    // Without a task each value is `undefined`. The chain at the reminder stops as a whole, so
    // `.date` isn't read from nothing.
    this.#form.load({
      summary: task?.get('summary'),
      due: task?.get('due'),
      reminder: task?.get('reminder').date,
      description: task?.get('description'),
      complete: task?.t_isDone(),
    });
    const { due, reminder } = this.#form.fields;
    // who puts off an overdue task means a day ahead
    for (const field of [due, reminder.dateField]) field.countsFrom = getCurrentDate();
    // The form can be filled again for another task, and marks left from the previous one would be
    // wrong there.
    this.#form.clearInvalid();
    // Called directly, so that the reminder fits the loaded check box whether or not loading fires
    // `change`.
    this.#followCompleted();
  }

  /**
   * A reminder is set only with a date and an unchecked box, so the date in the disabled field of
   * a completed task isn't passed on. `done` is either 100 or 0, because the form has a check box
   * and no percentage.
   */
  override getData(): TaskValues {
    const { summary, due, reminder: date, description, complete } = this.#form.allValues;
    return {
      summary,
      description,
      due: due ?? undefined,
      reminder: date && !complete ? { isSet: true, type: 'ReminderAbsolute', date } : { isSet: false },
      done: complete ? 100 : 0,
    };
  }

  override showTexts(texts: Partial<TaskValues>): boolean {
    // The given texts lie over the current values. If only `summary` is given, the description
    // keeps what the user has typed.
    const { summary, description } = { ...this.getData(), ...texts };
    this.#form.setValues({ summary, description });
    return this.validate();
  }

  override isChanged(): boolean {
    return this.#form.isDirty();
  }

  override validate(): boolean {
    const isValid = this.#form.isValid();
    if (!isValid) FormMsg.showInvalidFieldWarning(this.el);
    return isValid;
  }

  override focus(): void {
    this.#form.fields.summary.focus();
  }

  /** A completed task has no reminder. */
  #followCompleted(): void {
    const { reminder, complete } = this.#form.fields;
    // Disables the field without clearing it, so unchecking the box makes the date usable again.
    reminder.setDisabled(complete.checked);
  }
}

/**
 * The keys are the names under which the form loads and returns values, so `setData`, `getData`
 * and `editedFields` have to change with them.
 */
function createFields() {
  // True in the newer look alone, so it also chooses between the two wordings of the labels.
  const labelAbove = environment.look === 'newer';
  const { locales, patterns } = region();
  // The hints come from the region's own patterns, so they show the order and signs that the
  // user's region has.
  const dateHint = locales.getHumanReadablePattern(patterns.date);
  return {
    summary: new TextField({
      itemId: 'taskName',
      label: labelAbove ? tr('Task Name', 'tasks') : tr('Name', 'tasks'),
      labelAbove,
      allowBlank: false,
      // the field may be left empty, because the user may go on to Cancel
      validateOnBlur: false,
    }),
    due: new DateField({
      itemId: 'due',
      cls: 'dueField',
      label: tr('Due', 'tasks', { t_comment: 'label before the day by which a task has to be done' }),
      labelAbove,
      emptyText: dateHint,
    }),
    reminder: new DateTime({
      itemId: 'reminder',
      label: labelAbove ? tr('Set Reminder', 'tasks') : tr('Reminder', 'tasks'),
      labelAbove,
      allowBlank: true,
      dateEmptyText: dateHint,
      timeEmptyText: locales.getHumanReadablePattern(patterns.time),
    }),
    description: new TextArea({ itemId: 'taskDescription', label: tr('Description', 'tasks'), labelAbove }),
    complete: new Checkbox({
      itemId: 'completeCheckbox',
      labelAbove,
      boxLabel: labelAbove
        ? tr('Mark as completed', 'tasks')
        : tr('Completed', 'tasks', { t_comment: 'check box: the task is done' }),
    }),
  };
}
