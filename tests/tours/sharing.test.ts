/*
 * Checks the dialogs for shared folders, the navigation of a narrow window and the rights of a
 * shared calendar. The narrow part runs in the newer look alone and sits between the two others.
 */
import { type Tour, testTours } from '../axe.ts';
import { folder, rowsSeen } from '../mailbox.ts';

const sharingTour: Tour = async ({ page, client, check, checkAndClose, look }) => {
  await folder(page, 'SHARED FOLDERS').waitFor();
  await rowsSeen(page);
  await folder(page, 'SHARED FOLDERS').getByTitle('Show more folders').click();
  await page.locator('.subscribingList').getByRole('button', { name: 'Ben Ortiz' }).click();
  await checkAndClose('subscriptions', page.locator('.subscribingDialog'));

  if (look === 'newer') {
    await page.setViewportSize({ width: 360, height: 640 });
    await page.getByRole('button', { name: 'Menu', exact: true }).waitFor();
    await check('narrow bar', page.locator('.navigationBar'));
    await page.getByRole('button', { name: 'Menu', exact: true }).click();
    await checkAndClose('narrow menu', page.locator('.mobileMenu'));
    // The calendar steps below look for the folder list, so the window becomes wide again first.
    await page.setViewportSize({ width: 1280, height: 800 });
  }

  await page.goto(`${client.origin}/webmail/#calendar`);
  await folder(page, 'Team holidays').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Sharing' }).click();
  // Leaves out a dialog that still has the class `unloaded`, so the check waits for the one with
  // its content.
  await checkAndClose('rights', page.locator('.sharingDialog:not(.unloaded)'));
};

await testTours({ sharing: sharingTour });
