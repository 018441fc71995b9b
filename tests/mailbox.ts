import type { Locator, Page } from 'playwright';
import { expect } from 'vitest';
import type { TestClient } from './client.ts';

export const folderId = (segment: string, user = 'anna.berg') =>
  `tavrostorage://folder/north.example/${user}/${segment}`;
export const PROJECTS = folderId('projects');
/** Shows a page of mails without scrolling. */
export const TALL = { viewport: { width: 1280, height: 1400 } };

interface ServerMail {
  id: string;
  subject: string;
  isSeen: boolean;
  isFlagged: boolean;
}

/** What the server has in a folder, in the usual order of the list. */
export async function mailsIn(client: TestClient, folder: string, user = 'anna.berg'): Promise<ServerMail[]> {
  const orderBy = [{ columnName: 'receiveDate', direction: 'Desc' }];
  const query = { fields: ['id', 'subject', 'isSeen', 'isFlagged'], start: 0, limit: -1, orderBy };
  return (await client.as(user, 'Mails.get', { folderIds: [folder], query })).list;
}

/** A short text for each mail: its subject, with a "*" while unread and a "!" if flagged. */
export const brief = ({ isFlagged, isSeen, subject }: Pick<ServerMail, 'isFlagged' | 'isSeen' | 'subject'>) =>
  `${isSeen ? '' : '*'}${isFlagged ? '!' : ''}${subject || '(No Subject)'}`;

export const list = (page: Page) => page.getByRole('listbox', { name: 'Messages' });
const folders = (page: Page) => page.getByRole('tree', { name: 'Folders' });
export const folder = (page: Page, name: string) =>
  folders(page)
    .getByRole('treeitem')
    .filter({ has: page.getByText(name, { exact: true }) });

/** The rows that the user sees, as `brief` has them; the selected mail and the one that can be read. */
export const seen = (page: Page) =>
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
export async function expectInStep(
  client: TestClient,
  page: Page,
  id: string,
  name: string,
  user?: string,
): Promise<void> {
  await expect
    .poll(async () => {
      const [mails, { read, rows, selected }] = await Promise.all([mailsIn(client, id, user), seen(page)]);
      const unread = mails.filter((mail) => !mail.isSeen).length;
      const badge = await folder(page, name).first().locator('.mailMsgCount').allTextContents();
      return {
        isListRight: JSON.stringify(rows) === JSON.stringify(mails.map(brief)) || [rows, mails.map(brief)],
        isCountRight: (badge[0] ?? '0') === String(unread) || [badge, unread],
        isReadingSelected: (selected.length === 1 ? read === selected[0] : read === '') || [selected, read],
      };
    })
    .toEqual({ isListRight: true, isCountRight: true, isReadingSelected: true });
}

/** A folder with six mails that nobody has read. */
export async function openProjects(client: TestClient): Promise<Page> {
  const mails = await mailsIn(client, PROJECTS);
  await client.as('anna.berg', 'Mails.set', { mails: mails.map(({ id }) => ({ id, isSeen: false })) });
  const page = await client.signIn('anna.berg', '', TALL);
  await folder(page, 'Projects').first().click();
  await expectInStep(client, page, PROJECTS, 'Projects');
  return page;
}

/** Picks a folder in the open "Move" popover, by its shown path. */
export async function pickTarget(page: Page, path: string): Promise<Locator> {
  const popover = page.getByRole('dialog', { name: 'Move to folder' });
  await popover.getByRole('combobox').click();
  await page.keyboard.type(path.slice(path.lastIndexOf('/') + 1)); // only the rows in view are drawn
  await page.getByRole('option', { name: path, exact: true }).click();
  return popover;
}

/** Answers the open "Move" popover. */
export async function moveTo(page: Page, path: string): Promise<void> {
  await (await pickTarget(page, path)).getByRole('button', { name: 'Move' }).click();
}

/** Right after rows have moved, a press means the one that stood there before; Playwright is faster than anybody. */
export const rowsSeen = (page: Page) => page.locator('[data-unasked]').first().waitFor({ state: 'detached' });

/** Opens a folder's subfolders, if they aren't yet. */
export const unfold = (item: Locator) => turnOn(item, '.expander', 'aria-expanded');

/** Ticks a calendar, if it isn't yet. */
export const tick = (item: Locator) => turnOn(item, '.treeCheck', 'aria-checked');

async function turnOn(item: Locator, part: string, state: string): Promise<void> {
  const press = async () => {
    await rowsSeen(item.page());
    const isOn = (await item.getAttribute(state)) === 'true';
    if (!isOn) await item.locator(part).click();
    return isOn;
  };
  await expect.poll(press).toBe(true);
}

/** Selects a mail that has just come, or is about to. */
export async function pressArrived(page: Page, row: Locator): Promise<void> {
  const press = async () => {
    await rowsSeen(page);
    await row.click();
    return row.getAttribute('aria-selected');
  };
  await expect.poll(press).toBe('true');
}

/** The command shows while the pointer is on the row. */
export async function flag(row: Locator): Promise<void> {
  await row.hover();
  await row.getByTitle('Flag').click();
}
