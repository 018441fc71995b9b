/*
 * Opens the settings pages one after another and checks each, with extra stops at a delegate's
 * menu and at the period of the automatic reply. `open` changes the hash, waits for a text that
 * belongs to the page and then checks the whole settings module under the page's id.
 */
import { type Tour, testTours } from '../axe.ts';

const settingsTour: Tour = async ({ page, check, checkAndClose }) => {
  const shown = page.locator('.settingspanel:visible');
  const open = async (id: string, name: string | RegExp) => {
    // The hash goes in as an argument because the function runs in the browser, where `id` is not
    // in scope.
    await page.evaluate((hash) => location.assign(hash), `#settings/${id}`);
    // A body that is still inert does not count as shown.
    await shown.locator('.panelBody:not([inert])').getByText(name).first().waitFor();
    await check(id, page.locator('.settingsModule'));
  };

  await open('mailOptions', 'Preview pane');
  await open('languageTimeOptions', 'Date and Time');
  await open('reminders', 'Show reminders in toolbar');
  await open('chat', 'Use sound');
  await open('click2Call', 'Select default extension:');
  await open('quotaInfo', 'Items Count');
  await open('syncFolders', 'Family');
  await open('delegation', 'Tove Holm');
  await shown.getByRole('button', { name: 'More' }).first().click();
  await checkAndClose('menu of a delegate', page.getByRole('menu'));
  await open('outOfOfficeOptions', 'Setting of automated responses');
  // `force` skips Playwright's test whether the element can receive the click.
  await shown.locator('.replyDates').click({ force: true });
  await shown.getByRole('combobox', { name: 'Start Date' }).click();
  await check('reply with its period', shown);
  await checkAndClose('calendar of a date field', page.locator('.datePicker.picker'));
};

await testTours({ settings: settingsTour });
