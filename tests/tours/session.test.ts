import { type Tour, testTours } from '../axe.ts';
import { folder } from '../mailbox.ts';

/** The user's menu, the new login after the session has expired, and the sign-in page. */
const sessionTour: Tour = async ({ page, client, check, checkAndClose }) => {
  await page.locator('.userMenuButton').click();
  await check('user menu', page.locator('.floatingPanel:visible'));
  await page.getByRole('menuitem', { name: 'About' }).click();
  await checkAndClose('about', page.getByRole('dialog'));

  await client.side('session', { user: 'anna.berg', do: 'expire' });
  const relogin = page.getByRole('dialog', { name: 'Your session has expired' });
  // no click: the change feed may notice first, and the dialog then covers the folder
  await folder(page, 'Drafts').first().dispatchEvent('mousedown');
  await check('new login', relogin);

  const signIn = await client.open('/webmail/login/', 'stranger');
  await check('sign-in', signIn.locator('html'));
  await client.fillIn(signIn, 'anna.berg', 'wrong');
  await signIn.getByRole('alert').waitFor();
  await check('sign-in refused', signIn.locator('html'));
};

await testTours({ session: sessionTour });
