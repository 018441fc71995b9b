/*
 * Shares folders between two signed-in users and deletes mail under injected faults, checking what
 * the page shows and, through direct API calls, what the server has stored. A test first arms a
 * fault through client.side and then acts, because the fault has to be waiting when the click
 * sends its request. Faults given with times: 0 stay in force, while those from failOnce are used
 * up by one request, so the same step can be repeated and succeed. The last test swaps the JSON
 * answers for an HTML page and looks for traces of it having run or loaded something.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';
import { folder, folderId, list, mailsIn, rowsSeen, TALL, unfold } from './mailbox.ts';

const client = await useClient();

const DRAFT = folderId('rd-draft');
/**
 * The exact match keeps a short name such as "OK" from also hitting a longer label that contains
 * it, which would make the locator ambiguous.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const failOnce = (method: string, fault: object) => client.side('fault', { ...fault, match: { method } });

/**
 * Asks the server itself, so a page that merely looks right doesn't pass. Each entry becomes "who
 * access", for example "Ben Ortiz FAccessReadWrite"; an empty display name falls back to the
 * principal's type, which gives "ptAnonymous FAccessReadOnly" for public access. The order is that
 * of the server's answer.
 */
async function rightsOn(id: string): Promise<string[]> {
  const { permissions } = await client.as('anna.berg', 'Folders.getPermissions', { folderId: id });
  return permissions.map((one: { access: string; principal: { displayName: string; type: string } }) =>
    [one.principal.displayName || one.principal.type, one.access].join(' '),
  );
}

async function openSharing(page: Page, name: string): Promise<void> {
  await folder(page, name).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Sharing' }).click();
}

/** By keys, from the button that has the focus when the dialog opens. */
async function add(page: Page, typed: string, suggestion: string): Promise<void> {
  // Keys go to whatever has the focus, so typing before the dialog has loaded would reach the page
  // behind it.
  await page.locator('.sharingDialog:not(.unloaded)').waitFor();
  await page.keyboard.press('Enter');
  await page.keyboard.type(typed);
  // The second Enter takes the suggestion, so it must not be pressed before the list has the
  // wanted name.
  await page.locator('.suggestions').getByRole('option', { name: suggestion }).waitFor();
  await page.keyboard.press('Enter');
}

test.each([
  ['newer', 3],
  ['older', 2],
])('in the %s look Anna shares, Ben subscribes, and nothing is lost on the way', async (look, webmailVersion) => {
  // Stored before either user signs in, so that both pages start in the look under test.
  for (const user of ['anna.berg', 'ben.ortiz'])
    await client.as(user, 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
  const [anna, ben] = await Promise.all([client.signIn('anna.berg', '', TALL), client.signIn('ben.ortiz', '', TALL)]);
  const dialog = anna.getByRole('dialog', { name: 'Share R&D <draft> with:' });
  // In the older look Save opens a menu that asks for the scope; in the newer one the button saves
  // directly.
  const save = async () => {
    await button(anna, 'Save').press('Enter');
    if (look === 'older') await anna.getByRole('menuitem', { name: 'Only for this folder' }).press('Enter');
  };

  // rights that were never shown aren't replaced
  await failOnce('Folders.getPermissions', { kind: 'error', code: 1000 });
  await openSharing(anna, 'R&D <draft>');
  await button(anna, 'OK').click();
  // The rights failed to load, so Save must stay disabled: saving now would replace a list on the
  // server that the user has never seen.
  expect(await button(anna, 'Save').getAttribute('aria-disabled')).toBe('true');
  await anna.keyboard.press('Escape');

  await openSharing(anna, 'R&D <draft>');
  await add(anna, 'ben', 'Ben Ortiz');
  // ArrowRight moves the choice from Reader to Editor, which the server later reports as
  // FAccessReadWrite.
  await dialog.getByRole('radio', { name: 'Reader' }).press('ArrowRight');
  await failOnce('Folders.setPermissions', { kind: 'error', code: 1000 });
  await save();
  await button(anna, 'OK').click();
  // The refused write must leave the choice in the dialog, so the next save() can send it again
  // without any new input.
  expect(await dialog.getByRole('radio', { name: 'Editor' }).isChecked()).toBe(true);
  await save();
  await anna.getByText('Share settings were saved successfully.').waitFor();
  await folder(anna, 'R&D <draft>').getByRole('img', { name: 'Shared' }).waitFor();
  expect(await rightsOn(DRAFT)).toEqual(['Ben Ortiz FAccessReadWrite']);

  // the header comes by itself, and Enter on it opens the dialog
  await folder(ben, 'SHARED FOLDERS').waitFor();
  await folder(ben, 'Press').waitFor();
  await ben.getByRole('tree').focus();
  // The keys count rows from the bottom: End goes to the last one and two ArrowUps to the third
  // from last, which has to be the header. That is why the rows are waited for first.
  for (const key of ['End', 'ArrowUp', 'ArrowUp', 'Enter']) await ben.keyboard.press(key);
  await button(ben, 'Anna Berg').press('Enter');
  await ben.getByRole('switch', { name: 'R&D <draft>' }).press('Space');
  await failOnce('Folders.setSubscriptionList', { kind: 'drop' });
  await ben.keyboard.press('Enter');
  await button(ben, 'OK').click();
  // The connection was dropped during the save; the switch has to keep its state so that Save can
  // simply be pressed again.
  expect(await ben.getByRole('switch', { name: 'R&D <draft>' }).isChecked()).toBe(true);
  await button(ben, 'Save').click();
  await unfold(folder(ben, 'Anna Berg'));
  await folder(ben, 'R&D <draft>').click();
  await list(ben).getByRole('option').first().waitFor();

  // an answer that comes after Cancel still counts
  await openSharing(anna, 'R&D <draft>');
  await anna.getByRole('button', { name: /^Remove / }).click();
  await failOnce('Folders.setPermissions', { kind: 'hold' });
  await save();
  // The write takes effect while its answer is held back, so the server's list is already empty
  // before the dialog is closed and the answer released.
  await expect.poll(() => rightsOn(DRAFT)).toEqual([]);
  await anna.keyboard.press('Escape');
  await dialog.waitFor({ state: 'hidden' });
  await client.side('fault', { kind: 'release' });
  await folder(anna, 'R&D <draft>').getByRole('img', { name: 'Shared' }).waitFor({ state: 'hidden' });
  await folder(ben, 'R&D <draft>').waitFor({ state: 'hidden' });

  for (const page of [anna, ben]) await page.goto(`${client.origin}/webmail/#calendar`);
  await openSharing(anna, 'Deadlines');
  await add(anna, 'public', 'Public access');
  expect(await anna.locator('.publicLink').inputValue()).toBe(
    `${client.origin}/ical/anna.berg@north.example/Deadlines`,
  );
  await add(anna, 'ben', 'Ben Ortiz');
  await button(anna, 'Save').click();
  // No radio was touched this time, so both entries have read-only access, in the order in which
  // they were added.
  await expect
    .poll(() => rightsOn(folderId('unchecked')))
    .toEqual(['ptAnonymous FAccessReadOnly', 'Ben Ortiz FAccessReadOnly']);
  await folder(ben, 'PEOPLE').waitFor();
  await rowsSeen(ben);
  await folder(ben, 'PEOPLE').getByTitle('Show more calendars').click();
  await ben.getByRole('switch', { name: 'Anna Berg, Deadlines' }).click();
  await button(ben, 'Save').click();
  await ben.getByRole('treeitem', { name: /Deadlines.*Read-only/ }).waitFor();
});

test("with a colleague's server down, a delete over both mailboxes removes the own mail and brings the other back", async () => {
  await client.side('state', { constants: { IS_MULTI_SERVER: true } });
  await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion: 2 } } });
  const sketches = folderId('sketches', 'ben.ortiz');
  const displayableParts = [{ contentType: 'ctTextPlain', content: 'Hello' }];
  // the search opens the newest by itself, and opening the colleague's would raise the error too early
  const subjects = { [sketches]: 'Quokka at Ben’s', [folderId('inbox')]: 'Quokka at home' };
  // Object.entries keeps the insertion order of such keys, so the colleague's mail is created
  // first and the own one is the newest.
  for (const [id, subject] of Object.entries(subjects)) {
    await client.as('anna.berg', 'Mails.create', { mails: [{ folderId: id, subject, displayableParts }] });
  }
  const page = await client.signIn('anna.berg', '', TALL);
  await folder(page, 'Ben Ortiz').waitFor();
  await page.getByRole('search').locator('input').pressSequentially('quokka');
  await page.locator('.searchHints').getByRole('option').first().waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('search').getByRole('button', { name: 'Inbox' }).click();
  await page.getByRole('menuitemradio', { name: 'All Folders' }).click();
  const rows = list(page).getByRole('option');
  await expect.poll(() => rows.count()).toBe(2);

  // Armed after the search, which needs both mailboxes. The match on the target user leaves
  // requests for Anna's own mailbox working.
  await client.side('fault', { kind: 'maintenance', times: 0, match: { targetUser: 'ben.ortiz@north.example' } });
  await rows.filter({ hasText: 'at home' }).click();
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await page.getByText('Server is undergoing maintenance').first().waitFor();
  await expect.poll(() => rows.locator('.subject').allTextContents()).toContain('Quokka at Ben’s');
  const left = async (id: string) => (await mailsIn(client, id)).some(({ subject }) => subject.startsWith('Quokka'));
  // The results follow the order of the ids: nothing left in the inbox, the mail still there in
  // the colleague's folder.
  await expect.poll(() => Promise.all([folderId('inbox'), sketches].map(left))).toEqual([false, true]);
});

// The last column is the API method that a deletion uses: Mails.move in the own mailbox,
// Mails.delegateMove in a colleague's. The faults below must match the right one or they never
// strike.
test.each([
  ['an own', 'anna.berg', 'nothing', 'Empty', 'Mails.move'],
  ["a colleague's", 'empty', 'inbox', 'Inbox', 'Mails.delegateMove'],
])('in %s folder one deletion after another removes just what was meant', async (_, owner, segment, name, move) => {
  const [open, trash] = [folderId(segment, owner), folderId('deleted', owner)];
  const permissions = [{ access: 'FAccessAdmin', principal: { id: 'anna.berg', type: 'ptUser' } }];
  await client.as('empty', 'Folders.setPermissions', {
    folderId: folderId('root', 'empty'),
    permissions,
    recursive: true,
  });
  const folderIds = ['inbox', 'deleted'].map((one) => folderId(one, 'empty'));
  await client.as('anna.berg', 'Folders.setSubscriptionList', { folderIds });
  // The trash is compared as a whole at the end, so it has to start out empty.
  await client.as('anna.berg', 'Folders.clearToItemId', { itemId: trash });
  await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { pageSize: 4 } } });
  // Seven mails at four a page put No. 7 to No. 4 on the first page and No. 3 to No. 1 on the
  // second.
  for (let n = 1; n <= 7; n++) await client.side('deliver', { to: owner, folder: open, mail: { subject: `No. ${n}` } });
  // the change notices would take away the rows of which the answers are late
  await client.side('fault', { kind: 'never', times: 0, match: { method: 'Changes.get' } });
  const page = await client.signIn('anna.berg', '', TALL);
  await unfold(folder(page, 'Nora Hall'));

  const rows = list(page).getByRole('option');
  const selected = (subject: string) => list(page).locator('[aria-selected=true]', { hasText: subject }).waitFor();
  const subjects = async (id: string) => (await mailsIn(client, id)).map(({ subject }) => subject);
  // The rows are polled because the page may lag behind; the server is then read once and must
  // already agree.
  const expectLeft = async (id: string, ...left: string[]) => {
    await expect.poll(() => rows.locator('.subject').allTextContents()).toEqual(left);
    expect(await subjects(id)).toEqual(left);
  };

  await folder(page, name).last().click();
  await button(page, 'Next page').click();
  await rows.filter({ hasText: 'No. 1' }).click();
  await failOnce(move, { kind: 'error', code: 2001 });
  await list(page).press('Delete');
  await button(page, 'OK').click();
  // After the refused move the mail has to be back and selected, so that the next Delete hits it
  // again.
  await selected('No. 1');

  // With the answers held, the next deletions start before the earlier ones are confirmed. The
  // selection must still move on from No. 1 to No. 2 and No. 3.
  await client.side('fault', { kind: 'hold', times: 0, match: { method: move } });
  await list(page).press('Delete');
  await selected('No. 2');
  await list(page).press('Delete');
  await selected('No. 3');
  await list(page).press('Delete');
  // The server has done the three moves, 7 - 3 = 4, though the page has no answer yet. After the
  // release the emptied second page must give way to the first.
  await expect.poll(() => subjects(open)).toHaveLength(4);
  await client.side('fault', { kind: 'release' });
  await expectLeft(open, 'No. 7', 'No. 6', 'No. 5', 'No. 4');

  // Both mailboxes have a folder of this name; the colleague's is the second in the tree.
  await folder(page, 'Trash')
    .nth(owner === 'empty' ? 1 : 0)
    .click();
  await rows.filter({ hasText: 'No. 2' }).click();
  await list(page).press('Delete');
  await expectLeft(trash, 'No. 3', 'No. 1');
});

test("a hostile page in the server's place opens one dialog, runs nothing and loads nothing", async () => {
  const page = await client.open('/webmail/login/');
  // The dialog's script loads during the sign-in, so the wait has to start before the form is
  // sent. The response arrives with its headers; finished() then waits for the body.
  const [dialogCode] = await Promise.all([
    page.waitForResponse(/ForeignHtmlDialog.*\.js/),
    client.fillIn(page, 'anna.berg'),
  ]);
  await dialogCode.finished();
  await list(page).getByRole('option').first().waitFor();
  const asked: string[] = [];
  page.on('request', (request) => request.url().includes('trap') && asked.push(request.url()));
  // Each element would leave a trace: scripts and onerror handlers set window.trap, and the
  // addresses with "trap" in them end up in asked.
  const body = `<title>Guest &lt;net></title><link rel=stylesheet href=/trap><script>window.trap = 1</script>
    <body background=/trap><h1 style="position:fixed;inset:0;background:url(/trap)">Welcome</h1><img src=/trap onerror="window.trap = 1">
    <img src=https://elsewhere.example/trap><iframe src=/trap></iframe><form action=/trap><input type=password></form>`;
  await page.route('**/api/jsonrpc/', (route) => route.fulfill({ contentType: 'text/html', body }));
  // dispatchEvent skips the checks of a real click, which would wait for as long as a dialog
  // covers the folder.
  await folder(page, 'Sent').dispatchEvent('mousedown'); // another request may have opened the dialog already

  const dialog = page.getByRole('dialog', { name: 'Unexpected response' });
  await dialog.getByText('Welcome').waitFor();
  expect(await page.locator('[role=dialog]:visible, [role=alertdialog]:visible').count()).toBe(1);
  expect([asked, await page.evaluate(() => 'trap' in window), await dialog.locator('input, iframe').count()]).toEqual([
    [],
    false,
    0,
  ]);
  // OK reloads the page, so the wait for the load event has to begin before the click.
  await Promise.all([page.waitForEvent('load'), button(page, 'OK').click()]);
});
