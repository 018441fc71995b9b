import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import * as api from '../../../api/api.ts';
import { appInterface } from '../../../frame/start/AppInterface.ts';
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
}

/** Signs the chat socket on and keeps the user's own status on the server, again after every reconnect. */
export class ChatConnection extends Source {
  declare readonly events: ChatConnectionEvents;

  #link: Link = {};
  #wasDisconnected = false;
  /** The user's last choice while its answer is awaited, and what to go back to when it is refused. */
  #choice: { fallback: api.Status } | undefined;

  constructor() {
    super();
    api.socketImpl.onConnect = () => {
      this.fire('connect');
      if (this.#wasDisconnected && !this.destroyed) void this.refreshMyStatus();
    };
    api.socketImpl.onDisconnect = () => {
      this.#link = {};
      this.#wasDisconnected = true;
      this.fire('disconnect');
    };
  }

  /** One sign-on serves all callers. False when it was refused or the socket has closed; the next call tries anew. */
  signOn(): Promise<boolean> {
    const link = this.#link;
    const token = api.ajax.getToken();
    if (link.signOn && link.signOn.token === token) return link.signOn.done;
    const signOn = { token, done: authenticate(token ?? '') };
    link.signOn = signOn;
    void signOn.done.then((isDone) => {
      if (!isDone && link.signOn === signOn) link.signOn = undefined;
    });
    return signOn.done;
  }

  /** Sends the remembered status; false when the server hasn't taken it. */
  async refreshMyStatus(): Promise<boolean> {
    if (!settings.isIMEnabled()) return false;
    const link = this.#link;
    this.fire('mystatus', 'available');
    // read late: the user may choose while the socket signs on
    const isAccepted = await this.#send(link, recallStatus);
    if (link === this.#link) this.fire('mystatus', isAccepted ? recallStatus() : 'invisible');
    return isAccepted;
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

  async #send(link: Link, status: () => api.Status): Promise<boolean> {
    if (!(await this.signOn()) || link !== this.#link) return false;
    const { ok } = await api.attempt(api.im.setPresence({ status: status(), text: 'Webmail' }));
    if (!ok) return false;
    link.isPresent = true;
    this.fire('present');
    return true;
  }
}

/** A host may sign on in its own way, and only promises to end when the socket takes calls. */
async function authenticate(xtoken: string): Promise<boolean> {
  const defaultFn = async () => (await api.attempt(api.im.authenticate({ xtoken }))).ok;
  return (await appInterface.authenticateWebSocket({ defaultFn })) !== false;
}
