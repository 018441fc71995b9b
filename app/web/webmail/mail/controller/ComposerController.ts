import { bind } from '../../../ui/bindings.ts';
import { Component } from '../../../ui/Component.ts';
import type { LazyPart } from '../../../ui/LazyPart.ts';
import { type Off, Source, type SourceEvents } from '../../../ui/Source.ts';
import { noteLateScreen } from '../../../ui/secondClicks.ts';
import { changeDistributor } from '../../api/api.ts';
import { askToSave, type SaveAnswer } from '../../frame/application/askToSave.ts';
import { msg } from '../../frame/application/Msg.ts';
import { appUnloadHandler, titleManager } from '../../frame/navigation/navigation.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { AppActions } from '../../frame/start/AppActions.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { constants } from '../../frame/start/constants.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Composer, SaveNotice } from './Composer.ts';
import type { ComposerPlace } from './composerPlaces.ts';
import { type Filling, fillingFrom, loadFilling } from './composerRoutes.ts';
import { DraftCount } from './DraftCount.ts';

/** The window around the composer. */
export interface ComposerHost {
  readonly composer: LazyPart<Composer>;
  /** Is covered while a mail is loaded for the composer. */
  readonly area: { mask(text?: string): void; unmask(): void };
  show(place: ComposerPlace): void;
  hide(): void;
  /** What the user has typed since the composer was asked for. */
  takeTyped?(): string;
  /** Whether this draft only holds a new mail that has come from another window, or from before a reload. */
  isNewMail?(draftId: string): boolean;
}

/** One mail in the composer, from its opening until it is left. */
export interface Writing {
  readonly composer: Composer;
  readonly place: ComposerPlace;
  readonly source: MailModel | undefined;
  /** The user has opened an existing draft: Discard drops the changes, also saved ones, but never the draft. */
  isEdit: boolean;
  readonly count: DraftCount;
  /** About the last save; missing before the first one. */
  isAutosaved?: boolean;
}

export interface ComposerControllerEvents extends SourceEvents {
  saved: [draft: MailModel, notice: SaveNotice, writing: Writing];
  /** As `mailsending` of the composer. */
  sending: [];
  /** Raised when the composer has closed. */
  sent: [mail: MailModel, writing: Writing];
  /** The server has deleted the draft of a new mail. */
  discarded: [];
  /** A button of the composer whose meaning depends on the window, such as `btnCancel`. */
  command: [itemId: string, writing: Writing];
}

/** While the user goes on typing, a save is soon outdated; after so many it isn't repeated. */
const MOST_SAVES = 3;
/** So long a way out waits for a save, which may be waiting for its files. Milliseconds. */
const LONGEST_SAVE = 4000;

/** Opens the composer for the locations that name it, and guards every way out of it; the same in both kinds of window. */
export class ComposerController extends Source {
  declare readonly events: ComposerControllerEvents;

  readonly #host: ComposerHost;
  readonly #hearing: Off[] = [];
  #writing: Writing | undefined;
  #leaving: Promise<boolean> | undefined;
  /** The location that is being opened; a later wish replaces it. */
  #wanted: ComposerPlace | undefined;

  constructor(host: ComposerHost) {
    super();
    this.#host = host;
    this.own(
      bind('emaileditor webmailbutton', 'click', (button) => button instanceof Component && this.#click(button)),
    );
    this.own(
      appUnloadHandler.addListener({
        onBeforeUnload: () => !this.hasUnsavedWork,
        onReload: () => this.#writing === undefined,
      }),
    );
    this.listen(document, 'visibilitychange', () => {
      // phones end pages in the background without asking
      if (document.hidden) this.#writing?.composer.autosave();
      else this.#writing?.composer.checkDraft();
    });
    // others may have written in it meanwhile. The main window hears of that by change notices, which also tell a draft
    // that was moved from one that was replaced
    this.listen(window, 'online', () => windowMode.isInWindow && this.#writing?.composer.checkDraft());
    this.own(
      changeDistributor.setStateListener({
        id: 'reloginApp',
        changeTypes: ['reloginStateChanged'],
        onChange: () => this.#writing?.composer.autosave(),
      }),
    );
  }

  /** Missing while the composer is closed. */
  get writing(): Writing | undefined {
    return this.#writing;
  }

  /** Something would be lost if the page ended now. */
  get hasUnsavedWork(): boolean {
    const { composer } = this.#writing ?? {};
    return composer !== undefined && (composer.isWriting || (composer.isChanged() && !composer.isInputDisabled()));
  }

  /**
   * Leaving needs no question. What only the autosave has stored does: it has written over a draft that the user had, or
   * has made one, which a message window leaves to the user. A draft that was finished elsewhere isn't in question.
   */
  get canClose(): boolean {
    const { composer, isAutosaved, isEdit } = this.#writing ?? {};
    return !this.hasUnsavedWork && (!isAutosaved || !composer?.draft || (windowMode.isInWindow && !isEdit));
  }

  /** Opens what a location names, after the question about the mail being written; false when nothing has opened. */
  async open(place: ComposerPlace): Promise<boolean> {
    const { area, composer: lazy } = this.#host;
    this.#wanted = place;
    if (!(await this.#mayLeave()) || this.#wanted !== place) return false;
    this.#end();
    area.mask(tr('Loading…', 'common'));
    try {
      const [composer, filling] = await Promise.all([lazy.load(), loadFilling(place)]);
      if (!filling || this.#wanted !== place) return false;
      this.#begin(composer, { ...place, action: filling.action ?? place.action }, filling);
      return true;
    } finally {
      if (this.#wanted === place) area.unmask();
    }
  }

  /** Closes the composer if the user agrees, and drops a location that is still being opened; false when it stays open. */
  async leave(): Promise<boolean> {
    const writing = this.#writing;
    this.#dropWish();
    if (!(await this.#mayLeave())) return false;
    if (this.#writing === writing) this.#end();
    return true;
  }

  /** Closes the composer without a question: for callers that have made sure of `canClose`. */
  close(): void {
    this.#dropWish();
    this.#end();
  }

  /** For a source that can be read better now, such as a decrypted one. A form that the user has changed stays as it is. */
  refill(source: MailModel): void {
    const writing = this.#writing;
    if (writing?.source?.id !== source.id || writing.composer.isChanged() || writing.composer.isWriting) return;
    if (writing.isEdit || writing.isAutosaved === undefined) {
      this.#begin(writing.composer, writing.place, fillingFrom(source, writing.place.action));
    }
  }

  #begin(composer: Composer, place: ComposerPlace, { fill, source }: Filling): void {
    const draft = place.action === 'edit' ? source : undefined;
    const isEdit = draft !== undefined && !this.#host.isNewMail?.(draft.id);
    this.#writing = { composer, place, source, isEdit, count: new DraftCount(draft) };
    this.#listenTo(this.#writing);
    composer.reset();
    titleManager.showNewMessage();
    appInterface.dispatch(AppActions.editorStateChanged(true, windowMode.isInWindow));
    this.#host.show(place);
    noteLateScreen();
    fill(composer);
    const typed = this.#host.takeTyped?.();
    if (typed) composer.typeText(typed);
    composer.startAutosave();
  }

  #end(): void {
    const { composer } = this.#writing ?? {};
    if (!composer) return;
    this.#writing = undefined;
    this.#listenTo(undefined);
    composer.stopAutosave();
    composer.reset();
    titleManager.disableComposerState();
    const wanted = this.#wanted;
    this.#host.hide();
    this.#wanted = wanted; // a folder that had to wait opens now; the user has wanted to write since he clicked it
    appInterface.dispatch(AppActions.editorStateChanged(false, windowMode.isInWindow));
  }

  #dropWish(): void {
    if (this.#wanted) this.#host.area.unmask();
    this.#wanted = undefined;
  }

  // --- leaving

  /** However many ways out the user tries at once, there is one question. */
  #mayLeave(): Promise<boolean> {
    const writing = this.#writing;
    if (!writing || (this.canClose && !this.#leaving)) return Promise.resolve(true);
    this.#leaving ??= this.#ask(writing)
      .then((mayLeave) => {
        if (!mayLeave) writing.composer.focus(); // the press that led away may have taken it along
        return mayLeave;
      })
      .finally(() => {
        this.#leaving = undefined;
      });
    return this.#leaving;
  }

  async #ask(writing: Writing): Promise<boolean> {
    const { composer, isEdit } = writing;
    // the outcome of these writes may leave nothing to ask
    if (composer.isWriting && !composer.isSending) {
      composer.mask(tr('Saving…', 'mail'));
      await Promise.race([composer.whenIdle(), new Promise<void>((done) => this.after(LONGEST_SAVE, done))]);
      composer.unmask();
    }
    if (composer.isSending) await composer.whenIdle();
    if (this.#writing !== writing || this.canClose) return true;
    const answer = await new Promise<SaveAnswer>((answered) =>
      askToSave(answered, isEdit ? undefined : draftQuestion()),
    );
    if (this.#writing !== writing) return true;
    if (answer === 'cancel') return false;
    composer.mask(answer === 'save' ? tr('Saving…', 'mail') : '');
    try {
      return await (answer === 'save' ? this.#saveAll(writing) : this.#discard(writing));
    } finally {
      composer.unmask();
    }
  }

  async #saveAll(writing: Writing): Promise<boolean> {
    for (let saves = 0; saves < MOST_SAVES; saves++) {
      const draft = await writing.composer.saveEmail();
      if (this.#writing !== writing) return true;
      if (!draft) return false;
      if (!this.hasUnsavedWork) return true;
    }
    return false;
  }

  /** A save that is under way may still make the draft, so that ends first. */
  async #discard(writing: Writing): Promise<boolean> {
    const { composer, count, isEdit } = writing;
    composer.stopAutosave();
    composer.el.inert = true;
    composer.cancelUploads();
    try {
      // seen before a message window closes
      if (!(await composer.findDraft())) await tellOfLostDraft();
      if (!composer.draft || this.#writing !== writing) return true;
      const startedAt = performance.now();
      if (!(await (isEdit ? composer.revert() : composer.discard()))) {
        composer.startAutosave();
        return false;
      }
      if (isEdit || composer.draft) return true;
      count.left(startedAt);
      this.fire('discarded');
      return true;
    } finally {
      composer.el.inert = false;
    }
  }

  // --- events of the composer

  #listenTo(writing: Writing | undefined): void {
    for (const stop of this.#hearing.splice(0)) stop();
    if (!writing) return;
    this.#hearing.push(
      this.listen(writing.composer, 'mailsave', (draft, notice) => this.#saved(writing, draft, notice)),
      this.listen(writing.composer, 'mailsending', () => this.fire('sending')),
      this.listen(writing.composer, 'mailsent', (mail, startedAt) => this.#sent(writing, mail, startedAt)),
      // asynchronously: `refill` adds the listener again, which would then get the same event
      this.listen(writing.composer, 'sourcechange', (source) => queueMicrotask(() => this.refill(source))),
    );
  }

  #click({ itemId }: Component): void {
    const writing = this.#writing;
    if (!writing || !itemId) return;
    if (itemId === 'btnSend') writing.composer.sendEmailAction();
    else if (itemId === 'btnSave') writing.composer.manualSave();
    else this.fire('command', itemId, writing);
  }

  #saved(writing: Writing, draft: MailModel, notice: SaveNotice): void {
    writing.isAutosaved = notice.isAutosave;
    // the draft that the user had is gone, and this one is the autosave's
    if (notice.isNew && notice.isAutosave) writing.isEdit = false;
    writing.count.saved(draft, notice);
    if (!notice.isAutosave) showStatus(tr('Your message has been saved.', 'mail'));
    this.fire('saved', draft, notice, writing);
  }

  #sent(writing: Writing, mail: MailModel, startedAt: number): void {
    writing.count.left(startedAt);
    this.#end();
    showStatus(tr('Your message has been sent.', 'mail'));
    this.fire('sent', mail, writing);
  }
}

function draftQuestion(): { title: string; msg: string } {
  return { title: tr('Save draft?', 'common'), msg: tr('What do you want to do with the draft?', 'common') };
}

function tellOfLostDraft(): Promise<unknown> {
  return new Promise((done) =>
    msg().showError(tr('Server is not responding', 'common'), tr('The message may be left in Drafts.', 'mail'), done),
  );
}

function showStatus(text: string): void {
  if (constants.DISPLAY_MESSAGE_STATUS) statusNotifier.notify(text);
}
