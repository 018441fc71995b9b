import { Button } from '../../../../ui/buttons/Button.ts';
import { Container } from '../../../../ui/Container.ts';
import { ErrorField } from '../../../../ui/fields/ErrorField.ts';
import { TextField } from '../../../../ui/fields/TextField.ts';
import { layer } from '../../../../ui/floating/layer.ts';
import { Window } from '../../../../ui/floating/Window.ts';
import type { HandledKeys } from '../../../../ui/panel/keys.ts';
import { child, html } from '../../../../ui/render.ts';
import { whenTypingPauses } from '../../../../ui/typing.ts';
import { holdBack } from '../../../../ui/unasked.ts';
import { ajax, changeDistributor, Session } from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import type { RequestOptions } from '../../../api/calls/RequestInFlight.ts';
import type { CallError } from '../../../api/calls/types.ts';
import { ErrorCodeOperationFailed } from '../../../api/catalogue/consts.ts';
import { asMarkup } from '../../../locale/markup.ts';
import { t_tr, tr } from '../../../locale/translate.ts';
import { MsgImpl } from '../../application/Msg.ts';
import { appInterface } from '../../start/AppInterface.ts';
import { constants } from '../../start/constants.ts';
import './ReloginDialog.css';
import { resumeWork } from './resumeWork.ts';
import { SessionWatch } from './SessionWatch.ts';

const APPLICATION = { vendor: 'Dedov', name: 'Webmail' };
const LOGIN_PAGE = '/webmail/login/';
const LISTENER = 'relogin';

/**
 * Asks for the password when the session has expired, over a page that stays as it is. A login in any window of the user
 * ends the question in all of them, and the work that has waited goes on.
 */
export class ReloginDialog extends Window {
  static override readonly alias: string = 'relogindialog';
  static override readonly cls: string = 'panel window reloginDlg';
  static override readonly handleKeys: HandledKeys = ['Enter'];

  readonly txtLogin: TextField;
  readonly txtPassword: TextField;
  readonly btnLogin: Button;
  readonly bottomMsgContainer: Container;
  readonly watch: SessionWatch;
  readonly #error = new ErrorField({ itemId: 'txtError', label: undefined });
  /** Of its own: a question that was open when the session ended still waits in the common one. */
  readonly #messages = this.own(new MsgImpl());
  readonly #userName = constants.fullName || constants.loginName;
  #login: { abort(): void } | undefined;
  #masked: Element[] = [];

  /** `refusedToken`: the session token that the server no longer accepts. */
  constructor(refusedToken = ajax.getToken()) {
    super({ alwaysOnTop: true, width: 380 });
    const title = tr('Your session has expired', 'common');
    if (appInterface.isHeaderHidden()) this.el.setAttribute('aria-label', title);
    else this.setTitle(title);

    this.txtLogin = this.own(
      new TextField({
        itemId: 'txtLogin',
        label: tr('User:', 'common'),
        labelAbove: true,
        readOnly: true,
        value: this.#userName,
      }),
    );
    this.txtPassword = this.own(
      new TextField({
        itemId: 'txtPassword',
        label: tr('Password:', 'common'),
        labelAbove: true,
        isPassword: true,
        autocomplete: 'current-password',
      }),
    );
    this.defaultFocus = this.txtPassword;
    this.btnLogin = this.own(
      new Button({
        itemId: 'btnLogin',
        text: tr('Login', 'common'),
        cls: 'important',
        isDefault: true,
        minWidth: 65,
      }),
    );
    this.btnLogin.on('click', () => this.login());
    this.bottomMsgContainer = this.own(
      new Container({ itemId: 'bottomMsgContainer', hidden: true, items: [this.#error] }),
    );

    this.watch = this.own(new SessionWatch(refusedToken, (token) => changeDistributor.fireReloginStateChanged(token)));
    this.own(
      changeDistributor.setStateListener({
        id: LISTENER,
        changeTypes: ['reloginStateChanged'],
        onChange: () => this.onLoginSuccess(),
      }),
    );
    this.own(() => {
      this.#login?.abort();
      this.#unmaskPage();
    });
  }

  override show(): void {
    super.show();
    if (this.isOpen) this.#maskPage();
  }

  /** Tries the password; a former attempt that is still under way ends. */
  login(): void {
    this.#login?.abort();
    this.mask(tr('Logging…', 'common', { t_comment: 'the sign-in is under way' }));
    this.#showError('');
    this.txtPassword.setReadOnly(true);
    this.#login = appInterface.onReloginRequest({
      defaultFn: (password: TextField) => this.#request(password.getValue()),
      scope: this,
      args: [this.txtPassword],
    });
  }

  /** The user has a session again, from here or from elsewhere. */
  onLoginSuccess(): void {
    if (this.destroyed) return;
    changeDistributor.removeStateListener(LISTENER);
    appInterface.onLoginSuccess({
      defaultFn: () => {
        this.close();
        resumeWork();
      },
      scope: this,
    });
  }

  #request(password: string) {
    const call = Session.login({ userName: constants.loginName, password, application: APPLICATION }, { quiet: true });
    void attempt(call).then(({ ok, result, errors: [error] }) => {
      if (error) this.#fail(error);
      if (!ok) return;
      ajax.setToken(result.token);
      changeDistributor.fireReloginStateChanged(result.token);
    });
    return call;
  }

  #fail(error: CallError): void {
    if (this.destroyed) return;
    this.unmask();
    this.txtPassword.setReadOnly(false);
    if (error.code !== ErrorCodeOperationFailed) {
      this.#messages.serverErrors(error);
      return;
    }
    this.txtPassword.setValue('');
    this.#showError(tr('Incorrect password.', 'common'));
    this.txtPassword.focus();
  }

  #showError(text: string): void {
    const isEmpty = text === '' || text === '\u00a0';
    this.#error.setValue(text);
    this.#error.el.classList.toggle('noText', isEmpty);
    this.bottomMsgContainer.setVisible(!isEmpty);
  }

  /** The form, with the name as the login page sends it, is what password managers look for. */
  protected override template() {
    const question = t_tr('Not %1? Go to the <a class="linkToLogin">login page.</a>', 'login', {
      t_args: [this.#userName],
    });
    return html`
      <p>${tr('You have been logged out for security reasons.', 'common')}</p>
      <form @submit=${(event: Event) => event.preventDefault()}>
        <input type="text" autocomplete="username" value=${constants.loginName} hidden />
        ${child(this.txtLogin)}${child(this.txtPassword)}${child(this.btnLogin)}${child(this.bottomMsgContainer)}
      </form>
      <p class="reloginBottom" @click=${this.#onClick}>${asMarkup(question)}</p>`;
  }

  protected override afterFirstDraw(): void {
    super.afterFirstDraw();
    // the text has it without an address, and keys reach only a link that has one
    this.el.querySelector('.linkToLogin')?.setAttribute('href', LOGIN_PAGE);
  }

  readonly #onClick = (event: Event): void => {
    if (!(event.target instanceof Element) || !event.target.closest('.linkToLogin')) return;
    appInterface.onReloginDialogGoToLoginPage({
      defaultFn: (click: Event) => {
        click.preventDefault();
        location.reload();
      },
      scope: this,
      args: [event],
    });
  };

  /** What the page holds now can't be read until the user is back; what opens later, above the dialog, can. */
  #maskPage(): void {
    const all = [...document.body.children, ...layer.el.children];
    this.#masked = all.filter((element) => !element.contains(this.el) && !element.matches('.cover, script'));
    for (const element of this.#masked) element.classList.add('reloginDlgMask');
  }

  #unmaskPage(): void {
    for (const element of this.#masked) element.classList.remove('reloginDlgMask');
  }
}

/** For the end of a session: shows the dialog, unless there is a new one already; `done` runs when all is well again. */
export async function askForPassword({ headers }: RequestOptions, done: () => void): Promise<void> {
  const dialog = new ReloginDialog(headers['X-Token']);
  dialog.on('destroy', done);
  const impatience = new Promise((resolve) => setTimeout(resolve, 1000)); // the server's answer may be slow
  await Promise.race([dialog.watch.firstLook, impatience]);
  whenTypingPauses(() => {
    dialog.show();
    holdBack(dialog.el);
  });
}

declare global {
  interface ComponentAliases {
    relogindialog: ReloginDialog;
  }
}
