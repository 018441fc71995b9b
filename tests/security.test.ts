/*
 * Takes certificates, passwords, devices and the second factor through the browser, and asks the
 * server about the result where the page alone can't prove it. write leaves an unsent mail in the
 * composer, so that a test can choose signing or encryption first; protectionOf then reads how the
 * mail was stored. The certificate store has a lock of its own besides the login, and much of the
 * control flow is about when it closes and which password opens it. All tests share one client,
 * and within a test each step relies on the ones before.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { certificateOptions } from '../tools/localCertificate.ts';
import { PATIENCE } from './client.ts';
import { answer, composer, press, subject, text } from './composer.ts';
import { useClient } from './journey.ts';
import { folder, folderId, list } from './mailbox.ts';
import {
  addRecipient,
  button,
  chooseInRow,
  dialog,
  openPage,
  rowOf,
  shownPage,
  submitPassword,
  toggle,
} from './security.ts';

const client = await useClient(...(await certificateOptions()));
const BEN = 'ben.ortiz@north.example';

const useOlderLook = (user: string) =>
  client.as(user, 'Session.setSettings', { settings: { webmail: { webmailVersion: 2 } } });
const letter = (page: Page, words: string) => page.locator('.letter').getByText(words).first().waitFor();
const read = (page: Page, title: string) => list(page).getByText(title, { exact: true }).first().click();
const said = (page: Page, words: string) => page.getByText(words).filter({ visible: true }).first().waitFor();
const soon = <T>(look: () => Promise<T>) => expect.poll(look, { timeout: PATIENCE });

/** Whether each mail with this subject is signed and encrypted. */
async function protectionOf(user: string, segment: string, title: string): Promise<[boolean, boolean][]> {
  const conditions = [{ fieldName: 'subject', comparator: 'Eq', value: title }];
  const found = await client.as(user, 'Mails.get', { folderIds: [folderId(segment, user)], query: { conditions } });
  // Only the presence of the two keys counts, not their content. The result has one pair per mail
  // found: [[false, true]] means exactly one mail, encrypted but not signed, and an empty list
  // means that none has arrived yet.
  return found.list.map((mail: object) => ['signInfo' in mail, 'encryptInfo' in mail]);
}

async function write(page: Page, title: string): Promise<void> {
  // Changing only the hash keeps the page loaded, so an unlocked certificate store isn't lost to a
  // reload.
  await page.evaluate(() => location.assign('#mail/compose'));
  await addRecipient(page, BEN);
  await subject(page).fill(title);
  await text(page).click();
  await page.keyboard.type('Over the water.');
}

test('Anna moves her certificate out and in again, and she and Ben write to each other in secret', async () => {
  // Set before the sign-in, because the first part needs the plain origin, where the certificates
  // page offers just the way to the secure one. It is reset after the move, since the later tests
  // use the same client.
  client.staysPlain = true;
  const anna = await client.signIn('anna.berg');
  await button(await openPage(anna, 'certificates', 'only if you use secure HTTPS'), 'Login securely').click();
  await anna.waitForURL(`${client.secureOrigin}/webmail/#settings*`);
  client.staysPlain = false;
  const store = await openPage(anna, 'certificates', 'is locked');
  await submitPassword(store, client.password);
  // The name contains markup and an ampersand, and the row is found only if they are displayed
  // literally.
  await rowOf(anna, 'Anna <b>Berg</b> & Co').waitFor();
  // A locator is looked up anew at each use, so this one can tell that the row vanishes after the
  // deletion and is back after the import.
  const own = rowOf(anna, '<anna.berg@north.example>').filter({ hasText: 'is valid' });
  await chooseInRow(own, 'Download');
  await anna.getByLabel('Set passphrase:').fill('gull');
  // The download can start as soon as the passphrase is sent, so the listener has to be in place
  // first.
  const [download] = await Promise.all([
    anna.waitForEvent('download'),
    submitPassword(dialog(anna, 'Download'), 'gull'),
  ]);
  // The browser's temporary file has a generated name; the copy gets the ending of a certificate
  // file for the import.
  const file = `${await download.path()}.p12`;
  await download.saveAs(file);
  await chooseInRow(own, 'Delete');
  await answer(anna, 'Remove certificate', 'Remove');
  await own.waitFor({ state: 'hidden' });
  await button(store, 'Import').click();
  const importing = dialog(anna, 'Import certificate');
  await importing.locator('input[type=file]').setInputFiles(file);
  // A wrong passphrase must leave the dialog open with its file, because the right one is sent
  // below without choosing the file again.
  await submitPassword(importing, 'tern');
  await said(anna, "The passphrase doesn't match.");
  await submitPassword(importing, 'gull');
  await own.waitFor();

  await write(anna, 'Our idea');
  await toggle(anna, 'Sign');
  await toggle(anna, 'Encrypt');
  await press(anna, 'Send');
  await composer(anna).waitFor({ state: 'hidden' });

  // Ben has lost her certificate; his answer takes it from her signature
  const { list: contacts } = await client.as('ben.ortiz', 'Contacts.getFromCache', {
    folderIds: [folderId('contacts', 'ben.ortiz')],
  });
  await client.as('ben.ortiz', 'Contacts.remove', { ids: contacts.map(({ id }: { id: string }) => id) });
  await useOlderLook('ben.ortiz');
  const ben = await client.signIn('ben.ortiz');
  await read(ben, 'Our idea');
  await button(ben, 'Display').press('Enter');
  await letter(ben, 'Over the water.');
  await button(ben, 'Signed').press('Enter');
  await dialog(ben, 'Certificate').getByText('anna.berg@north.example').waitFor();
  await ben.keyboard.press('Escape');
  await button(ben, 'Reply').click();
  // Ben never turns encryption on: the reply takes it over from the mail it answers. The last
  // check finds that reply both signed and encrypted.
  await composer(ben).getByText('Encrypted').waitFor();
  await press(ben, 'Send');
  await soon(() => protectionOf('anna.berg', 'inbox', 'Re: Our idea')).toEqual([[true, true]]);
});

test('two windows share the lock, and a mail that an expired session has caught leaves once, encrypted', async () => {
  await client.side('deliver', { to: 'anna.berg', kind: 'encryptedOpen' });
  const page = await client.signIn('anna.berg');
  const row = list(page).getByText('Competition: our idea').first();
  // The double click opens the mail in a second window, and the wait for that window has to begin
  // before the click.
  const [other] = await Promise.all([page.waitForEvent('popup'), row.dblclick()]);
  await said(other, 'Certificate store is locked.');
  await write(page, 'The jury');
  await toggle(page, 'Encrypt');
  await submitPassword(dialog(page, 'locked'), 'guess');
  await said(page, 'Incorrect password');
  await submitPassword(dialog(page, 'locked'), client.password);
  // The password was entered in the first window only; the mail becoming readable here shows that
  // the unlock reaches the other one.
  await letter(other, 'The path goes over the water');

  let hasExpired = false;
  // the session ends while the mail is on its way to the server
  await page.route('**/jsonrpc/', async (route) => {
    const isSend = route.request().postDataJSON().method === 'Mails.create';
    if (isSend && !hasExpired) {
      // Set before anything is awaited, so that only the first attempt loses its session and the
      // repeated one gets through.
      hasExpired = true;
      await client.side('session', { user: 'anna.berg', do: 'expire' });
    }
    await route.fallback();
  });
  await press(page, 'Send');
  await submitPassword(dialog(page, 'Your session has expired'), client.password);
  // A new login doesn't reopen the store: the other window is locked again and must no longer show
  // the decrypted text.
  await said(other, 'Certificate store is locked.');
  expect(await other.getByText('The path goes').count()).toBe(0);
  await soon(async () => (await client.side('log', { method: 'Certificates.close' })).list.length).toBeGreaterThan(0);
  // The mail has waited for this second unlock. The composer closes only afterwards, and the
  // single pair expected below proves that the mail wasn't sent twice or without encryption.
  await submitPassword(dialog(page, 'locked'), client.password);
  await composer(page).waitFor({ state: 'hidden' });
  expect(await protectionOf('ben.ortiz', 'inbox', 'The jury')).toEqual([[false, true]]);
});

test('an encrypted draft opens after the unlock, and stays encrypted', async () => {
  const page = await client.signIn('anna.berg');
  await folder(page, 'Drafts').click();
  await list(page).getByText('About the offer').dblclick();
  await button(composer(page), 'Display').click();
  await submitPassword(dialog(page, 'locked'), client.password);
  await text(page).getByText('I have thought about it.').waitFor();
  await subject(page).fill('My answer');
  await press(page, 'Save');
  // Encryption wasn't chosen again after the unlock, so the saved draft must have kept it by
  // itself. The new subject tells this draft from the one that was opened.
  await soon(() => protectionOf('anna.berg', 'drafts', 'My answer')).toEqual([[false, true]]);
});

test('Ben changes his password, verifies the old one, forgets that of his store and makes a new store', async () => {
  const password = 'Quay-7-lights';
  const page = await client.signIn('ben.ortiz');
  const form = await openPage(page, 'changePassword', 'Current password');
  await form.getByLabel('Current password').fill(client.password);
  await form.getByLabel('New password').fill(password);
  // All three rules have to be shown as met before the form is sent.
  await soon(() => page.locator('.passwordValidationHint .met').count()).toBe(3);
  // submitPassword fills the last visible password field and presses Enter there, so the other
  // fields must have been filled before.
  await submitPassword(form, password);
  await said(page, 'Password has been changed successfully.');

  const next = await client.open('/webmail/login/', 'the next day');
  await client.fillIn(next, 'ben.ortiz', password);
  const verify = dialog(next, 'Verify your identity');
  // The login itself took the new password; this dialog wants the old one, which the client still
  // holds as its password.
  await submitPassword(verify, client.password);
  await verify.waitFor({ state: 'hidden' });
  const store = await openPage(next, 'certificates', 'Enter your Halvern Quorvel® Client password');
  await submitPassword(store, password);
  await store.getByLabel('Use different password').check();
  await store.getByLabel('Account password:').fill(password);
  await store.getByLabel('New password').fill('forgettable');
  // From here on the store has a password different from the account's, which is what makes the
  // reset below necessary.
  await submitPassword(store, 'forgettable');
  await said(next, 'Settings saved');
  // Opens another settings page in between, so that the certificates page is entered afresh and
  // found locked.
  await openPage(next, 'devices', 'No devices');

  await button(await openPage(next, 'certificates', 'is locked'), 'Forgotten password?').press('Enter');
  await button(next, 'Continue').press('Enter');
  // The reset is confirmed with the account password, as the store's own one counts as forgotten.
  await submitPassword(dialog(next, 'Reset certificate store'), password);
  await said(next, 'Initialize Certificates Store');
  // After the reset the old store password must be worthless: setting up a new store accepts the
  // account password only.
  await submitPassword(store, 'forgettable');
  await said(next, "The login password doesn't match.");
  await submitPassword(store, password);
  await said(next, 'No certificate is imported');
});

test('Anna keeps an app password, looks after a phone and sets up a second factor', async () => {
  await useOlderLook('anna.berg');
  const page = await client.signIn('anna.berg');
  // Stands for whichever settings page is visible at the moment of use, so it serves for app
  // passwords and for the second factor alike.
  const shown = shownPage(page);
  await button(await openPage(page, 'appPasswords', 'Used by Ostrel AI'), 'Add App Password').click();
  await button(shown, 'Copy').click();
  await said(page, 'App Password has been copied');
  await shown.getByLabel('Description:').fill('Watch');
  await page.keyboard.press('Enter');
  await button(shown, 'Save').click();
  await rowOf(page, 'Watch')
    .getByText(/Created On: \d/)
    .waitFor();

  await openPage(page, 'devices', 'Phone OS');
  const phone = rowOf(page, 'Phone OS');
  await chooseInRow(phone, 'Reset Account');
  await submitPassword(dialog(page, 'Reset account'), client.password);
  // The reset is still pending here and can be called off; the status "OK" shows that the phone is
  // back to normal before it is removed.
  await button(phone, 'Cancel').click();
  await phone.getByText('OK').waitFor();
  await chooseInRow(phone, 'Remove Device');
  await answer(page, 'Remove device from list', 'Remove');
  await phone.waitFor({ state: 'hidden' });

  await page.locator('.userMenuButton').click();
  await page.getByRole('menuitem', { name: '2FA Setup' }).click();
  await button(shown, 'Start Setup').click();
  await answer(page, 'Start 2FA Setup', 'Yes');
  await shown.locator('canvas').waitFor();
  // The server side supplies the current code in place of an authenticator app.
  await shown.getByLabel('2FA code', { exact: true }).fill((await client.side('code', { user: 'anna.berg' })).code);
  await page.keyboard.press('Enter');
  await answer(page, 'Submit 2FA?', 'Yes');
  await said(page, 'You have already completed 2FA setup.');
  const next = await client.open('/webmail/login/', 'the next day');
  await client.fillIn(next, 'anna.berg');
  // Name and password no longer complete the login, which proves that the second factor is in
  // force.
  await next.getByLabel('2FA Code').waitFor();
});
