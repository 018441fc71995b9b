/*
 * Connects the account's server with the windows: it creates the loopback origin, has the user
 * asked about certificates, and spreads the news when the server becomes reachable or not.
 * Requests don't pass through here but through the origin, which gets its server from
 * `followAccount`. That method must run again whenever the account's server changes; `listen` runs
 * it first, and so does a retry from a page.
 */
import { EventEmitter } from 'node:events';
import { join } from 'node:path';
import { CertificateManager } from '../certificates/CertificateManager.ts';
import type { CertificateRecord } from '../channels.ts';
import type { Services } from '../Services.ts';
import type { Dialogs } from '../windows/Dialog.ts';
import { OwnFiles } from './OwnFiles.ts';
import { OwnOrigin } from './OwnOrigin.ts';
import { portOf } from './serverAddress.ts';

/** The page of the assistant, which needs the address of the server that frames it. */
const ASSISTANT_FRAME = '/embed/workflows';
const EMBED_HEADER = 'X-Quorvel-Server';

/** The windows' way to the account's server: the own origin, the certificate question, and whether the server answers. */
export class ServerLink extends EventEmitter<{ reachable: [isReachable: boolean] }> {
  /** As the pages last reported it. */
  isReachable = true;

  readonly #services: Services;
  readonly #dialogs: Dialogs;
  readonly #certificates: CertificateManager;
  readonly #origin: OwnOrigin;
  /**
   * Set when a certificate is rejected and cleared by `followAccount`; it is read only over ipc.
   */
  #isCertificateRejected = false;
  /**
   * The promise is kept rather than the number, so calls made while the port is still opening
   * share one port.
   */
  #port: Promise<number> | undefined;

  constructor(services: Services, dialogs: Dialogs) {
    super();
    const { accounts, config, ipc, logger, platform } = services;
    this.#services = services;
    this.#dialogs = dialogs;
    this.#certificates = new CertificateManager({
      config,
      logger,
      ask: (certificate) => this.#askAbout(certificate),
      onRejectedCertificate: () => (this.#isCertificateRejected = true),
    });
    // The agent awaits this check during connecting, before it sends any of the request; a false
    // result closes the connection.
    this.#origin = new OwnOrigin(new OwnFiles(services, join(platform.programFolder, 'web')), (...certificate) =>
      this.#certificates.isAccepted(...certificate),
    );
    ipc.answerInMain('retryCertificates', () => this.followAccount());
    ipc.answerInMain('isCertificateRejected', () => this.#isCertificateRejected);
    ipc.receiveInMain('connectionStatus', (_sender, isReachable) => this.#setReachable(isReachable));
    platform.setFrameHeaders(ASSISTANT_FRAME, (): Record<string, string> => {
      const server = accounts.getServerUrl();
      return server ? { [EMBED_HEADER]: `${server.hostname}:${portOf(server)}` } : {};
    });
  }

  get guardCookie(): { name: string; value: string } {
    return this.#origin.guardCookie;
  }

  /** Gives the loopback port. */
  listen(): Promise<number> {
    // Before the port opens, so that the first request already finds the account's server.
    this.followAccount();
    this.#port ??= this.#origin.listen();
    return this.#port;
  }

  /** The account's server may have changed, and the user is trying it anew. */
  followAccount(): void {
    // With an unchanged origin the forwarder keeps its open connections; with another one it
    // destroys them.
    this.#origin.forwarder.setServer(this.#services.accounts.getServerUrl());
    this.#certificates.forgetRefusals();
    this.#isCertificateRejected = false;
  }

  handOver(file: string): string {
    return this.#origin.handOver(file);
  }

  close(): void {
    this.#origin.close();
  }

  /**
   * The new state is stored before the event, so listeners that read `isReachable` see it. A
   * repeated report of the same state is sent on as well. Note the reversal: reachable false goes
   * out as `setOffline` true.
   */
  #setReachable(isReachable: boolean): void {
    const { ipc, logger, windows } = this.#services;
    logger.log(`Main.onConnectionStatus: ${this.isReachable} -> ${isReachable}`);
    this.isReachable = isReachable;
    this.emit('reachable', isReachable);
    windows.sendToAllWindows('setOffline', !isReachable);
    ipc.sendFromMain('setOffline', !isReachable);
  }

  /**
   * The connection that raised the question waits for this answer, however long the user takes.
   * Anything but "accept" counts as a refusal.
   */
  async #askAbout(certificate: CertificateRecord): Promise<boolean> {
    const dialog = await this.#dialogs.open({ page: 'certificate', certificate });
    const answer = await dialog.answer();
    await dialog.window.destroy();
    return answer === 'accept';
  }
}
