/*
 * Edits the protection of the store: either the login password or one of its own. The radio choice
 * together with the protection the store has now decides which password fields show, and each
 * change of state empties them all. The host asks for `isDirty` and `isValid`, then takes the
 * change from `read`, and calls `reset` once it has gone through or is dropped.
 */
import { Container } from '../../../ui/Container.ts';
import { passwordField } from '../../../ui/fields/passwordField.ts';
import { ErrorLine, IN_ERROR_LINE } from '../../common/certificates/SecurityDialog.ts';
import { tr } from '../../locale/translate.ts';
import { Note } from '../sections.ts';
import { checkNewPassword } from './newPassword.ts';
import { protectionChoice, textLink, usesLoginPassword } from './storeTabs.ts';

export interface ProtectionChange {
  oldPassword: string;
  newPassword: string;
  isLoginPassword: boolean;
}

/** Changes which password protects the store, or the store's own password. */
export class ProtectionPanel extends Container {
  static override readonly cls: string = 'settingsItems shortFields';

  /**
   * Each initialiser also adds its field, so the order of these declarations is the order on the
   * page.
   */
  readonly #choice = this.add(protectionChoice(tr('Use different password (more secure)', 'secureMessages')));
  readonly #info = this.add(new Note('', { itemId: 'chPwdInfo' }));
  readonly #oldPassword = this.add(passwordField('certOldPassword', '', IN_ERROR_LINE));
  readonly #newPassword = this.add(passwordField('certNewPassword', tr('New password', 'settings'), IN_ERROR_LINE));
  readonly #confirmation = this.add(
    passwordField('certNewPassword2', tr('Confirm password', 'settings'), IN_ERROR_LINE),
  );
  readonly #loginPassword = this.add(passwordField('loginPassword', tr('Password', 'common'), IN_ERROR_LINE));
  readonly #error = this.add(new ErrorLine());
  readonly #fields = [this.#oldPassword, this.#newPassword, this.#confirmation, this.#loginPassword];

  constructor() {
    super({ itemId: 'changePwdForm' });
    this.#choice.on('change', () => this.#showState(true));
  }

  isDirty(): boolean {
    return [this.#choice, ...this.#fields].some((field) => field.isDirty());
  }

  /** Also shows the error. */
  isValid(): boolean {
    // An untouched panel is valid, and so is the login choice, which has no new password to
    // confirm. Only a password of the store's own is compared with its confirmation.
    if (!this.isDirty() || this.#choice.getValue()) return true;
    return checkNewPassword(this.#newPassword, this.#confirmation, this.#error);
  }

  read(): ProtectionChange {
    this.#error.clear();
    // With the login password there is no old password to ask for: the one typed to confirm
    // travels as `newPassword`.
    return this.#choice.getValue()
      ? { oldPassword: '', newPassword: this.#loginPassword.getValue(), isLoginPassword: true }
      : {
          oldPassword: this.#oldPassword.getValue(),
          newPassword: this.#newPassword.getValue(),
          isLoginPassword: false,
        };
  }

  showWrongPassword(): void {
    // Marks the field that `read` took the confirming password from, which depends on the choice.
    const field = this.#choice.getValue() ? this.#loginPassword : this.#oldPassword;
    this.#error.showError(tr('Incorrect password', 'common'), field);
  }

  /** Shows the protection that the store has. */
  reset(): void {
    // Silent, since the `change` listener would call `#showState(true)` and pull the focus here on
    // every reset.
    this.#choice.setValue(usesLoginPassword(), { initial: true, silent: true });
    this.#showState(false);
  }

  /** `isChangingOwn`: the user wants another password for a store that has its own. */
  #showState(takesFocus: boolean, isChangingOwn = false): void {
    const wantsLogin = this.#choice.getValue();
    const hasLogin = usesLoginPassword();
    // If the store uses the login password and the user picks another, `asksForLogin` is false and
    // `asksForOwn` true, so the old, new and confirming fields show. If it has its own and that
    // stays chosen, both are false and only the link below shows.
    const asksForLogin = wantsLogin && !hasLogin;
    const asksForOwn = !wantsLogin && (hasLogin || isChangingOwn);
    for (const field of this.#fields) {
      // Hidden fields are emptied too, or a value typed before the choice changed would keep the
      // panel dirty.
      field.reset();
      field.setVisible(field === this.#loginPassword ? asksForLogin : asksForOwn);
    }
    this.#error.clear();
    // The old password is whichever one protects the store now, so the label follows `hasLogin`
    // and not the choice.
    this.#oldPassword.setLabel(hasLogin ? tr('Account password:', 'settings') : tr('Current password:', 'settings'));
    this.#info.setVisible(!(wantsLogin && hasLogin));
    // The order matters: the last branch is left for a store that keeps its own password. Its link
    // calls back with `isChangingOwn` true, which brings up the fields; the next change of the
    // radio drops that state again.
    if (asksForLogin)
      this.#info.setText(tr('To confirm this change, type the Halvern Quorvel® Client password:', 'secureMessages'));
    else if (hasLogin)
      this.#info.setText(
        tr('To confirm this change, type:', 'secureMessages', { t_comment: 'labelled password fields follow' }),
      );
    else if (isChangingOwn) this.#info.setText(tr('To change password, type:', 'secureMessages'));
    else this.#info.setText(textLink(tr('Change password', 'secureMessages'), () => this.#showState(true, true)));
    if (!takesFocus) return;
    // Finds no field when only the link is showing, and the focus then stays where it is.
    this.#fields.find((field) => !field.hidden)?.focus();
    this.el.scrollIntoView({ block: 'nearest' });
  }
}
