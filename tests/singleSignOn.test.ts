/*
 * Signs users in through outside providers and by password for each way the login page can offer
 * them, then has a waiting login page sent on by a WebSocket message. The server state decides
 * which buttons appear, so it is set before the page opens. Labels are read after the heading has
 * come, because allTextContents does not wait by itself.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';

const client = await useClient();

const frame = (page: Page) => page.getByRole('banner').waitFor();

async function offered(page: Page): Promise<string[]> {
  await page.getByRole('heading', { level: 1 }).waitFor();
  return page.getByRole('button').allTextContents();
}

test('users sign in through each provider and by password, in every state of the page', async () => {
  const providers = ['Staff account', "Builders' guild", 'Partner login'];
  const link = 'Login with username and password';
  // A provider with a javascript: address must not get a button, so "Script" is missing from the
  // expected lists below.
  const moreProviders = [{ name: 'Script', order: 2, loginURL: 'javascript:alert(1)' }];
  const branding = { CUSTOM_LOGIN_BACKGROUND_COLOR: '#5a1846', CUSTOM_LOGIN_ADDITIONAL_INFO: 'Ask <b>Ben</b>' };
  const states = { none: providers, link: [...providers, link], all: [...providers, 'Login'], form: ['Login'] };

  // The index also picks the provider: none, link and all use numbers 0, 1 and 2, so each provider
  // has its turn, and form goes by password.
  for (const [n, [offer, buttons]] of Object.entries(states).entries()) {
    await client.side('state', { singleSignOn: { offer, branding, moreProviders } });
    const page = await client.open('/webmail/?disablePreload#notes', offer);
    expect(await offered(page)).toEqual(buttons);
    await page.locator('#customText b').getByText('Ben').waitFor();
    const first = page.getByRole('button', { name: buttons[0] });
    // #5a1846 in decimal: 5a is 90, 18 is 24, 46 is 70.
    expect(await first.evaluate((button) => getComputedStyle(button).backgroundColor)).toBe('rgb(90, 24, 70)');
    if (offer === 'form') {
      await client.fillIn(page, 'empty', 'wrong');
      await page.getByRole('alert').getByText('Incorrect username or password').waitFor();
      await client.fillIn(page, 'empty');
      await page.waitForURL(/\/webmail\/#notes/);
    } else {
      await page.getByRole('button', { name: providers[n] }).click();
      await page.getByRole('heading', { name: providers[n] }).waitFor();
      await client.fillIn(page, 'empty');
    }
    await frame(page);
    await page.close();
  }
});

test('the link opens the password form, and a waiting page follows the server', async () => {
  await client.side('state', { singleSignOn: true, relogin: { id: 'abc' } });
  // Any page will do here: the WebSocket route must be in place before the login page loads and
  // connects.
  const page = await client.open('/help/');
  const sockets: { url: string; id: string; send(text: string): void }[] = [];
  await page.routeWebSocket(/^wss:/, (socket) =>
    socket.onMessage((id) => {
      sockets.push({
        url: socket.url(),
        id: String(id),
        send: (text) => socket.send(text),
      });
    }),
  );
  await page.goto(`${client.origin}/webmail/login/?disablePreload`);
  await page.getByRole('button', { name: 'Login with username and password' }).click();
  expect(await offered(page)).toEqual(['Login']);

  await expect.poll(() => sockets).toMatchObject([{ url: 'wss://127.0.0.1:2443/', id: 'abc' }]);
  sockets[0].send('{"url":"/product/"}');
  await page.waitForURL('**/product/');
});
