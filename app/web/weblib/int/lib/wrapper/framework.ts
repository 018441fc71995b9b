/*
 * Takes the current language from the translation table and passes it on in the forms its users
 * need: an engine constant, the locale of the region and the `lang` of the page. The language
 * names are stored as functions and called only during the start, so loading this module needs no
 * table. The root element then follows the system's colour scheme.
 */
import { setEnvironment } from '../../../../ui/environment.ts';
import { media } from '../../../../ui/media.ts';
import { leaveToInputMethod } from '../../../../ui/page.ts';
import { setRegion } from '../../../../webmail/locale/region.ts';
import { tr, trLater } from '../../../../webmail/locale/translate.ts';
import { fieldChecks, uiClock, uiTexts } from '../../../../webmail/locale/uiTexts.ts';
import { lib } from '../namespace.ts';

const LANGUAGES = {
  cs: trLater('Czech', 'wlibLanguages'),
  de: trLater('German', 'wlibLanguages'),
  en: trLater('English', 'wlibLanguages'),
  es: trLater('Spanish', 'wlibLanguages'),
  fr: trLater('French', 'wlibLanguages'),
  hr: trLater('Croatian', 'wlibLanguages'),
  hu: trLater('Hungarian', 'wlibLanguages'),
  it: trLater('Italian', 'wlibLanguages'),
  ja: trLater('Japanese', 'wlibLanguages'),
  nl: trLater('Dutch', 'wlibLanguages'),
  pl: trLater('Polish', 'wlibLanguages'),
  pt: trLater('Portuguese', 'wlibLanguages'),
  ru: trLater('Russian', 'wlibLanguages'),
  sk: trLater('Slovak', 'wlibLanguages'),
  sv: trLater('Swedish', 'wlibLanguages'),
  zh: trLater('Chinese', 'wlibLanguages'),
};

/** Gives the framework its look and its words. It runs when the page's scripts have loaded their translation table. */
export function _t_initFramework(): void {
  lib.t_translation ??= lib.translation;
  const language = lib.t_translation?.t_currentLanguage ?? 'en';
  lib.t_setEngineConstants({ t_CURRENT_LANGUAGE: language });
  lib.t_constants.t_maskCfg.t_message = tr('Loading…', 'wlibWait');
  // Sorted after translation, by the rules of the current language, so the order differs between
  // languages. With English captions `zh` comes first, as Chinese, though it is last in the table.
  lib.t_constants.t_languageList = Object.entries(LANGUAGES)
    .map(([code, name]) => ({ t_value: code, t_caption: name() }))
    .sort((one, other) => one.t_caption.localeCompare(other.t_caption, language));

  const locale = language === 'en' ? 'en-us' : language;
  setRegion({ settings: {}, look: 'older', constants: { DETECTED_LOCALES: locale }, now: () => new Date() });
  setEnvironment({ ...uiClock(), texts: uiTexts(), fieldChecks, look: 'older', isTouch: lib.t_isIPadCompatible });

  const root = document.documentElement;
  const dark = media('(prefers-color-scheme: dark)');
  const follow = () => (root.dataset.mode = dark.matches ? 'dark' : 'light');
  root.lang = language;
  root.dataset.look = 'older';
  dark.addEventListener('change', follow);
  // The listener hears only later changes, so the first mode has to be set here.
  follow();
  addEventListener('keydown', leaveToInputMethod, true);
}
