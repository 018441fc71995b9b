import { isSameDeep } from '../../frame/data/mapping.ts';
import type { FolderItem, ItemStore } from './ItemStore.ts';

/** One use of an editor, from opening to closing, with all its attempts to save. */
export class ItemEdit<R extends FolderItem, V extends object> {
  readonly isNew: boolean;
  isSaving = false;

  readonly #store: ItemStore<R, V>;
  readonly #initial: V;
  /** Fields that an attempt has sent. The server may hold them, so they go out again, even if changed back. */
  readonly #sent = new Set<string>();
  #item: R | undefined;
  #hasEnded = false;

  /** `initial`: what the editor showed at first. Only fields that differ from it are written. */
  constructor(store: ItemStore<R, V>, item: R | undefined, initial: V) {
    this.#store = store;
    this.#item = item;
    this.#initial = initial;
    this.isNew = item === undefined;
  }

  /** The item has been deleted or moved elsewhere meanwhile. */
  get isGone(): boolean {
    return this.#item !== undefined && !this.#item.phantom && !this.#listed;
  }

  /** Gives the item when the server has accepted it. */
  async save(values: V): Promise<R | undefined> {
    const store = this.#store;
    const changes = this.#changesIn(values);
    // a new item whose answer was lost is still in the list, and the store looks for it before creating it again
    const listed = this.#listed;
    if (listed) store.changeItem(listed, changes);
    const item = listed ?? store.createItem(values);
    this.#item = item;
    this.isSaving = true;
    const isSaved = await store.save([item]);
    this.isSaving = false;
    if (this.#hasEnded) store.discardNew(item);
    return isSaved ? (this.#listed ?? item) : undefined;
  }

  end(): void {
    this.#hasEnded = true;
    if (this.#item && !this.isSaving) this.#store.discardNew(this.#item);
  }

  /** By id, because a reload replaces the records. */
  get #listed(): R | undefined {
    return this.#item && this.#store.getById(this.#item.id);
  }

  #changesIn(values: V): Partial<V> {
    const initial = new Map(Object.entries(this.#initial));
    for (const [name, value] of Object.entries(values)) if (!isSameDeep(value, initial.get(name))) this.#sent.add(name);
    return Object.fromEntries(Object.entries(values).filter(([name]) => this.#sent.has(name))) as Partial<V>; // some of its members
  }
}
