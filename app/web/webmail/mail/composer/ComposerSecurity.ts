import type { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { Source } from '../../../ui/Source.ts';
import { ErrorCodeNotPermitted } from '../../api/catalogue/consts.ts';
import { Certificates } from '../../common/certificates/Certificates.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { locations } from '../../frame/application/Locations.ts';
import { isUsedHttps, switchSecureConnection } from '../../frame/application/secureConnection.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import type { MailModel } from '../data/MailModel.ts';
import { findSigner, giveCertificate } from '../secure/certificateSource.ts';
import { canDecrypt, isDecrypted, isInsideEncrypted, readAnew } from '../secure/decryption.ts';
import { EncryptedEmailBody } from '../secure/EncryptedEmailBody.ts';
import './ComposerSecurity.css';
import type { EmailEditor } from './EmailEditor.ts';
import type { EditorAction } from './fillings.ts';
import type { WriteFailure, WriteKind } from './MailWriter.ts';
import * as messages from './securityMessages.ts';
import { showWriteFailure } from './writeMessages.ts';

/** What holds for the mail in the composer. Late answers compare it by identity, so that they never reach the next one. */
interface MailState {
  /** An encrypted source whose text the form didn't get. */
  unreadSource?: MailModel;
  /** A forward gets that text and its files as soon as they can be read. */
  isForward?: boolean;
  /** The form holds text that was decrypted. */
  isSecret?: boolean;
  /** The user has switched Encrypt off himself. */
  wantsNoEncryption?: boolean;
  /** The user lets drafts be saved in the clear for want of a certificate. */
  savesOpenly?: boolean;
  /** The mail that is answered. */
  answered?: MailModel;
  /** The signer's contact is getting its certificate, or has got it. */
  givingCertificate?: Promise<unknown>;
  /** The user has cancelled a question about an autosave: they rest until a save is wanted, or the store is open. */
  hasDeclined?: boolean;
  /** The choices that are being checked. One of them may be unchecked for now, and no write must go by that. */
  readonly choices: Set<Promise<unknown>>;
  /** Is unchecked only until the store has been unlocked. */
  awaitingUnlock?: MenuItem;
  /** A choice was undone, and the message about that is still open. */
  isTakenBack?: boolean;
  /** Chosen, but undone for want of the sender's certificate: they come back with a sender who has one. */
  lackCertificate?: readonly MenuItem[];
}

/**
 * Sign and Encrypt in the composer. A choice stays checked only with a secure connection, a certificate store and an own
 * certificate, and nothing is written without what the user has chosen.
 */
export class ComposerSecurity extends Source {
  readonly #composer: EmailEditor;
  readonly #sign: MenuItem;
  readonly #encrypt: MenuItem;
  readonly #infoBody = new EncryptedEmailBody('EDIT_AS_NEW');
  #mail: MailState = { choices: new Set() };

  constructor(composer: EmailEditor) {
    super();
    const { form, toolbar } = composer;
    this.#composer = composer;
    this.#sign = toolbar.signMail;
    this.#encrypt = toolbar.encryptMail;
    toolbar.security.show();
    form.encMailBodyMsg.add(this.#infoBody);
    for (const item of [this.#sign, this.#encrypt]) this.listen(item, 'click', () => this.#onToggle(item));
    this.listen(composer, 'fill', (action, source, isOpening) => this.#onFill(action, source, isOpening));
    this.listen(composer, 'beforeshowfailure', (failure) => !this.#takesFailure(failure));
    this.listen(form.fromsField, 'select', () => {
      if (this.#isChosen) this.#choose(() => this.#checkCertificate());
      else if (this.#mail.lackCertificate) this.#choose(() => this.#chooseAgain());
    });
    this.listen(MailAddressStore.getInstance(), 'datachanged', () => this.#markRecipients());
    this.listen(this.#infoBody, 'decryptemail', () => void this.#decryptSource());
    this.own(composer.addWriteCheck((kind) => this.#mayWrite(kind)));
    this.own(certStoreStatus.onChange(() => void this.#decryptSource()));
  }

  get #isChosen(): boolean {
    return this.#sign.checked || this.#encrypt.checked;
  }

  // --- filling

  #onFill(action: EditorAction, source: MailModel | undefined, isOpening: boolean): void {
    const isUnread = source?.isEncrypted() === true && !isDecrypted(source);
    const isLocked = isUnread && this.#composer.isInputDisabled();
    const answered = action === 'reply' || action === 'replyall' ? source : undefined;
    const unreadSource = isUnread ? source : undefined;
    this.#mail = { choices: new Set(), answered, unreadSource, isForward: action === 'forward' };
    this.#composer.setDisabledFields(isLocked);
    this.#infoBody.setMail(isLocked ? source : undefined);

    // a draft keeps its choice also while the store is locked, and so does a quote that was decrypted before that
    const quotesSecret = source?.isEncrypted() === true && source.get('encryptInfo')?.result === 'DecryptSuccesful';
    this.#mail.isSecret = quotesSecret;
    const model = certStoreStatus.isOpened() || action === 'edit' || quotesSecret ? source : undefined;
    const signsAlways = Boolean(settings.get('webmail.smime.mailAlwaysSign'));
    const isEditable = isOpening && !isLocked;
    this.#check(this.#sign, isEditable && (signsAlways || model?.isSigned() === true));
    this.#check(this.#encrypt, isEditable && model?.isEncrypted() === true);
    if (isUnread) void this.#decryptSource();
    if (source && isEditable) this.#choose(() => this.#protectAttached(source));
    if (!this.#isChosen) return;
    const waitsForUnlock = (quotesSecret || (action === 'edit' && source?.isSigned())) && this.#isStoreLocked;
    if (waitsForUnlock) return;
    const mail = this.#mail;
    const confirm = () => {
      if (mail !== this.#mail || !this.#isChosen) return;
      this.#choose(() => this.#confirm(this.#encrypt.checked ? this.#encrypt : this.#sign, true));
    };
    // a question would take the address that is being typed for the password
    if (canDecrypt()) confirm();
    else this.#composer.whenTypingPauses(confirm);
  }

  /** A mail that was attached to an encrypted one is as secret, though it doesn't say so itself. */
  async #protectAttached(source: MailModel): Promise<void> {
    const mail = this.#mail;
    if (!(await isInsideEncrypted(source)) || mail !== this.#mail) return;
    mail.isSecret = true;
    this.#keepingUnchanged(true, () => this.#check(this.#encrypt, true));
    if (canDecrypt()) await this.#checkCertificate(true);
  }

  /**
   * Once the source can be read, completes a forward. Another form is filled anew, unless the user has unlocked the store
   * to go on writing.
   */
  async #decryptSource(): Promise<void> {
    const mail = this.#mail;
    const { isForward, unreadSource: source } = mail;
    if (!source || !canDecrypt()) return;
    if (!isForward && (mail.choices.size > 0 || this.#composer.isWriting)) return;
    await readAnew(source);
    if (mail !== this.#mail || source !== mail.unreadSource || !isDecrypted(source)) return;
    if (isForward) this.#completeForward(source);
    else this.#composer.fire('sourcechange', source);
  }

  #completeForward(source: MailModel): void {
    const mail = this.#mail;
    mail.unreadSource = undefined;
    mail.isSecret = true;
    this.#keepingUnchanged(!this.#composer.draft, () => {
      this.#composer.addForwarded(source);
      if (source.isSigned()) this.#check(this.#sign, true);
      this.#check(this.#encrypt, true);
    });
    this.#choose(() => this.#confirm(this.#encrypt, true));
  }

  // --- choosing

  #onToggle(item: MenuItem): void {
    this.#mail.lackCertificate = undefined;
    if (item === this.#encrypt) this.#mail.wantsNoEncryption = !item.checked;
    this.#showChoice();
    if (item.checked) this.#choose(() => this.#confirm(item));
  }

  /** Begins when the menu has closed or the form has been filled: both still move the focus. */
  #choose(check: () => Promise<unknown>): void {
    const mail = this.#mail;
    const choice = Promise.resolve()
      .then(() => mail === this.#mail && check())
      .finally(() => mail.choices.delete(choice));
    mail.choices.add(choice);
  }

  /** `isAutomatic`: the source or a setting has checked the item, so its fate is no change of the user's. */
  async #confirm(item: MenuItem, isAutomatic = false): Promise<void> {
    const mail = this.#mail;
    const isEncrypt = item === this.#encrypt;
    if (!this.#checkPrerequisites(isEncrypt, isAutomatic)) return;
    if (certStoreStatus.isOpened()) return this.#checkCertificate(isAutomatic);
    // the other item keeps its choice, which was made while the store was open
    this.#keepingUnchanged(isAutomatic, () => this.#check(item, false));
    mail.awaitingUnlock = item;
    const isOpened = await messages.askToUnlock(isEncrypt);
    mail.awaitingUnlock = undefined;
    if (mail !== this.#mail) return;
    if (isOpened) {
      if (!mail.isForward) mail.unreadSource = undefined;
      this.#keepingUnchanged(isAutomatic, () => this.#check(item, true));
    }
    this.#composer.focus();
  }

  get #isStoreLocked(): boolean {
    return isUsedHttps() && certStoreStatus.isInitialized() && !certStoreStatus.isOpened();
  }

  /** Undoes the choice if the connection isn't secure or there is no certificate store, and offers to change that. */
  #checkPrerequisites(isEncrypt: boolean, isAutomatic = false): boolean {
    if (isUsedHttps() && certStoreStatus.isInitialized()) return true;
    this.#uncheckBoth(isAutomatic);
    if (isUsedHttps()) void this.#leaveIf(messages.askToInitialize(isEncrypt), goToStore);
    else void this.#leaveIf(messages.askForSecureConnection(isEncrypt), () => switchSecureConnection('#mail'));
    return false;
  }

  async #checkCertificate(isAutomatic = false): Promise<void> {
    const mail = this.#mail;
    const list = Certificates.getInstance();
    // without the list the choice stays: the next write asks again, and the server has the last word
    if (!(await list.checkAndLoad()) || mail !== this.#mail || !this.#isChosen || this.#hasCertificate) return;
    mail.lackCertificate = [this.#sign, this.#encrypt].filter((item) => item.checked);
    this.#uncheckBoth(isAutomatic);
    void this.#leaveIf(messages.askToImport(this.#signer, list.getRange().length > 0), goToStore);
  }

  async #chooseAgain(): Promise<void> {
    const mail = this.#mail;
    const isLoaded = await Certificates.getInstance().checkAndLoad();
    if (mail !== this.#mail || (isLoaded && !this.#hasCertificate)) return;
    for (const item of mail.lackCertificate ?? []) this.#check(item, true);
    mail.lackCertificate = undefined;
  }

  /** Whose certificate the mail needs. */
  get #signer(): string {
    const { fromsField } = this.#composer.form;
    const { address = '' } = fromsField.getValue();
    return (fromsField.useSender(address) ? getMyMail().address : address).toLowerCase();
  }

  get #hasCertificate(): boolean {
    const all = Certificates.getInstance().getRange();
    return all.some((certificate) => certificate.isValidNow() && certificate.isFor(this.#signer));
  }

  /** The mail is saved before the user is led elsewhere; after a failure it stays. */
  async #leaveIf(wants: Promise<boolean>, leave: () => void): Promise<void> {
    const mail = this.#mail;
    mail.isTakenBack = true;
    const isWanted = await wants;
    mail.isTakenBack = false;
    if (mail !== this.#mail) return;
    if (isWanted && (await this.#composer.saveEmail(true))) leave();
    else this.#composer.focus();
  }

  #uncheckBoth(isAutomatic: boolean): void {
    this.#keepingUnchanged(isAutomatic, () => {
      this.#check(this.#sign, false);
      this.#check(this.#encrypt, false);
    });
  }

  #keepingUnchanged(isAutomatic: boolean, change: () => void): void {
    const wasUnchanged = isAutomatic && !this.#composer.isChanged();
    change();
    if (wasUnchanged) this.#composer.resetOriginalValue();
  }

  #check(item: MenuItem, isChecked: boolean): void {
    item.setChecked(isChecked);
    this.#showChoice();
  }

  #showChoice(): void {
    const { el, form, toolbar } = this.#composer;
    const isEncrypted = this.#encrypt.checked;
    el.classList.toggle('encrypMailEnabled', isEncrypted);
    form.htmlEditorToolbar.setLabelVisibility(false, this.#sign.checked);
    form.htmlEditorToolbar.setLabelVisibility(true, isEncrypted);
    toolbar.security.el.classList.toggle('isOn', this.#isChosen);
    toolbar.security.setIconCls(isEncrypted ? 'encMailIcon' : this.#sign.checked ? 'signed' : 'security');
    for (const field of form.addressFields) field.setUseEncryption(isEncrypted);
    this.#markRecipients();
    if (this.#isChosen) this.#updateCertificateFromMail();
  }

  // --- the recipients' certificates

  #markRecipients(): void {
    if (this.#encrypt.checked) for (const field of this.#composer.form.addressFields) field.markCertificates();
  }

  /** The certificate of a signed mail can be used to encrypt the answer. */
  #updateCertificateFromMail(): void {
    const mail = this.#mail;
    const { answered } = mail;
    if (!answered || mail.givingCertificate) return;
    const recipients = this.#composer.form.addressFields.flatMap((field) => field.getValue());
    const signer = findSigner(answered, recipients);
    if (!signer) return;
    mail.givingCertificate = giveCertificate(signer, answered.id).then((isGiven) => {
      if (!isGiven) mail.givingCertificate = undefined;
    });
  }

  async #checkRecipients(): Promise<boolean> {
    const mail = this.#mail;
    await Promise.all([MailAddressStore.getInstance().onLoaded(), mail.givingCertificate]);
    if (mail !== this.#mail) return false;
    this.#markRecipients();
    const missing = this.#composer.form.addressFields.flatMap((field) => field.getNonCertValues());
    if (missing.length > 0) messages.refuseRecipients(missing);
    return missing.length === 0;
  }

  // --- writing

  async #mayWrite(kind: WriteKind): Promise<boolean> {
    return (await this.#isProtected(kind)) && (kind !== 'send' || this.#isWhole());
  }

  /** Without the text of its source a forward leaves only if the user wants that. */
  async #isWhole(): Promise<boolean> {
    const mail = this.#mail;
    const { isForward, unreadSource: source } = mail;
    if (!isForward || !source) return true;
    await this.#decryptSource();
    if (mail !== this.#mail) return false;
    // the text has brought its protection along
    return mail.unreadSource ? messages.askToSendWithout(source) : this.#mayWrite('send');
  }

  /** Whether the mail is written with the protection that it shows, and no secret by mistake without one. */
  async #isProtected(kind: WriteKind): Promise<boolean> {
    const mail = this.#mail;
    if (mail.choices.size > 0) {
      // the user has asked for this write with a choice that may yet be taken back
      const wanted = [this.#sign, this.#encrypt].filter((item) => item.checked || item === mail.awaitingUnlock);
      if (kind === 'autosave') return false;
      await Promise.all(mail.choices);
      if (mail !== this.#mail || wanted.some((item) => !item.checked)) return false;
    }
    // that message may still wait behind another, such as the question about a missing subject
    if (mail.isTakenBack) return false;
    if (!this.#encrypt.checked && !(await this.#mayWriteOpenly(kind))) return false;
    if (!this.#isChosen) return true;
    if (kind === 'autosave') {
      // the server, which has the last word, may not answer any more: the page may be closing
      if (!canDecrypt()) this.#askForAutosave();
      return canDecrypt();
    }
    if (!this.#checkPrerequisites(this.#encrypt.checked) || !(await this.#unlock())) return false;
    if (!(await Certificates.getInstance().checkAndLoad()) || mail !== this.#mail) return false;
    return kind !== 'send' || !this.#encrypt.checked || this.#checkRecipients();
  }

  /** Encrypt may be off for want of a certificate only. */
  async #mayWriteOpenly(kind: WriteKind): Promise<boolean> {
    const mail = this.#mail;
    if (!mail.isSecret || mail.wantsNoEncryption || (mail.savesOpenly && kind !== 'send')) return true;
    if (kind === 'autosave') {
      if (mail.hasDeclined) return false;
      this.#composer.whenTypingPauses(async () => {
        if (mail === this.#mail && (await this.#mayWriteOpenly('save'))) this.#composer.autosave();
      });
      return false;
    }
    const isWanted = await messages.askToWriteOpenly(this.#signer, kind === 'send');
    mail.hasDeclined = !isWanted;
    mail.savesOpenly ||= isWanted;
    return isWanted && mail === this.#mail;
  }

  async #unlock(): Promise<boolean> {
    const mail = this.#mail;
    const isOpened = await messages.askToUnlock(this.#encrypt.checked);
    mail.hasDeclined = !isOpened;
    return isOpened && mail === this.#mail;
  }

  /** Waits for a pause: the dialog would take the next words for the password. */
  #askForAutosave(): void {
    const mail = this.#mail;
    if (mail.hasDeclined || !this.#isStoreLocked) return;
    this.#composer.whenTypingPauses(async () => {
      if (mail === this.#mail && this.#isChosen && (await this.#unlock())) this.#composer.autosave();
    });
  }

  #takesFailure(failure: WriteFailure): boolean {
    const mayBeLocked = this.#isChosen && failure.errors.some(({ code }) => code === ErrorCodeNotPermitted);
    if (mayBeLocked) void this.#repeatAfterUnlock(failure);
    return mayBeLocked;
  }

  /** A new session begins with a locked store. The server has refused the write, so repeating it sends nothing twice. */
  async #repeatAfterUnlock(failure: WriteFailure): Promise<void> {
    const mail = this.#mail;
    await certStoreStatus.refresh();
    if (mail !== this.#mail) return;
    if (!this.#isStoreLocked) showWriteFailure(failure);
    else if (failure.kind === 'autosave') this.#askForAutosave();
    else if (!(await this.#unlock())) return;
    else if (failure.kind === 'send') this.#composer.sendEmailAction();
    else this.#composer.manualSave();
  }
}

function goToStore(): void {
  locations.openSettings('certificates', 'mail');
}
