interface Entry<V> {
  value: V;
  expires: number;
}

/** Keeps values for a time. What has expired goes when it is asked for, or when something new comes. */
export class TemporaryStorage<V, K = string> {
  readonly #entries = new Map<K, Entry<V>>();
  readonly #lifetime: number;
  /** Before this moment nothing expires, so there is nothing to look for. */
  #nextTimeout = Number.POSITIVE_INFINITY;

  /** In milliseconds. */
  constructor(lifetime?: number) {
    this.#lifetime = lifetime || 10_000;
  }

  put(key: K, value: V, lifetime?: number): void {
    this.#sweep();
    const expires = performance.now() + (lifetime || this.#lifetime);
    this.#entries.set(key, { value, expires });
    this.#nextTimeout = Math.min(this.#nextTimeout, expires);
  }

  get(key: K): V | undefined {
    const entry = this.#entries.get(key);
    if (!entry || entry.expires >= performance.now()) return entry?.value;
    this.#entries.delete(key);
    return undefined;
  }

  remove(key: K): void {
    this.#entries.delete(key);
  }

  #sweep(): void {
    const now = performance.now();
    if (this.#nextTimeout >= now) return;
    this.#nextTimeout = Number.POSITIVE_INFINITY;
    for (const [key, { expires }] of this.#entries) {
      if (expires < now) this.#entries.delete(key);
      else this.#nextTimeout = Math.min(this.#nextTimeout, expires);
    }
  }
}
