// The reporter as a classic script, for pages that load it ahead of their own and start it with `t_webAssist.t_init`.
import { publishWebAssist } from './WebAssist.ts';

const reporter = publishWebAssist();

// browsers don't call the error hook for promises
addEventListener('unhandledrejection', (event) => {
  if (event.defaultPrevented || window.onerror !== reporter.t_onErrorHandler) return;
  event.preventDefault();
  reportError(reporter.buildException(event.reason));
});
