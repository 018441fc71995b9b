import { LazyPart } from '../../../../ui/LazyPart.ts';
import { AbstractItemList, type ItemListEvents } from '../../../../ui/lists/AbstractItemList.ts';
import type { Markup } from '../../../../ui/render.ts';
import { changeUnasked, partSeenAt } from '../../../../ui/unasked.ts';
import type * as api from '../../../api/api.ts';
import { loadMask } from '../../../frame/application/LoadMask.ts';
import { msg } from '../../../frame/application/Msg.ts';
import { tr } from '../../../locale/translate.ts';
import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { WriteEnd } from '../data/FolderWrites.ts';
import type { MemoryFolderStore } from '../data/MemoryFolderStore.ts';
import type { AbstractFolderViewDragDrop } from './AbstractFolderViewDragDrop.ts';
import type { FolderMenu } from './FolderMenu.ts';
import { FolderTreeView } from './FolderTreeView.ts';
import type { CommandsOf } from './folderCommands.ts';
import { folderCommandTable } from './folderCommandTable.ts';
import type { NameFault } from './folderName.ts';
import { type ActionIcon, folderMarks, rowEnd } from './folderRow.ts';
import type { NameEditing } from './NameEditing.ts';

export interface FolderTreeEvents extends ItemListEvents<FolderNode> {
  /** All mails of a folder have left it. */
  localremoveall: [folderId: string];
  /** The server has made the folder; it still has the mark `isNewFolder`. */
  foldercreated: [folder: Folder];
  /** The folder has been deleted, or has gone to the trash. */
  folderdeleted: [id: string];
}

export interface FolderTreeConfig {
  store: MemoryFolderStore;
  itemId?: string;
  cls?: string;
  /** All rows begin so many pixels from the edge, and have no arrow. */
  fixedIndent?: number;
}

const KEYS: Readonly<Partial<Record<string, string>>> = { F2: 'btnRename', Delete: 'btnDelete', Enter: 'btnSubscribe' };

/**
 * The folders of a module: shows them, lets the user choose one, and names, creates and deletes them. A derived class says
 * what its rows and its menu are like.
 *
 * Commands concern the target folder, the one whose menu or icon was used; that never changes the selection.
 */
export abstract class FolderTree extends AbstractItemList<FolderNode> {
  static override readonly alias: string = 'foldertree';
  static override readonly cls: string = 'itemList folderTree';
  declare readonly events: FolderTreeEvents;

  abstract readonly folderType: api.FolderType;
  /** The rules of the basic commands in this kind of tree. */
  protected abstract readonly basicCommandsOf: CommandsOf;
  readonly store: MemoryFolderStore;
  readonly texts = folderTreeTexts();
  /** Edits names in their rows. */
  readonly naming: LazyPart<NameEditing> = this.own(
    new LazyPart(async () => this.own(new (await import('./NameEditing.ts')).NameEditing(this))),
  );
  /** Set where things can be dragged to the tree. */
  dragDrop: AbstractFolderViewDragDrop | undefined;

  #target: FolderNode | undefined;
  #menu: FolderMenu | undefined;

  constructor({ store, fixedIndent, ...config }: FolderTreeConfig) {
    const view = new FolderTreeView({
      store,
      fixedIndent,
      label: tr('Folders', 'common'),
      // rows are drawn later, when the panel is complete
      node: (node) => [this.renderFirstColumn(node), this.renderIcons(node)],
      action: (node) => this.renderSecondColumn(node),
      checkColor: (node) => this.checkColorOf(node),
    });
    super({ ...config, view });
    this.store = store;
    this.#watch(view);
    // asynchronously, so that the creator of the panel can listen to the first selection
    queueMicrotask(() => this.#onStoreLoad());
  }

  // --- what derived classes provide

  /** What a new folder is called until the user has named it. */
  protected abstract get newFolderName(): string;

  protected abstract createContextMenu(): FolderMenu;

  /** The user has confirmed that a folder is to be deleted. */
  protected abstract deleteFolderCallback(folder: Folder): void;

  protected abstract renderFirstColumn(node: FolderNode): Markup;

  /** The marks behind the name. */
  protected renderIcons({ folder }: FolderNode): Markup {
    return folderMarks(folder);
  }

  /** The content at the end of the row, until the icon for commands takes its place on hover. */
  protected renderCustomIcons(_node: FolderNode): Markup {
    return undefined;
  }

  protected checkColorOf(_node: FolderNode): string | undefined {
    return undefined;
  }

  protected renderSecondColumn(node: FolderNode): Markup {
    return rowEnd(this.renderCustomIcons(node), this.actionOf(node));
  }

  /** The icon at the end of a row: creates a folder below the header of the user's own ones, or opens the menu. */
  protected actionOf(node: FolderNode): ActionIcon | undefined {
    const commands = this.commandsOf(node);
    if (node.id === '' && commands.has('btnNewFolder')) {
      return { cls: 'addIcon', tooltip: this.texts.CREATE_NEW_FOLDER };
    }
    if (commands.has('btnSubscribe')) return { cls: 'gearsIcon', tooltip: this.texts.SHOW_MORE_FOLDERS };
    return commands.size > 0 ? { cls: 'downIcon', tooltip: this.texts.MORE } : undefined;
  }

  getDeleteWarningText(name: string, isShared: boolean): Markup {
    return isShared
      ? tr('Do you really want to delete shared folder %1? There may be other users who access it.', 'folders', {
          t_args: [name],
        })
      : tr('Do you really want to delete %1?', 'folders', { t_args: [name] });
  }

  // --- the target of commands

  override getView(): FolderTreeView {
    return super.getView() as FolderTreeView; // made in the constructor
  }

  getTargetFolder(): FolderNode | undefined {
    return this.#target;
  }

  setTargetFolder(node: FolderNode | undefined): void {
    this.#target = node;
  }

  getContextMenu(): FolderMenu {
    return (this.#menu ??= this.own(this.createContextMenu()));
  }

  hideContextMenu(): void {
    this.#menu?.hide();
  }

  /** Opens the folder's menu at the pointer, or at the icon that was clicked. */
  showContextMenu(node: FolderNode, event: MouseEvent, icon?: Element): void {
    event.preventDefault();
    event.stopPropagation();
    this.setTargetFolder(node);
    this.getContextMenu().showAtModel(icon ?? [event.clientX, event.clientY], node);
  }

  /** The commands that a folder offers: its menu, its keys and its icons go by them. */
  commandsOf(node: FolderNode): ReadonlySet<string> {
    const basic = [...this.basicCommandsOf(node)].filter((id) => folderCommandTable.has(id));
    return new Set(node.folder.phantom ? [] : [...basic, ...folderCommandTable.offeredFor(node)]);
  }

  command(command: string, node: FolderNode): void {
    this.setTargetFolder(node);
    if (folderCommandTable.fits(command, node)) folderCommandTable.run(command, node, this);
  }

  // --- names

  /** Puts a new folder into the tree and lets the user name it there. */
  createFolder(parent = this.#target, position = 0): void {
    if (parent) this.naming.use((naming) => naming.create(parent, position));
  }

  /** Lets the user change the target's name in its row. */
  startInlineEdit(name?: string): void {
    const node = this.#target;
    if (node) this.naming.use((naming) => naming.open(node, name));
  }

  /** A row for a folder that isn't on the server yet: `saveName` creates it, `store.dropNew` removes it. */
  createNewRecord(parent: FolderNode, position = 0, name = this.newFolderName): FolderNode {
    return this.store.addNew(parent, name, position);
  }

  /** Creates a new folder under this name, or renames one. The caller shows the errors. */
  async saveName(node: FolderNode, name: string): Promise<WriteEnd> {
    const { folder } = node;
    const { write } = this.store.folders;
    const isNew = folder.phantom;
    if (isNew) this.setValuesToModel(folder, name);
    const saving = isNew ? write.create(folder, { quiet: true }) : write.rename(folder, name, { quiet: true });
    const end = await saving;
    if (!end.successful) return end;
    if (isNew) {
      this.getView().showRow(node); // the order may have put it far away
      this.fire('foldercreated', folder);
      folder.isNewFolder = false;
    }
    return end;
  }

  /** What a new folder begins with, besides the values that all of the module have. */
  protected setValuesToModel(folder: Folder, name: string): void {
    folder.name = name;
  }

  // --- deleting

  /** Asks whether the target folder is to be deleted. */
  deleteFolder(): void {
    const node = this.#target;
    if (!node) return;
    msg().show({
      title: this.texts.DELETE_FOLDER_TITLE,
      msg: this.getDeleteWarningText(node.name, node.folder.isShared),
      buttons: 'YESNO',
      buttonText: this.texts.DELETE_FOLDER_BUTTONS,
      cls: 'deleteFolderDialog',
      fn: (answer) => {
        if (answer === 'yes') this.deleteFolderCallback(node.folder);
      },
    });
  }

  /** Deletes a folder for good, with all that lies in it. */
  async doDeleteFolder(folder: Folder): Promise<void> {
    const { id } = folder;
    const removing = this.store.folders.write.removeForGood(folder);
    const { successful } = await loadMask.during(tr('Deleting folder…', 'mail'), removing);
    if (successful) this.fire('folderdeleted', id);
  }

  // --- selection

  /** Where nothing is selected: takes the place of the folder that was selected last, or begins with the first one. */
  initialSelectNode(): void {
    const { selection } = this.getView();
    if (this.store.getCount() > 0 && !selection.hasSelection()) selection.autoselect();
  }

  /** Also keeps keys and drags away. */
  override setDisabled(disabled: boolean): void {
    super.setDisabled(disabled);
    this.el.inert = disabled;
    if (disabled) this.dragDrop?.disable();
    else this.dragDrop?.enable();
  }

  /**
   * Others may share folders to which the user hasn't subscribed yet. The header for shared folders is then shown too,
   * because its menu leads to them.
   */
  protected async detectSharedFolders(): Promise<void> {
    const { folders } = this.store;
    if (!folders.isLoaded() || !folderCommandTable.has('btnSubscribe')) return;
    this.store.setSharingInfo(await folders.detectFolderSubscription(this.folderType));
  }

  #onStoreLoad(): void {
    this.initialSelectNode();
    void this.detectSharedFolders();
  }

  #watch(view: FolderTreeView): void {
    this.listen(this.store, 'load', () => this.#onStoreLoad());
    // the selected folder has gone, and so have the rows around it by now
    view.selection.on('selectionchange', (_, nodes) => {
      if (nodes.length === 0) queueMicrotask(() => changeUnasked(() => this.initialSelectNode()));
    });
    view.on('beforeitemclick', () => !this.naming.part?.isEditing);
    view.on('beforeitemcontextmenu', () => !this.naming.part?.isEditing);
    view.on('itemclick', (_, node, row, _index, event) => this.#onClick(node, row, event));
    view.on('itemcontextmenu', (_, node, _item, _index, event) => this.showContextMenu(node, event));
    this.listen(view.el, 'keydown', (event) => this.#onKey(event), { capture: true });
  }

  #onKey(event: KeyboardEvent): void {
    const command = KEYS[event.key];
    const node = this.getSelectionModel().getLastFocused();
    const isMeant = !event.ctrlKey && !event.altKey && !event.metaKey && !event.shiftKey;
    if (!command || !node || !isMeant || !this.commandsOf(node).has(command)) return;
    event.preventDefault();
    event.stopPropagation(); // Enter would fold the header too
    this.command(command, node);
  }

  #onClick(node: FolderNode, row: Element, event: MouseEvent): void {
    const icon = partSeenAt(row, event).closest('.folderIcon');
    if (icon?.classList.contains('addIcon')) this.command('btnNewFolder', node);
    else if (icon?.classList.contains('gearsIcon')) this.command('btnSubscribe', node);
    else if (icon?.classList.contains('downIcon')) this.showContextMenu(node, event, icon);
  }
}

export interface FolderTreeTexts {
  CREATE_NEW_FOLDER: string;
  SHOW_MORE_FOLDERS: string;
  MORE: string;
  INVALID_FOLDER_NAME_TITLE: string;
  ERROR_MESSAGES: Readonly<Record<NameFault, string>>;
  DELETE_FOLDER_TITLE: string;
  DELETE_FOLDER_BUTTONS: { yes: string; no: string };
}

/** The words of all folder trees; one that shows something else than folders replaces them. */
function folderTreeTexts(): FolderTreeTexts {
  return {
    CREATE_NEW_FOLDER: tr('Create a new folder', 'folders'),
    SHOW_MORE_FOLDERS: tr('Show more folders', 'folders'),
    MORE: tr('More', 'common'),
    INVALID_FOLDER_NAME_TITLE: tr('Invalid folder name', 'folders'),
    ERROR_MESSAGES: {
      emptyText: tr('The folder name cannot be empty', 'folders'),
      tooLongName: tr('The folder name is too long', 'folders'),
      invalidCharacters: tr('The folder name contains invalid characters', 'folders'),
    },
    DELETE_FOLDER_TITLE: tr('Delete folder', 'folders'),
    // the blank at the end is part of the text, by which the translations are found
    DELETE_FOLDER_BUTTONS: { yes: tr('Permanently Delete ', 'folders'), no: tr('Cancel', 'common') },
  };
}

declare global {
  interface ComponentAliases {
    foldertree: FolderTree;
  }
}
