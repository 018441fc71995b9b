/*
 * Exports a tour of the composer without running it; the caller supplies the page, the look and
 * the checks. It opens the first mail with an attachment, starts a message with Control+l and
 * checks the composer, its menu and the complaint about a missing address.
 */
import type { Tour } from '../axe.ts';
import { list } from '../mailbox.ts';

export const composerTour: Tour = async ({ page, look, check, checkAndClose }) => {
  const composer = page.locator('.emailEditor');
  const press = (name: string) => composer.getByRole('button', { name, exact: true }).click();

  await list(page)
    .getByRole('option')
    .filter({ has: page.getByTitle('Attachment') })
    .first()
    .click();
  await page.keyboard.press('Control+l');
  await composer.locator('.attachmentItem').first().waitFor();
  if (look === 'newer') await press('Text formatting');
  await check('composer', composer);
  await press('More');
  await checkAndClose('options of a mail', page.getByRole('menu'));
  await press('Send');
  await checkAndClose('missing address', page.getByRole('alertdialog'));
};
