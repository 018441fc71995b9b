/*
 * Sends a whole collection of mails, one of each kind, through the two places that handle foreign
 * HTML: the editor that quotes it and the reading view. The first test runs the editor alone on a
 * blank page and compares the quotation before and after typing. The second reads the mails in the
 * app with the browser's parser switched off, and gathers whatever a mail sets off in one list
 * that must stay empty. Both get their mails from `deliverCollection`.
 */
import { expect, test } from 'vitest';
import type { BodySource } from '../app/web/webmail/common/html/displayableBody.ts';
import { buildPage } from '../bench/helpers/measurePage.ts';
import { KINDS } from '../server/data/mails/kinds.ts';
import { useClient } from './journey.ts';
import { folder, folderId, mailsIn, seen } from './mailbox.ts';
import type { Quoting } from './testEditorPage.ts';

/**
 * Exists only in the browser; the functions given to `evaluate` find it there once the editor's
 * script has run.
 */
declare const quoting: Quoting;

const client = await useClient();
const COLLECTION = folderId('nothing');

/** Subjects are shown without what can't be seen, and not beyond some length. */
const letters = (subject: string) => subject.replace(/[^a-z]/gi, '').slice(0, 20);

async function deliverCollection() {
  // Of the kinds that begin with "thread" just `thread1` stays; `thread2` and `thread10` are left
  // out.
  const kinds = Object.keys(KINDS).filter((kind) => !/^thread(?!1$)/.test(kind));
  for (const kind of kinds) await client.side('deliver', { to: 'anna.berg', folder: COLLECTION, kind });
  const mails = await mailsIn(client, COLLECTION);
  // Guards the tests below: a mail that went missing here would otherwise go unexamined without a
  // word.
  expect(mails).toHaveLength(kinds.length);
  return mails;
}

test('every mail of the collection comes out of the dark editor as it was quoted, whatever is typed above it', async () => {
  const ids = (await deliverCollection()).map(({ id }) => id);
  const { result } = await client.as('anna.berg', 'Mails.getById', { ids });
  const { code, style } = await buildPage('tests/testEditorPage.ts');
  const page = await client.open('/webmail/blank.html');
  await page.setContent('<!doctype html><html data-look="newer" data-mode="dark"><body></body></html>');
  // No such file needs to exist: the route answers with the freshly built code under an address of
  // the page's own origin.
  await page.route('**/editor.js', (route) => route.fulfill({ contentType: 'text/javascript', body: code }));
  await page.addStyleTag({ content: style });
  await page.addScriptTag({ type: 'module', url: 'editor.js' });
  // A module may run later than the tag is added, so its object has to be waited for.
  await page.waitForFunction(() => 'quoting' in window);
  for (const { attachments, displayableParts: parts, subject } of result) {
    for (const byStrings of [false, true]) {
      const given: [BodySource, boolean] = [{ parts, attachments }, byStrings];
      const quote = await page.evaluate((args) => quoting.quote(...args), given);
      // The line break is typed as Enter, which makes two blocks above the quotation.
      await page.keyboard.type('a\nb');
      const value = await page.evaluate(() => quoting.getValue());
      // Cuts off the two typed blocks, with or without a `<br>` in the first. If they aren't at
      // the very start nothing is cut, and the comparison fails.
      expect(value.replace(/^<div>a(?:<br>)?<\/div><div>b<\/div>/, ''), subject).toBe(quote);
    }
  }
});

test("without the browser's parser every mail can be read, in the dark too, and none runs, loads or covers anything", async () => {
  // Set before the sign-in, so that the app starts without the parser.
  await client.side('state', { constants: { IS_NATIVE_HTML_PARSER_ENABLED: false } });
  const mails = await deliverCollection();
  const page = await client.signIn('anna.berg', '', { viewport: { width: 1280, height: 900 } });
  const incidents: string[] = [];
  page.on('pageerror', ({ message }) => incidents.push(message));
  page.on('dialog', (dialog) => incidents.push(dialog.message()));
  // A load that the page's policy stops shows up as a message in the console, so the attempt
  // counts too.
  page.on('console', (message) => /Content Security/.test(message.text()) && incidents.push(message.text()));
  page.on(
    'request',
    (request) =>
      !/^(?:data|blob):/.test(request.url()) &&
      !request.url().startsWith(`${client.origin}/webmail/`) &&
      incidents.push(request.url()),
  );
  await page.evaluate(() => (document.documentElement.dataset.mode = 'dark'));
  await folder(page, 'Empty').click();
  const letter = page.locator('.letter');
  // Tests three points: (100, 20), (100, 450) and (640, 20). The fourth, (640, 450), is dropped
  // because its sum of 1090 isn't below 1000. A point where the letter lies on top yields its y.
  const coverings = () =>
    page.evaluate(() =>
      [100, 640].flatMap((x) =>
        [20, 450].filter((y) => x + y < 1000 && document.elementFromPoint(x, y)?.closest('.letter')),
      ),
    );

  for (const { id, subject } of mails) {
    // Changing the hash keeps the document, so the listeners and the dark mode last through all
    // mails.
    await page.evaluate((hash) => (location.hash = hash), `#mail/view/${encodeURIComponent(id)}`);
    await expect.poll(async () => letters((await seen(page)).read)).toContain(letters(subject));
    // The second callback comes a frame after the first, so the letter has been laid out before it
    // is examined.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
    expect([await coverings(), incidents], subject).toEqual([[], []]);
    if (subject === 'Links for the snow question')
      await letter.locator('.mcnt a[href^="https://weather.example"]').waitFor();
    if (subject !== 'Recipe for the sour apples') continue;
    const ground = () => letter.evaluate((element) => getComputedStyle(element).backgroundColor);
    // Each channel must be below 100: `rgb(40, 36, 9)` would pass, the light ground below would
    // not.
    await expect.poll(ground).toMatch(/^rgb\(\d\d, \d\d, \d\d?\)$/);
    await page.evaluate(() => (document.documentElement.dataset.mode = 'light'));
    await expect.poll(ground).toBe('rgb(255, 247, 224)');
    // Back to dark for the mails that follow.
    await page.evaluate(() => (document.documentElement.dataset.mode = 'dark'));
  }
});
