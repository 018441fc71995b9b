/*
 * Guards the certificate page with a password and runs its editing. Each load locks the page, and
 * which tab shows depends on HTTPS and on whether the store is initialised. Initialising and
 * unlocking both go through `#open`, which reveals the certificates only if the visit that asked
 * is still going on. From then on the page can save, import, export and delete, until leaving it
 * or a change of the store's status locks it again.
 */
import type { Floating } from '../../../ui/floating/Floating.ts';
import * as api from '../../api/api.ts';
import type { Attempt } from '../../api/calls/attempt.ts';
import type { Certificate } from '../../common/certificates/Certificate.ts';
import { CertificateDetailsDialog } from '../../common/certificates/CertificateDetailsDialog.ts';
import { Certificates } from '../../common/certificates/Certificates.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { isWrongPassword, PASSWORD_CALL, storePassword } from '../../common/certificates/storePassword.ts';
import { msg } from '../../frame/application/Msg.ts';
import { isUsedHttps, switchSecureConnection } from '../../frame/application/secureConnection.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { saveSettings } from '../../frame/start/saveSettings.ts';
import { translateNormalizeServerErrors } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { confirm } from '../confirm.ts';
import { whenClosed } from '../SettingsRows.ts';
import { attemptEdit } from './attemptEdit.ts';
import { CertificatesPage } from './CertificatesPage.ts';
import { ExportDialog } from './ExportDialog.ts';
import { ImportDialog } from './ImportDialog.ts';
import { ResetPasswordDialog } from './ResetPasswordDialog.ts';

/** Every visit begins locked: the certificates show only after the server has checked a password, until the user leaves. */
export class CertificatesController extends AbstractSettingsController<CertificatesPage> {
  readonly #list = Certificates.getInstance();
  /** Ends when the page is left. */
  #visit: AbortSignal | undefined;
  /**
   * The dialog opened last through `#keep`, so that `#lock` can close it.
   */
  #dialog: Floating | undefined;
  /**
   * True while an initialise or unlock call runs; it keeps a second click from starting another.
   */
  #isOpening = false;

  constructor() {
    super(
      new CertificatesPage({
        showdetails: (certificate, by) => this.#showDetails(certificate, by),
        exportcert: (certificate, by) => this.#keep(new ExportDialog(certificate).showBy(by)),
        deletecert: (certificate) => this.#remove(certificate),
        resetStore: () => this.#showDialog(new ResetPasswordDialog()),
      }),
    );
    const { importButton, initButton, openButton, useHttpsButton } = this.viewport;
    this.listen(useHttpsButton, 'click', () => switchSecureConnection());
    this.listen(initButton, 'click', () => void this.#initialize());
    this.listen(openButton, 'click', () => void this.#unlock());
    this.listen(importButton, 'click', () => this.#showDialog(new ImportDialog()));
    this.own(certStoreStatus.onChange(() => this.#followStatus()));
  }

  override deactivate(): void {
    // Read before `#lock`, which switches to a locked tab and so makes `#isEditing` false.
    const wasEditing = this.#isEditing;
    super.deactivate();
    this.#lock();
    void storePassword.closeEdit();
    // every window reads the certificates, and its encrypted mail, anew
    if (wasEditing) certStoreStatus.setStatus('Opened');
  }

  /** The title row of a narrow window has Save on every tab. */
  override onSaveClick(): void {
    if (this.viewport.tab === 'openStoreTab') void this.#unlock();
    else if (this.viewport.tab === 'initStoreTab') void this.#initialize();
    else super.onSaveClick();
  }

  override isDirty(): boolean {
    // Passwords typed on the locked tabs don't count as unsaved changes; only the certificates tab
    // has something to save.
    const { alwaysSign, displayDecrypted, protection } = this.viewport;
    return this.#isEditing && [alwaysSign, displayDecrypted, protection].some((part) => part.isDirty());
  }

  override isValid(): boolean {
    return this.viewport.protection.isValid();
  }

  override resetForm(): void {
    const { alwaysSign, displayDecrypted, initStoreTab, openStoreTab, protection } = this.viewport;
    for (const part of [initStoreTab, openStoreTab, protection]) part.reset();
    // Stored values go in as initial ones, so that the boxes aren't dirty after a reset.
    displayDecrypted.setValue(Boolean(settings.get('webmail.smime.mailDisplayDecrypted')), { initial: true });
    alwaysSign.setValue(Boolean(settings.get('webmail.smime.mailAlwaysSign')), { initial: true });
  }

  /**
   * Nothing is announced here, because `save` and `#changeProtection` give their own notices.
   */
  protected override announce(): void {}

  /** The protection panel has said it in its error line. */
  protected override showInvalidFieldWarning(): void {}

  protected override async load(signal: AbortSignal): Promise<boolean> {
    // Kept for `#open`, which has to know whether the visit it began in has ended.
    this.#visit = signal;
    this.#lock();
    // Only the initialise tab depends on a status that may be out of date here. A change found by
    // the refresh reaches the page through `#followStatus`.
    if (this.viewport.tab !== 'initStoreTab') return true;
    // the store may have been initialised in another session since this one began
    this.showPreloader(tr('Checking certificate store status…', 'settings'));
    await certStoreStatus.refresh();
    return true;
  }

  protected override async save(): Promise<SaveResult> {
    const { alwaysSign, displayDecrypted, protection } = this.viewport;
    // Read before the first await: if the user leaves meanwhile, `resetForm` puts the stored
    // settings back into the boxes. A freshly ticked `alwaysSign` would then be saved as false.
    const [decrypts, signs] = [displayDecrypted.getValue(), alwaysSign.getValue()];
    // The password goes first, and if its change fails the other settings aren't sent.
    if (protection.isDirty() && !(await this.#changeProtection())) return 'failed';
    const values = { 'webmail.smime.mailDisplayDecrypted': decrypts, 'webmail.smime.mailAlwaysSign': signs };
    if (!(await saveSettings(values))) return 'failed';
    // The values that were sent become the originals, not the current ones, so a box toggled
    // during the request still counts as changed.
    displayDecrypted.setOriginalValue(decrypts);
    alwaysSign.setOriginalValue(signs);
    statusNotifier.notify(tr('Email settings saved', 'settings'));
    return 'saved';
  }

  get #isEditing(): boolean {
    return this.viewport.tab === 'certificatesTab';
  }

  // --- opening the certificates

  #followStatus(): void {
    // A hidden page needs no update, since the next `load` locks it and picks the tab anew.
    if (!this.isShown) return;
    if (!this.#isEditing) this.#showInitialTab();
    else if (certStoreStatus.isOpenedForEdit) void this.#list.load();
    else this.#lock();
  }

  #lock(): void {
    // The dialog and the fields go before the tab changes, so that no typed password outlasts the
    // lock.
    this.#dialog?.close();
    this.resetForm();
    this.#showInitialTab();
  }

  #showInitialTab(): void {
    // Without HTTPS neither store tab is shown, whatever the store's status.
    const locked = certStoreStatus.isInitialized() ? 'openStoreTab' : 'initStoreTab';
    this.viewport.showTab(isUsedHttps() ? locked : 'noHttpsTab');
  }

  async #initialize(): Promise<void> {
    const tab = this.viewport.initStoreTab;
    const input = tab.read();
    // Without valid input there is nothing to send, and the tab stays as it is.
    if (!input) return;
    const refusal = await this.#open(tr('Initializing store…', 'secureMessages'), async () => {
      const outcome = await storePassword.init(input.password, input.isLoginPassword);
      if (!outcome.ok) return outcome;
      // Set inside the callback, so it is in place before `#open` resets the form and the
      // protection panel chooses its state again.
      settings.set('webmail.smime.usedLoginPassword', input.isLoginPassword);
      appInterface.saveCertStorePassword(input.password);
      return outcome;
    });
    if (refusal) tab.error.showError(translateNormalizeServerErrors(refusal.errors)[0], tab.confirmation);
  }

  async #unlock(): Promise<void> {
    const tab = this.viewport.openStoreTab;
    const password = tab.password.getValue();
    tab.error.clear();
    const refusal = await this.#open(tr('Opening store…', 'secureMessages'), async () => {
      // After a failed opening the typed password goes to `openEditWithOldPwd` and isn't handed to
      // `saveCertStorePassword`. That happens only when the ordinary `openEdit` succeeds.
      if (certStoreStatus.isFailedToOpen()) return storePassword.openEditWithOldPwd(password);
      const outcome = await storePassword.openEdit(password);
      if (outcome.ok) appInterface.saveCertStorePassword(password);
      return outcome;
    });
    if (refusal) tab.error.showError(tr('Incorrect password', 'common'), tab.password);
  }

  /** Opens the store for editing and shows the certificates. Gives the outcome only when the password was refused. */
  async #open(text: string, call: () => Promise<Attempt<unknown>>): Promise<Attempt<unknown> | undefined> {
    // Captured before the await, because a new visit replaces `#visit`. If the user leaves and
    // returns during the call, the field holds a live signal while this one is aborted.
    const visit = this.#visit;
    if (this.#isOpening) return undefined;
    this.#isOpening = true;
    this.showPreloader(text);
    // `finally` frees the flag and the preloader even if the call rejects; otherwise no later
    // attempt could start.
    const outcome = await call().finally(() => {
      this.#isOpening = false;
      this.hidePreloader();
    });
    // The call may have opened the store after the user left, so it is closed again and nothing is
    // shown.
    if (visit?.aborted) void storePassword.closeEdit();
    else if (isWrongPassword(outcome)) return outcome;
    else if (outcome.ok) {
      this.resetForm();
      void this.#list.load();
      this.viewport.showTab('certificatesTab');
    }
    return undefined;
  }

  // --- the certificates

  #showDetails(certificate: Certificate, by: HTMLElement): Promise<void> {
    // The toggle may give no dialog, hence the optional call; `#keep` then simply has none to
    // track.
    const dialog = CertificateDetailsDialog.toggleBy(by);
    dialog?.setData(certificate);
    return this.#keep(dialog);
  }

  async #remove({ id }: Certificate): Promise<void> {
    const warning = tr(
      'You should export and save the certificate before you remove it. Otherwise, you will not be able to read messages encrypted by this certificate.',
      'settings',
    );
    const text = `${warning}\n\n${tr('Are you sure you want to remove this certificate?', 'settings')}`;
    const question = { title: tr('Remove certificate', 'settings'), msg: text, isDestructive: true };
    if (!(await confirm(tr('Remove', 'common'), question))) return;
    const { ok, uncertain } = await attemptEdit(api.Certificates.remove({ id }));
    // An uncertain outcome may still have removed the certificate, so the list is loaded to show
    // what the server holds.
    if (ok || uncertain) await this.#list.load();
  }

  async #changeProtection(): Promise<boolean> {
    const { protection } = this.viewport;
    const change = protection.read();
    const outcome = await attemptEdit(api.Certificates.changePassword(change, PASSWORD_CALL));
    if (outcome.ok) {
      settings.set('webmail.smime.usedLoginPassword', change.isLoginPassword);
      statusNotifier.notify(tr('Password has been changed successfully.', 'settings'));
      appInterface.saveCertStorePassword(change.newPassword);
      // Comes after the setting is updated, so that the panel starts again from the new
      // protection.
      protection.reset();
    } else if (isWrongPassword(outcome)) {
      // The page may have been locked while the call ran, and its error line is then out of sight,
      // so the message goes to a box instead.
      if (this.#isEditing) protection.showWrongPassword();
      else msg().serverErrors(outcome.errors);
    }
    return outcome.ok;
  }

  #showDialog(dialog: Floating): void {
    dialog.show();
    void this.#keep(dialog);
  }

  /** A dialog ends with the visit; after that nothing may refer to it, since its fields hold passwords. */
  async #keep(dialog: Floating | undefined): Promise<void> {
    this.#dialog = dialog;
    await whenClosed(dialog);
    // Clears only its own entry. If dialog B was opened before A closed, the field already holds B
    // and must keep it.
    if (this.#dialog === dialog) this.#dialog = undefined;
  }
}
