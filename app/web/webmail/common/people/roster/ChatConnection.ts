import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import * as api from '../../../api/api.ts';
import { socketImpl } from '../../../api/socket/chatSocket.ts';
import { appInterface } from '../../../frame/start/AppInterface.ts';
import { constants } from '../../../frame/start/constants.ts';
import { settings } from '../../../frame/start/SettingsManager.ts';
import { recallStatus, rememberStatus } from './rememberedStatus.ts';

export interface ChatConnectionEvents extends SourceEvents {
  connect: [];
  disconnect: [];
  /** The user's own status, as it is to be shown. */
  mystatus: [status: api.Status];
  /** The server has accepted the user's status: subscriptions may follow. */
  present: [];
}

/** What holds for one socket, and ends with it. */
interface Link {
  signOn?: { token: string | undefined; done: Promise<boolean> };
  isPresent?: boolean;
  isSubscribed?: boolean;
  retries?: number;
}

const FIRST_RETRY_DELAY = 5000;
const LONGEST_RETRY_DELAY = 300_000;

/** Signs the chat socket on and keeps the user's own status on the server, again after every reconnect. */
export class ChatConnection extends Source {
  declare readonly events: ChatConnectionEvents;

  #link: Link = {};
  #wasDisconnected = false;
  /** A socket stays open after a refusal, so no reconnect would bring the subscriptions, and no message would arrive. */
  readonly #retry = this.timer(() => void this.#sendRememberedStatus());
  /** The user's last choice while its answer is awaited, and what to go back to when it is refused. */
  #choice: { fallback: api.Status } | undefined;

  constructor() {
    super();
    socketImpl.onConnect = () => {
      this.fire('connect');
      if (this.#wasDisconnected && !this.destroyed) void this.refreshMyStatus();
    };
    socketImpl.onDisconnect = () => {
      this.#link = {};
      this.#retry.cancel();
      this.#wasDisconnected = true;
      this.fire('disconnect');
    };
  }

  /** One sign-on serves all callers. False when it was refused, unanswered or cut off; the next call tries anew. */
  signOn(): Promise<boolean> {
    const link = this.#link;
    const token = api.ajax.getToken();
    if (link.signOn && link.signOn.token === token) return link.signOn.done;
    const signOn = { token, done: withinTimeLimit(authenticate(token ?? '')) };
    link.signOn = signOn;
    void signOn.done.then((isDone) => {
      if (!isDone && link.signOn === signOn) link.signOn = undefined;
    });
    return signOn.done;
  }

  /** Sends the remembered status; false when the server hasn't taken it. */
  async refreshMyStatus(): Promise<boolean> {
    if (!settings.isIMEnabled()) return false;
    this.fire('mystatus', 'available');
    return this.#sendRememberedStatus();
  }

  /** Shows the status at once, and takes it back when the server refuses. */
  async setMyStatus(status: api.Status, shownBefore: api.Status): Promise<boolean> {
    const link = this.#link;
    const choice = { fallback: this.#choice?.fallback ?? recallStatus() };
    this.#choice = choice;
    this.fire('mystatus', status);
    rememberStatus(status);
    const isAccepted = await this.#send(link, () => status);
    if (this.#choice !== choice) {
      if (isAccepted && this.#choice) this.#choice.fallback = status;
      return isAccepted;
    }
    this.#choice = undefined;
    if (!isAccepted) rememberStatus(choice.fallback);
    const shown = isAccepted ? status : link.isPresent ? choice.fallback : shownBefore;
    if (link === this.#link) this.fire('mystatus', shown);
    return isAccepted;
  }

  /** True once for each socket, as soon as the user is present on it. */
  claimSubscription(): boolean {
    const link = this.#link;
    if (!link.isPresent || link.isSubscribed) return false;
    return (link.isSubscribed = true);
  }

  /** After a refused subscription: `present` is raised again later. Does nothing once the socket has closed. */
  releaseSubscription(): void {
    if (!this.#link.isSubscribed) return;
    this.#link.isSubscribed = false;
    this.#retryLater();
  }

  async #sendRememberedStatus(): Promise<boolean> {
    const link = this.#link;
    // read late: the user may choose while the socket signs on
    const isAccepted = await this.#send(link, recallStatus);
    if (link !== this.#link || this.destroyed) return isAccepted;
    this.fire('mystatus', isAccepted ? recallStatus() : 'invisible');
    if (!isAccepted) this.#retryLater();
    return isAccepted;
  }

  #retryLater(): void {
    if (this.#retry.isPending) return;
    const { retries = 0 } = this.#link;
    this.#link.retries = retries + 1;
    this.#retry.start(Math.min(FIRST_RETRY_DELAY * 2 ** retries, LONGEST_RETRY_DELAY));
  }

  async #send(link: Link, status: () => api.Status): Promise<boolean> {
    if (!(await this.signOn()) || link !== this.#link) return false;
    const { ok } = await api.attempt(api.im.setPresence({ status: status(), text: 'Webmail' }));
    if (!ok) return false;
    link.isPresent = true;
    this.fire('present');
    return true;
  }
}

/** A host may never call back. */
function withinTimeLimit(isDone: Promise<boolean>): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(false), constants.REQUEST_TIMEOUT);
    isDone.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** A host may sign on in its own way, and calls back when the socket can take calls. */
async function authenticate(xtoken: string): Promise<boolean> {
  const defaultFn = async () => (await api.attempt(api.im.authenticate({ xtoken }))).ok;
  return (await appInterface.authenticateWebSocket({ defaultFn })) !== false;
}
