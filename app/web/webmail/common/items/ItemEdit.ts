import { type EditedForm, EditedRecord, type EditQuestions, Missing } from './EditedRecord.ts';
import type { FolderItem, ItemStore } from './ItemStore.ts';

/** One use of an editor, from opening to closing, with all its attempts to save. */
export class ItemEdit<R extends FolderItem, V extends object> {
  readonly #store: ItemStore<R, V>;
  readonly #form: EditedForm<V>;
  /** Nothing for a new item, also when one is saved as new because it is gone. */
  #record: EditedRecord<V> | undefined;
  #item: R | undefined;
  #isSaving = false;
  /** The present attempt to save, until its write is sent. */
  #attempt: AbortController | undefined;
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

  get isSaving(): boolean {
    return this.#isSaving;
  }

  /** The user has left during the last attempt to save. */
  get isInterrupted(): boolean {
    return this.#attempt?.signal.aborted ?? false;
  }

  /** Gives the item when the server has accepted it. */
  async save(): Promise<R | undefined> {
    const store = this.#store;
    this.#isSaving = true;
    try {
      const changes = await this.#settle();
      if (!changes) return undefined;
      const item = this.#put(changes);
      const isSaved = await store.saveItem(item);
      if (this.#hasEnded) store.discardNew(item);
      return isSaved ? (this.#listed ?? item) : undefined;
    } finally {
      this.#isSaving = false;
    }
  }

  /** Gives up an attempt to save. False when its write has been sent: the server may carry it out. */
  interrupt(): boolean {
    this.#attempt?.abort();
    return !this.#isSaving || this.#attempt !== undefined;
  }

  end(): void {
    this.#hasEnded = true;
    this.interrupt();
    if (this.#item && !this.#isSaving) this.#store.discardNew(this.#item);
  }

  /** By id, because a reload replaces the records. */
  get #listed(): R | undefined {
    return this.#item && this.#store.getById(this.#item.id);
  }

  /** What is to be written; nothing when the user goes on editing, or has left. */
  async #settle(): Promise<Partial<V> | 'new' | undefined> {
    if (!this.#record) return this.#form.getData();
    const { signal } = (this.#attempt = new AbortController());
    const changes = await this.#record.settle(this.#form, () => this.#read(), signal);
    if (!signal.aborted) this.#attempt = undefined;
    return changes;
  }

  async #read(): Promise<object | Missing> {
    const item = this.#item && (await this.#store.readAgain(this.#listed ?? this.#item));
    if (!item) return new Missing();
    this.#item = item;
    return savedValues(item);
  }

  /** Puts the values into the item, from where they are saved. */
  #put(changes: Partial<V> | 'new'): R {
    if (changes === 'new') this.#record = undefined;
    // a new item whose answer was lost is still in the list, and the store looks for it before creating it again
    const item = this.#listed ?? (this.#record && this.#item);
    if (item && changes !== 'new') this.#store.changeItem(item, changes);
    return (this.#item = item ?? this.#store.createItem(this.#form.getData()));
  }
}

/** Without what the user has changed and the server hasn't accepted yet. */
const savedValues = (item: FolderItem) => (item.savedVersion() ?? item).getData();
