/*
 * Covers signed and encrypted mails first and then the settings for certificates, passwords,
 * devices, app passwords and the second factor. Two mails are delivered for the first part; the
 * second moves from page to page with `openPage`, while `shown` follows the page that is visible.
 * The certificate options are awaited and passed on to `testTours`.
 */
import { certificateOptions } from '../../tools/localCertificate.ts';
import { type Tour, testTours } from '../axe.ts';
import { list, pressArrived } from '../mailbox.ts';
import { button, chooseInRow, dialog, openPage, rowOf, shownPage, submitPassword } from '../security.ts';

const securityTour: Tour = async ({ page, client, check, checkAndClose }) => {
  // by role, because a list also has unseen rows, from which it takes the heights
  const openMail = (subject: string) => pressArrived(page, list(page).getByRole('option', { name: subject }).first());
  // Both mails are delivered, one after the other, before the first is opened.
  for (const kind of ['encryptedOpen', 'signedByOther']) await client.side('deliver', { to: 'anna.berg', kind });
  await openMail('Contract with the boatyard');
  await button(page, 'Signed').click();
  await checkAndClose('certificate of a signature', dialog(page, 'Certificate'));
  await openMail('Competition: our idea');
  await button(page, 'Display').waitFor();
  await check('encrypted mail', page.locator('.emailPreview .body-encrypted'));
  await button(page, 'Display').click();
  // A wrong password on purpose: the dialog stays, and the check sees it together with its
  // message.
  await submitPassword(dialog(page, 'locked'), 'guess');
  await page.getByText('Incorrect password').waitFor();
  await checkAndClose('unlocking', dialog(page, 'locked'));

  const shown = shownPage(page);
  // Here the right password is given, because the download, import and password buttons below are
  // used on the unlocked page.
  await submitPassword(await openPage(page, 'certificates', 'is locked'), client.password);
  await chooseInRow(rowOf(page, 'library@'), 'Download');
  await checkAndClose('export', dialog(page, 'Download'));
  await button(shown, 'Import').click();
  await checkAndClose('import', dialog(page, 'Import certificate'));
  await button(shown, 'Change password').click();
  await check('certificates', shown);

  // with a colon the certificates' page has it, too
  await (await openPage(page, 'changePassword', /^Current password$/)).getByLabel('New password').fill('anna');
  await check('password', shown);
  await check('hint', page.locator('.passwordValidationHint'));
  // Emptied again before the tour moves on to the devices.
  await shown.getByLabel('New password').fill('');
  await check('devices', await openPage(page, 'devices', 'Phone OS'));
  await chooseInRow(rowOf(page, 'Phone OS'), 'Reset Account');
  await checkAndClose('reset of a device', dialog(page, 'Reset account'));
  await (await openPage(page, 'appPasswords', 'Studio')).getByRole('button', { name: /App Password$/ }).click();
  await check('app passwords', shown);
  await page.evaluate(() => location.assign('#settings/twoFASetup'));
  // Leaving the app passwords brings up a question, and the next page is reached only after this
  // answer.
  await button(page, 'Discard').click();
  // The pattern takes "Set up", "Setup" and "set up" alike.
  await shown.getByRole('button', { name: /set ?up/i }).click();
  await button(page, 'Yes').click();
  // The step is checked once its canvas is there, not while it is still being built.
  await shown.locator('canvas').waitFor();
  await check('second factor', shown);
};

await testTours({ security: securityTour }, ...(await certificateOptions()));
