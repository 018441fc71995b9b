/*
 * Takes the client through its life in the browser: sign-in, reload, logout, expired session, slow
 * or failing server, missing scripts and extra windows. Server faults go through client.side,
 * while missing or damaged files are made with page.route, which has to be undone before the step
 * that is meant to recover. Waits for popups and loads start together with the action that causes
 * them, since an event that fires earlier would be missed.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';

const client = await useClient();

const user = (page: Page) => page.locator('.userMenuButton').getByRole('button', { name: /Anna Berg/ });
const inbox = (page: Page) => page.getByRole('treeitem').getByText('Inbox', { exact: true });
const dialog = (page: Page, name: string) => page.getByRole('alertdialog', { name });
const path = (page: Page) => page.url().replace(client.origin, '');
/**
 * Reads a CSS custom property as computed on the root element, so the tests see the value in force
 * and not just a stored setting.
 */
const tokenOf = (page: Page, name: string) =>
  page.evaluate((token) => getComputedStyle(document.documentElement).getPropertyValue(token), name);

/** Opens the user menu and goes through its entries. */
async function choose(page: Page, ...entries: string[]): Promise<void> {
  await user(page).click();
  for (const name of entries) await page.getByRole('menuitem', { name }).click();
}

test('a wrong password keeps the way open, and the address survives the sign-in', async () => {
  const page = await client.open('/webmail/#mail');
  expect(path(page)).toMatch(/^\/webmail\/login\/.*#mail$/);
  await client.fillIn(page, 'anna.berg', 'wrong');
  await page.waitForURL(/reason=failure/);
  await client.fillIn(page, 'anna.berg');
  await user(page).waitFor();
  // The fragment has to outlast the redirect to the login page, the failed attempt and the
  // successful one.
  expect(path(page)).toBe('/webmail/#mail');
});

test('the frame has landmarks, and buttons that say what they are', async () => {
  const page = await client.signIn();
  const modules = page.getByRole('navigation', { name: 'Modules' });
  await page.getByRole('banner').waitFor();
  await modules.getByRole('button', { name: 'Mail', pressed: true }).waitFor();
  await inbox(page).waitFor();
  await modules.getByRole('button', { name: 'Show/Hide folders' }).click();
  expect(await inbox(page).isVisible()).toBe(false);
});

test('colour, mode and look are the same after a reload', async () => {
  const page = await client.signIn();
  await choose(page, 'Change theme');
  await page.getByRole('radio', { name: '#A60000' }).click();
  // The value may be written in decimal or in hex: a6 is 166, so both rgb(166, 0, 0) and #a60000
  // match.
  await expect.poll(() => tokenOf(page, '--accent-base')).toMatch(/166|a60000/i);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await choose(page, 'Settings');
  // The button works as a switch: pressing "Light mode" leads to the dark theme.
  await page.getByRole('button', { name: 'Light mode' }).click();
  await expect.poll(() => tokenOf(page, '--current-theme')).toBe('dark');
  await page.reload();
  await user(page).waitFor();
  expect(await tokenOf(page, '--current-theme')).toBe('dark');
  expect(await tokenOf(page, '--accent-base')).toMatch(/166|a60000/i);

  await page.getByRole('checkbox', { name: 'Use old webmail' }).click();
  await page.locator('[data-look=older]').getByRole('banner').getByRole('button', { name: 'Email' }).click();
  await inbox(page).waitFor();
});

test('after a logout nobody gets back in, not even by "Back"', async () => {
  const page = await client.signIn();
  const other = await client.open('/webmail/', 'anna.berg');
  await inbox(other).waitFor();
  const row = page.getByRole('listbox', { name: 'Messages' }).getByRole('option').first();
  const [mail] = await Promise.all([page.waitForEvent('popup'), row.dblclick()]);
  await mail.waitForLoadState('networkidle');
  // Even without an answer to the logout the client must end on the login page, and the open mail
  // window must notice the end of the session. The next test drops the request instead, and there
  // the user stays in.
  await client.side('fault', { kind: 'lost', match: { method: 'Session.logout' } });
  await choose(page, 'Logout');
  await page.waitForURL(/login/);
  await mail.getByRole('dialog', { name: 'Your session has expired' }).waitFor();
  await page.goBack();
  await page.waitForURL(/login/);
  expect(await user(page).count()).toBe(0);
});

test('a logout that the server refuses leaves the user at work', async () => {
  const page = await client.signIn();
  await inbox(page).waitFor();
  // times: 0 keeps the fault in force, so asking a second time would not get the logout through
  // either.
  await client.side('fault', { kind: 'drop', times: 0, match: { method: 'Session.logout' } });
  await choose(page, 'Logout');
  await dialog(page, 'Server error').getByText('Failed to logout user').waitFor();
  await page.keyboard.press('Enter');
  // Opening another dialog from the menu shows that the client still works after the failed
  // logout.
  await choose(page, 'About');
  await page.getByRole('dialog', { name: 'Halvern Quorvel® Client' }).waitFor();
  expect(path(page)).toBe('/webmail/#mail');
});

test('an expired session asks for the password, and the page stays', async () => {
  const page = await client.signIn();
  await inbox(page).waitFor();
  await client.side('session', { user: 'anna.berg', do: 'expire' });
  const expired = page.getByRole('dialog', { name: 'Your session has expired' });
  await expired.getByLabel('Password:').fill(client.password);
  await page.keyboard.press('Enter');
  await expired.waitFor({ state: 'detached' });
  await choose(page, 'Help');
  expect(path(page)).toBe('/webmail/#mail');
});

test('a slow server is waited for in sight, and a failing one asked again', async () => {
  const page = await client.signIn();
  await inbox(page).waitFor();
  // From here on the test moves the page's timers, so delays pass through runFor without real
  // waiting.
  await page.clock.install();
  // The name lets the release further down free just this held request.
  await client.side('fault', { kind: 'hold', name: 'folders', match: { method: 'Folders.get' } });
  await page.reload();
  await page.clock.runFor(500);
  await page.getByRole('status').getByText('Initialization…').waitFor();
  await client.side('fault', { kind: 'release', name: 'folders' });
  await inbox(page).waitFor();
  await page.getByText('Initialization…').waitFor({ state: 'detached' });

  await client.side('fault', { kind: 'badJson', match: { method: 'Folders.get' } });
  await page.reload();
  // Three loads have asked for the folders so far: the sign-in, the held reload and this one.
  // Moving the clock before the third request has gone out could pass the time before the retry is
  // even scheduled.
  await expect.poll(async () => (await client.side('log', { method: 'Folders.get' })).list.length).toBe(3);
  await page.clock.runFor(11_000);
  await inbox(page).waitFor();
});

test('code that does not come, and a page without sense, leave a way to start again', async () => {
  const page = await client.signIn();
  await page.route('**/resource/module-*.js', (route) => route.abort());
  // replaceState fires no hashchange event, so the running client does not react, and the notes
  // module is first asked for by the reload.
  await page.evaluate(() => history.replaceState(null, '', '#notes'));
  await page.reload();
  await dialog(page, 'Notes could not be opened.').waitFor();
  // Undone before Enter, which reloads the page: with the route still in place the module would
  // fail again.
  await page.unroute('**/resource/module-*.js');
  await Promise.all([page.waitForEvent('load'), page.keyboard.press('Enter')]);
  await page.locator('.notes').first().waitFor();
  await page.goto(`${client.origin}/webmail/#mail`);

  await page.route('**/webmail/', async (route) => {
    const response = await route.fetch();
    // Taking out the key leaves a value without a name behind the brace, so the data in the page
    // can no longer be parsed. The rest of the response stays as the server sent it.
    await route.fulfill({ response, body: (await response.text()).replace('{"userDetails"', '{') });
  });
  await page.reload();
  await dialog(page, 'The client could not start.').waitFor();
  await page.unroute('**/webmail/');
  await page.keyboard.press('Enter');
  await inbox(page).waitFor();
});

test('without its code the page says so, and so does a dialog', async () => {
  const page = await client.signIn();
  await page.route('**/resource/About-*.js', (route) => route.abort());
  await choose(page, 'About');
  await dialog(page, 'Server is not responding').waitFor();
  await page.unroute('**/resource/About-*.js');
  await page.keyboard.press('Enter');
  // The second try has to succeed in the same page, without a reload, so a failed load must not be
  // remembered.
  await choose(page, 'About');
  await page.getByRole('dialog', { name: 'Halvern Quorvel® Client' }).waitFor();

  await page.route('**/resource/index-*.js', (route) => route.abort());
  await page.reload();
  // The hint appears at the end of an animation; finish() jumps there, so the test need not sit
  // through it.
  await page.evaluate(() => {
    for (const patience of document.getAnimations()) patience.finish();
  });
  await page.getByText('reload the page').waitFor();
});

test.each([
  'Mozilla/5.0 (X11; Linux x86_64; rv:140.0) Gecko/20100101 Firefox/140.0',
  'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/150.0.0.0 Safari/537.36',
])(
  'a browser that never asks again for a script that an import missed imports only what has come: %s',
  async (userAgent) => {
    const page = await client.signIn('anna.berg', '', { userAgent });
    const asked: string[] = [];
    await page.route('**/resource/About-*.js', (route) => {
      asked.push(route.request().resourceType());
      return route.abort();
    });
    await choose(page, 'About');
    await dialog(page, 'Server is not responding').waitFor();
    // A single request of type "fetch" shows that the code is fetched before it is imported. A
    // failed import would make such a browser refuse the same address later without asking the
    // server.
    expect(asked).toEqual(['fetch']);
    await page.unroute('**/resource/About-*.js');
    await page.keyboard.press('Enter');
    await choose(page, 'About');
    await page.getByRole('dialog', { name: 'Halvern Quorvel® Client' }).waitFor();
  },
);

test('help opens beside the client, without a way back into it', async () => {
  const page = await client.signIn();
  const [help] = await Promise.all([page.waitForEvent('popup'), choose(page, 'Help')]);
  await help.getByRole('heading', { name: 'Help' }).waitFor();
  // A null opener means the help page holds no reference through which it could reach the client's
  // window.
  expect([path(help), await help.evaluate(() => window.opener)]).toEqual(['/help/1331/', null]);
});

test('a message window has neither bar nor modules', async () => {
  const page = await client.signIn();
  const [opened] = await Promise.all([
    page.waitForEvent('popup'),
    page.evaluate(() => void window.open('#window/mail/view/x')),
  ]);
  await opened.locator('.webmail').waitFor();
  // count() does not wait, so it says something only after .webmail has appeared above.
  expect(await opened.getByRole('banner').count()).toBe(0);
});
