/*
 * Walks the mail screen: a mail with an attachment, the menus around it, moving a mail, the
 * commands of a folder, an empty folder and a list that fails to load. `check` is used where the
 * next step still needs what is open, `checkAndClose` where the next step starts afresh.
 */
import { type Tour, testTours } from '../axe.ts';
import { folder, list } from '../mailbox.ts';

const mailTour: Tour = async ({ page, client, look, check, checkAndClose }) => {
  const menu = page.getByRole('menu');
  const choose = (name: string) => page.getByRole('menuitem', { name, exact: true }).click();
  const rows = list(page).getByRole('option');

  await rows
    .filter({ has: page.getByTitle('Attachment') })
    .first()
    .click();
  await page.locator('.attachmentItem').first().waitFor();
  await check('mail screen');
  await page.locator('.attachment-menu').first().click();
  await checkAndClose('menu of an attachment', menu);
  // `all()` does not wait: it takes the buttons present now, and with none the loop would pass
  // without a check. The wait for the attachment above comes first for that reason, too.
  for (const button of await page.locator('.sortByField > button, .pagerRange > button').all()) {
    await button.click();
    await checkAndClose('menu of the pager', menu);
  }
  if (look === 'newer') {
    await page.locator('.webmailButton.moreMenuIcon').click();
    await checkAndClose('menu of the reading view', menu);
  }
  await rows.nth(3).click({ button: 'right' });
  await check('menu of a row', menu);
  await choose('Move');
  await checkAndClose('folders to move to', page.locator('.filterFromMail'));

  const projects = folder(page, 'Projects').first();
  await projects.click({ button: 'right' });
  await check('menu of a folder', menu);
  await choose('Rename');
  await checkAndClose('name of a folder', page.locator('.floating:has(input):visible'));
  await projects.click({ button: 'right' });
  await choose('Delete');
  await checkAndClose('question', page.getByRole('alertdialog'));

  await folder(page, 'Empty').click();
  await page.locator('.mailListView').getByText('No messages').waitFor();
  await check('empty folder', page.locator('.simpleMailList'));
  // Planted while another folder is shown, so that the click on Projects asks for mails and gets
  // the error.
  await client.side('fault', { kind: 'error', code: 2001, match: { method: 'Mails.get' } });
  await projects.click();
  await checkAndClose('error box', page.getByRole('alertdialog'));
  // The same failure leaves a second trace in the list behind the box, which is checked once the
  // box is closed.
  await check('failed list', page.locator('.simpleMailList'));
};

await testTours({ mail: mailTour });
