/*
 * Tests the AI assistant in the mail program: insights and drafted replies, the application in its
 * frame with the switch in the settings, and what users without it see. The tests work the page as
 * a user would, while `client.side` changes the server's state or makes its calls fail. `hold`
 * delays chosen calls of the page, so that answers come late on purpose. What the page has asked
 * for is then read from the server's log through `logged` and `forwarded`.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { application, button, LONG_LIST, row } from './assistant.ts';
import { answer, composer, press } from './composer.ts';
import { useClient } from './journey.ts';
import { folder, folderId, mailsIn } from './mailbox.ts';

const client = await useClient();

const ANNA = 'anna.berg';
const PROXY = 'Server.proxyOstrelUserRequest';
const PERMIT = 'Permit 4711: one small question';

const logged = async (method: string): Promise<{ params: Record<string, unknown>; code: number }[]> =>
  (await client.side('log', { method })).list;
/**
 * The assistant's requests share one method of the server, so they are told apart by the
 * `endpoint` in their parameters.
 */
const forwarded = async (path: string) =>
  (await logged(PROXY)).map(({ params }) => params).filter(({ endpoint }) => String(endpoint).includes(path));
/**
 * The whole list is compared, so a call without texts waits until the row has no label.
 */
const expectLabel = (page: Page, subject: string, ...texts: string[]) =>
  expect.poll(() => row(page, subject).locator('.ai-label').allInnerTexts()).toEqual(texts);
const logOut = async (page: Page) => {
  await page.locator('.userMenuButton').getByRole('button', { name: 'Anna Berg' }).click();
  await page.getByRole('menuitem', { name: 'Logout' }).click();
};

/** Keeps the page's calls that mention this text on their way, until `release`. */
async function hold(page: Page, text: string) {
  const held = { count: 0, release: () => {} };
  // The promise runs its function at once, so `release` is the real one before anybody gets
  // `held`. All the calls wait for this one promise, and those that come after the release pass
  // without delay, though they still count.
  const released = new Promise<void>((resolve) => (held.release = resolve));
  await page.route('**/jsonrpc/**', async (route) => {
    if (route.request().postData()?.includes(text)) {
      held.count++;
      await released;
    }
    // Hands the call on to the other routes of the page. Two holds can lie on the same address,
    // and `continue` would send the call off past the second one.
    await route.fallback();
  });
  return held;
}

function signIn(user = ANNA): Promise<Page> {
  client.keepsAssistant = true;
  return client.signIn(user, '', user === ANNA ? LONG_LIST : undefined);
}

test('Anna reads the insights, rates the drafted reply and sends it', async () => {
  const page = await signIn();
  const labels = await hold(page, '/email/labels');
  const insights = await hold(page, '%3Cpermit.4711');
  // The sign-in has already loaded the page, so it is loaded again to send its requests through
  // both holds.
  await page.reload();
  const panel = page.getByRole('region', { name: 'AI Insights' });
  const read = async (subject: string) => {
    await row(page, subject).click();
    await page.locator('.header-subject', { hasText: subject }).waitFor();
  };

  // an answer for the mail before is never shown, and a mail that is shown again waits for its request
  await read(PERMIT);
  // The request has to be on its way before the next mail is opened, or there would be no late
  // answer to keep out.
  await expect.poll(() => insights.count).toBe(1);
  await read('Measurements from the reading room');
  await button(page, 'AI Insights').click();
  expect(await panel.innerText()).toContain('<b>bold</b>');
  // The insight's markup is shown as characters, so no element may have come of it.
  expect(await panel.locator('img, b').count()).toBe(0);
  await read(PERMIT);
  // Both answers are still held here, so neither the panel nor the draft's button has anything to
  // show.
  expect([await panel.isVisible(), await button(page, 'View AI Draft').count()]).toEqual([false, 0]);
  labels.release();
  // The button needs the labels alone: it comes while the insights are still held.
  await button(page, 'View AI Draft').waitFor();
  insights.release();

  await button(page, 'AI Insights').press('Enter');
  // No element is named here, so this also fixes the order in which Tab goes on from the button.
  for (const key of ['Tab', 'Tab', 'Space']) await page.keyboard.press(key);
  await panel.getByText('Town planning asks').waitFor();
  await panel.getByRole('tab', { name: 'AI Reasoning' }).press('ArrowRight');
  await panel.getByText('L-102 Paths').waitFor();
  // The mail was opened twice, but the second time took over the request that was still running.
  expect(insights.count).toBe(1);
  await expectLabel(page, PERMIT, 'Reply Drafted by AI');

  // The second click must not open a second draft: the locators below fail when they match two
  // elements.
  await button(page, 'View AI Draft').dblclick();
  const feedback = page.getByRole('group', { name: 'AI draft feedback' });
  await button(page, 'Needs improvement').press('Enter');
  await feedback.getByText('Thanks for your feedback').waitFor();
  const comment = feedback.getByRole('textbox', { name: 'What could be better?' });
  // The server refuses until this is taken back below, so the comment that failed can be sent
  // again from the same field.
  await client.side('state', { user: ANNA, assistantUser: { refusesFeedback: true } });
  await comment.fill('Too polite');
  // In this field the keys send the comment, whereas in the reply's text they send the mail.
  await comment.press('Control+Enter');
  await feedback.getByText('Feedback could not be sent').waitFor();
  await client.side('state', { user: ANNA, assistantUser: { refusesFeedback: false } });
  await comment.press('Enter');
  await feedback.getByText('Thanks for your feedback').waitFor();
  // Earlier feedback is in the log as well, so the last call is the one to look at.
  expect((await forwarded('/feedback')).at(-1)?.body).toMatchObject({
    feedback_type: 'THUMBS_DOWN',
    feedback_text: 'Too polite',
  });

  // the comment hasn't changed the mail, so closing asks nothing; the rating is there again afterwards
  await comment.press('Escape');
  await composer(page).waitFor({ state: 'hidden' });
  await button(page, 'View AI Draft').click();
  await expect.poll(() => comment.inputValue()).toBe('Too polite');
  // by keys to the cross, which leads back into the text
  await comment.press('Shift+Tab');
  // Enter works the cross, and Control+Enter then sends the mail from its text.
  for (const key of ['Enter', 'Control+Enter']) await page.keyboard.press(key);
  await expectLabel(page, PERMIT, 'Reply Sent by AI');
  await row(page, PERMIT).locator('.isAnswered').first().waitFor();
  await button(page, 'View AI Draft').waitFor({ state: 'detached' });
  // Sending must not leave the drafted reply behind in the folder.
  expect((await mailsIn(client, folderId('drafts'))).map(({ subject }) => subject)).not.toContain(`Re: ${PERMIT}`);

  // a message window has no panel, and its mail is reported by the main window
  const [popup] = await Promise.all([page.waitForEvent('popup'), row(page, 'Hedge or fence?').dblclick()]);
  await popup.locator('.replyBtn').click();
  expect(await popup.locator('.aiInsights').count()).toBe(0);
  await press(popup, 'Send');
  // One call comes from the reply that was sent above, the other from this window's mail.
  await expect.poll(() => forwarded('/mark-sent')).toHaveLength(2);
});

test('the module signs in and out, changes labels, and goes with the switch in the settings', async () => {
  const page = await signIn();
  const said: string[] = [];
  // Gathered from here on, for the check of traces further down.
  page.on('console', (message) => said.push(message.text()));
  const app = application(page);
  await expectLabel(page, 'Keys for the new', 'No Reply Needed');
  // Set before the application is opened for the first time, so that its frame begins with the
  // error.
  await client.side('state', { assistant: { frame: 'reportingError' } });
  await button(page, 'Ostrel').click();
  await page.getByRole('alert').getByText('The <b>workflows</b> are being rebuilt.').waitFor();
  await client.side('state', { assistant: { frame: 'normal' } });
  // a busy machine may have let the recovery come first
  await page.evaluate(() => document.querySelector<HTMLElement>('.ostrel-error-retry')?.click());
  await app.getByText('Signed in as Anna Berg.').waitFor();
  // The note is stored nowhere in this test, so finding it again later shows that the frame hasn't
  // been loaded anew.
  await app.getByLabel('Note').fill('kept');
  await app.getByLabel('Keys for the new').selectOption('No label');
  await app.getByLabel('Hedge or fence?').selectOption('Routed by AI');
  // Each of the two messages has one thing right. The first names the frame as its source but has
  // a foreign origin; the second has the frame's origin but comes from the page itself. Both have
  // to be ignored, so a message counts only if source and origin fit.
  await page.evaluate(() => {
    const frame = document.querySelector<HTMLIFrameElement>('#ostrel-iframe');
    const data = { type: 'OSTREL_ERROR' };
    dispatchEvent(new MessageEvent('message', { data, origin: 'https://evil.example', source: frame?.contentWindow }));
    dispatchEvent(new MessageEvent('message', { data, origin: new URL(frame?.src ?? '').origin, source: window }));
  });
  expect(await button(page, 'Try Again').count()).toBe(0);
  // Changes just the hash, so the document stays, and the frame with it.
  await page.evaluate(() => location.assign('#mail'));
  await expectLabel(page, 'Hedge or fence?', 'Routed by AI');
  await expectLabel(page, 'Keys for the new');
  await button(page, 'Ostrel').click();
  expect(await app.getByLabel('Note').inputValue()).toBe('kept');
  const traces = await page.evaluate(() =>
    JSON.stringify([localStorage, sessionStorage, document.cookie, document.body.innerHTML]),
  );
  // Neither the storage, the cookies, the document nor the console may hold the user's name
  // followed by a colon, plain or percent-encoded, eight hexadecimal digits and a hyphen.
  expect(traces + said.join()).not.toMatch(/anna\.berg(?::|%3A)[\da-f]{8}-/);

  // a logout that fails signs the application out, and the assistant comes back
  await client.side('fault', { kind: 'error', code: 1000, match: { method: 'Session.logout' }, times: 2 });
  await logOut(page);
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await page.locator('#ostrel-iframe[src="about:blank"]').waitFor({ state: 'attached' });
  await expectLabel(page, 'Hedge or fence?', 'Routed by AI');
  await button(page, 'Ostrel').click();
  await app.getByText('Signed in as Anna Berg.').waitFor();

  await page.evaluate(() => location.assign('#mail'));
  await row(page, 'Hedge or fence?').click();
  await button(page, 'AI Insights').waitFor();
  await page.evaluate(() => location.assign('#settings'));
  await button(page, 'Ostrel AI').click();
  const box = page.getByRole('checkbox', { name: 'Enable Ostrel AI' });
  await client.side('fault', { kind: 'error', code: 1000, match: { method: 'Session.setSettings' } });
  await box.uncheck();
  await button(page, 'Save').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  // The server has refused the change, so the box must go back to what is still stored.
  await expect.poll(() => box.isChecked()).toBe(true);
  await client.side('state', { user: ANNA, assistantUser: { failsCampaign: true } });
  await box.uncheck();
  await button(page, 'Save').click();
  await page.getByText('Ostrel campaign deactivation completed with errors.').first().waitFor();
  // The module goes although the campaign couldn't be ended without errors.
  await button(page, 'Ostrel').waitFor({ state: 'hidden' });
  // The module is off now, so this number must be the same at the end of the test.
  const calls = (await logged(PROXY)).length;
  // A tick that is discarded instead of saved must not bring the module back.
  await box.check();
  await page.evaluate(() => location.assign('#mail'));
  await answer(page, 'Unsaved changes', 'Discard');
  await expectLabel(page, 'Hedge or fence?');
  expect(await button(page, 'AI Insights').count()).toBe(0);
  // Opening one more mail gives a module that still ran a reason to ask.
  await folder(page, 'Projects').first().click();
  await page.locator('.header-subject', { hasText: 'All projects' }).waitFor();
  expect(await logged(PROXY)).toHaveLength(calls);
});

test('a user without it sees the introduction once, asks once, and dismisses the banner; nobody else asks anything', async () => {
  const page = await signIn('promo');
  const banner = page.locator('.ostrelPromoBanner');
  const intro = page.getByRole('dialog', { name: 'Your replies, already drafted by AI' });
  await intro.getByRole('button', { name: 'Play the video' }).press('Enter');
  // The position moves on only while the video really plays; a player that merely shows would stay
  // at zero.
  await expect
    .poll(() => intro.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime))
    .toBeGreaterThan(0);
  await page.keyboard.press('Escape');
  const request = await hold(page, 'requestOstrelAccess');
  await banner.getByRole('button', { name: 'Learn more' }).press('Enter');
  await button(page, 'Request Access').press('Enter');
  // The first request is still held, so this click comes while it is under way and must not send
  // another.
  await banner.getByRole('button', { name: 'Request Ostrel AI access' }).click();
  request.release();
  await banner.getByText('Request submitted.').waitFor({ state: 'attached' });

  await page.reload();
  await banner.getByRole('button', { name: 'Close' }).press('Enter');
  await banner.waitFor({ state: 'hidden' });
  // The hold outlasts the reload and counts calls even after its release, so one means that
  // nothing was asked again.
  expect([await intro.count(), request.count]).toEqual([0, 1]);
  // Both writes must have arrived before the next reload, or the banner could come back.
  await expect.poll(() => logged('Session.setSettings')).toHaveLength(2);
  await page.reload();
  // Once it is in the document, being invisible means something; before that, the next check would
  // pass on a page that is still loading.
  await banner.waitFor({ state: 'attached' });
  expect(await banner.isVisible()).toBe(false);

  await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { webmailVersion: 2 } } });
  const older = await signIn();
  // The browser's own list of what it has loaded shows whether scripts of the assistant were
  // fetched, even if they did nothing.
  const scripts = () => older.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  // The composer is opened too, since the feedback on drafts has its place there.
  await older.evaluate(() => location.assign('#mail/compose'));
  await composer(older).waitFor();
  expect((await scripts()).join()).not.toMatch(/Ostrel|Insights|ListLabels|Feedback|Promo/);
  // The tests above do make such calls, so this relies on a log that begins empty for this test.
  expect([await logged('Server.getOstrelSessionToken'), await logged(PROXY)]).toEqual([[], []]);
});
