/*
 * Drives a real composer in the browser, with ComposerSecurity attached and a fake server behind
 * it, to check when Sign and Encrypt stay chosen and when a mail may be written. Each test sets
 * the state of the certificate store, fills the form through one of the composer's
 * `set…DataToForm` methods, and then acts by menu, keyboard or a direct call. Results are read
 * from the two checkboxes, the front dialog and the requests that reached the server. Since checks
 * and dialogs run asynchronously, a test has to wait for a visible effect, or for the composer to
 * be idle, before it asserts that nothing happened.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Floating } from '../../../ui/floating/Floating.ts';
import { layer } from '../../../ui/floating/layer.ts';
import { TYPING_PAUSE } from '../../../ui/typing.ts';
import type * as api from '../../api/api.ts';
import { connection, hooks } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { certificateFor, useCertStore } from '../../common/certificates/testStore.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { certified, contact } from '../../common/people/pickers/testPeople.ts';
import { show } from '../../common/richtext/testEditor.ts';
import { msg } from '../../frame/application/Msg.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { wholeMail } from '../data/incoming.ts';
import { MailFromStore } from '../data/MailFromStore.ts';
import { MailModel } from '../data/MailModel.ts';
import { startSanitizer } from '../data/sanitizer.ts';
import { ComposerSecurity } from './ComposerSecurity.ts';
import { EmailEditor } from './EmailEditor.ts';

const ID = 'tavrostorage://mail/x.org/anna/drafts/1';
const BEN = contact('Ben', 'ben@x.org', certified('ben@x.org'));
/**
 * Encrypted with a result other than success and without any parts, so ComposerSecurity treats it
 * as a source whose text is still unread.
 */
const SEALED: api.Mail = { encryptInfo: { isEncrypted: true, result: 'DecryptNoKey' }, displayableParts: [] };

let server: FakeServer;
let composer: EmailEditor;

// The server, the user's addresses and the settings are in place before the composer exists,
// because filling a form reads them. "Always sign" is switched off here, as one test below turns
// it on.
beforeEach(async () => {
  connection.http = server = new FakeServer();
  server.on('Certificates.open', () => ({}));
  vi.spyOn(hooks, 'serverErrors').mockReturnValue();
  Object.assign(constants, { fullName: 'Anna', userEmails: ['Anna@x.org'] });
  settings.set('webmail.smime.mailAlwaysSign', false);
  MailFromStore.getInstance().resetData([]);
  await MailAddressStore.getInstance().loadRecords([BEN]);
  startSanitizer();
  composer = show(new EmailEditor());
  composer.own(new ComposerSecurity(composer));
});
afterEach(() => {
  composer.destroy();
  // Closing one dialog can bring another to the front, so this repeats until no floating element
  // is left for the next test.
  while (layer.front instanceof Floating) layer.front.close();
  vi.restoreAllMocks();
});

/**
 * `values` is spread last, so a test can replace the id or the sender.
 */
const mailOf = (values: api.Mail) => new MailModel(wholeMail({ id: ID, from: { address: 'anna@x.org' }, ...values }));
/**
 * The order is Sign, then Encrypt: `[false, true]` means encrypted but not signed.
 */
const choice = () => [composer.toolbar.signMail.checked, composer.toolbar.encryptMail.checked];
/**
 * Creating a mail and changing a stored one both count as a write, so an empty list proves that
 * neither a draft nor a sent mail left the composer.
 */
const writes = () => server.requests.filter(({ method }) => /^Mails\.(create|set)$/.test(method));
const written = () => writes().map(({ call }) => (call.params as { mails: api.Mail[] }).mails[0]);
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible();
const hasCertificate = (...certificates: api.Certificate[]) => server.on('Certificates.get', () => ({ certificates }));

async function unlock(): Promise<void> {
  await page.getByLabelText('Password:').fill('secret');
  await userEvent.keyboard('{Enter}');
}

/** A mail for which Encrypt was chosen while the store was open. */
async function encrypt(...addresses: string[]): Promise<void> {
  useCertStore('Opened');
  hasCertificate(certificateFor('anna@x.org'));
  composer.setComposeDataToForm({ subject: 'Plan', to: addresses.map((address) => ({ address })) });
  composer.startAutosave();
  composer.toolbar.encryptMail.choose();
  // This waits for the request, not for its answer to be processed. A test that needs the check to
  // be over must also await `whenIdle()`.
  await expect.poll(() => server.methods).toContain('Certificates.get');
}

describe('choosing', () => {
  // The rows follow the order of the checks: connection, store, lock, certificate. The first row
  // has an open store and still gets the HTTPS message, because the connection is tested first.
  // The last two differ in whether the list is empty: one expired certificate is enough to change
  // the wording.
  test.each<[string, api.CertStoreStatus, boolean, api.Certificate[], RegExp]>([
    ['a plain connection', 'Opened', false, [], /To encrypt messages, use secure HTTPS/],
    ['no store', 'Uninitialized', true, [], /To use encryption, you must initialize/],
    ['a locked store', 'Closed', true, [], /To encrypt messages, enter the certificate store password/],
    ['a changed password', 'FailedToOpen', true, [], /To encrypt messages, you must verify/],
    ['no certificate', 'Opened', true, [], /No certificate was found for email address anna@x.org/],
    ['an expired one', 'Opened', true, [certificateFor('anna@x.org', '20010101T000000+0000')], /No valid certificate/],
  ])('with %s Encrypt is taken back, and the user told', async (_, status, isSecure, certificates, text) => {
    useCertStore(status, isSecure);
    hasCertificate(...certificates);
    composer.setComposeDataToForm({});
    composer.toolbar.encryptMail.choose();
    await shows(text);
    // Escape declines the offer. Accepting some of these would save the mail before leading the
    // user elsewhere, and `writes()` would no longer be empty.
    await userEvent.keyboard('{Escape}');
    expect([choice(), writes()]).toEqual([[false, false], []]);
  });

  test('Sign with a store that has locked meanwhile keeps Encrypt', async () => {
    await encrypt();
    // Locking comes after Encrypt was confirmed. Choosing Sign now unchecks just Sign while the
    // password is asked for, and checks it again after the unlock.
    certStoreStatus.setStatus('Closed');
    composer.toolbar.signMail.choose();
    await unlock();
    await expect.poll(choice).toEqual([true, true]);
  });

  // When the check fails, the items chosen at that moment are remembered in `lackCertificate`.
  // Each later change of sender tries them again until one has a valid certificate.
  test('Encrypt comes back with a sender who has a certificate, and not with others', async () => {
    Object.assign(constants, { userEmails: ['Anna@x.org', 'info@x.org', 'press@x.org'] });
    MailFromStore.getInstance().resetData([]);
    await encrypt();
    const from = composer.form.fromsField;
    const choose = async (address: string) => {
      await userEvent.click(from.input);
      await page.getByRole('option', { name: address }).click();
    };
    await choose('info@x.org');
    await shows(/No valid certificate was found for email address info@x.org/);
    await userEvent.keyboard('{Escape}');
    await choose('press@x.org');
    await composer.whenIdle();
    // The second sender without a certificate brings no message, since nothing is checked any more
    // and the retry fails silently. Waiting until idle makes the missing dialog meaningful.
    expect([choice(), layer.front]).toEqual([[false, false], undefined]);
    await choose('Anna@x.org');
    // Sign stays off because it wasn't chosen when the certificate was found lacking.
    await expect.poll(choice).toEqual([false, true]);
  });

  test('"always sign" asks when a mail has opened and nobody types, not when it closes, and is no change', async () => {
    useCertStore('Closed');
    settings.set('webmail.smime.mailAlwaysSign', true);
    // Promises aren't faked, so the check that was put off to a microtask can still run between
    // the steps of the clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    composer.setComposeDataToForm({});
    vi.advanceTimersByTime(TYPING_PAUSE - 1);
    composer.form.toInput.el.dispatchEvent(new KeyboardEvent('keydown', { key: 'b', bubbles: true }));
    // The key press restarted the pause. By now 2 × TYPING_PAUSE − 2 ms have passed in all, but
    // just TYPING_PAUSE − 1 since the key, so no dialog may show; the one millisecond below
    // completes the pause.
    vi.advanceTimersByTime(TYPING_PAUSE - 1);
    await Promise.resolve();
    expect(layer.front).toBeUndefined();
    vi.advanceTimersByTime(1);
    // Real timers must be back before `shows`, which polls for the dialog.
    vi.useRealTimers();
    await shows(/To sign messages/);
    await userEvent.keyboard('{Escape}');
    // The setting checked Sign and the cancelled dialog unchecked it. Both count as automatic, so
    // the original value is reset and the user isn't taken to have edited anything.
    expect(composer.isChanged()).toBe(false);
    composer.reset();
    await composer.whenIdle();
    expect(layer.front).toBeUndefined();
  });

  test("a password that the host keeps opens the store unseen, and isn't saved again", async () => {
    useCertStore('Closed');
    const saved = vi.spyOn(appInterface, 'saveCertStorePassword');
    // The mock calls the first function in `args` at once, as if the host's password had been
    // accepted.
    vi.spyOn(appInterface, 'checkSavedCertStorePassword').mockImplementation(({ args }) => (args as [() => void])[0]());
    composer.setComposeDataToForm({});
    composer.toolbar.signMail.choose();
    // Yields `false` until the store is open and the pair of choices after that, so one poll waits
    // for both.
    await expect.poll(() => certStoreStatus.isOpened() && choice()).toEqual([true, false]);
    expect([layer.front, saved.mock.calls]).toEqual([undefined, []]);
  });
});

describe('writing', () => {
  // Five recipients, of whom Ben has a certificate: four are missing one, and the message ends
  // with "… and 1 more" after the first three.
  test('an encrypted mail leaves only when every recipient has a certificate, also one that has come since', async () => {
    await encrypt('ben@x.org', ...['a', 'b', 'c', 'd'].map((name) => `${name}@x.org`));
    composer.sendEmailAction();
    await shows('… and 1 more');
    msg().hide();
    composer.form.toInput.setValue([{ address: 'a@x.org' }]);
    const ann = contact('Ann', 'a@x.org', certified('a@x.org'));
    // The contact arrives after the address was entered. The recipients are marked anew before the
    // next send, which is why the same address now passes and carries the contact's id.
    await MailAddressStore.getInstance().loadRecords([ann], { addRecords: true });
    composer.sendEmailAction();
    await expect.poll(written).toMatchObject([{ encrypt: true, send: true, to: [{ contactId: ann.id }] }]);
  });

  // `Certificates.get` has no handler here, so its request stays open until the test answers it.
  // That lets the empty list arrive while the question about the subject is in front.
  test('a Send that was confirmed before the user could read "Certificate not found" does not go out', async () => {
    useCertStore('Opened');
    composer.setComposeDataToForm({ to: [{ address: 'ben@x.org' }] });
    composer.toolbar.encryptMail.choose();
    await expect.poll(() => server.methods).toContain('Certificates.get');
    composer.sendEmailAction();
    await shows('Send the message without subject?');
    server.last.answer({ certificates: [] });
    await expect.poll(choice).toEqual([false, false]);
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    await shows('Certificate not found');
    // Without waiting for the write to end, the empty list below could just mean that it was
    // looked at too early.
    await expect.poll(() => composer.isWriting).toBe(false);
    expect(writes()).toEqual([]);
  });

  test("a Send pressed while the host tries its saved password doesn't go out when the unlock is cancelled", async () => {
    useCertStore('Closed');
    // The mock neither accepts nor refuses, which holds the unlock open. Encrypt is unchecked for
    // that time, and the Send must go by the pending choice instead of the checkbox.
    const trying = vi.spyOn(appInterface, 'checkSavedCertStorePassword').mockReturnValue(undefined);
    composer.setComposeDataToForm({ subject: 'Plan', to: [{ address: 'ben@x.org' }] });
    composer.toolbar.encryptMail.choose();
    await expect.poll(() => trying).toHaveBeenCalled();
    composer.sendEmailAction();
    // Calling `defaultFn` tells that the host has no usable password, and the dialog appears.
    (trying.mock.calls[0][0].defaultFn as () => void)();
    await shows('Certificate store is locked');
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => composer.isWriting).toBe(false);
    expect(writes()).toEqual([]);
  });

  test('a save waits for the list of certificates, and its caller hears when that fails', async () => {
    useCertStore('Closed');
    composer.setDraftDataToForm(mailOf({ signInfo: { isSigned: true } }));
    // Not awaited yet: the save can't settle before the store is unlocked and the list has been
    // answered, both of which follow below.
    const saving = composer.saveEmail(true);
    await unlock();
    await expect.poll(() => server.methods).toContain('Certificates.get');
    server.last.fail(1000);
    expect([await saving, writes()]).toEqual([undefined, []]);
    expect(hooks.serverErrors).toHaveBeenCalledOnce();
    // The failed list left Sign checked and the store open, so the second save needs no password
    // and goes out signed.
    hasCertificate(certificateFor('anna@x.org'));
    composer.manualSave();
    await expect.poll(written).toMatchObject([{ sign: true }]);
  });

  test('an encrypted mail is saved also when the page closes before the certificates have come', async () => {
    await encrypt('ben@x.org');
    await composer.whenIdle();
    certStoreStatus.setStatus('Opened'); // drops the list
    connection.http = server = new FakeServer(); // answers nothing
    // An autosave goes by the open store alone and doesn't wait for the list, which this server
    // would never deliver.
    composer.autosave();
    await expect.poll(written).toMatchObject([{ encrypt: true }]);
  });

  test('after Cancel an autosave neither asks nor writes until the store is open; Save still asks', async () => {
    await encrypt('ben@x.org');
    certStoreStatus.setStatus('Closed');
    // The question waits for a pause in typing, so one autosave may end before the dialog is
    // there; polling repeats it. After Escape the same function must find no dialog.
    const isAsked = async () => {
      composer.autosave();
      await composer.whenIdle();
      return layer.front !== undefined;
    };
    await expect.poll(isAsked).toBe(true);
    await userEvent.keyboard('{Escape}');
    expect([await isAsked(), writes()]).toEqual([false, []]);
    composer.manualSave();
    await shows('Certificate store is locked');
    certStoreStatus.setStatus('Opened'); // in another window
    await expect.poll(written).toMatchObject([{ encrypt: true }]);
    // The status change alone answers the open question: the pending save goes on and its dialog
    // closes.
    expect(layer.front).toBeUndefined();
  });
});

describe('an encrypted source', () => {
  // ComposerSecurity compares `result` with exactly this string to recognise text that was
  // decrypted earlier, so the spelling has to match.
  const readable = { id: ID, encryptInfo: { isEncrypted: true, result: 'DecryptSuccesful' } } as const;

  test('as a draft stays locked until its text is there, also with an open store that lacks the key', async () => {
    useCertStore('Opened');
    const refill = vi.fn();
    composer.on('sourcechange', refill);
    server.on('Mails.getById', () => ({ result: [{ id: ID, ...SEALED }] }));
    composer.setDraftDataToForm(mailOf(SEALED));
    await shows(/don't have a private key/);
    expect([composer.isInputDisabled(), refill.mock.calls.length]).toEqual([true, 0]);
    server.on('Mails.getById', () => ({ result: [readable] }));
    // The status was "Opened" before, but setting it again still notifies the listeners, and the
    // source is read anew. This time the server returns it decrypted, so `sourcechange` is fired.
    certStoreStatus.setStatus('Opened');
    await expect.poll(() => refill).toHaveBeenCalled();
  });

  // Encrypt is taken from the source without a question when the form is filled. The save asks for
  // the password, and declining that stops the write but leaves Encrypt checked.
  test('that was decrypted before the store locked is forwarded encrypted only', async () => {
    useCertStore('Closed');
    composer.setForwardDataToForm(mailOf({ ...readable, displayableParts: [{ content: 'Over the water' }] }));
    composer.manualSave();
    await shows(/To encrypt messages/);
    await userEvent.keyboard('{Escape}');
    expect([choice(), writes()]).toEqual([[false, true], []]);
  });

  test('is forwarded with its text below what was written before the unlock, and without it only if asked', async () => {
    useCertStore('Closed');
    const source = MailModel.byId(ID);
    source.takeOver(wholeMail({ id: ID, subject: 'Secret', ...SEALED }), 1);
    composer.setForwardDataToForm(source);
    composer.form.toInput.setValue([{ address: 'ben@x.org' }]);
    composer.form.htmlEditor.execCmd('insertText', 'Look');
    composer.sendEmailAction();
    await shows(/its files are missing/);
    // Enter must not confirm sending without the text and files; the mail stays unwritten.
    await userEvent.keyboard('{Enter}');
    await composer.whenIdle();
    expect(writes()).toEqual([]);

    const files = [{ id: `${ID}/1`, name: 'plan.txt' }];
    const displayableParts = [{ contentType: 'ctTextHtml', content: 'Over the water' } as const];
    server.on('Mails.getById', () => ({ result: [{ ...readable, displayableParts, attachments: files }] }));
    hasCertificate(certificateFor('anna@x.org'));
    // Opening the store lets the source be read; its text and files are added to the form and
    // Encrypt is switched on.
    certStoreStatus.setStatus('Opened');
    await expect.poll(choice).toEqual([false, true]);
    composer.sendEmailAction();
    await expect.poll(written).toMatchObject([{ encrypt: true, attachments: files }]);
    // The `s` flag lets the dots cross line breaks. The order matters: the user's own text, then
    // the quoted subject, then the source's body inside the blockquote.
    expect(composer.getValues().body).toMatch(/Look.*Secret.*<blockquote[^>]*>.*Over the water/s);
  });

  test("isn't written in the clear unasked when its new sender lacks a certificate", async () => {
    useCertStore('Opened');
    hasCertificate();
    composer.setReplyDataToForm(mailOf({ ...readable, displayableParts: [{ content: 'Over the water' }] }), 'reply');
    await shows(/No certificate was found/);
    // While this message is open every write is refused, so it has to be closed before the save
    // can ask its own question.
    await userEvent.keyboard('{Escape}');
    composer.manualSave();
    await shows(/no longer be protected/);
    await userEvent.keyboard('{Enter}');
    await composer.whenIdle();
    expect(writes()).toEqual([]);
    // The refusal gave no lasting permission, so the same question comes again. This time the Save
    // button is pressed, and the mail may go out unencrypted.
    composer.manualSave();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Save' }).click();
    await expect.poll(written).toMatchObject([{ encrypt: false }]);
  });

  test('protects also what was attached to it', async () => {
    useCertStore('Opened');
    hasCertificate(certificateFor('anna@x.org'));
    server.on('Mails.getById', ({ ids }) => ({ result: [{ ...readable, id: ids[0] }] }));
    // The mail itself carries no `encryptInfo`. Its id, `attachment/…/inbox/7/2/1`, leads to the
    // enclosing mail `mail/…/inbox/7`, which is requested and turns out to be encrypted.
    composer.setForwardDataToForm(mailOf({ id: 'tavrostorage://attachment/x.org/anna/inbox/7/2/1' }));
    await expect.poll(choice).toEqual([false, true]);
    expect(server.requests[0].call.params).toEqual({ ids: ['tavrostorage://mail/x.org/anna/inbox/7'] });
  });

  test('that is answered is neither saved nor filled in anew by the unlock for Encrypt', async () => {
    useCertStore('Closed');
    composer.setReplyDataToForm(mailOf(SEALED), 'reply');
    composer.toolbar.encryptMail.choose();
    await unlock();
    await expect.poll(choice).toEqual([false, true]);
    certStoreStatus.setStatus('Opened');
    await composer.whenIdle();
    // The unlock was for writing, so the unread source is dropped and the second status change
    // doesn't fetch it. A single request in the whole list rules out both a read of the source and
    // a write.
    expect(server.methods).toEqual(['Certificates.open']);
  });
});
