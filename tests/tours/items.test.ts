/*
 * Builds one tour for notes and tasks from a shared function and adds a separate one for the
 * reminders pop-up. The three are passed to `testTours` under their own names. The reminders tour
 * makes its own tasks first, while the others use the rows they find.
 */
import { type Tour, testTours } from '../axe.ts';
import { remindingTask } from '../remindingTask.ts';

/** Notes and tasks have the same places: list with preview, menu of a row, editor. */
const itemsTour =
  (name: 'Notes' | 'Tasks'): Tour =>
  async ({ page, client, check, checkAndClose }) => {
    // The name serves twice: 'Notes' gives the address `#notes` here and the label of the list box
    // below.
    await page.goto(`${client.origin}/webmail/#${name.toLowerCase()}`);
    // Counts from zero, so this is the second row; a list with a single row would make the tour
    // fail.
    const row = page.getByRole('listbox', { name }).getByRole('option').nth(1);
    await row.click();
    await check('list and preview');
    await row.click({ button: 'right' });
    await checkAndClose('menu of a row', page.getByRole('menu'));
    await row.dblclick();
    await page.locator('.itemForm').waitFor();
    await check('editor');
  };

const notesTour = itemsTour('Notes');
const tasksTour = itemsTour('Tasks');

const remindersTour: Tour = async ({ page, client, check, checkAndClose }) => {
  await client.as('anna.berg', 'Tasks.create', { tasks: ['Oven', 'Laundry'].map(remindingTask) });
  // The tasks were created outside the page, which is loaded again before the reminders are
  // opened.
  await page.reload();
  await page.getByRole('button', { name: /^Reminders/ }).click();
  const popup = page.locator('.reminderPopup');
  await popup.getByText('Oven').hover();
  await check('pop-up', popup);
  await popup.getByRole('listitem').filter({ hasText: 'Oven' }).getByRole('button', { name: 'Remind' }).click();
  await checkAndClose('menu of times', page.getByRole('menu'));
};

await testTours({ notes: notesTour, tasks: tasksTour, reminders: remindersTour });
