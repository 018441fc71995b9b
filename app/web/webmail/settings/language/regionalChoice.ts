/*
 * Translates between the regional settings as stored and the values that the page shows.
 * `choiceOf` resolves stored locale codes to patterns and fills gaps from the server's defaults;
 * `settingsOf` turns patterns back into codes through the two tables. A pattern that is offered
 * therefore needs an entry there.
 */
import type { SettingValues } from '../../frame/start/settingValues.ts';
import type { RegionalSettings } from '../../locale/LocalesProvider.ts';
import { region } from '../../locale/region.ts';

/** What the page shows. The formats are patterns here; the server stores the codes of locales that have them. */
export interface RegionalChoice {
  langExtension: string;
  /**
   * Not stored as such: `choiceOf` derives it by comparing the formats with those of the language.
   */
  accordingLanguage: boolean;
  dateFormat: string;
  timeFormat: string;
  /**
   * 0 for Sunday or 1 for Monday.
   */
  firstWeekDay: number;
  timeZone: string;
}

/** The offered patterns in their order, each with the locale that is stored for it. */
export const DATE_FORMATS: Readonly<Record<string, string>> = {
  'n/j/Y': 'en-us',
  'j.n.Y': 'cs',
  'd.m.Y': 'de',
  'd/m/Y': 'en-gb',
  'Y.m.d': 'hu',
  'Y/m/d': 'ja',
  'Y/n/j': 'zh',
  'Y-m-d': 'pl',
  'j-n-Y': 'nl',
};
export const TIME_FORMATS: Readonly<Record<string, string>> = { 'g:i A': 'en-us', 'G:i': 'cs' };

export function formatsOf(locale: string): Pick<RegionalChoice, 'dateFormat' | 'timeFormat' | 'firstWeekDay'> {
  const { locales } = region();
  return {
    dateFormat: locales.getDateFormat(locale),
    timeFormat: locales.getTimeFormat(locale),
    firstWeekDay: locales.getFirstWeekDayForLocales(locale),
  };
}

/** `detected` and `defaultZone` are the server's, for what the user has never chosen. */
export function choiceOf(stored: RegionalSettings, detected: string, defaultZone: string): RegionalChoice {
  // "default" counts as no choice, just like a missing value.
  const chosen = stored.langExtension === 'default' ? '' : stored.langExtension;
  const langExtension = chosen || detected;
  const own = formatsOf(langExtension);
  // With no language chosen and "en-us" detected, the week starts on Sunday even if 1 is stored.
  const storedDay = !chosen && detected === 'en-us' ? 0 : stored.firstWeekDay;
  // The page offers 0 and 1 only, so any other stored day, such as 5, gives way to that of the
  // language.
  const firstWeekDay = storedDay === 0 || storedDay === 1 ? storedDay : own.firstWeekDay;
  // The stored format is a locale code, so "fr" leads to "d/m/Y"; without one, the language
  // decides.
  const { dateFormat } = formatsOf(stored.dateFormat || langExtension);
  const { timeFormat } = formatsOf(stored.timeFormat || langExtension);
  return {
    langExtension,
    accordingLanguage:
      dateFormat === own.dateFormat && timeFormat === own.timeFormat && firstWeekDay === own.firstWeekDay,
    dateFormat,
    timeFormat,
    firstWeekDay,
    timeZone: stored.timeZone || defaultZone,
  };
}

/**
 * While the formats follow the language, its own code is stored for both, even where the tables
 * name another locale for the same pattern: "fr" stays "fr" and doesn't become "en-gb".
 */
export function settingsOf(choice: RegionalChoice): Partial<SettingValues> {
  const { accordingLanguage, langExtension } = choice;
  return {
    'webmail.lang': langExtension === 'en-us' || langExtension === 'en-gb' ? 'en' : langExtension,
    'webmail.timeZone': choice.timeZone,
    'webmail.timeFormat': accordingLanguage ? langExtension : TIME_FORMATS[choice.timeFormat],
    'webmail.dateFormat': accordingLanguage ? langExtension : DATE_FORMATS[choice.dateFormat],
    'webmail.langExtension': langExtension,
    'webmail.firstWeekDay': choice.firstWeekDay,
  };
}
