import { signIn } from '../../login/signIn.ts';
import { PAGES } from '../../pages.ts';
import type { TextField } from '../../web/ui/fields/TextField.ts';
import { ajax, changeDistributor } from '../../web/webmail/api/api.ts';
import type { CallResponse } from '../../web/webmail/api/calls/CallResponse.ts';
import type { RequestOptions } from '../../web/webmail/api/calls/RequestInFlight.ts';
import { loadMask } from '../../web/webmail/frame/application/LoadMask.ts';
import { locations } from '../../web/webmail/frame/application/Locations.ts';
import { MsgImpl } from '../../web/webmail/frame/application/Msg.ts';
import { resumeWork } from '../../web/webmail/frame/notices/relogin/resumeWork.ts';
import { SessionWatch } from '../../web/webmail/frame/notices/relogin/SessionWatch.ts';
import type { AppInterface, DefaultAction, SessionExpiredHandler } from '../../web/webmail/frame/start/AppInterface.ts';
import { tr } from '../../web/webmail/locale/translate.ts';
import type { App } from '../App.ts';
import { EventBus, IpcEvents } from '../channel.ts';
import { shell } from '../shell.ts';
import { runDefault } from './runDefault.ts';
import { centeredOverThis } from './windows.ts';

const { ask, receiveInRender, sendFromRender: send } = IpcEvents;

/** A session that ends sooner than this after it was renewed isn't renewed unasked again. Milliseconds. */
const SHORTEST_SESSION = 3000;
/** A message window waits so long for the main window to renew the session silently. */
const NOTICE_DELAY = 2000;

/** Logging out, and what happens when the session expires: the stored password is tried before the user is asked. */
export class DesktopSession {
  /** From the end of the session until there is a new one. */
  isLost = false;

  readonly hooks = {
    onSessionExpired: (client) => ({
      // the call runtime's own records
      callback: (isLogout, response, request) =>
        this.#ended(client, isLogout, response as CallResponse, request as RequestOptions),
    }),
    onLogout: (action) => void this.#logOut(action),
    onReloginRequest: (action) => {
      const typed = { password: (action.args?.[0] as TextField | undefined)?.getValue() }; // the dialog's field
      this.#typed = typed;
      const login = runDefault(action);
      // a login elsewhere may end the dialog later, and must not store what was refused here
      Promise.resolve(login).catch(() => {
        if (this.#typed === typed) this.#typed = undefined;
      });
      return login;
    },
    onLoginSuccess: (action) => {
      if (this.#typed?.password) void shell.passwordStore.set('login', this.#typed.password);
      this.#typed = undefined;
      return runDefault(action);
    },
    onReloginDialogGoToLoginPage: <R>(action: { args?: unknown[] }) => {
      (action.args?.[0] as Event | undefined)?.preventDefault(); // the click on the link
      this.#app.leaveFor(() => ask('forgetAccount'));
      return undefined as R; // the dialog asks for no result
    },
    onPasswordChanged: (password) => void shell.passwordStore.set('login', password),
  } satisfies Partial<AppInterface>;

  readonly #app: App;
  /** The password of the last attempt in the dialog, until the server has refused it. */
  #typed: { password: string | undefined } | undefined;
  #renewedAt = Number.NEGATIVE_INFINITY;
  /** Runs once when there is a new session; missing while the client's own dialog waits for that. */
  #resume: (() => void) | undefined;

  constructor(app: App) {
    this.#app = app;
    changeDistributor.setStateListener({
      id: 'desktopSession',
      changeTypes: ['reloginStateChanged'],
      onChange: () => this.#renewed(),
    });
    if (!app.setup.isMainWindow) return;
    receiveInRender('logout', (closesSessionOnly) => closesSessionOnly || locations.logout());
    EventBus.on('session/renewed', () => changeDistributor.fireReloginStateChanged(ajax.getToken() ?? ''));
  }

  /** Message windows go first, while their drafts can still be saved. */
  async #logOut<A extends unknown[]>(action: DefaultAction<A>): Promise<void> {
    if (this.#app.setup.isMainWindow && !(await ask('closeChildWindows'))) {
      loadMask.hide();
      return;
    }
    await Promise.all([shell.passwordStore.delete('login'), shell.passwordStore.delete('certificateStore')]);
    runDefault(action);
  }

  #ended(
    client: SessionExpiredHandler,
    isLogout: boolean,
    response: CallResponse,
    request: RequestOptions,
  ): boolean | undefined {
    const tellClient = () => client.callback.call(client.scope ?? client, isLogout, response, request);
    if (isLogout) {
      send('webLogout');
      return tellClient();
    }
    response.stopErrorProcessing();
    if (this.isLost) return true;
    this.isLost = true;
    if (this.#app.setup.isMainWindow) void this.#renew(tellClient);
    else this.#waitForMainWindow(request.headers['X-Token']);
    return true;
  }

  async #renew(askUser: () => unknown): Promise<void> {
    const { username, version } = this.#app.setup;
    const password = performance.now() - this.#renewedAt > SHORTEST_SESSION && (await shell.passwordStore.get('login'));
    const outcome = password ? await signIn(username, password, version) : undefined;
    if (outcome?.kind === 'signedIn') {
      this.#renewedAt = performance.now();
      this.#resume = resumeWork;
      ajax.setToken(outcome.token);
      changeDistributor.fireReloginStateChanged(outcome.token);
      return;
    }
    if (outcome?.kind === 'wrongPassword') await shell.passwordStore.delete('login');
    // a window of its own: this one may hold unsaved work
    if (outcome?.kind === 'code' || outcome?.kind === 'setup') {
      locations.openInNewWindow(PAGES[outcome.kind], 'secondStep', '', centeredOverThis(520, 660));
    }
    send('webLogout');
    send('setMenuForUserIsLoggedIn', false);
    send('setMenuForUserIsJustLogged');
    askUser();
  }

  #waitForMainWindow(refusedToken: string | undefined): void {
    const watch = new SessionWatch(refusedToken, (token) => changeDistributor.fireReloginStateChanged(token));
    const box = watch.own(new MsgImpl());
    watch.after(NOTICE_DELAY, () =>
      box.show({
        title: tr('You have been automatically logged out.', 'reloginDialog'),
        msg: tr('You can log in again from the main window.', 'reloginDialog'),
        icon: 'info',
        buttons: 'YESNO',
        buttonText: { yes: tr('Show main window', 'reloginDialog'), no: tr('Wait to renew', 'reloginDialog') },
        defaultButton: 'yes',
        fn: (answer) => answer === 'yes' && send('showMainWindow'),
      }),
    );
    this.#resume = () => {
      watch.destroy();
      resumeWork();
    };
  }

  #renewed(): void {
    const resume = this.#resume;
    this.isLost = false;
    this.#resume = undefined;
    resume?.();
    if (!this.#app.setup.isMainWindow) return;
    send('setMenuForUserIsLoggedIn', true);
    send('webInitialized');
    send('messageSendingReady');
  }
}
