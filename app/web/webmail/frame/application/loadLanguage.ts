import { reportFault } from '../../../ui/faults.ts';
import { lib } from '../../locale/namespace.ts';

/** Fetches the table of a language. English needs none but its name: the texts of the code are English. */
export async function loadLanguage(code: string): Promise<void> {
  lib.translation ??= { t_currentLanguage: 'en' }; // a text for several counts needs to know by whose rules
  if (!/^[a-z]{2}(-[a-z]{2})?$/.test(code) || code === 'en') return;
  const script = document.createElement('script');
  script.src = `translations/${code}.js`;
  await new Promise<void>((done) => {
    script.addEventListener('load', () => done());
    script.addEventListener('error', () => {
      reportFault(new Error(`There is no table for the language "${code}"`)); // English is better than nothing
      done();
    });
    document.head.append(script);
  });
  script.remove();
}

/** The language that the user has chosen, or the one that the server has found for the browser. */
export function languageOf(chosen: unknown, detected: string | undefined): string {
  return typeof chosen === 'string' && chosen && chosen !== 'default' ? chosen : (detected ?? 'en');
}
