/*
 * Types part of a name into the search box, takes the first person suggested and checks the hints,
 * the resulting bubble and the bubble's menu. It waits for the first mail before it types.
 */
import { type Tour, testTours } from '../axe.ts';
import { list } from '../mailbox.ts';

const searchTour: Tour = async ({ page, check, checkAndClose }) => {
  const box = page.getByRole('search');
  const hints = page.locator('.searchHints:visible');
  await list(page).getByRole('option').first().waitFor();
  await box.getByRole('combobox').fill('ben');
  const person = hints.getByRole('group', { name: 'People' }).getByRole('option').first();
  await person.waitFor();
  await check('hints', hints);
  await person.click();
  await check('box with a bubble', box);
  await box.getByRole('button', { name: 'Sender' }).click();
  await checkAndClose('selector of a bubble', page.getByRole('menu'));
};

await testTours({ search: searchTour });
