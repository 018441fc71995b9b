/*
 * Drives the search box in a real browser and judges it mainly by the list requests that leave the
 * page, so that text, bubbles, quick filter, panel fields and folder are seen to end up in one
 * condition. begin signs in and records those requests; last returns the newest, and soon polls
 * until it matches. Each test is one long session in which a step starts from the state the
 * previous one left, so steps can't be moved on their own.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { PATIENCE } from './client.ts';
import { useClient } from './journey.ts';
import { flag, folder, list, seen, TALL } from './mailbox.ts';

const client = await useClient();
/**
 * Requests and rendering lag behind the keys, so a value is read again and again until it matches
 * or PATIENCE runs out. A plain function such as last works as well as an async one.
 */
const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: PATIENCE });

/** Signs in, and notes each list request as "folder: condition". */
async function begin(webmailVersion: number) {
  await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
  const page = await client.signIn('anna.berg', '', TALL);
  // The click puts the later typing on the list rather than in the search field. The request
  // listener is added after it, so earlier requests don't count.
  await list(page).getByRole('option').first().click();
  const asked: string[] = [];
  page.on('request', (request) => {
    if (!/"Mails\.get(PageWithId)?"/.test(request.postData() ?? '')) return;
    // of several servers the user's own one is watched, which is told all folders by name
    if (request.headers()['target-user'] !== request.headers().from) return;
    const { folderIds, query } = request.postDataJSON().params;
    // One folder is noted by the last part of its id, more than one as "all". A folder id ending
    // in "/inbox" with the value "is:unread" gives "inbox: is:unread"; without a condition the
    // entry ends in a colon and a blank.
    asked.push(
      `${folderIds.length === 1 ? folderIds[0].split('/').pop() : 'all'}: ${query.conditions?.[0]?.value ?? ''}`,
    );
  });
  const box = page.getByRole('search');
  return { page, asked, box, field: box.locator('input'), last: () => asked.at(-1) };
}

const hint = (page: Page, name: string) => page.locator('.searchHints').getByRole('option', { name });
/** The keys go on there. */
const isInList = (page: Page) => list(page).evaluate((element) => element === document.activeElement);
const goTo = (page: Page, module: string) => page.goto(`${client.origin}/webmail/#${module}`);

test('newer look: text, bubble, quick filter and panel make one search, which a folder ends', async () => {
  const { asked, box, field, last, page } = await begin(3);
  const panel = page.locator('.mailFilterPanel');
  await page.keyboard.type('ben');
  await hint(page, 'ben.ortiz@north.example').click();
  // The typed "ben" must be gone once the hint is chosen; only the sender condition is left.
  const ben = 'sender:ben.ortiz@north.example';
  await soon(last).toBe(`inbox: ${ben}`);
  await page.keyboard.type('roof');
  await page.keyboard.press('Enter');
  await soon(async () => (await seen(page)).selected).toEqual([expect.stringMatching(/roof/i)]);
  await page.keyboard.press('Tab');
  expect(await isInList(page)).toBe(true);

  await page.getByRole('button', { name: 'Filter' }).click();
  await page.getByRole('menuitemcheckbox', { name: 'Unread' }).click();
  // The strings are compared whole, so the order counts as well: the quick filter comes first,
  // joined by AND, then the bubble and the text.
  await soon(last).toBe(`inbox: is:unread AND ${ben} all:roof`);

  await field.click();
  const size = panel.getByRole('textbox', { name: 'Number' });
  await size.fill('123456789');
  await soon(() => size.getAttribute('aria-invalid')).toBe('true');
  // The comma is taken as a decimal sign: "0,5" is accepted and asked for as size>0.5M, while the
  // nine digits before it were marked invalid.
  await size.fill('0,5');
  await soon(last).toBe(`inbox: is:unread AND size>0.5M AND ${ben} all:roof`);
  await panel.getByRole('combobox', { name: 'Select folder' }).click();
  await page.getByRole('option', { name: 'Projects', exact: true }).click();
  // Changing the folder in the panel drops the unread filter but keeps size, sender and text.
  await soon(last).toBe(`projects: size>0.5M AND ${ben} all:roof`);
  await page.keyboard.press('Escape');
  await panel.waitFor({ state: 'hidden' });

  // Counted before leaving mail, to show that coming back restores bubble and text without another
  // list request.
  const requests = asked.length;
  await goTo(page, 'notes');
  await soon(() => field.getAttribute('placeholder')).toMatch(/notes/i);
  expect(await field.inputValue()).toBe('');
  await goTo(page, 'mail');
  await box.getByText('Ben Ortiz').waitFor();
  expect([await field.inputValue(), asked.length]).toEqual(['roof', requests]);

  await folder(page, 'Inbox').click();
  // A click in the folder tree ends the search, yet the Inbox has its unread filter again.
  await soon(last).toBe('inbox: is:unread');
  await goTo(page, 'settings');
  await box.waitFor({ state: 'hidden' });
  await goTo(page, 'mail');
  await box.getByRole('button', { name: 'Search' }).click();
  expect([await field.inputValue(), await box.getByRole('group').count(), await size.inputValue()]).toEqual([
    '',
    0,
    '',
  ]);
});

test('older look: other folders, a refused search, markup, spam, and tasks', async () => {
  const { box, field, last, page } = await begin(2);
  const rows = async () => (await seen(page)).rows;
  // getByText finds this only when it is displayed as characters, so the test fails if the input
  // is turned into an image element.
  const markup = '<img src=x>';
  await field.fill(markup);
  await hint(page, `Search for "${markup}"`).waitFor();
  await hint(page, 'Subject').click();
  await box.getByText(markup).waitFor();
  await soon(rows).toEqual([]);
  await page.keyboard.press('Escape');
  await soon(rows).not.toEqual([]);

  await page.keyboard.type('roof');
  await page.keyboard.press('Enter');
  await box.getByRole('button', { name: 'Inbox' }).click();
  await page.getByRole('menuitemradio', { name: 'Sent' }).click();
  await soon(last).toMatch(/^sent.*: roof$/);
  // The fault set next matches list requests, so the search in Sent has to be over before it is
  // set.
  await soon(() => page.locator('.mailListView[aria-busy=true]').count()).toBe(0);
  await client.side('fault', { kind: 'error', code: 2001, match: { method: 'Mails.get' } });
  await box.getByRole('button', { name: 'Sent' }).click();
  await page.getByRole('menuitemradio', { name: 'All Folders' }).click();
  const ok = page.getByRole('button', { name: 'OK' });
  await ok.waitFor();
  // Requests are noted when they are sent, so the refused one is the last entry. The text stays in
  // the field, and Enter can repeat the search.
  expect([last(), await field.inputValue()]).toEqual(['all: roof', 'roof']);
  expect(await page.getByText('No messages').isVisible()).toBe(false);
  await ok.click();
  await field.press('Enter');
  await soon(rows).toContainEqual(expect.stringMatching(/roof/i));
  await flag(list(page).getByRole('option').first());
  expect(await isInList(page)).toBe(true);

  await folder(page, 'Spam').click();
  await soon(last).toMatch(/^junk.*: $/);
  await soon(rows).toContain('You own a castle');
  await field.fill('size>0K');
  // The wait for the response has to start before Enter is pressed, or a quick answer would be
  // missed. Only after the body has arrived and the list is no longer busy does an empty selection
  // prove anything.
  const [answered] = await Promise.all([
    page.waitForResponse((response) => response.request().postData()?.includes('size>0K') ?? false),
    field.press('Enter'),
  ]);
  await answered.finished();
  await soon(() => page.locator('.mailListView[aria-busy=true]').count()).toBe(0);
  expect(await seen(page)).toMatchObject({ rows: expect.arrayContaining([expect.any(String)]), selected: [] });

  await goTo(page, 'tasks');
  const tasks = page.getByRole('listbox', { name: 'Tasks' }).getByRole('option');
  await tasks.first().click();
  await page.keyboard.type('no such task');
  await page.keyboard.press('Enter');
  await soon(() => tasks.count()).toBe(0);
  await page.keyboard.press('Escape');
  await tasks.first().waitFor();
});
