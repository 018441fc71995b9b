import { t_getCalculatedLanguage, t_setSupportedLanguages } from '../locale/language.ts';
import type { ServerValues } from './page.ts';

const PATIENCE = 3000; // ms; English now is better than the right language too late

/** Fetches the texts of the language that the browser prefers. English needs none: the texts of the code are English. */
export async function loadTexts(values: ServerValues, folder = '../translations'): Promise<void> {
  t_setSupportedLanguages(values.SUPPORTED_LANGUAGES ?? []);
  const code = t_getCalculatedLanguage(values.ACCEPT_LANGUAGES ?? []).slice(0, 2);
  if (code === 'en') return;
  const script = document.createElement('script');
  script.src = `${folder}/${code}_login.js`;
  const isLoaded = await new Promise<boolean>((done) => {
    script.addEventListener('load', () => done(true));
    script.addEventListener('error', () => done(false));
    setTimeout(done, PATIENCE, false);
    document.head.append(script);
  });
  if (isLoaded) document.documentElement.lang = code;
}
