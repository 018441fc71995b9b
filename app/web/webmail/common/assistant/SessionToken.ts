import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { attempt, Server } from '../../api/api.ts';
import { constants } from '../../frame/start/constants.ts';
import { textOf } from './replies.ts';

export interface AuthInfo {
  token: string;
  /** Milliseconds since 1970, by the client's clock. */
  expiresAt: number;
}

export interface SessionTokenEvents extends SourceEvents {
  /** A new token has come. */
  token: [];
}

const DEFAULT_SESSION_TOKEN_TTL_MS = 13 * constants.oneDayMilliseconds;
const SESSION_TOKEN_WAIT_ATTEMPTS = 5;
const SESSION_TOKEN_WAIT_MS = 2000;

/** The user's token for the assistant's service. It is held in memory only, and is never logged. */
export class SessionToken extends Source {
  declare readonly events: SessionTokenEvents;

  #auth: AuthInfo | undefined;
  #loading: Promise<string | null> | undefined;
  #waiting: Promise<string | null> | undefined;
  /** Ends the loads and the wait that began before `clear`. */
  #ending = new AbortController();

  getAuthInfo(): AuthInfo | null {
    return this.#auth && Date.now() < this.#auth.expiresAt ? this.#auth : null;
  }

  getToken(): string | null {
    return this.getAuthInfo()?.token ?? null;
  }

  hasValidToken(): boolean {
    return this.getAuthInfo() !== null;
  }

  /** The valid token, loaded if need be; callers at the same time share one request. */
  async ensureSessionToken(): Promise<string | null> {
    return this.getToken() ?? (this.#loading ??= this.#loadSessionToken(this.#ending.signal));
  }

  /** The same with a few more attempts, for a server that has no token yet just after the login. */
  async waitForSessionToken(): Promise<string | null> {
    return this.getToken() ?? (this.#waiting ??= this.#retry(this.#ending.signal));
  }

  clear(): void {
    this.#ending.abort();
    this.#ending = new AbortController();
    this.#auth = undefined;
    this.#loading = undefined;
    this.#waiting = undefined;
  }

  async #loadSessionToken(signal: AbortSignal): Promise<string | null> {
    const { result } = await attempt(Server.getOstrelSessionToken({ quiet: true, signal }));
    if (signal.aborted) return null;
    const token = textOf(result?.token);
    const seconds = result?.expiresInSeconds;
    const life = typeof seconds === 'number' && seconds > 0 ? seconds * 1000 : DEFAULT_SESSION_TOKEN_TTL_MS;
    this.#auth = token ? { token, expiresAt: Date.now() + life } : undefined;
    this.#loading = undefined;
    if (token) this.fire('token');
    return token || null;
  }

  async #retry(signal: AbortSignal): Promise<string | null> {
    for (let attempts = 1; !signal.aborted; attempts++) {
      const token = await this.ensureSessionToken();
      if (signal.aborted) break;
      if (token || attempts === SESSION_TOKEN_WAIT_ATTEMPTS) {
        this.#waiting = undefined;
        return token;
      }
      await new Promise((done) => {
        this.after(SESSION_TOKEN_WAIT_MS, () => done(undefined));
        signal.addEventListener('abort', done, { once: true });
      });
    }
    return null;
  }
}
