/*
 * Provokes an error to get the error report checked, then visits the integration pages and the
 * sign-in page with single sign-on. The report lies in a frame, so its parts are looked up through
 * a frame locator.
 */
import { type Tour, testTours } from '../axe.ts';

/** The error report, which takes the colours of the look; then the pages around the client, which have one look. */
const pagesTour: Tour = async ({ page, client, check, look }) => {
  // `reportError` raises the window's error event as an uncaught exception would, but does not
  // make `evaluate` itself fail.
  await page.evaluate(() => reportError(new Error('On purpose')));
  const report = page.frameLocator('#webAssist');
  await report.getByRole('dialog').waitFor();
  await check('error report', report.locator('html'));
  await report.getByRole('button', { name: 'Show Data' }).click();
  await check('its data', report.locator('html'));
  for (const key of ['Escape', 'Escape']) await page.keyboard.press(key);
  if (look === 'older') return;

  const around = await client.open('/integration/', 'anna.berg');
  await around.locator('#ActiveSync').getByRole('checkbox').first().waitFor();
  await check('integration', around.locator('html'));
  // Each path is also the name of its check.
  for (const path of ['/integration/mobile/dialog', '/integration/mobile/?saved']) {
    await around.goto(client.origin + path);
    await check(path, around.locator('html'));
  }

  // Set before the sign-in page is opened, so that the page finds the offer when it loads.
  await client.side('state', { singleSignOn: { offer: 'all' } });
  const signIn = await client.open('/webmail/login/?reason=expired&disablePreload', 'stranger');
  await signIn.getByRole('alert').waitFor();
  await check('single sign-on', signIn.locator('html'));
};

await testTours({ pages: pagesTour });
