/*
 * Follows the photo and the status of people from the server to the windows that show them. The
 * first test lets contacts fail, holds principals and refuses the socket, reads a mail
 * nevertheless, and then expects a new login to bring back what was missing. The second keeps two
 * users signed in and compares what Anna sees of herself with what Ben sees of her. Both find a
 * person as the sender of a delivered mail, which `deliver` puts there and `read` opens.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { PATIENCE } from './client.ts';
import { useClient } from './journey.ts';
import { pressArrived } from './mailbox.ts';

const client = await useClient();

const BEN = { name: 'Ben Ortiz', address: 'ben.ortiz@north.example' };
const ANNA = { name: 'Anna Berg', address: 'anna.berg@north.example' };

/**
 * Photos and statuses arrive after the mail itself, so these checks wait as long as `PATIENCE`
 * says instead of the default of `expect.poll`.
 */
const soon = <T>(read: () => Promise<T>) => expect.poll(read, { timeout: PATIENCE });
const sender = (page: Page) => page.locator('.emailPreview .photoRenderer').first();
const senderStatus = (page: Page) => sender(page).getAttribute('aria-label');
/**
 * The photo is a background image: the computed style is `none` without one, and `url("...")` with
 * one.
 */
const senderPhoto = (page: Page) =>
  sender(page)
    .locator('.clippingBox')
    .evaluate((box) => getComputedStyle(box).backgroundImage);
const ownStatus = (page: Page) => page.locator('.userMenuButton .status').textContent();

async function read(page: Page, subject: string): Promise<void> {
  await pressArrived(page, page.getByRole('option').filter({ hasText: subject }));
  // `deliver` gives its mails this text, so the mail itself is on the screen, not just its row,
  // when this returns.
  await page.locator('.emailPreview').getByText('The text').waitFor();
}

function deliver(to: string, from: object, subject: string): Promise<void> {
  const displayableParts = [{ contentType: 'ctTextPlain', content: 'The text' }];
  return client.side('deliver', { to, mail: { from, subject, displayableParts } });
}

test('mail is read while people are slow or refused, and the photo follows the contact', async () => {
  await deliver('anna.berg', BEN, 'From Ben');
  const match = { method: 'Contacts.getFromCache', targetUser: 'anna.berg@north.example' };
  // These three faults are set before the sign-in, so that the window meets them while it starts.
  await client.side('fault', { kind: 'error', code: 2001, times: 2, match });
  await client.side('fault', { kind: 'hold', match: { method: 'Principals.get' } });
  await client.side('socket', { user: 'anna.berg', do: 'refuse' });
  const page = await client.signIn();
  const failure = page.getByRole('alertdialog').filter({ hasText: 'Failed to load contacts' });
  await failure.getByRole('button', { name: 'OK' }).click();
  await read(page, 'From Ben');
  expect(await senderPhoto(page)).toBe('none');

  // a new login is one of the demands that try again
  await client.side('fault', { kind: 'release' });
  await client.side('socket', { user: 'anna.berg', do: 'accept' });
  // Comes after the release and the open socket, so that what the login tries again can succeed.
  await client.side('session', { user: 'anna.berg', do: 'expire' });
  await page.locator('input[type=password]').fill(client.password);
  await page.keyboard.press('Enter');
  await soon(() => senderPhoto(page)).toContain('/photo/');
  await soon(() => senderStatus(page)).toBe('Online');
  // Takes what stands between the quotes of `url("...")`, so that the picture can be fetched by
  // itself.
  const url = /"(.*)"/.exec(await senderPhoto(page))?.[1] ?? '';
  // `page.request` shares the cookies of the page, so the photo is asked for as Anna.
  expect((await page.request.get(url)).headers()['content-type']).toMatch(/^image\//);

  // a message window copies the contacts, and has a roster of its own
  const loads = async () => (await client.side('log', { method: 'Contacts.getFromCache' })).list.length;
  const loadsBefore = await loads();
  const row = page.getByRole('option').filter({ hasText: 'From Ben' });
  const [popup] = await Promise.all([page.waitForEvent('popup'), row.dblclick()]);
  await soon(() => senderPhoto(popup)).toContain(url);
  await soon(() => senderStatus(popup)).toBe('Online');
  expect(await loads()).toBe(loadsBefore);

  const id = `tavrostorage://${/contact\/.*(?=\/)/.exec(url)?.[0]}`;
  // An empty `photo` takes the picture away, and the open window must follow without a reload.
  await client.as('anna.berg', 'Contacts.set', { contacts: [{ id, photo: {} }] });
  await soon(() => senderPhoto(page)).toBe('none');
});

test('a colleague sees the chosen status, which outlives a reload and a cut socket, but not the login', async () => {
  await deliver('ben.ortiz', ANNA, 'From Anna');
  const [anna, ben] = await Promise.all([client.signIn('anna.berg'), client.signIn('ben.ortiz')]);
  await read(ben, 'From Anna');
  await soon(() => senderStatus(ben)).toBe('Online');
  // Anna's own window is checked first, then Ben's, so a failure tells whether the status was
  // wrong at its source or didn't get across.
  const bothShow = async (status: string) => {
    await soon(() => ownStatus(anna)).toBe(status);
    await soon(() => senderStatus(ben)).toBe(status);
  };

  await anna.locator('.userMenuButton button').click();
  await anna.getByRole('menuitem', { name: 'Do not disturb' }).click();
  await bothShow('Do not disturb');
  await anna.reload();
  await bothShow('Do not disturb');
  await client.side('socket', { user: 'anna.berg', do: 'refuse' });
  await bothShow('Offline');
  await client.side('socket', { user: 'anna.berg', do: 'accept' });
  // Nobody has chosen it again: the status from before the cut must return by itself.
  await bothShow('Do not disturb');

  await anna.locator('.userMenuButton button').click();
  await anna.getByRole('menuitem', { name: 'Logout' }).click();
  await client.fillIn(anna, 'anna.berg');
  await bothShow('Online');
});
