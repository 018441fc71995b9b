import type { ContactPatch, WriteSettings } from './ContactWriter.ts';
import type { GlobalContact } from './GlobalContact.ts';
import type { GlobalContactStore } from './GlobalContactStore.ts';

/** What a `sync` of the cache is about to send. */
export interface PendingWrites {
  create: readonly GlobalContact[];
  update: readonly ContactPatch[];
  destroy: readonly string[];
}

/** What callers have done to the records of the cache, until it is handed to the writer. Nothing is sent twice. */
export class PendingEdits {
  autoSync = true;

  #added: GlobalContact[] = [];
  #changed = new Set<GlobalContact>();
  #removed: string[] = [];
  readonly #cache: GlobalContactStore;

  constructor(cache: GlobalContactStore) {
    this.#cache = cache;
  }

  add(records: readonly GlobalContact[]): void {
    this.#added.push(...records);
    this.#sendAutomatically();
  }

  change(record: GlobalContact): void {
    this.#changed.add(record);
    this.#sendAutomatically();
  }

  remove(ids: readonly string[]): void {
    this.#removed = this.#removed.concat(ids);
    this.#sendAutomatically();
  }

  async send(settings?: WriteSettings): Promise<boolean> {
    const cache = this.#cache;
    const changed = [...this.#changed].filter((record) => record.dirty);
    const writes = {
      create: this.#added,
      update: changed.map((one) => one.getEngineChanges()),
      destroy: this.#removed,
    };
    const { create, update, destroy } = writes;
    this.#added = [];
    this.#changed = new Set();
    this.#removed = [];
    // the records show what the server holds, until it has accepted the change
    for (const record of changed) record.reject(true);
    if (create.length + update.length + destroy.length === 0) return true;
    if (!cache.ask('beforesync', writes)) return false;

    const forms = create.map((record) => record.getEngineValues(true));
    const outcomes = await Promise.all([
      cache.write.create(forms, settings),
      cache.write.update(update, settings),
      cache.write.remove(destroy, settings),
    ]);
    create.forEach((record, index) => {
      const saved = outcomes[0].contacts[index];
      if (!saved) return;
      record.commit(true);
      record.takeServerValues(saved);
    });
    return outcomes.every(({ ok }) => ok);
  }

  #sendAutomatically(): void {
    if (this.autoSync) void this.send();
  }
}
