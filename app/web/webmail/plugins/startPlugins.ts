/*
 * Sets up the global names that plug-in scripts rely on, then loads the scripts. Publishing has to
 * come first, because a script runs as soon as it arrives and may use these names at once. The
 * returned promise ends with the loading or after `PATIENCE`, whichever is sooner.
 */
import { T_TouchController } from '../../ui/touch/T_TouchController.ts';
import { publishForPlugins } from '../frame/application/globalNames.ts';
import { constants } from '../frame/start/constants.ts';
import { t_getCalculatedLanguage, t_getSupportedLanguages, t_setSupportedLanguages } from '../locale/language.ts';
import { lib } from '../locale/namespace.ts';
import { _t_createEngPluralText, t_getGrammarCategory } from '../locale/plural.ts';
import { t_reportError } from '../locale/report.ts';
import { t_htmlEncode, t_tr } from '../locale/translate.ts';
import { type ExceptionBuilder, Plugins } from './Plugins.ts';
import { Version } from './Version.ts';

/** How long the first screen waits for the scripts, in ms. A later one misses the components that are made by then. */
const PATIENCE = 1000;

/** Publishes what plug-ins build on, and loads them. */
export async function startPlugins(reporter: ExceptionBuilder | undefined): Promise<void> {
  // Without a product version, plug-ins see 0.0, which compares as earlier than any real one.
  const { displayNumber = '0', build = 0 } = constants.productVersion ?? {};
  const plugins = new Plugins(new Version(`${displayNumber}.${build}`), reporter);
  const abstractMethodNotImplemented = () => undefined;
  publishForPlugins(
    { Constants: constants, abstractMethodNotImplemented },
    { plugins: { Plugins: plugins }, qel: { abstractFn: abstractMethodNotImplemented } },
  );
  Object.assign(globalThis, { t_tr });
  // An existing `t_translation` is kept; otherwise it becomes a second name for `lib.translation`.
  Object.assign(lib, {
    t_translation: lib.t_translation ?? lib.translation,
    t_tr,
    t_htmlEncode,
    t_reportError,
    t_getGrammarCategory,
    t_getCalculatedLanguage,
    t_getSupportedLanguages,
    t_setSupportedLanguages,
    _t_createEngPluralText,
    T_TouchController,
  });
  // Losing the race cancels nothing: a late script still runs, and can register for components
  // made afterwards.
  await Promise.race([plugins.load(constants.plugins ?? []), new Promise((end) => setTimeout(end, PATIENCE))]);
}
