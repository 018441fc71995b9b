/*
 * Takes the calendar from the week view through its menus to the month view and has each screen
 * checked on the way. The tour is one chain in which a step starts from what the step before left
 * open, so the order counts. The page's clock and the `--now` argument share one moment, NOW.
 */
import { type Tour, testTours } from '../axe.ts';
import { setClock } from '../client.ts';
import { folder } from '../mailbox.ts';

/** In the middle of a week, so that there are events that have ended and events to come. */
const NOW = '2026-03-11T12:00:00+01:00';

const calendarTour: Tour = async ({ page, client, check, checkAndClose }) => {
  await setClock(page, NOW);
  await page.goto(`${client.origin}/webmail/#calendar`);
  // The text can match several events, and a click on a locator with more than one match fails,
  // hence `first()`.
  const box = page.locator('.calEvent:visible').filter({ hasText: 'Morning round' }).first();
  const menu = page.getByRole('menu');
  await box.focus();
  await check('week');
  await box.click({ button: 'right' });
  await checkAndClose('menu of an event', menu);
  await folder(page, 'Studio').click({ button: 'right' });
  await checkAndClose('menu of a calendar', menu);
  await page.getByTitle('Choose a month').click();
  await checkAndClose('choice of a month', page.locator('.monthPicker'));
  await page.locator('.calSwitcher button').click();
  // The menu has to stay open here, because the next click chooses Month in it.
  await check('menu of views', menu);
  await page.getByRole('menuitem', { name: 'Month' }).click();
  await page.locator('.monthView .calEvent').first().waitFor();
  await check('month', page.locator('.calendarListPanel'));
};

await testTours({ calendar: calendarTour }, '--now', NOW, '--time-zone', 'Europe/Oslo');
