import type { Config } from './Config.ts';

export const RUNTIME_SECTION = 'runtimeConfig';

/** The section of `config.json` whose entries last until the next start. */
export class RuntimeConfig {
  readonly #config: Config;

  constructor(config: Config) {
    this.#config = config;
  }

  get(key: string): unknown {
    return this.#section[key];
  }

  set(key: string, value: unknown): void {
    this.#config.set(RUNTIME_SECTION, { ...this.#section, [key]: value });
  }

  /** Gives the value that was removed. */
  remove(key: string): unknown {
    const { [key]: removed, ...rest } = this.#section;
    this.#config.set(RUNTIME_SECTION, rest);
    return removed;
  }

  discard(): void {
    this.#config.set(RUNTIME_SECTION, {});
  }

  get #section(): Record<string, unknown> {
    const section = this.#config.get(RUNTIME_SECTION);
    return typeof section === 'object' ? { ...section } : {};
  }
}
