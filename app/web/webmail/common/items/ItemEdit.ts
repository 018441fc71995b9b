import { isSameDeep, type Plain } from '../../frame/data/mapping.ts';
import { EditConflicts, type EditQuestions } from './EditConflicts.ts';
import type { FolderItem, ItemStore } from './ItemStore.ts';

/** One use of an editor, from opening to closing, with all its attempts to save. */
export class ItemEdit<R extends FolderItem, V extends object> {
  isSaving = false;

  readonly #store: ItemStore<R, V>;
  readonly #initial: V;
  readonly #questions: EditQuestions;
  readonly #conflicts: EditConflicts | undefined;
  /** Fields that an attempt has sent. The server may hold them, so they go out again, even if changed back. */
  readonly #sent = new Set<string>();
  #item: R | undefined;
  #isNew: boolean;
  #hasEnded = false;

  /** `initial`: what the editor showed at first. Only fields that differ from it are written. */
  constructor(store: ItemStore<R, V>, item: R | undefined, initial: V, questions: EditQuestions) {
    this.#store = store;
    this.#item = item;
    this.#initial = initial;
    this.#questions = questions;
    this.#conflicts = item && new EditConflicts(item.id, savedValues(item), questions);
    this.#isNew = item === undefined;
  }

  /** Also when an item is saved as a new one because others have deleted it. */
  get isNew(): boolean {
    return this.#isNew;
  }

  /** Gives the item when the server has accepted it. */
  async save(values: V): Promise<R | undefined> {
    const store = this.#store;
    this.isSaving = true;
    const item = await this.#put(values);
    const isSaved = item !== undefined && (await store.save([item]));
    this.isSaving = false;
    if (item && this.#hasEnded) store.discardNew(item);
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

  /** Puts the values into the list, from where they are saved; nothing when the user goes on editing. */
  async #put(values: V): Promise<R | undefined> {
    const store = this.#store;
    if (!this.#isNew && this.#listed) await store.readAgain(this.#listed);
    // a new item whose answer was lost is still in the list, and the store looks for it before creating it again
    const listed = this.#listed;
    if (listed) {
      const changes = this.#changesIn(values);
      const settled = this.#isNew ? changes : await this.#conflicts?.settle(changes, savedValues(listed));
      if (settled) store.changeItem(listed, settled);
      return settled && listed;
    }
    if (!this.#isNew && !(await this.#questions.askToSaveAsNew())) return undefined;
    this.#isNew = true;
    this.#item = store.createItem(values);
    return this.#item;
  }

  #changesIn(values: V): Partial<V> {
    const initial = new Map(Object.entries(this.#initial));
    for (const [name, value] of Object.entries(values)) if (!isSameDeep(value, initial.get(name))) this.#sent.add(name);
    return Object.fromEntries(Object.entries(values).filter(([name]) => this.#sent.has(name))) as Partial<V>; // some of its members
  }
}

/** Without what the user has changed and the server hasn't accepted yet. */
function savedValues(item: FolderItem): Plain {
  return (item.savedVersion() ?? item).getData() as Plain; // the names and values of its fields
}
