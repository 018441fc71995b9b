import type { Config } from './Config.ts';
import { parseServer } from './origin/serverAddress.ts';

/** `accounts.json`: which server and user the program works for, and the user's choices that the shell needs. */
export class AccountStore {
  readonly #file: Config;

  constructor(file: Config) {
    this.#file = file;
  }

  /** Language and chat entries stay. */
  forget(): void {
    for (const key of ['server', 'port', 'username', 'runanyway', 'serverVersion']) this.#file.remove(key);
  }

  /** Scheme, host and port of the configured server. */
  getServerUrl(): URL | undefined {
    const url = parseServer(this.getServer());
    if (url && this.getPort()) url.port = String(this.getPort());
    return url;
  }

  setServerUrl({ hostname, port, protocol }: URL): void {
    const isPlain = protocol === 'http:';
    this.setServer(isPlain ? `http://${hostname}` : hostname);
    this.setPort(Number(port || (isPlain ? 80 : 443)));
  }

  /** The host's name, with "http://" before it for a server without encryption. */
  getServer(): string {
    return this.#file.getText('server');
  }

  setServer(server: string): void {
    this.#file.set('server', server);
  }

  getPort(): number | '' {
    return Number(this.#file.get('port')) || '';
  }

  setPort(port: number): void {
    this.#file.set('port', port);
  }

  getUsername(): string {
    return this.#file.getText('username');
  }

  setUsername(username: string): void {
    this.#file.set('username', username);
  }

  /** Whether the user has chosen to work with a server that is too old. */
  getRunanyway(): boolean {
    return this.#file.get('runanyway') === true;
  }

  setRunanyway(runanyway: boolean): void {
    this.#file.set('runanyway', runanyway);
  }

  getServerVersion(): string {
    return this.#file.getText('serverVersion');
  }

  setServerVersion(version: string): void {
    this.#file.set('serverVersion', version);
  }

  getLanguage(isExtension = false): string {
    return this.#file.getText(isExtension ? 'webmail.langExtension' : 'webmail.lang');
  }

  setLanguage(language: string, extension: string): void {
    this.#file.set('webmail.lang', language);
    this.#file.set('webmail.langExtension', extension);
  }

  getChatAutoAwayEnabled(): boolean {
    return this.#file.get('im.autoAway.enabled') !== false;
  }

  setChatAutoAwayEnabled(isEnabled: boolean): void {
    this.#file.set('im.autoAway.enabled', isEnabled);
  }

  getChatAutoAwayMinutes(): number {
    return Number(this.#file.get('im.autoAway.minutes')) || 15;
  }

  setChatAutoAwayMinutes(minutes: number): void {
    this.#file.set('im.autoAway.minutes', minutes);
  }
}
