import { t_getCalculatedLanguage, t_setSupportedLanguages } from '../locale/language.ts';
import { lib } from '../locale/namespace.ts';
import { addBuildHash } from './address.ts';
import type { Languages } from './serverValues.ts';

const PATIENCE = 3000; // ms; English now is better than the right language too late

/** Fetches the sign-in pages' texts in the language that the browser prefers. */
export function loadTexts(languages: Languages, folder = '../translations'): Promise<void> {
  return loadTable(languages, (code) => `${folder}/${code}_login.js`);
}

/** The same with the table of the client, for the other pages around it. */
export function loadMainTexts(languages: Languages): Promise<void> {
  lib.translation ??= { t_currentLanguage: 'en' }; // a text for several counts needs to know by whose rules
  return loadTable(languages, (code) => `/webmail/translations/${code}.js`);
}

/** English needs no table: the texts of the code are English. */
async function loadTable(languages: Languages, addressOf: (code: string) => string): Promise<void> {
  // these pages have no error reporter, and a fault of the translator must not stop them
  lib.t_reportError ??= (message) => alert(message);
  t_setSupportedLanguages(languages.SUPPORTED_LANGUAGES ?? []);
  const code = t_getCalculatedLanguage(languages.ACCEPT_LANGUAGES ?? []).slice(0, 2);
  if (code === 'en') return;
  const script = document.createElement('script');
  script.src = addBuildHash(addressOf(code));
  const isLoaded = await new Promise<boolean>((done) => {
    script.addEventListener('load', () => done(true));
    script.addEventListener('error', () => done(false));
    setTimeout(done, PATIENCE, false);
    document.head.append(script);
  });
  if (isLoaded) document.documentElement.lang = code;
}
