import { readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import type { Logger } from './Logger.ts';

/**
 * A settings file: one JSON object with flat keys. Every operation reads the file again, so several objects and several
 * processes can use one file.
 */
export class Config {
  readonly #path: string;
  readonly #logger: Logger;
  /** What was last read; it serves when the file can't be read. */
  #content: Record<string, unknown> = {};
  #isUnreadable = false;
  #lastMessage = '';

  constructor(path: string, logger: Logger) {
    this.#path = path;
    this.#logger = logger;
    logger.log('Config.init');
  }

  /** An entry that is absent, null, 0 or empty reads as the empty text; false stays false. */
  get(key: string): unknown {
    this.#load();
    const value = Object.hasOwn(this.#content, key) ? this.#content[key] : '';
    return value === false ? false : value || '';
  }

  /** The entry where it is a text, otherwise the empty text. */
  getText(key: string): string {
    const value = this.get(key);
    return typeof value === 'string' ? value : '';
  }

  set(key: string, value: unknown): void {
    this.#load();
    this.#content[key] = value;
    this.#save();
  }

  remove(key: string): void {
    this.#load();
    delete this.#content[key];
    this.#save();
  }

  #load(): void {
    this.#isUnreadable = false;
    try {
      if (!statSync(this.#path).isFile()) {
        this.#log('log', 'Config.load: config file not found');
        return;
      }
      this.#isUnreadable = true;
      const content: unknown = JSON.parse(readFileSync(this.#path, 'utf8'));
      if (typeof content !== 'object' || content === null || Array.isArray(content)) throw new Error('not an object');
      this.#isUnreadable = false;
      this.#content = { ...content };
      this.#log('log', `Config.load: configObject: ${JSON.stringify(content)}`);
    } catch (error) {
      this.#log('warn', `Config.load: failed: ${error}`);
    }
  }

  #save(): void {
    // a crash in the middle of a write leaves the old file whole
    const draft = `${this.#path}.${process.pid}.new`;
    try {
      writeFileSync(draft, JSON.stringify(this.#content, null, 4), { mode: 0o600, flush: true });
      if (this.#isUnreadable) renameSync(this.#path, `${this.#path}.unreadable-${Date.now()}`);
      renameSync(draft, this.#path);
      this.#log('log', `Config.save:${JSON.stringify(this.#content)}`);
    } catch (error) {
      rmSync(draft, { force: true });
      this.#log('warn', `Config.save: failed: ${error}`);
    }
  }

  #log(level: 'log' | 'warn', message: string): void {
    if (message !== this.#lastMessage) this.#logger[level](message);
    this.#lastMessage = message;
  }
}
