import type { Component } from '../../../ui/Component.ts';
import { Menu, type MenuEntry } from '../../../ui/floating/Menu.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import type { ListRecord } from '../../../ui/lists/ListData.ts';
import type { RowView } from '../../../ui/lists/RowView.ts';
import type { SelectionModel } from '../../../ui/lists/SelectionModel.ts';
import { focusedText } from '../../../ui/typing.ts';
import { changeDistributor } from '../../api/api.ts';
import { tr } from '../../locale/translate.ts';
import { titleManager } from '../navigation/navigation.ts';
import type { SearchStore } from '../search/searchTypes.ts';
import { isRemoveBtn, isTextSelected } from '../utils/input.ts';
import { getSourceUrl } from '../utils/ownerAddresses.ts';
import { askToSave } from './askToSave.ts';
import { type Commands, CommandTable } from './CommandTable.ts';
import { EditorPlace } from './EditorPlace.ts';
import type { ItemContextMenu } from './ItemContextMenu.ts';
import { ListChange } from './ListChange.ts';
import { LoadedSelection, selectAgain } from './LoadedSelection.ts';
import { locations, type PlacedRecord } from './Locations.ts';
import { type ListKeyActions, onListKeyDown, onListKeyUp } from './listKeys.ts';
import type { ApplicationServices } from './ModuleDefinition.ts';
import { ModuleFrameController } from './ModuleFrameController.ts';
import type { FolderRow, ModuleFolder, ModuleStore, ModuleView } from './ModuleView.ts';
import { SelectionMemory } from './SelectionMemory.ts';

/** An item of a module: a mail, a task. */
export type ModuleItem = ListRecord & PlacedRecord;

export interface ModuleOptions<R extends ListRecord> {
  /** The store of the module's list. */
  store: ModuleStore<R>;
  /** Whether the editor opens above the preview for this action of `switchToEditor`, if the view has room for it there. */
  opensInline?(action: string | undefined): boolean;
}

/** The preview waits so long for further changes of the selection. */
const SELECTION_DELAY = 50;
const NEW_FOLDER_DELAY = 100;
/** None of them says that the user has turned from the folders to the list. */
const IDLE_KEYS = /^(?:Alt|Backspace|Control|Delete|Meta|Shift)$/;

/**
 * What mail, contacts, tasks and notes have in common: folders, a list, a preview and an editor that work together. A
 * module derives from it and says what its items do:
 *
 *     class NotesController extends ModuleController<Note> {
 *       constructor(readonly notes = new NotesStore()) { super({ store: notes }); }
 *       override removeItems(notes) { this.notes.remove(notes); }
 *     }
 */
export class ModuleController<R extends ModuleItem = ModuleItem> extends ModuleFrameController {
  declare viewport: ModuleView<R>;

  /** The folder in the list. */
  openedFolder: ModuleFolder | undefined;
  /** Whose name the quick search shows. */
  protected folderName = '';
  protected selections!: SelectionMemory<R>; // these four are made with the view
  protected loadedSelection!: LoadedSelection<R>;
  protected editorPlace!: EditorPlace<R>;
  protected listChange!: ListChange<R>;
  isFolderWriteable = false;
  /** What the user can do with the items. Toolbar, preview and context menu name a command by its id. */
  readonly commands = new CommandTable<readonly R[]>();
  protected recordInPreview: R | undefined;
  protected readonly lazyContextMenu: LazyPart<ItemContextMenu<R>> = this.own(
    new LazyPart(async () => {
      const [{ ItemContextMenu }, menu] = await Promise.all([import('./ItemContextMenu.ts'), this.createCtxMenu()]);
      return new ItemContextMenu(menu, this.viewport.listPanel);
    }),
  );

  /** The folder that the user wants, which an editor with unsaved work may keep closed for the time being. */
  #wantedFolder: FolderRow | undefined;
  #isAskingToSave = false;
  /** The user has turned to something else than the selected items: Delete waits, at most for his next key or press. */
  protected holdsDelete = false;
  readonly #selectionChange = this.timer(() => this.deferOnListSelectionChanged(this.selection.getSelection()));
  readonly #newFolder = this.timer();
  readonly #keyActions: ListKeyActions<R> = {
    open: (record) => this.openItem(record),
    remove: () => this.holdsDelete || this.removeItems(this.selection.getMeant()),
    showSource: (record) => locations.openInNewWindow(getSourceUrl(record)),
    search: () => this.application.searchFocus(),
    resetSearch: () => this.application.resetSearch(),
  };
  readonly #options: ModuleOptions<R>;

  constructor(options: ModuleOptions<R>) {
    super();
    this.#options = options;
    this.commands.register(this.createCommands());
  }

  // --- what a module overrides

  /**
   * What the user can do with the items; `itemCommands` has what most modules need. The constructor calls this, so the
   * module's own fields are there only when a command runs.
   */
  protected createCommands(): Commands<readonly R[]> {
    return {};
  }

  /** The context menu of the list's rows: ids of `commands`, and other entries. Asked once. */
  protected getCtxMenuItems(): readonly (string | Component)[] {
    return [];
  }

  /** Shows the menu's items that fit the record, or the selection that it is part of. */
  protected ctxMenuSetState(record: R): void {
    const records = this.selection.isSelected(record) ? this.selection.getSelection() : [record];
    this.commands.offer(this.contextMenu?.menu.items ?? [], records, (item, fits) => item.setVisible(fits));
  }

  getSearchStore(): SearchStore | undefined {
    return undefined;
  }

  newItem(): void {
    this.switchToEditor();
  }

  editItem(record: R): void {
    this.#selectionChange.cancel();
    this.switchToEditor();
    this.setEditorData(record);
  }

  removeItems(_records: readonly R[]): void {}

  /** Without a record it saves what the editor holds; `viaDialog`: the user wants to go on elsewhere. */
  saveItem(_record?: R, _viaDialog = false): void {}

  protected showItemPreview(record: R): void {
    this.viewport.previewPanel.use((preview) => preview.setData(record));
  }

  protected setEditorData(record: R): void {
    this.viewport.editorPanel.use((editor) => editor.setData(record));
  }

  /** The list has loaded again after a search; `record` was selected when the search ended. */
  protected afterSearchSelection(record: R): void {
    selectAgain(this.viewport.listPanel, record);
  }

  /** A double click or Enter. */
  protected openItem(record: R): void {
    if (record.folderId && this.application.folders.isFolderWriteableById(record.folderId)) this.editItem(record);
  }

  protected opensOnDoubleClick(): boolean {
    return true;
  }

  // --- life

  get itemListPanel(): Component {
    return this.viewport.listPanel;
  }

  protected get contextMenu(): ItemContextMenu<R> | undefined {
    return this.lazyContextMenu.part;
  }

  protected get listView(): RowView<R> {
    return this.viewport.listPanel.getView();
  }

  protected get selection(): SelectionModel<R> {
    return this.viewport.listPanel.getSelectionModel();
  }

  override onLaunch(application: ApplicationServices): void {
    super.onLaunch(application);
    const { store } = this.#options;
    this.selections = new SelectionMemory(this.selection);
    this.loadedSelection = this.own(
      new LoadedSelection(this.viewport.listPanel, (record) => this.afterSearchSelection(record)),
    );
    this.editorPlace = new EditorPlace(this.viewport);
    this.listChange = this.own(
      new ListChange({
        list: this.viewport.listPanel,
        preview: this.viewport.previewCt,
        toolbar: this.viewport.previewToolbar,
        isWriting: () => this.editorPlace.isInline,
        showSelection: (records) => this.deferOnListSelectionChanged(records),
      }),
    );
    this.listen(store, 'quicksearchcompleted', () => {
      this.onQuickSearchCompleted();
      const { editorPanel, mainPart } = this.viewport;
      if (mainPart.active !== editorPanel.part) return;
      const text = focusedText();
      this.leaveEditor(); // it stands in place of the list
      text?.focus();
    });
    this.listen(store, 'quicksearchreseted', () => this.loadedSelection.searchReset());
    this.#bindFolders();
    this.#bindList();
    this.#selectionChange.restart(SELECTION_DELAY);
    this.updateItemsSelectedMsgState([]);
  }

  activate(): void {
    this.listView.refresh();
    this.listView.retryLoad();
    this.application.setSearchTarget(this.openedFolder ? this.folderName : '');
    this.focusList();
  }

  // --- commands

  /** Also runs a command that isn't offered now: a host has menus of its own, and a preview shows its icons always. */
  override onItemClick(id = '', _source?: Component): void {
    this.commands.run(id, this.getItemListSelection());
  }

  /** What a command concerns: the selection, or the row on which the context menu is open. */
  getItemListSelection(): readonly R[] {
    return this.contextMenu?.getRecords() ?? this.selection.getMeant();
  }

  protected setToolbarState(): void {
    const { items = [] } = this.viewport.previewToolbar ?? {};
    this.commands.offer(items, this.selection.getSelection(), (button, fits) => button.setDisabled(!fits));
  }

  // --- folders

  /** Shows a folder: its items, its name in the quick search, and the preview in place of an editor. */
  protected onFolderChanged(row: FolderRow): void {
    this.#selectionChange.cancel();
    this.holdsDelete = this.openedFolder !== undefined; // the first one opens by itself
    this.folderName = row.name;
    this.openFolder(row);
    this.switchToPreview();
    this.viewport.showList();
    // the search box belongs to the active module
    if (this.isActive) this.application.setSearchTarget(row.name);
    if (!this.isEditPanelActive()) titleManager.folderChanged(this.moduleId);
  }

  /** The list is about to select what the user hasn't chosen. */
  protected holdDelete(): void {
    this.holdsDelete = true;
  }

  /** A click on the open folder loads it again. */
  protected openAgain(row: FolderRow): void {
    this.onFolderChanged(row);
  }

  protected openFolder(row: FolderRow): void {
    const { folder } = row;
    this.#newFolder.cancel();
    this.selections.restore(folder.id);
    if (folder.isNewFolder) {
      // until the server has it; by then the user may have gone elsewhere, or the server has refused it
      this.#newFolder.restart(NEW_FOLDER_DELAY, () => {
        if (this.#selectedFolder === row) this.openFolder(row);
      });
      return;
    }
    this.loadedSelection.forgetSearch();
    this.loadedSelection.followLoad();
    const isOther = folder.id !== this.openedFolder?.id;
    this.setFolder(folder);
    if (isOther) this.listChange.begin(true);
    changeDistributor.unsubscribeFoldersFromGroup(this.moduleId);
    changeDistributor.subscribeFolder(folder.id, this.moduleId);
  }

  protected setFolder(folder: ModuleFolder): void {
    this.openedFolder = folder;
    this.#options.store.setFolder(folder);
    this.isFolderWriteable = folder.isWriteableFolder();
    this.setToolbarState();
    this.focusList();
  }

  get #selectedFolder(): FolderRow | undefined {
    return this.viewport.folderPanel.getSelectionModel().getSelection()[0];
  }

  #bindFolders(): void {
    const { folderPanel } = this.viewport;
    const turn = (event: Event) => {
      if (event instanceof KeyboardEvent && IDLE_KEYS.test(event.key)) return;
      if (this.listChange.isLate(event)) this.holdDelete();
      else this.holdsDelete = false;
    };
    for (const name of ['keydown', 'mousedown']) this.listen(window, name, turn, { capture: true });
    this.listen(folderPanel, 'select', (_, row) => this.onFolderChanged(row));
    this.listen(folderPanel, 'beforeselect', (_, row) => this.#mayOpen(row));
    this.listen(folderPanel, 'beforeitemmousedown', (view, row, item, _index, event) => {
      if (event.button !== 0 || view.isForPart(item, event) || row !== this.#selectedFolder) return;
      if (this.#mayOpen(row)) this.openAgain(row);
    });
  }

  /** Remembers what is selected, and asks first when unsaved work would be lost. */
  #mayOpen(row: FolderRow): boolean {
    const open = this.#selectedFolder;
    if (open) this.selections.save(open.folder.id);
    this.#wantedFolder = row;
    if (this.canCloseEditPanel()) return true;
    this.showConfirmCloseEditMsg();
    return false;
  }

  // --- list and preview

  /** The preview and the toolbar follow the selection; many quick changes are one. */
  protected deferOnListSelectionChanged(records: readonly R[]): void {
    this.updateItemsSelectedMsgState(records);
    const [record, ...others] = records;
    this.recordInPreview = others.length === 0 ? record : undefined;
    if (this.recordInPreview) this.showItemPreview(this.recordInPreview);
    if (this.openedFolder) this.setToolbarState();
  }

  protected updateItemsSelectedMsgState({ length }: readonly R[]): void {
    const { itemsSelectedMsg, previewCt, previewEditorPart, selectedMsgField } = this.viewport;
    if (length !== 1) {
      selectedMsgField.setValue(
        length === 0
          ? tr('No items selected', 'common')
          : tr('%1 items selected', 'common', { t_args: [length], t_comment: '0 and 1 never occur' }),
      );
    }
    // an editor above the preview stays in sight, whatever is selected
    previewCt.setActive(length === 1 || this.editorPlace.isInline ? previewEditorPart : itemsSelectedMsg);
  }

  #bindList(): void {
    const { listPanel } = this.viewport;
    this.listen(listPanel, 'selectionchange', () => this.#selectionChange.restart(SELECTION_DELAY));
    this.listen(listPanel, 'itemdblclick', (view, record, item, _index, event) => {
      if (event.ctrlKey || event.shiftKey || view.isForPart(item, event)) return;
      if (this.opensOnDoubleClick()) this.openItem(record);
    });
    this.listen(listPanel, 'itemcontextmenu', (_view, record, _item, _index, event) => {
      this.openCtxMenu(record, event);
    });
    this.listen(listPanel, 'keydown', (event, code) => this.onListKeyDown(event, code));
    this.listen(listPanel, 'keyup', (event, code) => this.onListKeyUp(event, code));
  }

  protected onListKeyDown(event: KeyboardEvent, code: number): void {
    onListKeyDown(event, code, this.selection, this.#keyActions);
  }

  protected onListKeyUp(event: KeyboardEvent, code: number): void {
    onListKeyUp(event, code, this.selection, this.#keyActions);
  }

  /** The text of the open item has no use for Delete: it removes the item, always or only where the list is hidden. */
  protected followDeleteInText(isAlways = false): void {
    const { listPanel, previewCt } = this.viewport;
    this.listen(previewCt.el, 'keydown', (event) => {
      const { keyCode, target } = event;
      const isText = target instanceof Element && target.matches('.previewCt, .scrolls, [role="article"]');
      if (!isText || !isRemoveBtn(keyCode) || !(isAlways || listPanel.hidden)) return;
      if (isTextSelected() || this.isEditPanelActive()) return;
      this.onListKeyDown(event, keyCode);
      listPanel.focus();
    });
    // the item is removed when the key goes up, which a hidden list doesn't hear
    this.listen(previewCt.el, 'keyup', (event) => {
      if (isRemoveBtn(event.keyCode) && listPanel.hidden) this.onListKeyUp(event, event.keyCode);
    });
  }

  protected openCtxMenu(record: R, event: MouseEvent): void {
    event.preventDefault();
    event.stopPropagation();
    this.lazyContextMenu.use((contextMenu) => {
      this.ctxMenuSetState(record);
      contextMenu.open(record, event);
    });
  }

  protected async createCtxMenu(): Promise<Menu> {
    const items = this.getCtxMenuItems().flatMap<MenuEntry>((item) =>
      typeof item === 'string' ? this.commands.menuItems([item]) : item,
    );
    return new Menu({ itemId: `${this.moduleId}ctxMenu`, items });
  }

  protected onQuickSearchCompleted(): void {
    this.loadedSelection.searchCompleted();
  }

  protected focusList(): void {
    // when the click or key that led here is over
    this.after(1, () => {
      (this.isEditPanelActive() ? this.viewport.editorPanel.part : this.viewport)?.focus();
    });
  }

  // --- the editor

  isEditPanelActive(): boolean {
    return this.editorPlace.isOpen;
  }

  canCloseEditPanel(): boolean {
    return !this.isEditPanelActive() || !this.viewport.editorPanel.part?.isChanged();
  }

  switchToEditor(action?: string): void {
    if (!this.isEditPanelActive()) titleManager.showNewMessage();
    const isInline = this.#options.opensInline?.(action) ?? false;
    if (isInline) this.viewport.previewCt.setActive(this.viewport.previewEditorPart);
    this.editorPlace.open(isInline);
  }

  switchToPreview(): void {
    const { folderPanel } = this.viewport;
    this.editorPlace.close();
    this.updateItemsSelectedMsgState(this.selection.getSelection());
    const wanted = this.#wantedFolder;
    const folders = folderPanel.getSelectionModel();
    if (wanted && !folders.isSelected(wanted)) {
      folders.select(wanted);
      this.#selectionChange.restart(SELECTION_DELAY);
    }
    this.viewport.focus();
  }

  /** Asks first when unsaved work would be lost. */
  leaveEditor(): void {
    if (this.canCloseEditPanel()) this.switchToPreview();
    else this.showConfirmCloseEditMsg();
  }

  protected showConfirmCloseEditMsg(): void {
    // the tree asks more than once to replace a folder that was deleted elsewhere
    if (this.#isAskingToSave) return;
    this.#isAskingToSave = true;
    askToSave((answer) => {
      this.#isAskingToSave = false;
      if (answer === 'save') this.saveItem(undefined, true);
      else if (answer === 'cancel') this.stayInFolder();
      else {
        this.switchToPreview();
        this.viewport.editorPanel.part?.reset();
      }
    });
  }

  /** The user goes on editing, so the folder that was clicked meanwhile isn't opened afterwards. */
  protected stayInFolder(): void {
    // an open folder that was deleted meanwhile must still be replaced when the editor closes
    this.#wantedFolder = this.#selectedFolder ?? this.#wantedFolder;
  }
}
