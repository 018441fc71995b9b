/*
 * Ties the developer tools of a window to two config flags. Opening them stores `true` and starts
 * two waits, one for the user closing them and one for debugging being disabled; whichever comes
 * first cancels the other. Only a close by the user stores `false`.
 */
import type { ShellWindow } from '../platform/Platform.ts';
import type { Services } from '../Services.ts';

export const DEVELOPER_TOOLS = 'devToolsOpened';
export const DEBUG_ENABLED = 'debug';

/** Keeps the main window's developer tools open across starts while debugging is enabled. Gives the function that ends it. */
export function openDevToolsIfToggled({ config, ipc, logger }: Services, window: ShellWindow): () => void {
  // Does nothing until the tools have been opened, so the function returned below can call it at
  // any time.
  let stopWaiting = (): unknown => undefined;

  const closedByUser = () => {
    logger.log('Closing dev tools, saving to config');
    // Without this the wait for `disablingDebug` would outlive the tools, and another would join
    // it at the next opening.
    stopWaiting();
    config.set(DEVELOPER_TOOLS, false);
  };
  const opened = () => {
    logger.log('DevTools opened, registering listeners');
    window.once('devToolsClosed', closedByUser);
    stopWaiting = ipc.receiveOnceInMain('disablingDebug', () => {
      logger.log('Disabled debugging, closing DevTools');
      // Must come before the closing, or that would count as the user's own and store `false`. As
      // it is, the flag stays `true` and the tools return at a start with debugging enabled.
      window.off('devToolsClosed', closedByUser);
      void window.setDevToolsOpened(false);
    });
    config.set(DEVELOPER_TOOLS, true);
  };

  // Registered before the tools are opened from the config, so that this opening sets up the same
  // listeners as one by the user.
  window.on('devToolsOpened', opened);
  if (config.get(DEBUG_ENABLED) === true && config.get(DEVELOPER_TOOLS) === true) void window.setDevToolsOpened(true);
  // Leaves the config as it is: ending the watch is not a wish to have the tools closed next time.
  return () => {
    window.off('devToolsOpened', opened).off('devToolsClosed', closedByUser);
    stopWaiting();
  };
}
