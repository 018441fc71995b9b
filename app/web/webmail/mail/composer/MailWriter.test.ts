/*
 * Runs a mail writer against a real test server and checks what ends up in the mailboxes: which
 * drafts exist, what has been received, and what the writer has told its listeners. `Writing`
 * stands in for the composer's form; a test changes its values, calls the writer, and then
 * compares the list `told` and the mails that carry the subject of that `Writing`. Faults are
 * ordered on the server before the call they shall hit, and other clients are played by calls that
 * bypass the writer. One server serves the whole run, so the tests stay apart by their subjects,
 * and the cleanup after a test puts back timers, mocks, writers and the quota.
 */
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { side, TestClient } from '../../../../../server/testClient.ts';
import type * as api from '../../api/api.ts';
import { changeDistributor, Mails } from '../../api/api.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { uploadFile } from '../../common/uploads/uploadFile.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { MailModel } from '../data/MailModel.ts';
import { mailWrites } from '../data/MailWrites.ts';
import { MailUser } from '../data/testMails.ts';
import { MailFiles } from './MailFiles.ts';
import type { MailValues } from './MailValues.ts';
import { AUTOSAVE_PERIOD, MailWriter } from './MailWriter.ts';

const ANNA = { name: 'Anna Berg', address: 'anna.berg@north.example' };
const BEN = { name: 'Ben', address: 'ben.ortiz@north.example' };
/**
 * Shared by the default values and by the table that adds a half typed "To". It is spread there
 * and not changed, since the same object sits in the values of other mails.
 */
const NOTHING_TYPED = { to: '', cc: '', bcc: '' };

let anna: MailUser;
/**
 * Makes the subjects unique. The mailboxes aren't emptied between tests, so a number that was used
 * twice would mix the mails of two tests in `drafts`, `sent` and `received`.
 */
let made = 0;
const writers: MailWriter[] = [];

beforeAll(async () => {
  anna = await MailUser.start();
});
afterEach(async () => {
  // Real timers come back first, so that the cleanup and the request below it don't depend on a
  // clock that nobody moves any more.
  vi.useRealTimers();
  vi.restoreAllMocks();
  // `splice(0)` hands over the writers and empties the list in one go, so a writer isn't destroyed
  // a second time after the next test. Left alone, a started autosave could go on writing into the
  // mailbox.
  for (const writer of writers.splice(0)) writer.destroy();
  // Takes back the limit of 1 that the quota test sets. The server outlives that test, and later
  // saves would be refused otherwise.
  await side(anna.server, 'state', { user: 'anna.berg', quota: { limit: 0 } });
});
afterAll(() => anna.server.stop());

/**
 * Acts for a user past the client that is tested, and so plays the other window or program. Such
 * calls don't count in `anna.sent`: the first test reads the drafts this way between `mark` and
 * `sent`, and still expects no `Mails.get` among the calls.
 */
const as = (user: string, method: string, params: object) => side(anna.server, 'as', { user, method, params });
/**
 * Must be awaited before the call that it shall hit. As the tests use the kinds, `drop` keeps the
 * request from having an effect, `lost` lets it take effect without an answer, `hold` delays the
 * answer until `release`, and `never` leaves the request open. `times` makes an order hit several
 * calls, as in the upload test.
 */
const fault = (method: string, order: object) => anna.fault({ ...order, match: { method } });
const release = () => anna.fault({ kind: 'release' });

/** A mail that is being written: a form without a screen, and what its writer has told. */
class Writing {
  /**
   * Stands before `values`, which reads it: fields are set from top to bottom. The mailbox queries
   * know the mails of this object by it, and a test that wants two writers on one mail gives the
   * second the subject of the first.
   */
  readonly subject = `Mail number ${++made}`;
  readonly files = new MailFiles();
  readonly told: string[] = [];
  readonly writer: MailWriter;
  /**
   * The user's answer when the writer asks whether to send although the draft is gone. With false
   * a test shows that the mail stays here; the question itself is noted as "asked" either way.
   */
  isSentAgain = true;
  uploading = Promise.resolve(true);
  isUploading = false;
  values: MailValues = {
    ...{ from: ANNA, sender: {}, wantedFrom: '', to: [BEN], cc: [], bcc: [], typedText: NOTHING_TYPED },
    ...{ subject: this.subject, body: '', css: '', attachments: [] },
    ...{ priority: 'Normal', notificationTo: {}, requestDSN: false, sign: false, encrypt: false },
  };

  constructor() {
    // The functions read the fields at the moment of the call. A test may therefore type, start an
    // upload or change the user's answer while a write is under way, and the writer meets the new
    // state as it would in the composer.
    const form = {
      getValues: () => this.values,
      isUploading: () => this.isUploading,
      whenUploaded: () => this.uploading,
      whenSendable: () => this.uploading,
      whenSenderKnown: async () => true,
      mayWrite: async () => true,
      maySendWithoutDraft: async () => {
        this.told.push('asked');
        return this.isSentAgain;
      },
    };
    const writer = new MailWriter(form, this.files);
    this.writer = writer;
    writers.push(writer);
    writer.accept();
    writer.on('saved', (_, { isNew }) => this.told.push(isNew ? 'created' : 'saved'));
    writer.on('sent', (_, noCopy) => this.told.push(noCopy ? 'sent without copy' : 'sent'));
    // An uncertain outcome is named without a code, whatever errors it carries. For the others the
    // first error is enough, so a refusal with code 2001 is noted as "error 2001".
    writer.on('failed', ({ errors, uncertain }) => this.told.push(uncertain ? 'uncertain' : `error ${errors[0].code}`));
    writer.on('draftgone', () => this.told.push('draft gone'));
    writer.on('draftchanged', () => this.told.push('draft changed'));
    // The names are joined by commas when the array becomes text: two lost files a and b give
    // "lost a,b".
    writer.on('lost', (lost) => this.told.push(`lost ${lost.map(({ name }) => name)}`));
  }

  /**
   * Puts a new object in place of the old one, so a snapshot that the writer took earlier keeps
   * its words and can be compared. The attachment entries are carried over as the same objects,
   * which `isSameMail` needs, as it compares them by identity.
   */
  set(values: Partial<MailValues>): this {
    this.values = { ...this.values, ...values };
    return this;
  }

  /**
   * Appends, so "One" followed by " two" leaves "One two". With an empty string the snapshot is a
   * new object of the same content, which must not count as a change.
   */
  type(words: string): this {
    return this.set({ body: this.values.body + words });
  }

  /** Attaches a file whose upload the server has forgotten. */
  attachExpired(name: string): MailAttachment {
    // The server doesn't know the id, but the origin still holds the file, whose content is its
    // own name. A recovery can upload it anew and give the entry the new id.
    const origin = { kind: 'upload', file: new File([name], name), targetUser: ANNA.address } as const;
    return this.attach(this.files.track({ id: `expired-${name}`, name }, origin));
  }

  /**
   * Gives back the very object that is in the list. A recovery changes `id` and `isLost` in place,
   * so a test can read the result from it; a copy would stay as it was.
   */
  attach(entry: MailAttachment): MailAttachment {
    this.set({ attachments: [...this.values.attachments, entry] });
    return entry;
  }

  /** Takes the file and the picture of a new mail, as a forward does; gives that mail's id. */
  async forward(): Promise<string> {
    const files = [
      { name: 'plan.txt', content: 'Plan' },
      { name: 'quay.png', content: 'Quay', contentId: 'quay' },
    ];
    // The content id is what makes the second file a picture in the text. The order matters below,
    // where the first attachment is taken for the file and the second for the picture.
    const [mailId] = (await side(anna.server, 'deliver', { to: 'anna.berg', mail: {}, files })).ids;
    const [mail] = (await as('anna.berg', 'Mails.getById', { ids: [mailId] })).result as api.Mail[];
    const [file, picture] = mail.attachments ?? [];
    // Without the message id in the origin, `MailFiles` couldn't find the files again once the
    // source has been moved and has a new id.
    const messageId = mail.headers?.find(({ type }) => type === 'mhMessageID')?.value;
    this.attach(this.files.track(file, { kind: 'mail', mailId, messageId }));
    this.files.addPicture(picture, { kind: 'mail', mailId, messageId });
    // A write takes the pictures that the text refers to, so the address has to be in the body.
    // Tests that expect plain words reset the body after this call.
    this.type(`<img src="${picture.url}">`);
    return mailId;
  }

  /**
   * Arrow functions in fields keep their `this`, so they can be handed to `expect.poll` as they
   * are.
   */
  drafts = () => this.#mailsIn('anna.berg', 'drafts');
  sent = () => this.#mailsIn('anna.berg', 'sent');
  received = () => this.#mailsIn('ben.ortiz', 'inbox');

  async #mailsIn(user: string, folder: string): Promise<api.Mail[]> {
    const folderIds = [`tavrostorage://folder/north.example/${user}/${folder}`];
    // The list brings ids and subjects only, for the whole folder; the mails with this subject are
    // then read in full for their text and files. Mails of two `Writing` objects with the same
    // subject are found by both.
    const { list } = await as(user, 'Mails.get', { folderIds, query: { fields: ['id', 'subject'], limit: -1 } });
    const ids = (list as api.Mail[]).filter(({ subject }) => subject === this.subject).map(({ id }) => id);
    return (await as(user, 'Mails.getById', { ids })).result;
  }
}

/**
 * Takes what stands between the body tags, so a mail with "<body>One two</body>" gives "One two".
 * A line break within the body would give undefined, since the dot doesn't match it.
 */
const texts = (mails: api.Mail[]) =>
  mails.map(({ displayableParts = [] }) => /<body>(.*)<\/body>/.exec(displayableParts[0].content ?? '')?.[1]);
/**
 * One list of names for each mail: a mail without files gives [[]], while no mail at all gives [].
 * The expectations rely on that difference.
 */
const fileNames = (mails: api.Mail[]) => mails.map(({ attachments = [] }) => attachments.map(({ name }) => name));
const remove = (id: string | undefined) => as('anna.berg', 'Mails.remove', { ids: [id] });
/** Another window saves the draft. */
const rewrite = (id: string | undefined, text: string) =>
  as('anna.berg', 'Mails.set', {
    mails: [{ id, displayableParts: [{ contentType: 'ctTextHtml', content: `<body>${text}</body>` }] }],
  });

/**
 * A change to the stored mail that touches none of its words. The writer must not mistake it for
 * the work of somebody else.
 */
const markRead = (id: string | undefined) => as('anna.berg', 'Mails.set', { mails: [{ id, isSeen: true }] });

/** Gets the change notices. The second request begins when the first has been answered. */
async function hear(): Promise<void> {
  for (let times = 0; times < 2; times++) await expect.poll(() => changeDistributor.getChanges(true)).toBe(true);
}

/** Begins a first save whose answer waits for `release`. */
async function slowSave(mail: Writing): Promise<void> {
  // The order has to be in place before the save begins. The save can't be awaited here, as its
  // answer is held; the poll ends once the server has stored the draft, and at that moment the
  // writer doesn't know its id yet.
  await fault('Mails.create', { kind: 'hold' });
  void mail.writer.save('save');
  await expect.poll(mail.drafts).toHaveLength(1);
}

describe('one write at a time', () => {
  test('what is typed during a save still counts as changed, and later saves take it', async () => {
    const mail = new Writing().type('One');
    // Counting starts here, so `anna.sent` at the end shows the calls of this mail and none of
    // earlier tests.
    await anna.mark();
    await slowSave(mail);
    mail.type(' two');
    await release();
    await mail.writer.whenIdle();
    expect(mail.writer.isChanged()).toBe(true);

    // Three saves of the same words are asked for at once. They all give the id of the one draft,
    // and together they cost one `Mails.set`.
    const saves = await Promise.all([mail.writer.save('save'), mail.writer.save('save'), mail.writer.save('leave')]);
    expect(saves.map((draft) => draft?.id)).toEqual(Array(3).fill((await mail.drafts())[0].id));
    expect([texts(await mail.drafts()), mail.writer.isChanged()]).toEqual([['One two'], false]);
    await mail.writer.send();
    // no question to the server stands before a write: the user may put the phone away at once
    const calls = await anna.sent('Mails.create', 'Mails.set', 'Mails.get', 'Mails.getById');
    // One creation, one `Mails.set` for the three saves and one for the send. The two reading
    // methods are asked for as well, so that a look before a write would show up as a surplus
    // entry.
    expect(calls.map(([method]) => method)).toEqual(['Mails.create', 'Mails.set', 'Mails.set']);
  });

  test('typing, saving and sending twice during a slow save give one mail with the last words, and no draft', async () => {
    const mail = new Writing().type('First');
    await slowSave(mail);
    void mail.type(' and').writer.save('save');
    mail.type(' last');
    // The results follow the order of the calls: the first send delivers the mail, the second
    // gives false instead of a second mail, and the save behind them gives undefined, as no draft
    // is left to hold the words.
    const later = [mail.writer.send(), mail.writer.send(), mail.writer.save('save')];
    await release();
    expect(await Promise.all(later)).toEqual([true, false, undefined]);
    expect([texts(await mail.received()), await mail.drafts()]).toEqual([['First and last'], []]);
  });

  test.each([
    [true, [['late.txt']]],
    [false, []],
  ])('a send waits for uploads, and goes only when they have arrived (%s)', async (arrives, expected) => {
    const mail = new Writing();
    mail.uploading = uploadFile(new File(['x'], 'late.txt')).then((outcome) => {
      // With `arrives` false the file does reach the server, but isn't attached and the promise
      // gives false, as for an upload that failed. The send must then give up, and `isSending`
      // must be false again so that the user can try once more.
      if (arrives && outcome.status === 'uploaded') mail.attach(outcome.fileUpload);
      return arrives;
    });
    await mail.writer.send();
    expect([fileNames(await mail.received()), mail.writer.isSending]).toEqual([expected, false]);
  });

  test.each([
    ['nothing', () => undefined, ['Words!'], 0],
    ['the autosave of the last minute', () => vi.advanceTimersByTime(AUTOSAVE_PERIOD), ['Words!'], 0],
    ['a send', (writer: MailWriter) => void writer.send(), [], 1],
  ])(
    'a page that may end gets its draft before an upload has ended, for which %s waits',
    async (_, begin, ...after) => {
      // Only the timeouts are replaced, so the autosave period passes when the test says so, while
      // requests and promises run on as usual.
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
      const mail = new Writing().type('Words');
      mail.writer.startAutosave();
      let arrive = (_isComplete: boolean) => {};
      mail.isUploading = true;
      // The function given to the promise runs at once, so `arrive` is the real resolver before
      // `begin` starts something that waits for it.
      mail.uploading = new Promise((resolve) => (arrive = resolve));
      begin(mail.writer);
      // Gives the write that has just begun a turn, so that it already waits for the upload when
      // the autosave below comes. That autosave has to store "Words" although the upload is still
      // under way.
      await Promise.resolve();
      mail.writer.autosave();
      await expect.poll(async () => texts(await mail.drafts())).toEqual(['Words']);
      mail.type('!').isUploading = false;
      arrive(true);
      await mail.writer.whenIdle();
      await mail.writer.save('leave', false);
      const [drafts, received] = after;
      // After a send the words have left: no draft, one mail received. In the other cases the late
      // "!" ends up in the same single draft, which shows that the early write and the waiting one
      // didn't each make their own.
      expect([texts(await mail.drafts()), (await mail.received()).length]).toEqual([drafts, received]);
    },
  );

  test('words that were typed after an unanswered save outlive the page, and nothing is written twice', async () => {
    const mail = new Writing().type('One');
    mail.writer.startAutosave();
    await slowSave(mail);
    mail.writer.endPage();
    // The answer to the first save is still held, so there is no id to write to, and the new words
    // go into a second draft. The `endPage` before it had nothing new to store and adds none.
    mail.type(' two').writer.endPage();
    await expect.poll(async () => texts(await mail.drafts()).sort()).toEqual(['One', 'One two']);
    await release();
    await mail.writer.whenIdle();

    await fault('Mails.set', { kind: 'hold' });
    void mail.type(' three').writer.save('save');
    await expect.poll(async () => texts(await mail.drafts())).toContain('One two three');
    mail.type(' four').writer.endPage();
    // Here the draft's id is known and only the answer to a later save is missing. So the last
    // words replace "One two three" in its draft, and the number of drafts stays at two. Sorting
    // puts a text before a longer one that begins with it, whatever order the server lists them
    // in.
    await expect.poll(async () => texts(await mail.drafts()).sort()).toEqual(['One two', 'One two three four']);
    await release();
    await mail.writer.whenIdle();
  });

  test.each([
    ['has to look', 0],
    ['still looks', 1],
  ])('words whose save %s at the draft outlive the page, too, and so do those of others', async (_, looks) => {
    const mail = new Writing().type('One');
    mail.writer.startAutosave();
    await rewrite((await mail.writer.save('save'))?.id, 'Elsewhere');
    await fault('Mails.getById', { kind: 'drop' });
    // The look gets no answer, so the writer can't know that the draft now says "Elsewhere", and
    // has to ask before the next save. The page may end before that answer comes.
    await mail.writer.checkDraft();
    await anna.mark();
    mail.type(' two');
    if (looks > 0) {
      // The autosave begins its look and hangs in it, which the poll confirms. In the other case
      // the page ends before a look has begun.
      await fault('Mails.getById', { kind: 'never' });
      mail.writer.autosave();
      await expect.poll(() => anna.sent('Mails.getById')).toHaveLength(looks);
    }
    mail.writer.endPage();
    mail.writer.autosave(); // the page is hidden
    if (looks === 0) await mail.writer.whenIdle();
    await expect.poll(async () => texts(await mail.drafts()).sort()).toEqual(['Elsewhere', 'One two']);
    // Ending the page must not start a look of its own, as its answer might come too late. The
    // words go into a new draft at once, and "Elsewhere" stays.
    expect(await anna.sent('Mails.getById')).toHaveLength(looks);
  });
});

test('a draft that only the autosave has changed gets back its text, its files and its pictures', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const mail = new Writing();
  await mail.forward();
  mail.type('Old');
  await mail.writer.save('save');
  const state = async () => [texts(await mail.drafts()), fileNames(await mail.drafts())];
  const before = await state();
  for (const body of ['New', 'Newer']) {
    mail.set({ body, attachments: [] }).writer.startAutosave();
    vi.advanceTimersByTime(AUTOSAVE_PERIOD);
    await mail.writer.whenIdle();
    // The draft has the new words, yet the mail still counts as changed: an autosave over a draft
    // that the user has saved isn't the user's own save, and Discard must be able to go back
    // behind it.
    expect([texts(await mail.drafts()), mail.writer.isChanged()]).toEqual([[body], true]);
  }
  mail.told.length = 0;
  vi.advanceTimersByTime(AUTOSAVE_PERIOD);
  await mail.writer.whenIdle();
  expect(mail.told).toEqual([]); // nothing has changed since
  // The entries of the array are worked out from left to right, so the state is read after the
  // revert has ended. Two autosaves have taken the files out by then, and what comes back is the
  // state of the user's save, not that of the first autosave.
  expect([await mail.writer.revert(), await state()]).toEqual([true, before]);

  // the files that the user has removed leave with a save
  await mail.writer.save('leave', false);
  expect([await state(), mail.writer.isChanged()]).toEqual([[['Newer'], [[]]], false]);

  // a window that has the same draft open has saved it since
  const autosave = async () => {
    mail.type('!').writer.autosave();
    await mail.writer.whenIdle();
  };
  await autosave();
  await rewrite(mail.writer.draft?.id, 'Elsewhere');
  // The revert reports success, but leaves the words of the other window alone. Putting back the
  // old text would destroy the newer one.
  expect([await mail.writer.revert(), texts(await mail.drafts())]).toEqual([true, ['Elsewhere']]);

  await remove(mail.writer.draft?.id);
  await autosave();
  await remove(mail.writer.draft?.id);
  // A draft that has been deleted has nothing to go back to. The revert must not create it again.
  expect([await mail.writer.revert(), await mail.drafts()]).toEqual([true, []]);
});

test.each<[string, (id: string | undefined, mail: Writing) => unknown, boolean, string[]]>([
  ['untouched', () => undefined, true, []],
  ['read in another window', markRead, true, []],
  [
    "read there, with a picture that the server has named, as the signature's",
    async (id, mail) => {
      await mail.forward();
      // `MailFiles` compares content ids before names, so a picture without a name here is still
      // known as the one that has a name in the draft.
      for (const picture of mail.files.pictures) picture.name = undefined;
      await mail.writer.save('save');
      await markRead(id);
    },
    true,
    [],
  ],
  [
    'read there after the autosave has kept a picture in it that the text no longer shows',
    async (id, mail) => {
      await mail.forward();
      await mail.writer.save('save');
      // The text no longer shows the picture, though the mail still knows it. Whatever the
      // autosave leaves in the draft must count as the writer's own doing, or Discard would keep
      // the draft as changed by others.
      mail.set({ body: 'Words' }).writer.startAutosave();
      mail.writer.autosave();
      await mail.writer.whenIdle();
      await markRead(id);
    },
    true,
    [],
  ],
  [
    'rid there of a file that has a content id',
    async (id, mail) => {
      await mail.forward();
      mail.values.attachments[0].contentId = 'plan';
      await mail.writer.save('save');
      const [{ attachments = [] }] = await mail.drafts();
      // Drops the first file, plan.txt, and leaves the picture. A missing file is a change by
      // somebody else even though the words are the same, so the draft stays.
      await as('anna.berg', 'Mails.set', { mails: [{ id, attachments: attachments.slice(1) }] });
    },
    true,
    ['Words<img src="cid:quay">'],
  ],
  [
    'read there after a send was refused',
    async (id, mail) => {
      // The send is refused, so the draft holds the older text and not the one with "!". Both are
      // the user's own words, and the draft may go.
      await fault('Mails.set', { kind: 'error', code: 2001 });
      await mail.type('!').writer.send();
      await markRead(id);
    },
    true,
    [],
  ],
  [
    'saved without an answer',
    async (_, mail) => {
      await fault('Mails.set', { kind: 'lost' });
      await mail.type('!').writer.save('save');
    },
    true,
    [],
  ],
  ['finished in another window', (id) => rewrite(id, 'Elsewhere'), true, ['Elsewhere']],
  ['out of reach', () => fault('Mails.getById', { kind: 'drop' }), false, ['Words']],
])(
  'Discard deletes the draft of a new mail only if nobody else has changed it: %s',
  async (_, before, isDone, left) => {
    const mail = new Writing().type('Words');
    await before((await mail.writer.save('save'))?.id, mail);
    // True means that the composer may close, also when somebody else's draft was left in place.
    // False comes only in the case where the server couldn't say what the draft holds; then it
    // stays.
    expect([await mail.writer.discard(), texts(await mail.drafts())]).toEqual([isDone, left]);
  },
);

test('a draft that was finished in another window keeps its words, and those that are written here get a new one', async () => {
  const mail = new Writing().type('One');
  const id = (await mail.writer.save('save'))?.id;
  changeDistributor.run();
  await hear();
  // A flag that is set elsewhere sends a notice too. The writer must tell it from a change of the
  // words, and the autosave after it goes into the same draft.
  await as('anna.berg', 'Mails.set', { mails: [{ id, isFlagged: true }] });
  await hear();
  mail.writer.startAutosave();
  mail.type(', two').writer.autosave();
  await mail.writer.whenIdle();
  await fault('Mails.set', { kind: 'lost' });
  await mail.writer.revert();
  await hear(); // what it has done itself
  await mail.writer.save('save');
  await rewrite(id, 'Elsewhere');
  await hear();
  await mail.type(', three').writer.save('save');
  // In order: the first save, the autosave, the revert without an answer, the save after it, the
  // notice of the other window's words, and the new draft that the next save needs.
  expect([mail.told, texts(await mail.drafts()).sort()]).toEqual([
    ['created', 'saved', 'uncertain', 'saved', 'draft changed', 'created'],
    ['Elsewhere', 'One, two, three'],
  ]);
});

test('a draft that was changed elsewhere keeps its words also when the answer to a save here comes later than that notice', async () => {
  const mail = new Writing().type('One');
  const id = (await mail.writer.save('save'))?.id;
  changeDistributor.run();
  await hear();
  await fault('Mails.set', { kind: 'hold' });
  void mail.type(', two').writer.save('save');
  await expect.poll(async () => texts(await mail.drafts())).toEqual(['One, two']);
  await rewrite(id, 'Elsewhere');
  await hear();
  // Begun while the answer is still held, so it waits for the save before it. When the late answer
  // arrives, it must not wipe out what the notice has said meanwhile, or this save would overwrite
  // "Elsewhere".
  const saving = mail.type(', three').writer.save('save');
  await release();
  await saving;
  expect(texts(await mail.drafts()).sort()).toEqual(['Elsewhere', 'One, two, three']);
});

test.each<[string, (id: string | undefined) => unknown, string[], string[]]>([
  ['changed', (id) => rewrite(id, 'Elsewhere'), ['draft changed', 'created'], ['Elsewhere', 'Words!']],
  ['given a bold word', (id) => rewrite(id, '<b>Words</b>'), ['draft changed', 'created'], ['<b>Words</b>', 'Words!']],
  ['only marked', (id) => as('anna.berg', 'Mails.set', { mails: [{ id, isFlagged: true }] }), ['saved'], ['Words!']],
])('a look at the page finds out whether the draft was %s elsewhere', async (_, change, told, drafts) => {
  const first = new Writing().type('Words');
  const id = (await first.writer.save('save'))?.id ?? '';
  const [stored] = await first.drafts();
  const second = new Writing().set({ subject: first.subject }).type('Words');
  // The second writer takes over the draft that the first one has made, as a composer in another
  // window does. It knows the stored state from the mail and its watermark, not from a save of its
  // own.
  second.writer.continueDraft(id, undefined, stored.watermark, stored);
  second.writer.accept();
  await change(id);
  for (const { told, writer } of [first, second]) {
    told.length = 0;
    await writer.checkDraft();
  }
  await second.type('!').writer.save('save');
  // Only the second writer saves after the look, so the first has told everything but the last
  // entry: for a changed draft "draft changed" alone, for one that was only marked nothing. The
  // bold word counts as a change although the plain words are the same.
  expect([first.told, second.told, texts(await first.drafts()).sort()]).toEqual([told.slice(0, -1), told, drafts]);
});

test.each<[string, (writer: MailWriter) => Promise<unknown>]>([
  [
    'a look at it got no answer',
    async (writer) => {
      await fault('Mails.getById', { kind: 'drop' });
      await writer.checkDraft();
    },
  ],
  [
    'the notices of changes are behind',
    async () => vi.spyOn(changeDistributor, 'isBehind', 'get').mockReturnValue(true),
  ],
  [
    'notices of changes were lost',
    async () => changeDistributor.fireStateChangeEvent({ isStateChange: true, type: 'changesMissed', data: {} }),
  ],
])('a save looks at the draft itself if %s', async (_, loseTouch) => {
  const mail = new Writing().type('Words');
  // No notice of this reaches the writer, as the test doesn't wait for any. Whether the draft was
  // changed can then only come from a question to the server, which the save has to ask before it
  // writes.
  await rewrite((await mail.writer.save('save'))?.id, 'Elsewhere');
  await loseTouch(mail.writer);
  await mail.type('!').writer.save('save');
  expect([mail.told, texts(await mail.drafts()).sort()]).toEqual([
    ['created', 'draft changed', 'created'],
    ['Elsewhere', 'Words!'],
  ]);
});

test.each<[string, (draft: api.Mail) => Promise<unknown>, string[], string[]]>([
  [
    'replaced by a program that stores a new mail for each change',
    async ({ headers, id, subject }) => {
      const displayableParts = [{ contentType: 'ctTextHtml', content: '<body>Elsewhere</body>' }];
      // The new mail carries the headers of the old one, and with them its message id, while the
      // id of the draft is gone. The writer has to follow it and still see that the words aren't
      // its own.
      await as('anna.berg', 'Mails.create', { mails: [{ displayableParts, headers, isDraft: true, subject }] });
      await remove(id);
    },
    ['created', 'draft changed', 'created'],
    ['Elsewhere', 'Words!'],
  ],
  [
    'moved',
    ({ id }) =>
      as('anna.berg', 'Mails.move', { ids: [id], folder: 'tavrostorage://folder/north.example/anna.berg/projects' }),
    ['created', 'saved'],
    [],
  ],
])('a save, and a look before it, see whose words are in a draft that was %s', async (_, change, told, drafts) => {
  // Both ways must lead to the same result: first the save itself has to look, as the notices are
  // said to be behind, then a look at the page comes before it and the notices count as up to
  // date.
  for (const looksBefore of [false, true]) {
    const mail = new Writing().type('Words');
    await mail.writer.save('save');
    await change((await mail.drafts())[0]);
    const lag = vi.spyOn(changeDistributor, 'isBehind', 'get').mockReturnValue(!looksBefore);
    if (looksBefore) await mail.writer.checkDraft();
    await mail.type('!').writer.save('save');
    lag.mockRestore();
    expect([mail.told, texts(await mail.drafts()).sort()]).toEqual([told, drafts]);
  }
});

test('a server that has the draft but does not show it is asked once, and the save goes on', async () => {
  const mail = new Writing().type('Words');
  await mail.writer.save('save');
  vi.spyOn(changeDistributor, 'isBehind', 'get').mockReturnValue(true);
  // One answer without errors and without the mail. It doesn't prove that the draft is gone, so
  // the save goes on into the same draft; a writer that took it as gone would leave two drafts.
  const look = vi.spyOn(Mails, 'getById').mockResolvedValueOnce({ result: { errors: [], result: [] } } as never);
  await mail.type('!').writer.save('save');
  expect(look).toHaveBeenCalledOnce();
  expect(texts(await mail.drafts())).toEqual(['Words!']);
});

test.each([
  ['Mails.set', {}, ['Elsewhere']],
  ['Mails.set', { typedText: { ...NOTHING_TYPED, to: 'jonas' } }, ['Elsewhere']],
  ['Mails.set', { body: 'Words typed since' }, ['Elsewhere', 'Words typed since']],
  ['Mails.create', {}, ['Elsewhere']],
  ['Mails.create', { body: 'Words typed since' }, ['Elsewhere', 'Words typed since']],
])(
  'after a draft was changed elsewhere, only words that it never held get a new one, also if %s got no answer: %o',
  async (method, change, drafts) => {
    const mail = new Writing().type('Words');
    if (method === 'Mails.set') await mail.writer.save('save');
    // With `lost` the first draft exists, but its id is unknown here. With `drop` the draft exists
    // from the save before, and the repeated save has no effect.
    await fault(method, { kind: method === 'Mails.set' ? 'drop' : 'lost' });
    await mail.writer.save('save'); // a second one is of the same words, so that it doesn't matter whether it has arrived
    mail.set(change).writer.startAutosave();
    await rewrite((await mail.drafts())[0].id, 'Elsewhere');
    await mail.writer.checkDraft();
    // or the composer would close unasked over the only copy
    expect(mail.writer.isChanged()).toBe(Object.keys(change).length > 0);
    mail.writer.autosave();
    await mail.writer.whenIdle();
    expect(texts(await mail.drafts()).sort()).toEqual(drafts);
  },
);

test('what is typed in "To" and no recipient yet makes no draft by itself, but is kept in it', async () => {
  const mail = new Writing().set({
    typedText: { to: 'jonas, "Berg, Ina" <ina@', cc: '', bcc: 'Ann <ann@x.org>' },
  });
  mail.writer.startAutosave();
  for (const words of ['', 'Words']) {
    // The check comes before the typing: in the second round it shows that the first autosave,
    // with nothing but typed addresses, has made no draft.
    expect(await mail.drafts()).toEqual([]);
    mail.type(words).writer.autosave();
    await mail.writer.whenIdle();
  }
  // The text in "To" is cut at the comma, but not at the one within quotation marks: "jonas" is
  // one recipient, and the unfinished rest is kept as it is in the address of another. The
  // complete entry in "Bcc" is split into name and address. Ben, a recipient already, stays first.
  expect([await mail.drafts(), mail.writer.isChanged()]).toMatchObject([
    [
      {
        to: [BEN, { address: 'jonas' }, { address: '"Berg, Ina" <ina@' }],
        bcc: [{ name: 'Ann', address: 'ann@x.org' }],
      },
    ],
    false,
  ]);
});

describe('after a save without an answer', () => {
  /** Another client puts another file of the same name in the place of the first one. */
  async function replaceFile(id: string | undefined): Promise<void> {
    const filesOf = async (mail: string | undefined): Promise<api.Attachment[]> =>
      (await as('anna.berg', 'Mails.getById', { ids: [mail] })).result[0].attachments;
    const files = [{ name: 'plan.txt', content: 'Another plan' }];
    const { ids } = await side(anna.server, 'deliver', { to: 'anna.berg', mail: {}, files });
    // The new plan.txt takes the place of the old one and the picture stays. Without a content id,
    // `MailFiles` compares name and size: "Plan" has 4 bytes and "Another plan" 12, so the equal
    // name doesn't hide the exchange.
    const attachments = [...(await filesOf(ids[0])), ...(await filesOf(id)).slice(1)];
    await as('anna.berg', 'Mails.set', { mails: [{ id, attachments }] });
  }

  test.each<[string, string, (id: string | undefined) => unknown, string[]]>([
    ['the first save arrived, then a text was written', 'lost', (id) => rewrite(id, 'Elsewhere'), ['uncertain']],
    ['a save arrived, then a text was written', 'lost', (id) => rewrite(id, 'Elsewhere'), ['created', 'uncertain']],
    ['a save broke off, then a text was written', 'drop', (id) => rewrite(id, 'Elsewhere'), ['created', 'uncertain']],
    ['a save arrived, then a file was replaced', 'lost', replaceFile, ['created', 'uncertain']],
  ])("another client's words stay: %s", async (_, kind, change, told) => {
    const mail = new Writing();
    await mail.forward();
    if (told.length > 1) await mail.writer.save('save');
    // A longer list in `told` means that a draft was saved before, so the unanswered write is a
    // `Mails.set`; otherwise it is the creation.
    await fault(told.length > 1 ? 'Mails.set' : 'Mails.create', { kind });
    await mail.type('Words').writer.save('save');
    expect(mail.told.splice(0)).toEqual(told);
    await change((await mail.drafts())[0].id);
    const [theirs] = await mail.drafts();
    await mail.writer.send();
    await mail.type(', more').writer.save('save');
    // Puts the other client's draft last, so that `own` is the new one. The rest is compared as a
    // whole with the copy read before the send: neither its words nor its files may have changed.
    const [own, ...others] = (await mail.drafts()).sort((one) => (one.id === theirs.id ? 1 : -1));
    expect([mail.told.filter((told) => told !== 'created'), others]).toEqual([['draft changed'], [theirs]]);
    expect([texts([own])[0], await mail.received()]).toEqual([expect.stringContaining('Words, more'), []]);
  });

  test('a look at the page finds the first draft, also one that arrives late, and then hears that it was sent elsewhere', async () => {
    const mail = new Writing().type('Words');
    mail.isSentAgain = false;
    await anna.mark();
    // Both creations break off before they have an effect. The parameters of the first are kept
    // and sent again below, which plays a request that arrives late.
    await fault('Mails.create', { kind: 'drop', times: 2 });
    for (let times = 0; times < 2; times++) await mail.writer.save('save');
    const [[method, params]] = await anna.sent('Mails.create');
    await mail.writer.checkDraft();
    await as('anna.berg', method, params);
    await mail.writer.checkDraft();
    // The first look found nothing and told nothing. The second finds the late draft, which is
    // told as created, and since it holds the present words, nothing counts as changed.
    expect([mail.told, mail.writer.isChanged()]).toEqual([['uncertain', 'uncertain', 'created'], false]);
    await as('anna.berg', 'Mails.set', { mails: [{ id: mail.writer.draft?.id, send: true }] });
    await mail.writer.checkDraft();
    await mail.writer.send();
    expect([mail.told.slice(3), texts(await mail.received())]).toEqual([['draft gone', 'asked'], ['Words']]);
  });

  test('a first save that arrives after the next one is not taken for the draft that was sent elsewhere', async () => {
    const mail = new Writing().type('Words');
    mail.isSentAgain = false;
    await anna.mark();
    await fault('Mails.create', { kind: 'drop' });
    await mail.writer.save('save');
    const [[method, params]] = await anna.sent('Mails.create');
    const id = (await mail.type('!').writer.save('save'))?.id;
    // Now there is a second mail from the same composer, with the older "Words", next to the draft
    // that holds "Words!". When the latter is sent elsewhere, the old one must not be taken for
    // it, or the mail would go out twice without a question.
    await as('anna.berg', method, params);
    await as('anna.berg', 'Mails.set', { mails: [{ id, send: true }] });
    await mail.writer.checkDraft();
    await mail.writer.send();
    expect(mail.told).toEqual(['uncertain', 'created', 'draft gone', 'asked']);
  });

  test('a save that arrives late, also after the next one, is no change of others, and nothing is stored twice', async () => {
    const mail = new Writing().type('One');
    await mail.writer.save('save');
    mail.writer.startAutosave();
    await anna.mark();
    await fault('Mails.set', { kind: 'drop' });
    await mail.type(', two').writer.save('save');
    const [[method, params]] = await anna.sent('Mails.set');
    // Plays the late arrival of the save that broke off: the same request once more, followed by a
    // look that lets the writer find out.
    const arrive = async () => {
      await as('anna.berg', method, params);
      await mail.writer.checkDraft();
    };
    await arrive();
    expect(mail.writer.isChanged()).toBe(false);
    await mail.type(', three').writer.save('save');
    // The old request puts "One, two" over the "One, two, three" that has been saved since. The
    // writer has to recognise its own earlier words, and the autosave writes the newer ones again;
    // the second autosave finds nothing left to do, hence a single call.
    await arrive();
    await anna.mark();
    for (let times = 0; times < 2; times++) {
      mail.writer.autosave();
      await mail.writer.whenIdle();
    }
    expect([await anna.sent('Mails.set', 'Mails.create'), texts(await mail.drafts())]).toMatchObject([
      { length: 1 },
      ['One, two, three'],
    ]);
    await mail.writer.send();
    // the late one took the place of what the user had saved since
    expect([mail.told, await mail.drafts()]).toEqual([['created', 'uncertain', 'saved', 'saved', 'saved', 'sent'], []]);
  });

  test.each<[string, (writer: MailWriter) => unknown, string[], string]>([
    ['an autosave', (writer) => writer.autosave(), ['saved'], 'Old'],
    ["the user's own", (writer) => writer.save('save'), [], 'New'],
  ])(
    'a save that arrives late counts as answered, and Discard goes back to what the user has last saved: %s',
    async (_, save, ...after) => {
      const mail = new Writing().type('Old');
      await mail.writer.save('save');
      mail.writer.startAutosave();
      await fault('Mails.set', { kind: 'lost' });
      await save(mail.set({ body: 'New' }).writer);
      await mail.writer.whenIdle();
      mail.told.length = 0;
      await mail.writer.checkDraft();
      const told = [...mail.told];
      mail.type('er').writer.autosave();
      // "New" was stored without an answer and "Newer" by an autosave. Discard goes back to "Old"
      // if "New" came from an autosave, but to "New" if the user has saved it.
      await mail.writer.revert();
      expect([told, texts(await mail.drafts())[0]]).toEqual(after);
    },
  );

  test('an autosave that turns up later is told with the time of its request: the server may have counted the draft since', async () => {
    const mail = new Writing().type('One');
    await mail.writer.save('save');
    mail.writer.startAutosave();
    await fault('Mails.set', { kind: 'lost' });
    mail.type(', two').writer.autosave();
    await mail.writer.whenIdle();
    const answered = performance.now();
    const times: number[] = [];
    mail.writer.on('saved', (_, { startedAt }) => times.push(startedAt));
    await mail.writer.checkDraft();
    // `answered` is taken after the autosave has ended without an answer and before the look that
    // finds it. A time below it can only be that of the request, not of the look.
    expect(times.map((time) => time < answered)).toEqual([true]);
  });

  test('the next write does not wait long for a server that does not say what it has', async () => {
    const mail = new Writing().type('One');
    await mail.writer.save('save');
    await fault('Mails.set', { kind: 'drop' });
    await mail.type(', two').writer.save('save');
    await fault('Mails.getById', { kind: 'never' });
    await anna.mark();
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const sending = mail.writer.send();
    // The clock may move only when the look is under way; earlier, its time limit might not be
    // running yet, and the send would wait on. The order `never` hits one call, so the second send
    // gets through.
    await expect.poll(() => anna.sent('Mails.getById')).toHaveLength(1);
    vi.advanceTimersByTime(10_000);
    expect([await sending, mail.told]).toEqual([false, ['created', 'uncertain', 'error -32002']]);
    expect([await mail.writer.send(), texts(await mail.received())]).toEqual([true, ['One, two']]);
  });
});

test('a mail in a window of its own, which hears nothing of other clients, writes over no draft that one of them has changed', async () => {
  const mail = new Writing().type('Words');
  const id = (await mail.writer.save('save'))?.id;
  windowMode.isInWindow = true;
  // The window mode belongs to the whole module, so it has to be put back even when an expectation
  // fails.
  onTestFinished(() => void (windowMode.isInWindow = false));
  await mail.type('!').writer.save('save');
  await rewrite(id, 'Elsewhere');
  await fault('Mails.getById', { kind: 'drop' });
  await mail.type('!').writer.save('save');
  await mail.writer.send();
  // The save can't look, so it writes nothing and is told as uncertain. The send looks again, sees
  // the other words and stops. The save after it makes a new draft.
  expect([mail.told, await mail.received()]).toEqual([['created', 'saved', 'uncertain', 'draft changed'], []]);
  await mail.writer.save('save');
  expect(texts(await mail.drafts()).sort()).toEqual(['Elsewhere', 'Words!!']);
});

describe('a write that fails', () => {
  test.each([
    ['save', { kind: 'error', code: 2001 }, 'error 2001', 1, 0],
    ['save', { kind: 'error', code: 1003 }, 'error 1003', 1, 0],
    ['save', { kind: 'drop' }, 'uncertain', 1, 0],
    ['save', { kind: 'lost' }, 'uncertain', 1, 0],
    ['send', { kind: 'error', code: 4102 }, 'error 4102', 1, 0],
    ['send', { kind: 'drop' }, 'uncertain', 1, 0],
  ])('%s with %o is told, is not repeated, and the autosave goes on', async (kind, order, told, drafts, received) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const mail = new Writing().type('Words');
    mail.writer.startAutosave();
    await fault('Mails.create', order);
    await (kind === 'send' ? mail.writer.send() : mail.writer.save('leave'));
    expect([mail.told, mail.writer.isChanged(), anna.told]).toEqual([[told], true, []]);

    vi.advanceTimersByTime(AUTOSAVE_PERIOD);
    await mail.writer.whenIdle();
    // One period is enough for the autosave to try again. In the case `lost` the first draft
    // already exists without the writer knowing its id, and still one draft is expected, so it has
    // to be found instead of made again.
    expect(texts(await mail.drafts())).toEqual(Array(drafts).fill('Words'));
    expect(await mail.received()).toHaveLength(received);

    // an autosave that finds nothing new asks nothing, and comes back
    await anna.mark();
    for (const words of ['', '!']) {
      mail.type(words);
      vi.advanceTimersByTime(AUTOSAVE_PERIOD);
      await mail.writer.whenIdle();
    }
    // Two periods pass, but only the one with the added "!" leads to a write.
    expect(await anna.sent('Mails.create', 'Mails.set')).toHaveLength(1);
  });

  test('after an unanswered first save no other draft is made, also while the server cannot be asked', async () => {
    const mail = new Writing().type('One');
    await fault('Mails.create', { kind: 'lost' });
    await mail.writer.save('save');
    await fault('Mails.get', { kind: 'drop' });
    await mail.type(' two').writer.save('save');
    // The second save can't find out whether the first draft exists, so it writes nothing and
    // stays uncertain. Creating one at this point would leave two. Once the server answers, the
    // send finds the draft and takes it along.
    expect([mail.told, texts(await mail.drafts())]).toEqual([['uncertain', 'uncertain'], ['One']]);
    await mail.writer.send();
    expect([texts(await mail.received()), await mail.drafts()]).toEqual([['One two'], []]);
  });

  test.each([
    ['lost', 2],
    ['drop', 1],
  ])('a draft that looks alike is not taken for the one whose creation got no answer (%s)', async (kind, drafts) => {
    const first = new Writing();
    await first.writer.save('save');
    const second = new Writing().set({ subject: first.subject });
    await fault('Mails.create', { kind });
    await second.writer.save('save');
    // Both mails have the same subject and no text, so only their identity tells them apart. With
    // `lost` there are two drafts and the second writer finds its own; with `drop` there is just
    // the first writer's, and the search still ends with true, without a draft.
    expect([await first.drafts(), await second.writer.findDraft()]).toMatchObject([{ length: drafts }, true]);
    expect(second.writer.draft?.id).not.toBe(first.writer.draft?.id);
    await second.type('Words').writer.send();
    expect(await first.drafts()).toMatchObject([{ id: first.writer.draft?.id }]);
  });

  test.each([
    ['new mail', 'answers', ['sent'], ['Words']],
    ['draft', 'answers', ['created', 'sent'], ['Words']],
    ['new mail', 'is silent', ['uncertain', 'created', 'sent'], ['Words']],
    ['draft', 'is silent', ['created', 'uncertain', 'draft gone', 'created', 'sent'], ['Words']],
    ['new mail', 'is silent, then words are added', ['uncertain', 'created', 'uncertain', 'sent'], ['Words', 'Words!']],
  ])(
    'a %s whose sending got no answer is looked for in Sent Items before it is sent again (the server %s)',
    async (kind, server, told, received) => {
      const mail = new Writing().type('Words');
      const source = MailModel.byId(await mail.forward());
      // Clears what `forward` has put into the mail, so that the received text is "Words" alone;
      // the source is kept for its mark.
      mail.set({ body: 'Words', attachments: [] });
      mail.writer.source = { mail: source, mark: 'isAnswered' };
      if (kind === 'draft') await mail.writer.save('save');
      await fault(kind === 'draft' ? 'Mails.set' : 'Mails.create', { kind: 'lost' });
      // The sent mail is there, but the search for it breaks off too, so the send can't be taken
      // as done and gives false. The save and the send that follow have to settle it.
      if (server !== 'answers') await fault('Mails.get', { kind: 'drop' });
      if (!(await mail.writer.send())) {
        await mail.writer.save('save');
        // With words added, the mail is no longer the one that has arrived. It goes out as a
        // second mail, and so "Words" and "Words!" are both received.
        if (server.includes('words')) await mail.type('!').writer.send();
        await mail.writer.send();
      }
      // The mark on the source is written apart from the mail. Sending the waiting writes now lets
      // the check of `isAnswered` below see it.
      await mailWrites.sendAll();
      expect(mail.told).toEqual(told);
      expect([texts(await mail.received()), texts(await mail.sent())]).toEqual([received, received]);
      await expect.poll(mail.drafts).toEqual([]);
      expect((await as('anna.berg', 'Mails.getById', { ids: [source.id] })).result[0].isAnswered).toBe(true);
    },
  );

  test('after an unanswered save, going back to the text before it is a change too', async () => {
    const mail = new Writing().type('Yes');
    await mail.writer.save('save');
    await fault('Mails.set', { kind: 'lost' });
    await mail.set({ body: 'No' }).writer.save('save');
    // "Yes" is what the last answered save held, but the unanswered one has put "No" into the
    // draft. Comparing with the answered save alone would find no change and leave "No" there.
    await mail.set({ body: 'Yes' }).writer.save('leave', false);
    expect(texts(await mail.drafts())).toEqual(['Yes']);
  });

  test('with the quota full a save is refused, but the mail leaves and takes its draft along', async () => {
    const mail = new Writing();
    await mail.writer.save('save');
    // The limit refuses growth of the mailbox, so the save fails with 4102. The send doesn't need
    // a copy in Sent Items, and is told as "sent without copy".
    await side(anna.server, 'state', { user: 'anna.berg', quota: { limit: 1 } });
    await mail.type('More words').writer.save('save');
    await mail.writer.send();
    expect(mail.told).toEqual(['created', 'error 4102', 'sent without copy']);
    expect([texts(await mail.received()), await mail.drafts()]).toEqual([['More words'], []]);
  });
});

describe('a draft that another window has sent', () => {
  /** A saved mail, of which another composer has sent the draft. */
  async function sentElsewhere(): Promise<Writing> {
    const mail = new Writing().type('Words');
    const id = (await mail.writer.save('save'))?.id;
    await as('anna.berg', 'Mails.set', { mails: [{ id, send: true }] });
    // Forgets the "created" of the preparation, so the lists in the tests start with what happens
    // after the draft was sent.
    mail.told.length = 0;
    return mail;
  }

  test.each<[string, (mail: Writing) => unknown, string[], number]>([
    ['at once', () => undefined, ['asked'], 0],
    ['after a look at the page', ({ writer }) => writer.checkDraft(), ['draft gone', 'asked'], 0],
    ['after a save', ({ writer }) => writer.save('save'), ['draft gone', 'created', 'asked'], 1],
  ])('is sent again only if the user wants that: %s', async (_, before, told, drafts) => {
    const mail = await sentElsewhere();
    await before(mail);
    // Refusing must leave the one mail that the other window has sent. After the answer is changed
    // below, the same send asks again and delivers a second one.
    mail.isSentAgain = false;
    await mail.writer.send();
    expect([mail.told, texts(await mail.received()), (await mail.drafts()).length]).toEqual([told, ['Words'], drafts]);
    mail.isSentAgain = true;
    await mail.writer.send();
    expect([mail.told, texts(await mail.received())]).toEqual([
      [...told, 'asked', 'sent'],
      ['Words', 'Words'],
    ]);
    await expect.poll(mail.drafts).toEqual([]);
  });

  const send = (id: string | undefined) => as('anna.berg', 'Mails.set', { mails: [{ id, send: true }] });
  test.each<[string, (id: string | undefined) => unknown, string[], string[]]>([
    ['and sent', send, ['asked'], ['Elsewhere']],
    ['and kept', () => undefined, ['sent'], ['Words']],
    ['while the server does not say where it is', () => fault('Mails.getById', { kind: 'drop' }), ['asked'], []],
  ])('is not sent in two versions unasked, after it was changed there %s', async (_, act, told, received) => {
    const mail = new Writing().type('Words');
    const id = (await mail.writer.save('save'))?.id;
    await rewrite(id, 'Elsewhere');
    await mail.writer.checkDraft();
    // Makes a draft of its own, as the first one has the words of somebody else. The writer must
    // still remember the first: if that one has been sent, or its whereabouts can't be learnt, the
    // user is asked before a second version leaves.
    await mail.writer.save('save');
    await act(id);
    mail.isSentAgain = false;
    await mail.writer.send();
    expect([mail.told, texts(await mail.received())]).toEqual([
      ['created', 'draft changed', 'created', ...told],
      received,
    ]);
  });

  test('is not continued in a copy that the user has made of it', async () => {
    const mail = new Writing().type('Words');
    const id = (await mail.writer.save('save'))?.id;
    const folder = 'tavrostorage://folder/north.example/anna.berg/reports';
    // The copy holds the same mail in another folder, which looks much like a moved draft. When
    // the draft itself is sent, the writer must ask and not go on in the copy, which lacks the
    // "!".
    await as('anna.berg', 'Mails.copy', { ids: [id], folder });
    await mail.type('!').writer.save('save');
    await as('anna.berg', 'Mails.set', { mails: [{ id, send: true }] });
    mail.isSentAgain = false;
    await mail.writer.send();
    expect([mail.told, texts(await mail.received())]).toEqual([['created', 'saved', 'asked'], ['Words!']]);
  });

  test('is not made anew by itself', async () => {
    const mail = await sentElsewhere();
    await mail.writer.checkDraft();
    mail.writer.startAutosave();
    mail.writer.autosave();
    await mail.writer.whenIdle();
    expect(await mail.drafts()).toEqual([]);
    expect(mail.writer.isChanged()).toBe(true); // or the composer would close over the only copy
  });
});

test.each<[string, (mail: Writing) => unknown]>([
  ['at once', () => undefined],
  ['after a look at the page', ({ writer }) => writer.checkDraft()],
  ['after a save', ({ writer }) => writer.save('save')],
])(
  'a draft that was moved to another folder is continued there, and leaves without a question: %s',
  async (_, before) => {
    const mail = new Writing();
    await mail.forward();
    const folder = 'tavrostorage://folder/north.example/anna.berg/reports';
    // The save in the parameters is awaited first, so the draft exists and has its id before it is
    // moved.
    await as('anna.berg', 'Mails.move', { ids: [(await mail.writer.save('save'))?.id], folder });
    await before(mail.type('Words'));
    expect(await mail.drafts()).toEqual([]);
    await mail.writer.send();
    expect([mail.told.filter((told) => told !== 'saved'), fileNames(await mail.received())]).toEqual([
      ['created', 'sent'],
      [['plan.txt', 'quay.png']],
    ]);
    // The draft has to leave the folder it was moved to. Looking into Drafts alone would miss a
    // copy that stayed behind there.
    const left = await as('anna.berg', 'Mails.get', { folderIds: [folder], query: { fields: ['subject'] } });
    expect(left.list).not.toContainEqual({ subject: mail.subject });
  },
);

test('a draft that was put into the trash was not sent: its words are saved anew, and leave without a question', async () => {
  const mail = new Writing().type('Words');
  const id = (await mail.writer.save('save'))?.id;
  await as('anna.berg', 'Mails.move', { ids: [id], folder: 'tavrostorage://folder/north.example/anna.berg/deleted' });
  await mail.writer.checkDraft();
  // Being in the trash isn't told as "draft gone", which stands for a draft that may have been
  // sent. The words do count as changed, because the next save has to store them again.
  expect([mail.told, mail.writer.isChanged()]).toEqual([['created'], true]);
  await mail.writer.save('save');
  await mail.writer.send();
  expect([mail.told, texts(await mail.received())]).toEqual([['created', 'created', 'sent'], ['Words']]);
});

describe('when the server has lost something', () => {
  test('a reply whose draft and uploads are gone leaves once, whole, and marks its source', async () => {
    settings.set('userDetails.replyToAddress', 'desk@north.example');
    // Ben is in "To" already. The received mail is expected without a copy recipient, so the
    // repeated address is left out on the way.
    const mail = new Writing().set({ cc: [BEN] });
    const source = MailModel.byId(await mail.forward());
    Object.assign(mail.writer, { source: { mail: source, mark: 'isAnswered' }, inReplyTo: '<asked@north.example>' });
    await remove((await mail.writer.save('save'))?.id);
    mail.attachExpired('notes.txt');
    const origin = { kind: 'upload', file: new File(['x'], 'own.png'), targetUser: ANNA.address } as const;
    mail.files.addPicture({ id: 'expired', contentId: 'own', name: 'own.png', url: '/own' }, origin);
    await mail.type('<img src="/own">').writer.send();
    await mailWrites.sendAll();

    const received = await mail.received();
    expect(mail.told).toEqual(['created', 'asked', 'sent']);
    // The attachments come first and the pictures of the text after them, each in the order in
    // which it was added. The two expired uploads are there because their files could be uploaded
    // again.
    expect(fileNames(received)).toEqual([['plan.txt', 'notes.txt', 'quay.png', 'own.png']]);
    expect(texts(received)).toEqual(['<img src="cid:quay"><img src="cid:own">']);
    expect(received[0]).toMatchObject({ cc: [], replyTo: [{ address: 'desk@north.example' }] });
    expect(received[0].headers).toContainEqual({ type: 'mhInReplayTo', value: '<asked@north.example>' });
    expect((await as('anna.berg', 'Mails.getById', { ids: [source.id] })).result[0].isAnswered).toBe(true);
  });

  test('an expired upload is no reason for a second draft, nor a change; the flag of the draft stays', async () => {
    const mail = new Writing();
    const id = (await mail.writer.save('save'))?.id;
    await as('anna.berg', 'Mails.set', { mails: [{ id, isFlagged: true }] });
    mail.attachExpired('notes.txt');
    await mail.writer.save('save');
    expect(await mail.drafts()).toMatchObject([{ id, isFlagged: true, attachments: [{ name: 'notes.txt' }] }]);
    // The recovery gives the entry its new id in place. As `isSameMail` compares entries by
    // identity, the file is still the same one, and the mail isn't marked as changed.
    expect(mail.writer.isChanged()).toBe(false);
  });

  test('a picture leaves the draft with the save after its removal, and comes back when that is undone', async () => {
    const earlier = new Writing();
    await earlier.forward();
    const mailId = (await earlier.writer.save('save'))?.id ?? '';
    const [{ attachments = [], watermark }] = await earlier.drafts();
    const [picture] = attachments.filter(({ contentId }) => contentId);
    const browser = await TestClient.login(anna.server);
    const { fetch } = globalThis;
    // The addresses of files begin with a slash, which `fetch` can't resolve outside a page. They
    // go through a client that is logged in; full addresses still reach the real function, which
    // was kept before the mock replaced it.
    vi.spyOn(globalThis, 'fetch').mockImplementation((address, options) =>
      String(address).startsWith('/') ? browser.fetch(String(address)) : fetch(address, options),
    );

    const mail = new Writing().set({ subject: earlier.subject });
    mail.writer.continueDraft(mailId, undefined, watermark);
    // Marked as a file of the draft, the picture would be gone with the save that removes it.
    // `keepRemoved` downloads such pictures first and turns their origin into an upload, which the
    // second round of the loop needs.
    mail.files.addPicture(picture, { kind: 'mail', mailId, isDraft: true });
    for (const [body, names] of [
      ['', []],
      [`<img src="${picture.url}">`, ['quay.png']],
    ] as const) {
      await mail.set({ body }).writer.save('save');
      expect([mail.told.pop(), fileNames(await earlier.drafts())]).toEqual(['saved', [names]]);
    }
    const [{ attachments: [{ url = '' } = {}] = [] }] = await earlier.drafts();
    expect(await (await browser.fetch(url)).text()).toBe('Quay');
  });

  test('of two attached events only the deleted one is lost', async () => {
    const mail = new Writing();
    const times = { start: '20310310T090000', end: '20310310T100000' };
    const folderId = 'tavrostorage://folder/north.example/anna.berg/calendar';
    const events = ['kept', 'deleted'].map((summary) => ({ folderId, summary, ...times }));
    for (const { id, inputIndex } of (await as('anna.berg', 'Events.create', { events })).result) {
      // The answer names the input that an event belongs to, so the file gets the right name even
      // if the results came in another order.
      mail.attach(mail.files.track({ id, name: `${events[inputIndex]?.summary}.ics` }, { kind: 'item' }));
    }
    const [, { id }] = mail.values.attachments;
    await as('anna.berg', 'Occurrences.remove', { occurrences: [{ id, modification: 'modifyAll' }] });
    await mail.writer.save('save');
    expect([mail.told, fileNames(await mail.drafts())]).toEqual([['lost deleted.ics', 'created'], [['kept.ics']]]);
  });

  test('the files of a deleted source are taken from the draft that has them', async () => {
    const mail = new Writing();
    const sourceId = await mail.forward();
    // The size doesn't fit the exported mail, and needn't: for an item `isCopyOf` compares the
    // name alone. So the copy in the draft is found after the source has been deleted.
    mail.attach(mail.files.track({ id: sourceId, name: 'source.eml', size: 1 }, { kind: 'item' }));
    await mail.writer.save('save');
    await remove(sourceId);
    await mail.writer.send();
    expect(mail.told).toEqual(['created', 'sent']);
    expect(fileNames(await mail.received())).toEqual([['plan.txt', 'source.eml', 'quay.png']]);
  });

  test.each([
    ['filed twice', ['reports', 'deleted'], ['sent']],
    ['deleted for good', [], ['lost plan.txt,source.eml,quay.png']],
  ])('a mail that is forwarded while it is %s', async (_, folders, told) => {
    const mail = new Writing();
    let id = await mail.forward();
    const source = MailModel.byId(id);
    // The message id of an attached mail is read from the headers of its model. Without it,
    // `MailFiles` couldn't search for the mail after a move.
    await source.load();
    mail.writer.source = { mail: source, mark: 'isForwarded' };
    mail.attach(mail.files.track({ id, name: 'source.eml', mail: source }, { kind: 'item' }));
    for (const folder of folders) {
      const move = { ids: [id], folder: `tavrostorage://folder/north.example/anna.berg/${folder}` };
      // A move gives the mail a new id, which the next move and the check of the mark need. The
      // entries keep the first one, so the send has to find them by message id.
      [{ id }] = (await as('anna.berg', 'Mails.move', move)).result;
    }
    if (folders.length === 0) await remove(id);
    await mail.writer.send();
    expect(mail.told).toEqual(told);
    if (folders.length === 0) return;
    expect(fileNames(await mail.received())).toEqual([['plan.txt', 'source.eml', 'quay.png']]);
    const isMarked = async () => (await as('anna.berg', 'Mails.getById', { ids: [id] })).result[0].isForwarded;
    await expect.poll(isMarked).toBe(true);
  });

  test.each([
    ['send', ['lost plan.txt,source.eml,quay.png']],
    ['save and send', ['lost plan.txt,source.eml,quay.png', 'created']],
  ])('what cannot be had is named once and stops the %s; saves go on', async (steps, told) => {
    const mail = new Writing();
    const sourceId = await mail.forward();
    // No mail model is given here, so there is no message id to search by. Once the source is
    // removed, the entry can only be lost.
    mail.attach(mail.files.track({ id: sourceId, name: 'source.eml' }, { kind: 'item' }));
    mail.attachExpired('notes.txt');
    await remove(sourceId);
    if (steps !== 'send') void mail.writer.save('save');
    await mail.writer.send();
    expect([mail.told, await mail.received()]).toEqual([told, []]);
    // The marks are on the entries themselves: plan.txt and source.eml are lost, while notes.txt
    // was uploaded again. Marked entries aren't named a second time, and the later save leaves
    // them out.
    expect(mail.values.attachments.map(({ isLost }) => isLost)).toEqual([true, true, undefined]);

    await mail.type('Words').writer.save('save');
    expect([fileNames(await mail.drafts()), mail.told.length]).toEqual([[['notes.txt']], told.length + 1]);
  });

  test('nothing is given up while the server does not say what it has', async () => {
    const mail = new Writing();
    await mail.forward();
    mail.attachExpired('notes.txt');
    await fault('Mails.getById', { kind: 'drop' });
    await mail.writer.save('save');
    await mail.writer.save('save');
    // The first save stops at the unanswered question, without marking a file. The second gets its
    // answers and stores the three files, the expired one after a new upload.
    expect(mail.told).toEqual(['error -1', 'created']);
    expect(fileNames(await mail.drafts())).toEqual([['plan.txt', 'notes.txt', 'quay.png']]);
  });

  test.each([
    [1, ['error -1', 'created'], ['notes.txt']],
    [2, ['error -1', 'lost notes.txt', 'created'], []],
  ])('a new upload that breaks off %i times costs the file only the second time', async (times, told, names) => {
    const mail = new Writing();
    mail.attachExpired('notes.txt');
    // The first break is remembered for the file and stops the save with "error -1". If the second
    // save meets another, the file is given up and the draft is made without it; with one break,
    // the second upload gets through.
    await fault('upload', { kind: 'drop', times });
    await mail.writer.save('save');
    await mail.writer.save('save');
    expect([mail.told, fileNames(await mail.drafts())]).toEqual([told, [names]]);
  });

  test('a write is repeated once only', async () => {
    const mail = new Writing();
    // Two refusals are ordered and the mail still isn't received, so the send has met both and
    // then stopped: a third try would have succeeded. The user hears of the failure once.
    await fault('Mails.create', { kind: 'error', code: 1002, times: 2 });
    await mail.writer.send();
    expect([mail.told, await mail.received()]).toEqual([['error 1002'], []]);
  });
});
