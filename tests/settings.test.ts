/*
 * Takes users through the settings pages and compares what they enter with what the page shows and
 * the server holds afterwards. Server errors are ordered through client.side just before the
 * action they should hit; the page must then keep or take back the input, and a second attempt
 * must work. save expects success and waits for its message, whereas clickSave serves the cases
 * where a warning, an error or a login comes in between. The long tests carry their state along,
 * so later expectations depend on earlier choices such as date format and time zone.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';
import { folder, list } from './mailbox.ts';

const client = await useClient();

const PICTURE = 'server/data/pictures/files/leaf.png';

/**
 * A panel that is still inert doesn't match, so whatever is done through this locator waits until
 * the page can be used.
 */
const shown = (page: Page) => page.locator('.settingspanel:visible > .panelBody:not([inert])');
const box = (page: Page, name: string | RegExp) => shown(page).getByRole('checkbox', { name });
const dialog = (page: Page, text: string) => page.getByRole('alertdialog').filter({ hasText: text });
const answer = (page: Page, text: string, name: string) => dialog(page, text).getByRole('button', { name }).click();
const open = (page: Page, name: string | RegExp) =>
  page.getByRole('navigation', { name: 'Settings' }).getByRole('button', { name }).click();
const clickSave = (page: Page) => page.locator('.settingspanel:visible').getByRole('button', { name: 'Save' }).click();
/**
 * Only the hash changes and the page isn't reloaded, so unsaved input is still there and the
 * question about it can appear.
 */
const goTo = (page: Page, hash: string) => page.evaluate((target) => location.assign(target), hash);

async function save(page: Page, message: string): Promise<void> {
  await clickSave(page);
  await page.getByRole('status').getByText(message).waitFor();
}

async function pick(page: Page, field: string, choice: string): Promise<void> {
  // The combobox belongs to the panel, but its options are looked for in the whole page.
  await shown(page).getByRole('combobox', { name: field }).click();
  await page.getByRole('option', { name: choice, exact: true }).click();
}

async function stored(name: string): Promise<unknown> {
  // Reads from the server rather than the page, so it also works after a logout. Without any
  // webmail settings the result is undefined.
  return (await client.as('anna.berg', 'Session.getSettings', { query: [['webmail', name]] })).settings.webmail?.[name];
}

test.each([
  ['newer', 3],
  ['older', 2],
])('Anna sets up her mail, her absence, her region and her phone in the %s look', async (look, webmailVersion) => {
  await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
  // An unknown settings page must lead to the email settings, where the signature is.
  const page = await client.signIn('anna.berg', '#settings/nonsense');
  // Collects uncaught page errors during the whole run, reloads included; the last line of the
  // test expects none.
  const faults: string[] = [];
  page.on('pageerror', ({ message }) => faults.push(message));
  const signature = page.frameLocator('.signatureBox iframe').locator('body');
  const from = shown(page).getByLabel('Default From address');
  await signature.getByText('Anna Berg').waitFor();
  await shown(page).waitFor();

  // what is wrong is refused at its field
  await signature.fill('x'.repeat(4096));
  await signature.press('Tab');
  // Tab has to leave the editor and reach the next control instead of being typed into the text.
  await shown(page).getByRole('radio', { name: 'Right' }).and(page.locator(':focus')).waitFor();
  // The field takes one address. With the overlong signature still in place, a single attempt to
  // save has to report both faults.
  await from.fill('a@north.example, b@north.example');
  await clickSave(page);
  await answer(page, 'Validation Warning', 'OK');
  // The message only has to exist in the document, since it needn't be visible while another field
  // has the attention.
  await page.getByText('The signature is too long').waitFor({ state: 'attached' });
  expect(await from.getAttribute('aria-invalid')).toBe('true');

  // a picture whose upload fails leaves the text; a refused save keeps the input and the stored picture
  await from.fill('Anna <A.Berg@North.example>');
  await signature.fill('Kind regards');
  await client.side('fault', { kind: 'error', code: 2001, match: { method: 'upload' } });
  await page.locator('.signatureBox input[type=file]').setInputFiles(PICTURE);
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => signature.locator('img').count()).toBe(0);
  await page.locator('.signatureBox input[type=file]').setInputFiles(PICTURE);
  // A source under /tmp/ marks a picture that is uploaded but not yet saved with the signature.
  await signature.locator('img[src*="/tmp/"]').waitFor();
  await client.side('fault', { kind: 'error', code: 2001, match: { method: 'Session.setSettings' } });
  await clickSave(page);
  await answer(page, 'Server error', 'OK');
  const images = async () => (await client.as('anna.berg', 'Session.getSignatureImageList')).list;
  // The refused save must not have replaced the old picture on the server.
  expect(JSON.stringify(await images())).toContain('north.png');

  // the way out asks, and the answer saves
  await goTo(page, '#mail');
  await expect
    .poll(async () => (await client.side('log', { method: 'Session.whoAmI' })).list.length)
    .toBeGreaterThan(1);
  await answer(page, 'Unsaved changes', 'Save');
  await list(page).waitFor();
  // The rest must be empty: the new picture has taken the place of the old one instead of being
  // added to it.
  const [image, ...more] = await images();
  // The stored signature refers to the picture by the second part of its id, not by its address:
  // with the id "a/b" it contains src="b". Once the settings are opened again, the editor shows
  // the picture's real address instead.
  expect([await stored('mailSignature'), more]).toEqual([
    expect.stringMatching(new RegExp(`Kind regards.*src="${image.id.split('/')[1]}"`)),
    [],
  ]);
  await page.getByRole('button', { name: /^(New Email|Compose)$/ }).click();
  const newMail = page.locator('.emailEditor').frameLocator('iframe').locator('body');
  await newMail.filter({ hasText: 'Kind regards' }).locator('img').waitFor();
  await page.locator('.emailEditor').getByRole('button', { name: 'Cancel', exact: true }).click();
  await goTo(page, '#settings');
  await signature.locator(`img[src="${image.url}"]`).waitFor();
  expect(await from.inputValue()).toBe('A.Berg@North.example');
  await shown(page).getByRole('radio', { name: 'Bottom' }).check();
  // Saving this choice reloads the page. The wait for the load has to start before the click, or
  // the event could pass unnoticed.
  await Promise.all([page.waitForEvent('load'), save(page, 'Email settings saved')]);
  await shown(page).getByRole('radio', { name: 'Bottom', checked: true }).waitFor();

  await open(page, /^Language/);
  await box(page, /Set your locales/).uncheck();
  // The options are labelled with a sample date in the current year, so the label has to be
  // computed: in 2031 it is "2031-06-14".
  await pick(page, 'Date format', `${new Date().getFullYear()}-06-14`);
  await pick(page, 'Time Zone', 'Asia/Tokyo');
  await Promise.all([page.waitForEvent('load'), save(page, 'Language & Region saved')]);

  // by keyboard: the reply with a period, in the new format
  await open(page, 'Out of Office');
  // Focus goes back one step and returns by Tab, so the first Space ticks this box. The remaining
  // keys go on to the period and choose its start date.
  await box(page, /Out of Office/).focus();
  // a blank right after the press on "Out of Office" would be meant for something else
  for (const key of ['Shift+Tab', 'Tab', 'Space', 'Tab', 'Space', 'Tab', 'ArrowDown', 'PageUp', 'Enter'])
    await page.keyboard.press(key);
  expect(await shown(page).getByRole('combobox', { name: 'Start Date' }).inputValue()).toMatch(/^\d{4}-\d\d-\d\d$/);
  await shown(page).getByRole('textbox').fill('');
  await clickSave(page);
  await answer(page, 'Validation Warning', 'OK');
  await shown(page).getByRole('textbox').fill('Back soon');
  await client.side('session', { user: 'anna.berg', do: 'expire' });
  // This dialog may already cover the page, and an ordinary click would then wait for a button it
  // can't reach. The click is therefore dispatched straight to the button.
  const relogin = page.getByRole('dialog', { name: 'Your session has expired' });
  // the change feed may notice it first
  await page.locator('.settingspanel:visible .settingsSaveBtn > button').dispatchEvent('click');
  await relogin.getByLabel('Password:').fill(client.password);
  // The password is typed but not sent yet, so the save must not have been reported. Enter then
  // logs in, and the waiting save goes through without another click.
  expect(await page.getByText('Out of Office settings saved').count()).toBe(0);
  await page.keyboard.press('Enter');
  await page.getByRole('status').getByText('Out of Office settings saved').waitFor();
  await goTo(page, '#mail');
  await answer(page, 'Would you like to disable it?', 'Disable');
  // Disabling keeps the text and the period. The offset +0900 is that of Asia/Tokyo, chosen above,
  // so the start date follows the saved region and not the browser's own zone.
  await expect
    .poll(async () => (await client.as('anna.berg', 'Session.getOutOfOffice')).settings)
    .toMatchObject({ isEnabled: false, text: 'Back soon', timeRangeStart: expect.stringMatching(/\+0900$/) });
  await page.goBack();
  await shown(page)
    .getByRole('checkbox', { name: /Out of Office/, checked: false })
    .waitFor();

  // Here loading fails instead of saving, so the panel has nothing to show and must offer another
  // try.
  await client.side('fault', { kind: 'error', code: 2001, match: { method: 'Integration.getIPhoneSyncFolderList' } });
  await open(page, 'Folders to Sync');
  await answer(page, 'Server error', 'OK');
  await shown(page).getByRole('button', { name: 'Try again' }).click();
  const calDav = shown(page).locator('.CalDAV');
  // The arrow key moves from this calendar to the next, and Space unticks that one. After the
  // reload "Site works" is the one found unticked.
  await calDav.getByRole('checkbox', { name: 'Studio' }).focus();
  for (const key of ['ArrowDown', 'Space']) await page.keyboard.press(key);
  await save(page, 'Sync Folders settings saved');
  await page.reload();
  await calDav.getByRole('checkbox', { name: 'Site works', checked: false }).waitFor();

  // The limit is set below what the mailbox holds, so that the page has an excess to report.
  await client.side('state', { user: 'anna.berg', quota: { itemLimit: 100 } });
  await open(page, 'My Quota');
  await shown(page)
    .getByText(/exceeded by/)
    .waitFor();

  // a look that the server refuses is taken back, and so is a logout that would lose a change
  const useOld = page.getByRole('checkbox', { name: 'Use old webmail' });
  await client.side('fault', { kind: 'error', code: 2001, match: { method: 'Session.setSettings' } });
  // A plain click is used because check would insist on the new state, which the refusal takes
  // back. The box starts ticked in the older look and unticked in the newer one.
  await useOld.click();
  await answer(page, 'Server error', 'OK');
  await expect.poll(() => useOld.isChecked()).toBe(look === 'older');
  await open(page, 'Email');
  await box(page, 'Request a read receipt').check();
  await page.locator('.userMenuButton').click();
  await page.getByRole('menuitem', { name: 'Logout' }).click();
  await answer(page, 'Unsaved changes', 'Save');
  await page.waitForURL(/login/);
  // The setting is read after the logout, so it proves that the change was saved before the
  // session ended.
  expect([await stored('readReceipt'), faults]).toEqual([true, []]);
});

test('Clara becomes a delegate and has the Inbox at once; without a notification service, notices are windows', async () => {
  const clara = await client.signIn('clara.novak');
  await list(clara).waitFor();
  const anna = await client.signIn('anna.berg', '#settings/delegation');
  // An init script runs only when a document loads, hence the reload. It applies to the whole
  // browser context, so the windows opened later have no Notification either.
  await anna.context().addInitScript('delete window.Notification');
  await anna.reload();
  const add = async (text: string) => {
    await shown(anna).getByRole('button', { name: 'Delegate', exact: true }).click();
    await anna.getByRole('combobox', { name: 'Search by name or email' }).fill(text);
    await anna.getByRole('option').filter({ hasText: text }).click();
  };
  await add('Tove');
  await answer(anna, 'is currently set', 'OK');
  await add('Clara');
  await shown(anna)
    .locator('.person', { hasText: 'calendar' })
    .filter({ hasText: 'Clara' })
    .getByRole('checkbox')
    .check();
  await shown(anna).getByRole('button', { name: 'Delegate', exact: true }).click(); // and names nobody
  await box(anna, 'Clara Novák').check();
  await client.side('fault', { kind: 'error', code: 2001, match: { method: 'Delegation.set' } });
  await clickSave(anna);
  await answer(anna, 'Server error', 'OK');
  expect(await anna.getByText('Delegation settings saved').count()).toBe(0);
  await save(anna, 'Delegation settings saved');
  const { list: delegates } = await client.as('anna.berg', 'Delegation.get');
  // The list is compared in order and in full, so a delegate too many or too few fails here as
  // well as a wrong Inbox right.
  expect(delegates.map(({ isInboxRW }: { isInboxRW: boolean }) => isInboxRW)).toEqual([true, false, true]);
  // Save was pressed twice, but the attempt that was refused must not have led to a second call.
  expect((await client.side('log', { method: 'Delegation.setInbound' })).list).toHaveLength(1);

  await goTo(clara, '#settings/delegation');
  await shown(clara).getByText('Anna Berg').last().click();
  await save(clara, 'Delegation settings saved');
  await goTo(clara, '#mail');
  // Clara's page has been open since before she became a delegate, and the folder has to appear
  // without a reload.
  await folder(clara, 'Anna Berg').waitFor();
  await clara.getByRole('button', { name: 'New Email' }).click();
  await clara.locator('.emailEditor').getByRole('combobox', { name: 'From' }).click();
  await clara.getByRole('option', { name: /anna\.berg@/ }).waitFor();

  await open(anna, 'Notifications');
  const popUpOf = async (cause: () => Promise<unknown>) => {
    // A window whose address contains "popupdetection" is no notice and is passed over; otherwise
    // it could be taken for the expected one.
    const isNotice = (opened: Page) => !opened.url().includes('popupdetection');
    const [popUp] = await Promise.all([anna.waitForEvent('popup', isNotice), cause()]);
    return popUp;
  };
  const testButton = anna.getByRole('button', { name: 'Test Notification' });
  await testButton.waitFor();
  const testNotice = await popUpOf(() => testButton.click());
  await testNotice.getByText('Notifications test').waitFor();
  await Promise.all([
    testNotice.waitForEvent('close'),
    testNotice.getByRole('button', { name: 'Close' }).dispatchEvent('click').catch(isClosed),
  ]);

  await client.side('fault', { kind: 'error', code: 2001, match: { method: 'Session.setSettings' } });
  await box(anna, 'Notify me about new emails').click();
  await answer(anna, 'Server error', 'OK');
  // The click would have turned notices off. After the refusal the box must be ticked again, and
  // the mail delivered next must still be announced.
  await shown(anna).getByRole('checkbox', { name: 'Notify me about new emails', checked: true }).waitFor();
  const notice = await popUpOf(() =>
    client.side('deliver', { to: 'anna.berg', mail: { subject: '<b>Keys</b>', from: { address: 'x@south.example' } } }),
  );
  // The subject is displayed with its tags as plain characters, both in the notice and in the mail
  // window.
  await notice.getByText('<b>Keys</b>').waitFor();
  // The popup event is awaited on Anna's page, so the mail has to be opened from there and not by
  // the notice, which may close during the click.
  const mail = await popUpOf(() => notice.getByRole('button', { name: 'Show' }).dispatchEvent('click').catch(isClosed));
  await mail.locator('.emailPreview').getByText('<b>Keys</b>').waitFor();
});

/** A click that closes its own window may end before it is confirmed. */
function isClosed(error: Error): void {
  // Only an error that speaks of something closed is swallowed; others are thrown again, so a
  // button that can't be found still fails the test.
  if (!error.message.includes('closed')) throw error;
}
