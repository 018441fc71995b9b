import { Source } from '../../../../ui/Source.ts';
import { ajax, Session } from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import { ErrorCodeSessionExpired } from '../../../api/catalogue/consts.ts';
import { constants } from '../../start/constants.ts';

/** How often the cookie is looked at. */
const PERIOD = 5000;

/**
 * Notices that the user has signed in again elsewhere, as in another tab: all windows share the cookie with the
 * session's token. The cookie also changes when the user opens the login page, logs out, or signs in under another
 * name; so the server is asked whose session it is.
 */
export class SessionWatch extends Source {
  /** Ends with the first look: the user may have signed in again before this window has met the end of the session. */
  readonly firstLook: Promise<void>;
  #isAsking = false;
  #refused: string | undefined;
  readonly #renewed: (token: string) => void;

  /** `refused` is the token that the server no longer takes. */
  constructor(refused: string | undefined, renewed: (token: string) => void) {
    super();
    this.#refused = refused;
    this.#renewed = renewed;
    this.every(PERIOD, () => void this.look());
    // the timers of a window in the background may rest for a minute
    this.listen(document, 'visibilitychange', () => this.look());
    this.firstLook = this.look();
  }

  async look(): Promise<void> {
    const token = ajax.getToken();
    if (!token || token === this.#refused || this.#isAsking) return;
    this.#isAsking = true;
    const user = await whoIsSignedIn();
    this.#isAsking = false;
    // without an answer, or with a newer cookie, the next look decides
    if (this.destroyed || user === undefined || token !== ajax.getToken()) return;
    if (user && user === constants.userDetails?.id) this.#renewed(token);
    else this.#refused = token;
  }
}

/** The user's id; null when the cookie belongs to no session; undefined when the server didn't answer. */
async function whoIsSignedIn(): Promise<string | null | undefined> {
  const { ok, result, errors } = await attempt(Session.whoAmI({ asksWhoIsSignedIn: true, quiet: true }));
  if (ok) return result.userDetails?.id ?? null;
  return errors.some(({ code }) => code === ErrorCodeSessionExpired) ? null : undefined;
}
