import type { Locator, Page } from 'playwright';
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest';
import { TestClient } from './client.ts';

const DOMAIN = 'north.example';
const folderId = (segment: string, user = 'anna.berg') => `tavrostorage://folder/${DOMAIN}/${user}/${segment}`;
const PROJECTS = folderId('projects');
const SKETCHES = folderId('sketches', 'ben.ortiz');

let client: TestClient;
beforeAll(async () => {
  client = await TestClient.start();
});
afterEach(() => client.reset());
afterAll(() => client.stop());

interface ServerMail {
  id: string;
  subject: string;
  isSeen: boolean;
  isFlagged: boolean;
}

const as = (method: string, params: object, user = 'anna.berg') => client.side('as', { user, method, params });

/** What the server has in a folder, in the usual order of the list. */
async function mailsIn(folder: string, user?: string): Promise<ServerMail[]> {
  const orderBy = [{ columnName: 'receiveDate', direction: 'Desc' }];
  const query = { fields: ['id', 'subject', 'isSeen', 'isFlagged'], start: 0, limit: -1, orderBy };
  return (await as('Mails.get', { folderIds: [folder], query }, user)).list;
}

/** A short text for each mail: its subject, with a "*" while unread and a "!" if flagged. */
const brief = ({ isFlagged, isSeen, subject }: Pick<ServerMail, 'isFlagged' | 'isSeen' | 'subject'>) =>
  `${isSeen ? '' : '*'}${isFlagged ? '!' : ''}${subject}`;

const list = (page: Page) => page.getByRole('listbox', { name: 'Messages' });
const folders = (page: Page) => page.getByRole('tree', { name: 'Folders' });
const folder = (page: Page, name: string) =>
  folders(page)
    .getByRole('treeitem')
    .filter({ has: page.getByText(name, { exact: true }) });

/** The rows that the user sees, as `brief` has them; the selected mail and the one that can be read. */
const seen = (page: Page) =>
  page.evaluate(() => {
    const rows = [...document.querySelectorAll('.mailListView [role=option]')];
    const subjectOf = (element?: Element | null) => element?.querySelector('.subject')?.textContent ?? '';
    const preview = document.querySelector('.emailPreview');
    return {
      rows: rows.map(
        (element) =>
          (element.classList.contains('isUnSeen') ? '*' : '') +
          (element.querySelector('.mailHasFlag') ? '!' : '') +
          subjectOf(element),
      ),
      selected: rows.filter((element) => element.getAttribute('aria-selected') === 'true').map(subjectOf),
      read: preview?.checkVisibility() ? (preview.querySelector('.header-subject')?.textContent ?? '') : '',
    };
  });

/** Waits until list, reading view and unread count are what the server holds. */
async function expectInStep(page: Page, id: string, name: string, user?: string): Promise<void> {
  await expect
    .poll(
      async () => {
        const [mails, { read, rows, selected }] = await Promise.all([mailsIn(id, user), seen(page)]);
        const unread = mails.filter((mail) => !mail.isSeen).length;
        const badge = await folder(page, name).first().locator('.mailMsgCount').allTextContents();
        return {
          isListRight: JSON.stringify(rows) === JSON.stringify(mails.map(brief)) || [rows, mails.map(brief)],
          isCountRight: (badge[0] ?? '0') === String(unread) || [badge, unread],
          isReadingSelected: (selected.length === 1 ? read === selected[0] : read === '') || [selected, read],
        };
      },
      { timeout: 10_000 },
    )
    .toEqual({ isListRight: true, isCountRight: true, isReadingSelected: true });
}

const TALL = { viewport: { width: 1280, height: 1400 } };

/** A folder with six mails that nobody has read. */
async function openProjects(): Promise<Page> {
  const mails = await mailsIn(PROJECTS);
  await as('Mails.set', { mails: mails.map(({ id }) => ({ id, isSeen: false })) });
  const page = await client.signIn('anna.berg', '', TALL);
  await folder(page, 'Projects').first().click();
  await expectInStep(page, PROJECTS, 'Projects');
  return page;
}

/** The command shows while the pointer is on the row. */
async function flag(row: Locator): Promise<void> {
  await row.hover();
  await row.getByTitle('Flag').click();
}

test('a newcomer reads, sorts, filters, flags, moves and deletes mails', async () => {
  const page = await openProjects();
  const options = list(page).getByRole('option');
  const rows = async () => (await seen(page)).rows;
  const choose = async (button: string, role: 'menuitem' | 'menuitemcheckbox', item: string) => {
    await page.getByRole('main').getByRole('button', { name: button }).click();
    await page.getByRole(role, { name: item }).click();
  };
  const [first, second, third, fourth, fifth, sixth] = (await mailsIn(PROJECTS)).map(({ subject }) => subject);
  await expect.poll(rows).toEqual([first, `*${second}`, `*${third}`, `*${fourth}`, `*${fifth}`, `*${sixth}`]);
  await choose('Recent', 'menuitem', 'Oldest (Oldest on top)');
  await expect.poll(rows).toEqual([`*${sixth}`, `*${fifth}`, `*${fourth}`, `*${third}`, `*${second}`, first]);
  await choose('Filter', 'menuitemcheckbox', 'Unread');
  await expect.poll(rows).not.toContain(first);

  await flag(options.nth(2));
  await options.nth(2).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Move', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Empty' }).click();
  await options.nth(2).click();
  await page.keyboard.press('Delete');
  await expect.poll(async () => (await mailsIn(folderId('nothing'))).map(brief)).toEqual([`*!${fourth}`]);
  await expect.poll(async () => (await mailsIn(folderId('deleted'))).map(brief)).toContain(third);
});

const FAULTS: [name: string, fault: object][] = [
  ['slow', { kind: 'delay', ms: 1500 }],
  ['refused', { kind: 'error', code: 2001 }],
  ['half done', { kind: 'partial', indexes: [1], code: 2001 }],
  ['done, but not answered', { kind: 'lost' }],
  ['never sent', { kind: 'drop' }],
];

describe('the screen shows what the server has', () => {
  test.each(FAULTS)('when commands are %s', async (_, fault) => {
    const page = await openProjects();
    for (const method of ['Mails.set', 'Mails.move']) await client.side('fault', { ...fault, match: { method } });
    const options = list(page).getByRole('option');
    await flag(options.nth(4));
    await options.nth(1).click();
    await options.nth(2).click({ modifiers: ['Control'] });
    await page.keyboard.press('Delete');
    await expectInStep(page, PROJECTS, 'Projects');
  });

  test('when the session has expired, and the user has signed in again', async () => {
    const page = await openProjects();
    await client.side('session', { user: 'anna.berg', do: 'expire' });
    await page.keyboard.press('Delete');
    const expired = page.getByRole('dialog', { name: 'Your session has expired' });
    await expired.getByLabel('Password:').fill(client.password);
    await page.keyboard.press('Enter');
    await expectInStep(page, PROJECTS, 'Projects');
    expect((await mailsIn(PROJECTS)).length).toBe(5);
  });

  test.each(FAULTS.slice(0, 2))('when the text of a mail is %s', async (_, fault) => {
    const page = await openProjects();
    await client.side('fault', { ...fault, match: { method: 'Mails.getById' } });
    await list(page).getByRole('option').nth(2).click();
    await expectInStep(page, PROJECTS, 'Projects');
  });
});

test('two windows of one user, and that of a colleague, stay in step', async () => {
  const [anna, ben] = [await client.signIn('anna.berg', '', TALL), await client.signIn('ben.ortiz', '', TALL)];
  const other = await client.open('/webmail/', 'anna.berg');
  const windows: [Page, string?][] = [[anna], [other], [ben, 'ben.ortiz']];
  for (const [page, user] of windows) {
    if (!user) await unfold(folder(page, 'Ben Ortiz'));
    await unfold(folder(page, 'Projects').last()); // Anna has a folder of that name, too
    await folder(page, 'Sketches').click();
  }
  const allFollow = async () => {
    for (const [page] of windows) await expectInStep(page, SKETCHES, 'Sketches');
  };
  await allFollow();

  const mails = (page: Page) => list(page).getByRole('option');
  await flag(mails(ben).nth(3));
  await mails(other).nth(5).getByTitle('Mark as Unread').click();
  await client.side('deliver', { to: 'ben.ortiz', folder: SKETCHES, kind: 'thread1' });
  await allFollow();

  // one window says "read" when the other has just said "unread"
  await mails(anna).nth(6).getByTitle('Mark as Read').click();
  await mails(other).nth(6).getByTitle('Mark as Read').click();
  await mails(other).nth(6).getByTitle('Mark as Unread').click();
  await allFollow();

  const { subject } = (await mailsIn(SKETCHES))[1];
  await mails(anna).nth(1).click();
  await anna.keyboard.press('Delete');
  await allFollow();
  expect((await mailsIn(folderId('deleted', 'ben.ortiz'), 'ben.ortiz')).map((mail) => mail.subject)).toContain(subject);
});

/** Opens a folder's subfolders, if they aren't yet. */
async function unfold(item: Locator): Promise<void> {
  if ((await item.getAttribute('aria-expanded')) === 'false') await item.locator('.expander').click();
}

test('the arrow keys lead through 500 mails, though every third is deleted and new ones arrive', async () => {
  const folder500 = folderId('nothing');
  const displayableParts = [{ contentType: 'ctTextPlain', content: 'Text' }];
  const mails = Array.from({ length: 500 }, (_, at) => ({
    folderId: folder500,
    subject: `Mail ${at}`,
    isSeen: true,
    displayableParts,
  }));
  await as('Mails.create', { mails });
  await as('Session.setSettings', { settings: { webmail: { pageSize: 1000 } } });
  const page = await client.signIn('anna.berg', '', TALL);
  await folder(page, 'Empty').click();
  const subjects = (await mailsIn(folder500)).map(({ subject }) => subject);
  const isRead = (subject: string) => expect.poll(async () => (await seen(page)).read).toBe(subject);
  await isRead(subjects[0]);

  const selected = () =>
    page.evaluate(() =>
      Array.from(document.querySelectorAll('.mailListView [aria-selected=true] .subject'), (one) => one.textContent),
    );
  const wrong: string[] = [];
  for (const [at, subject] of subjects.entries()) {
    const [one, ...others] = await selected();
    if (one !== subject || others.length > 0) wrong.push(`${[one, ...others]} in place of ${subject}`);
    if (at % 100 === 50) await isRead(subject);
    if (at % 40 === 20) {
      const mail = { subject: `New ${at}`, displayableParts };
      await client.side('deliver', { to: 'anna.berg', folder: folder500, mail });
    }
    await page.keyboard.press(at % 3 === 2 ? 'Delete' : 'ArrowDown');
  }
  expect(wrong).toEqual([]);
  await isRead(subjects[499]);
  const staying = (await mailsIn(folder500)).length;
  await page.getByText(`1 - ${staying} of ${staying}`).waitFor();
  expect(staying).toBe(500 - 166 + 12);
});
