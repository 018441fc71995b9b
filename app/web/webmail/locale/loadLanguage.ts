import { addBuildHash } from './buildHash.ts';
import { lib, TABLE_START, type TranslationTable } from './namespace.ts';

/** All languages that have tables. */
const CODES = ['cs', 'de', 'en', 'es', 'fr', 'hr', 'hu', 'it', 'ja', 'nl', 'pl', 'pt', 'ru', 'sk', 'sv', 'zh'];
const PATIENCE = 3000; // ms; English now is better than the right language too late

/**
 * Puts the texts of a language into use, and says in which one the page is now. It stays English, as the code's own
 * texts are, when the table is missing or broken, or doesn't come in time.
 */
export async function loadLanguage(code: string, address = tableAddress(code)): Promise<string> {
  const table = code !== 'en' && CODES.includes(code) ? await fetchTable(address) : undefined;
  // plural forms need a language whose rules they follow
  lib.translation = table ?? lib.translation ?? { t_currentLanguage: 'en' };
  document.documentElement.lang = table ? code : 'en';
  return document.documentElement.lang;
}

/** The client's texts in a language; the sign-in pages have tables of their own, `<code>_login`. */
export const tableAddress = (name: string, folder = 'translations'): string => addBuildHash(`${folder}/${name}.js`);

async function fetchTable(address: string): Promise<TranslationTable | undefined> {
  const late = new AbortController();
  const timer = setTimeout(() => late.abort(), PATIENCE);
  try {
    const text = await (await fetch(address, { signal: late.signal })).text();
    // read as data, a broken table does no harm
    if (!text.startsWith(TABLE_START)) throw new Error('It is no table.');
    return JSON.parse(text.slice(TABLE_START.length, text.lastIndexOf(';')));
  } catch (error) {
    console.warn(`The texts stay English: ${address} can't be used.`, error);
    return undefined;
  } finally {
    clearTimeout(timer);
  }
}

/** The user's language, or else the one that the server has detected for the browser. */
export function languageOf(chosen: unknown, detected: string | undefined): string {
  return typeof chosen === 'string' && chosen && chosen !== 'default' ? chosen : (detected ?? 'en');
}
