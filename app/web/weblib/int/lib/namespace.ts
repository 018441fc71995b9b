import { type Library, lib as shared } from '../../../webmail/locale/namespace.ts';
import type { BrowserFlags } from './start/flags.ts';
import type * as start from './start/operations.ts';
import type { LibraryState } from './start/state.ts';
import type * as wrapper from './wrapper/operations.ts';

/**
 * `dedov.lib`, the library's published interface. Two scripts fill it, `tLib.js` and `wrapper.js`, and they share
 * state through this object only. Pages are written against these names, so private ones keep their underscore.
 */
export type Lib = Omit<Library, 't_htmlEncode' | 't_reportError' | 't_engineConstants'> &
  LibraryState &
  BrowserFlags &
  typeof start &
  typeof wrapper;

// the translator has created the object; the two scripts add the rest
export const lib = shared as Lib;

/** Reports a fault of the program, not of the user or the server. Throws on a page without an error handler. */
export function reportInternal(message: string, source = 'tLib'): void {
  lib.t_reportError(`Internal error: ${message}`, source);
}

/** Reports a caught exception with its line and call stack. */
export function reportCaught(message: string, source: string, error: unknown): void {
  const stack = error instanceof Error ? error.stack : undefined;
  const line = /:(\d+):\d+\)?$/m.exec(stack ?? '')?.[1];
  lib.t_reportError(message, source, line === undefined ? undefined : Number(line), stack);
}
