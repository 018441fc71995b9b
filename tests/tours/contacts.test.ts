/*
 * Checks a contact's card reached from a signed mail, then the contacts module with a person, the
 * form, a group and a new group. Between the two halves a folder is emptied and refilled through
 * client calls, so that the rows the second half clicks are known. `look` decides which button
 * names are used.
 */
import { type Tour, testTours } from '../axe.ts';
import { folder, folderId, pressArrived } from '../mailbox.ts';

const contactsTour: Tour = async ({ page, client, look, check, checkAndClose }) => {
  // Playwright ignores `exact` for a regular expression, so a pattern passed here needs its own
  // anchors, as in `/^New [Gg]roup$/`.
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  await client.side('deliver', { to: 'anna.berg', kind: 'signedValid' });
  await pressArrived(page, page.getByRole('option').filter({ hasText: 'Building permit, signed' }).first());
  await page.getByRole('heading', { name: 'Building permit, signed' }).waitFor();
  await page.locator('.emailPreview .from').getByRole('button').click();
  const card = page.locator('.contactsMenu');
  // The card is checked only once this detail of the person is in it.
  await card.getByText('Head of planning').waitFor();
  await check('card', card);
  await card.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Edit contact' }).click();
  await page.getByRole('textbox', { name: 'Rowing club' }).waitFor();
  await checkAndClose('editor of the card', page.getByRole('dialog', { name: 'Edit contact' }));

  // a small folder with the fullest contact and a group
  const { list } = await client.as('anna.berg', 'Contacts.getFromCache', { folderIds: [folderId('contacts')] });
  const wanted = list.filter(({ commonName }: { commonName: string }) => /Maria Lund|Harbour project/.test(commonName));
  const ids = wanted.map(({ id }: { id: string }) => id);
  // Emptied before the copy; otherwise the copies would join the folder's earlier contacts and
  // `rows.first()` below could be another row.
  await client.as('anna.berg', 'Folders.clearToItemId', { itemId: folderId('private-contacts') });
  await client.as('anna.berg', 'Contacts.copy', { ids, folder: folderId('private-contacts') });
  await page.goto(`${client.origin}/webmail/#contacts`);
  await folder(page, 'Friends').click();
  const rows = page.getByRole('listbox', { name: 'Contacts' }).getByRole('option');
  await rows.filter({ hasText: 'Maria Lund' }).click();
  await page.getByRole('heading', { name: 'Maria Lund' }).waitFor();
  await check('list and person');
  await button(look === 'newer' ? 'Edit Info' : 'Edit').click();
  await page.getByRole('textbox', { name: 'Rowing club' }).waitFor();
  await check('form', page.locator('.moduleMainPart:visible'));
  // In the newer look the button that opened the form also leaves it; otherwise Edit opens it and
  // Cancel leaves it.
  await button(look === 'newer' ? 'Edit Info' : 'Cancel').click();
  // Relies on the group standing above Maria Lund; with another order the wait for its heading
  // would fail.
  await rows.first().click();
  await page.getByRole('heading', { name: 'Harbour project' }).waitFor();
  await check('group', page.locator('.contactView'));
  await button(/^New [Gg]roup$/).click();
  await page.locator('.contactsEditor').getByRole('combobox').fill('a@x.org');
  await page.keyboard.press('Enter');
  await check('new group', page.locator('.contactsEditor'));
};

await testTours({ contacts: contactsTour });
