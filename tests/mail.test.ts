/*
 * Works on mail folders in the wide layout and compares what the windows show with what the server
 * holds. Actions go through the page, while expectations are mostly read back with `mailsIn` and
 * `seen`, polled because changes arrive late on either side. Within a test the steps build on each
 * other: rows are picked by position, so a step that moves or removes a row decides which mail the
 * next position means.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';
import {
  brief,
  expectInStep,
  flag,
  folder,
  folderId,
  list,
  mailsIn,
  moveTo,
  openProjects,
  PROJECTS,
  rowsSeen,
  seen,
  TALL,
  unfold,
} from './mailbox.ts';

const client = await useClient();

const SKETCHES = folderId('sketches', 'ben.ortiz');

test('a newcomer reads, sorts, filters, flags, moves and deletes mails', async () => {
  const page = await openProjects(client);
  const options = list(page).getByRole('option');
  const rows = async () => (await seen(page)).rows;
  const choose = async (button: string, role: 'menuitemradio' | 'menuitemcheckbox', item: string) => {
    await page.getByRole('main').getByRole('button', { name: button }).click();
    await page.getByRole(role, { name: item }).click();
  };
  const [first, second, third, fourth, fifth, sixth] = (await mailsIn(client, PROJECTS)).map(({ subject }) => subject);
  // All six were set to unread by `openProjects`; the first has lost its "*" because opening the
  // folder also opened its top mail.
  await expect.poll(rows).toEqual([first, `*${second}`, `*${third}`, `*${fourth}`, `*${fifth}`, `*${sixth}`]);
  await choose('Recent', 'menuitemradio', 'Oldest (Oldest on top)');
  await expect.poll(rows).toEqual([`*${sixth}`, `*${fifth}`, `*${fourth}`, `*${third}`, `*${second}`, first]);
  await choose('Filter', 'menuitemcheckbox', 'Unread');
  await expect.poll(rows).not.toContain(first);

  // With the oldest on top and the read mail filtered out, the rows are sixth, fifth, fourth,
  // third, second, so position 2 is the fourth mail.
  await flag(options.nth(2));
  await options.nth(2).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Move', exact: true }).click();
  await moveTo(page, 'Empty');
  // The fourth has left the list, so position 2 now means the third mail. The click reads it,
  // hence no "*" is expected in the deleted folder, whereas the fourth was moved by right click
  // and stays unread.
  await options.nth(2).click();
  await page.keyboard.press('Delete');
  await expect.poll(async () => (await mailsIn(client, folderId('nothing'))).map(brief)).toEqual([`*!${fourth}`]);
  await expect.poll(async () => (await mailsIn(client, folderId('deleted'))).map(brief)).toContain(third);
  await options.first().dragTo(folder(page, 'Empty'));
  expect(await list(page).evaluate((element) => element === document.activeElement)).toBe(true);
  await expect.poll(async () => (await mailsIn(client, folderId('nothing'))).map(brief)).toContain(`*${sixth}`);
});

test('two windows of one user, and that of a colleague, stay in step', async () => {
  const [anna, ben] = [await client.signIn('anna.berg', '', TALL), await client.signIn('ben.ortiz', '', TALL)];
  const other = await client.open('/webmail/', 'anna.berg');
  const windows: [Page, string?][] = [[anna], [other], [ben, 'ben.ortiz']];
  for (const [page, user] of windows) {
    // Ben's folders lie under his name in Anna's tree, so her two windows need one more level
    // opened than his own.
    if (!user) await unfold(folder(page, 'Ben Ortiz'));
    await unfold(folder(page, 'Projects').last()); // Anna has a folder of that name, too
    await folder(page, 'Sketches').click();
  }
  const allFollow = async () => {
    for (const [page] of windows) {
      // No user is passed, so the server is asked as Anna for all three windows, Ben's included.
      await expectInStep(client, page, SKETCHES, 'Sketches');
      await rowsSeen(page);
    }
  };
  await allFollow();

  const mails = (page: Page) => list(page).getByRole('option');
  // Two windows and a delivery change the folder without waiting in between, so the updates may
  // cross on their way.
  await flag(mails(ben).nth(3));
  await mails(other).nth(5).getByTitle('Mark as Unread').click();
  await client.side('deliver', { to: 'ben.ortiz', folder: SKETCHES, kind: 'thread1' });
  await allFollow();

  // one window says "read" when the other has just said "unread"
  await mails(anna).nth(6).getByTitle('Mark as Read').click();
  await mails(other).nth(6).getByTitle('Mark as Read').click();
  await mails(other).nth(6).getByTitle('Mark as Unread').click();
  // Which of the two states wins is left open; the windows must merely agree with the server.
  await allFollow();

  // Server index 1 and row 1 are the same mail because `allFollow` has just found both lists
  // equal. The subject must be taken before the row is deleted.
  const { subject } = (await mailsIn(client, SKETCHES))[1];
  await mails(anna).nth(1).click();
  await anna.keyboard.press('Delete');
  await allFollow();
  // Anna deletes the mail, yet it must land in the deleted folder of Ben, who owns Sketches.
  expect((await mailsIn(client, folderId('deleted', 'ben.ortiz'), 'ben.ortiz')).map((mail) => mail.subject)).toContain(
    subject,
  );
});

test('the arrow keys lead through 500 mails, though every third is deleted and new ones arrive', async () => {
  const folder500 = folderId('nothing');
  const displayableParts = [{ contentType: 'ctTextPlain', content: 'Text' }];
  const mails = Array.from({ length: 500 }, (_, at) => ({
    folderId: folder500,
    subject: `Mail ${at}`,
    isSeen: true,
    displayableParts,
  }));
  await client.as('anna.berg', 'Mails.create', { mails });
  await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { pageSize: 500 } } });
  const page = await client.signIn('anna.berg', '', TALL);
  await folder(page, 'Empty').click();
  // This snapshot is the expected path of the selection. Mails delivered later are not in it, so
  // they must not come under the cursor.
  const subjects = (await mailsIn(client, folder500)).map(({ subject }) => subject);
  const isRead = (subject: string) => expect.poll(async () => (await seen(page)).read).toBe(subject);
  await isRead(subjects[0]);

  const selected = async () => {
    // after quick keys the row is drawn a moment later than it is selected
    const subjects = await page.waitForFunction(() => {
      const rows = document.querySelectorAll('.mailListView [aria-selected=true] .subject');
      // `false` keeps `waitForFunction` waiting; the texts are handed over once at least one row
      // is selected.
      return rows.length > 0 && Array.from(rows, (one) => one.textContent);
    });
    return (await subjects.jsonValue()) || [];
  };
  // Mismatches are collected rather than thrown, so one run shows all places where the selection
  // went astray.
  const wrong: string[] = [];
  for (const [at, subject] of subjects.entries()) {
    const [one, ...others] = await selected();
    if (one !== subject || others.length > 0) wrong.push(`${[one, ...others]} in place of ${subject}`);
    // Checked at 50, 150, 250, 350 and 450 only, since waiting for the reading view at each step
    // would take away the quick typing.
    if (at % 100 === 50) await isRead(subject);
    if (at % 40 === 20) {
      const mail = { subject: `New ${at}`, displayableParts };
      await client.side('deliver', { to: 'anna.berg', folder: folder500, mail });
    }
    // Both keys must lead to the next mail: Delete by removing the current one, ArrowDown by
    // leaving it. On the last mail, at 499, ArrowDown has nowhere to go, so that mail stays
    // selected.
    await page.keyboard.press(at % 3 === 2 ? 'Delete' : 'ArrowDown');
  }
  expect(wrong).toEqual([]);
  await isRead(subjects[499]);
  const staying = (await mailsIn(client, folder500)).length;
  await page.getByText(`1 - ${staying} of ${staying}`).waitFor();
  // Deleted are positions 2, 5, up to 497, which makes 166; delivered are mails at 20, 60, up to
  // 460, which makes 12. That leaves 346.
  expect(staying).toBe(500 - 166 + 12);
});
