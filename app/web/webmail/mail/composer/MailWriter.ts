import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { changeDistributor } from '../../api/api.ts';
import type { CallResponse } from '../../api/calls/CallResponse.ts';
import type { CallError } from '../../api/calls/types.ts';
import { ErrorCodeNoSuchEntity, ErrorCodePartialSuccess } from '../../api/catalogue/consts.ts';
import { folderIdFromItemId } from '../../api/feed/GuidParser.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { isSameDeep } from '../../frame/data/mapping.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import type { SaveNotice } from '../controller/Composer.ts';
import { MailModel } from '../data/MailModel.ts';
import { mailWrites } from '../data/MailWrites.ts';
import { isShownIn } from './fillings.ts';
import { type MailFiles, RecoveryFailure } from './MailFiles.ts';
import { isSameList, isSameMail, type MailValues } from './MailValues.ts';
import {
  type DraftState,
  type Found,
  findDraft,
  findSent,
  locateDraft,
  markCopies,
  markSource,
  newMessageId,
  type SourceMark,
} from './messageIds.ts';
import { mailOf, type WriteAnswer, writeMail } from './writeMail.ts';

/** Names the listener for changes of the draft. */
const DRAFT_LISTENER = 'writtendraft';

/** How often a changed mail is saved as a draft by itself. Milliseconds. */
export const AUTOSAVE_PERIOD = 60_000;

/**
 * `save`: the user's. `leave`: one that a caller needs before it takes the mail elsewhere. `revert`: takes back autosaves.
 */
export type WriteKind = 'autosave' | 'save' | 'leave' | 'send' | 'revert';

/** What the writer needs of the composer. */
export interface WrittenForm {
  getValues(): MailValues;
  isUploading(): boolean;
  /** Resolves when no upload is running; false when one of them has left the mail without its file. */
  whenUploaded(): Promise<boolean>;
  /** The same before the mail leaves, when no picture may be missing either. */
  whenSendable(): Promise<boolean>;
  /** Resolves when the sender's address is certain; false after a failure. */
  whenSenderKnown(): Promise<boolean>;
  /** Asked when the write's turn has come. */
  mayWrite(kind: WriteKind): Promise<boolean>;
  /** Asked before a mail leaves whose draft was sent or removed elsewhere. */
  maySendWithoutDraft(): Promise<boolean>;
}

export interface WriteFailure {
  kind: WriteKind;
  errors: readonly CallError[];
  /** No usable answer came: the server may have carried the write out. */
  uncertain: boolean;
  response?: CallResponse;
}

export interface MailWriterEvents extends SourceEvents {
  saved: [draft: MailModel, notice: SaveNotice, kind: WriteKind];
  /** `noCopy`: why there is no copy in Sent Items. `marking` ends when the answered or forwarded mail has its mark. */
  sent: [mail: MailModel, noCopy: CallError | undefined, startedAt: number, marking: Promise<void>];
  sendingchange: [isSending: boolean];
  failed: [failure: WriteFailure];
  /** Another window or program has sent or removed the draft. The words are still here, and saves go on. */
  draftgone: [];
  /** Another window has changed the draft, and keeps it: the words that are here get a new one. */
  draftchanged: [];
  /**
   * The server no longer has these files, and they can't be uploaded again. Raised once for each, before the write
   * continues without them.
   */
  lost: [files: readonly MailAttachment[]];
}

interface Written extends WriteAnswer {
  mail: MailModel;
  messageId: string | undefined;
  values: MailValues;
  /** The unchanged state once the server has them. Missing while uploads run: it lacks what the form shows already. */
  stored: MailValues | undefined;
  startedAt: number;
  /** The draft that was written over. */
  draftId: string | undefined;
}

/** What a draft holds: on the server, and in the form. Either may be unknown. */
type Version = Partial<Pick<Written, 'content' | 'startedAt' | 'stored'>>;

/**
 * Saves and sends one mail. Writes run one at a time; each takes a snapshot of the form when it starts, and after a
 * save exactly that snapshot is the unchanged state.
 */
export class MailWriter extends Source {
  declare readonly events: MailWriterEvents;

  /** The mail that gets its mark when this one has left. */
  source: { mail: MailModel; mark: SourceMark } | undefined;
  /** The message id of the mail that this one answers. */
  inReplyTo: string | undefined;

  readonly #form: WrittenForm;
  readonly #files: MailFiles;
  readonly #ending = new AbortController();

  #lastWrite: Promise<unknown> = Promise.resolve();
  #pending = 0;
  readonly #autosaveTimer = this.timer(() => void this.#enqueue(() => this.#save('autosave', false)));
  #isAutosaveRunning = false;
  /** What the request holds that is under way. */
  #underWay: MailValues | undefined;
  /** Missing unless the write that has its turn waits for uploads. */
  #saveMeanwhile: (() => void) | undefined;

  #draft: MailModel | undefined;
  #draftMessageId: string | undefined;
  /** No draft holds the text any more, which may not have been sent either: no composer closes over it unasked. */
  #isDraftGone = false;
  /** What the draft was last known to hold. */
  #held: Version = {};
  /** What it was given without an answer: any of this may have arrived, or still arrive. */
  #unanswered: Version[] = [];
  /** A first save without an answer: there may be a draft. */
  #lostDraft: Written | undefined;
  /** What the draft held before the autosaves; missing for a mail that only they have saved. */
  #wanted: MailValues | undefined;
  /** What the user has last saved himself, also if no answer came. */
  #lastSaved: MailValues | undefined;

  /** The stamp of the draft's last change that this writer knows. */
  #watermark: number | undefined;
  /** The newest stamp of which notices have told; without limit after lost ones, and a write or look without an answer. */
  #newest = 0;
  /** Finds the drafts that others have changed, and keep: these may send them. */
  readonly #kept = new Set<() => Promise<DraftState>>();

  #isSending = false;
  /** A file was found lost after the user had pressed Send, perhaps by a save that went before. */
  #isSendSpoiled = false;
  /** A send without an answer: it may have been carried out. */
  #lostSend: Written | undefined;
  /** The draft was sent or removed elsewhere, and the user hasn't said yet that the mail leaves all the same. */
  #mayHaveBeenSent = false;
  #hasLeft = false;

  constructor(form: WrittenForm, files: MailFiles) {
    super();
    this.#form = form;
    this.#files = files;
    this.own(() => this.#ending.abort());
    this.own(
      changeDistributor.setListener({
        id: DRAFT_LISTENER,
        isFolder: false,
        itemTypes: ['itMail'],
        changeTypes: ['chtMoved', 'chtDeleted', 'chtModified'],
        onChange: ({ itemId, origId, type, watermark }, isLocal) => {
          if (!this.#draft || this.#draft.id !== (origId || itemId)) return;
          if (type === 'chtModified') return void (isLocal || this.#lookAfterChange(watermark));
          if (type === 'chtDeleted' && !isLocal) this.#watermark = Infinity; // it wasn't moved: all others are copies
          void this.checkDraft();
        },
      }),
    );
    this.own(
      changeDistributor.setStateListener({
        id: DRAFT_LISTENER,
        changeTypes: ['changesMissed'],
        onChange: () => void this.#lookAfterChange(Infinity),
      }),
    );
    this.own(() => changeDistributor.unsubscribeFoldersFromGroup(DRAFT_LISTENER));
  }

  get draft(): MailModel | undefined {
    return this.#draft;
  }

  get isWriting(): boolean {
    return this.#pending > 0;
  }

  get isSending(): boolean {
    return this.#isSending;
  }

  /** Takes the form as unchanged. */
  accept(): void {
    this.#held = { ...this.#held, stored: this.#form.getValues() };
    this.#wanted = this.#draft && this.#held.stored;
  }

  /** Goes on with a stored draft; `content` is what it holds, as the server has given it. */
  continueDraft(id: string, messageId?: string, watermark?: number, content?: api.Mail): void {
    this.#follow(draftWith(id));
    this.#held = { content };
    this.#draftMessageId = messageId;
    this.#watermark = watermark;
  }

  isChanged(): boolean {
    return this.#isDraftGone || !this.#holds(this.#form.getValues());
  }

  async whenIdle(): Promise<void> {
    while (this.#pending > 0) await this.#lastWrite;
  }

  startAutosave(): void {
    this.#isAutosaveRunning = true;
    this.#continueAutosave();
  }

  stopAutosave(): void {
    this.#isAutosaveRunning = false;
    this.#autosaveTimer.cancel();
  }

  /** Saves what is there without waiting for uploads, nor for a write that waits for them: the page may end before. */
  autosave(): void {
    if (this.#saveMeanwhile) this.#saveMeanwhile();
    else void this.#enqueue(() => this.#store('autosave', false));
  }

  /**
   * The page ends for good. Words that were typed after an unanswered save go out beside it. If that was the first save,
   * its draft isn't known yet, and they get one of their own. So do those whose save would have to look at the draft first,
   * which may hold the words of others.
   */
  endPage(): void {
    const sent = this.#underWay;
    if (!this.#isOpen || this.#isSending || !this.#isAutosaveRunning) return;
    const values = this.#form.getValues();
    const mustLook = !sent && this.#isUnsure && this.#hasMoreToStore();
    if (sent ? isSameMail({ ...sent, typedText: values.typedText }, values) : !mustLook) return;
    if (mustLook) {
      this.#draft = undefined;
      this.stopAutosave(); // browsers say only now that the page is hidden, and the same would be stored once more
    }
    void this.#mayWrite('autosave').then((isAllowed) => (isAllowed ? this.#request('autosave') : undefined));
  }

  /** Gives the draft once it holds the form. A forced save also writes an unchanged form, unless another just has. */
  save(kind: 'save' | 'leave', force = true): Promise<MailModel | undefined> {
    const isForced = force && !this.isWriting;
    return this.#enqueue(() => this.#save(kind, isForced));
  }

  /** Gives the draft back what it held before the autosaves; false after a failure, which the user has seen. */
  revert(): Promise<boolean> {
    return this.#enqueue(async () => {
      const draft = this.#draft;
      const wanted = this.#wanted;
      if (!draft || !wanted || this.#holds(wanted)) return true;
      return this.#unlessChangedElsewhere(draft, async () => {
        const written = await this.#write('revert', wanted);
        if (!written) return true; // the draft is gone
        if (written.isDone) changeDistributor.fireChangeItemsModified([written.id ?? draft.id]);
        else this.#fail('revert', written);
        return written.isDone;
      });
    });
  }

  /** Deletes the draft, unless others have changed it; false after a failure, which the user has seen. */
  discard(): Promise<boolean> {
    return this.#enqueue(async () => {
      const draft = this.#draft;
      if (!draft) return true;
      return this.#unlessChangedElsewhere(draft, async () => {
        const removing = mailWrites.remove(draft.id);
        mailWrites.enforceSend();
        const isRemoved = await removing;
        if (isRemoved) this.#draft = undefined;
        return isRemoved;
      });
    });
  }

  /** Makes sure that `draft` is what the server has; see `Composer`. */
  findDraft(): Promise<boolean> {
    return this.#enqueue(() => this.#adoptLostDraft());
  }

  /** Finds out what others have done to the draft, also to one that was stored without an answer. */
  async checkDraft(): Promise<void> {
    await this.whenIdle();
    if (this.#lostDraft && this.#isOpen) await this.findDraft();
    const draft = this.#draft;
    if (!draft || !this.#isOpen) return;
    const found = await this.#locate(draft);
    if (this.#draft !== draft || !this.#isOpen) return;
    if (found.errors.length > 0) this.#newest = Infinity;
    if (found.errors.length > 0 || this.isWriting) return;
    if (!this.#goOnIn(found)) {
      if (!found.isInTrash) this.fire('draftgone');
    } else if (found.id !== draft.id) {
      this.#newest = Infinity;
      await this.checkDraft(); // its words tell whose it is
    } else if (found.mail && !this.#takeIfOwn(found)) this.#leaveDraft(draft, found.watermark);
  }

  /** True when the mail has left. A second call meanwhile does nothing. */
  async send(): Promise<boolean> {
    if (this.#isSending) return false;
    this.#isSendSpoiled = false;
    this.#setSending(true);
    // begun now: an upload may fail while an earlier write still has its turn
    const uploading = this.#form.whenSendable();
    await this.#enqueue(async () => {
      try {
        const isUploaded = await this.#whenUploaded(uploading);
        const isComplete = isUploaded && !this.#isSendSpoiled && (await this.#form.whenSenderKnown());
        if (isComplete && this.#isOpen && (await this.#mayWrite('send'))) await this.#send();
      } finally {
        this.#setSending(false);
      }
    });
    return this.#hasLeft;
  }

  // --- writes, one at a time

  get #isOpen(): boolean {
    return !this.destroyed && !this.#hasLeft;
  }

  #enqueue<T>(write: () => Promise<T>): Promise<T> {
    this.#pending++;
    this.#autosaveTimer.cancel();
    const outcome = this.#lastWrite.then(write).finally(() => {
      this.#pending--;
      this.#continueAutosave();
    });
    // a programming error reaches the caller of that write, and doesn't block the later ones
    this.#lastWrite = Promise.allSettled([outcome]);
    return outcome;
  }

  #continueAutosave(): void {
    if (this.#isAutosaveRunning && this.#isOpen && !this.isWriting) this.#autosaveTimer.restart(AUTOSAVE_PERIOD);
  }

  async #save(kind: WriteKind, isForced: boolean): Promise<MailModel | undefined> {
    await this.#whenUploaded(kind === 'save' ? this.#whenKept() : undefined);
    return this.#store(kind, isForced);
  }

  /** Meanwhile `autosave` goes ahead. */
  async #whenUploaded(uploading = this.#form.whenUploaded()): Promise<boolean> {
    let saving: Promise<unknown> = Promise.resolve();
    this.#saveMeanwhile = () => {
      saving = saving.then(() => this.#store('autosave', false));
    };
    const isComplete = await uploading;
    this.#saveMeanwhile = undefined;
    await saving;
    return isComplete;
  }

  async #whenKept(): Promise<boolean> {
    const isComplete = await this.#form.whenUploaded();
    const { body } = this.#form.getValues();
    if (this.#draft) await this.#files.keepRemoved(body, this.#draft.id, this.#ending.signal);
    return isComplete;
  }

  async #store(kind: WriteKind, isForced: boolean): Promise<MailModel | undefined> {
    const isAutosave = kind === 'autosave';
    if (!this.#isOpen || (isAutosave && !this.#isAutosaveRunning)) return undefined;
    const isDue = () => isForced || (isAutosave ? this.#hasMoreToStore() : !this.#draft || this.isChanged());
    if (isDue() && !((await this.#mayWrite(kind)) && (await this.#mayWriteOver(kind)))) return undefined;
    // asked again: the look at the draft may have shown that it has all of this already, from a save without an answer
    if (!isDue()) {
      // the write before may have been an autosave: from now on the draft is one that the user wants
      const notice = { isAutosave, isNew: false, startedAt: performance.now() };
      if (!isAutosave) this.#wanted = this.#lastSaved = this.#held.stored;
      if (this.#draft && !isAutosave) this.fire('saved', this.#draft, notice, kind);
      return this.#draft;
    }
    const written = await this.#write(kind);
    if (!written) return undefined;
    const { id, mail, startedAt, values } = written;
    if (!isAutosave) this.#lastSaved = values;
    if (!id) {
      if (written.isDone) this.#held = {};
      this.#fail(kind, written);
      return undefined;
    }
    const isNew = this.#draft === undefined;
    mail.setId(id);
    mail.set('folderId', folderIdFromItemId(id));
    this.#follow(mail);
    if (!isAutosave) this.#wanted = values;
    changeDistributor.fireChangeItemsModified([id]);
    this.fire('saved', mail, { isAutosave, isNew, startedAt }, kind);
    return mail;
  }

  /** The composer may have moved on to another mail while the user was asked. */
  async #mayWrite(kind: WriteKind): Promise<boolean> {
    return (await this.#form.mayWrite(kind)) && this.#isOpen;
  }

  /**
   * If the server lacks something, provides that and repeats the write once. Undefined when the user has been told
   * already, or needs no message.
   */
  async #write(kind: WriteKind, given?: MailValues): Promise<Written | undefined> {
    const first = await this.#request(kind, given);
    if (!this.#isOpen) return undefined;
    if (!first.errors.some(({ code }) => code === ErrorCodeNoSuchEntity)) return first;
    const named = new Set(first.content.attachments?.map(({ id }) => id));
    const entries = [...first.values.attachments, ...this.#files.pictures].filter(({ id }) => named.has(id));
    try {
      const draft = this.#draft;
      const found = draft && (await this.#locate(draft));
      if (found && found.errors.length > 0) throw new RecoveryFailure(found.errors);
      const lost = await this.#files.recover(entries, found?.id ?? draft?.id, this.#ending.signal);
      if (found && !this.#goOnIn(found)) {
        if (kind === 'revert') return undefined;
        if (kind === 'send' && !(await this.#maySendWithoutDraft())) return undefined;
        if (kind !== 'send' && !found.isInTrash) this.fire('draftgone');
        this.#held = {};
      }
      if (lost.length > 0) {
        this.fire('lost', lost);
        // a draft without a file keeps the words safe, but no mail leaves without it
        this.#isSendSpoiled = true;
        if (kind === 'send') return undefined;
      }
    } catch (failure) {
      if (!(failure instanceof RecoveryFailure)) throw failure;
      return { ...first, errors: failure.errors, aborted: failure.errors.length === 0 };
    }
    await this.#form.whenUploaded();
    if (!this.#isOpen) return undefined;
    const second = await this.#request(kind, given);
    return this.#isOpen ? second : undefined;
  }

  async #request(kind: WriteKind, given = this.#form.getValues()): Promise<Written> {
    const values = kind === 'autosave' ? this.#withRemovedFiles(given) : given;
    const draftId = this.#draft?.id;
    // a new one for each send: a mail that is sent a second time must not pass for a copy of the first; one for all first
    // saves: whichever arrives is found
    const lostId = kind === 'send' ? undefined : this.#lostDraft?.messageId;
    const messageId = draftId && kind !== 'send' ? undefined : (lostId ?? newMessageId(values.from.address));
    const mail = mailOf(values, {
      isSend: kind === 'send',
      pictures: this.#files.pictures,
      messageId,
      inReplyTo: this.inReplyTo,
      isReply: this.source?.mark === 'isAnswered',
    });
    const startedAt = performance.now();
    // an identity that is loaded after this save is a change: the draft has the other address
    const wantedFrom = values.from.address?.toLowerCase() ?? '';
    const stored = this.#form.isUploading() ? undefined : { ...values, wantedFrom };
    this.#underWay = values;
    const answer = await writeMail(mail, draftId);
    this.#underWay = undefined;
    const written = { ...answer, mail, messageId, values, stored, startedAt, draftId };
    if (kind === 'send') return written; // a draft that wasn't sent holds what it held before
    if (answer.isDone) {
      this.#held = written;
      this.#watermark = answer.watermark;
      if (!draftId) {
        this.#newest = 0;
        // a lost one that still arrives has the same id, and would pass for this draft in another folder
        this.#draftMessageId = lostId ? undefined : messageId;
        this.#lostDraft = undefined;
      }
    } else if (answer.uncertain) {
      if (!this.#holds(values)) this.#held = { content: this.#held.content };
      this.#unanswered.push({ content: answer.content, startedAt, stored });
      this.#newest = Infinity;
      if (!draftId) this.#lostDraft = written;
    }
    return written;
  }

  #fail(kind: WriteKind, { aborted, errors, response, uncertain }: WriteAnswer): void {
    if (!aborted) this.fire('failed', { kind, errors, uncertain, response });
  }

  // --- what is stored

  #follow(draft: MailModel | undefined): void {
    this.#draft = draft;
    this.#isDraftGone = !draft;
    changeDistributor.unsubscribeFoldersFromGroup(DRAFT_LISTENER);
    if (draft?.folderId) changeDistributor.subscribeFolder(draft.folderId, DRAFT_LISTENER);
  }

  #holds(values: MailValues): boolean {
    const { stored } = this.#held;
    return stored !== undefined && isSameMail(stored, values);
  }

  /** Half a recipient would by itself make an empty draft. */
  #hasMoreToStore(): boolean {
    const values = this.#withRemovedFiles(this.#form.getValues());
    return !this.#holds({ ...values, typedText: this.#held.stored?.typedText ?? values.typedText });
  }

  /** An autosave takes no file out of the draft, which would be lost to a user who discards the changes. */
  #withRemovedFiles(values: MailValues): MailValues {
    const wanted = this.#wanted;
    if (!wanted) return values;
    const files = wanted.attachments.filter((file) => !values.attachments.includes(file));
    const pictures = this.#files.pictures.filter((one) => isShownIn(wanted.body, one) && !isShownIn(values.body, one));
    return { ...values, attachments: [...values.attachments, ...files, ...pictures] };
  }

  /** False when the server doesn't say what it holds; the user is told if this goes before a write. */
  async #adoptLostDraft(kind?: WriteKind): Promise<boolean> {
    if (this.#draft || !this.#lostDraft) return true;
    const { messageId = '', startedAt } = this.#lostDraft;
    const found = await findDraft(messageId);
    if (this.#reportFailedLook(found, kind)) return false;
    if (!found.id) return true;
    // perhaps another client has written in it: the next write looks
    this.continueDraft(found.id, messageId);
    if (this.#unanswered.length === 1) this.#held = this.#lostDraft; // it can only have come from that write
    this.#lostDraft = undefined;
    this.fire('saved', draftWith(found.id), { isAutosave: true, isNew: true, startedAt }, 'autosave');
    return true;
  }

  // --- a draft that other clients may change

  /** The notice may be the echo of a write that hasn't been answered yet. */
  async #lookAfterChange(watermark = 0): Promise<void> {
    this.#newest = Math.max(this.#newest, watermark);
    await this.whenIdle();
    if (this.#isUnsure) await this.checkDraft();
  }

  /** The draft may hold something else by now, so the next write looks first. */
  get #isUnsure(): boolean {
    // a deletion leaves both without limit
    return changeDistributor.isBehind || this.#newest === Infinity || this.#newest > (this.#watermark ?? 0);
  }

  /**
   * Looks at the draft before a write if it may hold something else; in a message window, which gets no change notices,
   * always. Words that another client has changed stay: a save makes another draft, and a send waits for the user, who
   * has been told.
   */
  async #mayWriteOver(kind: WriteKind): Promise<boolean> {
    if (!(await this.#adoptLostDraft(kind)) || !this.#isOpen) return false;
    const draft = this.#draft;
    if (!draft || !(this.#isUnsure || windowMode.isInWindow)) return true;
    const found = await this.#locate(draft);
    if (this.#reportFailedLook(found, kind) || !this.#isOpen) return false;
    if (found.id && found.id !== draft.id) {
      // moved, or replaced by a program that stores a new mail for each change: its words tell
      this.#goOnIn(found);
      this.#newest = Infinity;
      return this.#mayWriteOver(kind);
    }
    if (!found.mail || this.#takeIfOwn(found)) return true;
    this.#leaveDraft(draft, found.watermark);
    return kind !== 'send';
  }

  /** Takes something back in the draft; false when that fails, also because the server doesn't say what it has. */
  async #unlessChangedElsewhere(draft: MailModel, takeBack: () => Promise<boolean>): Promise<boolean> {
    const found = await this.#locate(draft);
    if (this.#reportFailedLook(found, 'revert')) return false;
    return this.#takeIfOwn(found) ? takeBack() : true;
  }

  #locate({ id }: MailModel): Promise<DraftState> {
    return locateDraft(id, this.#draftMessageId, this.#watermark);
  }

  /** True when the server doesn't say what it has. If the look goes before a write, of this kind, the user is told. */
  #reportFailedLook({ errors, uncertain }: Found, kind?: WriteKind): boolean {
    // of a send, "uncertain" would say that the mail may have left
    const isUncertain = uncertain && kind !== 'send';
    if (errors.length > 0 && kind && this.#isOpen) this.fire('failed', { kind, errors, uncertain: isUncertain });
    return errors.length > 0;
  }

  /**
   * Takes what the draft holds as the unchanged state if that has come from here; false when it is another client's. A
   * mark, such as "read", and a write without an answer give the draft a stamp that isn't known here.
   */
  #takeIfOwn({ mail, watermark }: DraftState): boolean {
    if (!mail) return false;
    if (watermark !== this.#watermark) {
      const versions = [this.#held, ...this.#unanswered];
      const version = versions.find(({ content }) => content && isSameContent(mail, content, this.#files));
      if (!version) return false;
      const isArrival = version !== this.#held;
      this.#held = version;
      this.#watermark = watermark;
      if (isArrival) this.#acceptArrival();
    }
    if (this.#newest === Infinity) this.#newest = 0;
    return true;
  }

  /** A write that got no answer has reached the draft, and counts as answered from now on. */
  #acceptArrival(): void {
    const { startedAt = 0 } = this.#held;
    const notice = { isAutosave: true, isNew: false, startedAt };
    if (this.#lastSaved && this.#holds(this.#lastSaved)) this.#wanted = this.#lastSaved;
    else if (this.#draft) this.fire('saved', this.#draft, notice, 'autosave');
  }

  /** Takes where the server has the draft now; false when it was sent or removed. */
  #goOnIn({ id, isInTrash }: DraftState): boolean {
    if (id !== this.#draft?.id) this.#follow(id ? draftWith(id) : undefined);
    this.#mayHaveBeenSent ||= !id && !isInTrash;
    if (!id) this.#wanted = undefined; // the next draft needn't hold the files that were removed from this one
    return id !== undefined;
  }

  #leaveDraft({ id }: MailModel, watermark: number | undefined): void {
    const messageId = this.#draftMessageId;
    this.#kept.add(() => locateDraft(id, messageId, watermark));
    this.#draft = undefined;
    this.#wanted = undefined;
    this.fire('draftchanged');
  }

  // --- sending

  #setSending(isSending: boolean): void {
    this.#isSending = isSending;
    this.fire('sendingchange', isSending);
  }

  async #send(): Promise<void> {
    if (this.#lostSend && !(await this.#maySendAgain(this.#lostSend))) return;
    if (!(await this.#maySendWithoutDraft()) || !(await this.#mayWriteOver('send'))) return;
    const written = await this.#write('send');
    if (!written) return;
    const noCopy = written.errors.find(({ code }) => code === ErrorCodePartialSuccess);
    if (written.isDone || noCopy) return this.#left(written, written.id, noCopy);
    if (written.uncertain) {
      this.#lostSend = written;
      const { id } = await findSent(written.messageId ?? '');
      if (!this.#isOpen) return;
      if (id) return this.#left(written, id);
    }
    this.#fail('send', written);
  }

  /** Looks for the mail once more. If it has left, but the user has changed it since, the next send is a new mail. */
  async #maySendAgain(lost: Written): Promise<boolean> {
    if (!(await this.#adoptLostDraft('send'))) return false;
    const { id, uncertain } = await findSent(lost.messageId ?? '');
    if (!this.#isOpen) return false;
    if (!uncertain) this.#lostSend = undefined;
    if (!uncertain && !id) return true;
    if (id && isSameMail(lost.values, this.#form.getValues())) this.#left(lost, id);
    else this.#fail('send', lost);
    return false;
  }

  async #maySendWithoutDraft(): Promise<boolean> {
    for (const locate of this.#kept) {
      const { errors, id, isInTrash } = await locate();
      if (id && errors.length === 0) continue;
      if (errors.length === 0) this.#kept.delete(locate);
      this.#mayHaveBeenSent ||= !isInTrash;
    }
    if (this.#mayHaveBeenSent) this.#mayHaveBeenSent = !(await this.#form.maySendWithoutDraft());
    return !this.#mayHaveBeenSent && this.#isOpen;
  }

  #left({ draftId, mail, startedAt }: Written, id: string | undefined, noCopy?: CallError): void {
    this.#hasLeft = true;
    if (id) mail.setId(id);
    const marking = this.#markSource();
    if (this.#draft) {
      // the server has deleted the one that was sent, but not one that was saved after a lost answer
      if (this.#draft.id !== draftId) void mailWrites.remove(this.#draft.id);
      changeDistributor.fireChangeItemsDeleted([this.#draft.id]);
    }
    this.fire('sent', mail, noCopy, startedAt, marking);
  }

  async #markSource(): Promise<void> {
    const { inReplyTo, source } = this;
    if (source) await markSource(source.mail, source.mark);
    // a reply that was continued from its draft has no more of the answered mail than its message id
    else if (inReplyTo) await markCopies(inReplyTo, 'isAnswered');
  }
}

function isSameContent(mail: api.Mail, given: api.Mail, files: MailFiles): boolean {
  const wordsOf = ({ displayableParts: [text] = [], subject = '', ...people }: api.Mail) => [
    ...[subject, text?.content],
    ...[people.to, people.cc, people.bcc].map((list = []) => list.map(({ address }) => address)),
  ];
  const isCopy = (file: api.Attachment, copy: api.Attachment) => files.isCopy(file, copy);
  return (
    isSameDeep(wordsOf(mail), wordsOf(given)) && isSameList(given.attachments ?? [], mail.attachments ?? [], isCopy)
  );
}

/** Never the shared record, which follows the draft when it is moved, to Deleted Items too. */
const draftWith = (id: string) => new MailModel({ id, folderId: folderIdFromItemId(id) });
