/*
 * Drives browser windows through two matters: work that waits while a session has expired, and the
 * notifications of new mail. In the login tests calls are caught on their way out of the browser,
 * the session is ended on the server through `client.side`, and then the calls are let go, so that
 * they meet the ended session. The outcome is checked on the screen and against what the server
 * holds and has logged. The notification tests swap `window.Notification` for a class that keeps a
 * map of what is open, because a test can't look at the notifications of the system.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';
import { moveTo } from './mailbox.ts';

const ANNA = 'anna.berg';
/** How long it takes at most until a window notices a login elsewhere. */
const LOOK = 5000;
/**
 * The segment is the last part of the id and need not be the label on the screen: the tests move
 * mail to the folder shown as "Empty" and look for it under `nothing`.
 */
const folderId = (segment: string) => `tavrostorage://folder/north.example/${ANNA}/${segment}`;

const client = await useClient();

const subjectsIn = async (folder: string): Promise<string[]> => {
  const { list } = await client.as(ANNA, 'Mails.get', {
    folderIds: [folderId(folder)],
    query: { start: 0, limit: -1 },
  });
  return list.map(({ subject }: { subject: string }) => subject);
};

interface Call {
  user?: string;
  code: number;
  params: { folderIds?: string[] };
}

/**
 * The log is the server's, so a call held back in the browser isn't in it before it is let go.
 */
const callsOf = async (method: string): Promise<Call[]> => (await client.side('log', { method })).list;

const expired = (page: Page) => page.getByRole('dialog', { name: 'Your session has expired' });
const rows = (page: Page) => page.getByRole('listbox', { name: 'Messages' }).getByRole('option');
/**
 * `exact` keeps a name from matching a longer label that contains it.
 */
const folder = (page: Page, name: string) =>
  page.getByRole('treeitem').filter({ has: page.getByText(name, { exact: true }) });

/** Holds calls back on their way to the server, so that the session ends before they arrive. */
async function holdBack(page: Page, ...methods: string[]) {
  // A promise runs its function at once, so the real `release` has replaced this empty one before
  // it is returned.
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  let held = 0;
  // The route belongs to this page alone; other windows reach the server unhindered.
  await page.route('**/api/jsonrpc/', async (route) => {
    const { method } = route.request().postDataJSON();
    if (methods.includes(method)) {
      held++;
      // The promise stays resolved after the release, so later calls of the same methods pass
      // without a stop.
      await released;
    }
    await route.continue();
  });
  // One held call is enough to pass, whichever of the methods it belongs to.
  return { release, isHolding: () => expect.poll(() => held).toBeGreaterThan(0) };
}

async function moveFirstMail(page: Page): Promise<string> {
  // Read before the move, because afterwards `first()` would find the next mail.
  const subject = await rows(page).first().locator('.subject').innerText();
  await rows(page).first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Move', exact: true }).click();
  await moveTo(page, 'Empty');
  return subject;
}

async function logInAgain(page: Page): Promise<void> {
  await expired(page).getByLabel('Password:').fill(client.password);
  await page.keyboard.press('Enter');
  // The password was accepted when the dialog is gone; until then the caller must not go on.
  await expired(page).waitFor({ state: 'detached' });
}

test('one login ends the question in every window, and a move, a list and a dialog go on', async () => {
  const page = await client.signIn();
  const other = await client.open('/webmail/', ANNA);
  await rows(other).first().waitFor();
  await rows(page).first().waitFor();

  // Has to stand before the first action, or the move would be on the server before the session
  // ends.
  const way = await holdBack(page, 'Mails.move', 'Mails.get');
  const subject = await moveFirstMail(page);
  await folder(page, 'Sent').click();
  await folder(page, 'Folders').locator('.addIcon').click();
  const dialog = page.getByRole('dialog', { name: 'New Folder' });
  await dialog.getByRole('textbox').first().fill('Minutes of May');
  await way.isHolding();
  // The page's timers now obey the test, so that `runFor` can pass the five seconds of `LOOK`
  // without waiting for them. It comes before the expiry, so that timers started by the expired
  // window are covered.
  await page.clock.install();
  await client.side('session', { user: ANNA, do: 'expire' });
  way.release();
  await expired(page).waitFor();
  // The password goes into the other window; this one has to find out by itself.
  await logInAgain(other);
  await page.clock.runFor(LOOK);
  await expired(page).waitFor({ state: 'detached' });

  // Equality, not mere presence: the mail must have arrived, and nothing else with it.
  await expect.poll(() => subjectsIn('nothing')).toEqual([subject]);
  const sent = await subjectsIn('sent');
  // The list that was held is that of "Sent", so its first row must be one of the mails stored
  // there.
  await expect.poll(async () => sent.includes(await rows(page).first().locator('.subject').innerText())).toBe(true);
  expect(await page.getByRole('alertdialog').count()).toBe(0);
  // Pressed without a click into the dialog first, so both the typed name and the focus must have
  // outlived the login.
  await page.keyboard.press('Enter');
  await folder(page, 'Minutes of May').waitFor();
  expect(await callsOf('Session.login')).toHaveLength(1);
});

test("another user's sign-in in the same browser never receives the waiting work", async () => {
  const page = await client.signIn();
  await rows(page).first().waitFor();
  const way = await holdBack(page, 'Mails.move');
  const subject = await moveFirstMail(page);
  await way.isHolding();
  await page.clock.install();
  await client.side('session', { user: ANNA, do: 'expire' });
  way.release();
  await expired(page).waitFor();

  // Opened under Anna's name but filled in as Ben, which brings both users into one browser.
  const ben = await client.open('/webmail/login/', ANNA);
  await client.fillIn(ben, 'ben.ortiz');
  await ben
    .locator('.userMenuButton')
    .getByRole('button', { name: /Ben Ortiz/ })
    .waitFor();
  await page.clock.runFor(LOOK);
  // A call under Ben's name must be in the log before the dialog is looked at; seen earlier, an
  // open dialog would prove little.
  await expect.poll(async () => (await callsOf('Session.whoAmI')).map(({ user }) => user)).toContain('ben.ortiz');
  expect(await expired(page).isVisible()).toBe(true);
  await logInAgain(page);
  await expect.poll(() => subjectsIn('nothing')).toEqual([subject]);
  expect((await callsOf('Mails.move')).map(({ user }) => user)).not.toContain('ben.ortiz');

  // and he goes on under his own name, though the cookie is hers again
  await folder(ben, 'Drafts').click();
  // The end of the id is compared, so it doesn't matter whose drafts they are. A call without
  // folders gives undefined and doesn't count.
  const isOfDrafts = ({ params }: Call) => params.folderIds?.[0]?.endsWith('/drafts');
  await expect.poll(async () => (await callsOf('Mails.get')).findLast(isOfDrafts)?.user).toBe('ben.ortiz');
});

/** The notifications that are open, by the ids of their mails. */
const shown = (page: Page) => page.evaluate(() => [...(window as unknown as NoticesWindow).shown.keys()].sort());

interface NoticesWindow {
  shown: Map<string, Notification>;
}

async function signInForNotices(): Promise<Page> {
  const page = await client.open('/webmail/login/', ANNA, { permissions: ['notifications'] });
  // An init script runs in documents loaded after it was added. It therefore has to be set before
  // the sign-in that brings up the mailbox.
  await page.context().addInitScript(() => {
    const shown: NoticesWindow['shown'] = new Map();
    Object.assign(window, { shown });
    // The name after `extends` is read before the assignment takes place, so the parent is still
    // the browser's own class.
    window.Notification = class extends Notification {
      constructor(title: string, options?: NotificationOptions) {
        super(title, options);
        shown.set(this.tag, this);
      }

      override close(): void {
        // What the app closes leaves the map, so `shown` lists what is still open and not all that
        // ever was.
        shown.delete(this.tag);
        super.close();
      }

      /** Who doesn't hear that it is shown can't begin to count the seconds until it goes by itself. */
      override addEventListener(type: string, listener: EventListener): void {
        if (type !== 'show') super.addEventListener(type, listener);
      }
    };
  });
  await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { showMailNotifications: true } } });
  await client.fillIn(page, ANNA);
  // The mailbox must be up before a test delivers mail, so that the mail counts as arriving.
  await rows(page).first().waitFor();
  return page;
}

test('of ten mails at once those are told that nobody has read or deleted meanwhile', async () => {
  const page = await signInForNotices();
  const { ids } = await client.side('deliver', { to: ANNA, kind: 'unread', count: 10 });
  await client.as(ANNA, 'Mails.remove', { ids: [ids[1], ids[8]] });
  await client.as(ANNA, 'Mails.set', { mails: [ids[0], ids[9]].map((id) => ({ id, isSeen: true })) });
  // Of the indexes 0 to 9, 1 and 8 were removed and 0 and 9 were read, which leaves the six from 2
  // to 7.
  const left = [2, 3, 4, 5, 6, 7].map((n) => ids[n]);
  // Both sides are sorted, as the order in which notifications open is not what is tested.
  await expect.poll(() => shown(page)).toEqual(left.sort());
  const inbox = { folderIds: [folderId('inbox')], query: { fields: ['isSeen'], start: 0, limit: -1 } };
  // The number is counted anew from the server at each attempt, and title and button must both
  // agree with it: with 7 unread mails the title starts with "(7) " and the button is called
  // "Mail, 7".
  const isCountRight = async () => {
    const { list } = await client.as(ANNA, 'Mails.get', inbox);
    const unread = list.filter(({ isSeen }: { isSeen: boolean }) => !isSeen).length;
    const button = page.getByRole('button', { name: `Mail, ${unread}`, exact: true });
    return (await page.title()).startsWith(`(${unread}) `) && (await button.isVisible());
  };
  await expect.poll(isCountRight).toBe(true);
});

test('the notification of a mail leads to it, also past the filter of another folder', async () => {
  const page = await signInForNotices();
  const mail = { subject: 'Ice on the quay', from: { name: 'Ben', address: 'ben@x.example' } };
  // this folder shows mails with attachments only
  const { ids } = await client.side('deliver', { to: ANNA, mail, folder: folderId('invoices') });
  await expect.poll(() => shown(page)).toEqual(ids);
  // The wait for the window starts before the click, or a window that opens quickly would be
  // missed. The click is an event sent to the notification object, since the system's own display
  // is out of reach.
  const [opened] = await Promise.all([
    page.waitForEvent('popup'),
    page.evaluate(([id]) => (window as unknown as NoticesWindow).shown.get(id)?.dispatchEvent(new Event('click')), ids),
  ]);
  await opened.getByRole('heading', { name: mail.subject }).waitFor();

  // an address that names the mail shows it in its folder
  await page.goto(opened.url().replace('#window/', '#'));
  await page.getByRole('heading', { name: mail.subject }).waitFor();
  // `and` asks for one element that is both a message row and selected, so showing the mail
  // without marking it in the list would fail.
  expect(await rows(page).and(page.locator('[aria-selected=true]')).innerText()).toContain(mail.subject);
});
