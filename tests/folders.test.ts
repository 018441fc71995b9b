/*
 * Works in the folder tree with one or two signed-in users and checks that it follows the server:
 * changes made by others arrive, refused ones leave no trace, and selection and half-typed names
 * survive. Rows are found by their exact folder name. The newer look asks for names in a dialog,
 * the older one in the row itself, so `inOlderLook` has to run before the user signs in.
 */
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';
import { rowsSeen } from './mailbox.ts';

const client = await useClient();

const tree = (page: Page) => page.getByRole('tree', { name: 'Folders' }).first();
const row = (page: Page, name: string): Locator =>
  tree(page)
    .getByRole('treeitem')
    .filter({ has: page.locator('.folderName').getByText(name, { exact: true }) });
const names = (page: Page) => tree(page).getByRole('treeitem').locator('.folderName').allTextContents();

/** The folders of others come after the user's own. */
async function allNames(page: Page): Promise<string[]> {
  // Without this wait the list could be read before the common folders are in it, and a later
  // comparison would fail.
  await row(page, 'Press').waitFor();
  return names(page);
}

/** Shows all folders at once. */
const TALL = { viewport: { width: 1280, height: 1600 } };
const isSelected = async (page: Page, name: string) => (await row(page, name).getAttribute('aria-selected')) === 'true';

/** Lets a user work in the older look, where names are typed in their rows. */
const inOlderLook = (user: string) =>
  client.as(user, 'Session.setSettings', { settings: { webmail: { webmailVersion: 2 } } });
/**
 * Counts the calls so far; a test compares two counts to learn that the folders have been read
 * again.
 */
const loads = async () => (await client.side('log', { method: 'Folders.getPublic' })).list.length;

async function press(page: Page, folder: string, button?: 'right'): Promise<void> {
  await row(page, folder).waitFor();
  await rowsSeen(page);
  await row(page, folder).click({ button });
}

/** Opens the menu of a folder and chooses an entry. */
async function choose(page: Page, folder: string, entry: string): Promise<void> {
  await press(page, folder, 'right');
  await page.getByRole('menuitem', { name: entry, exact: true }).click();
}

test('two people see what the other does with common folders, and keep their own place', async () => {
  await inOlderLook('ben.ortiz');
  const [anna, ben] = await Promise.all([client.signIn('anna.berg'), client.signIn('ben.ortiz')]);
  // Ben's place, which must still be selected when the test ends.
  await press(ben, 'Press');

  await choose(anna, 'Public Folders', 'New Folder');
  await anna.getByLabel('New Folder Name').fill('Exhibition');
  await anna.keyboard.press('Enter');
  await row(ben, 'Exhibition').waitFor();

  // the name that Ben is typing outlives what comes meanwhile
  await choose(ben, 'Projects', 'Rename');
  await ben.keyboard.type('Plans');
  // Taken before Anna's rename, so that a higher count proves a new reading of the folders while
  // Ben's name is still being typed. Only then does he press Enter.
  const before = await loads();
  await choose(anna, 'Exhibition', 'Rename');
  await anna.getByLabel('Folder Name').fill('Open day');
  await anna.keyboard.press('Enter');
  await expect.poll(loads, { timeout: 10_000 }).toBeGreaterThan(before);
  await ben.keyboard.press('Enter');
  await row(ben, 'Open day').waitFor();
  await row(ben, 'Plans').waitFor();

  const { list } = await client.as('anna.berg', 'Folders.getPublic');
  const folder = list.find(({ name }: { name: string }) => name === 'Press').id;
  await client.side('deliver', { to: 'anna.berg', mail: { subject: 'Review' }, count: 3, folder });
  // Asks only that the count is in the document, not that it can be seen.
  await row(ben, 'Press').getByText('3', { exact: true }).waitFor({ state: 'attached' });
  await choose(anna, 'Press', 'Mark All as Read');
  await row(ben, 'Press').locator('.messageCount').waitFor({ state: 'detached' });

  await choose(anna, 'Open day', 'Delete');
  await anna.getByRole('button', { name: 'Delete' }).click();
  await row(ben, 'Open day').waitFor({ state: 'detached' });
  // Deleting another folder must not move Ben's selection.
  expect(await isSelected(ben, 'Press')).toBe(true);
});

test('what the server refuses leaves the folders as they were, and the typed name in its field', async () => {
  const page = await client.signIn('anna.berg', '', TALL);
  const before = await allNames(page);
  await row(page, 'Folders').locator('.addIcon').click();
  const field = page.getByLabel('New Folder Name');
  await field.fill('Newsletters');
  await page.keyboard.press('Enter');
  await page.getByRole('alert').getByText('already exists').waitFor();
  // The refused name stays in the field for correction, and the tree has gained no row.
  expect([await field.inputValue(), await names(page)]).toEqual(['Newsletters', before]);

  // an answer that never came may hide a folder that was made
  await client.side('fault', { kind: 'lost', match: { method: 'Folders.create' } });
  await field.fill('Letters');
  await page.keyboard.press('Enter');
  // The folder was made but its answer was lost. The row must appear all the same, while the
  // dialog stays open with the name because it never heard of success.
  await row(page, 'Letters').waitFor();
  expect(await field.inputValue()).toBe('Letters');
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
});

test('a refused name in its row can be mended there, by keyboard alone', async () => {
  await inOlderLook('anna.berg');
  const page = await client.signIn('anna.berg', '', TALL);
  const before = await allNames(page);
  await tree(page).focus();
  // Walks down row by row, so a folder named "Empty" has to lie below the starting point.
  while (!(await tree(page).locator('.focused .folderName').getByText('Empty').count()))
    await page.keyboard.press('ArrowDown');
  await page.keyboard.press('F2');
  // Typing right after F2 replaces the old name, which is why the field later holds "Newsletters"
  // alone.
  await page.keyboard.type('Newsletters');
  await page.keyboard.press('Enter');
  await page.getByRole('alertdialog', { name: 'Invalid folder name' }).waitFor();
  await page.keyboard.press('Enter');
  // Closing the alert must bring the focus back to the row's field, with the refused name still in
  // it. "End" then puts the caret behind it, and the added words make "Newsletters of old".
  expect(await page.locator('.folderEditor input:focus').inputValue()).toBe('Newsletters');
  await page.keyboard.press('End');
  await page.keyboard.type(' of old');
  await page.keyboard.press('Enter');
  await row(page, 'Newsletters of old').waitFor();
  await page.keyboard.press('Delete');
  await page.getByRole('alertdialog', { name: 'Delete folder' }).waitFor();
  // Moves to another button of the question, so that Enter confirms the deletion.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  await row(page, 'Newsletters of old').waitFor({ state: 'detached' });
  // The renamed folder was "Empty", so the tree is the former one without it, in the same order.
  expect(await names(page)).toEqual(before.filter((name) => name !== 'Empty'));
});

test('a dialog whose code does not come leaves the folders at work', async () => {
  const page = await client.signIn();
  // The code of the dialog is fetched on demand, so it must be cut off before the menu entry is
  // chosen.
  await page.route('**/resource/folderActions-*.js', (route) => route.abort());
  await choose(page, 'Sent', 'Copy All Messages');
  await page.getByRole('alertdialog', { name: 'Server is not responding' }).waitFor();
  await page.keyboard.press('Enter');
  // After the failed dialog a plain click must still select a folder.
  await row(page, 'Drafts').click();
  await expect.poll(() => isSelected(page, 'Drafts')).toBe(true);
});
