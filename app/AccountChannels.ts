import type { AutoAway, Payload } from './channels.ts';
import { findServer } from './origin/findServer.ts';
import { parseServer } from './origin/serverAddress.ts';
import type { ShellWindow } from './platform/Platform.ts';
import type { Services } from './Services.ts';
import type { SessionManager } from './SessionManager.ts';

type Secret = Payload<'password-store-get'>[0]['account'];

const SECRETS: readonly Secret[] = ['login', 'certificateStore'];

/** Lets the pages keep the account, its passwords and the user's choices. */
export class AccountChannels {
  readonly #services: Services;

  /** `signInBegan` runs when the user has named a server and is about to sign in there. */
  constructor(services: Services, sessionManager: SessionManager, signInBegan: () => void) {
    const { accounts, config, eventBus, ipc } = services;
    this.#services = services;
    this.#servePasswords();

    ipc.answerInMain('findServer', (_sender, domain) => findServer(domain));
    ipc.answerInMain('setAccount', async (sender, { server, username }) => {
      const url = parseServer(server);
      if (!url) return false;
      if (url.origin !== accounts.getServerUrl()?.origin || username !== accounts.getUsername()) {
        await this.#forget(sender);
        accounts.setServerUrl(url);
        accounts.setUsername(username);
      }
      signInBegan();
      return true;
    });
    ipc.answerInMain('forgetAccount', (sender) => this.#forget(sender));
    ipc.answerInMain('closeSession', (sender) => this.#closeSession(sender, 'cookies'));
    ipc.answerInMain('hasSession', async () => Boolean((await sessionManager.getSession())?.token));

    ipc.receiveInMain('setServerVersion', (_sender, version) => {
      if (version !== accounts.getServerVersion()) accounts.setServerVersion(version);
    });
    ipc.receiveInMain('setRunanyway', (_sender, runanyway) => accounts.setRunanyway(runanyway));
    ipc.receiveInMain('setLanguage', (_sender, lang, extension) => {
      if (lang === accounts.getLanguage() && extension === accounts.getLanguage(true)) return;
      accounts.setLanguage(lang, extension);
      eventBus.dispatch({ type: 'settings/langChange', lang });
    });
    ipc.receiveInMain('setAutoAway', (_sender, { isEnabled, minutes }) => {
      accounts.setChatAutoAwayEnabled(isEnabled);
      accounts.setChatAutoAwayMinutes(minutes);
      ipc.sendFromMain('resetAutoAway', this.autoAway);
    });
    ipc.receiveInMain('setAppearance', (_sender, { look, mode, theme }) => {
      const appearance = { look, mode, theme };
      if (JSON.stringify(appearance) !== JSON.stringify(config.get('appearance'))) config.set('appearance', appearance);
    });
  }

  get autoAway(): AutoAway {
    const { accounts } = this.#services;
    return { isEnabled: accounts.getChatAutoAwayEnabled(), minutes: accounts.getChatAutoAwayMinutes() };
  }

  #servePasswords(): void {
    const { ipc, platform } = this.#services;
    const { passwords } = platform;
    ipc.answerInMain('password-store-get', async (_sender, { account }) => ({
      password: (await this.#inStore('get', account, (...entry) => passwords.get(...entry))) ?? '',
    }));
    ipc.answerInMain('password-store-set', async (_sender, { account, password }) => ({
      success:
        (await this.#inStore('set', account, (...entry) => passwords.set(...entry, password).then(() => true))) ??
        false,
    }));
    ipc.answerInMain('password-store-delete', async (_sender, { account }) => ({
      success: await this.#delete(account),
    }));
  }

  async #delete(secret: Secret): Promise<boolean> {
    const { passwords } = this.#services.platform;
    return (await this.#inStore('delete', secret, (...entry) => passwords.delete(...entry).then(() => true))) ?? false;
  }

  /** An entry is for one user of one server, so a password never goes to another. Undefined when the store fails. */
  async #inStore<T>(
    operation: string,
    secret: Secret,
    work: (service: string, account: string) => Promise<T>,
  ): Promise<T | undefined> {
    const { accounts, manifest } = this.#services;
    const [server, user] = [accounts.getServerUrl(), accounts.getUsername()];
    if (!server || !user) return undefined;
    try {
      return await work(manifest.productName, `${secret}:${server.origin}/${user}`);
    } catch (error) {
      console.error(`Error in password-store-${operation}:`, String(error));
      return undefined;
    }
  }

  async #closeSession(window: ShellWindow, what: 'cookies' | 'storage'): Promise<undefined> {
    for (const secret of SECRETS) await this.#delete(secret);
    await window.clearSiteData(what);
  }

  async #forget(window: ShellWindow): Promise<undefined> {
    await this.#closeSession(window, 'storage');
    this.#services.accounts.forget();
  }
}
