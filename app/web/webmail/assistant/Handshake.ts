import { Source, type SourceEvents } from '../../ui/Source.ts';
import { isRecord } from '../api/calls/CallResponse.ts';
import type { OstrelClient } from '../common/assistant/OstrelClient.ts';
import { textOf } from '../common/assistant/replies.ts';
import type { SessionToken } from '../common/assistant/SessionToken.ts';
import { tr } from '../locale/translate.ts';
import { userRecord } from './userRecord.ts';

/** The frame that holds the service's application. */
export interface FramePort {
  load(): void;
  blank(): void;
  post(message: object): void;
}

export interface HandshakeClient extends Pick<OstrelClient, 'refreshLabelsAfterChange'> {
  session: Pick<SessionToken, 'ensureSessionToken' | 'getAuthInfo'>;
}

export interface HandshakeEvents extends SourceEvents {
  /** `error` or `hasContent` may have changed. */
  change: [];
}

// times in milliseconds
const AUTH_RETRY_INTERVAL = 3000;
const MAX_AUTH_RETRIES = 15;
const RELOAD_AFTER_NO_READY_MS = 21_000;
const IFRAME_LOAD_TIMEOUT = 30_000;
const RECOVERY_RETRY_INTERVAL = 15_000;
const MAX_RECOVERY_RETRIES = 8;
const LOGOUT_ACK_TIMEOUT_MS = 500;

/**
 * Signs the user in to the embedded application: it says that it is ready, gets the token, and acknowledges. Timers
 * repeat what gets no answer, end in an error, and then reload the hidden frame a few times.
 */
export class Handshake extends Source {
  declare readonly events: HandshakeEvents;

  readonly #frame: FramePort;
  readonly #client: HandshakeClient;
  readonly #retryTimer = this.timer(() => this.#retry());
  readonly #recoveryTimer = this.timer(() => this.#recover());
  readonly #loadTimeout = this.timer(() => {
    this.#showError(
      tr('Ostrel is taking too long to load. Please check your network connection and try again.', 'ostrel'),
    );
  });
  readonly #logoutTimer = this.timer(() => this.#frame.blank());
  #isSignedOut = true;
  #isLoaded = false;
  /** May come before the frame's load event. */
  #isReady = false;
  #isAcknowledged = false;
  #hasReloadedForConnect = false;
  #retries = 0;
  #recoveries = 0;
  #error: string | undefined;

  constructor(frame: FramePort, client: HandshakeClient) {
    super();
    this.#frame = frame;
    this.#client = client;
  }

  get error(): string | undefined {
    return this.#error;
  }

  get hasContent(): boolean {
    return this.#isLoaded || this.#isReady;
  }

  /** The user has come to the module. An application that is signed in keeps its state. */
  reloadWithAuth(): void {
    const isRunning = !this.#isSignedOut && !this.#error;
    if (isRunning && !this.#isLoaded) return;
    if (!isRunning || !this.#isAcknowledged) {
      this.restart();
      return;
    }
    this.#isAcknowledged = false;
    this.#startRetries();
    void this.#sendAuth();
  }

  restart(): void {
    this.#settle(undefined);
    this.#logoutTimer.cancel();
    this.#isSignedOut = false;
    this.#reloadDocument();
    this.#loadTimeout.restart(IFRAME_LOAD_TIMEOUT);
    this.#startRetries();
  }

  resetForLogout(): void {
    if (this.#isSignedOut) return;
    const isLive = this.#isReady;
    this.#isSignedOut = true;
    this.#isLoaded = false;
    this.#isReady = false;
    this.#settle(undefined);
    if (isLive) {
      this.#frame.post({ type: 'OSTREL_LOGOUT' });
      this.#logoutTimer.restart(LOGOUT_ACK_TIMEOUT_MS);
    } else this.#frame.blank();
  }

  frameLoaded(): void {
    if (this.#isSignedOut) return;
    this.#isLoaded = true;
    this.#loadTimeout.cancel();
    this.fire('change');
  }

  frameFailed(): void {
    if (this.#isSignedOut) return;
    this.#showError(tr('Unable to load Ostrel. The service may be unavailable or there is a network issue.', 'ostrel'));
  }

  /** A message whose sender has been checked; its content hasn't. */
  receive(message: unknown): void {
    if (!isRecord(message)) return;
    if (message.type === 'OSTREL_LOGOUT_ACK') this.#logoutTimer.flush();
    if (this.#isSignedOut) return;
    switch (message.type) {
      case 'OSTREL_READY':
        this.#isReady = true;
        this.#loadTimeout.cancel();
        this.fire('change');
        void this.#sendAuth();
        break;
      case 'OSTREL_AUTH_REQUIRED':
        void this.#sendAuth();
        break;
      case 'OSTREL_AUTH_ACK':
        if (message.success !== true) break;
        this.#settle(undefined);
        this.#isAcknowledged = true;
        break;
      case 'OSTREL_ERROR':
        this.#showError(textOf(message.message) || tr('An error occurred in Ostrel. Please try again.', 'ostrel'));
        break;
      case 'OSTREL_DRAFT_SENT':
      case 'OSTREL_LABEL_UPDATED':
        this.#client.refreshLabelsAfterChange({
          messageId: textOf(message.messageId),
          fullMessageId: textOf(message.fullMessageId),
        });
    }
  }

  /** Without a token nothing is sent; the next retry asks for one again. */
  async #sendAuth(): Promise<void> {
    const { session } = this.#client;
    if (!session.getAuthInfo()) await session.ensureSessionToken();
    const auth = session.getAuthInfo();
    if (auth && !this.#isSignedOut)
      this.#frame.post({ type: 'OSTREL_AUTH', authData: { ...auth, user: userRecord() } });
  }

  #startRetries(): void {
    this.#retries = 0;
    this.#hasReloadedForConnect = false;
    this.#retryTimer.restart(AUTH_RETRY_INTERVAL);
  }

  #retry(): void {
    if (++this.#retries > MAX_AUTH_RETRIES) {
      this.#showError(this.#reasonToGiveUp());
      return;
    }
    this.#retryTimer.restart(AUTH_RETRY_INTERVAL);
    const isOverdue = this.#retries * AUTH_RETRY_INTERVAL >= RELOAD_AFTER_NO_READY_MS;
    if (this.#isReady) void this.#sendAuth();
    else if (this.#isLoaded && isOverdue && !this.#hasReloadedForConnect) {
      this.#hasReloadedForConnect = true;
      this.#reloadDocument();
    }
  }

  #reasonToGiveUp(): string {
    if (this.#isReady) {
      return tr(
        'Unable to authenticate with Ostrel. The service may be temporarily unavailable. Please try again later.',
        'ostrel',
      );
    }
    // a service that refuses to be framed gives a page that loads but never answers
    return this.#isLoaded
      ? tr(
          'This webmail address is not authorized to show Ostrel. Open webmail from your organization’s registered (primary) address; if you are already using it, the service may be temporarily unavailable. Please try again later.',
          'ostrel',
        )
      : tr('Unable to connect to Ostrel. Please check your network connection and try again.', 'ostrel');
  }

  /** A further error during the recovery doesn't give it new attempts. */
  #showError(message: string): void {
    if (!this.#error) {
      this.#recoveries = 0;
      this.#recoveryTimer.restart(RECOVERY_RETRY_INTERVAL);
    }
    this.#settle(message);
  }

  #recover(): void {
    if (++this.#recoveries < MAX_RECOVERY_RETRIES) this.#recoveryTimer.restart(RECOVERY_RETRY_INTERVAL);
    this.#reloadDocument();
  }

  /** Ends the present attempt to sign in, with an error or without. */
  #settle(error: string | undefined): void {
    this.#error = error;
    this.#isAcknowledged = false;
    this.#retryTimer.cancel();
    this.#loadTimeout.cancel();
    if (!error) this.#recoveryTimer.cancel();
    this.fire('change');
  }

  #reloadDocument(): void {
    this.#isLoaded = false;
    this.#isReady = false;
    this.#frame.load();
    this.fire('change');
  }
}
