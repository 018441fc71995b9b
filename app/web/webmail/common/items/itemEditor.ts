import { Button } from '../../../ui/buttons/Button.ts';
import { ModuleEditorToolbar } from '../../../ui/buttons/ModuleEditorToolbar.ts';
import type { Component } from '../../../ui/Component.ts';
import { Container, type ContainerEvents } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { EditorDialog } from '../../../ui/floating/EditorDialog.ts';
import { type Editor, EditorPanel } from '../../../ui/panel/EditorPanel.ts';
import { tr } from '../../locale/translate.ts';
import type { EditedField, EditedForm } from './EditedRecord.ts';
import './itemEditor.css';

export interface ItemFormEvents extends ContainerEvents {
  /** `canSave` may have changed. */
  change: [];
}

/** The fields of a module's editor, the same class in both looks. `V` are its values. */
export abstract class ItemForm<R, V extends object> extends Container implements EditedForm<V> {
  static override readonly cls: string = 'itemForm';
  declare readonly events: ItemFormEvents;

  abstract readonly editedFields: readonly EditedField<V>[];
  /** At the end of the older look's toolbar. */
  readonly toolbarItems: readonly Component[] = [];

  /** False disables the dialog's save button. */
  get canSave(): boolean {
    return true;
  }

  /** Shows an item, or without one the values of a new item, as the unchanged state. */
  abstract setData(item: R | undefined): void;
  abstract getData(): V;
  abstract showTexts(texts: Partial<V>): boolean;
  abstract isChanged(): boolean;
  /** Shows the errors, if there are any. */
  abstract validate(): boolean;
}

export interface ItemEditor<R, V extends object> extends Container, Editor<R> {
  readonly form: ItemForm<R, V>;
}

/** What only the newer look's dialog has. */
export interface DialogOptions {
  itemId: string;
  height?: number;
  /** Title and save button for a new item, and for an existing one. */
  create: { title: string; button: string };
  edit: { title: string; button: string };
}

/** Puts a form into the editor of the look: a panel in place of list and preview, or a dialog. */
export function createItemEditor<R, V extends object>(form: ItemForm<R, V>, dialog: DialogOptions): ItemEditor<R, V> {
  return environment.look === 'older' ? new ItemEditorPanel(form) : new ItemEditorDialog(form, dialog);
}

class ItemEditorPanel<R, V extends object> extends EditorPanel<R> implements ItemEditor<R, V> {
  declare readonly form: ItemForm<R, V>;

  constructor(form: ItemForm<R, V>) {
    super({ form, toolbar: new ModuleEditorToolbar({ items: form.toolbarItems }) });
  }

  override setData(item: R | undefined): void {
    this.form.setData(item);
  }

  override isChanged(): boolean {
    return this.form.isChanged();
  }
}

class ItemEditorDialog<R, V extends object> extends EditorDialog<R> implements ItemEditor<R, V> {
  declare readonly form: ItemForm<R, V>;

  readonly #options: DialogOptions;
  readonly #save = new Button({ itemId: 'btnSave', cls: 'shownLast', isDefault: true });

  constructor(form: ItemForm<R, V>, options: DialogOptions) {
    super({ form, itemId: options.itemId, height: options.height ?? 580 });
    this.#options = options;
    this.footer.add(this.#save);
    // no `isCancel`: Esc would throw the text away without a question
    this.footer.add(new Button({ itemId: 'btnCancel', text: tr('Cancel', 'common') }));
    form.on('change', () => this.#save.setDisabled(!form.canSave));
  }

  override setData(item: R | undefined): void {
    const { title, button } = item ? this.#options.edit : this.#options.create;
    this.setTitle(title);
    this.#save.setText(button);
    this.form.setData(item);
    this.#save.setDisabled(!this.form.canSave);
  }

  override isChanged(): boolean {
    return this.form.isChanged();
  }

  override focus(): void {
    this.form.focus();
  }
}
