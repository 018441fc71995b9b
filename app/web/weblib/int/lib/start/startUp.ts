import { Timer } from '../../../../ui/timers.ts';
import { lib } from '../namespace.ts';
import { _t_printHelp, _t_processUrlArgs } from './buildDescription.ts';
import { _t_setBrowserIdFlags, _t_setSystemIdFlags } from './flags.ts';
import { t_loadCss, t_loadJs } from './loader.ts';

const POLL_INTERVAL = 100;
const SLOW_MACHINE = 500; // milliseconds of set-up work
// a pattern, because the build writes its hash over the plain word wherever that stands
const UNBUILT = /v=BUILD[_]HASH/;

const poll = new Timer(_t_doAfterLoad);

/** Finds the library's own address, and requests the rest of it. */
export function _t_init(): void {
  // a page that loads the files by other means sets this before the library runs
  const { dedov } = globalThis as { dedov?: { skipLibraryLoad?: boolean } };
  const skipsLoad = dedov?.skipLibraryLoad === true;
  delete dedov?.skipLibraryLoad;

  findOwnScript();
  _t_processUrlArgs();
  if (UNBUILT.test(lib._t_dedovLibraryQuery)) _t_printHelp();
  _t_setBrowserIdFlags();
  _t_setSystemIdFlags();
  lib._t_headElement = document.head;
  if (skipsLoad) return;
  t_loadCss('tLib.css');
  t_loadJs(lib._t_debugMode ? 'debug/wrapper.js' : 'wrapper.js');
  _t_doAfterLoad();
  addEventListener('load', () => poll.isPending && poll.restart(0)); // spares the rest of the interval
}

/** Waits for the widget classes and the page, finishes the set-up, and starts the application. */
export function _t_doAfterLoad(): void {
  // only a complete page has its style sheets, without which grids would measure their rows wrongly
  if (!lib.t_ui || document.readyState !== 'complete') {
    poll.restart(POLL_INTERVAL);
    return;
  }
  if (lib.t_isIPadCompatible) lib._t_iPadAdapter();
  lib._t_initFramework();
  if (lib._t_debugMode) for (const run of lib._t_executionStack.t_afterLoad) run();

  const started = performance.now();
  addEventListener('resize', () => lib._t_onWindowResize());
  lib._t_initMsgBoxManager();
  lib.t_ui.t_init();
  lib._t_createScrollerElement();
  lib.t_browserSpeed = Math.round(performance.now() - started);
  lib.t_isSlowMachine = lib.t_browserSpeed > SLOW_MACHINE;

  lib.t_libraryLoaded = true;
  lib.t_onReady?.();
}

function findOwnScript(): void {
  for (const { src } of document.scripts) {
    const name = /\btLib\.js\b/.exec(src);
    if (!name) continue;
    lib.t_dedovLibraryRoot = src.slice(0, name.index); // the browser has made it absolute
    lib._t_dedovLibraryQuery = /\?.*/.exec(src)?.[0] ?? '';
    if (lib._t_dedovLibraryQuery.includes('t_debug')) lib._t_debugMode = true;
    return;
  }
}
