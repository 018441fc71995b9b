// What modules with folders, a list and a form share; notes and tasks are made of it. `ItemStore` holds one folder,
// with local search, change notices and undo. `ItemsController` opens the editor, and `ItemEdit` keeps it until the
// server has accepted. `EditedRecord` says how it saves what may be changed elsewhere, too.
// `ItemModule`, `ItemFolderList`, `ItemPreview` and `ItemForm` are the screen, in both looks.

import { bind } from '../../../ui/bindings.ts';
import { environment } from '../../../ui/environment.ts';
import { askToSave } from '../../frame/application/askToSave.ts';
import { ModuleController } from '../../frame/application/ModuleController.ts';
import type { ApplicationServices } from '../../frame/application/ModuleDefinition.ts';
import type { ModuleFolder } from '../../frame/application/ModuleView.ts';
import { appUnloadHandler, locator } from '../../frame/navigation/navigation.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { editQuestions } from './editQuestions.ts';
import { ItemEdit } from './ItemEdit.ts';
import type { ItemModule } from './ItemModule.ts';
import type { FolderItem, ItemStore } from './ItemStore.ts';
import { whileSaving } from './whileSaving.ts';

/** The controller of a module on an `ItemStore`: it opens the editor, saves it, and keeps the preview current. */
export class ItemsController<R extends FolderItem, V extends object> extends ModuleController<R> {
  declare viewport: ItemModule<R, V>;

  protected readonly store: ItemStore<R, V>;
  /** What the open editor works on. */
  #edit: ItemEdit<R, V> | undefined;
  #isAskingToClose = false;
  readonly #followStore = this.timer(() => this.deferOnListSelectionChanged(this.selection.getSelection()));

  constructor(store: ItemStore<R, V>) {
    super({ store });
    this.store = this.own(store);
  }

  override onLaunch(application: ApplicationServices): void {
    super.onLaunch(application);
    // preview and toolbar show the selected items, which can change while the selection stays
    for (const name of ['update', 'datachanged'] as const)
      this.listen(this.store, name, () => this.#followStore.start(0));
    this.listen(this.store, 'quicksearchreseted', () => this.#showSelectedRow());
    this.followDeleteInText();
    this.own(
      appUnloadHandler.addListener({ onBeforeUnload: () => !this.#hasUnsavedWork, onClose: () => this.#mayClose() }),
    );
    const clicks = (ids: string) => `#${this.moduleId} editordialog ${ids}`;
    this.own(bind(clicks('#btnSave'), 'click', () => this.saveItem()));
    this.own(
      bind(`${clicks('#btnCancel')}, ${clicks('#modalClose')}`, 'click', () => {
        if (this.#stopSaving()) this.switchToPreview();
      }),
    );
    this.own(bind(`#${this.moduleId} editordialog`, 'leave', () => this.leaveEditor()));
  }

  /** A dialog closes when the user is led to another module; it comes back with what was typed. */
  deactivate(): void {
    if (environment.look === 'newer') this.editorPlace.close();
  }

  override activate(): void {
    if (!this.#edit) {
      super.activate();
      return;
    }
    this.application.setSearchTarget(this.folderName);
    this.switchToEditor();
    this.focusList();
  }

  override getSearchStore(): ItemStore<R, V> {
    return this.store;
  }

  override newItem(): void {
    if (this.openedFolder) this.#openEditor(undefined);
  }

  override editItem(item: R): void {
    this.#openEditor(item);
  }

  override removeItems(items: readonly R[]): void {
    this.viewport.showList(); // on a phone, a second tap on the bin must not hit the next item
    void this.selection.duringRemoval(() => this.store.removeItems(items));
  }

  override saveItem(): void {
    void this.#save();
  }

  override switchToPreview(): void {
    this.#edit?.end();
    this.#edit = undefined;
    super.switchToPreview();
  }

  protected override showConfirmCloseEditMsg(): void {
    if (this.#stopSaving()) super.showConfirmCloseEditMsg();
  }

  protected override setFolder(folder: ModuleFolder): void {
    super.setFolder(folder);
    this.listView.clearSavedScroll();
  }

  protected override setToolbarState(): void {
    super.setToolbarState();
    this.viewport.addButton?.setDisabled(!this.isFolderWriteable);
  }

  // the search is local, so there is no load to wait for
  protected override onQuickSearchCompleted(): void {
    this.selection.select(0);
  }

  protected override afterSearchSelection(): void {}

  /** Also in a dialog that is closed while another module shows. */
  get #hasUnsavedWork(): boolean {
    return this.#edit !== undefined && this.viewport.editorPanel.part?.isChanged() === true;
  }

  /** The host wants to close the window; with unsaved work the window closes itself once the user has decided. */
  #mayClose(): boolean {
    if (!this.#hasUnsavedWork) return true;
    if (this.#isAskingToClose) return false;
    this.#isAskingToClose = true;
    locator.go({ module: this.moduleId });
    askToSave(async (answer) => {
      this.#isAskingToClose = false;
      if (answer === 'save') await this.#save();
      else if (answer === 'discard') this.switchToPreview();
      if (this.#hasUnsavedWork) appInterface.closeCanceled();
      else window.close();
    });
    return false;
  }

  /** False once the write has been sent: nothing could promise any more that it isn't done. */
  #stopSaving(): boolean {
    return this.#edit?.interrupt() ?? true;
  }

  #showSelectedRow(): void {
    const [selected] = this.selection.getSelection();
    if (selected) this.listView.focusRow(selected);
  }

  #openEditor(item: R | undefined): void {
    // another window's command may come while the user is editing
    if (!this.canCloseEditPanel()) return;
    this.viewport.editorPanel.use((editor) => {
      editor.setData(item);
      this.#edit?.end();
      this.#edit = new ItemEdit(this.store, item, editor.form, editQuestions);
      this.switchToEditor();
      if (environment.look === 'older') editor.form.focus();
    });
  }

  /** The editor stays, masked, until the server has accepted; after a failure it still holds what was typed. */
  async #save(): Promise<void> {
    const editor = this.viewport.editorPanel.part;
    const edit = this.#edit;
    if (!editor || !edit || edit.isSaving) return;
    const isValid = editor.form.validate();
    const saved = isValid ? await whileSaving(editor, edit.save()) : undefined;
    if (edit !== this.#edit || edit.isInterrupted) return;
    if (!saved) {
      this.stayInFolder();
      return;
    }
    if (edit.isNew && this.store.indexOf(saved) >= 0) this.selection.select(saved);
    this.switchToPreview();
  }
}
