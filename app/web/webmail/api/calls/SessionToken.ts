/** Where the cookies of the page are kept; a test brings its own. */
export interface CookieJar {
  cookie: string;
}

const TOKEN_COOKIE_NAME = 'TOKEN_QUORVEL_WEBMAIL';
const TOKEN = new RegExp(`(?:^|;)\\s*${TOKEN_COOKIE_NAME}=([a-z0-9-]+)`, 'i');

/** The session's token lies in a cookie, which all windows share and which scripts may read. */
export class SessionToken {
  readonly #jar: CookieJar;
  readonly #isSecure: boolean;

  constructor(jar: CookieJar, isSecure: boolean) {
    this.#jar = jar;
    this.#isSecure = isSecure;
  }

  get(): string | undefined {
    return TOKEN.exec(this.#jar.cookie)?.[1];
  }

  set(token: string): void {
    this.#jar.cookie = `${TOKEN_COOKIE_NAME}=${token};path=/${this.#isSecure ? '; secure' : ''}`;
  }
}
