import type { CallResponse } from '../../api/calls/CallResponse.ts';
import { isRecord } from '../../api/calls/CallResponse.ts';
import type { RequestOptions } from '../../api/calls/RequestInFlight.ts';
import { tr } from '../../locale/translate.ts';
import type { Locator } from '../navigation/Locator.ts';
import type { AppInterface, SessionExpiredHandler } from '../start/AppInterface.ts';
import type { MsgImpl } from './Msg.ts';

export interface SessionEndParts {
  page: Window;
  hooks: Pick<AppInterface, 'changeLocation'>;
  locator: Pick<Locator, 'hash'>;
  msg(): Pick<MsgImpl, 'alert'>;
}

const LOGIN_PAGE = '/webmail/login/';

/** What happens when the user has logged out, or the server no longer knows the session. */
export class SessionEnd implements SessionExpiredHandler {
  /** Closes what mustn't outlive the session, such as notifications of the desktop. */
  readonly closing: (() => void)[] = [];

  #isAsking = false;

  constructor(private readonly parts: SessionEndParts) {}

  /** True takes the request over: it waits for the new login, and the caller with it. */
  callback(isLogout: boolean, response: CallResponse, request: RequestOptions): boolean {
    for (const close of this.closing) close();
    if (isLogout) {
      const { result } = response.decoded ?? {};
      const redirectUrl = isRecord(result) ? this.#address(result.redirectUrl) : undefined;
      if (redirectUrl) this.#goTo(redirectUrl);
      else this.parts.page.location.reload();
      return false;
    }
    response.stopErrorProcessing();
    const logoutURL = this.#address(response.decoded?.error?.data?.logoutURL);
    if (logoutURL) this.#goTo(logoutURL);
    else this.relogin(request);
    return true;
  }

  /** Asks for the password again; `done` lets the next end of a session ask anew. */
  askAgain = (_request: RequestOptions, _done: () => void): void => {
    const text = tr('Your session has expired', 'common');
    this.parts.msg().alert(text, tr('Please log in again.', 'common'), () => {
      this.#goTo(`${LOGIN_PAGE}?reason=expired${this.parts.locator.hash}`);
    });
  };

  /** However many requests meet the end of the session, the user is asked once. */
  private relogin(request: RequestOptions): void {
    if (this.#isAsking) return;
    this.#isAsking = true;
    this.askAgain(request, () => {
      this.#isAsking = false;
    });
  }

  /** There is nothing left to save: what isn't on the server has no session to go there. */
  #goTo(address: string): void {
    this.parts.page.onbeforeunload = null;
    this.parts.hooks.changeLocation(this.parts.page, address);
  }

  /** An address that came with an answer, if it leads to a page. */
  #address(text: unknown): string | undefined {
    if (typeof text !== 'string' || !text) return undefined;
    try {
      const { href, protocol } = new URL(text, this.parts.page.location.href);
      return /^https?:$/.test(protocol) ? href : undefined;
    } catch {
      return undefined;
    }
  }
}
