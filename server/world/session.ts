import { randomBytes, randomUUID } from 'node:crypto';
import type { Account } from './account.ts';
import type { MailContent } from './mail.ts';

export interface Upload {
  id: string;
  name: string;
  contentType: string;
  content: Uint8Array;
  /** The mail that a message file holds. */
  mail?: MailContent;
  /** The mailbox that the client has named for it. */
  targetUser?: string;
}

/** One signed-in client. */
export class Session {
  /** What the client sends with every call. */
  readonly token = randomUUID();
  /** What opens pages and downloads; scripts never see it. */
  readonly secret = randomBytes(24).toString('hex');
  readonly uploads = new Map<string, Upload>();
  readonly #end = new AbortController();
  /** Aborts when the session ends. */
  readonly ended = this.#end.signal;
  /** The requests for changes that wait for this session. */
  readonly #polls = new Set<AbortController>();
  /** The password was right, and the code of the second factor is still missing. */
  owesCode = false;
  /** The password with which the user has signed in. */
  readonly loginPassword: string;
  #isOpen = true;

  /** @param isSide a test acts through it; no client will ever end it */
  constructor(
    readonly account: Account,
    readonly isSide = false,
  ) {
    this.loginPassword = account.data.password;
  }

  /** A request for changes that `endPolls`, the end of the session or the caller can end. */
  newPoll(): AbortController {
    const poll = new AbortController();
    if (this.#isOpen) this.#polls.add(poll);
    else poll.abort();
    poll.signal.addEventListener('abort', () => this.#polls.delete(poll), { once: true });
    return poll;
  }

  endPolls(): void {
    for (const poll of [...this.#polls]) poll.abort();
  }

  close(): void {
    this.#isOpen = false;
    this.endPolls();
    this.uploads.clear();
    this.#end.abort();
  }

  keep(upload: Omit<Upload, 'id'>): Upload {
    const kept = { id: randomBytes(16).toString('hex'), ...upload };
    this.uploads.set(kept.id, kept);
    return kept;
  }
}

export class Sessions {
  readonly #byToken = new Map<string, Session>();
  readonly #bySecret = new Map<string, Session>();
  /** Where clients of an expired session are to go, by the token that they still send. */
  readonly #logoutUrls = new Map<string, string>();

  open(account: Account, isSide = false): Session {
    const session = new Session(account, isSide);
    this.#byToken.set(session.token, session);
    this.#bySecret.set(session.secret, session);
    return session;
  }

  withToken(token: string | undefined): Session | undefined {
    const session = this.#byToken.get(token ?? '');
    return session?.owesCode ? undefined : session;
  }

  /** The session of a user between password and code, which allows the second step only. */
  owingCode(token: string | undefined): Session | undefined {
    const session = this.#byToken.get(token ?? '');
    return session?.owesCode ? session : undefined;
  }

  withSecret(secret: string | undefined): Session | undefined {
    const session = this.#bySecret.get(secret ?? '');
    return session?.owesCode ? undefined : session;
  }

  logoutUrlOf(token: string | undefined): string | undefined {
    return token === undefined ? undefined : this.#logoutUrls.get(token);
  }

  close(session: Session, logoutUrl?: string): void {
    this.#byToken.delete(session.token);
    this.#bySecret.delete(session.secret);
    if (logoutUrl) this.#logoutUrls.set(session.token, logoutUrl);
    session.close();
  }

  of(account: Account): Session[] {
    return [...this.#byToken.values()].filter((session) => session.account === account);
  }

  closeAll(): void {
    for (const session of [...this.#byToken.values()]) this.close(session);
  }
}
