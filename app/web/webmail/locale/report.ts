import { lib } from './namespace.ts';

interface Page {
  onerror?: ((message: string, source: string, line: string | number) => unknown) | null;
  location?: { protocol: string; host: string };
  t_webAssist?: { t_callStack?: string };
}

/**
 * Hands a fault to the page's handler for uncaught errors, where the error reporter listens. Without a handler it
 * throws, so that no fault passes unseen.
 */
export function t_reportError(message: string, source: string, line: string | number = 'N/A', stack?: string): void {
  const page = globalThis as Page; // the same globals, as far as this function needs them; the shell lacks some
  if (page.t_webAssist && stack) page.t_webAssist.t_callStack = stack;
  if (!page.onerror) throw new Error(`${message} [${source}:${line}]`);
  const file = source.endsWith('.js') ? source : `${source}.js`;
  page.onerror(message, `${page.location?.protocol ?? ''}//${page.location?.host ?? ''}/${file}`, line);
}

/** Reports through the host's own reporter where it brings one. */
export function report(message: string, source: string): void {
  (lib.t_reportError ?? t_reportError)(message, source);
}
