/*
 * Checks the composer twice: inside the main page as a reply to a mail with attachments, and in a
 * window of its own as a forwarded mail. The tour's own checks serve the main page, while
 * `checkWindow` searches the second window. The inner composer is cancelled before the window is
 * opened.
 */
import { expect } from 'vitest';
import { findViolations, type Tour, testTours } from '../axe.ts';
import { list } from '../mailbox.ts';

const composerTour: Tour = async ({ page, look, check, checkAndClose }) => {
  const composer = page.locator('.emailEditor');
  const press = (name: string) => composer.getByRole('button', { name, exact: true }).click();

  const withFiles = list(page)
    .getByRole('option')
    .filter({ has: page.getByTitle('Attachment') })
    .first();
  await withFiles.click();
  await page.keyboard.press('Control+l');
  await composer.locator('.attachmentItem').first().waitFor();
  if (look === 'newer') await press('Text formatting');
  await check('composer', composer);
  await press('More');
  await checkAndClose('options of a mail', page.getByRole('menu'));
  await press('Send');
  await checkAndClose('missing address', page.getByRole('alertdialog'));
  await press('Cancel');

  // The wait for the window starts together with the double click; started after it, the wait
  // could miss the event.
  const [opened] = await Promise.all([page.waitForEvent('popup'), withFiles.dblclick()]);
  const checkWindow = async (shown: string) => {
    // Without this wait the search could run on a half-built window and find nothing to object to.
    await opened.locator(shown).first().waitFor();
    expect(await findViolations(opened.locator('html'))).toEqual([]);
  };
  await checkWindow('.attachmentItem');
  await opened.locator('.header-subject').click({ button: 'right' });
  await opened.getByRole('menuitem', { name: 'Forward', exact: true }).click();
  await checkWindow('.emailEditor .attachmentItem');
};

await testTours({ composer: composerTour });
