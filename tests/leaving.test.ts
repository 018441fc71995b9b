/*
 * Checks that nothing a user has written is lost when an editor, a page or a window is left, and
 * that windows agree on where a mail lies. Tests act in the browser and then ask the server what
 * is stored, since the screen alone can't show a lost or doubled draft. A test often provokes a
 * refusal first and then repeats the step, to see that the failure has changed nothing. In the
 * later tests a mail has a window of its own, and the order is act in one window, wait until the
 * other has heard of it, go on there.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { answer, composer, press, subject, text } from './composer.ts';
import { drag } from './drag.ts';
import { useClient } from './journey.ts';
import { expectInStep, folder, folderId, list, mailsIn, moveTo, openProjects, PROJECTS, TALL } from './mailbox.ts';

const client = await useClient();

const DRAFTS = folderId('drafts');

/**
 * Asked of the server, not read from the screen. The tests expect a new draft at the front of this
 * list.
 */
const drafts = async () => (await mailsIn(client, DRAFTS)).map((mail) => mail.subject);
/**
 * Takes a function and not a running promise, so the wait for the popup has begun before anything
 * can open it.
 */
const popup = async (page: Page, open: () => Promise<unknown>) =>
  (await Promise.all([page.waitForEvent('popup'), open()]))[0];

async function choose(page: Page, row: number, command: string): Promise<void> {
  await list(page).getByRole('option').nth(row).click({ button: 'right' });
  await page.getByRole('menuitem', { name: command, exact: true }).click();
}

async function type(page: Page, words: string): Promise<void> {
  // A click near the upper left corner puts the caret at the start. A second call therefore writes
  // before the words of the first, as in "Last words. First words."
  await text(page).click({ position: { x: 12, y: 12 } });
  await page.keyboard.type(words);
}

test('no way out of the composer drops a word without asking', async () => {
  const page = await openProjects(client);
  const rows = list(page).getByRole('option');
  const before = await drafts();
  await rows.first().click();
  await page.keyboard.press('Control+e');
  await type(page, 'Larch, please.');

  // Functions, so that each way is tried when its turn comes. The answer Cancel has to leave the
  // composer as it was, or the next way would find nothing to ask about.
  const waysOut = [
    () => press(page, 'Cancel'),
    () => subject(page).press('Escape'),
    () => folder(page, 'Drafts').click(),
    () => choose(page, 1, 'Forward'),
    () => page.getByRole('button', { name: 'New Email' }).click(),
    () => page.evaluate(() => location.assign('#mail/view/tavrostorage$3A$2F$2Fmail$2Fnone')),
    async () => {
      await page.locator('.userMenuButton').getByRole('button', { name: 'Anna Berg' }).click();
      await page.getByRole('menuitem', { name: 'Logout' }).click();
    },
  ];
  for (const leave of waysOut) {
    await leave();
    await answer(page, 'Save draft?', 'Cancel');
  }
  // The browser's own question blocks the page while it is open. The timer lets `evaluate` return
  // before the reload begins, and the listener is there first to dismiss the dialog.
  await Promise.all([
    page.waitForEvent('dialog').then((dialog) => dialog.dismiss()),
    page.evaluate(() => void setTimeout(() => location.reload())),
  ]);

  // neither the selection nor the full screen touches it
  await rows.nth(1).click();
  await rows.nth(2).click({ modifiers: ['Control'] });
  await press(page, 'Toggle fullscreen mode');
  await list(page).waitFor({ state: 'hidden' });
  await press(page, 'Toggle fullscreen mode');
  await list(page).waitFor();
  // nor does another module, after which the caret is back
  for (const key of ['Control+Home', 'End']) await text(page).press(key);
  await page.evaluate(() => location.assign('#notes'));
  await composer(page).waitFor({ state: 'hidden' });
  await page.evaluate(() => location.assign('#mail'));
  // The text is edited inside a frame, so from the outer document the focused element is the
  // frame.
  await expect
    .poll(() =>
      composer(page)
        .locator('iframe')
        .evaluate((frame) => frame === document.activeElement),
    )
    .toBe(true);
  await page.keyboard.type(' Oiled.');
  expect(await text(page).innerText()).toContain('Larch, please. Oiled.');

  // The save is refused once. The composer must stay open with its text, because closing it on a
  // failed save would lose the mail.
  await client.side('fault', { match: { method: 'Mails.create' }, kind: 'error', code: 2001 });
  await folder(page, 'Drafts').click();
  await answer(page, 'Save draft?', 'Save');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  expect(await text(page).innerText()).toContain('Larch, please.');
  await folder(page, 'Drafts').click();
  await answer(page, 'Save draft?', 'Save');
  await composer(page).waitFor({ state: 'hidden' });
  await expectInStep(client, page, DRAFTS, 'Drafts');
  // One more than before, though saving was tried twice: the refused try has left nothing behind.
  expect(await drafts()).toHaveLength(before.length + 1);

  // Discard drops the changes of a draft that was opened, and the whole of a new mail
  await rows.first().dblclick();
  await subject(page).fill('Changed');
  // The question differs by origin: a stored draft that was opened has changes to save, a new mail
  // is a draft to save.
  await press(page, 'Cancel');
  await answer(page, 'Save changes?', 'Discard');
  await page.getByRole('button', { name: 'New Email' }).click();
  await subject(page).fill('Soon gone');
  await press(page, 'Save');
  await expect.poll(drafts).toContain('Soon gone');
  await type(page, 'No.');
  await press(page, 'Cancel');
  // The mail was already saved once, and still counts as new. Discard has to remove that stored
  // draft as well.
  await answer(page, 'Save draft?', 'Discard');
  // The subject still begins with "Re: ", so "Changed" was dropped, and "Soon gone" is no longer
  // there.
  await expect.poll(drafts).toEqual([expect.stringMatching(/^Re: /), ...before]);
  await expectInStep(client, page, DRAFTS, 'Drafts');
});

test('a page that ends without asking, as on phones, leaves the last words in one draft', async () => {
  const before = await drafts();
  const page = await client.signIn();
  /** Nobody sees the page, until `during` has ended. */
  const hide = async (during: () => Promise<unknown>) => {
    const change = (isHidden: boolean) =>
      page.evaluate((value) => {
        // An own property hides the one that the document inherits, and deleting it brings the
        // real value back. It must be configurable, or the deletion would fail and the page would
        // stay hidden.
        if (value) Object.defineProperty(document, 'hidden', { value, configurable: true });
        else Reflect.deleteProperty(document, 'hidden');
        document.dispatchEvent(new Event('visibilitychange'));
      }, isHidden);
    await change(true);
    await during();
    await change(false);
  };
  await page.getByRole('button', { name: 'New Email' }).click();
  await composer(page).locator('input:focus').waitFor();
  await page.keyboard.type('be');
  // The beginning of an address is not worth a draft, so being hidden must store nothing at this
  // point.
  await hide(async () => expect(await drafts()).toEqual(before));
  await subject(page).fill('On the train');
  await type(page, 'First words. ');
  await hide(() => expect.poll(drafts).toEqual(['On the train', ...before]));
  await type(page, 'Last words. ');
  await page.evaluate(() => {
    // Takes away the question before leaving, so the page ends without a chance to ask. What was
    // typed last has to be stored while it ends.
    window.onbeforeunload = null;
    location.assign('about:blank');
  });
  const draftText = async () => {
    const [{ id }] = await mailsIn(client, DRAFTS);
    return JSON.stringify((await client.as('anna.berg', 'Mails.getById', { ids: [id] })).result[0].displayableParts);
  };
  // The page sends its last words as it goes, so they may reach the server a little later.
  await expect.poll(draftText).toContain('Last words. First words.');
  // Still a single draft: the last save has taken the place of the one made while the page was
  // hidden.
  expect(await drafts()).toEqual(['On the train', ...before]);
  await page.waitForURL('about:blank'); // a browser whose page is still ending can't be closed
});

test('a logout asks before it drops what other editors hold', async () => {
  await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion: 2 } } });
  const page = await client.signIn('anna.berg', '#notes');
  const logOut = async () => {
    await page.locator('.userMenuButton').click();
    await page.getByRole('menuitem', { name: 'Logout' }).click();
  };
  await page.getByRole('button', { name: 'New Note' }).click();
  // Looked up anew at each use, so it finds the note just as long as that has the focus. After the
  // dialog the test looks for the visible one.
  const note = page.locator('textarea:focus');
  await note.fill('Larch.');
  await logOut();
  await answer(page, 'Discard changes?', 'Continue Editing');
  expect(await page.locator('textarea:visible').inputValue()).toBe('Larch.');
  await logOut();
  await answer(page, 'Discard changes?', 'Close Anyway');
  await page.waitForURL(/login/);
});

test('a mail moves to a window of its own, outlasts a reload and the main window, and leaves once', async () => {
  await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion: 2 } } });
  const page = await client.signIn('anna.berg', '', TALL);
  await folder(page, 'Drafts').click();
  await page.getByRole('button', { name: 'Compose' }).click();
  await composer(page).locator('input:focus').waitFor();
  await page.keyboard.type('ben.ortiz@north.example,');
  await subject(page).fill('Quay');
  await type(page, 'First words. ');
  const opened = await popup(page, () => press(page, 'Open in new window'));
  await expect.poll(() => text(opened).innerText()).toContain('First words.');
  // The mail has moved, not been copied. Two open composers for it could overwrite each other's
  // draft.
  await composer(page).waitFor({ state: 'hidden' });

  await subject(opened).fill('Quay, second thoughts');
  await press(opened, 'Save');
  await expect.poll(drafts).toContain('Quay, second thoughts');
  await expectInStep(client, page, DRAFTS, 'Drafts');
  // With the main window gone, the reload has to build the mail from what is stored, without help
  // from the window it came from.
  await page.close();
  await opened.reload();
  await type(opened, 'Last words. ');
  // it is still a new mail, though this window has only seen its draft
  await press(opened, 'Cancel');
  await answer(opened, 'Save draft?', 'Cancel');
  // The window closes by itself once the mail is sent, so the wait has to start along with the
  // click.
  await Promise.all([opened.waitForEvent('close'), press(opened, 'Send')]);

  const isOurs = (mail: { subject: string }) => mail.subject.startsWith('Quay');
  // The first match is the mail, and the rest must be empty. A mail sent twice, or a draft left
  // behind after sending, fails the last line of the test.
  const [got, ...more] = (await mailsIn(client, folderId('inbox', 'ben.ortiz'), 'ben.ortiz')).filter(isOurs);
  const [whole] = (await client.as('ben.ortiz', 'Mails.getById', { ids: [got.id] })).result;
  expect(JSON.stringify(whole.displayableParts)).toMatch(/Last words/);
  expect([more, (await mailsIn(client, DRAFTS)).filter(isOurs)]).toEqual([[], []]);
});

test('a message window reads, prints, answers and moves, and the main window follows', async () => {
  const page = await openProjects(client);
  const rows = list(page).getByRole('option');
  // The server's second mail is the second row, which is index 1 in the list as well.
  const [, second] = await mailsIn(client, folderId('projects'));
  const command = async (opened: Page, name: string) => {
    await opened.locator('.header-subject').click({ button: 'right' });
    await opened.getByRole('menuitem', { name, exact: true }).click();
  };
  const opened = await popup(page, () => rows.nth(1).dblclick());
  await expect.poll(() => opened.title()).toContain(second.subject);
  const printout = await popup(opened, () => command(opened, 'Print'));
  await printout.getByRole('heading', { name: second.subject }).waitFor();
  await printout.close();

  await command(opened, 'Reply');
  await opened.keyboard.type('Yes.'); // before the composer has come
  await expect.poll(() => text(opened).innerText()).toMatch(/^Yes\./);
  // the same window is asked for the mail again
  await rows.nth(1).dblclick();
  // The double click in the main window goes to the window that already shows the mail. An unsaved
  // answer is there, so that window asks, and Cancel keeps it at the reply.
  await answer(opened, 'Save draft?', 'Cancel');
  expect(opened.url()).toContain('#window/mail/reply/');
  await rows.nth(1).dblclick();
  await answer(opened, 'Save draft?', 'Discard');

  // Delete moves a mail to the trash, so a refused move makes it fail. The window must stay open
  // then, as the mail is still where it was.
  await client.side('fault', { match: { method: 'Mails.move' }, kind: 'error', code: 2001 });
  await command(opened, 'Delete');
  await opened.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => opened.getByRole('alertdialog').count()).toBe(0);
  await command(opened, 'Move');
  await Promise.all([opened.waitForEvent('close'), moveTo(opened, 'Empty')]);
  await expectInStep(client, page, folderId('projects'), 'Projects');
  // The folder that is labelled "Empty" on the screen has the name "nothing" on the server.
  expect((await mailsIn(client, folderId('nothing'))).map((mail) => mail.subject)).toContain(second.subject);
});

test('a mail stays in reach of its own window, wherever the main window moves it', async () => {
  // Long enough to scroll, with an image from an attachment. Both are needed to see whether a move
  // disturbs the reading.
  const content = `<img src="cid:logo">${'<p>Larch</p>'.repeat(90)}`;
  await client.side('deliver', {
    to: 'anna.berg',
    folder: PROJECTS,
    mail: {
      ...{ subject: 'Sloe', from: { address: 'ben.ortiz@north.example' } },
      displayableParts: [{ contentType: 'ctTextHtml', content }],
    },
    files: [{ name: 'offer.txt' }, { name: 'logo.png', contentType: 'image/png', contentId: 'logo' }],
  });
  const page = await client.signIn('anna.berg', '', TALL);
  const row = list(page).getByRole('option').filter({ hasText: 'Sloe' });
  const open = async (name: string) => {
    await folder(page, name).first().click();
    return popup(page, () => row.dblclick());
  };
  const command = async (opened: Page, name: string) => {
    await opened.locator('.header-subject').click({ button: 'right' });
    await opened.getByRole('menuitem', { name, exact: true }).click();
  };
  const find = async (place: string) =>
    (await mailsIn(client, folderId(place))).filter((mail) => mail.subject === 'Sloe');
  // The window's address has the folder in it. Waiting for that shows that the window has learned
  // of a move made elsewhere; a command given sooner would still go to the old place.
  const reachedBy = (opened: Page, place: string) => opened.waitForURL((url) => url.hash.includes(`$2F${place}$2F`));

  const opened = await open('Projects');
  const reading = () =>
    opened.evaluate(() => [getSelection()?.toString(), document.querySelector('.letter')?.parentElement?.scrollTop]);
  // A double click selects the word under it, and the 71st paragraph has to be scrolled into view
  // first. This gives both a selection and a position to compare.
  await opened
    .locator('.letter p')
    .nth(70)
    .dblclick({ position: { x: 12, y: 8 } });
  const before = await reading();
  expect(before[0]).toBe('Larch');
  expect(before[1]).toBeGreaterThan(0);
  await drag(row, folder(page, 'Empty').first());
  await reachedBy(opened, 'nothing');
  // The image is now fetched by way of the new folder. The selection has to survive that change,
  // so the letter can't simply be drawn again.
  await expect.poll(() => opened.locator('.letter img').getAttribute('src')).toContain('/nothing/');
  // the browser may round; a line is far more than 5 pixels
  expect(await reading()).toEqual(['Larch', expect.closeTo(Number(before[1]), -1)]);
  await command(opened, 'Flag');
  await expect.poll(() => find('nothing')).toMatchObject([{ isFlagged: true }]);

  await folder(page, 'Empty').first().click();
  await choose(page, 0, 'Delete');
  await reachedBy(opened, 'deleted');
  // The main window has already put the mail in the trash. A second Delete here must not go a step
  // further.
  await Promise.all([opened.waitForEvent('close'), command(opened, 'Delete')]);
  expect(await find('deleted')).toHaveLength(1); // not deleted for good

  // "Delete" goes by where the mail lies now, also in the question, and when nothing more of it has come
  const restored = await open('Trash');
  await restored.locator('.header-subject').waitFor();
  // Fetching the mail fails from here on, while other requests go on to the handlers before this
  // one.
  await restored.route('**/jsonrpc/**', (route) =>
    route.request().postData()?.includes('Mails.getById') ? route.abort() : route.fallback(),
  );
  await command(restored, 'Delete');
  const question = restored.getByRole('alertdialog');
  await question.waitFor();
  await drag(row, folder(page, 'Empty').first());
  await reachedBy(restored, 'nothing');
  // The question was asked while the mail lay in the trash, where deleting is final. It has left
  // since, so a yes must not destroy it, and the next Delete takes it to the trash in the normal
  // way.
  await question.getByRole('button', { name: 'Delete' }).click();
  await Promise.all([restored.waitForEvent('close'), command(restored, 'Delete')]);
  expect(await find('deleted')).toHaveLength(1);

  const answering = await open('Trash');
  await command(answering, 'Reply');
  await composer(answering).waitFor();
  await answering.keyboard.type('Yes, ');
  await drag(row, folder(page, 'Empty').first());
  await reachedBy(answering, 'nothing');
  // The move arrives between the two halves of the sentence. Had the composer been drawn again or
  // lost the caret, they would not stand together.
  await answering.keyboard.type('larch.');
  expect(await text(answering).innerText()).toMatch(/^Yes, larch\./);
  await Promise.all([answering.waitForEvent('close'), press(answering, 'Send')]);
  // Looked up again after the moves. The original must be marked as answered in the folder where
  // it lies now.
  const [{ id }] = await find('nothing');
  expect((await client.as('anna.berg', 'Mails.getById', { ids: [id] })).result).toMatchObject([{ isAnswered: true }]);

  // of another client's deeds it hears nothing, but doesn't say that the mail is deleted
  const outdated = await open('Empty');
  await outdated.locator('.header-subject').waitFor();
  // Moved by a direct request, so no window has a part in it and the open one keeps the old place.
  await client.as('anna.berg', 'Mails.move', { ids: [id], folder: PROJECTS });
  await command(outdated, 'Delete');
  await outdated.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  // The failed Delete has left the mail where the other client put it.
  expect(await find('projects')).toHaveLength(1);
});
