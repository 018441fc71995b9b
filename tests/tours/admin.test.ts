/*
 * Brings the administration into several states, from the bare page to a grid with a changed cell
 * and an alert, and collects what `findViolations` reports in each. The one expectation comes
 * last, so a run shows all findings together.
 */
import { expect, test } from 'vitest';
import { button, gridRows, openAdmin } from '../admin.ts';
import { findViolations } from '../axe.ts';
import { useClient } from '../journey.ts';

const client = await useClient();

// the library's widgets have the older look only
test('axe-core finds nothing serious in the administration, light and dark', async () => {
  const page = await openAdmin(client);
  const found = await findViolations(page.locator('html'));

  await button(page, 'Edit policies…').click();
  await gridRows(page.getByRole('dialog')).getByText('Office only').dblclick();
  await page.keyboard.type('Changed');
  await page.keyboard.press('Tab');
  // The cell is marked as changed only once Tab has ended the edit, and that marking is to be
  // examined too.
  await page.locator('.changedCell').waitFor();
  found.push(...(await findViolations(page.locator('.floatingLayer'))));
  await button(page, 'Cancel').click();

  await button(page, 'Add alias…').click();
  await page.getByLabel('New Alias:').fill('sales');
  found.push(...(await findViolations(page.getByRole('dialog'))));
  await button(page, 'OK').click();
  found.push(...(await findViolations(page.getByRole('alertdialog'))));
  expect(found).toEqual([]);
});
