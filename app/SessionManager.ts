/*
 * Asks the main window for its cookies anew at every call and picks the two of the login session
 * by name, so nothing here can go stale.
 */
import type { AppWindow } from './AppWindow.ts';
import type { Logger } from './Logger.ts';

const COOKIES = { session: 'SESSION_QUORVEL_WEBMAIL', token: 'TOKEN_QUORVEL_WEBMAIL' };

/** Reads the cookies of the login session. */
export class SessionManager {
  readonly #appWindow: AppWindow;
  readonly #logger: Logger;

  constructor(appWindow: AppWindow, logger: Logger) {
    this.#appWindow = appWindow;
    this.#logger = logger;
  }

  /** Null while the main window has no page. */
  async getSession(): Promise<{ session?: string; token?: string } | null> {
    this.#logger.log('SessionManager.getSession');
    const cookies = await this.#appWindow.window?.getCookies();
    if (!cookies) return null;
    const found = cookies.filter(({ name }) => Object.values(COOKIES).includes(name));
    // Names only: the values would let a reader of the log use the session.
    this.#logger.log(`SessionManager.getSession: found ${found.map(({ name }) => name).join(', ') || 'no cookie'}`);
    // A missing cookie leaves its field undefined, so the result can be an object without either
    // value.
    const find = (name: string) => found.find((cookie) => cookie.name === name)?.value;
    return { session: find(COOKIES.session), token: find(COOKIES.token) };
  }
}
