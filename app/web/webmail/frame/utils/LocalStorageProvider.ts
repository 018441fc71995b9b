import { Source, type SourceEvents } from '../../../ui/Source.ts';

export interface LocalStorageEvents extends SourceEvents {
  /** A value was stored, or removed: then it is null. */
  statechange: [provider: LocalStorageProvider, name: string, value: unknown];
}

const PREFIX = 'A';

/**
 * What the client remembers of its view between runs: widths, places, the last view. All values live in memory too, so
 * a storage that is full, blocked or missing only means that they are forgotten with the window.
 */
export class LocalStorageProvider extends Source {
  declare readonly events: LocalStorageEvents;

  readonly #storage: Storage | false;
  readonly #values = new Map<string, unknown>();
  readonly #openStorage: () => Storage;

  /** `openStorage` may throw: some browsers refuse even to name a blocked storage. */
  constructor(openStorage: () => Storage = () => localStorage) {
    super();
    this.#openStorage = openStorage;
    this.#storage = this.getStorageObject();
    if (!this.#storage) return;
    for (const entry of Object.keys(this.#storage)) {
      const value = entry.startsWith(PREFIX) ? decode(this.#storage.getItem(entry)) : undefined;
      if (value !== undefined) this.#values.set(entry.slice(PREFIX.length), value);
    }
  }

  /** Gives numbers, texts, booleans, dates, lists and records back as they were stored. */
  get(name: string, defaultValue?: unknown): unknown {
    return this.#values.get(name) ?? defaultValue;
  }

  /** Null removes the value. */
  set(name: string, value: unknown): void {
    this.clear(name);
    if (value === undefined || value === null) return;
    this.#tryStorage((storage) => storage.setItem(PREFIX + name, encode(value)));
    this.#values.set(name, value);
    this.fire('statechange', this, name, value);
  }

  clear(name: string): void {
    this.#tryStorage((storage) => storage.removeItem(PREFIX + name));
    this.#values.delete(name);
    this.fire('statechange', this, name, null);
  }

  /** The storage, or false when it can't be used. */
  getStorageObject(): Storage | false {
    try {
      const storage = this.#openStorage();
      storage.setItem('quorvel-test', '1');
      storage.removeItem('quorvel-test');
      return storage;
    } catch {
      return false;
    }
  }

  #tryStorage(act: (storage: Storage) => void): void {
    try {
      if (this.#storage) act(this.#storage);
    } catch {
      // full or blocked meanwhile: the value stays in memory
    }
  }
}

let provider: LocalStorageProvider | undefined;

/** The view state of this window. */
export function viewState(): LocalStorageProvider {
  return (provider ??= new LocalStorageProvider());
}

/** JSON has no dates: they are marked. */
function encode(value: unknown): string {
  return JSON.stringify(value, function (this: Record<string, unknown>, name, member) {
    const original = this[name]; // `member` is already a text when it was a date
    return original instanceof Date ? { $date: original.getTime() } : member;
  });
}

function decode(text: string | null): unknown {
  try {
    return JSON.parse(text ?? '', (_name, member) =>
      typeof member?.$date === 'number' ? new Date(member.$date) : member,
    );
  } catch {
    return undefined; // not written by this client
  }
}
