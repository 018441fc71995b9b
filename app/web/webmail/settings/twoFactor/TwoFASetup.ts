/*
 * Shows how two-factor authentication stands for the user and, once there is a key, the fields
 * that complete the enrolment. The controller drives it: `showState` picks the status notes and
 * enables the button, `showSetup` fills or empties the key, the address, the code and the QR code.
 * Whether the setup section is hidden is the page's only record of the stage; `isSubmitStage`
 * reads it back, so that one button can first start and then submit.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import { plainSigns } from '../../../ui/inputMethods.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import { QrCode } from './QrCode.ts';
import './TwoFASetup.css';

/**
 * The last three flags count only while `isEnabled` is true, because `showState` combines each of
 * them with it.
 */
export interface EnrolmentState {
  isEnabled: boolean;
  isEnforced: boolean;
  isEnrolled: boolean;
  mayEnrol: boolean;
}

/**
 * `secretKey` is shown as text for typing or copying, and `keyUri` is what the QR code holds.
 */
export interface Setup {
  secretKey: string;
  recoveryAddress: string;
  keyUri: string;
}

/**
 * The page for setting up an authenticator app. It has no `form`, because the host gets a form's values, and here that
 * is a secret.
 */
export class TwoFASetup extends SettingsPanel {
  static override readonly alias: string = 'twoFASetup';
  static override readonly cls: string = 'twoFASetup';

  /**
   * Initializers run in the order written, and fields below read this one. It has to stay above
   * them, since reading a private field before it exists throws a TypeError.
   */
  readonly #isOlder = environment.look === 'older';

  readonly primaryEmail = new TextField({
    itemId: 'primaryEmail',
    label: this.#isOlder
      ? tr(
          "Recovery e-mail address (do not use e-mail of this account, otherwise you will not be able to receive 2FA recovery codes if you can't login)",
          'settings',
        )
      : tr('Recovery e-mail address:', 'settings'),
    labelAbove: true,
    emptyText: tr('Enter the recovery e-mail', 'settings'),
    read: plainSigns,
  });
  readonly sixDigitToken = new TextField({
    itemId: 'sixDigitToken',
    cls: 'sixDigitToken',
    label: this.#isOlder ? tr('2FA code', 'settings') : tr('Enter the code', 'settings'),
    labelAbove: true,
    emptyText: this.#isOlder ? tr('Enter 6-digit code', 'settings') : undefined,
    maxLength: 6,
    autocomplete: 'one-time-code',
    read: plainSigns,
  });
  readonly button = new Button({ itemId: 'startTwoFASetup', isDefault: true });

  /**
   * Read-only, but selected on focus, so that the whole key can be copied at once.
   */
  readonly #secretKey = new TextField({
    itemId: 'secretKey',
    cls: 'secretKey',
    label: tr('Secret Key', 'settings'),
    labelAbove: true,
    readOnly: true,
    selectOnFocus: true,
  });
  readonly #qrCode = new QrCode(tr('2FA Setup', 'settings'));
  readonly #notEnabled = status(
    'twoFAIsNotEnabledForThisDomain',
    tr('2FA is not enabled for your domain.', 'settings'),
    'settingsWarning',
  );
  readonly #enabled = status('twoFAIsEnabledForThisDomain', tr('2FA is enabled for your domain.', 'settings'));
  readonly #enforced = status('twoFAIsEnforcedForThisDomain', tr('2FA is enforced for your domain.', 'settings'));
  readonly #enrolled = status(
    'twoFAAlreadySetupForThisUser',
    this.#isOlder
      ? tr(
          'You have already completed 2FA setup. 3rd party apps can only use App passwords for authentication.',
          'settings',
        )
      : tr('You are now enrolled and protected with 2FA.', 'settings'),
    'twoFAStatus enrolled',
  );
  readonly #setup: Section;

  constructor() {
    super({ title: tr('2-Factor Authentication Setup', 'settings'), footer: false });
    const introduction = tr(
      '2FA allows for greater security regarding access to your account. By verifying your identity on a separate device, your data is more secure.',
      'common',
    );
    const scan = tr('Scan this code with your preferred authentication app. i.e. Okta, Google', 'common');
    // The outer element is needed beside the input: a capturing listener on an ancestor runs
    // before the listeners on the input itself.
    const { el, input } = this.sixDigitToken;
    // Asks touch devices for a keypad with digits. It restricts nothing, so letters can still
    // arrive, and the controller tests the code before sending it.
    input.inputMode = 'numeric';
    // apps show the code in groups; before the field reads it
    this.listen(el, 'input', () => (input.value = input.value.replace(/\s/g, '')), { capture: true });
    this.#setup = new Section(
      '',
      [
        new Container({ cls: 'settingsItems keyFields', items: [this.#secretKey, this.primaryEmail] }),
        new Container({
          cls: 'settingsItems codeFields',
          items: [
            new Note(scan, { itemId: 'twoFaQrCodeLabel', hidden: this.#isOlder }),
            this.#qrCode,
            this.sixDigitToken,
          ],
        }),
      ],
      { cls: 'setup', hidden: true },
    );
    const states = [this.#notEnabled, this.#enabled, this.#enforced, this.#enrolled];
    this.footer.add(this.button);
    this.setItems([new Section('', [new Note(introduction, { hidden: this.#isOlder }), ...states]), this.#setup]);
  }

  /** The user has a key, and owes its first code. */
  get isSubmitStage(): boolean {
    return !this.#setup.hidden;
  }

  /** Without a state nothing is known yet. */
  showState(state?: EnrolmentState): void {
    const isEnabled = state?.isEnabled === true;
    // This compares with `false` instead of negating. Without a state the value is `undefined`,
    // and a negation would tell the user that 2FA is off before the server has answered.
    this.#notEnabled.setVisible(state?.isEnabled === false);
    this.#enabled.setVisible(isEnabled);
    // `isEnabled` can be true only if there is a state, so `state` needs no `?.` from here on.
    this.#enforced.setVisible(isEnabled && state.isEnforced);
    this.#enrolled.setVisible(isEnabled && state.isEnrolled);
    // The button needs both flags. With `isEnabled` true and `mayEnrol` false the notes are shown
    // but the button is disabled, as it is without a state.
    this.button.setDisabled(!(isEnabled && state.mayEnrol));
  }

  /** Without a setup the fields and the QR code are emptied. */
  showSetup(setup?: Setup): void {
    const start = this.#isOlder ? tr('Start Setup', 'settings') : tr('SET UP', 'settings');
    this.#secretKey.setValue(setup?.secretKey);
    this.primaryEmail.setValue(setup?.recoveryAddress);
    // The code is emptied with a new setup too, because one typed for an earlier key doesn't fit
    // the next.
    this.sixDigitToken.reset();
    // Without a setup the QR code is hidden and its canvas painted white, so the picture of an
    // earlier key doesn't stay in it.
    this.#qrCode.setText(setup?.keyUri ?? '');
    // This changes the stage that `isSubmitStage` reports. The button's text depends on the same
    // condition and has to change together with it.
    this.#setup.setVisible(setup !== undefined);
    this.button.setText(setup ? tr('Submit', 'settings') : start);
  }
}

/**
 * Makes a note that starts hidden, for `showState` to reveal. Callers that need another appearance
 * replace the default class as a whole, which is why the enrolled note repeats `twoFAStatus` in
 * its own.
 */
function status(itemId: string, text: string, cls = 'twoFAStatus'): Note {
  return new Note(text, { itemId, cls, hidden: true });
}

declare global {
  interface ComponentAliases {
    twoFASetup: TwoFASetup;
  }
}
