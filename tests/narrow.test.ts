/*
 * Plays through the client in a phone-sized window and across the width at which the layout
 * changes. Tests move by `viaMenu`, by buttons found through `button` and by the browser's
 * history, and `expectScreen` checks that a screen has appeared and nothing sticks out of it.
 * Unsaved work is the recurring concern: drafts and half-filled forms must survive turning the
 * phone or a question left unanswered. The steps of a test follow one continuous visit, so each
 * starts on the screen where the one before ended.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { answer, composer, subject } from './composer.ts';
import { useClient } from './journey.ts';
import { folderId, list, mailsIn, PROJECTS } from './mailbox.ts';
import { overhanging, PHONE, slide, viaMenu, withFinger } from './phone.ts';

const client = await useClient();

/**
 * Hidden buttons are left out because one of the same name may exist on a screen that is not
 * showing; `exact` keeps "Back" from matching longer names.
 */
const button = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).first();
const turn = (page: Page, width: number, height: number) => page.setViewportSize({ width, height });

/** Waits for a screen, which must fit the window. */
async function expectScreen(page: Page, selector: string): Promise<void> {
  await page.locator(selector).filter({ visible: true }).first().waitFor();
  // Polled so that a screen still sliding or being laid out gets time to settle; `message` tells
  // which screen did not fit.
  await expect.poll(() => overhanging(page), { message: selector }).toEqual([]);
}

test('mail on a phone: only what is opened is read, a hold opens one menu, and turning it loses nothing', async () => {
  const unread = await mailsIn(client, PROJECTS);
  await client.as('anna.berg', 'Mails.set', { mails: unread.map(({ id }) => ({ id, isSeen: false })) });
  const page = await client.signIn('anna.berg', '', PHONE);
  const rows = list(page).getByRole('option');
  const scrolled = () => list(page).evaluate((element) => element.scrollTop);

  await slide(list(page), 250);
  expect(await scrolled()).toBeGreaterThan(100);
  await rows.nth(20).scrollIntoViewIfNeeded();
  // Noted after row 20 was brought into view, since that may scroll the list further. "Back" must
  // return to exactly this offset.
  const place = await scrolled();
  await rows.nth(20).tap();
  await expectScreen(page, '.emailPreview .header-subject');
  expect(await page.locator('.navigationBar').isVisible()).toBe(false);
  await button(page, 'Back').tap();
  await expect.poll(scrolled).toBe(place);

  await viaMenu(page, /^Folders$/, /^Projects/);
  // The row count shows that the list has changed to Projects; until then the positions below
  // would mean mails of the former folder.
  await expect.poll(() => rows.count()).toBe(unread.length);
  await withFinger(rows.nth(1), () => page.getByRole('menu').waitFor());
  // The list being still visible shows that the hold was not also taken as a tap, which would have
  // opened the mail.
  expect([await page.getByRole('menu').count(), await list(page).isVisible()]).toEqual([1, true]);
  await page.getByRole('menuitem', { name: 'Flag', exact: true }).tap();
  await rows.nth(2).tap();
  const marks = async () =>
    (await mailsIn(client, PROJECTS)).slice(0, 3).map(({ isFlagged, isSeen }) => [isSeen, isFlagged]);
  // Pairs are read state, then flag. Row 0 stays unread although the folder was opened, row 1 was
  // flagged through the menu without being read, and row 2 was tapped and so is read.
  await expect.poll(marks).toEqual([
    [false, false],
    [false, true],
    [true, false],
  ]);

  await button(page, 'Reply').tap();
  await subject(page).fill('From the train');
  await expectScreen(page, '.emailEditor');
  // The draft is open while the window becomes wide and then narrow again, so the editor has to
  // pass from one layout to the other and back with its content.
  await turn(page, 1100, 700);
  await composer(page).getByRole('button', { name: 'Send' }).waitFor();
  await page.getByRole('tree', { name: 'Folders' }).waitFor();
  await page.locator('.navigationBar .userMenuButton').waitFor();
  await turn(page, 360, 640);
  await page.locator('.mobileNavbar').getByRole('button', { name: 'Close' }).tap();
  // "Cancel" keeps the editor open, so the same draft can be sent next.
  await answer(page, 'Save draft?', 'Cancel');
  await page.locator('.mobileNavbar').getByRole('button', { name: 'Send' }).tap();
  // The newest sent mail carries the subject typed before both turns, which proves that the draft
  // was not replaced by an empty one.
  await expect.poll(async () => (await mailsIn(client, folderId('sent')))[0].subject).toBe('From the train');
  await button(page, 'Back').tap();
  await button(page, 'New Email').tap();
  await expectScreen(page, '.emailEditor');
});

test('on a phone the menu leads to every module, to alerts, settings and the way out', async () => {
  const page = await client.signIn('anna.berg', '', PHONE);
  const add = page.locator('.floatingAddButton');
  for (const name of ['Tasks', 'Notes', 'Contacts']) {
    // One name serves three times: as the menu entry, in lower case as the hash of the address,
    // and as the label of the list.
    await viaMenu(page, new RegExp(`^${name}$`));
    await page.waitForURL(new RegExp(`#${name.toLowerCase()}`));
    await page.getByRole('listbox', { name, exact: true }).getByRole('option').nth(1).tap();
    await expectScreen(page, '.previewPlace');
    expect(await add.isVisible()).toBe(false);
    await button(page, 'Back').tap();
    await add.tap();
    // In Contacts the add button opens a menu with two choices; in Tasks and Notes it leads
    // straight to the editor.
    if (name === 'Contacts') {
      await page.getByRole('menuitem', { name: 'New group' }).tap();
      await expectScreen(page, '.groupEdit');
      await button(page, 'Cancel').tap();
      await add.tap();
      await page.getByRole('menuitem', { name: 'New Contact' }).tap();
    }
    await expectScreen(page, '.editorPanelFormCt');
    await button(page, 'Cancel').tap();
  }

  await viaMenu(page, /^Calendar/);
  await page.locator('.mobileNavbarMinical').tap();
  await expectScreen(page, '.miniCalTooltip');
  await page.locator('.miniCalTooltip').getByText('15', { exact: true }).tap();
  await page.locator('.miniCalTooltip').waitFor({ state: 'hidden' });
  await page.locator('.navigationQuickSearch input').fill('roof');
  await page.locator('.calendarHints .details').first().tap();
  await page.locator('.calendarHints').waitFor({ state: 'hidden' });
  const news = page.locator('.openMobileMenuBtn.hasNews');
  // Delivered while the calendar is showing, so the menu button is the place where the news can be
  // noticed.
  await client.side('deliver', { to: 'anna.berg', mail: { subject: 'News' } });
  await news.waitFor();
  // Called without an entry, this leaves the menu open, and the steps up to the alerts work inside
  // it.
  await viaMenu(page);
  expect(await news.count()).toBe(0);
  // the menu was left further down, in another module
  expect(await page.locator('.mobileMenu .scrolls').evaluate((content) => content.scrollTop)).toBe(0);
  await page.locator('.mobileMenu').getByRole('checkbox', { name: 'Deadlines' }).tap();
  // Asks the server, as the ticked box alone would not show that the choice was stored.
  const isShown = async () =>
    (await client.as('anna.berg', 'Folders.get')).list.find(({ name }: { name: string }) => name === 'Deadlines')
      .checked;
  await expect.poll(isShown).toBe(true);
  await page.getByRole('button', { name: /^Alerts/ }).tap();
  await expectScreen(page, '.reminderPopup');
  await button(page, 'Back').tap();

  await page.locator('.mobileMenu').getByRole('button', { name: 'Settings' }).tap();
  await page.locator('.settingsEntry', { hasText: 'Out of Office' }).tap();
  await expectScreen(page, '.optionsPanel textarea');
  // Changes a setting without saving it, so that "Back" has something to ask about.
  await page.locator('.optionsPanel').getByRole('checkbox').first().tap();
  await button(page, 'Back').tap();
  await answer(page, 'Unsaved changes', 'Discard');
  // A locator is looked up anew at each use, so it can be made before the password page exists and
  // still finds the field after a return to that page.
  const typed = page.locator('.optionsPanel [type=password]').first();
  await page.locator('.settingsEntry', { hasText: 'Security' }).tap();
  await page.evaluate(() => (location.hash = 'settings/changePassword'));
  await typed.fill('half');
  await button(page, 'Back').tap();
  await page.getByRole('alertdialog').press('Escape'); // no answer to the question about it
  await page.locator('.settingsEntry', { hasText: 'Password Change' }).tap();
  // Escape answered neither way, so the half-typed password must still be there when the entry is
  // opened again.
  expect(await typed.inputValue()).toBe('half');
  await button(page, 'Back').tap();
  await answer(page, 'Unsaved changes', 'Discard');
  await viaMenu(page, /Profile/);
  await page.getByRole('menuitem', { name: 'Logout' }).tap();
  await page.locator('[name$=username]').waitFor();
});

test('"Back" on a phone closes what is open, asks for unsaved work, and then leads from module to module', async () => {
  const page = await client.signIn('anna.berg', '', PHONE);
  const back = () => page.evaluate(() => history.back());
  const hash = () => new URL(page.url()).hash;
  // Holds back the answer for a single mail, so that "Back" is pressed while the mail is still
  // loading.
  await client.side('fault', { kind: 'hold', match: { method: 'Mails.getById' } });
  await list(page).getByRole('option').nth(1).tap();
  await list(page).waitFor({ state: 'hidden' });
  await back();
  await button(page, 'New Email').waitFor();
  await client.side('fault', { kind: 'release' });
  await list(page).getByRole('option').first().tap();
  await button(page, 'Reply').tap();
  await subject(page).fill('Not yet');
  await back();
  await page.getByText('Save draft?').waitFor();
  // With the question open, going back closes just the question; the editor and its text stay, as
  // the subject shows.
  await back();
  await page.getByText('Save draft?').waitFor({ state: 'hidden' });
  expect(await subject(page).inputValue()).toBe('Not yet');
  await back();
  // Discarding leads one step back, to the mail that was being answered, and not at once to the
  // list.
  await answer(page, 'Save draft?', 'Discard');
  await button(page, 'Reply').waitFor();
  await back();
  await button(page, 'New Email').waitFor();

  await viaMenu(page, /^Calendar/);
  await button(page, 'New Event').tap();
  await page.locator('.calEditorWindow').waitFor();
  // Nothing was entered in the new event, so it closes without a question.
  await back();
  await page.locator('.calEditorWindow').waitFor({ state: 'hidden' });
  await viaMenu(page, 'Settings');
  for (const name of ['Out of Office', 'Language']) {
    await page.locator('.settingsEntry', { hasText: name }).tap();
    await button(page, 'Save').waitFor();
    await back();
    await page.locator('.settingsEntry', { hasText: name }).waitFor();
  }
  // The visit went from mail to calendar to settings, so the modules come in reverse. One step
  // back suffices for each, which means that the closed menus, editors and settings pages have
  // left no steps behind.
  for (const module of ['#calendar', '#mail']) {
    await back();
    await expect.poll(hash).toBe(module);
  }
});

test('a wide window fetches nothing of the narrow layout until it is narrowed', async () => {
  const page = await client.signIn('anna.berg');
  await list(page).getByRole('option').first().waitFor();
  // Joins the addresses of all resources the page has recorded so far, so one pattern can tell
  // whether a part of the client was loaded.
  const fetched = () =>
    page.evaluate(() =>
      performance
        .getEntriesByType('resource')
        .map(({ name }) => name)
        .join(),
    );
  expect(await fetched()).not.toMatch(/NarrowLayout|startTouch|openDialogs/);
  // The expected value follows the arguments the server was started with: this part must be
  // fetched with the switch and must be absent without it.
  expect((await fetched()).includes('MultiServer')).toBe(/--multi-server/.test(process.env.QUORVEL_SERVER_ARGS ?? ''));
  // 768 pixels is the widest narrow window; one pixel more, below, has to bring the wide layout
  // back.
  await turn(page, 768, 700);
  await button(page, 'Menu').waitFor();
  expect(await fetched()).toMatch(/NarrowLayout/);
  await turn(page, 769, 700);
  await page.locator('.sidenav').waitFor();
});
