/*
 * Starts the client, once per page load. `load` first gets a start record: the main window from
 * the server, signing in with the saved password if need be; another window from its opener or,
 * failing that, from the server. In the main window the record must also pass the version check.
 * It is then put into the page's namespace before the client script is imported. A start without a
 * record ends on another page or in a notice, and goes on only with a fresh page load, never by
 * resuming this one.
 */
import type { PageSetup } from '../channels.ts';
import { goTo, signIn } from '../login/signIn.ts';
import { compareVersions } from '../updates/versions.ts';
import { html, type Markup, render } from '../web/ui/render.ts';
import type { StartRecord } from '../web/webmail/frame/start/startRecord.ts';
import { asMarkup } from '../web/webmail/locale/markup.ts';
import { t_tr, tr } from '../web/webmail/locale/translate.ts';
import { CloseGuard } from './CloseGuard.ts';
import { ConnectionDetector } from './ConnectionDetector.ts';
import { IpcEvents } from './channel.ts';
import { joinClient } from './client/joinClient.ts';
import { shell } from './shell.ts';
import { loadShellLanguage, namespace } from './shellPage.ts';
import { isServerReachable, loadStartRecord, serverVersionOf } from './startRecord.ts';
import { TargetUrlBar } from './TargetUrlBar.ts';
import { WindowMenu } from './WindowMenu.ts';

const { ask, receiveInRender, sendFromRender: send } = IpcEvents;

/** Milliseconds. After that time the server is reported as unreachable, while the start goes on waiting. */
const SLOW_START = 10_000;

/** The desktop program in one window: gets a session and the start record, and then loads the client. */
export class App {
  readonly guard: CloseGuard;
  /** The window for feedback has none. */
  readonly menu: WindowMenu | undefined;
  /** As JSON, for the windows that this one opens. */
  record: string | undefined;

  readonly session = {
    /** Ends the session only in the program, for when the server can't be reached. */
    logout: (): void => this.leaveFor(() => ask('closeSession')),
  };

  /**
   * On a page without the box, a detached element takes its place, so rendering into it and
   * removing it need no check.
   */
  readonly #box = document.querySelector<HTMLElement>('.loadingBox') ?? document.createElement('div');
  #startNotice: ConnectionDetector | undefined;
  #hasShellTexts = false;

  constructor(readonly setup: PageSetup) {
    this.guard = new CloseGuard(setup.isMainWindow);
    this.menu = location.hash === '#feedback' ? undefined : new WindowMenu(setup.menu);
    TargetUrlBar.install(document);
    // With `false` this listener does nothing.
    receiveInRender('logout', (closesSessionOnly) => closesSessionOnly && this.session.logout());
  }

  async load(): Promise<void> {
    const { isMainWindow } = this.setup;
    if (isMainWindow) {
      send('setMenuForUserIsLoggedIn', false);
      shell.notifications.clearBadge();
    }
    const slow = setTimeout(() => this.#waitForServer(), SLOW_START);
    const record = await (isMainWindow ? this.#recordForMainWindow() : this.#recordForChild());
    clearTimeout(slow);
    // The page is leaving or shows the notice, whose `reconnected` reloads it.
    if (!record) return;
    if (isMainWindow && !this.#isCompatible(record)) return this.#askAboutVersion(record);
    // the texts of the notice are in the shell's language, which may not be the user's
    if (this.#hasShellTexts) return location.reload();

    if (isMainWindow) {
      send('connectionStatus', true);
      send('setServerVersion', serverVersionOf(record));
    }
    // Must be set before the client runs, since windows opened from here read it in
    // `recordOfOpener`. Being text, it gives each of them a copy of its own.
    this.record = JSON.stringify(record);
    const dedov = namespace();
    dedov.engine = { ...record };
    dedov.wm = { ...dedov.wm, AppInterface: joinClient(this, () => this.#box.remove()) };
    await this.#loadClient();
  }

  /** Asks every window about unsaved work, ends the session by `end`, and goes to the sign-in page. */
  leaveFor(end: () => Promise<unknown>, query = ''): void {
    this.guard.leave(async () => {
      // The session ends only after the other windows have closed; if the user keeps one open,
      // nothing has changed yet.
      if (!(await ask('closeChildWindows'))) return;
      await end();
      goTo('login', query);
    });
  }

  /** Nothing when the page is leaving, or waiting for the server. */
  async #recordForMainWindow(): Promise<StartRecord | undefined> {
    const { language, server, username, version } = this.setup;
    // The hash goes along to the next page, after the query. The result is undefined, so `return
    // leave(...)` also tells `load` to stop.
    const leave = (page: Parameters<typeof goTo>[0], query = '') => void goTo(page, query + location.hash);
    if (!server || !username) return leave('login');
    // No session in the program and one that the server no longer knows take the same path: a
    // sign-in with the saved password.
    let record = (await ask('hasSession')) ? await loadStartRecord(server, language) : 'noSession';
    if (record === 'noSession') {
      const password = await shell.passwordStore.get('login');
      if (!password) return leave('login');
      const { kind } = await signIn(username, password, version);
      // Only a wrong password is forgotten, or every start would try it again; after `refused` it
      // stays.
      if (kind === 'wrongPassword') await shell.passwordStore.delete('login');
      if (kind === 'wrongPassword' || kind === 'refused') return leave('login', `?${kind}`);
      if (kind === 'code' || kind === 'setup') return leave(kind);
      record = kind === 'signedIn' ? await loadStartRecord(server, language) : 'unreachable';
    }
    // Still no session after signing in: the login page takes over, as another try here could go
    // round in circles.
    if (record === 'noSession') return leave('login', '?refused');
    return record === 'unreachable' ? this.#waitForServer() : record;
  }

  async #recordForChild(): Promise<StartRecord | undefined> {
    const inherited = recordOfOpener();
    // A window with an opener's record needs no request to the server.
    if (inherited) return JSON.parse(inherited);
    const record = await loadStartRecord(this.setup.server, this.setup.language);
    // This window never signs in itself, so a missing session and an unreachable server both end
    // in the notice.
    return typeof record === 'string' ? this.#waitForServer() : record;
  }

  async #waitForServer(): Promise<undefined> {
    await this.#loadTexts();
    // Checked after the wait, because the timer and a failed start can both get here; from this
    // line to the assignment nothing is awaited, so only one notice is mounted.
    if (this.#startNotice) return;
    const { isMainWindow } = this.setup;
    this.#startNotice = new ConnectionDetector({
      probe: isServerReachable,
      reconnected: () => location.reload(),
      logInAgain: isMainWindow ? () => goTo('login') : undefined,
    }).mount(this.menu?.bars ?? document.body);
    this.#startNotice.init();
    if (isMainWindow) this.#startNotice.reportOffline();
    else this.#startNotice.showOfflineMessage();
  }

  #isCompatible(record: StartRecord): boolean {
    const version = serverVersionOf(record);
    // An empty version counts as incompatible. Otherwise the server's version has to be equal to
    // or higher than the least one, unless the user has chosen to go on anyway.
    return this.setup.runanyway || (version !== '' && compareVersions(version, this.setup.leastServerVersion) >= 0);
  }

  async #askAboutVersion(record: StartRecord): Promise<void> {
    await this.#loadTexts();
    const isKnown = serverVersionOf(record) !== '';
    const text = isKnown
      ? t_tr(
          'Quorvel Client is not compatible with the server version you are using. <br> You can use Quorvel Client for web instead.',
          'dektop',
        )
      : t_tr('Cannot perform compatibility check. <br> Download Quorvel Client manually.', 'dektop');
    const goOn = () => {
      // Sent to the shell because the reload discards this page's state; the new page checks
      // `setup.runanyway`.
      send('setRunanyway', true);
      location.reload();
    };
    const openOther = () => shell.system.openExternal(isKnown ? '/webmail/' : this.setup.downloadAddress);
    this.#showInBox(html`<p role="alert">${asMarkup(text)}</p>
      <p class="shellButtons">
        <button class="button" @click=${() => this.session.logout()}>${tr('Logout', 'menu')}</button>
        <button class="button" @click=${goOn}>${tr('Continue anyway', 'desktop')}</button>
        <button class="button default" @click=${openOther}>
          ${isKnown ? tr('Open in the browser', 'desktop') : tr('Download manually', 'update')}
        </button>
      </p>`);
  }

  async #loadClient(): Promise<void> {
    try {
      // the build has written the address into the page
      await import(/* @vite-ignore */ document.querySelector<HTMLLinkElement>('#clientScript')?.href ?? '');
    } catch (error) {
      // An error thrown while the script first runs lands here as well as a failed load; the log
      // has the cause.
      shell.logger.error(`App.load: the client did not load: ${error}`);
      this.#showInBox(html`<h1>${tr('Client assets are missing', 'desktop')}</h1>
        <p>${tr('Expected folder "web" with webmail resources was not found.', 'desktop')}</p>`);
    }
  }

  async #loadTexts(): Promise<void> {
    // Set before the wait, so that a record arriving while the texts still load also makes `load`
    // start the page again.
    this.#hasShellTexts = true;
    await loadShellLanguage(this.setup);
  }

  #showInBox(content: Markup): void {
    render(content, this.#box);
  }
}

function recordOfOpener(): string | undefined {
  try {
    // Without an opener, or before it has its record, this gives undefined and the window loads
    // its own.
    return opener?.dedov?.desktop?.app?.record;
  } catch {
    return undefined; // the opener shows a page of another origin by now
  }
}
