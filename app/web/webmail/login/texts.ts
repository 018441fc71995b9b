import { t_getCalculatedLanguage, t_setSupportedLanguages } from '../locale/language.ts';
import { loadLanguage, tableAddress } from '../locale/loadLanguage.ts';
import { lib } from '../locale/namespace.ts';
import type { Languages } from './serverValues.ts';

/** Fetches the sign-in pages' texts in the language that the browser prefers. */
export async function loadTexts(languages: Languages, folder = '../translations'): Promise<void> {
  const code = languageFor(languages);
  await loadLanguage(code, tableAddress(`${code}_login`, folder));
}

/** The same with the table of the client, for the other pages around it. */
export async function loadMainTexts(languages: Languages): Promise<void> {
  const code = languageFor(languages);
  await loadLanguage(code, tableAddress(code, '/webmail/translations'));
}

function languageFor({ ACCEPT_LANGUAGES = [], SUPPORTED_LANGUAGES = [] }: Languages): string {
  // these pages have no error reporter, and a fault of the translator must not stop them
  lib.t_reportError ??= (message) => alert(message);
  t_setSupportedLanguages(SUPPORTED_LANGUAGES);
  return t_getCalculatedLanguage(ACCEPT_LANGUAGES).slice(0, 2);
}
