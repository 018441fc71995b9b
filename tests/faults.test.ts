import { expect, test } from 'vitest';
import { useClient } from './journey.ts';
import { expectInStep, flag, list, mailsIn, openProjects, PROJECTS } from './mailbox.ts';

const client = await useClient();

// the whole table of faults runs in Node (mail/data/faults.test.ts); here the screen follows the store through some
test('on a bad day the screen still shows what the server has', async () => {
  const page = await openProjects(client);
  const options = list(page).getByRole('option');
  const inStep = () => expectInStep(client, page, PROJECTS, 'Projects');
  // by key, so that the pointer stays on its row
  const closeAlert = () => page.getByRole('alertdialog').getByRole('button').press('Enter');

  for (const [at, fault] of [
    { kind: 'error', code: 2001 },
    { kind: 'delay', ms: 1500 },
  ].entries()) {
    await client.side('fault', { ...fault, match: { method: 'Mails.getById' } });
    await options.nth(at + 2).click();
    if (fault.kind === 'error') await closeAlert();
    await inStep();
  }

  for (const fault of [
    { kind: 'error', code: 2001 },
    { kind: 'partial', indexes: [1], code: 2001 },
    { kind: 'lost' },
  ]) {
    for (const method of ['Mails.set', 'Mails.move']) await client.side('fault', { ...fault, match: { method } });
    await flag(options.last());
    await closeAlert();
    await options.nth(1).click();
    await options.nth(2).click({ modifiers: ['Control'] });
    await list(page).press('Delete');
    await closeAlert();
    await inStep();
  }

  await options.first().click();
  await inStep();
  const { length } = await mailsIn(client, PROJECTS);
  // the session ends with the move on its way; any earlier, the login dialog could open first and take the key
  let hasExpired = false;
  await page.route('**/jsonrpc/**', async (route) => {
    if (!hasExpired && route.request().postData()?.includes('"Mails.move"')) {
      hasExpired = true;
      await client.side('session', { user: 'anna.berg', do: 'expire' });
    }
    await route.fallback();
  });
  await list(page).press('Delete');
  await page.getByRole('dialog', { name: 'Your session has expired' }).getByLabel('Password:').fill(client.password);
  await page.keyboard.press('Enter');
  await expect.poll(() => mailsIn(client, PROJECTS)).toHaveLength(length - 1);
  await inStep();
});
