import { reportFault } from '../../../ui/faults.ts';
import { lib } from '../../locale/namespace.ts';

/**
 * Fetches the table of a language and says in which one the texts are now. English needs no table: the texts of the code
 * are English.
 */
export async function loadLanguage(code: string, folder = 'translations'): Promise<string> {
  lib.translation ??= { t_currentLanguage: 'en' }; // a text for several counts needs to know by whose rules
  if (!/^[a-z]{2}(-[a-z]{2})?$/.test(code) || code === 'en') return 'en';
  const script = document.createElement('script');
  script.src = `${folder}/${code}.js`;
  const isLoaded = await new Promise<boolean>((done) => {
    script.addEventListener('load', () => done(true));
    script.addEventListener('error', () => {
      reportFault(new Error(`There is no table for the language "${code}"`)); // English is better than nothing
      done(false);
    });
    document.head.append(script);
  });
  script.remove();
  return isLoaded ? code : 'en';
}

/** The language that the user has chosen, or the one that the server has found for the browser. */
export function languageOf(chosen: unknown, detected: string | undefined): string {
  return typeof chosen === 'string' && chosen && chosen !== 'default' ? chosen : (detected ?? 'en');
}
