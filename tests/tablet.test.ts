/*
 * Drives the webmail by touch under the tablet profile, each test signing in for itself through
 * the shared `client`. The first test walks from the reminders through folders and search to the
 * event editor, where it measures whether a drop-down list stays clear of the field above it and
 * the covered part of the page below. The second watches the hash and the length of the history to
 * see what "back" undoes after taps, and whether a click leaves the history alone.
 */
import { expect, test } from 'vitest';
import { answer } from './composer.ts';
import { editorOf } from './events.ts';
import { useClient } from './journey.ts';
import { folder, list } from './mailbox.ts';
import { coverPage, overhanging, TABLET } from './phone.ts';

const client = await useClient();

test('on a tablet each tap does what it says, and what drops down leaves field and keyboard free', async () => {
  client.keepsReminders = true;
  const page = await client.signIn('anna.berg', '', TABLET);
  const focused = () => page.evaluate(() => document.activeElement?.tagName);

  await page.getByRole('button', { name: /^Reminders/ }).tap();
  const reminders = page.locator('.reminderItem');
  // Read before the first reminder is put off: once the first row shows this text, the old first
  // has gone and the next has moved up.
  const second = await reminders.nth(1).locator('.summary').textContent();
  await reminders.first().getByRole('button', { name: 'Remind' }).tap();
  await page.getByRole('menuitem', { name: '1 hour' }).tap();
  await expect.poll(() => reminders.first().locator('.summary').textContent()).toBe(second);

  const [drafts, newsletters] = [folder(page, 'Drafts'), folder(page, 'Newsletters')];
  await drafts.tap(); // closes the reminders, and no more
  await reminders.first().waitFor({ state: 'hidden' });
  expect(await drafts.and(page.locator('.selected')).count()).toBe(0);
  await newsletters.tap(); // quick taps on one row would be a double click
  await newsletters.and(page.locator('.selected')).waitFor();
  expect(await newsletters.locator('.mailMsgCount').isVisible()).toBe(true);
  const search = page.getByRole('search').getByRole('combobox');
  await search.tap();
  await page.keyboard.type('the');
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('BODY');
  await list(page).getByRole('option').first().waitFor();

  await page.getByRole('button', { name: 'Calendar' }).tap();
  await page.locator('.calEventPropertiesSummary').first().tap();
  const editor = editorOf(page);
  await editor.waitFor();
  await coverPage(page, 100, 500);
  const people = editor.getByPlaceholder('Invite People');
  await people.tap();
  await page.keyboard.type('a');
  const suggestions = page.locator('.picker');
  await suggestions.waitFor();
  const field = await people.boundingBox();
  // A list without a box counts as 0 for both, which fails the next check as long as the field
  // ends below the top of the page.
  const { height = 0, y = 0 } = (await suggestions.boundingBox()) ?? {};
  expect(y).toBeGreaterThanOrEqual((field?.y ?? 0) + (field?.height ?? 0));
  expect(y + height).toBeLessThanOrEqual(600);
  await page.keyboard.press('Backspace');
  await editor.locator('.dateField .fieldTrigger').first().tap();
  await page.locator('.datePicker.picker').waitFor();
  // `inputmode="none"` on the focused element tells the browser to bring up no on-screen keyboard,
  // so the picker keeps its room.
  expect(await page.evaluate(() => document.activeElement?.getAttribute('inputmode'))).toBe('none');

  await page.setViewportSize({ width: 1180, height: 820 });
  await expect.poll(() => overhanging(page)).toEqual([]);
});

test('"Back" closes what a finger has opened, at any width, and leads on from there as with a mouse', async () => {
  const page = await client.signIn('anna.berg', '', TABLET);
  const back = () => page.evaluate(() => history.back());
  const hash = () => new URL(page.url()).hash;
  const places = () => page.evaluate(() => history.length);
  const editor = page.locator('.calEditorWindow');
  const add = page.getByRole('button', { name: 'New Event' });
  await page.getByRole('button', { name: 'Notes' }).tap();
  await page.getByRole('button', { name: 'Calendar' }).tap();
  await add.tap();
  await editor.waitFor();
  await page.keyboard.type('Larch');
  await back();
  await answer(page, 'Save changes?', 'Discard');
  await editor.waitFor({ state: 'hidden' });
  expect(hash()).toBe('#calendar');
  await back();
  await expect.poll(hash).toBe('#notes');

  await page.getByRole('button', { name: 'Calendar' }).click();
  // Going back leaves `history.length` as it was, and a new entry cuts off those ahead. So the
  // count is taken after the calendar has been entered again, when an entry for the editor would
  // raise it.
  const before = await places();
  await add.click();
  await editor.waitFor();
  expect(await places()).toBe(before);
});
