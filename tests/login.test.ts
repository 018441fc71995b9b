/*
 * Drives the sign-in form in browser pages, from a mistyped password through the second factor to
 * the client's own address. The tests share one `client`, awaited before they are declared, which
 * opens pages and fills in the form. Through `client.side` a test fetches the valid code or moves
 * the clock, so no time limit is really waited for. Results are read from what the user gets: the
 * alert text, the focus, the address and the banner that `frame` waits for.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';

const client = await useClient();

const path = (page: Page) => page.url().replace(client.origin, '');
/**
 * Resolves once an alert holding this text is visible, and fails by timeout otherwise. A part of
 * the text is enough, which is why "(attempt: 2)" can be looked for alone.
 */
const message = (page: Page, text: string) => page.getByRole('alert').getByText(text).waitFor();
const frame = (page: Page) => page.getByRole('banner').waitFor();
const isFocused = (page: Page, label: string) =>
  page.getByLabel(label).evaluate((field) => field === document.activeElement);

/** The client's own page as the sign-in leads to it; later the client may change the address. */
const arrival = (page: Page) =>
  page.waitForEvent('framenavigated', (one) => one.url().startsWith(`${client.origin}/webmail/#`));

async function enter(page: Page, code: string): Promise<void> {
  await page.getByLabel('2FA Code').fill(code);
  await page.getByRole('button', { name: 'Submit 2FA Code' }).click();
}

async function enterRight(page: Page, user: string): Promise<void> {
  // Fetches the code at the moment of entry, so a call made after the clock was moved gets one
  // that fits the new time.
  await enter(page, (await client.side('code', { user })).code);
}

test('who mistypes the password still gets to the place that was wanted', async () => {
  const page = await client.open('/webmail/#calendar/a%20b');
  expect(path(page)).toBe('/webmail/login/#calendar/a%20b');
  expect(await isFocused(page, 'Username')).toBe(true);
  await client.fillIn(page, 'anna.berg', 'wrong');
  await message(page, 'Incorrect username or password');
  expect([await page.getByLabel('Username').inputValue(), await isFocused(page, 'Password')]).toEqual([
    'anna.berg',
    true,
  ]);
  await client.fillIn(page, 'denied');
  await message(page, 'Access denied by administrator.');
  // `arrival` stands first so that it listens before the form is sent; a navigation that came
  // earlier would be missed.
  const [arrived] = await Promise.all([arrival(page), client.fillIn(page, 'anna.berg')]);
  expect(arrived.url()).toMatch(/#calendar\/a%20b$/);
  await frame(page);
});

test('the second factor is asked for, may be mistyped, and can be guessed only slowly', async () => {
  const page = await client.open('/webmail/#calendar');
  await client.fillIn(page, 'code');
  await page.waitForURL(/2fa/);
  expect(await isFocused(page, '2FA Code')).toBe(true);
  // Of the keys, 1 2 3 give "123", the space adds nothing, 4 5 6 fill the six places and 7 is
  // dropped. The 8 typed before the last digit is dropped too, instead of pushing the 6 out.
  for (const key of [...'123 4567', 'ArrowLeft', '8']) await page.keyboard.press(key === ' ' ? 'Space' : key);
  expect(await page.getByLabel('2FA Code').inputValue()).toBe('123456');
  await enter(page, '12');
  await message(page, 'Wrong 2FA code. Please try again.');
  await enter(page, '12');
  await message(page, '(attempt: 2)');
  await enter(page, '12');
  await message(page, 'Please wait for 30 seconds');
  // During the wait even the right code is refused; otherwise guessing could go on at full speed.
  await enterRight(page, 'code');
  await message(page, 'Please wait for');
  await client.side('clock', { advance: 30_000 });
  const [arrived] = await Promise.all([arrival(page), enterRight(page, 'code')]);
  expect(arrived.url()).toMatch(/#calendar$/);
  await frame(page);
});

test('a user without an authenticator app sets it up while signing in', async () => {
  const page = await client.open();
  await client.fillIn(page, 'enrol');
  await page.getByText('Add this key').waitFor();
  await page.getByLabel('Recovery Email').fill('petra@south.example');
  await enter(page, '12');
  await message(page, 'Wrong 2FA code.');
  await enterRight(page, 'enrol');
  await frame(page);

  const again = await client.open('/webmail/', 'another browser');
  await client.fillIn(again, 'enrol');
  await again.getByLabel('2FA Code').waitFor();
  // The key was confirmed in the first sign-in, so the second asks for a code without offering the
  // setup again.
  expect(await again.getByLabel('Recovery Email').isVisible()).toBe(false);
  await client.side('clock', { advance: 11 * 60_000 });
  // The code itself is right, so the refusal can come only from the eleven minutes that passed
  // since the password was accepted.
  await enterRight(again, 'enrol');
  await message(again, 'Your session has expired.');
});

test('two sign-in pages at once do not stand in each other’s way', async () => {
  const page = await client.open();
  const other = await client.open();
  await client.fillIn(page, 'anna.berg');
  await frame(page);
  // whoever is signed in needs no form, and the open window keeps working
  await other.goto(`${client.origin}/webmail/login/?reason=expired#mail`);
  await frame(other);
  await page.reload();
  await frame(page);
});

test('a browser that is too old hears so, and has nothing to fill in', async () => {
  const userAgent = 'Mozilla/5.0 (compatible; MSIE 9.0; Windows NT 6.1; Trident/5.0)';
  const page = await client.open('/webmail/', '', { userAgent });
  await message(page, 'Your browser or its version is not supported.');
  expect(await page.getByLabel('Username').isVisible()).toBe(false);
});

test('the client is fetched while people type', async () => {
  const page = await client.open('/webmail/blank.html');
  const files: string[] = [];
  // The listener is attached while a blank page is open, so that it also catches the first
  // responses of the login page.
  page.on('response', (response) => void files.push(new URL(response.url()).pathname));
  await page.goto(`${client.origin}/webmail/login/`);
  for (const part of ['start-.*css', 'index-.*js', 'start-.*js', 'EmailPreview-.*js', 'EmailPreview-.*css']) {
    const file = new RegExp(`/resource/${part}$`);
    // Polled because the files may still be on their way when `goto` resolves; `message` names the
    // missing one.
    await expect.poll(() => files.some((path) => file.test(path)), { message: part }).toBe(true);
  }
});
