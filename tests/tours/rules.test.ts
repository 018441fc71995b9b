/*
 * Checks the settings for mail rules, from the menu of a rule through viewing and editing to its
 * script, and then the spam settings. Buttons are looked up in the visible panel at the moment of
 * use, so one helper serves both settings pages.
 */
import { type Tour, testTours } from '../axe.ts';

const rulesTour: Tour = async ({ page, check, checkAndClose }) => {
  const shown = page.locator('.settingspanel:visible');
  const button = (name: string) => shown.getByRole('button', { name, exact: true });

  // A change of the hash alone switches the page without loading the client anew.
  await page.evaluate(() => location.assign('#settings/filterSettings'));
  await button('Large mails').click({ button: 'right' });
  await checkAndClose('menu of a rule', page.getByRole('menu'));
  await button('Large mails').click();
  await button('Edit').waitFor();
  await check('viewed rule', shown);
  await button('Edit').click();
  await check('edited rule', page.locator('.ruleRow.open'));
  await button('View Source').click();
  // This button marks the script as shown; without the wait the check could still meet the form.
  await button('Edit Source').waitFor();
  await check('script', page.locator('.ruleRow.open'));
  await button('Old project').click();
  await button('Edit').click();
  await shown.getByRole('combobox', { name: 'Select destination folder' }).click();
  await checkAndClose('folders', page.locator('.picker:visible'));

  await page.evaluate(() => location.assign('#settings/spam'));
  await button('Add whitelist rule').click();
  await check('spam settings', shown);
  await checkAndClose('new address', page.locator('.editor:visible'));
};

await testTours({ rules: rulesTour });
