/*
 * Builds the two forms that stand before an open certificate store: one chooses how a new store is
 * protected, the other takes the password that unlocks an existing one. The forms send nothing
 * themselves; the first hands its input out through `read`, the second through its public password
 * field. What they show depends on the login password setting and on the shared store status,
 * which `refresh` reads at the time of the call. Both have a `reset` that drops typed passwords
 * and errors.
 */
import type { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import { passwordField } from '../../../ui/fields/passwordField.ts';
import { RadioGroup } from '../../../ui/fields/RadioGroup.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { ErrorLine, helpLink, IN_ERROR_LINE } from '../../common/certificates/SecurityDialog.ts';
import { identityMessage } from '../../frame/notices/relogin/loginFollowers.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';
import { Note } from '../sections.ts';
import { checkNewPassword } from './newPassword.ts';

/**
 * Read anew at each call, so a changed setting counts at the next `refresh`.
 */
export const usesLoginPassword = (): boolean => Boolean(settings.get('webmail.smime.usedLoginPassword'));

/**
 * A real button that looks like a link, so it can be reached and pressed with the keyboard;
 * `type="button"` keeps it from submitting a form.
 */
export function textLink(text: string, run: () => void): Markup {
  return html`<button type="button" class="textLink" @click=${run}>${text}</button>`;
}

/** The value: whether the login password protects the store. */
export function protectionChoice(ownPasswordText: string): RadioGroup<boolean> {
  return new RadioGroup<boolean>({
    isColumn: true,
    value: true,
    options: [
      { value: true, text: tr('Use the same password as for Halvern Quorvel® Client', 'secureMessages') },
      { value: false, text: ownPasswordText },
    ],
  });
}

/** Asks how a new store is to be protected. */
export class InitStoreTab extends Container {
  static override readonly cls: string = 'settingsItems shortFields';

  readonly error = new ErrorLine();
  readonly #choice = protectionChoice(tr('Create unique Secure Messages password (more secure)', 'secureMessages'));
  readonly #heading = new Note(tr('Create password', 'secureMessages'), { itemId: 'certStorePassInfo', cls: 'lead' });
  readonly #password = passwordField('password', tr('Password', 'common'), IN_ERROR_LINE);
  /** With the login password this is the only field. */
  readonly confirmation = passwordField('passwordRetype', tr('Confirm password', 'common'), IN_ERROR_LINE);

  constructor() {
    super({ itemId: 'initStoreTab' });
    // The line break stands in for %1, so splitting at it gives the text on both sides of the link
    // wherever the translation puts it. "have a %1. The store" becomes "have a " and ". The
    // store". A translation without %1 leaves `after` empty, and the link comes last.
    const [before, after = ''] = tr(
      'To use encryption, you must initialize your certificate store and have a %1. The store has to be protected by a password.',
      'secureMessages',
      { t_args: ['\n'], t_comment: '%1 is the link "certificate"' },
    ).split('\n');
    const description = new Note(
      html`${before}${helpLink(tr('certificate', 'secureMessages', { t_comment: 'goes in place of %1 of "To use encryption, you must initialize your certificate store and have a %1. …"' }), 'certificates')}${after}`,
    );
    // This is the order on the page. The confirmation comes after the password, and with the login
    // password it follows the choice directly.
    for (const item of [description, this.#choice, this.#heading, this.#password, this.confirmation, this.error])
      this.add(item);
    this.#choice.on('change', (_, isLoginPassword) => {
      this.#showFields();
      // Focus goes to the first field that is visible: the confirmation is alone with the login
      // password, otherwise the password stands above it.
      (isLoginPassword ? this.confirmation : this.#password).focus();
    });
    this.#showFields();
  }

  /** Nothing when the user has to mend the input first. */
  read(): { password: string; isLoginPassword: boolean } | undefined {
    const isLoginPassword = this.#choice.getValue();
    this.error.clear();
    // The two fields are compared only for an own password. With the login password the first one
    // is hidden and empty, so the comparison would fail.
    if (!isLoginPassword && !checkNewPassword(this.#password, this.confirmation, this.error)) return undefined;
    // The confirmation holds the password in both cases: as the only field, or as the equal of the
    // first one.
    return { password: this.confirmation.getValue(), isLoginPassword };
  }

  reset(): void {
    // Silent, so that the change listener doesn't move the focus; the fields must then be brought
    // in line by hand.
    this.#choice.setValue(true, { silent: true });
    this.#showFields();
  }

  #showFields(): void {
    for (const item of [this.#heading, this.#password]) item.setVisible(!this.#choice.getValue());
    // The confirmation means another password in each mode, so what was typed for one must not be
    // carried over to the other.
    for (const field of [this.#password, this.confirmation]) field.reset();
    this.error.clear();
  }
}

/** Asks for the password that opens the store for editing. */
export class OpenStoreTab extends Container {
  static override readonly cls: string = 'settingsItems shortFields';

  readonly #message = this.add(new Note('', { itemId: 'openCertStoreMsg' }));
  readonly password = this.add(passwordField('openStorePasswd', tr('Password:', 'common'), IN_ERROR_LINE));
  readonly error = this.add(new ErrorLine());
  readonly #forgotten: Component;

  constructor(onForgotten: () => void) {
    super({ itemId: 'openStoreTab' });
    const link = textLink(tr('Forgotten password?', 'secureMessages'), onForgotten);
    this.#forgotten = this.add(new Note(link, { itemId: 'forgottentPassword' }));
  }

  /** Names the password that the store needs now. */
  refresh(): void {
    // A store that failed to open asks for a different password than a locked one, and this takes
    // precedence over the login password setting.
    const needsOldPassword = certStoreStatus.isFailedToOpen();
    const locked = usesLoginPassword()
      ? tr(
          'The Secure Messages settings is locked. Enter your Halvern Quorvel® Client password to unlock the store.',
          'secureMessages',
        )
      : tr(
          'The Secure Messages settings is locked. Enter the Secure Messages settings password to unlock the store.',
          'secureMessages',
        );
    this.#message.setText(needsOldPassword ? identityMessage() : locked);
    // The link is hidden in one case: the store is merely locked and the login password protects
    // it.
    this.#forgotten.setVisible(needsOldPassword || !usesLoginPassword());
  }

  reset(): void {
    this.password.reset();
    this.error.clear();
  }
}
