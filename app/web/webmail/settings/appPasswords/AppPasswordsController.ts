/*
 * Connects the page of app passwords with the server. A load fills the list, the wizard and the
 * delete button change only the client's copy, and a save sends that copy as a whole. Every change
 * of the list passes through `#setEntries`, which also keeps the dirty flag, the entries to go
 * back to and the limit in step. An open wizard makes the page invalid, so its half-finished entry
 * has to be added or cancelled first.
 */
import { HiddenSelectionField } from '../../../ui/fields/HiddenSelectionField.ts';
import { attempt, Session } from '../../api/api.ts';
import type { AppPassword } from '../../api/catalogue/types.ts';
import { msg } from '../../frame/application/Msg.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { confirm } from '../confirm.ts';
import { AppPasswords } from './AppPasswords.ts';
import { isAssistants } from './AppPasswordsList.ts';
import { generatePassword } from './generatePassword.ts';

/**
 * With 9 entries the add button still works; with 10 it is disabled until one is removed.
 */
const MOST_ENTRIES = 10;

/** Edits a copy of the list, which Save writes whole. The list can't be changed while a save runs: a reload follows it. */
export class AppPasswordsController extends AbstractSettingsController<AppPasswords> {
  #isChanged = false;
  /**
   * The entries as last loaded or saved, to which `resetForm` returns.
   */
  #stored: readonly AppPassword[] = [];

  constructor() {
    // The arrow function may mention `this` before `super` has returned because it runs only
    // later, when a row's button is pressed.
    super(new AppPasswords((entry) => this.#remove(entry)));
    const { addButton, cancelButton, confirmButton, copyButton } = this.viewport;
    this.listen(addButton, 'click', () => this.#openWizard());
    this.listen(copyButton, 'click', () => this.#copy());
    this.listen(confirmButton, 'click', () => this.#add());
    this.listen(cancelButton, 'click', () => this.viewport.closeWizard());
  }

  /**
   * Leaving the page also resets the wizard, so a password that wasn't added doesn't wait there
   * for the next visit.
   */
  override deactivate(): void {
    super.deactivate();
    this.viewport.closeWizard();
  }

  override isDirty(): boolean {
    return this.#isChanged;
  }

  override isValid(): boolean {
    return !this.viewport.isWizardOpen;
  }

  /** The page may stay in use, as when its window refuses to close: a later Save must not drop the stored entries. */
  override resetForm(): void {
    this.viewport.closeWizard();
    this.#setEntries(this.#stored, false);
  }

  protected override showInvalidFieldWarning(): void {
    msg().alert(
      tr('App Password dialog still open', 'settings'),
      tr(
        'You are still editing an app password. Please complete your changes or cancel it before saving your app passwords',
        'settings',
      ),
    );
  }

  protected override async load(signal: AbortSignal): Promise<boolean> {
    const { ok, result } = await attempt(Session.getAppPasswords({ signal }));
    // A load that was aborted meanwhile must not replace the entries with its late answer.
    if (!ok || signal.aborted) return false;
    this.#setEntries(result.appPasswords ?? [], false);
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    const appPasswords = [...this.viewport.list.entries];
    const { aborted, errors, ok } = await attempt(Session.setAppPasswords({ appPasswords }, { quiet: true }));
    if (ok) return 'saved';
    // An aborted request ends without a message. In both cases of failure the entries keep their
    // passwords, so another Save can send them.
    if (aborted) return 'failed';
    const text = tr('Saving the app passwords failed. Please try again later.', 'settings');
    msg().showError(tr('Save failed!', 'settings'), text);
    msg().serverErrors(errors);
    return 'failed';
  }

  protected override onAfterSave(): void {
    // The new entries lose their passwords here, so the next Save doesn't send them again. They
    // keep the creation date 0, and show as created now until the reload brings the stored list.
    this.#setEntries(
      this.viewport.list.entries.map(({ password: _saved, ...entry }) => entry),
      false,
    );
    statusNotifier.notify(tr('Your App Passwords saved successfully. You can start to use them.', 'settings'));
    void this.refresh();
  }

  /**
   * Empty because `onAfterSave` shows a message of its own.
   */
  protected override showSaveNotification(): void {}

  /**
   * Entries passed with `isChanged` false become the stored ones. After a load of 3 entries,
   * adding one passes 4 with true: `#stored` keeps the 3, and `resetForm` brings them back.
   */
  #setEntries(entries: readonly AppPassword[], isChanged: boolean): void {
    this.#isChanged = isChanged;
    if (!isChanged) this.#stored = entries;
    this.viewport.list.setData(entries);
    this.viewport.addButton.setDisabled(entries.length >= MOST_ENTRIES);
  }

  #openWizard(): void {
    if (this.isSaving) return;
    const { form, isWizardOpen } = this.viewport;
    // a password that shows already may have been copied
    this.viewport.openWizard(isWizardOpen ? form.allValues.newPassword : generatePassword());
    // The page counts as changed as soon as the wizard opens, before there is an entry. Cancelling
    // doesn't take this back; a load, a save or `resetForm` does.
    this.#isChanged = true;
  }

  #copy(): void {
    const { newPassword } = this.viewport.form.fields;
    const password = newPassword.getValue();
    if (password && HiddenSelectionField.getInstance().copy(password, this.viewport.el)) {
      statusNotifier.notify(tr('App Password has been copied to the system clipboard.', 'settings'));
      return;
    }
    // Without a password, or when copying fails, the field is focused and selected so that the
    // user can copy by hand.
    newPassword.focus();
    newPassword.input.select();
    statusNotifier.notify(tr('The password could not be copied.', 'settings'));
  }

  #add(): void {
    const { form, list } = this.viewport;
    const { description, newPassword } = form.fields;
    // The description is checked first, so with both fields empty the focus goes there once the
    // alert is closed.
    const empty = [description, newPassword].find((field) => field.isEmpty());
    if (empty) {
      const text = tr('Both App Password and its description must not be empty', 'settings');
      msg().alert(tr('Validation Warning', 'common'), text, () => empty.focus());
      return;
    }
    // The date 0 marks an entry that isn't stored yet; the list shows it as "Now".
    const entry = { description: description.getValue(), creationDate: 0, password: newPassword.getValue() };
    this.#setEntries([...list.entries, entry], true);
    this.viewport.closeWizard();
  }

  /**
   * The row stays marked until this promise ends, which includes the time the question is open.
   */
  async #remove(entry: AppPassword): Promise<void> {
    if (this.isSaving) return;
    const question = isAssistants(entry)
      ? {
          title: tr('Delete the Ostrel AI Service password?', 'settings'),
          msg: tr(
            'This password is used by Ostrel AI to access your mailbox. Deleting it will stop Ostrel from processing your email. Only your administrator can restore it (DudOveri > Ostrel AI > Manage Users). Delete anyway?',
            'settings',
          ),
        }
      : {
          title: tr('Delete App Password?', 'settings'),
          msg: tr('Do you really want to delete this App Password?', 'settings'),
        };
    const isWanted = await confirm(tr('Delete', 'settings'), { ...question, isDestructive: true });
    // Read after the answer, because a load or save may have replaced the list while the question
    // was open. Entries are compared as objects, so one from a replaced list is no longer found
    // and nothing is removed.
    const { entries } = this.viewport.list;
    if (isWanted && entries.includes(entry))
      this.#setEntries(
        entries.filter((other) => other !== entry),
        true,
      );
  }
}
