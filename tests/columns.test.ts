/*
 * Takes Anna through the mail list of the Projects folder in two journeys: one with the preview at
 * the bottom, where columns are moved, resized, hidden and sorted before a slide show opens, and
 * one without a preview. Settings are written before the sign-in, so that the page starts with
 * them. What the page shows is compared with what the server holds, mostly by polling, because
 * changes reach both with a delay.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { findViolations } from './axe.ts';
import { useClient } from './journey.ts';
import { expectInStep, flag, folder, list, mailsIn, PROJECTS, seen } from './mailbox.ts';

const ANNA = 'anna.berg';
const client = await useClient();

const choose = (webmail: object) => client.as(ANNA, 'Session.setSettings', { settings: { webmail } });
const header = (page: Page, name: string) => page.locator('.gridHeaderCell').filter({ hasText: name });
/** The names of the text columns from left to right. */
const headers = async (page: Page) =>
  (await page.locator('.gridHeaderCell:not(.onlyIconColumn)').allInnerTexts()).map((text) => text.trim()).join(' ');
/**
 * Gives undefined for a header without a box, so a comparison of two widths means something only
 * while the column is shown.
 */
const widthOf = async (page: Page, name: string) => (await header(page, name).boundingBox())?.width;

test('columns sort, hide for one folder and keep their layout; the pictures of a mail show one by one', async () => {
  await choose({ emailPreviewPlace: 'bottom', mailFoldersSort: [], selectFirstEmail: false });
  const page = await client.signIn(ANNA);
  const rows = list(page).getByRole('option');
  await folder(page, 'Sent').click();
  await expect.poll(() => headers(page)).toBe('To Subject Sent Size');
  await folder(page, 'Projects').first().click();
  await expectInStep(client, page, PROJECTS, 'Projects');
  expect(await headers(page)).toBe('From Subject Received Size');

  // a new mail leaves the focus where it is
  await header(page, 'Size').getByRole('button').focus();
  // The focus must survive this arrival, since the key presses below go to whatever has it, which
  // should still be the Size header.
  await client.side('deliver', { to: ANNA, kind: 'eightPictures', folder: PROJECTS });
  await expectInStep(client, page, PROJECTS, 'Projects');
  // Columns with only an icon aren't in `headers`, so this first step leaves the names as they
  // were, and the second one takes Size past Received.
  await page.keyboard.press('Control+ArrowLeft'); // past the attachments
  await page.keyboard.press('Control+ArrowLeft');
  await expect.poll(() => headers(page)).toBe('From Subject Size Received');

  await header(page, 'Subject').getByRole('button').press('Shift+ArrowRight');
  // Read after the key has changed it: the same width has to come back after the reload.
  const width = await widthOf(page, 'Subject');
  await page.getByRole('separator', { name: 'Size of the list' }).press('ArrowUp');
  await header(page, 'From').click({ button: 'right' });
  // Hides the column while Projects is open. After the reload Inbox still has Received, and both
  // folders keep Size in its new place.
  await page.getByRole('menuitemcheckbox', { name: 'Received' }).click();
  await page.keyboard.press('Escape');
  await page.getByTitle('Sort by status').click();
  await expect.poll(async () => (await seen(page)).rows[0]).toMatch(/^\*/);
  await page.getByTitle('Sort by status').click();
  await expect.poll(async () => (await seen(page)).rows.at(-1)).toMatch(/^\*/);
  // Waits until the server has the sort order, because a reload before that could lose it.
  await expect
    .poll(async () => JSON.stringify(await client.as(ANNA, 'Session.getSettings', { query: [['webmail']] })))
    .toMatch(/"columnName":"isSeen","direction":"Asc"/);

  await page.reload();
  await folder(page, 'Inbox').first().click();
  await expect.poll(() => headers(page)).toBe('From Subject Size Received');
  await folder(page, 'Projects').first().click();
  await expect.poll(() => headers(page)).toBe('From Subject Size');
  expect(await widthOf(page, 'Subject')).toBe(width);
  expect(await page.getByTitle('Sort by status').locator('.arrowUp').count()).toBe(1);
  expect(await findViolations(page.locator('.mailList'))).toEqual([]);

  await rows.filter({ hasText: 'Eight pictures' }).click();
  const link = page.getByRole('button', { name: 'View slide show (7)' });
  await link.press('Enter'); // who uses the mouse goes on in the list
  const show = page.getByRole('dialog', { name: 'Slide show' });
  // Rounded, because a scaled picture can have a fraction of a pixel; a picture without a box
  // counts as 0 by 0.
  const sizeOf = async (name: string) => {
    const box = await show.getByRole('img', { name }).boundingBox();
    return [box?.width, box?.height].map((length) => Math.round(length ?? 0));
  };
  await show.getByRole('img', { name: 'harbour.jpg' }).waitFor();
  expect(await findViolations(show)).toEqual([]);
  // The order is that of the pictures in the show, one ArrowDown apart. In the window of 1280 by
  // 800, the upright one takes the full height, the wide one the full width, and the tiny one
  // isn't blown up to either.
  for (const [name, ...size] of [
    ['upright.png', 400, 800],
    ['very wide.png', 1280, 183],
    ['tiny.png', 32, 24],
  ] as const) {
    await page.keyboard.press('ArrowDown');
    expect(await sizeOf(name)).toEqual(size);
  }
  // Must not reach the list behind the show: the mail is still expected to be selected at the end.
  await page.keyboard.press('Delete');
  await page.mouse.click(900, 200);
  await show.getByText('Image failed to load').waitFor();
  // it plays on from a broken picture, and stops by itself at the last one
  await page.keyboard.press('Space');
  await show.getByRole('img', { name: 'park.jpg' }).waitFor();
  // The button is called Play again once the show has stopped.
  await show.getByRole('button', { name: 'Play' }).waitFor();
  await show.getByRole('button', { name: 'Full screen' }).press('Enter');
  await show.getByRole('button', { name: 'Exit full screen' }).waitFor();
  // One key has to end both the full screen and the show, and give the focus back to the button
  // that opened it.
  await page.keyboard.press('Escape');
  await show.waitFor({ state: 'detached' });
  expect(await page.evaluate(() => document.fullscreenElement === null)).toBe(true);
  expect(await link.evaluate((element) => element.contains(document.activeElement))).toBe(true);
  expect((await seen(page)).selected).toEqual(['Eight pictures for the entrance hall']);
});

test('without a reading pane a selection reads nothing, and commands, drags and answers work', async () => {
  // With a delay of 0, a mail that counted as read would be marked at once, so a wrong mark can't
  // hide behind a timer.
  await choose({ emailPreviewPlace: 'hidden', selectFirstEmail: false, mailMarkAsRead: true, mailMarkAsReadDelay: 0 });
  const mails = await mailsIn(client, PROJECTS);
  // A known start for `marks`: six mails give '------'.
  await client.as(ANNA, 'Mails.set', { mails: mails.map(({ id }) => ({ id, isSeen: false, isFlagged: false })) });
  const page = await client.signIn(ANNA);
  const loads: string[] = [];
  // Collects requests for complete mails from here on; the list stays empty if a selection loads
  // nothing.
  page.on('request', (request) => request.postData()?.includes('Mails.getById') && loads.push(request.url()));
  const rows = list(page).getByRole('option');
  // One letter for each mail in the folder's order, with read going before flagged: a mail that is
  // both shows as 'r'.
  const marks = async () =>
    (await mailsIn(client, PROJECTS)).map((mail) => (mail.isSeen ? 'r' : mail.isFlagged ? 'f' : '-')).join('');
  await folder(page, 'Projects').first().click();
  await expectInStep(client, page, PROJECTS, 'Projects');

  await rows.nth(0).click();
  await flag(rows.nth(1));
  await rows.nth(2).getByTitle('Mark as Read').click();
  // The first mail was selected and stays unread, the second is flagged, the third marked as read
  // by its own button.
  await expect.poll(marks).toBe('-fr---');
  expect([loads, (await seen(page)).selected]).toEqual([[], [mails[0].subject]]);

  // Takes away the fifth of '-fr---', which leaves '-fr--'; deleting the first then leaves 'fr--'.
  await rows.nth(4).dragTo(folder(page, 'Empty'), { steps: 5 });
  await expect.poll(marks).toBe('-fr--');
  await rows.nth(0).click();
  await page.keyboard.press('Delete');
  await expect.poll(marks).toBe('fr--');
  // The stripes must follow the place in the list, not the mail: after two rows have gone, they
  // still alternate from the top.
  const striped = () => rows.evaluateAll((all) => all.map((row) => row.classList.contains('stripe')));
  await expect.poll(striped).toEqual([false, true, false, true]);

  await rows.nth(1).click();
  await page.keyboard.press('Control+e');
  await page.getByRole('button', { name: 'Send', exact: true }).waitFor();
  expect(await list(page).isVisible()).toBe(false);
});
