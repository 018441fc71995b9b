/*
 * Builds a module's folder column from the shared flat tree, with what differs between modules
 * coming in through one config. The list passes the folder type, wording and menu id on to its
 * base class through overrides. Its drop zone takes rows dragged from the item list, can wait
 * until their pending writes are done, and hands them to the config's `copy` or `move`.
 */
import type { RowDrag } from '../../../ui/drag/rowDrags.ts';
import type { Markup } from '../../../ui/render.ts';
import type * as api from '../../api/api.ts';
import type { Store } from '../../frame/data/Store.ts';
import type { MemoryFolderStore } from '../folders/data/MemoryFolderStore.ts';
import { AbstractFolderViewDragDrop } from '../folders/panel/AbstractFolderViewDragDrop.ts';
import { AbstractFolderViewDrop, type MovedItem } from '../folders/panel/AbstractFolderViewDrop.ts';
import { FlatFolderTree } from '../folders/panel/FlatFolderTree.ts';
import { FolderContextMenu } from '../folders/panel/FolderContextMenu.ts';
import type { FolderItem } from './ItemStore.ts';

export interface ItemFolderListConfig {
  store: MemoryFolderStore;
  folderType: api.FolderType;
  menuItemId: string;
  newFolderName: string;
  deleteWarning(name: string): Markup;
  /** The drag group of the module's list, and the calls for items that are dropped on a folder. */
  dragGroup: string;
  copy(ids: string[], folder: string): Promise<{ result: unknown }>;
  move(items: MovedItem[]): Promise<{ result: unknown }>;
}

/** The folder column of a module on an `ItemStore`. It takes items that are dragged from the list. */
export class ItemFolderList extends FlatFolderTree {
  override readonly folderType: api.FolderType;
  protected override readonly newFolderName: string;
  readonly #config: ItemFolderListConfig;

  /**
   * The config's values are set once `super` has returned, so the base constructor can't count on
   * them. Overrides that read `#config`, such as `createContextMenu`, would even throw if they
   * were called before that.
   */
  constructor(config: ItemFolderListConfig) {
    super({ store: config.store });
    this.own(config.store);
    this.#config = config;
    this.folderType = config.folderType;
    this.newFolderName = config.newFolderName;
    // Comes last, since the drop zone's base constructor is handed this list, which by now has its
    // folder type and folder name.
    this.dragDrop = new ItemFolderDragDrop(new ItemFolderDrop(this, config));
  }

  override getDeleteWarningText(name: string): Markup {
    return this.#config.deleteWarning(name);
  }

  protected override createContextMenu(): FolderContextMenu {
    return new FolderContextMenu({ folderPanel: this, itemId: this.#config.menuItemId });
  }
}

class ItemFolderDrop extends AbstractFolderViewDrop<FolderItem> {
  readonly #config: ItemFolderListConfig;

  constructor(list: ItemFolderList, config: ItemFolderListConfig) {
    super(list, config.dragGroup);
    this.#config = config;
  }

  protected override t_getFolderType(): api.FolderType {
    return this.#config.folderType;
  }

  /**
   * Waits in the store of the list that the rows came from, since the config's own store holds
   * folders and not the dragged records.
   */
  protected override async whenWritten({ records, view }: RowDrag<FolderItem>): Promise<void> {
    const store = view.store as Store<FolderItem>; // the zone's group holds only lists on an `ItemStore`
    await store.whenWritten(records);
  }

  protected override t_createCopyRequest(ids: string[], folderId: string) {
    return this.#config.copy(ids, folderId);
  }

  protected override t_createMoveRequest(items: MovedItem[]) {
    return this.#config.move(items);
  }
}

class ItemFolderDragDrop extends AbstractFolderViewDragDrop {
  /**
   * Folders take drops but have no zone from which they could be dragged themselves.
   */
  protected override readonly dragZone = undefined;

  constructor(protected override readonly dropZone: ItemFolderDrop) {
    super();
  }
}
