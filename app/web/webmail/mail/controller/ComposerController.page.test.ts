/*
 * Tests how `ComposerController` leaves one mail for another: when it asks, what Save, Discard and
 * Cancel do, and how it waits for a write under way. The real controller and message box run
 * against `TextComposer`, whose writes stay open until the test calls `answer`, and against a fake
 * server for loading mails. A typical test fills the form with `write`, starts a save, lets
 * `serverAnswers` end it, and tries to leave with `openOther`. Timers are fake, so each helper
 * ends with `settle` to let the controller catch up.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { Button } from '../../../ui/buttons/Button.ts';
import { Container } from '../../../ui/Container.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { msg } from '../../frame/application/Msg.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { MailModel } from '../data/MailModel.ts';
import type { Composer, ComposerEvents } from './Composer.ts';
import { ComposerController } from './ComposerController.ts';
import { moveToWindow } from './composerWindow.ts';

/** A form of one text, whose writes end when the test says so. */
class TextComposer extends Container implements Composer {
  /**
   * `declare` narrows the type without creating a field, which could otherwise overwrite what the
   * base class has set.
   */
  declare readonly events: ComposerEvents;
  readonly form = this;
  /**
   * What the user has typed; `isChanged` compares it with `stored`, the text of the last accepted
   * save or fill.
   */
  text = '';
  stored = '';
  draft: MailModel | undefined;
  isSending = false;
  isAutosaving = false;
  /** Ends the write that is under way. */
  answer: ((isAccepted: boolean) => void) | undefined;
  /**
   * Resolved from the start, so `whenIdle` doesn't hang before the first write.
   */
  #write: Promise<unknown> = Promise.resolve();

  setComposeDataToForm = ({ subject = '' }) => this.#fill(subject);
  setDraftDataToForm = (draft: MailModel) => this.#fill(draft.get('subject'), draft);
  setReplyDataToForm = vi.fn();
  setForwardDataToForm = vi.fn();
  setForwardAsAttachmentData = vi.fn();
  setOpenAsNewData = vi.fn();
  setFolderOwnerEmail = vi.fn();
  setData = vi.fn();
  typeText = vi.fn();
  cancelUploads = vi.fn();
  checkDraft = vi.fn();
  revert = vi.fn(async () => true);
  /**
   * A refusal leaves the draft in place. Success notes its id in `removed`, which lets a test tell
   * a deletion from a mere reset.
   */
  discard = async () => {
    if (isRemovalRefused) return false;
    removed.push(this.draft?.id);
    this.draft = undefined;
    return true;
  };
  reset = () => this.#fill('');
  isChanged = () => this.text !== this.stored;
  isInputDisabled = () => false;
  whenIdle = async () => void (await this.#write);
  findDraft = () => this.whenIdle().then(() => true);
  manualSave = () => void this.saveEmail();
  autosave = () => void this.saveEmail(false, true);
  startAutosave = () => (this.isAutosaving = true);
  stopAutosave = () => (this.isAutosaving = false);

  get isWriting(): boolean {
    return this.answer !== undefined;
  }

  saveEmail(_force = false, isAutosave = false): Promise<MailModel | undefined> {
    // Taken when the save begins. Letters typed before the answer are not in `stored`, so
    // `isChanged` stays true after the save, as with a real server.
    const { text } = this;
    return this.#start(() => {
      // Must be read before the next line, which creates the draft.
      const isNew = !this.draft;
      this.draft ??= new MailModel({ id: 'made' });
      this.stored = text;
      this.fire('mailsave', this.draft, { isAutosave, isNew, startedAt: performance.now() });
    });
  }

  sendEmailAction(): void {
    this.isSending = true;
    void this.#start(() => this.fire('mailsent', new MailModel(), performance.now()));
  }

  /**
   * Opens a write that ends only through `answer`. There is room for one: a second start would
   * replace `answer`, and the first promise would never resolve.
   */
  #start(accept: () => void): Promise<MailModel | undefined> {
    const write = new Promise<MailModel | undefined>((done) => {
      this.answer = (isAccepted) => {
        // The write counts as over before `accept` fires its event, so listeners find the composer
        // idle. `done` comes last, because `accept` may have created the draft that it hands on.
        this.answer = undefined;
        this.isSending = false;
        if (isAccepted) accept();
        done(isAccepted ? this.draft : undefined);
      };
    });
    this.#write = write;
    return write;
  }

  /**
   * `draft` is assigned even when it is undefined, so `reset` also forgets the old draft.
   */
  #fill(text: string, draft?: MailModel): void {
    Object.assign(this, { text, stored: text, draft });
  }
}

let composer: TextComposer;
let controller: ComposerController;
let removed: (string | undefined)[];
let isRemovalRefused: boolean;

// A fresh composer and controller for each test. The fake server answers every id with the subject
// "Old", which is therefore the stored text of an opened draft.
beforeEach(() => {
  vi.useFakeTimers();
  removed = [];
  isRemovalRefused = false;
  api.hooks.serverErrors = () => undefined;
  api.connection.http = new FakeServer().on('Mails.getById', ({ ids }) => ({
    errors: [],
    result: ids.map((id) => ({ id, subject: 'Old', isDraft: true })),
  }));
  composer = new TextComposer();
  controller = new ComposerController({ composer: LazyPart.of(composer), area: new Container(), show() {}, hide() {} });
});
afterEach(() => {
  // The message box is shared, so a question left open would show up in the next test.
  msg().hide();
  controller.destroy();
  vi.useRealTimers();
});

/**
 * Moves the fake clock on by 100 ms and lets pending promises run.
 */
const settle = () => vi.advanceTimersByTimeAsync(100);
/**
 * Undefined both when no box is open and when the open one asks something else.
 */
const question = () => (msg().isVisible() ? /Save \w+\?/.exec(msg().el.textContent)?.[0] : undefined);
/** What the composer holds; nothing once it has closed. */
const shown = () => controller.writing && composer.text;

/**
 * `open` isn't awaited, since it may have to wait for an answer that the test gives later. Setting
 * `text` after the form is filled makes it differ from `stored`, as typing would.
 */
async function write(kind: 'new' | 'draft', text: string): Promise<void> {
  void controller.open(kind === 'new' ? { action: 'compose' } : { action: 'edit', param: 'opened' });
  await settle();
  composer.text = text;
}

async function serverAnswers(isAccepted = true): Promise<void> {
  composer.answer?.(isAccepted);
  await settle();
}

async function choose(button: 'yes' | 'no' | 'cancel'): Promise<void> {
  (msg().footer.items.find(({ itemId }) => itemId === button) as Button).click();
  await settle();
}

/**
 * The usual way to leave: it either brings up the question or, if nothing holds the mail, shows
 * the other one.
 */
async function openOther(subject = 'Other'): Promise<void> {
  void controller.open({ action: 'compose', param: `subject:${subject}` });
  await settle();
}

// The last value lists the drafts that Discard deletes: the one made by the autosave of a new
// mail, but none that existed before.
describe.each([
  ['new', 'Save draft?', ['made']],
  ['draft', 'Save changes?', []],
] as const)('text typed after an autosave of a %s mail', (kind, title, deleted) => {
  beforeEach(async () => {
    await write(kind, 'One');
    composer.autosave();
    await serverAnswers();
    // `stored` is "One" by now, so the two texts differ and leaving has to ask.
    composer.text = 'One, two';
    await openOther();
    expect(question()).toBe(title);
  });

  test('stays with Cancel, and the other mail is forgotten', async () => {
    await choose('cancel');
    expect([shown(), composer.isAutosaving]).toEqual(['One, two', true]);
  });

  test('goes with Discard, which deletes no draft that the user has opened', async () => {
    await choose('no');
    expect([shown(), removed]).toEqual(['Other', deleted]);
  });

  test('stays when Save fails', async () => {
    await choose('yes');
    await serverAnswers(false);
    expect([shown(), composer.isAutosaving]).toEqual(['One, two', true]);
  });

  test('is left with Save only when the server has the last letter', async () => {
    await choose('yes');
    // The save under way carries "One, two". Its success is not enough, so the controller starts a
    // second one, and only the answer to that lets the other mail in.
    composer.text = 'One, two, three';
    await serverAnswers();
    expect([shown(), composer.isWriting]).toEqual(['One, two, three', true]);
    await serverAnswers();
    expect(shown()).toBe('Other');
  });
});

test('over a draft that the user had, an autosave is no save of his: Discard brings back the old text', async () => {
  await write('draft', 'New');
  composer.autosave();
  await serverAnswers();
  await openOther();
  expect(question()).toBe('Save changes?');
  await choose('no');
  // The autosave has overwritten the user's draft, so Discard calls `revert` once and deletes
  // nothing.
  expect([composer.revert.mock.calls.length, shown(), removed]).toEqual([1, 'Other', []]);

  await write('draft', 'New');
  // The same text saved by hand counts as the user's own decision, so leaving asks nothing.
  composer.manualSave();
  await serverAnswers();
  await openOther('Third');
  expect([question(), shown()]).toEqual([undefined, 'Third']);

  await write('draft', 'New');
  composer.autosave();
  await serverAnswers();
  // Nothing is unsaved and no draft is left to bring back, so there is no question either.
  composer.draft = undefined; // another client has finished it
  await openOther('Fourth');
  expect([question(), shown()]).toEqual([undefined, 'Fourth']);
});

test('Discard waits for a long first save, whose draft it deletes; when that is refused the mail stays', async () => {
  await write('new', 'One');
  composer.autosave();
  isRemovalRefused = true;
  await openOther();
  // The save is still unanswered after this time, yet the question is there to be clicked.
  await vi.advanceTimersByTimeAsync(4000);
  await choose('no');
  // Only this answer creates the draft "made". The deletion is then refused, so the mail stays,
  // can be used again and goes on with its autosaves.
  await serverAnswers();
  expect([shown(), composer.isAutosaving, composer.el.inert]).toEqual(['One', true, false]);
  isRemovalRefused = false;
  await openOther();
  await choose('no');
  expect([shown(), removed]).toEqual(['Other', ['made']]);
});

test('who stays after a refused save goes on writing', async () => {
  await write('new', 'One');
  // Spied on after the form is filled, so only the return to the mail is counted.
  const focus = vi.spyOn(composer, 'focus');
  composer.manualSave();
  await openOther();
  await serverAnswers(false);
  await choose('cancel');
  expect([shown(), focus.mock.calls.length]).toEqual(['One', 1]);
});

// Each row gives the write, its outcome, the text shown afterwards and the question. Success leads
// straight to the other mail, while a failure brings the question that was held back.
test.each([
  ['sendEmailAction', true, 'Other', undefined],
  ['sendEmailAction', false, 'One', 'Save draft?'],
  ['manualSave', true, 'Other', undefined],
  ['manualSave', false, 'One', 'Save draft?'],
] as const)('a way out waits for %s (accepted: %s), and the page is held', async (action, isAccepted, text, asked) => {
  await write('new', 'One');
  composer[action]();
  await openOther();
  expect([shown(), question(), controller.hasUnsavedWork]).toEqual(['One', undefined, true]);
  await serverAnswers(isAccepted);
  expect([shown(), question()]).toEqual([text, asked]);
});

test('when the line is back, only a message window looks at the draft: others hear what has happened to it', async () => {
  await write('draft', 'One');
  window.dispatchEvent(new Event('online'));
  expect(composer.checkDraft).not.toHaveBeenCalled();
  windowMode.isInWindow = true;
  // Resets the shared flag even when an expectation fails, so later tests don't run as a message
  // window.
  onTestFinished(() => void (windowMode.isInWindow = false));
  window.dispatchEvent(new Event('online'));
  expect(composer.checkDraft).toHaveBeenCalledOnce();
});

test('of several wishes during one question the last counts', async () => {
  await write('new', 'One');
  await openOther('First');
  await openOther('Second');
  await choose('no');
  expect([shown(), question()]).toEqual(['Second', undefined]);
});

test('a source that is read again fills only a form in which nothing has changed', async () => {
  const readable = new MailModel({ id: 'opened', subject: 'Readable' });
  await write('draft', 'Typed');
  controller.refill(readable);
  expect(shown()).toBe('Typed');
  // Equal to the stored text, so the form counts as unchanged and may be filled again.
  composer.text = 'Old';
  controller.refill(readable);
  expect(shown()).toBe('Readable');
});

test('an answer whose draft another client has finished stays as it is, and moves to another window whole', async () => {
  void controller.open({ action: 'reply', param: 'opened' });
  await settle();
  composer.text = 'Mine';
  composer.manualSave();
  await serverAnswers();
  // The text equals `stored`, so `isChanged` is false, but a form whose draft is gone still must
  // not be refilled from the source.
  composer.draft = undefined;
  controller.refill(new MailModel({ id: 'opened' }));
  expect(shown()).toBe('Mine');
  vi.spyOn(window, 'open').mockReturnValue(window);
  if (controller.writing) void moveToWindow(controller.writing);
  // The move has begun a write although `isChanged` is false: without a draft on the server, the
  // text would not reach the other window.
  expect(composer.isWriting).toBe(true);
});
