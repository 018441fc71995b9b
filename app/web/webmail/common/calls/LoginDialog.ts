/*
 * Puts the telephony login form into a window. The opener learns the outcome from `isLoggedIn`
 * after the window has closed.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Window } from '../../../ui/floating/Window.ts';
import { tr } from '../../locale/translate.ts';
import { TelephonyLogin } from './TelephonyLogin.ts';

/** Asks for the telephony login when the server has none of the user. */
export class LoginDialog extends Window {
  /**
   * Stays false when the user cancels.
   */
  isLoggedIn = false;

  readonly #login = this.add(new TelephonyLogin('below'));

  constructor() {
    super({ cls: 'callDialog', title: tr('Login to Fonvel', 'click2call'), width: 360 });
    this.defaultFocus = this.#login;
    this.footer.add(
      new Button({
        text: tr('Login', 'common', { t_comment: 'a button and a title: sign in' }),
        isDefault: true,
        run: () => this.#submit(),
      }),
    );
    this.footer.add(new Button({ text: tr('Cancel', 'common'), isCancel: true, run: () => this.close() }));
  }

  async #submit(): Promise<void> {
    const showBusy = (isBusy: boolean) => (isBusy ? this.mask(tr('Logging in…', 'click2call')) : this.unmask());
    // A refusal leaves the window open for another try, with the form showing the reason. False
    // also comes back while an earlier submission is still under way.
    if (!(await this.#login.submit(showBusy))) return;
    this.isLoggedIn = true;
    this.close();
  }
}
