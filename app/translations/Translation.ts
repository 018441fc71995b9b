import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { AccountStore } from '../AccountStore.ts';
import type { Logger } from '../Logger.ts';
import type { Platform } from '../platform/Platform.ts';
import { lib, TABLE_START } from '../web/webmail/locale/namespace.ts';

/** Gives the client's translator, which the shell uses for its own texts, the table of the user's language. */
export class Translation {
  /** The language that was chosen last, also when it has no table. */
  t_language = '';
  /** The language that the texts are in. */
  shownLanguage = 'en';

  readonly #platform: Pick<Platform, 'locale' | 'programFolder'>;
  readonly #accounts: AccountStore;
  readonly #logger: Logger;

  constructor(platform: Pick<Platform, 'locale' | 'programFolder'>, accounts: AccountStore, logger: Logger) {
    this.#platform = platform;
    this.#accounts = accounts;
    this.#logger = logger;
    lib.t_reportError = (message) => logger.error(message);
  }

  get systemLanguage(): string {
    return codeOf(this.#platform.locale) ?? 'en';
  }

  updateTranslation(): void {
    const { systemLanguage } = this;
    this.#logger.log(`Detected system language: "${this.#platform.locale}" using "${systemLanguage}"`);
    const language = codeOf(this.#accounts.getLanguage()) ?? systemLanguage;
    if (language === this.t_language) {
      this.#logger.log('Translations: the language is loaded already');
      return;
    }
    this.t_language = language;
    this.#logger.log(`Translations: Detected system language: ${systemLanguage}, using ${language}`);
    try {
      const file = join(this.#platform.programFolder, 'web', 'webmail', 'translations', `${language}.js`);
      lib.translation = JSON.parse(readFileSync(file, 'utf8').slice(TABLE_START.length, -1));
      this.shownLanguage = language;
    } catch (error) {
      this.#logger.error('Cannot find translations! Using fallback to english.', error);
      lib.translation = { t_currentLanguage: 'en' };
      this.shownLanguage = 'en';
    }
  }
}

/** Two letters and nothing else: they become part of a path. The client's word for no choice is "default". */
const codeOf = (text: string) => (text === 'default' ? undefined : /^[a-z]{2}/.exec(text.toLowerCase())?.[0]);
