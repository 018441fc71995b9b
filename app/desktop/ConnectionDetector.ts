import { Component } from '../web/ui/Component.ts';
import { html, nothing } from '../web/ui/render.ts';
import { tr } from '../web/webmail/locale/translate.ts';
import { IpcEvents } from './channel.ts';

export interface DetectorParts {
  /** Whether the server answers now. */
  probe(): Promise<boolean>;
  /** The server is back. */
  reconnected(): void;
  /** Offered beside "Reconnect" where the page has nothing else to show. */
  logInAgain?(): void;
}

/** Seconds until the first try, and the most between two. */
const FIRST_WAIT = 5;
const LONGEST_WAIT = 60;
const FLASH = { duration: 600, iterations: 2, easing: 'ease-in' };

/**
 * The offline notice of a window. It shows in all windows together: each reports its state to the shell, which passes
 * it on.
 */
export class ConnectionDetector extends Component {
  static override readonly cls: string = 'offlineBar';

  readonly #parts: DetectorParts;
  readonly #tick = this.timer(() => this.#countDown());
  #wait = FIRST_WAIT;
  /** 0 while a try is under way. */
  #secondsLeft = 0;

  constructor(parts: DetectorParts) {
    super({ hidden: true });
    this.#parts = parts;
    this.listen(window, 'online', () => this.hidden || this.#try());
  }

  /** Follows the shell's word from now on. */
  init(): void {
    IpcEvents.receiveInRender('setOffline', (isOffline) =>
      isOffline ? this.showOfflineMessage() : this.hideOfflineMessage(),
    );
  }

  reportOffline(): void {
    if (this.hidden) IpcEvents.sendFromRender('connectionStatus', false);
  }

  /** An action of the user has failed: a notice that is open already flashes. */
  reportFailure(): void {
    this.reportOffline();
    if (!this.hidden) this.el.animate({ boxShadow: ['inset 0 0 0 2px var(--warning)', 'none'] }, FLASH);
  }

  showOfflineMessage(): void {
    if (!this.hidden) return;
    this.#wait = FIRST_WAIT;
    this.#startCountdown();
    this.show();
  }

  hideOfflineMessage(): void {
    if (this.hidden) return;
    this.#tick.cancel();
    this.hide();
    this.#parts.reconnected();
  }

  protected override template() {
    const { logInAgain } = this.#parts;
    const seconds = this.#secondsLeft;
    const countdown = `${tr('Reconnecting in', 'offline', { t_comment: 'a number and "seconds…" follow' })} ${seconds} ${tr('[second|seconds]…', 'offline', { t_pluralityBy: seconds, t_comment: 'follows "Reconnecting in" and a number' })}`;
    return html`<span class="icon warning" aria-hidden="true"></span>
      <span role="status">${tr('Unable to connect to server.', 'offline')}</span>
      <span class="countdown ellipsis">${seconds > 0 ? countdown : tr('Please wait…', 'login')}</span>
      ${logInAgain ? html`<button class="button slim" @click=${logInAgain}>${tr('Try to log in again', 'offline')}</button>` : nothing}
      <button class="button slim" @click=${() => this.#reconnectNow()}>${tr('Reconnect', 'offline')}</button>`;
  }

  async #reconnectNow(): Promise<void> {
    await IpcEvents.ask('retryCertificates');
    await this.#try();
  }

  #startCountdown(): void {
    this.#secondsLeft = this.#wait;
    this.#wait = Math.min(this.#wait * 2, LONGEST_WAIT);
    this.#tick.restart(1000);
    this.requestUpdate();
  }

  #countDown(): void {
    this.requestUpdate();
    if (--this.#secondsLeft > 0) this.#tick.restart(1000);
    else void this.#try();
  }

  async #try(): Promise<void> {
    this.#tick.cancel();
    this.#secondsLeft = 0;
    this.requestUpdate();
    if (await this.#parts.probe()) IpcEvents.sendFromRender('connectionStatus', true);
    else if (!this.hidden && !this.#tick.isPending) this.#startCountdown();
  }
}
