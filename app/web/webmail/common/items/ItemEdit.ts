import { type EditedForm, EditedRecord, type EditQuestions, Missing } from './EditedRecord.ts';
import type { FolderItem, ItemStore } from './ItemStore.ts';

/** One use of an editor, from opening to closing, with all its attempts to save. */
export class ItemEdit<R extends FolderItem, V extends object> {
  isSaving = false;

  readonly #store: ItemStore<R, V>;
  readonly #form: EditedForm<V>;
  /** Nothing for a new item, also when one is saved as new because it is gone. */
  #record: EditedRecord<V> | undefined;
  #item: R | undefined;
  #hasEnded = false;

  /** `form` already shows the item. */
  constructor(store: ItemStore<R, V>, item: R | undefined, form: EditedForm<V>, questions: EditQuestions) {
    this.#store = store;
    this.#item = item;
    this.#form = form;
    if (!item) return;
    this.#record = new EditedRecord(form, questions);
    this.#record.follow(savedValues(item), form.getData());
  }

  get isNew(): boolean {
    return this.#record === undefined;
  }

  /** Gives the item when the server has accepted it. */
  async save(): Promise<R | undefined> {
    const store = this.#store;
    this.isSaving = true;
    const item = await this.#put();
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
  async #put(): Promise<R | undefined> {
    const changes = this.#record ? await this.#record.settle(this.#form, () => this.#read()) : this.#form.getData();
    if (!changes) return undefined;
    if (changes === 'new') this.#record = undefined;
    // a new item whose answer was lost is still in the list, and the store looks for it before creating it again
    const listed = this.#listed;
    if (listed && changes !== 'new') this.#store.changeItem(listed, changes);
    return listed ?? (this.#item = this.#store.createItem(this.#form.getData()));
  }

  async #read(): Promise<object | Missing> {
    if (this.#listed) await this.#store.readAgain(this.#listed);
    return this.#listed ? savedValues(this.#listed) : new Missing();
  }
}

/** Without what the user has changed and the server hasn't accepted yet. */
const savedValues = (item: FolderItem) => (item.savedVersion() ?? item).getData();
