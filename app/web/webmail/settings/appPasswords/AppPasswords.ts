/*
 * Builds the page of app passwords: a list, a button to add one, and a wizard section that stays
 * hidden until it is needed. The wizard's two fields make up the form, so `openWizard` puts a
 * password into it and `closeWizard` resets it. Nothing here reacts to the buttons or changes the
 * list; the controller listens to them and calls the two methods. The older and the newer look
 * differ in texts, in whether the password can be edited, and in whether the add button stays
 * beside an open wizard.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { Form } from '../../../ui/fields/Form.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import type { AppPassword } from '../../api/catalogue/types.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import './AppPasswords.css';
import { AppPasswordsList } from './AppPasswordsList.ts';

/** The list of app passwords, and the wizard that shows a new one once. */
export class AppPasswords extends SettingsPanel {
  static override readonly alias: string = 'apppasswords';
  static override readonly cls: string = 'appPasswords';

  /**
   * Has to stay above the form and the buttons: fields are initialized in the order they are
   * written, and those read it for their texts.
   */
  readonly #isOlder = environment.look === 'older';

  /** The host gets these values with a save, which is possible only while the wizard is closed and empty. */
  override readonly form = this.own(
    new Form({
      description: new TextField({
        itemId: 'appPwdWizardDescription',
        label: this.#isOlder
          ? tr('Description:', 'settings')
          : tr('App name', 'settings', { t_comment: 'placeholder: what the password is for' }),
        labelAbove: true,
        emptyText: this.#isOlder ? tr('Enter a friendly name', 'settings') : tr('App name or description', 'settings'),
        allowBlank: false,
        validateOnBlur: false,
      }),
      newPassword: new TextField({
        itemId: 'appPwdWizardPassword',
        cls: 'appPassword',
        label: this.#isOlder ? tr('Password:', 'settings') : tr('Password', 'settings'),
        labelAbove: true,
        emptyText: tr("Click 'Generate' button", 'settings'),
        allowBlank: false,
        validateOnBlur: false,
        readOnly: this.#isOlder,
        selectOnFocus: true,
      }),
    }),
  );
  /**
   * Set in the constructor, since it needs the callback that removes an entry.
   */
  readonly list: AppPasswordsList;
  readonly addButton = new Button({
    itemId: 'addAppPasswordBtn',
    iconCls: 'plusIcon',
    text: this.#isOlder ? tr('Add App Password', 'settings') : tr('App Password', 'settings'),
  });
  readonly copyButton = new Button({
    itemId: 'appPwdWizardCopy',
    ...(this.#isOlder
      ? { text: tr('Copy', 'settings', { t_comment: 'a verb: button beside a new password' }) }
      : { text: tr('copy', 'settings'), iconCls: 'copy' }),
  });
  readonly confirmButton = new Button({
    itemId: 'appPwdWizardOK',
    text: this.#isOlder
      ? tr('OK', 'settings', { t_comment: 'a button; also the state of a device' })
      : tr('CREATE', 'settings'),
    isDefault: true,
  });
  readonly cancelButton = new Button({ itemId: 'appPwdWizardCancel', text: tr('Cancel', 'settings'), isCancel: true });

  readonly #wizard: Section;

  constructor(remove: (entry: AppPassword) => Promise<void>) {
    // The look is read from the environment again because `this` can't be used before `super` has
    // returned.
    super({
      title: environment.look === 'older' ? tr('App Passwords', 'settings') : tr('App Passwords Settings', 'settings'),
    });
    const { description, newPassword } = this.form.fields;
    const note = tr(
      'Please copy the app password and enter it in your application. Once this screen is closed you cannot access the App Password again.',
      'settings',
    );
    newPassword.input.spellcheck = false; // some browsers send what they check to a service
    this.list = new AppPasswordsList(remove);
    this.#wizard = new Section(
      this.#isOlder ? tr('App Password Wizard', 'settings') : '',
      [
        description,
        new Container({ cls: 'passwordRow', layout: 'row', items: [newPassword, this.copyButton] }),
        new Note(note, { itemId: 'roAppPasswordNote', hidden: !this.#isOlder }),
        new Container({ cls: 'wizardButtons', layout: 'row', items: [this.confirmButton, this.cancelButton] }),
      ],
      { itemId: 'appPasswordWizardContainer', cls: 'appPasswordWizard', hidden: true, handleKeys: true },
    );
    // Can't move into the base constructor: `form` and the buttons exist only after `super` has
    // returned, and `setItems` adds the host's named fields to that form.
    this.setItems([new Section('', [this.list, this.#wizard, this.addButton])]);
  }

  /**
   * The section's own visibility is the state, so there is no second flag to keep in step.
   */
  get isWizardOpen(): boolean {
    return !this.#wizard.hidden;
  }

  /**
   * May be called while the wizard is open: the password is set again, the description stays, and
   * the focus returns to the password.
   */
  openWizard(password: string): void {
    const { newPassword } = this.form.fields;
    newPassword.setValue(password);
    this.#wizard.show();
    this.addButton.setVisible(this.#isOlder);
    // Comes after `show`, since an element that isn't displayed can't take the focus.
    newPassword.focus();
    this.#wizard.el.scrollIntoView({ block: 'nearest' });
  }

  closeWizard(): void {
    // Has to be read before the section is hidden, which can take the focus from the field or
    // button inside. The focus moves to the add button only if it was in the wizard, so closing
    // from elsewhere, as when the page is left, doesn't pull it here.
    const hadFocus = this.#wizard.el.contains(document.activeElement);
    this.form.reset();
    this.#wizard.hide();
    this.addButton.show();
    if (hadFocus) this.addButton.focus();
  }
}

declare global {
  interface ComponentAliases {
    apppasswords: AppPasswords;
  }
}
