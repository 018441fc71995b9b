import type { Platform } from './platform/Platform.ts';

export const DEVELOPMENT_PORT = '8315';

export interface DebuggingDecision {
  /** What the engine is to open; null for none. */
  port: string | null;
  /** For the log. */
  reason: string;
}

/** An open debugging port lets any local program act as the signed-in user, so only a development run gets one unasked. */
export const RemoteDebugging = {
  apply({ argv, isPackaged }: Pick<Platform, 'argv' | 'isPackaged'>): DebuggingDecision {
    // a crafted link can smuggle further arguments into the line that starts the program
    const options = argv.some((argument) => /mailto|^--mapi$/i.test(argument)) ? [] : argv;
    const port = options.map((option) => /^--remote-debugging-port=(\d{1,5})$/.exec(option)?.[1]).find(Boolean);
    if (port) return { port, reason: `set on the command line (--remote-debugging-port=${port})` };
    if (options.includes('--remote-debugging-pipe')) {
      return { port: null, reason: 'set on the command line (--remote-debugging-pipe)' };
    }
    if (isPackaged) return { port: null, reason: 'not opened (installed client)' };
    if (!options.includes('--dev')) return { port: null, reason: 'not opened (no development run)' };
    return { port: DEVELOPMENT_PORT, reason: `${DEVELOPMENT_PORT} (development run)` };
  },
};
