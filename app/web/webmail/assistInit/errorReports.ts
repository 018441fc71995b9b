// An uncaught error, and whatever reaches `reportFault`, opens an error report; a `CallFailure` and missing code don't.
// This part is in the start script, and only keeps early errors; the reporter (`weblib/int/webAssist/`) comes after the
// first screen, and uses nothing of `ui`, because that may be what has failed.

import { setEnvironment } from '../../ui/environment.ts';
import type { WebAssist } from '../../weblib/int/webAssist/WebAssist.ts';
import { CallFailure } from '../api/calls/CallFailure.ts';
import { isMissingCode } from '../frame/application/missingCode.ts';
import { locatorServices } from '../frame/navigation/navigation.ts';
import { constants } from '../frame/start/constants.ts';

/** Where the user is, for reports; `dedov.wm.assist` to other scripts. */
export const assist = {
  activeModule: undefined as string | undefined,
  previousModule: undefined as string | undefined,
  action: undefined as string | undefined,
  setModule(moduleId: string | undefined, action: string | undefined): void {
    Object.assign(assist, { previousModule: assist.activeModule, activeModule: moduleId, action });
  },
};

type Uncaught = Parameters<WebAssist['t_onErrorHandler']>;

/** More than the first, which may turn out to be that of a browser extension. */
const KEPT_ERRORS = 5;

const early: Uncaught[] = [];
let isOn = false;
let reporter: WebAssist | undefined;

/** Failed calls and code that couldn't be loaded are no faults of the client, and are shown to the user elsewhere. */
export const isExpected = (error: unknown): boolean => error instanceof CallFailure || isMissingCode(error);

/** Without the server's consent no error is reported. */
export function watchErrors(): void {
  isOn = constants.IS_WEBASSIST_ENABLED === true;
  if (!isOn) {
    window.onerror ??= () => undefined; // without any, a fault of the translator throws and could blank a view
    return;
  }
  locatorServices.setModule = assist.setModule;
  window.onerror = (...uncaught) => {
    if (early.length < KEPT_ERRORS) early.push(uncaught);
    loadReporter().catch(() => undefined); // the browser has logged the error, and the next one tries again
  };
  setEnvironment({
    // not thrown, because that would keep the other listeners of an event from running
    unhandledException: (error) =>
      isExpected(error) ? console.warn(error) : reportError(reporter?.buildException(error) ?? error),
  });
}

/** Nothing while reporting is off. */
export async function loadReporter(): Promise<WebAssist | undefined> {
  if (!isOn) return undefined;
  const { assistInit } = await import('./assistInit.ts');
  reporter ??= assistInit();
  for (const [message, url, line, column, error] of early.splice(0))
    reporter.t_onErrorHandler(message, url, line, column, isExpected(error) ? error : reporter.buildException(error));
  return reporter;
}
