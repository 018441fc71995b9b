import { passwordField } from '../../../ui/fields/passwordField.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { attempt, Session } from '../../api/api.ts';
import { ErrorLine, helpLink, IN_ERROR_LINE, SecurityDialog } from '../../common/certificates/SecurityDialog.ts';
import { msg } from '../../frame/application/Msg.ts';
import { translateNormalizeServerErrors } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';

/** A text, and below it the link to the help on devices. */
export const withHelp = (text: string): Markup => html`${text}<br>${helpLink(tr('Learn more…', 'common'), 'devices')}`;

/** Has the account's data erased on a device, once the user has given the account's password. */
export class ResetAccountDialog extends SecurityDialog {
  readonly #password = this.add(passwordField('password', tr('Account password:', 'common'), IN_ERROR_LINE));
  readonly #error = this.add(new ErrorLine());
  readonly #deviceId: string;
  readonly #onReset: () => void;

  /** `onReset` also runs when the user has closed the dialog before the answer. */
  constructor(deviceId: string, onReset: () => void) {
    const warning = tr(
      'Perform an ActiveSync account-wide device wipe. This action is irreversible and erases all account-related data on the device, including photos, videos, and selected ActiveSync user account.',
      'settings',
    );
    super({
      cls: 'devicesMsg',
      width: 450,
      title: tr('Reset account', 'settings'),
      msg: withHelp(warning),
      action: { text: tr('Reset', 'common'), cls: 'destructive' },
    });
    this.#deviceId = deviceId;
    this.#onReset = onReset;
  }

  protected async act(): Promise<void> {
    const params = { deviceId: this.#deviceId, password: this.#password.getValue() };
    const wiping = attempt(Session.wipeMobileAccount(params, { quiet: true }));
    const { errors, ok } = await this.during(tr('Please Wait…', 'common'), wiping);
    if (ok) {
      this.close();
      this.#onReset();
    } else if (this.destroyed) msg().serverErrors(errors);
    else this.#error.showError(translateNormalizeServerErrors(errors)[0] ?? '', this.#password);
  }
}
