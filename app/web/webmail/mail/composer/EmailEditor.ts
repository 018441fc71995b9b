// Writing mail. Commands only navigate (`locations.replyMail`). `controller/ComposerController.ts` answers those
// locations in both kinds of window, and is the only one that opens and closes the composer: every way out goes through
// its `leave()`, which asks, saves or discards first. It knows the composer by the interface `Composer.ts`.
//
// `EmailEditor` joins the form to three objects that live for one mail and end at its `reset`. `MailWriter` saves
// (also by itself, now and then) and sends: one write at a time, each from a snapshot of the form. After a save exactly
// that snapshot is "unchanged", and a send is never repeated by itself. `MailFiles` knows where each file comes from,
// and gets it back when the server has lost it: by a new upload, or from the draft. `ComposerUploads` makes every write
// wait for running uploads. Other features join through `composerFeatures` and the composer's events; `addWriteCheck`
// lets one hold a write back and ask the user.

import { EditorPanel } from '../../../ui/panel/EditorPanel.ts';
import type { HandledKeys } from '../../../ui/panel/keys.ts';
import type { Off, Question } from '../../../ui/Source.ts';
import { holdBack } from '../../../ui/unasked.ts';
import { changeDistributor } from '../../api/api.ts';
import { isValidRecipient } from '../../common/addresses/typedAddresses.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { appUnloadHandler, titleManager } from '../../frame/navigation/navigation.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import type { Composer, ComposerEvents } from '../controller/Composer.ts';
import { type ComposeData, getForwardData } from '../data/composeData.ts';
import type { MailModel } from '../data/MailModel.ts';
import { rawMail } from '../data/otherWindows.ts';
import { textIdOf } from '../data/textId.ts';
import { finishBeforeClose } from '../window/closeWindow.ts';
import { ComposerUploads } from './ComposerUploads.ts';
import { listenToInput } from './composerInput.ts';
import './EmailEditor.css';
import { EmailEditorToolbar } from './EmailEditorToolbar.ts';
import type { EditorAction, FormFilling } from './fillings.ts';
import * as fillings from './fillings.ts';
import { MailFiles, type Origin } from './MailFiles.ts';
import { MailForm } from './MailForm.ts';
import type { MailValues } from './MailValues.ts';
import { MailWriter, type WriteFailure, type WriteKind } from './MailWriter.ts';
import { checkAndSend } from './sendChecks.ts';
import { TypingPause } from './TypingPause.ts';
import {
  maySendFrom,
  maySendWithoutDraft,
  showDraftChanged,
  showDraftGone,
  showLostFiles,
  showQuotaReached,
  showWriteFailure,
} from './writeMessages.ts';

/** The controller's events, and those for `composerFeatures`. */
export interface EmailEditorEvents extends ComposerEvents {
  /**
   * The form has been filled, or emptied by `reset` (`isOpening` is false). Values that listeners set are part of the
   * unchanged state.
   */
  fill: [action: EditorAction, source: MailModel | undefined, isOpening: boolean];
  /** A reply has passed all checks, and goes to the server now. */
  sendingreply: [values: MailValues, source: MailModel];
  /** A listener that deals with the failure itself refuses. */
  beforeshowfailure: Question<[failure: WriteFailure]>;
}

/** Runs before a write, and may ask the user. If it returns false, it has shown why. */
export type WriteCheck = (kind: WriteKind) => Promise<boolean>;

/** The state of one mail. `reset` ends it, so that late answers never reach the next mail. */
interface OpenMail {
  readonly files: MailFiles;
  readonly uploads: ComposerUploads;
  readonly writer: MailWriter;
  filling?: Pick<FormFilling, 'action' | 'source'>;
}

/** The composer: fills its form for each action, and joins it to uploads, saving and sending. */
export class EmailEditor extends EditorPanel<MailModel> implements Composer {
  static override readonly alias: string = 'emaileditor';
  static override readonly cls: string = 'editorPanel emailEditor';
  /** Enter never sends. */
  static override readonly handleKeys: HandledKeys = ['Escape'];
  declare readonly events: EmailEditorEvents;
  declare readonly toolbar: EmailEditorToolbar;
  declare readonly form: MailForm;

  readonly #typing = this.own(new TypingPause());
  readonly #writeChecks = new Set<WriteCheck>();
  #mail: OpenMail;
  #isLocked = false;

  constructor() {
    const toolbar = new EmailEditorToolbar();
    const form = new MailForm(toolbar);
    super({ itemId: 'emailEditor', toolbar, form });
    this.#mail = this.#openMail();
    form.subjectInput.on('change', (_, subject) => titleManager.showNewMessage(subject));
    form.htmlEditor.saveFirst = () => {
      this.autosave();
      return this.whenIdle();
    };
    form.htmlEditor.on('inlineimginserted', (_, images) => this.#mail.uploads.addInserted(images));
    toolbar.btnAttachment.on('change', () => {
      this.uploadFiles(toolbar.btnAttachment.getFilelist());
      toolbar.btnAttachment.reset();
    });
    listenToInput(this, {
      keyPressed: () => this.#typing.keyPressed(),
      uploadPasted: () => this.#mail.uploads.addPasted(),
    });
    let leave = () => {};
    this.listen(window, 'beforeunload', () => (leave = changeDistributor.beginLeaving()));
    const onUnload = () => {
      leave(); // not by a listener of its own: after that Chromium would first tell that a save under way has failed
      this.#mail.writer.endPage();
    };
    this.own(appUnloadHandler.addListener({ onUnload }));
    this.#fill({ action: 'compose', data: {} });
  }

  // --- filling

  setComposeDataToForm(template: ComposeData): void {
    const filling = fillings.newMail(template);
    appInterface.setCustomFieldsToEditor(this, filling.data);
    const { address } = filling.data.from ?? {};
    this.#open({ ...filling, sender: address ? { address, otherwise: 'main' } : undefined });
  }

  setReplyDataToForm(source: MailModel, action: 'reply' | 'replyall'): void {
    this.setReplySource(source);
    this.#open(fillings.reply(source, action));
  }

  setForwardDataToForm(source: MailModel): void {
    this.#mail.writer.source = { mail: source, mark: 'isForwarded' };
    this.#open(fillings.forward(source));
  }

  setForwardAsAttachmentData(attachments: readonly MailAttachment[], first?: MailModel): void {
    this.#open(fillings.forwardAsAttachment(attachments, first));
  }

  setOpenAsNewData(source: MailModel): void {
    this.#open(fillings.asNew(source));
  }

  setDraftDataToForm(draft: MailModel): void {
    const { writer } = this.#mail;
    writer.inReplyTo = draft.getMimeHeader('mhInReplayTo');
    writer.continueDraft(draft.id, draft.getMimeHeader('mhMessageID'), draft.get('watermark'), rawMail(draft));
    this.#open(fillings.draft(draft));
    holdBack(this.toolbar.el); // "Send" comes late where the bin was, and such a mail has its recipients
  }

  override setData(draft: MailModel | undefined): void {
    if (draft) this.setDraftDataToForm(draft);
  }

  /** Makes the mail an answer to this one, which gets its mark after the send. */
  setReplySource(source: MailModel): void {
    const { writer } = this.#mail;
    writer.source = { mail: source, mark: 'isAnswered' };
    writer.inReplyTo ??= source.getMimeHeader('mhMessageID'); // a draft keeps its own
  }

  setFolderOwnerEmail(address: string): void {
    this.#mail.files.targetUser = address;
  }

  typeText(text: string): void {
    if (this.#isEditable) this.form.typeText(text);
  }

  /** Completes a forward whose source couldn't be read when the form was filled. */
  addForwarded(source: MailModel): void {
    const { files } = this.#mail;
    const { attachments = [], body = '', inlineAttachments = [] } = getForwardData(source);
    const origin = originIn(source);
    for (const picture of inlineAttachments) files.addPicture(picture, origin);
    this.form.attachments.addAttachments(attachments.map((file) => files.track(file, origin)));
    this.form.fillQuote(body, source.get('css'));
  }

  /** Uploads files and attaches them. */
  uploadFiles(files: Iterable<File>): void {
    if (this.#isEditable) this.#mail.uploads.attach([...files]);
  }

  override reset(): void {
    this.#typing.clear();
    this.#mail.writer.destroy();
    this.#mail.uploads.destroy();
    this.#mail = this.#openMail();
    this.toolbar.cleanInfo();
    this.#fill({ action: 'compose', data: {} });
    this.form.htmlEditorToolbar.clean();
  }

  // --- state

  /** After the first save every mail is a draft that is edited. */
  getAction(): EditorAction {
    return this.draft ? 'edit' : (this.#mail.filling?.action ?? 'compose');
  }

  get draft(): MailModel | undefined {
    return this.#mail.writer.draft;
  }

  get isWriting(): boolean {
    return this.#mail.writer.isWriting;
  }

  get isSending(): boolean {
    return this.#mail.writer.isSending;
  }

  whenIdle(): Promise<void> {
    return this.#mail.writer.whenIdle();
  }

  findDraft(): Promise<boolean> {
    return this.#mail.writer.findDraft();
  }

  checkDraft(): void {
    void this.#mail.writer.checkDraft();
  }

  revert(): Promise<boolean> {
    return this.#mail.writer.revert();
  }

  discard(): Promise<boolean> {
    return this.#mail.writer.discard();
  }

  cancelUploads(): void {
    this.#mail.uploads.cancel();
  }

  getValues(): MailValues {
    return this.form.getValues();
  }

  override isChanged(): boolean {
    return this.#mail.uploads.isUploading || this.#mail.writer.isChanged();
  }

  /** Takes the form as unchanged. */
  resetOriginalValue(): void {
    this.#mail.writer.accept();
  }

  isInputDisabled(): boolean {
    return this.#isLocked;
  }

  /** A locked form shows `encMailBodyMsg` in place of its text, and is neither saved nor sent. */
  setDisabledFields(isLocked: boolean): void {
    this.#isLocked = isLocked;
    this.form.htmlEditor.setVisible(!isLocked);
    this.form.encMailBodyMsg.setVisible(isLocked);
    this.form.setReadOnly(!this.#isEditable);
  }

  // --- writing

  addWriteCheck(check: WriteCheck): Off {
    this.#writeChecks.add(check);
    return () => this.#writeChecks.delete(check);
  }

  /** For a dialog that the user hasn't asked for. It replaces one that still waits. */
  whenTypingPauses(show: () => void): void {
    this.#typing.whenPaused(show);
  }

  sendEmailAction(): void {
    const { writer } = this.#mail;
    if (!this.#isEditable) return;
    // the mail would leave without the words of others, and nobody has told the user of them yet
    if (this.#typing.holds(showDraftChanged)) this.#typing.end();
    else checkAndSend(this.form, () => void writer.send());
  }

  manualSave(): void {
    if (!this.#isEditable) return;
    if (!this.#typing.holds(showDraftChanged)) this.#typing.clear();
    this.form.commitAddresses();
    void this.#mail.writer.save('save');
    void this.#showSaving();
  }

  autosave(): void {
    this.#mail.writer.autosave();
  }

  async saveEmail(force = false): Promise<MailModel | undefined> {
    if (this.#isLocked) return this.draft;
    this.form.commitAddresses();
    return this.#mail.writer.save('leave', force);
  }

  startAutosave(): void {
    this.#mail.writer.startAutosave();
  }

  stopAutosave(): void {
    this.#mail.writer.stopAutosave();
  }

  override focus(): void {
    if (this.#isLocked) this.toolbar.buttons.btnCancel?.focus();
    else this.form.focus();
  }

  /** Each filling places the caret at once, and nothing moves it later. */
  protected override focusItem(): void {}

  get #isEditable(): boolean {
    return !this.#isLocked && !this.isSending;
  }

  #open(filling: FormFilling): void {
    this.#typing.keyPressed(); // or is about to be
    this.#fill(filling, true);
    if (filling.data.subject) titleManager.showNewMessage(filling.data.subject);
    this.form.htmlEditor.getWin()?.scrollTo(0, 0);
    this.focus();
  }

  #fill({ action, data, sender, source }: FormFilling, isOpening = false): void {
    const { files, writer } = this.#mail;
    const origin: Origin = source ? originIn(source, action === 'edit') : { kind: 'item' };
    const attachments = data.attachments?.map((file) => (action === 'compose' ? file : files.track(file, origin)));
    for (const picture of source?.get('inlineAttachments') ?? []) files.addPicture(picture, origin);
    for (const picture of fillings.signaturePictures(data.body ?? '')) files.addPicture(picture, { kind: 'signature' });
    this.#mail.filling = { action, source };
    this.form.htmlEditor.origin = source && textIdOf(source);
    this.form.setValues({ ...data, attachments }, data.css ?? source?.get('css'), sender);
    // its text would be overwritten, or sent unencrypted; once it is decrypted, a listener of `fill` unlocks the form
    this.setDisabledFields((action === 'edit' || action === 'asnew') && source?.isEncrypted() === true);
    this.fire('fill', action, source, isOpening);
    writer.accept();
  }

  #openMail(): OpenMail {
    const { form } = this;
    const files = new MailFiles();
    const uploads = this.own(new ComposerUploads(files, form.attachments, form.htmlEditor));
    const writer = this.own(
      new MailWriter(
        {
          getValues: () => form.getValues(),
          isUploading: () => uploads.isUploading,
          whenUploaded: () => uploads.whenUploaded(),
          whenSendable: () => uploads.whenSendable(),
          whenSenderKnown: async () => (await form.fromsField.whenKnown()) && maySendFrom(form.fromsField),
          mayWrite: (kind) => this.#mayWrite(kind),
          maySendWithoutDraft,
        },
        files,
      ),
    );
    writer.on('sendingchange', (isSending) => {
      const isOnButton = this.toolbar.el.contains(document.activeElement);
      form.setReadOnly(!this.#isEditable);
      // after a failure, one Enter too many for its box would press Send again
      if (isSending && isOnButton) form.htmlEditor.focus();
      if (isSending) this.toolbar.setSendingInfo();
      else this.toolbar.cleanInfo();
      if (isSending) this.fire('mailsending');
    });
    writer.on('saved', (draft, notice, kind) => {
      if (kind === 'leave') rememberRecipients(draft);
      this.fire('mailsave', draft, notice);
    });
    writer.on('sent', (mail, noCopy, startedAt, marking) => {
      rememberRecipients(mail);
      finishBeforeClose(marking);
      this.fire('mailsent', mail, startedAt);
      if (noCopy) showQuotaReached(noCopy);
    });
    writer.on('failed', (failure) => this.#showFailure(failure));
    writer.on('draftgone', () => this.#typing.whenPaused(showDraftGone));
    writer.on('draftchanged', () => this.#typing.whenPaused(showDraftChanged));
    writer.on('lost', (lost) => {
      form.htmlEditor.removePictures(lost.filter((file) => files.pictures.includes(file)).map(({ url }) => url));
      form.attachments.requestUpdate();
      showLostFiles(lost);
    });
    return { files, uploads, writer };
  }

  /** Until all writes have ended: the user may press Save again, or Send, before the answer. */
  async #showSaving(): Promise<void> {
    const { writer } = this.#mail;
    this.toolbar.setSavingInfo();
    await writer.whenIdle();
    if (writer === this.#mail.writer) this.toolbar.cleanInfo();
  }

  #showFailure(failure: WriteFailure): void {
    // phones cut the line of a page in the background; if it stays cut, the next autosave says so
    if (document.hidden && failure.kind === 'autosave' && failure.uncertain) return;
    if (!this.ask('beforeshowfailure', failure)) return;
    if (failure.kind === 'send' || failure.kind === 'leave') this.#typing.clear();
    this.#typing.whenPaused(() => showWriteFailure(failure));
  }

  async #mayWrite(kind: WriteKind): Promise<boolean> {
    if (this.#isLocked) return false;
    for (const check of this.#writeChecks) if (!(await check(kind))) return false;
    const { source } = this.#mail.writer;
    if (kind === 'send' && source?.mark === 'isAnswered') this.fire('sendingreply', this.getValues(), source.mail);
    return true;
  }
}

function originIn(source: MailModel, isDraft = false): Origin {
  return { kind: 'mail', mailId: source.id, messageId: source.getMimeHeader('mhMessageID'), isDraft };
}

/** Recipients whom the user hasn't written to before become contacts, and are suggested from then on. */
function rememberRecipients(mail: MailModel): void {
  const all = [...mail.get('to'), ...mail.get('cc'), ...mail.get('bcc')];
  const recipients = all.filter(({ address = '' }) => isValidRecipient(address)); // a draft may hold half a one
  const store = MailAddressStore.getInstance();
  void store.onLoaded().then(() => store.checkAndCreateUnknown(recipients));
}

declare global {
  interface ComponentAliases {
    emaileditor: EmailEditor;
  }
}
