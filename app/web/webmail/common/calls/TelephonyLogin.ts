import { Container } from '../../../ui/Container.ts';
import { DisplayField } from '../../../ui/fields/DisplayField.ts';
import { ErrorField } from '../../../ui/fields/ErrorField.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import * as api from '../../api/api.ts';
import { ErrorCodeFonvelSessionExpired } from '../../api/catalogue/consts.ts';
import { constants } from '../../frame/start/constants.ts';
import { translateNormalizeServerErrors } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';
import './calls.css';

/** For requests whose caller answers a missing telephony login with the login form. */
export const LOGIN_EXPECTED = { quiet: [ErrorCodeFonvelSessionExpired] };

/** The fields of the telephony login. They have no names, so that no form includes the password in its values. */
export class TelephonyLogin extends Container {
  static override readonly cls: string = 'telephonyLogin';

  readonly #userName = new TextField({
    label: tr('Username:', 'common'),
    labelAbove: true,
    value: constants.userDetails?.loginName?.split('@')[0],
  });
  readonly #password = new TextField({ label: tr('Password:', 'common'), labelAbove: true, isPassword: true });
  readonly #error = new ErrorField({ label: undefined });
  #isSending = false;

  constructor(notePlace: 'above' | 'below') {
    super();
    for (const field of [this.#userName, this.#password, this.#error]) this.add(field);
    const value = tr('If you do not have a Fonvel account, contact your administrator.', 'click2call');
    this.add(new DisplayField({ cls: 'accountNote', value }), notePlace === 'above' ? 0 : undefined);
    this.defaultFocus = this.#password;
  }

  /** False after a refusal, which is then shown under the fields. `showBusy` masks the form. */
  async submit(showBusy: (isBusy: boolean) => void): Promise<boolean> {
    if (this.#isSending) return false;
    this.#isSending = true;
    this.#error.setValue('');
    showBusy(true);
    const credentials = { userName: this.#userName.getValue(), password: this.#password.getValue() };
    const { ok, errors } = await api.attempt(api.CallManager.login(credentials, { quiet: true }));
    this.#isSending = false;
    if (this.destroyed) return false;
    showBusy(false);
    if (ok) this.#password.setValue('');
    else this.#error.setValue(errors.flatMap(translateNormalizeServerErrors)[0] ?? '');
    return ok;
  }
}
