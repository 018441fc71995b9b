/*
 * Opens five events by their summary in the event editor and checks the editor and the panels that
 * belong to it. `open` looks an event up through the client and then opens it in the page, so the
 * summaries must exist in the server's data.
 */
import { type Tour, testTours } from '../axe.ts';
import { setClock } from '../client.ts';
import { edit, editorOf, NOW, named, SERVER_ARGS } from '../events.ts';

const editorTour: Tour = async ({ page, client, look, check, checkAndClose }) => {
  await setClock(page, NOW);
  const editor = editorOf(page);
  const open = async (summary: string) => edit(page, (await named(client, summary))[0]);
  const press = (name: string) => editor.getByRole('button', { name }).click();

  await open('Library: all hands');
  if (look === 'newer') await press('More Options');
  await check('meeting', editor);
  await press('Find meeting time…');
  await checkAndClose('availability', editor.locator('.calFreeBusy'));
  await open('Rowing');
  await press('Edit repeat settings');
  await checkAndClose('custom repeat', page.locator('.recurrenceDetailPanel'));
  await page.keyboard.press('Escape');
  // One locator stands for the editor throughout, so the old one has to be gone before the loop
  // opens the next event.
  await editor.waitFor({ state: 'hidden' });
  for (const summary of ['Plan review with the librarians', 'Door handles', 'Competition debrief']) {
    await open(summary);
    await checkAndClose(summary, editor);
  }
};

await testTours({ 'event editor': editorTour }, ...SERVER_ARGS);
