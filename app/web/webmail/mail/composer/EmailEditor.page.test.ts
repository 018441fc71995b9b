/*
 * Drives a complete composer in a real browser page and checks it from outside: by what the user
 * sees, by where typed keys land and by the mails that reach a fake server. Before each test a
 * fresh server, the user's identities and a signature with a picture are set up, and then a
 * composer starts on them. A test fills it with a mail, acts through keys or public methods, and
 * reads the requests that the server has recorded. It mostly answers, fails or ends these requests
 * itself, so it decides what happens while a save, a send or an upload is still open.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setEnvironment } from '../../../ui/environment.ts';
import { redrawn } from '../../../ui/testWaits.ts';
import { TYPING_PAUSE } from '../../../ui/typing.ts';
import type * as api from '../../api/api.ts';
import { connection, hooks } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { Folder } from '../../common/folders/data/Folder.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { bodyOf, ctrl, pngFile, show, type } from '../../common/richtext/testEditor.ts';
import { msg } from '../../frame/application/Msg.ts';
import { titleManager } from '../../frame/navigation/navigation.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { wholeMail } from '../data/incoming.ts';
import { MailFromStore, setDelegationSource } from '../data/MailFromStore.ts';
import { MailModel } from '../data/MailModel.ts';
import { startSanitizer } from '../data/sanitizer.ts';
import { EmailEditor } from './EmailEditor.ts';

const BEN = { name: 'Ben', address: 'ben@x.org' };
/**
 * The capital B matters: folders and drafts below spell the address in lower case, so a From field
 * with this spelling shows that the match ignores case and takes the address from the delegation.
 */
const BOSS = { accepted: true, principal: { mailAddress: 'Boss@x.org', displayName: 'Boss' } };
/**
 * A picture as data can be shown by others than this user, so it may leave as it is when its
 * uploads fail.
 */
const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

let server: FakeServer;
/**
 * Replaced before each test. The tables of test.each are built earlier than that, so their rows
 * hold functions that read this variable when they run.
 */
let composer: EmailEditor;

beforeEach(() => {
  connection.http = server = new FakeServer();
  hooks.serverErrors = () => undefined;
  hooks.reportError = () => undefined;
  Object.assign(constants, { fullName: 'Anna', userEmails: ['anna@x.org', 'a.berg@x.org'] });
  // The second of userEmails, so a From field with this address shows that the preference counts
  // and not the order.
  settings.set('userDetails.preferredAddress', 'a.berg@x.org');
  settings.set('webmail.mailSignature', '<div>Anna <img src="/signature/1"></div>');
  // The url is the src in the signature above, and the content id is the one that the picture in
  // source() also has. Mails that hold both must therefore tell them apart.
  settings.set('mailSignatureImages', [{ id: 'signature/logo', contentId: 'logo', url: '/signature/1' }]);
  // The store is shared by all tests here, so delegations of the test before would otherwise still
  // be offered.
  MailFromStore.getInstance().resetData([]);
  startSanitizer();
  // Comes last, so that the composer starts with the server, identities and signature set above.
  composer = start();
});
// Undoes what outlives a composer: faked timers, spies, the source of delegations and open
// messages. Messages are hidden in a loop, since another may be showing after the first has gone.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  setDelegationSource(async () => []);
  while (msg().isVisible()) msg().hide();
});

/**
 * Also called by a test that needs a second composer, made after the look has changed. The fixed
 * height gives the form room on the page, where presses and hit tests have to reach it.
 */
function start(): EmailEditor {
  const made = show(new EmailEditor());
  made.el.style.height = '600px';
  return made;
}

/** A loaded mail with a file, and a picture whose content id is that of the signature's. */
const source = (values: api.Mail = {}) =>
  new MailModel(
    wholeMail({
      id: 'tavrostorage://mail/x.org/anna/inbox/1',
      from: BEN,
      to: [{ address: 'anna@x.org' }],
      subject: 'Plan',
      displayableParts: [{ contentType: 'ctTextHtml', content: 'Quoted <img src="cid:logo">' }],
      attachments: [
        { id: 'file', name: 'plan.pdf', url: '/file' },
        { id: 'picture', name: 'logo.png', url: '/picture', contentId: 'logo' },
      ],
      ...values,
    }),
  );

/**
 * Creating and changing a mail both count as writing; the anchored pattern leaves out reads such
 * as Mails.getById. Requests without a method, which become an empty string, don't match either.
 */
const writes = () => server.requests.filter((request) => /^Mails\.(create|set)$/.test(request.method ?? ''));
/**
 * Waits until the test has caused exactly this many writes, counted from its start, and gives the
 * first mail of the latest. After one write, the next is written(2); a surplus write makes the
 * wait fail.
 */
async function written(count = 1): Promise<api.Mail> {
  await expect.poll(() => writes().length).toBe(count);
  return (writes()[count - 1].call.params as { mails: api.Mail[] }).mails[0];
}
/**
 * In the order of the requests, answered ones included: after one upload, the next is
 * uploads()[1].
 */
const uploads = () => server.requests.filter(({ headers }) => headers['Content-Description']);
const html = (mail: api.Mail) => mail.displayableParts?.[0].content ?? '';
/**
 * Empty while no message shows, so one expectation can check both that a message is there and what
 * it says.
 */
const box = () => (msg().isVisible() ? (msg().el.textContent ?? '') : '');
const from = () => composer.getValues().from.address;

describe('filling', () => {
  // The expected ids show what each kind of mail takes along: a reply leaves the file out but
  // keeps the picture that its quote shows, and a copy or draft gets no new signature. Content ids
  // stand in the order of the text. In a reply the signature comes above the quote, and as the
  // quoted picture already has "logo", the signature's becomes "logo-2".
  test.each<[string, (mail: MailModel) => void, string[], string[]]>([
    ['a new mail', () => composer.setComposeDataToForm({ to: [BEN] }), ['signature/logo'], ['logo']],
    [
      'a reply',
      (mail) => composer.setReplyDataToForm(mail, 'reply'),
      ['picture', 'signature/logo'],
      ['logo-2', 'logo'],
    ],
    [
      'a forward',
      (mail) => composer.setForwardDataToForm(mail),
      ['file', 'picture', 'signature/logo'],
      ['logo-2', 'logo'],
    ],
    ['a copy', (mail) => composer.setOpenAsNewData(mail), ['file', 'picture'], ['logo']],
    ['a draft', (mail) => composer.setDraftDataToForm(mail), ['file', 'picture'], ['logo']],
  ])('%s begins unchanged, and is written with its files and pictures', async (_, fill, files, contentIds) => {
    fill(source());
    // Filling changes the text and may add a signature, yet none of this may count as the user's
    // work.
    expect(composer.isChanged()).toBe(false);
    composer.manualSave();
    const mail = await written();
    expect(mail.attachments?.map(({ id }) => id)).toEqual(files);
    // The prefix "cid:" is cut off where it stands, so "cid:logo" gives "logo". A picture that was
    // still written with its web address would appear here with that address and fail the
    // comparison.
    expect([...html(mail).matchAll(/src="(?:cid:)?(.*?)"/g)].map(([, id]) => id)).toEqual(contentIds);
  });

  test('in a reply one types at once, above signature and quote, also after a mail that ended elsewhere', async () => {
    composer.setComposeDataToForm({ to: [BEN], body: 'Before' });
    // Leaves the caret at the end of the first mail. If that position outlasted the reset, "Yes"
    // would land behind the quote instead of at the start.
    await type(ctrl('{End}'));
    composer.reset();
    composer.setReplyDataToForm(source(), 'reply');
    await type('Yes');
    expect(bodyOf(composer.form.htmlEditor).textContent).toMatch(/^YesAnna.*Quoted/s);
  });

  test('the title follows a typed subject, which Ctrl+Z takes back at once', async () => {
    titleManager.module = 'mail';
    composer.setComposeDataToForm({});
    composer.form.subjectInput.focus();
    await userEvent.keyboard('Plans');
    expect(document.title).toContain('Plans');
    // Five letters were typed, but a single undo has to empty the field.
    await userEvent.keyboard('{Control>}z{/Control}');
    expect(composer.form.subjectInput.getValue()).toBe('');
  });

  test('after a look at another module one goes on where the caret was', async () => {
    composer.setComposeDataToForm({});
    // Once for a plain input and once for the rich text. The caret is left between "a" and "b", so
    // the "c" typed after the return gives "acb"; a caret at either end would give "cab" or "abc".
    for (const entry of [composer.form.subjectInput, composer.form.htmlEditor]) {
      entry.focus();
      await type('ab{ArrowLeft}');
      composer.hide();
      composer.show();
      composer.focus();
      await type('c');
    }
    expect(composer.getValues()).toMatchObject({ subject: 'acb', body: expect.stringContaining('acb') });
    // A new mail forgets the remembered place and starts at To.
    composer.setComposeDataToForm({});
    expect(composer.form.toInput.el.contains(document.activeElement)).toBe(true);
  });

  test('what was typed before the composer came stands where one types', () => {
    const { htmlEditor, toInput } = composer.form;
    composer.setComposeDataToForm({});
    composer.typeText('be');
    expect([toInput.getTypedText(), composer.isChanged()]).toEqual(['be', true]);
    composer.reset();
    composer.typeText('be\n'); // Enter came too early to take a suggestion
    expect(toInput.getTypedText()).toBe('be');
    composer.reset();
    composer.typeText('clara@x.org,ben.ortiz@nor'); // its end is still to come
    expect(toInput.getTypedText()).toBe('clara@x.org,ben.ortiz@nor');
    composer.reset();
    composer.setReplyDataToForm(source(), 'reply');
    composer.typeText('Yes,\nno, ');
    // textContent has nothing for a line break, so the two typed lines join to "Yes,no,". The \s
    // is the typed space at the end, which the markup holds as a non-breaking space so that it
    // doesn't collapse before the break.
    expect(bodyOf(htmlEditor).textContent).toMatch(/^Yes,no,\sAnna.*Quoted/s);
    expect(bodyOf(htmlEditor).innerHTML).toMatch(/^Yes,<br>no,&nbsp;<br>/);
  });

  // A comma or a complete address lets the Tab go on from To to the subject, and the next Tab
  // leads to the text. In the last row the first Tab stays in To: "be" remains as typed, the
  // complete address after it becomes a recipient, and two Tabs then pass the empty subject.
  test.each([
    ['clara@x.org,\tPlan', { to: ['clara@x.org'], typed: '', subject: 'Plan', text: '' }],
    ['clara@x.org\tPlan\tDear\nClara', { to: ['clara@x.org'], typed: '', subject: 'Plan', text: 'DearClara' }],
    // Tab would have completed him, and stayed; nobody has seen whom it would have taken
    ['be\tclara@x.org\t\tDear all', { to: ['clara@x.org'], typed: 'be', subject: '', text: 'Dear all' }],
  ])('the Tabs in %j lead on as they do in the composer', async (typed, expected) => {
    // Gives "be" a suggestion, on which the last row depends.
    await MailAddressStore.getInstance().loadRecords([{ id: 'ben', commonName: 'Ben', emailAddresses: [BEN] }]);
    composer.setComposeDataToForm({});
    composer.typeText(typed);
    const { htmlEditor, toInput } = composer.form;
    const { subject, to } = composer.getValues();
    // The signature begins with "Anna", so the part before it is what was typed.
    const [text] = (bodyOf(htmlEditor).textContent ?? '').split('Anna');
    const addresses = to.map(({ address }) => address);
    expect({ to: addresses, typed: toInput.getTypedText(), subject, text: text.trim() }).toEqual(expected);
  });

  test('no recipient stays in a hidden field, and a reset leaves nothing of the mail before', async () => {
    // Taken before anything is filled in, as the state that the reset has to restore.
    const empty = composer.getValues();
    // Uploads now belong to another mailbox; the end of the test checks that the reset undoes this
    // as well.
    composer.setFolderOwnerEmail('boss@x.org');
    composer.setDraftDataToForm(
      source({ cc: [BEN], bcc: [BEN], priority: 'High', requestDSN: true, notificationTo: BEN }),
    );
    expect([composer.form.ccInput.live, composer.form.bccInput.live]).toEqual([true, true]);
    // The draft names BEN for the read receipt, but the composer puts in the address that From
    // shows.
    expect(composer.getValues()).toMatchObject({
      priority: 'High',
      requestDSN: true,
      notificationTo: { address: from() },
    });

    composer.uploadFiles([pngFile('late.png')]);
    composer.reset();
    expect([composer.form.ccInput.live, composer.form.bccInput.live]).toEqual([false, false]);
    // The upload was started for the mail that has been reset, so its late answer must not add a
    // file to the empty form.
    uploads()[0].answer({ fileUpload: { id: 'late', name: 'late.png' } });
    // Gives a file that was wrongly added the time to appear, as the next check is for something
    // that must not happen.
    await redrawn();
    expect([composer.getValues(), composer.draft, composer.isChanged()]).toEqual([empty, undefined, false]);
    composer.uploadFiles([pngFile()]);
    uploads()[1].answer({ fileUpload: { id: 'own', name: 'own.png' } });
    // The address carries the owner of the mailbox for which the file was uploaded. That it names
    // the user's own one shows that the folder owner is forgotten, and its arrival that later
    // uploads aren't ended together with the earlier one.
    await expect.poll(() => composer.getValues().attachments[0]?.url).toContain('target-user=anna%40x.org');
  });

  test('a save that waits for a file ends with its upload, and the next file arrives', async () => {
    composer.setComposeDataToForm({ to: [BEN] });
    composer.uploadFiles([pngFile('late.png')]);
    composer.manualSave();
    // Nobody answers the first upload; the save can go on because the cancelled run ends and
    // leaves the set that whenUploaded() waits for. cancel() also puts a new controller in place,
    // without which the next upload would start with a signal that is already aborted.
    composer.cancelUploads();
    await written();
    composer.uploadFiles([pngFile()]);
    await expect.poll(() => uploads().length).toBe(2);
    uploads()[1].answer({ fileUpload: { id: 'own', name: 'own.png' } });
    await expect.poll(() => composer.getValues().attachments.length).toBe(1);
  });

  test('"Saving…" shows from a save by the user to its answer, and not for an autosave', async () => {
    const status = () => /Saving…/.test(composer.toolbar.el.textContent);
    composer.setComposeDataToForm({ to: [BEN] });
    composer.startAutosave();
    await type('One');
    composer.autosave();
    await written();
    expect(status()).toBe(false);
    // The user saves while the autosave is still unanswered, so from here on the status has to
    // show although the open request is not the user's own.
    await type(` two${ctrl('s')}`);
    expect(status()).toBe(true);
    // Ends the autosave and gives the mail its id. The status must outlast this answer, because
    // the user's save is still to be answered.
    writes()[0].answer({ result: [{ inputIndex: 0, id: 'tavrostorage://mail/x.org/anna/drafts/1' }] });
    await written(2);
    expect(status()).toBe(true);
    writes()[1].fail(2001);
    await expect.poll(box).toContain('Server error');
    // A failure ends the status just as a success does.
    expect(status()).toBe(false);
  });

  // Each of these changes the mail without touching its text. Half an address and an upload that
  // hasn't arrived would be lost with the form, though neither is part of the mail yet.
  test.each<[string, () => unknown]>([
    ['the priority', () => composer.toolbar.menuItemHighPriority.setChecked(true)],
    ['a read receipt', () => composer.toolbar.menuItemConfirmReading.setChecked(true)],
    ['a delivery receipt', () => composer.toolbar.menuItemConfirmDelivery.setChecked(true)],
    ['half an address', () => type('be')],
    ['a running upload', () => composer.uploadFiles([pngFile()])],
    ['a removed file', () => composer.form.attachments.removeAttachments()],
  ])('%s is a change', async (_, change) => {
    // A forward suits all rows: it has files that can be removed, and with no recipient yet,
    // typing starts in To.
    composer.setForwardDataToForm(source());
    await change();
    expect(composer.isChanged()).toBe(true);
  });

  test('a press just as a draft opens doesn’t send it; a reply can be sent at once', () => {
    const send = composer.toolbar.el.querySelector('.btnSend') ?? expect.unreachable();
    // Asks the page which element lies just inside the button's corner. Anything that covers the
    // button makes this false, as it would catch a real press.
    const isHit = () => {
      const { left, top } = send.getBoundingClientRect();
      return send.contains(document.elementFromPoint(left + 9, top + 9));
    };
    composer.setReplyDataToForm(source(), 'reply');
    const before = isHit();
    composer.setDraftDataToForm(source());
    // Measured without a wait, since the protection has to be there from the moment the draft
    // opens.
    expect([before, isHit()]).toEqual([true, false]);
  });

  test("a reply that is sent from its draft marks the answered mail, and not a colleague's copy", async () => {
    // The folder "shared" belongs to BEN and every other id to the user, which is how the copies
    // below differ in ownership.
    vi.spyOn(getFolders(), 'getById').mockImplementation(
      (id) => new Folder({ id, emailAddress: id === 'shared' ? 'ben@x.org' : 'anna@x.org' }),
    );
    const headers: api.MimeHeader[] = [{ type: 'mhInReplayTo', value: '<asked@x.org>' }];
    composer.setDraftDataToForm(source({ from: { address: 'anna@x.org' }, headers }));
    composer.sendEmailAction();
    await written();
    writes()[0].answer({ result: [{ inputIndex: 0, id: 'sent' }] });
    const searches = () => server.requests.filter(({ method }) => method === 'Mails.get');
    await expect.poll(() => searches().length).toBe(1);
    expect(JSON.stringify(searches()[0].call.params)).toContain('"value":"<asked@x.org>"');
    // Three copies with the same message id are found: one in a colleague's folder, one of the
    // user's own, and one that can't be changed. The second is the one to be marked.
    const copies = [
      { id: 'theirs', folderId: 'shared' },
      { id: 'asked', folderId: 'inbox' },
      { id: 'fixed', folderId: 'inbox', isReadOnly: true },
    ];
    searches()[0].answer({ list: copies });
    expect(await written(2)).toEqual({ id: 'asked', isAnswered: true });
  });

  test('an encrypted draft is neither overwritten nor sent', async () => {
    composer.setDraftDataToForm(source({ encryptInfo: { isEncrypted: true } }));
    composer.startAutosave();
    composer.form.subjectInput.focus();
    // Tries a change, a save and a send by keys; the autosave and the direct call that follow are
    // the other ways to a write.
    await type(`x${ctrl('s')}${ctrl('{Enter}')}`);
    composer.autosave();
    // The caller gets the existing draft back, as if it had been saved.
    expect((await composer.saveEmail(true))?.id).toBe(source().id);
    // Lets work that has begun come to its end, so that a write would be recorded before the
    // check.
    await composer.whenIdle();
    expect([writes(), composer.isChanged(), composer.form.htmlEditor.live]).toEqual([[], false, false]);
  });
});

describe('the From field', () => {
  // The last two columns are the address in From before the delegations are known and after. The
  // first row stays the same, as nothing in it points to BOSS; the second finds him by its folder,
  // the third by the sender of the draft.
  test.each<[string, (mail: MailModel) => void, api.Mail, string, string]>([
    [
      'a reply in an own folder',
      (mail) => composer.setReplyDataToForm(mail, 'reply'),
      {},
      'a.berg@x.org',
      'a.berg@x.org',
    ],
    [
      'a delegated folder',
      (mail) => composer.setForwardDataToForm(mail),
      { folderId: 'boss' },
      'a.berg@x.org',
      'Boss@x.org',
    ],
    [
      'a draft',
      (mail) => composer.setDraftDataToForm(mail),
      { from: { address: 'boss@x.org' } },
      'anna@x.org',
      'Boss@x.org',
    ],
  ])('%s gets its identity when the delegations arrive, which is no change', (_, fill, values, before, after) => {
    const delegated = { isDelegated: true, emailAddress: 'boss@x.org' } as Folder; // all that the rule reads
    vi.spyOn(getFolders(), 'getById').mockImplementation((id) => (id === 'boss' ? delegated : undefined));
    fill(source(values));
    expect(from()).toBe(before);
    MailFromStore.getInstance().resetData([BOSS]);
    expect([from(), composer.isChanged()]).toEqual([after, false]);
  });

  test("the user's choice outlasts a rebuilt list, and a delegate's mail names sender and Reply-To", async () => {
    MailFromStore.getInstance().resetData([BOSS]);
    composer.setComposeDataToForm({ to: [BEN], subject: 'Plan' });
    composer.form.fromsField.focus();
    await type('b');
    // The list loses the chosen identity and gets it back, as when it is loaded anew; the choice
    // has to survive the gap.
    MailFromStore.getInstance().resetData([]);
    MailFromStore.getInstance().resetData([BOSS]);
    expect(composer.isChanged()).toBe(true);
    await type(ctrl('{Enter}'));
    const boss = { name: 'Boss', address: 'Boss@x.org' };
    // From and Reply-To are those of BOSS, while sender names the user who really writes: the
    // first of userEmails, not the preferred one.
    expect(await written()).toMatchObject({ from: boss, replyTo: [boss], sender: { address: 'anna@x.org' } });
  });

  test.each<[string, () => void]>([
    ['a reply', () => composer.setReplyDataToForm(source({ folderId: 'boss' }), 'reply')],
    ['a draft', () => composer.setDraftDataToForm(source({ from: { address: 'boss@x.org' } }))],
  ])('%s in the name of somebody who has ended that leaves in the own name only if wanted', async (_, fill) => {
    const delegated = { isDelegated: true, emailAddress: 'boss@x.org' } as Folder; // all that the rule reads
    vi.spyOn(getFolders(), 'getById').mockImplementation((id) => (id === 'boss' ? delegated : undefined));
    // Asking again confirms that the delegation has ended; it is no gap in the local list.
    setDelegationSource(async () => []);
    // The delegation must still exist while the mail is filled, so that the mail takes on this
    // identity before it is withdrawn below.
    MailFromStore.getInstance().resetData([BOSS]);
    fill();
    composer.form.toInput.setValue([BEN]);
    MailFromStore.getInstance().resetData([]);
    composer.sendEmailAction();
    await expect.element(page.getByText(/no longer send messages from boss@x.org/)).toBeVisible();
    // Enter takes the answer that doesn't send, so a hasty key press can't send the mail in the
    // user's own name.
    await userEvent.keyboard('{Enter}');
    await composer.whenIdle();
    expect(writes()).toEqual([]);
  });

  test('a mail waits for its identity, and stays while the server does not tell of it', async () => {
    // One answer for each question: undefined means that the server didn't tell, which differs
    // from an empty list. The first send therefore ends without a write, and the second asks again
    // and gets the identity.
    const answers = [undefined, [BOSS]];
    setDelegationSource(async () => answers.shift());
    composer.setDraftDataToForm(source({ from: { address: 'boss@x.org' } }));
    composer.sendEmailAction();
    await composer.whenIdle();
    expect(writes()).toEqual([]);
    composer.sendEmailAction();
    expect(await written()).toMatchObject({ from: { address: 'Boss@x.org' } });
  });

  test('in the older look it shows only while there is a choice', () => {
    setEnvironment({ look: 'older' });
    const { fromsField } = start().form;
    // With a single address of the user's own there is nothing to choose until a delegation
    // arrives.
    Object.assign(constants, { userEmails: ['a.berg@x.org'] });
    const shown = [[], [BOSS]].map((delegations) => {
      MailFromStore.getInstance().resetData(delegations);
      return fromsField.live;
    });
    expect(shown).toEqual([false, true]);
  });
});

describe('sending', () => {
  // An entry without an @ blocks the mail even beside a good address, and a subject of mere spaces
  // counts as none.
  test.each([
    ['', 'Plan', 'Please enter at least one recipient.'],
    ['ben@x.org, nobody', 'Plan', 'Please fix email address.'],
    ['ben@x.org', ' ', 'Send the message without subject?'],
  ])('to "%s" about "%s" stops at a message', async (to, subject, message) => {
    composer.setComposeDataToForm({ subject });
    await type(`${to}${ctrl('{Enter}')}`);
    await expect.poll(box).toContain(message);
    expect([composer.isWriting, writes()]).toEqual([false, []]);
  });

  test('the form is read-only meanwhile; without an answer it warns, and the user types on', async () => {
    composer.setComposeDataToForm({ to: [BEN], subject: 'Plan' });
    // What comes after the first Ctrl+Enter falls into the time of sending: "lost" must not reach
    // the text, and the second Ctrl+Enter must not send again.
    await type(`One${ctrl('{Enter}')}lost${ctrl('{Enter}')}`);
    expect(html(await written())).toContain('<body>One<');
    expect(composer.toolbar.el.textContent).toContain('Sending…');
    // The connection ends without an answer, so nobody knows whether the server took the mail.
    // That is why the message says "may".
    writes()[0].end({ status: 0 });
    await expect.poll(box).toContain('The message may have been sent.');
    await type('{Enter} two');
    expect([composer.getValues().body, writes().length]).toEqual([expect.stringMatching(/^One two</), 1]);
    expect(composer.toolbar.el.textContent).not.toContain('Sending…');
  });

  test('one Enter too many for the warning does not press Send again', async () => {
    composer.setComposeDataToForm({ to: [BEN], subject: 'Plan' });
    // Send has the focus when the warning opens. If the focus came back here afterwards, a further
    // Enter would send the mail twice.
    composer.toolbar.buttons.btnSend?.focus();
    composer.sendEmailAction();
    await written();
    writes()[0].end({ status: 0 });
    await expect.poll(box).toContain('The message may have been sent.');
    await type('{Enter}Yes');
    expect(composer.getValues().body).toMatch(/^Yes/);
  });

  test('the error of an autosave waits until the user stops typing', async () => {
    composer.setComposeDataToForm({ to: [BEN] });
    composer.startAutosave();
    await type('One');
    composer.autosave();
    await written();
    // Only the timeouts are faked, so the pause in typing passes when the test says so and not
    // while it waits for something else.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    await type(' two');
    writes()[0].fail(4102);
    await composer.whenIdle();
    await type(' three');
    expect([composer.getValues().body, box()]).toEqual([expect.stringMatching(/^One two three/), '']);
    await vi.advanceTimersByTimeAsync(TYPING_PAUSE);
    expect(box()).toContain('Quota reached');
  });

  test('who sends without a pause is told first that others have changed the draft', async () => {
    // The clock stands still in this test, so no typing pause can bring up the message; the
    // attempt to send has to do it.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    composer.setDraftDataToForm(source({ isDraft: true, watermark: 1 }));
    // The server's copy has watermark 2 and the opened draft 1, which tells that somebody has
    // saved it in between.
    server.on('Mails.getById', ({ ids }) => ({
      errors: [],
      result: [{ id: ids[0], subject: 'Theirs', watermark: 2 }],
    }));
    await type('One');
    composer.checkDraft();
    await expect.poll(() => composer.draft).toBe(undefined);
    expect(box()).toBe('');
    await type(` two${ctrl('{Enter}')}`);
    await expect.poll(box).toContain('It was changed elsewhere');
    expect(writes()).toEqual([]);
  });

  test('Enter sends nothing, and Esc closes a list before it means Cancel', async () => {
    const [send, cancel] = [vi.fn(), vi.fn()];
    composer.toolbar.buttons.btnSend?.observe(send);
    // The button reports other events too, such as the focus, so only its clicks are counted.
    composer.toolbar.buttons.btnCancel?.observe((name) => name === 'click' && cancel());
    composer.setComposeDataToForm({ to: [BEN], subject: 'Plan' });
    composer.form.subjectInput.focus();
    await type('{Enter}');
    // Opens the list of senders. The first Escape closes it and goes no further; the next one,
    // pressed in the text with no list open, means Cancel.
    await userEvent.click(composer.form.fromsField.input);
    await type('{Escape}');
    expect([send.mock.calls, cancel.mock.calls]).toEqual([[], []]);
    composer.form.htmlEditor.focus();
    await type('{Escape}');
    expect(cancel).toHaveBeenCalledOnce();
  });

  test('a lost file is marked and keeps the mail back until it is removed; a lost picture leaves the text', async () => {
    composer.setOpenAsNewData(source());
    composer.sendEmailAction();
    await written();
    writes()[0].fail(1002);
    await expect.poll(() => server.last.method).toBe('Mails.getById');
    // The composer asks for the original mail to find out which files are lost. As that is gone
    // too, both the file and the picture count as missing.
    server.last.fail(1002);
    await expect.poll(box).toMatch(/plan\.pdf\s+logo\.png/);
    msg().hide();
    expect(composer.el.querySelector('.attachmentItem.isLost')?.textContent).toContain('Missing');

    composer.sendEmailAction();
    await expect.poll(box).toContain('Please remove the missing files');
    msg().hide();
    composer.el.querySelector<HTMLElement>('.attachment-remove-btn')?.click();
    composer.sendEmailAction();
    // The second write is the third attempt to send: the one in between was held back by the
    // marked file.
    const mail = await written(2);
    expect([mail.attachments, html(mail)]).toEqual([[], expect.not.stringContaining('<img')]);
  });
});

describe('files and pictures', () => {
  test('files that are dropped on the text are attached, under their names as text', async () => {
    composer.setComposeDataToForm({});
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(pngFile());
    const drag = (name: string) =>
      bodyOf(composer.form.htmlEditor).dispatchEvent(new DragEvent(name, { dataTransfer, bubbles: true }));
    drag('dragover');
    expect(composer.el.classList).toContain('takesFiles');
    drag('drop');
    // The name holds markup. attach() encodes it for the list, so the tags show as characters; if
    // they were read as HTML, the text would be just "a.png".
    uploads()[0].answer({ fileUpload: { id: 'up', name: '<b>a</b>.png', length: 10 } });
    await expect.poll(() => composer.form.attachments.el.textContent).toContain('<b>a</b>.png');
  });

  // The name in the second row has a comma but no address, so it must stay in To as typed text and
  // not be split or dropped when the focus moves on.
  test.each([
    ['a recipient', source(), ''],
    ['half a name in To', source({ to: [] }), 'Berg, Ann'],
  ])('who is at "Remove" and presses "Save" types on in the text: with %s', async (_, draft, name) => {
    composer.setDraftDataToForm(draft);
    if (name) composer.typeText(name);
    await redrawn();
    composer.form.attachments.el.querySelector('button')?.focus();
    await userEvent.click(page.getByRole('button', { name: 'Save' }));
    await type('Yes');
    expect(bodyOf(composer.form.htmlEditor).textContent).toMatch(/^Yes/);
    expect(composer.form.toInput.getTypedText()).toBe(name);
  });

  test('a save waits for chosen pictures, of which one that failed leaves the text', async () => {
    // Without the signature's picture, the pictures in the written text are just the chosen ones.
    settings.set('webmail.mailSignature', '');
    composer.setComposeDataToForm({ to: [BEN] });
    await userEvent.upload(composer.toolbar.btnImageToolbar.getFileInput(), [pngFile('good.png'), pngFile('bad.png')]);
    composer.manualSave();
    // The failed file's preview first gets an about:invalid address and is then removed by it. The
    // other upload goes on, and the save still waits, since whenUploaded() resolves when none is
    // running.
    uploads()[0].fail(2001);
    await expect.poll(() => uploads().length).toBe(2);
    expect(writes()).toEqual([]);
    uploads()[1].answer({ fileUpload: { id: 'good', name: 'good.png' } });
    const mail = await written();
    // An uploaded picture gets its upload id as content id, which is why the text refers to
    // "cid:good".
    expect([html(mail).match(/<img.*?>/g), mail.attachments]).toEqual([
      ['<img src="cid:good">'],
      [{ id: 'good', name: 'good.png', contentId: 'good' }],
    ]);
  });

  // The number is the attempt that succeeds. With 1 a single upload is enough; with 2 the first
  // fails and whenSendable() tries again; with infinity both fail and the data itself is sent.
  test.each([
    [1, 'cid:pasted'],
    [2, 'cid:pasted'],
    [Number.POSITIVE_INFINITY, PIXEL],
  ])(
    'a pasted picture is uploaded once more if need be, and sent either way (arrives: %s)',
    async (arrivesAt, address) => {
      // The same picture stands in the text twice. Pasted pictures are kept by address, so both
      // share one upload, and the second input event below finds it already running.
      composer.setComposeDataToForm({ to: [BEN], subject: 'Plan', body: `<img src="${PIXEL}"><img src="${PIXEL}">` });
      for (const inputType of ['insertFromPaste', 'insertFromDrop']) {
        bodyOf(composer.form.htmlEditor).dispatchEvent(new InputEvent('input', { inputType }));
      }
      composer.sendEmailAction();
      // At most two attempts: the one after pasting and the one before sending. For infinity this
      // gives 2, and the last check makes sure that no third follows.
      const tries = Math.min(arrivesAt, 2);
      for (let count = 1; count <= tries; count++) {
        await expect.poll(() => uploads().length).toBe(count);
        if (count === arrivesAt) uploads()[count - 1].answer({ fileUpload: { id: 'pasted', name: 'image.gif' } });
        else uploads()[count - 1].fail(2001);
      }
      expect(html(await written())).toContain(`<img src="${address}">`.repeat(2));
      expect(uploads()).toHaveLength(tries);
    },
  );

  test.each<[string, Response, string, string]>([
    ['is tried again', new Response(new Blob(['x'], { type: 'image/png' })), '', 'cid:again'],
    [
      'is uploaded as the file that it is when no browser can show it',
      new Response(new Blob(['EMF'])),
      '',
      'cid:again',
    ],
    ['leaves the text when it is gone', new Response('', { status: 404 }), 'Missing files', ''],
  ])('a pasted picture that only this user can load never leaves as such: it %s', async (_, second, told, address) => {
    settings.set('webmail.mailSignature', '');
    // The first load fails like a lost connection, which leaves the picture as failed and not as
    // gone, so it is tried again when the mail is sent.
    const fetching = vi.spyOn(window, 'fetch').mockRejectedValueOnce(new TypeError('No connection'));
    const picture = '/webmail/api/download/a/1/a.png';
    // The address stands in an image, in a style and in a background attribute. All three have to
    // change together, or a part of the mail would still point to what only this user can load.
    const body = `<img src="${picture}"><div style="background:url('${picture}')">Plan</div><table background="${picture}">`;
    composer.setComposeDataToForm({ to: [BEN], subject: 'Plan', body });
    bodyOf(composer.form.htmlEditor).dispatchEvent(new InputEvent('input', { inputType: 'insertFromPaste' }));
    // The first load must have used up its rejection before the second response is set and the
    // send begins.
    await expect.poll(() => fetching.mock.calls.length).toBe(1);
    fetching.mockResolvedValueOnce(second);
    composer.sendEmailAction();
    if (told) {
      await expect.poll(box).toMatch(/Missing files.*a\.png/s);
      expect(writes()).toEqual([]);
      msg().hide();
      // The first send removed the missing picture from the text and stopped to tell the user;
      // with nothing missing any more, this one goes through.
      composer.sendEmailAction();
    } else {
      await expect.poll(() => uploads().length).toBe(1);
      uploads()[0].answer({ fileUpload: { id: 'again', name: 'a.png' } });
    }
    // Finds new content ids as well as the word "download" from the old address, so a place that
    // was left out shows up. When the picture is gone nothing matches, and the result is null.
    const shown = html(await written()).match(/cid:\w+|download/g);
    expect(shown).toEqual(address ? [address, address, address] : null);
  });
});
