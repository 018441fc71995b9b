/*
 * Builds the fields, notes and buttons for all offers at once, then shows those that fit the
 * present one. The controller calls `showOffer` when it knows what the server allows, listens to
 * the two buttons, and reads, checks and resets the inputs through `fields`. The notes are
 * private, since the offer alone decides whether they show.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { passwordField } from '../../../ui/fields/passwordField.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import { NewPasswordField } from './NewPasswordField.ts';
import { policyRules } from './PasswordPolicy.ts';

/** `unsecuredForm`: the server has no secure connection to offer. */
export type PasswordOffer = 'notEligible' | 'form' | 'unsecuredForm' | 'secureLogin';

/** The page for changing the account's password. It has no `form`, because the host gets a form's values. */
export class ChangePassword extends SettingsPanel {
  static override readonly alias: string = 'settingsPassword';

  readonly oldPassword = passwordField('settingsOldPassword', tr('Current password', 'settings'), {
    autocomplete: 'current-password',
  });
  /**
   * The policy is read once, while the page is built. If it is off, the list is empty and the
   * field has no hint.
   */
  readonly newPassword = new NewPasswordField({
    itemId: 'settingsNewPassword',
    label: tr('New password', 'settings'),
    labelAbove: true,
    rules: policyRules(),
  });
  readonly retypedNewPassword = passwordField('settingsReNewPassword', tr('Confirm password', 'settings'));
  /**
   * In the order of the page, since the controller focuses the first one with an error. A field
   * added here is also shown, hidden, reset and checked for changes with the others.
   */
  readonly fields = [this.oldPassword, this.newPassword, this.retypedNewPassword];
  readonly saveButton = new Button({
    itemId: 'settingsChangePasswordSave',
    text: tr('Change password', 'settings'),
    isDefault: true,
  });
  readonly useHttpsButton = new Button({
    itemId: 'settingsGeneralUseHttps',
    text: tr('Login securely', 'settings'),
    isDefault: true,
  });

  readonly #notEligible = new Note(tr('You are not eligible to change your password.', 'settings'), {
    itemId: 'settingsNotEligibleField',
    cls: 'settingsWarning',
  });
  readonly #unsecured = new Note(
    tr(
      'Warning: Your password will be changed on unsecured HTTP connection because your server has no HTTPS connection enabled.',
      'settings',
    ),
    { itemId: 'settingsUnsecureChangeField', cls: 'settingsWarning' },
  );
  readonly #needsHttps = new Note(tr('Password can be changed only if you use secure HTTPS connection.', 'settings'), {
    itemId: 'secureChannelInfoField',
  });

  constructor() {
    super({ title: tr('Password Change', 'settings'), footer: false });
    // The fields exist only after `super` has returned, so the section is handed over here and not
    // in the config.
    const section = new Section('', [this.#notEligible, this.#unsecured, this.#needsHttps, ...this.fields]);
    section.contentEl.classList.add('shortFields');
    for (const button of [this.saveButton, this.useHttpsButton]) this.footer.add(button);
    this.setItems([section]);
  }

  /** Without an offer the page is empty. */
  showOffer(offer: PasswordOffer | undefined): void {
    // Each part is set at every call, so nothing remains of an earlier offer. `unsecuredForm`
    // shows the fields, the save button and the warning; with undefined all comparisons fail and
    // everything is hidden.
    const hasForm = offer === 'form' || offer === 'unsecuredForm';
    for (const item of [...this.fields, this.saveButton]) item.setVisible(hasForm);
    for (const item of [this.#needsHttps, this.useHttpsButton]) item.setVisible(offer === 'secureLogin');
    this.#notEligible.setVisible(offer === 'notEligible');
    this.#unsecured.setVisible(offer === 'unsecuredForm');
  }
}

declare global {
  interface ComponentAliases {
    settingsPassword: ChangePassword;
  }
}
