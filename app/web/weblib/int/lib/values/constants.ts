import { lib, reportCaught, reportInternal } from '../namespace.ts';
import { own, type Tree } from './tree.ts';

/** The text before the table in a translation file of the library's pages. */
const TRANSLATION_PREFIX = 'dedov.lib.t_translation = ';

/** The constants that an application's widgets share; they are set once. */
export function t_setSharedConstants(constants: Tree): void {
  if (lib._t_sharedConstants) {
    reportInternal('t_setSharedConstants() - Shared constants are already initialized', 'framework');
  }
  lib._t_sharedConstants = Object.assign(lib._t_sharedConstants ?? {}, constants);
}

/** One constant, or without a name all of them. */
export function t_getSharedConstants(name?: string, mustExist = true): unknown {
  const constants = lib._t_sharedConstants;
  if (!constants) reportInternal('t_getSharedConstants() - Shared constants are not initialized yet!');
  if (!constants || name === undefined) return constants;
  const value = own(constants, name);
  if (value === undefined && mustExist) {
    reportInternal(`t_getSharedConstants() - required constant "${name}" doesn't exist`);
  }
  return value;
}

/** The constants that depend on the server. */
export function t_setEngineConstants(constants: Tree): void {
  lib.t_engineConstants = Object.assign(lib.t_engineConstants ?? {}, constants);
}

/** Dialogs that are built afterwards have a help button, which calls the handler with its dialog. */
export function t_setHelpHandler(handler: (widget: object) => void): void {
  lib._t_helpHandler = handler;
}

export function t_getGeneratedId(): string {
  return lib._t_GENERATED_ID_PREFIX + lib._t_generatedIdCnt++;
}

/** Takes the table out of the text of a translation file. After a failure the earlier table stays. */
export function t_parseTranslations(text: string): void {
  try {
    const table = JSON.parse(text.slice(TRANSLATION_PREFIX.length, text.lastIndexOf('}') + 1));
    lib.t_translation = table;
    if (table.t_currentLanguage) t_setEngineConstants({ t_CURRENT_LANGUAGE: table.t_currentLanguage });
  } catch (error) {
    reportCaught('Internal error: Error during translation file parsing', 'tLib', error);
  }
}
