// When the session ends, the transport (`api/calls/Ajax.ts`) keeps the refused requests, and those that the user's last
// actions still cause. The dialog for the new login (`frame/notices/relogin/`) opens in each window; a login in one
// closes it in all, by the shared cookie or by a message between the windows, and the kept requests are sent again. A
// window never uses another user's session: if someone else signs in in the same browser, the requests stay where they
// are.

import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type { CallResponse } from '../../api/calls/CallResponse.ts';
import { isRecord } from '../../api/calls/CallResponse.ts';
import type { RequestOptions } from '../../api/calls/RequestInFlight.ts';
import type { AppInterface, SessionExpiredHandler } from '../start/AppInterface.ts';

export interface SessionEndParts {
  page: Window;
  hooks: Pick<AppInterface, 'changeLocation'>;
  /** Asks for the password again; `done` lets the next end of a session ask anew. */
  askForPassword(request: RequestOptions, done: () => void): void;
}

export interface SessionEndEvents extends SourceEvents {
  /** For what mustn't outlive the session, such as notifications of the desktop. */
  end: [isLogout: boolean];
}

/** What happens when the user has logged out, or the server no longer knows the session. */
export class SessionEnd extends Source implements SessionExpiredHandler {
  declare readonly events: SessionEndEvents;

  #isAsking = false;
  readonly #parts: SessionEndParts;

  constructor(parts: SessionEndParts) {
    super();
    this.#parts = parts;
  }

  /** True takes the request over: it waits for the new login, and the caller with it. */
  callback(isLogout: boolean, response: CallResponse, request: RequestOptions): boolean {
    this.fire('end', isLogout);
    if (isLogout) {
      const { result } = response.decoded ?? {};
      this.#goTo(isRecord(result) ? this.#address(result.redirectUrl) : undefined);
      return false;
    }
    response.stopErrorProcessing();
    const logoutURL = this.#address(response.decoded?.error?.data?.logoutURL);
    if (logoutURL) this.#goTo(logoutURL);
    else this.#relogin(request);
    return true;
  }

  /** However many requests meet the end of the session, the user is asked once. */
  #relogin(request: RequestOptions): void {
    if (this.#isAsking) return;
    this.#isAsking = true;
    this.#parts.askForPassword(request, () => {
      this.#isAsking = false;
    });
  }

  /**
   * Without an address the page starts anew, which leads to the login. The user isn't asked whether to leave:
   * without a session nothing can be saved, and nothing in the window would work.
   */
  #goTo(address: string | undefined): void {
    const { hooks, page } = this.#parts;
    page.onbeforeunload = null;
    if (address) hooks.changeLocation(page, address);
    else page.location.reload();
  }

  /** An address that came with an answer, if it leads to a page. */
  #address(text: unknown): string | undefined {
    if (typeof text !== 'string' || !text) return undefined;
    try {
      const { href, protocol } = new URL(text, this.#parts.page.location.href);
      return /^https?:$/.test(protocol) ? href : undefined;
    } catch {
      return undefined;
    }
  }
}
