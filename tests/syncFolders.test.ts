/*
 * Saves the choice of folders for the phone on the desktop page, the phone page and a popup, and
 * checks that each picks up what another has stored. Each save is first made to fail: the ticks
 * must survive, and the server must have the new choice after the second try. leftOut reads the
 * server's state, and the alerts array gathers the browser's messages along the way.
 */
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';

const client = await useClient();

const USER = 'anna.berg';
const WRITE = { method: 'Integration.setASyncFolderList' };

const box = (place: Page | Locator, name: string) => place.getByRole('checkbox', { name, exact: true });

/** The user's own folders that don't go to the phone, as the server has it. */
async function leftOut(): Promise<string[]> {
  const { list } = await client.as(USER, 'Integration.getASyncFolderList');
  const folders: { name: string; type: string; placeType: string; synchronize: boolean }[] = list;
  const own = folders.filter(({ placeType, type }) => placeType === 'FPlaceMailbox' && type !== 'FRoot');
  // flatMap drops the synchronized folders by returning an empty array for them. Sorting makes the
  // result independent of the server's order.
  return own.flatMap(({ name, synchronize }) => (synchronize ? [] : name)).sort();
}

async function addFolder(name: string): Promise<void> {
  // The id of the root is made from the first folder's by replacing what follows the last slash:
  // "x/inbox" would give "x/root".
  const { list } = await client.as(USER, 'Integration.getASyncFolderList');
  await client.as(USER, 'Folders.create', {
    folders: [{ parentId: list[0].id.replace(/[^/]*$/, 'root'), name, type: 'FMail' }],
  });
}

test('a choice saved on one of the three pages shows on the others, and no fault passes for a save', async () => {
  // The first name contains markup, which has to show up as plain text for the checkbox to be
  // found.
  const [A, B, C] = ['A <b>1', 'A 2', 'A 3'];
  for (const name of [A, B]) await addFolder(name);
  const page = await client.open('/integration/', USER, { viewport: { width: 1280, height: 2400 } });
  const alerts: string[] = [];
  // An open alert blocks the page, so it is accepted at once after its text is noted.
  page.on('dialog', (alert) => {
    alerts.push(alert.message());
    void alert.accept();
  });
  await client.fillIn(page, USER);
  const list = page.locator('#ActiveSync');
  const save = list.getByRole('button', { name: 'Save' });
  const saved = () => list.getByRole('status').getByText('saved').waitFor();
  await box(list, A).waitFor();
  expect(await save.isDisabled()).toBe(true);

  // the session ends, and the user signs in again in another window
  await box(list, A).uncheck();
  await client.side('session', { user: USER, do: 'expire' });
  await save.click();
  await expect.poll(() => alerts).toEqual(['Session expired']);
  expect(await box(list, A).isChecked()).toBe(false);
  const other = await client.open('/integration/mobile/', USER);
  await client.fillIn(other, USER);
  await other.getByRole('link', { name: 'Page for phones' }).waitFor();
  await save.click();
  await saved();
  expect(await leftOut()).toEqual([A]);

  // the phone: a refused form keeps its ticks
  await other.getByRole('link', { name: 'Page for phones' }).click();
  await other.getByRole('link', { name: 'Check all', exact: true }).first().waitFor();
  expect(await box(other, A).isChecked()).toBe(false);
  await box(other, A).click();
  await other.getByRole('cell', { name: B, exact: true }).last().click();
  await client.side('fault', { kind: 'partial', indexes: [0], code: 1000, match: WRITE });
  await other.getByRole('button', { name: 'Save' }).first().click();
  await other.getByRole('alert').getByText('Server error.').waitFor();
  expect([await box(other, A).isChecked(), await box(other, B).isChecked()]).toEqual([true, false]);
  await other.getByRole('button', { name: 'Save' }).last().click();
  await other.getByRole('alert').getByText('saved').waitFor();
  expect(await leftOut()).toEqual([B]);

  // the dialog: its parent knows neither of the phone's choice nor of the new folder
  await addFolder(C);
  const [dialog] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('button', { name: 'Choose in a window' }).click(),
  ]);
  await dialog.waitForLoadState();
  // The popup shows what the phone page saved, although the page that opened it has not been
  // reloaded.
  expect(await box(dialog, B).isChecked()).toBe(false);
  await box(dialog, B).check();
  for (const name of [A, C]) await box(dialog, name).uncheck();
  await client.side('fault', { kind: 'drop', match: WRITE });
  // The timeout lets evaluate return before the click, which raises a blocking alert.
  await dialog
    .getByRole('button', { name: 'OK', exact: true })
    .evaluate((ok: HTMLElement) => void setTimeout(() => ok.click()));
  await expect.poll(() => alerts.slice(1)).toEqual(['Server is not responding']);
  // The server still has the old choice, but the parent page has already taken over the new one,
  // so its own Save is enough.
  expect([await leftOut(), await box(list, C).isChecked()]).toEqual([[B], false]);
  await save.click();
  await saved();
  // Sorted like leftOut: "A 3" comes before "A <b>1", since digits precede "<".
  expect(await leftOut()).toEqual([C, A].sort());
});
