/*
 * Checks that the client shows its texts in the right language and has room for them. Before any
 * test runs, a temporary copy of the build gets marked texts for the languages in `CODES`, and the
 * client is started on that copy. A text in brackets has then come from a table, while one without
 * them has bypassed it, so no test needs to know a real translation. The first tests follow the
 * choice of language through logins, reloads and windows; the last one collects leftovers and cut
 * labels with functions that run inside the page.
 */
import { cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, expect, test } from 'vitest';
import { mark, writeMarked } from '../tools/texts/marked.ts';
import { collectProject, projectKeys } from '../tools/texts/project.ts';
import { useClient } from './journey.ts';

const CODES = ['cs', 'de', 'es', 'fr', 'hr', 'hu', 'it', 'ja', 'nl', 'pl', 'pt', 'ru', 'sk', 'sv', 'zh'];

/** A copy of the build in which every language has marked texts in place of its own. */
const build = mkdtempSync(join(tmpdir(), 'languages-'));
afterAll(() => rmSync(build, { recursive: true }));
// Where the filter refuses a folder, its contents are not copied either. The copy has to exist
// before the tables are written, as they replace files in it.
cpSync(process.env.QUORVEL_BUILD ?? 'dist', build, { recursive: true, filter: (path) => !path.endsWith('desktop') });
const keys = projectKeys(collectProject().texts);
for (const code of CODES) {
  // Two tables per language: the login page loads the small one, the client itself the other.
  const { login, main } = writeMarked(code, keys);
  writeFileSync(`${build}/client/translations/${code}.js`, main);
  writeFileSync(`${build}/client/translations/${code}_login.js`, login);
}
const client = await useClient('--client', `${build}/client`);

const language = (page: Page) => page.evaluate(() => document.documentElement.lang);
/**
 * The browser lists what the present document has loaded, so the list starts empty after a login
 * or reload. An address with "/translations/de_login.js" yields "/translations/de_login"; other
 * resources yield nothing.
 */
const tables = (page: Page) =>
  page.evaluate(() =>
    performance.getEntriesByType('resource').flatMap(({ name }) => /\/translations\/\w+/.exec(name)?.[0] ?? []),
  );
const inbox = (page: Page, name: string) => page.getByRole('treeitem').getByText(name, { exact: true });
const choose = (webmail: object) => client.as('anna.berg', 'Session.setSettings', { settings: { webmail } });

test('who has chosen no language gets that of the browser, in one table; English needs none', async () => {
  await choose({ lang: '', langExtension: '' });
  const page = await client.open('/webmail/login/', 'Austria', { locale: 'de-AT' });
  await page.getByLabel(mark('Username')).waitFor();
  // There is no table for "de-AT", so the region is dropped and the language alone decides.
  expect(await language(page)).toBe('de');
  // the client's own comes while the user types
  await expect.poll(() => tables(page)).toEqual(['/translations/de_login', '/translations/de']);
  await client.fillIn(page, 'anna.berg');
  await inbox(page, mark('Inbox')).waitFor();
  expect([await language(page), await tables(page)]).toEqual(['de', ['/translations/de']]);

  // The texts in the code are English already, so neither variant may load a table. The empty list
  // below checks that.
  await choose({ lang: 'en', langExtension: 'en-gb' });
  await page.reload();
  await inbox(page, 'Inbox').waitFor();
  expect([await language(page), await tables(page)]).toEqual(['en', []]);
});

test.each([
  ['newer', 3],
  ['older', 2],
])('a chosen language holds in every window of the %s look, and a missing table leaves English', async (_, version) => {
  await choose({ webmailVersion: version });
  const page = await client.signIn('anna.berg', '#settings/languageTimeOptions');
  const panel = page.locator('.settingspanel:visible');
  await panel.getByRole('combobox', { name: 'Language' }).click();
  expect(await page.getByRole('option').count()).toBe(17);
  await page.getByRole('option', { name: '日本語' }).click();
  // Saving reloads the page, and the wait has to begin before the click. The marked button
  // afterwards is the proof that the new table is in use.
  await Promise.all([page.waitForEvent('load'), panel.getByRole('button', { name: 'Save' }).click()]);
  await panel.getByRole('button', { name: mark('Save') }).waitFor();

  await page.evaluate(() => location.assign('#mail'));
  await inbox(page, mark('Inbox')).waitFor();
  const [opened] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('listbox').getByRole('option').first().dblclick(),
  ]);
  const [printout] = await Promise.all([
    opened.waitForEvent('popup'),
    opened
      .locator('.header-subject')
      .click({ button: 'right' })
      .then(() => opened.getByRole('menuitem', { name: mark('Print'), exact: true }).click()),
  ]);
  await printout.getByRole('heading').first().waitFor();
  expect(await Promise.all([page, opened, printout].map(language))).toEqual(['ja', 'ja', 'ja']);

  // The stored choice is still Japanese, but its table can't be loaded. The page must then also
  // call itself English, or a screen reader would read English words as Japanese.
  await page.route('**/translations/**', (route) => route.abort());
  await page.reload();
  await inbox(page, 'Inbox').waitFor();
  expect(await language(page)).toBe('en');
});

test('every word on the screens has gone through the translator, and has room', async () => {
  // A mailbox with hardly any content, so that nearly everything on the screens comes from the
  // client and the list of exceptions stays short.
  await client.as('empty', 'Session.setSettings', { settings: { webmail: { lang: 'de', webmailVersion: 3 } } });
  const page = await client.signIn('empty', '', { viewport: { width: 1152, height: 768 } });
  const data = ['NH', 'Nora Hall', 'empty@north.example', 'Press', 'Town events', 'House']; // her own name, and public folders
  // Gathered over all the screens and checked at the end, so a failure names everything at once
  // and not just the first text.
  const found = new Set<string>();
  const cut = new Set<string>();
  for (const [place, text] of [
    ['mail', 'No messages'],
    ['calendar', 'Today'],
    ['tasks', 'No tasks'],
    ['notes', 'No notes'],
    ['settings/mailOptions', 'Preview pane'],
    ['settings/languageTimeOptions', 'Date and Time'],
    ['settings/reminders', 'Show reminders in toolbar'],
    ['settings/filterSettings', 'Empty'],
    ['settings/spam', 'Spam whitelist'],
    ['settings/quotaInfo', 'Items Count'],
    ['settings/changePassword', 'Current password'],
  ]) {
    await page.evaluate((hash) => location.assign(`#${hash}`), place);
    // Each place has a text that shows it has been drawn. Without this wait the functions could
    // read the screen before it.
    await page.getByText(mark(text)).filter({ visible: true }).first().waitFor();
    for (const text of await page.evaluate(unmarkedTexts)) if (!data.includes(text) && !isDate(text)) found.add(text);
    for (const label of await page.evaluate(cutLabels)) cut.add(label);
  }
  expect([...found]).toEqual([]);
  expect([...cut], 'labels that are 40 % longer have no room').toEqual([]);
});

/** The names of days and months come from the browser. A month alone may have a shorter name than in a date. */
function isDate(text: string): boolean {
  // A leap year, so that 366 days cover it. Days beyond the end of a month run on: day 31 asks for
  // January 32, which is February 1.
  const year = Array.from({ length: 366 }, (_, day) => Date.UTC(2024, 0, 1 + day));
  const names = (['long', 'short'] as const).flatMap((length) =>
    [{ weekday: length, month: length, day: 'numeric' } as const, { month: length }].flatMap((parts) => {
      // In UTC like the dates above, or midnight could fall on the day before.
      const format = new Intl.DateTimeFormat('de', { ...parts, timeZone: 'UTC' });
      return year.flatMap((date) => format.format(date).match(/\p{L}+/gu) ?? []);
    }),
  );
  // A text passes if each of its words is such a name: "Montag, 1. Januar" does, "Januar Bericht"
  // doesn't.
  return (text.match(/\p{L}+/gu) ?? []).every((word) => names.includes(word));
}

/** Runs in the page: what is seen or read aloud without the brackets of a marked text. */
function unmarkedTexts(): string[] {
  // The function is sent to the page as source, so it has to bring its helpers along and can't use
  // anything else from this module.
  const isMarked = (text: string) => /\[.*\]/s.test(text);
  const found = [...document.querySelectorAll('body *')]
    .filter((element) => element.checkVisibility() && !element.closest('script, style, .calEvent'))
    .flatMap((element) => {
      const names = ['title', 'aria-label', 'placeholder', 'alt'].map((name) => element.getAttribute(name) ?? '');
      // Just the element's own text nodes, so a text is reported once and not again for each
      // element around it.
      const texts = [...element.childNodes].filter((node) => node instanceof Text).map((node) => node.data.trim());
      return [...names, ...(isMarked(element.textContent) ? [] : texts)]; // a value inside a marked text is no leftover
    });
  // Numbers, symbols and single letters need no translation, so two letters in a row are required.
  // Hours such as "9 AM" are let through.
  return found.filter((text) => /[a-z]{2}/i.test(text) && !isMarked(text) && !/^\d+ [AP]M$/.test(text));
}

/** Runs in the page: labels that end in an ellipsis, or behind an edge. */
function cutLabels(): string[] {
  // The last filter wants a text that is one mark from bracket to bracket, so a container with
  // several labels isn't taken for a label. One pixel of excess may come from rounding, and
  // elements up to two pixels wide are not meant to be seen.
  return [...document.querySelectorAll<HTMLElement>('body :not(.productName, .productName *)')]
    .filter((element) => element.scrollWidth > element.clientWidth + 1 && element.clientWidth > 2)
    .filter((element) => element.checkVisibility() && getComputedStyle(element).overflowX === 'hidden')
    .map((element) => element.textContent.trim())
    .filter((text) => /^\[[^[\]]*\]$/.test(text));
}
