/*
 * Checks the accessibility of the assistant's labels, panels, error and settings, then signs in as
 * a second user who is offered it. The account's state is set on the server first and the page
 * reloaded, because it was opened before the change.
 */
import { expect } from 'vitest';
import { application, button, row } from '../assistant.ts';
import { findViolations, type Tour, testTours } from '../axe.ts';
import { list } from '../mailbox.ts';

const assistantTour: Tour = async ({ page, client, look, check }) => {
  // Returning early lets the tour pass in this look without a single check.
  if (look === 'older') return; // it has no assistant
  await client.side('state', { user: 'anna.berg', assistantUser: { provisioning: 'enabled' } });
  // The great height leaves room for long content while the labels and insights are checked; the
  // usual 800 is restored for the rest.
  await page.setViewportSize({ width: 1280, height: 3000 });
  await page.reload();
  await row(page, 'A box of old letters').click();
  await row(page, 'A box of old letters').getByText('AI Reasoning').waitFor();
  await row(page, 'Permit 4711').click();
  await button(page, 'View AI Draft').waitFor();
  await check('labels', list(page));
  await button(page, 'AI Insights').click();
  await page.getByRole('button', { name: 'Smart Filter Details' }).click();
  await check('insights', page.locator('.emailPreview'));
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.getByRole('tab', { name: 'Sources' }).click();
  await check('sources', page.locator('.aiInsights'));
  await button(page, 'View AI Draft').click();
  await button(page, 'Good draft').click();
  await page.getByText('Thanks for your feedback').waitFor();
  await check('feedback', page.locator('.aiDraftFeedback'));
  await button(page, 'Ostrel').click();
  await application(page).getByText('Signed in as').waitFor();
  await application(page).getByText('Report an error').click();
  await button(page, 'Try Again').waitFor();
  await check('error', page.locator('.ostrelModule'));
  await page.evaluate(() => location.assign('#settings/ostrelAi'));
  await check('settings', page.locator('.settingsostreladmin:not(.hasNoValues)'));

  // The second user gets a page of their own, `offered`. Escape closes the dialog there, and the
  // banner that is checked next must remain.
  client.keepsAssistant = true;
  const offered = await client.signIn('promo');
  expect(await findViolations(offered.getByRole('dialog'))).toEqual([]);
  await offered.keyboard.press('Escape');
  expect(await findViolations(offered.locator('.ostrelPromoBanner'))).toEqual([]);
};

await testTours({ assistant: assistantTour });
