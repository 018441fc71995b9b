/*
 * Drives the web client's composer in a browser page, then reads the resulting mails through the
 * server's API, so that a test judges what was stored and not only what the page shows. Mails go
 * to Ben, and received waits for the composer to close and checks the pictures before a test looks
 * at files and text. All tests share one client. Its faults hold back Mails.create until they are
 * released, so the order of hold, action and release matters. A subject looked up in Ben's inbox
 * has to be new, since mails are found by subject alone.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type * as api from '../app/web/webmail/api/api.ts';
import { answer, composer, press, subject, text } from './composer.ts';
import { drag } from './drag.ts';
import { useClient } from './journey.ts';
import { folder, folderId, list, mailsIn, moveTo, rowsSeen, TALL } from './mailbox.ts';

const client = await useClient();

/**
 * The middle name has letters beyond ASCII, a blank and markup, all of which must reach the mail
 * unchanged. The order is not the sorted one, in which the middle name comes first, so comparisons
 * sort the names.
 */
const FILES = ['plan.pdf', 'Größen <b>.txt', 'costs.csv'];

/** The whole mails with this subject in a folder. */
async function mailsAbout(about: string, name = 'inbox', user = 'ben.ortiz'): Promise<api.Mail[]> {
  const listed = await mailsIn(client, folderId(name, user), user);
  const ids = listed.filter((mail) => mail.subject === about).map(({ id }) => id);
  return (await client.as(user, 'Mails.getById', { ids })).result;
}

/** Waits until the composer has closed, and gives the one mail that Ben has got. */
async function received(page: Page, about: string) {
  await composer(page).waitFor({ state: 'hidden' });
  // Fails on a second mail with this subject, and also on none, because mail is then undefined and
  // the next access to it throws.
  const [mail, ...more] = await mailsAbout(about);
  expect(more).toEqual([]);
  const html = mail.displayableParts?.[0].content ?? '';
  const { attachments = [] } = mail;
  const pictures = attachments.filter(({ contentId }) => contentId);
  // each picture travels with the mail, and none is left on our server
  expect([...html.matchAll(/src="cid:(.*?)"/g)].map(([, id]) => id).sort()).toEqual(
    pictures.map(({ contentId }) => contentId).sort(),
  );
  expect(html).not.toMatch(/\/webmail\/|blob:/);
  const files = attachments.filter(({ contentId }) => !contentId).map(({ name }) => name);
  return { mail, html, files: files.sort(), pictures: pictures.length };
}

async function attach(page: Page, names: readonly string[]): Promise<void> {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, 'Attach a file')]);
  await chooser.setFiles(names.map((name) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(name) })));
  await expect.poll(() => composer(page).locator('.attachmentItem').count()).toBe(names.length);
  await page.locator('.uploadProgress').waitFor({ state: 'hidden' });
}

async function tabAndType(page: Page, words: string): Promise<void> {
  await page.keyboard.press('Tab');
  await page.keyboard.type(words);
}

test('Anna writes with signature, pictures and files through a slow save and the end of her session', async () => {
  const page = await client.signIn('anna.berg', '', { ...TALL, permissions: ['clipboard-read', 'clipboard-write'] });
  await list(page).getByRole('option').first().click();
  await page.keyboard.press('Control+m');
  await page.keyboard.type('ben.ortiz@north.example,'); // before the composer's code has come
  await composer(page).locator('input:focus').waitFor();
  await tabAndType(page, 'The quay');
  await tabAndType(page, 'Dear Ben, ');
  const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 60, height: 60 } });
  // Arguments of evaluate are serialized, so the bytes go over as a plain array of numbers and
  // become a Uint8Array again inside the page.
  const paste = async (type: string, content: Buffer) => {
    await page.evaluate(
      ([type, bytes]) => {
        const copied = new Blob([new Uint8Array(bytes)], { type });
        return navigator.clipboard.write([new ClipboardItem({ [type]: copied })]);
      },
      [type, [...content]] as const,
    );
    await page.keyboard.press('Control+v');
  };
  await paste('text/html', Buffer.from('<form action="/x"><p>Planned: <button>in May</button></p></form>'));
  await text(page).getByText('Planned: in May').waitFor();
  // A pasted picture stands in the text as a data address, an inserted one as an upload on the
  // server. Both have to leave as attachments of the mail.
  await paste('image/png', picture);
  await text(page).locator('img[src^="data:"]').waitFor();
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, 'Insert image')]);
  await chooser.setFiles({ name: 'quay.png', mimeType: 'image/png', buffer: picture });
  await text(page).locator('img[src*="/download/tmp/"]').waitFor();
  await page.locator('.uploadProgress').waitFor({ state: 'hidden' });
  await page.keyboard.type('see above. ');
  await attach(page, FILES);
  await page.keyboard.type('Files, too. ');

  // Set before the first save, so that this save stays unfinished for the client until the
  // release, although the draft can already be found on the server.
  await client.side('fault', { match: { method: 'Mails.create' }, kind: 'hold' });
  // Pressing keys on the subject also focuses it, from where the Tab below leads back into the
  // text.
  await subject(page).press('Control+s');
  await expect.poll(() => mailsAbout('The quay', 'drafts', 'anna.berg')).toHaveLength(1);
  await tabAndType(page, 'Last words.');
  // A second save and the sending are both asked for while the first save is pending. They must
  // end in one mail with the last words and no draft left over.
  await page.keyboard.press('Control+s');
  await page.keyboard.press('Control+Enter');
  await composer(page).getByText('Sending…').waitFor();
  // the uploads end with the session
  await client.side('session', { user: 'anna.berg', do: 'expire' });
  // The session has to be over before this, so that what waited for the first save meets a server
  // that no longer accepts it.
  await client.side('fault', { kind: 'release' });
  await page.getByRole('dialog', { name: 'Your session has expired' }).getByLabel('Password:').fill(client.password);
  await page.keyboard.press('Enter');

  const { files, html, pictures } = await received(page, 'The quay');
  // The three pictures are the pasted one, the inserted one and that of the signature.
  expect([files, pictures]).toEqual([FILES.toSorted(), 3]);
  expect(html).not.toMatch(/data:|<form|<button/);
  expect(html).toMatch(/Dear Ben,.*see above\. Files, too\..*Last words\..*Project lead/s);
  expect(await mailsAbout('The quay', 'drafts', 'anna.berg')).toEqual([]);
  expect(await page.getByRole('alertdialog').count()).toBe(0);
});

test('a mail is answered, forwarded, attached and copied; a draft is continued, and a link starts a mail', async () => {
  const ben = { name: 'Ben <i>Ortiz</i>', address: 'ben.ortiz@north.example' };
  // The first picture comes with the mail, the second from a host that must not be asked for it.
  // In the link, %3Cb%3EText decodes to an opening bold tag and the word Text, which has to arrive
  // as literal text and not as formatting.
  const content =
    '<p>Larch? <img src="cid:sample"><img src="https://spy.example/a.png" onerror="alert(1)"></p>' +
    `<a href="mailto:${ben.address}?subject=Linked&amp;body=%3Cb%3EText">Write</a>`;
  const { ids } = await client.side('deliver', {
    to: 'anna.berg',
    folder: folderId('nothing'),
    mail: {
      ...{ from: ben, to: [{ address: 'anna.berg@north.example' }], cc: [{ address: 'new.face@south.example' }] },
      ...{ subject: 'Benches', displayableParts: [{ contentType: 'ctTextHtml', content }] },
    },
    files: [{ name: 'offer.txt' }, { name: 'sample.png', contentType: 'image/png', contentId: 'sample' }],
  });
  const source = async (): Promise<api.Mail> => (await client.as('anna.berg', 'Mails.getById', { ids })).result[0];
  const page = await client.signIn('anna.berg', '', TALL);
  const outside: string[] = [];
  page.on('request', (request) => request.url().includes('spy.example') && outside.push(request.url()));
  const choose = async (command: string) => {
    await list(page).getByRole('option').filter({ hasText: 'Benches' }).click({ button: 'right' });
    // Exact, because Forward is also the beginning of Forward as Attachment.
    await page.getByRole('menuitem', { name: command, exact: true }).click();
    await composer(page).waitFor();
  };
  const sendToBen = async (about: string) => {
    await composer(page).getByRole('combobox', { name: 'To', exact: true }).fill(`${ben.address},`);
    await subject(page).fill(about);
    await press(page, 'Send');
    return received(page, about);
  };
  await folder(page, 'Empty').click();

  // what else is in the list can be put away meanwhile
  for (const about of ['Old', 'Older', 'Oldest'])
    await client.side('deliver', { to: 'anna.berg', folder: folderId('nothing'), mail: { subject: about } });
  // Matches any row that contains the text: Old also finds Older and Oldest. The steps below
  // therefore remove those two before they drag Old.
  const row = (about: string) => list(page).getByRole('option').filter({ hasText: about });
  await row('Oldest').click();
  await choose('Reply All');
  // what is read below the answer is what it answers
  await page.locator('.emailPreview .header-subject', { hasText: 'Benches' }).waitFor();
  // The answer is typed in four pieces (Yes, then a comma with a blank, then lar, then ch and a
  // full stop) with work in the list between them. They must join into one sentence, so the
  // keyboard has to belong to the composer again after each step.
  await page.keyboard.type('Yes');
  await rowsSeen(page);
  await row('Older').hover();
  await row('Older').getByTitle('Delete').click();
  await page.keyboard.type(', ');
  await row('Oldest').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Move', exact: true }).click();
  await moveTo(page, 'Drafts');
  await page.keyboard.type('lar');
  await drag(row('Old'), folder(page, 'Drafts'));
  await expect.poll(() => list(page).getByRole('option').count()).toBe(1);
  await page.keyboard.type('ch.');
  await page.keyboard.press('Control+s');
  await page.keyboard.press('Control+Enter');
  const reply = await received(page, 'Re: Benches');
  // A reply leaves offer.txt behind but keeps the picture in the quoted text, which with that of
  // the signature makes two.
  expect(reply).toMatchObject({ files: [], pictures: 2, mail: { cc: [{ address: 'new.face@south.example' }] } });
  expect(reply.html).toMatch(/<body>Yes, larch\..*Project lead.*Ben &lt;i&gt;.*Larch\?.*spy\.example/s);
  expect(reply.mail.headers).toContainEqual({ type: 'mhInReplayTo', value: (await source()).headers?.[0].value });
  await expect.poll(source).toMatchObject({ isAnswered: true, isForwarded: false });

  await choose('Forward as Attachment');
  expect(await sendToBen('Attached')).toMatchObject({ files: [expect.stringContaining('Benches')], pictures: 1 });
  await choose('Edit as New');
  expect(await sendToBen('Copied')).toMatchObject({ files: ['offer.txt'], pictures: 1 });
  // Neither of the two commands before counts as forwarding; the plain Forward below is what sets
  // the mark.
  expect((await source()).isForwarded).toBe(false);
  await choose('Forward');
  expect(await sendToBen('Forwarded')).toMatchObject({ files: ['offer.txt'], pictures: 2 });
  await expect.poll(source).toMatchObject({ isForwarded: true });

  // a draft that is deleted elsewhere while it is continued
  await choose('Forward');
  await subject(page).fill('Benches, later');
  await press(page, 'Cancel');
  await answer(page, 'Save draft?', 'Save');
  await folder(page, 'Drafts').click();
  await list(page).getByRole('option').filter({ hasText: 'Benches, later' }).dblclick();
  await composer(page).locator('.attachmentItem').waitFor();
  const [draft] = await mailsAbout('Benches, later', 'drafts', 'anna.berg');
  await client.as('anna.berg', 'Mails.remove', { ids: [draft.id] });
  await answer(page, 'The draft is gone', 'OK');
  // The composer still lists offer.txt, which went with the draft, so saving reports it missing
  // and yet makes a new draft.
  await press(page, 'Save');
  await answer(page, 'Missing files', 'OK');
  await expect.poll(() => mailsAbout('Benches, later', 'drafts', 'anna.berg')).toHaveLength(1);
  await press(page, 'Remove: offer.txt');
  // Sending stops at the question about the draft, and sendToBen ends only when the composer has
  // closed, so the answer must be given alongside. Awaiting one after the other would hang.
  const [continued] = await Promise.all([sendToBen('Continued'), answer(page, 'The draft is gone', 'Send')]);
  // the picture of the signature doesn't depend on the draft
  expect(continued).toMatchObject({ files: [], pictures: 1, html: expect.stringContaining('Larch?') });

  await folder(page, 'Empty').click();
  await list(page).getByRole('option').filter({ hasText: 'Benches' }).click();
  const [writer] = await Promise.all([page.waitForEvent('popup'), page.getByRole('link', { name: 'Write' }).click()]);
  await press(writer, 'Send');
  await expect.poll(() => mailsAbout('Linked')).toHaveLength(1);
  expect(JSON.stringify(await mailsAbout('Linked'))).toContain('&lt;b&gt;Text');
  expect(outside).toEqual([]);
});

test.each([
  ['is still leaving', 'Send'],
  ['is being saved', 'Save'],
])('who answers the next mail while the last answer %s types into the new answer', async (_, button) => {
  const mail = { from: { address: 'ben.ortiz@north.example' } };
  for (const about of ['Roof', 'Stairs']) {
    await client.side('deliver', { to: 'anna.berg', folder: folderId('nothing'), mail: { ...mail, subject: about } });
  }
  const page = await client.signIn();
  await folder(page, 'Empty').click();
  const reply = async (about: string) => {
    await list(page).getByRole('option').filter({ hasText: about }).click();
    await page.keyboard.press('Control+e');
  };
  await reply('Roof');
  await text(page).getByText('Project lead').waitFor();
  await client.side('fault', { match: { method: 'Mails.create' }, kind: 'hold' });
  await press(page, button);
  if (button === 'Send') await composer(page).getByText('Sending…').waitFor();
  await reply('Stairs');
  // One half is typed while the last answer is still held and the other after its release, so the
  // late response from the server may neither take the focus nor replace the new text.
  await page.keyboard.type('Tell me,\n');
  await client.side('fault', { kind: 'release' });
  await page.keyboard.type('please, more.');
  await expect.poll(() => subject(page).inputValue()).toBe('Re: Stairs');
  await expect.poll(() => text(page).innerText()).toMatch(/^Tell me,\nplease, more\.\n/);
});

test.each([
  ['', false],
  [', also after a click on a folder', true],
])('who has the last mail saved by the question types into the next one%s', async (_, isFolderClicked) => {
  const page = await client.signIn();
  const begin = () => page.getByRole('button', { name: 'New Email', exact: true }).click();
  await begin();
  await subject(page).fill('Gutters');
  await (isFolderClicked ? folder(page, 'Empty').click() : begin());
  // Held before the question is answered, so that the next mail is written while Gutters is still
  // being saved.
  await client.side('fault', { match: { method: 'Mails.create' }, kind: 'hold' });
  await answer(page, 'Save draft?', 'Save');
  // After the second New Email the next composer opens by itself once the question is answered;
  // after a click on a folder it has to be asked for.
  if (isFolderClicked) await begin();
  await page.keyboard.type('ben.ortiz@north.example,');
  await tabAndType(page, 'Windows');
  await tabAndType(page, 'Dear Ben');
  await client.side('fault', { kind: 'release' });
  await expect.poll(() => subject(page).inputValue()).toBe('Windows');
  await expect.poll(() => text(page).innerText()).toMatch(/^Dear Ben\n/);
  expect(await mailsAbout('Gutters', 'drafts', 'anna.berg')).toHaveLength(1);
});
