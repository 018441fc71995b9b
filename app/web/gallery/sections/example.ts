/*
 * Puts a small working screen together: a list of tasks with a toolbar, a context menu and a
 * dialog, all on a store in memory. The selection is the shared state: it enables the buttons, and
 * editing and deleting read it when they run. The dialog never touches the store; it hands the
 * changes to a callback, and the panel writes them. Each `show` starts again with the same two
 * tasks.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { Toolbar } from '../../ui/buttons/Toolbar.ts';
import { Checkbox } from '../../ui/fields/Checkbox.ts';
import { ComboBox } from '../../ui/fields/ComboBox.ts';
import { Form } from '../../ui/fields/Form.ts';
import { TextField } from '../../ui/fields/TextField.ts';
import { Menu } from '../../ui/floating/Menu.ts';
import { Window } from '../../ui/floating/Window.ts';
import { type ListRecord, MemoryList } from '../../ui/lists/ListData.ts';
import { RowView } from '../../ui/lists/RowView.ts';
import { Panel } from '../../ui/panel/Panel.ts';
import { child, html } from '../../ui/render.ts';

export const title = 'A small screen';
export const order = 45;

interface Task extends ListRecord {
  title: string;
  place: string;
  isDone: boolean;
}

const PLACES = [
  { value: 'office', text: 'Office' },
  { value: 'home', text: 'Home' },
];

/** Asks what a task says. */
class TaskDialog extends Window {
  /**
   * The form loads, checks and collects the values, while the window lays out the fields. The keys
   * have to be the property names of `Task`, because the changes are merged into a task under
   * these names.
   */
  readonly form = this.own(
    new Form({
      title: new TextField({ label: 'Title', allowBlank: false }),
      place: new ComboBox({ label: 'Place', value: 'office', choices: PLACES }),
      isDone: new Checkbox({ boxLabel: 'Done' }),
    }),
  );

  /**
   * `task.id` decides the title: `{}` gives 'New task', a stored task 'Edit task'. The form
   * already exists in this body, as field initializers run right after `super()`.
   */
  constructor(task: Partial<Task>, save: (changes: Partial<Task>) => void) {
    super({ title: task.id ? 'Edit task' : 'New task', layout: 'fields', width: 420 });
    for (const field of this.form.getFields()) this.add(field);
    this.form.load(task);
    // Closes without calling `save`, so the task stays as it was.
    this.footer.add(new Button({ text: 'Cancel', isCancel: true, run: () => this.close() }));
    this.footer.add(new Button({ text: 'Save', isDefault: true, run: () => this.#save(save) }));
  }

  /**
   * With an invalid field, such as an empty title, the dialog stays open and the callback isn't
   * called. Otherwise the changes are handed over before the window closes.
   */
  #save(save: (changes: Partial<Task>) => void): void {
    if (!this.form.isValid()) return; // each wrong field says so
    save(this.form.changes);
    this.close();
  }
}

/** A list with its bar, its menu and its dialog: how the parts of a screen go together. */
class TaskPanel extends Panel {
  /**
   * The initializers run from top to bottom, so the store has to stand before the list that uses
   * it, and the two buttons before the toolbar that holds them.
   */
  readonly tasks = new MemoryList<Task>([
    { id: '1', title: 'Water the plants', place: 'office', isDone: false },
    { id: '2', title: 'Call the printer about the posters for the summer festival', place: 'home', isDone: true },
  ]);

  readonly list = this.add(
    new RowView<Task>({
      store: this.tasks,
      label: 'Tasks',
      emptyText: 'Nothing left to do',
      row: ({ isDone, title }) =>
        html`<div class="rowLine"><span class="ellipsis">${title}</span>${isDone ? html`<span class="icon check"></span>` : ''}</div>`,
    }),
  );

  /**
   * Starts disabled because nothing is selected yet; the selection listener in the constructor
   * enables it.
   */
  readonly editButton = new Button({
    text: 'Edit',
    iconCls: 'edit',
    isFlat: true,
    disabled: true,
    run: () => this.edit(),
  });
  readonly removeButton = new Button({
    text: 'Delete',
    iconCls: 'delete',
    isFlat: true,
    disabled: true,
    run: () => this.removeSelected(),
  });
  readonly toolbar = this.dock(
    new Toolbar({
      items: [
        new Button({ text: 'New', iconCls: 'new', isFlat: true, run: () => this.create() }),
        this.editButton,
        this.removeButton,
      ],
    }),
    'top',
  );

  /**
   * Owned but not added to the panel's content: it appears when a right click calls `showAt`.
   */
  readonly menu = this.own(
    new Menu({
      items: [
        { text: 'Edit', iconCls: 'edit', run: () => this.edit() },
        { text: 'Delete', iconCls: 'delete', run: () => this.removeSelected() },
      ],
    }),
  );

  constructor() {
    super({ title: 'Tasks', width: 'min(480px, 100%)', height: 240 });
    // No selected task disables both buttons, one enables both, and two or more leave just
    // 'Delete' enabled, as the dialog takes a single task.
    this.list.on('selectionchange', (_, { length }) => {
      this.editButton.setDisabled(length !== 1);
      this.removeButton.setDisabled(length === 0);
    });
    this.list.on('itemdblclick', () => this.edit());
    this.list.on('itemcontextmenu', (_view, task, _element, _index, event) => {
      // The menu entries act on the selection and not on the task under the pointer, so that task
      // has to be selected before the menu opens.
      this.list.selection.select(task);
      this.menu.showAt([event.clientX, event.clientY]);
    });
  }

  create(): void {
    new TaskDialog({}, (changes) => {
      // The changes come last and win over the defaults; a field missing from them keeps its
      // default, such as 'office'. The new id makes a later edit open as 'Edit task'.
      const task: Task = { id: crypto.randomUUID(), title: '', place: 'office', isDone: false, ...changes };
      this.tasks.add(task);
      // Has to follow `add`, since the list can select just what its store holds.
      this.list.selection.select(task);
    }).show();
  }

  /**
   * Takes the first selected task and does nothing without one, as on a double click with an empty
   * selection. `Object.assign` changes the stored object itself and returns it, so the record
   * keeps its identity and `changed` tells the store about it.
   */
  edit(): void {
    const [task] = this.list.selection.getSelection();
    if (task) new TaskDialog(task, (changes) => this.tasks.changed(Object.assign(task, changes))).show();
  }

  /**
   * Takes the whole selection: with two tasks selected, both go, without a question.
   */
  removeSelected(): void {
    this.tasks.remove(this.list.selection.getSelection());
  }
}

export const show = () => html`<div class="gallery-panel">${child(new TaskPanel())}</div>`;
