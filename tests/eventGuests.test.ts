/*
 * Makes a repeating meeting with guests, a room, an end date and a file by keyboard, in both
 * looks, and lets the session expire just before sending. `tabTo` carries the focus from field to
 * field, so a control that Tab cannot reach fails the test. The finished meeting is read from the
 * server at the end.
 */
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { editorOf, named, openCalendar, SERVER_ARGS } from './events.ts';
import { useClient } from './journey.ts';

const client = await useClient(...SERVER_ARGS);

const ANNA = 'anna.berg';

const hasFocus = (target: Locator) => target.evaluate((element) => element === document.activeElement);

async function tabTo(page: Page, target: Locator): Promise<void> {
  // Sixty steps are the limit, so an unreachable control ends in a failed check and not in an
  // endless loop. No key is pressed if the target already has the focus.
  for (let step = 0; step < 60 && !(await hasFocus(target)); step++) await page.keyboard.press('Tab');
  expect(await hasFocus(target)).toBe(true);
}

test.each([
  ['newer', 3],
  ['older', 2],
] as const)(
  'in the %s look a meeting is made by keyboard, and keeps its file when the session ends',
  async (_, webmailVersion) => {
    await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
    const page = await openCalendar(client);
    const form = editorOf(page);
    const field = (name: string) => form.getByRole('combobox', { name, exact: true });
    const button = (name: string) => form.getByRole('button', { name, exact: true });
    const keys = async (...names: string[]) => {
      for (const name of names) await page.keyboard.press(name);
    };
    const offered = (name: RegExp) => page.getByRole('option', { name }).first().waitFor();
    await page.getByRole('button', { name: 'New Event' }).press('Enter');
    await form.waitFor();
    await page.keyboard.type('By keys');

    await tabTo(page, field('Attendees'));
    // Comma and semicolon finish the first two addresses, and the rest, "ben.o", is searched for.
    // Escape closes the offers, Backspace brings them back and Enter takes Ben. The last three
    // keys remove the wrong address, which leaves two of three.
    await page.keyboard.type('far@south.example,wrong@south.example;ben.o');
    await offered(/Ben Ortiz/);
    await keys('Escape', 'Backspace');
    await offered(/Ben Ortiz/);
    await keys('Enter', 'Shift+Tab', 'ArrowDown', 'Enter');
    expect(await form.locator('.attendeeView .value').allTextContents()).toEqual(['far@south.example', 'Ben Ortiz']);

    await tabTo(page, field('Where'));
    // the list opens only once the rooms have been read
    const rooms = () => keys('ArrowDown').then(() => page.getByRole('option', { name: 'Harbour' }).count());
    await expect.poll(rooms).toBe(1);
    await page.keyboard.type('har');
    // Enter may come only after the list has narrowed, or it could take another room.
    await page.getByRole('option', { name: 'Lighthouse' }).waitFor({ state: 'hidden' });
    await keys('Enter');

    await tabTo(page, field('Repeat'));
    // The arrows pick the weekly entry, Tab and Enter open its settings, and "2" goes into the
    // interval.
    await keys('ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter', 'Tab', 'Enter', '2');
    const details = page.locator('.recurrenceDetailPanel');
    await tabTo(page, details.getByRole('radio', { name: 'Never' }));
    // The arrow moves on from "Never" to the end date, whose old value is selected so that typing
    // replaces it.
    await keys('ArrowDown', 'Escape', 'Control+a');
    await page.keyboard.type('3/31/2026');
    await keys('Enter');
    await form.getByText('every 2 weeks until 3/31/2026').waitFor();
    await keys('Enter');
    await details.waitFor();
    await keys('Escape');
    await details.waitFor({ state: 'hidden' });
    expect(await hasFocus(button('Edit repeat settings'))).toBe(true);

    const attach = form.locator('.fileAttachBox > button');
    await tabTo(page, attach);
    // The wait has to start before the key is pressed, or the event could be missed.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), attach.press('Enter')]);
    await chooser.setFiles({ name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from('The plan') });
    await form.getByText('Done...').waitFor();
    await tabTo(page, button('Send'));
    await client.side('session', { user: ANNA, do: 'expire' });
    const password = page.getByRole('dialog', { name: 'Your session has expired' }).getByLabel('Password:');
    await password.fill(client.password);
    await keys('Enter');
    await password.waitFor({ state: 'hidden' });
    await button('Send').press('Enter');

    const meeting = {
      location: 'Harbour',
      attachments: [{ name: 'plan.txt', size: 8 }],
      attendees: [{ role: 'RoleOrganizer' }, {}, { displayName: 'Ben Ortiz' }, { role: 'RoleRoom' }],
    };
    // With a start on March 11, the day of `NOW`, the series has March 11 and 25; April 8 is past
    // its end. The size 8 is the length of "The plan".
    await expect.poll(() => named(client, 'By keys')).toMatchObject([meeting, meeting]);
  },
);
