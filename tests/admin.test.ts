/*
 * Drives the administration's page in a browser, once with mouse and keyboard and once by touch on
 * a smaller screen. Both tests open a page of their own through `openAdmin` and then go from
 * screen to screen, so a step relies on the state that the steps before it have left. What has to
 * outlast a reload is first looked up on the server, and faults are put in on the way to see that
 * the page recovers.
 */
import { expect, test } from 'vitest';
import { button, gridRows, openAdmin } from './admin.ts';
import { useClient } from './journey.ts';

const client = await useClient();

test('the five definitions work by pointer and keys, and column widths outlast a reload', async () => {
  const page = await openAdmin(client);
  const errors: unknown[] = [];
  page.on('pageerror', (error) => errors.push(error));
  const firstRow = () => gridRows(page).first().innerText();

  await button(page, 'From').click();
  await button(page, 'From Sort ascending').click();
  // The sorted rows may come some time after the click, so the first row is read until it fits.
  await expect.poll(firstRow).toContain('192.0.2.229');
  await button(page, 'Last page').click();
  await page.getByText('101 – 130 of 130').waitFor();
  await page.getByRole('tab', { name: 'Active Web Sessions' }).click();
  // The name holds markup, and this text is found only if it is shown as plain characters instead
  // of becoming an element.
  await gridRows(page).getByText('<i>guest</i>').waitFor();
  await button(page, 'Client Address').press('Shift+ArrowRight');
  const saved = () => client.as('anna.berg', 'Session.getSettings', { query: [['admin', 'activeWebSessions']] });
  // The width must have reached the server before the reload below, or the page would come back
  // without it.
  await expect.poll(async () => JSON.stringify(await saved())).toContain('"clientAddress":130');

  // the automatic refresh runs only while its screen is shown
  await page.clock.install();
  // The clock is installed before the reload, so that the new page starts its timers on it.
  await page.reload();
  await page.getByRole('tab', { name: 'Active Web Sessions' }).click();
  expect((await button(page, 'Client Address').boundingBox())?.width).toBe(130);
  await gridRows(page).first().waitFor();
  // From here on a reload of this grid only counts, which shows whether the refresh runs without
  // waiting for rows.
  await page.evaluate(`{
    const grid = dedov.lib.t_getWidgetById('activeConnections');
    window.refreshes = 0;
    grid.t_reloadData = () => refreshes++;
  }`);
  // A jump of the clock fires a due timer at most once, however long it is, so the checks ask for
  // more than none and not for an exact number.
  const refreshesIn = async (ms: number) => {
    const before = await page.evaluate<number>('refreshes');
    await page.clock.fastForward(ms);
    return (await page.evaluate<number>('refreshes')) - before;
  };
  expect(await refreshesIn(10_000)).toBeGreaterThan(0);
  await button(page, 'Company contacts').click();
  await gridRows(page).getByText('Wood & <Stone>').waitFor();
  // Three times as long as the jump that is enough while the screen is shown.
  expect(await refreshesIn(30_000)).toBe(0);
  await button(page, 'Connections').click();
  await page.getByRole('tab', { name: 'Active Connections', selected: true }).waitFor();
  expect(await refreshesIn(10_000)).toBeGreaterThan(0);

  await button(page, 'Policies').click();
  await gridRows(page).getByText('Guests <web>').waitFor();
  await button(page, 'Edit policies…').press('Enter');
  const policies = page.getByRole('dialog', { name: 'Access Policy' });
  await policies.getByRole('listbox').press('ArrowDown');
  // These keys go to whatever has the focus, so each relies on where the one before has left it.
  await page.keyboard.press('Enter');
  await page.keyboard.type('Nobody');
  await page.keyboard.press('Enter');
  await gridRows(policies).getByText('Nobody').waitFor();
  await page.keyboard.press('Escape');
  await policies.waitFor({ state: 'hidden' });
  await page.keyboard.press('Enter'); // the focus is back on the button
  await gridRows(policies).getByText('No restriction').waitFor();
  await button(policies, 'OK').click();

  await button(page, 'Add alias…').click();
  const alias = page.getByLabel('New Alias:');
  await alias.press('Enter');
  expect(await alias.getAttribute('aria-invalid')).toBe('true');
  await page.keyboard.insertText('x'.repeat(70));
  await page.keyboard.press('Enter');
  // Seventy characters went in, and they would contain 67 as well; `exact` makes sure that the
  // alert shows just 67.
  await page.getByRole('alertdialog').getByText('x'.repeat(67), { exact: true }).waitFor();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  // Null means that the attribute is gone, not that it says false.
  expect([await alias.inputValue(), await alias.getAttribute('aria-invalid')]).toEqual(['', null]);
  // The listener belongs to the page object and outlasts the reload, so errors from before and
  // after it are here.
  expect(errors).toEqual([]);
});

test('by touch a cell is edited at one tap, and no fault leaves a mask', async () => {
  const page = await openAdmin(client, { hasTouch: true, viewport: { width: 820, height: 1000 } });
  const alert = page.getByRole('alertdialog');
  const dismiss = async (text: string) => {
    await alert.getByText(text).waitFor();
    await button(alert, 'OK').tap();
    await alert.waitFor({ state: 'hidden' });
    // A mask that stayed behind would keep covering the page after the alert has gone.
    expect(await page.locator('.mask').count()).toBe(0);
  };

  await button(page, 'Policies').tap();
  await gridRows(page).getByText('Office only').tap();
  await page.getByRole('textbox', { name: 'Name' }).fill('At home');
  // Nothing has confirmed the new name yet: leaving the screen has to store it, and coming back
  // shows whether it did.
  await button(page, 'Company contacts').tap();
  await gridRows(page).getByText('Studio').waitFor();
  await button(page, 'Policies').tap();
  await gridRows(page).getByText('At home').waitFor();

  // Just the first request for this script fails, so the second tap has to ask for it again
  // instead of keeping the failure.
  await page.route('**/addAlias.js*', (route) => route.abort(), { times: 1 });
  await button(page, 'Add alias…').tap();
  await dismiss('Server is not responding');
  await button(page, 'Add alias…').tap();
  await button(page, 'Cancel').tap();

  const match = { method: 'Server.getConnections' };
  await client.side('fault', { match, kind: 'error', code: 1000, message: '<img src=x> refused' });
  await button(page, 'Connections').tap();
  await dismiss('<img src=x> refused');
  // The refused call must not leave the grid empty.
  expect(await gridRows(page).count()).toBeGreaterThan(0);
});
