/*
 * Takes the webmail's chat and its telephone dialling through whole user journeys in real browser
 * pages, while side calls to the test server prepare accounts and make chosen calls fail or wait.
 * The tests share one client, so settings and messages live on the server between steps, and each
 * test begins by setting the state it relies on. Results are read from the page, from the stored
 * settings or from the server's log of calls. Faults have to be ordered before the action that
 * triggers the call, and held calls are let go inside a polling read.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import {
  chatButton,
  contact,
  deliverNumber,
  editor,
  messages,
  selectInMail,
  setSettings,
  writeToAnna,
} from './chat.ts';
import { PATIENCE } from './client.ts';
import { useClient } from './journey.ts';

const client = await useClient();

/** What the page notes of its notifications and sounds. */
declare const told: { notices: Notification[]; sounds: string[] };

const ANNA = 'anna.berg';
const BEN = 'ben.ortiz';

/**
 * Gives back a polling expectation, so it needs a matcher and an await. The read runs again on
 * each try, and any side effect in it, such as releasing a held call, is repeated too.
 */
const soon = <T>(read: () => Promise<T>) => expect.poll(read, { timeout: PATIENCE });
const lastTexts = async (page: Page, count: number) => (await messages(page).allTextContents()).slice(-count);
/**
 * The first run of digits in the button's text, or an empty string when there is none; '' in the
 * checks below therefore means that no unread count is shown.
 */
const counter = async (page: Page) => /\d+/.exec((await chatButton(page).textContent()) ?? '')?.[0] ?? '';
const sent = async (method: string) => (await client.side('log', { method })).list;
const stored = async () => (await client.as(ANNA, 'Session.getSettings', { query: [['webmail']] })).settings.webmail;
/**
 * The match is set after the spread and would replace one given in the order. Faults that need
 * more than method and user, such as nth or setting, therefore call client.side directly. Only
 * Anna's calls are hit; Ben's go through.
 */
const fault = (method: string, order: object) => client.side('fault', { ...order, match: { method, user: ANNA } });

test.each([
  ['newer', 3],
  ['older', 2],
])('a newcomer finds Ben by keyboard, writes, reads back and mutes him, %s look', async (look, webmailVersion) => {
  await setSettings(client, { webmailVersion, im: { filter: 'online' } });
  await deliverNumber(client);
  const page = await client.signIn();
  const { keyboard } = page;
  await soon(() => counter(page)).toBe('1');
  await chatButton(page).click();
  await page.getByRole('dialog', { name: 'Welcome to Chat!' }).waitFor();
  await keyboard.press('Enter');

  // Enter doesn't wait for the pause after typing
  const search = page.getByRole('searchbox', { name: /^Search contact/ });
  // Ruth's row is awaited before the next search, so the list still holds an outdated result when
  // Enter follows 'ort' at once. Enter must open Ben, not the row that was shown last.
  await contact(page, 'Ben Ortiz').waitFor();
  await search.fill('ruth');
  await contact(page, 'Ruth Adler').waitFor();
  await search.fill('ort');
  await keyboard.press('Enter');
  await page.locator('.newMessages').waitFor();
  expect([await search.inputValue(), await counter(page)]).toEqual(['', '']);
  await keyboard.type('Hello Ben');
  // Three steps left put the caret before 'Ben', and Control+Enter breaks the line there instead
  // of sending. The message becomes 'Hello ', a line break and 'Ben', as the check of the last
  // texts expects.
  for (const key of ['ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'Control+Enter']) await keyboard.press(key);
  await page.locator('.newMessages').waitFor({ state: 'hidden' });
  await keyboard.press('Enter');
  await page.locator('.message.sent', { hasText: 'Hello' }).waitFor();

  // Each scroll to the top loads older messages, 50 more per round. The message that was first
  // must keep its place on the screen, to within half a pixel, although the new ones are put in
  // above it.
  for (const count of [151, 201, 251, 301]) {
    // Holding the call keeps the older messages out until the position has been measured;
    // otherwise they could arrive between the scroll and the measurement.
    await fault('im.getMessages', { kind: 'hold' });
    // An element handle stays with this very message. A locator would be resolved anew after
    // loading and would point to the new first message.
    const first = await messages(page).first().elementHandle();
    await page.getByRole('log').evaluate((log) => log.scrollTo(0, 0));
    const before = await first?.boundingBox();
    // The release is repeated with each try, because the held call may reach the server only after
    // the first release.
    await soon(async () => {
      await client.side('fault', { kind: 'release' });
      return messages(page).count();
    }).toBeGreaterThanOrEqual(count);
    expect((await first?.boundingBox())?.y).toBeCloseTo(before?.y ?? 0, 0);
  }
  await page.getByRole('log').evaluate((log) => log.scrollTo(0, 0));
  await soon(() => messages(page).count()).toBe(322);
  expect(await lastTexts(page, 2)).toEqual(['Hello \nBen', 'Thanks, I will have a look.']);
  // The live region holds just the latest answer from Ben; neither the own message nor the older
  // ones loaded by scrolling may be read out.
  expect(await page.locator('.messageView [aria-live=polite]').textContent()).toBe(
    'Ben Ortiz: Thanks, I will have a look.',
  );

  // The count is back although Ben's conversation is open, and muting him removes it. The last
  // check doesn't poll, so it has to come after the wait for the Muted sign.
  await soon(() => counter(page)).toBe('1');
  await page.getByRole('button', { name: 'Hide notifications' }).click();
  await contact(page, 'Ben Ortiz').getByRole('img', { name: 'Muted' }).waitFor();
  expect(await counter(page)).toBe('');

  // the list by its keys, and its filter
  await page.locator('.threadRows').focus();
  for (const key of ['Home', 'ArrowUp', 'Enter']) await keyboard.press(key);
  await page.getByRole('textbox', { name: 'Message to Samuel Okafor' }).waitFor();
  await page.locator('.emptyMessageView').waitFor();
  await page.locator('.statusFilterCt').getByRole('button', { name: 'Online' }).click();
  await page.getByRole('menuitemradio', { name: 'All contacts' }).click();
  await contact(page, 'David Cohen').waitFor();
  // The filter was stored as 'online' at the start, so 'all' shows that the choice in the menu has
  // reached the server.
  await soon(stored).toMatchObject({ im: { filter: 'all', infoMessage: false } });

  await page.goto(`${client.origin}/webmail/#mail`);
  await page.getByRole('combobox', { name: 'Search Inbox' }).waitFor();
  await page.getByRole('option').filter({ hasText: 'Ring me' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Reply in chat' }).click();
  await page.getByRole('textbox', { name: 'Message to Ben Ortiz' }).waitFor();
  await soon(() => lastTexts(page, 1)).toEqual(['Thanks, I will have a look.']);
  await page.getByRole('button', { name: 'Notes' }).click();
  await editor(page).waitFor({ state: 'hidden' });
  await chatButton(page).click();
  await page.locator('.messageEditor textarea:focus').waitFor();

  // The narrow layout is checked for the newer look only. At a width of 380 the list and the
  // conversation take turns: Back hides the editor, and opening Clara hides the list.
  if (look === 'older') return;
  await page.setViewportSize({ width: 380, height: 700 });
  await page.getByRole('button', { name: 'Back' }).click();
  await editor(page).waitFor({ state: 'hidden' });
  await contact(page, 'Clara').click();
  await editor(page).waitFor();
  expect(await contact(page, 'Clara').isVisible()).toBe(false);
});

test('three windows stay in step, tell of a message once, and lose no word when calls fail', async () => {
  for (const user of [ANNA, BEN]) await setSettings(client, { im: { infoMessage: false } }, user);
  // These numbers return below: Clara's unread message makes the first count of 1, her two
  // messages show that nothing was added, and Ben's two are skipped by slice(2).
  await client.side('state', {
    user: ANNA,
    chats: [
      { partner: BEN, count: 2 },
      { partner: 'clara.novak', count: 2, unread: 1 },
    ],
  });
  // This first page only supplies the context. The script and the clock are installed there before
  // Anna's two windows open, and the page is then closed so that it can't take part in the
  // notifications.
  const context = (await client.signIn(ANNA, '', { permissions: ['notifications'] })).context();
  await context.addInitScript(() => {
    const own: typeof told = { notices: [], sounds: [] };
    Object.assign(window, { told: own });
    // The real notification is still created, but each window also keeps the object, so that a
    // click on it can be dispatched later.
    window.Notification = class extends Notification {
      constructor(title: string, options?: NotificationOptions) {
        super(title, options);
        own.notices.push(this);
      }
    };
    // Nothing is played; the address of the sound is noted. Being async, the replacement returns a
    // promise, as the real play does.
    HTMLMediaElement.prototype.play = async function () {
      own.sounds.push(this.src);
    };
  });
  await context.clock.install();
  const [first] = context.pages();
  const annas = [await client.open('/webmail/#messages', ANNA), await client.open('/webmail/#messages', ANNA)];
  await first.close();
  const ben = await client.signIn(BEN, '#messages/im/Anna.Berg@north.example');
  await soon(() => Promise.all(annas.map(counter))).toEqual(['1', '1']);
  for (const page of annas) await contact(page, 'Clara').click();
  await soon(() => Promise.all(annas.map(counter))).toEqual(['', '']);
  await context.clock.fastForward(5000); // what is unread at the start is no news

  await editor(ben).fill('One');
  await ben.keyboard.press('Enter');
  const news = async () => {
    const all = await Promise.all(
      annas.map((page) =>
        page.evaluate(() => [...told.notices.map(({ body, title }) => `${title} ${body}`), ...told.sounds]),
      ),
    );
    return all.flat();
  };
  // The notes of both windows are joined, so the expected two entries mean one notification and
  // one sound in total. If each window told of the message, there would be four.
  await soon(news).toEqual(['New message Ben Ortiz', expect.stringMatching(/\/resource\/chat\.(mp3|ogg)/)]);
  // Only one window has a notice, hence the optional chaining. The click brings up the message
  // there, yet both windows go on counting it as unread until Ben's row is clicked in one of them.
  for (const page of annas) await page.evaluate(() => told.notices[0]?.dispatchEvent(new Event('click')));
  await soon(async () => (await Promise.all(annas.map((page) => lastTexts(page, 1)))).flat()).toContain('One');
  expect(await Promise.all(annas.map(counter))).toEqual(['1', '1']);
  const [anna, other] = annas;
  await contact(anna, 'Ben Ortiz').click();
  await soon(() => counter(other)).toBe('');
  await contact(other, 'Ben Ortiz').click();
  for (const page of annas) await soon(() => lastTexts(page, 1)).toEqual(['One']);

  // a draft stays with its person, also when the next conversation can't be loaded
  await editor(anna).fill('For Ben');
  // The draft for Ben is in the editor when Clara's conversation fails to load. The Enter that
  // follows must not send it to her: after the second attempt she still has two messages.
  await fault('im.subscribeMessages', { kind: 'error', code: 1000 });
  await contact(anna, 'Clara').click();
  await anna.keyboard.press('Enter');
  await anna.getByRole('button', { name: 'Try again' }).click();
  await soon(() => messages(anna).count()).toBe(2);
  await contact(anna, 'Ben Ortiz').click();
  await fault('im.sendMessage', { kind: 'lost' });
  // Ben's conversation must be back before Enter is pressed, or the key could go to Clara's.
  await soon(() => lastTexts(anna, 1)).toEqual(['One']);
  await anna.keyboard.press('Enter');
  await soon(() => lastTexts(other, 1)).toEqual(['For Ben']);
  await writeToAnna(client, BEN, 'Missed');
  await context.clock.fastForward(5000);
  await soon(() => lastTexts(anna, 2)).toEqual(['For Ben', 'Missed']);

  await client.side('session', { user: ANNA, do: 'expire' });
  await anna.locator('input[type=password]').fill(client.password);
  await anna.keyboard.press('Enter');
  await anna.locator('input[type=password]').waitFor({ state: 'hidden' });
  await fault('im.sendMessage', { kind: 'error', code: 1000 });
  await editor(anna).fill('Second try');
  await anna.keyboard.press('Enter');
  await anna.getByRole('button', { name: 'Send again' }).press(' ');
  // All three windows must show the same history after Ben's first two messages. Exact equality
  // also catches a message that was sent twice after the lost or failed call.
  for (const page of [anna, other, ben]) {
    await soon(async () => (await messages(page).allTextContents()).slice(2)).toEqual([
      'One',
      'For Ben',
      'Missed',
      'Second try',
    ]);
  }

  // The text is 204,808 characters long, eight more than Ben may receive: 'too much' is cut off
  // and the rest arrives whole. Comparing to a boolean keeps the huge text out of a failure
  // report.
  const longest = 'W'.repeat(204_800);
  await anna.keyboard.insertText(`${longest}too much`);
  await anna.keyboard.press('Enter');
  await soon(async () => (await lastTexts(ben, 1))[0] === longest).toBe(true);

  // The ID looks like markup and must appear in the message as plain text; as an element it would
  // leave no such text to find.
  await anna.goto(`${client.origin}/webmail/#messages/im/${encodeURIComponent('<img src=x>')}`);
  await anna.getByText('Cannot find contact with ID <img src=x>').waitFor();
  await anna.getByRole('button', { name: 'OK' }).click();

  // while the way to Ruth is slow, the keys go to her draft, not to Ben's; a logout asks before it drops the draft
  await editor(anna).fill('Not yet');
  await fault('im.createConversation', { kind: 'hold' });
  await anna.goto(`${client.origin}/webmail/#messages/im/ruth.adler@north.example`);
  // The mask shows that the conversation is still loading, so the typing falls into the wait. The
  // Enter at the end must neither send the draft nor add a line to it.
  await anna.locator('.messageView > .mask[data-seen]').waitFor();
  await anna.keyboard.type('Hello Ruth\n');
  await soon(() =>
    client.side('fault', { kind: 'release' }).then(() => anna.locator('.emptyMessageView').count()),
  ).toBe(1);
  expect(await anna.getByRole('textbox', { name: 'Message to Ruth Adler' }).inputValue()).toBe('Hello Ruth');
  await anna.locator('.userMenuButton button').click();
  await anna.getByRole('menuitem', { name: 'Logout' }).click();
  await anna.getByRole('button', { name: 'Continue Editing' }).click();
  await contact(anna, 'Ben Ortiz').click();
  expect(await editor(anna).inputValue()).toBe('Not yet');
});

test('a selected number is dialled by keyboard, and both settings pages save', async () => {
  await deliverNumber(client);
  const lines = [
    { extensionId: 'home', telNum: '212', description: '<b>Home</b>', isRegistered: false },
    { extensionId: 'desk', telNum: '210', description: '', isRegistered: true },
  ];
  await client.side('state', { user: ANNA, telephony: { isLoggedIn: false, lines } });
  const page = await client.signIn();
  const { keyboard } = page;
  const bubble = page.getByRole('button', { name: 'Call', exact: true });
  const call = async (target = page) => {
    await selectInMail(target, 'b');
    await target.getByRole('button', { name: 'Call', exact: true }).click();
  };
  const row = page.getByRole('option').filter({ hasText: 'Ring me' });
  await row.click();
  // This selection offers no Call button, unlike the one in 'b' that the call helper makes.
  await selectInMail(page, 'i');
  expect(await bubble.isVisible()).toBe(false);

  await fault('CallManager.getExtensions', { kind: 'hold' });
  await call();
  await call(); // ignored: the first is still on its way
  const password = page.getByLabel('Password:');
  // Exactly one password field may appear; a second one would mean that the repeated click had
  // opened its own dialog.
  await soon(() => client.side('fault', { kind: 'release' }).then(() => password.count())).toBe(1);
  await keyboard.type('wrong\n');
  await page.getByText('The user name or the password is wrong.').waitFor();
  await password.fill(client.password);
  await keyboard.press('Enter');
  expect(await page.getByLabel('Dial From:').inputValue()).toBe('212 - <b>Home</b> (unregistered)');
  await keyboard.press('Enter');
  await page.getByText('Cannot dial call from unregistered extension.').waitFor();
  await keyboard.type('210');
  // The second status call is held so that 'Ringing…' stays long enough to be seen. Afterwards the
  // pattern refuses 0:00 and accepts 0:01, so the timer has to be running.
  await client.side('fault', { kind: 'hold', match: { method: 'CallManager.getCallStatus', nth: 2 } });
  for (const key of ['Tab', 'Space', 'Enter']) await keyboard.press(key);
  const state = page.locator('.callState');
  await soon(() => state.textContent()).toBe('Ringing…');
  await soon(() => client.side('fault', { kind: 'release' }).then(() => state.textContent())).toMatch(
    /^Elapsed time: 0:(?!00)/,
  );
  await fault('CallManager.getCallStatus', { kind: 'never', times: 0 }); // further calls stay in their first state
  const dialled = [{ params: { phoneNumber: '+420 (123) 456-789', extensionId: 'desk' } }];
  // An array must match in length too, so this also shows that the refused attempt from the
  // unregistered line sent no dial call.
  expect(await sent('CallManager.dial')).toMatchObject(dialled);

  await call();
  await page.getByRole('button', { name: 'Keep current' }).click();
  await call();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('Pick up the handset…').waitFor();
  await keyboard.press('Escape');
  await page.locator('.callProgressDlg').waitFor({ state: 'detached' });
  // One hangup belongs to the call that was replaced with Yes, the other to the one ended with
  // Escape. 'Keep current' sends none.
  await soon(() => sent('CallManager.hangup')).toHaveLength(2);

  // a message window dials by itself, and leaves the chat to its main window
  const [popup] = await Promise.all([page.waitForEvent('popup'), row.dblclick()]);
  await call(popup);
  await popup.getByRole('button', { name: 'Hang up' }).click();
  await popup.locator('.callProgressDlg').waitFor({ state: 'detached' });
  await popup.locator('.emailPreview .photo.online').waitFor();
  await popup.locator('.header-subject').click();
  await popup.locator('.letter').click({ button: 'right', position: { x: 300, y: 5 } });
  await popup.getByRole('menuitem', { name: 'Reply in chat' }).click();
  await page.getByPlaceholder('Message to Ben Ortiz').waitFor();
  await page.getByRole('button', { name: 'Show me later' }).waitFor(); // and the panel goes with the chat

  const save = page.getByRole('button', { name: 'Save' });
  // Logged out again, so that the settings page has to ask for the password before it can list the
  // lines.
  await client.side('state', { user: ANNA, telephony: { isLoggedIn: false } });
  await page.goto(`${client.origin}/webmail/#settings/click2Call`);
  await password.fill(client.password);
  await keyboard.press('Enter');
  await page.getByRole('radio', { name: /^Select default/, checked: true }).waitFor(); // the lines have come
  await page.getByLabel('Always select extension before dialing').check();
  expect(await password.inputValue()).toBe('');
  await client.side('fault', {
    kind: 'error',
    code: 1000,
    match: { method: 'Session.setSettings', setting: 'click2call' },
  });
  await save.click();
  await page.getByRole('button', { name: 'OK' }).click();
  // The first save fails and is confirmed with OK. Saving is then repeated until the settings are
  // stored, which shows that the ticked box has survived the failure.
  await soon(async () => {
    await save.click();
    return (await stored()).click2call;
  }).toEqual({ showDialog: true, defaultLine: '' });

  await page.goto(`${client.origin}/webmail/#settings/chat`);
  await page.getByLabel('Use sound for new chat message').uncheck();
  await page.getByLabel(/^Enable chat/).uncheck();
  // Saving with the chat switched off reloads the page. The wait for the load starts before the
  // click, or a quick reload could be missed.
  await Promise.all([page.waitForEvent('load'), save.click()]);
  // The count of Chat buttons below doesn't wait, and a page that is still empty would give 0 as
  // well; hence the panel must be visible first. The sound was unticked too, yet its stored value
  // stays true when the chat is switched off.
  await page.locator('.settingspanel:not([hidden])').waitFor();
  const modules = page.getByRole('navigation', { name: 'Modules' });
  expect([(await stored()).im, await modules.getByRole('button', { name: 'Chat' }).count()]).toMatchObject([
    { enabled: false, soundEnabled: true },
    0,
  ]);
});
