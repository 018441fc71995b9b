/*
 * Takes the user through two steps behind one action button before a certificate store is emptied.
 * `act` reads the step from the password field: while it is hidden, a press uncovers it, and
 * afterwards a press sends what was typed. A success closes the dialog and sets the shared store
 * status to 'Uninitialized'; a failure doesn't close it, so the user can try again.
 */
import { passwordField } from '../../../ui/fields/passwordField.ts';
import { html } from '../../../ui/render.ts';
import * as api from '../../api/api.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { ErrorLine, IN_ERROR_LINE, SecurityDialog } from '../../common/certificates/SecurityDialog.ts';
import { isWrongPassword } from '../../common/certificates/storePassword.ts';
import { msg } from '../../frame/application/Msg.ts';
import { translateNormalizeServerErrors } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';

/** Empties a certificate store whose password is forgotten: first the warning, then the account's password. */
export class ResetPasswordDialog extends SecurityDialog {
  readonly #password = this.add(
    passwordField('password', tr('Account password:', 'common'), { ...IN_ERROR_LINE, hidden: true }),
  );
  readonly #error = this.add(new ErrorLine());

  constructor() {
    const offer = tr(
      'If you forget your Secure Messages password, you can reset it by Halvern Quorvel® Client password.',
      'secureMessages',
    );
    super({
      title: tr('Reset certificate store', 'secureMessages'),
      msg: html`<p>${offer}</p><p><strong>${tr('This action removes all your certificates.', 'secureMessages')}</strong></p>`,
      action: { text: tr('Continue', 'common') },
    });
    this.defaultFocus = this.actionButton;
  }

  protected act(): unknown {
    // The field's visibility is the only record of the step, so uncovering it anywhere else would
    // skip the first press.
    return this.#password.hidden ? this.#askForPassword() : this.#reset();
  }

  #askForPassword(): void {
    this.info.setText(tr('Enter your account password to confirm reset of your certificate store.', 'secureMessages'));
    this.actionButton.setText(tr('Reset', 'common', { t_comment: 'a verb' }));
    this.actionButton.el.classList.add('destructive');
    this.defaultFocus = this.#password;
    this.#password.show();
    this.#password.focus();
  }

  async #reset(): Promise<void> {
    const resetting = api.attempt(
      api.Certificates.reset({ loginPassword: this.#password.getValue() }, { quiet: true }),
    );
    const outcome = await this.during(tr('Reseting store…', 'settings'), resetting);
    // The dialog may be destroyed while the request runs. Its error line is no use then, so a
    // failure goes to the application's messages.
    if (outcome.ok) {
      this.close();
      certStoreStatus.setStatus('Uninitialized');
    } else if (this.destroyed) msg().serverErrors(outcome.errors);
    else {
      // Only the first message is shown, and an empty list gives ''. A wrong password gets its own
      // text instead.
      const [text = ''] = translateNormalizeServerErrors(outcome.errors);
      this.#error.showError(isWrongPassword(outcome) ? tr('Incorrect password', 'common') : text, this.#password);
    }
  }
}
