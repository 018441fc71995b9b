import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest';
import { TestClient } from './client.ts';
import { expectInStep, flag, list, mailsIn, openProjects, PROJECTS } from './mailbox.ts';

let client: TestClient;
beforeAll(async () => {
  client = await TestClient.start();
});
afterEach(() => client.reset());
afterAll(() => client.stop());

const FAULTS: [name: string, fault: object][] = [
  ['slow', { kind: 'delay', ms: 1500 }],
  ['refused', { kind: 'error', code: 2001 }],
  ['half done', { kind: 'partial', indexes: [1], code: 2001 }],
  ['done, but not answered', { kind: 'lost' }],
  ['never sent', { kind: 'drop' }],
];

describe('the screen shows what the server has', () => {
  test.each(FAULTS)('when commands are %s', async (_, fault) => {
    const page = await openProjects(client);
    // a refusal may be told between two of the user's steps; by key, so that the pointer stays on its row
    await page.addLocatorHandler(page.getByRole('alertdialog'), () => page.keyboard.press('Enter'));
    for (const method of ['Mails.set', 'Mails.move']) await client.side('fault', { ...fault, match: { method } });
    const options = list(page).getByRole('option');
    await flag(options.nth(4));
    await options.nth(1).click();
    await options.nth(2).click({ modifiers: ['Control'] });
    await page.keyboard.press('Delete');
    await expectInStep(client, page, PROJECTS, 'Projects');
  });

  test('when the session has expired, and the user has signed in again', async () => {
    const page = await openProjects(client);
    await client.side('session', { user: 'anna.berg', do: 'expire' });
    await page.keyboard.press('Delete');
    const expired = page.getByRole('dialog', { name: 'Your session has expired' });
    await expired.getByLabel('Password:').fill(client.password);
    await page.keyboard.press('Enter');
    await expectInStep(client, page, PROJECTS, 'Projects');
    expect((await mailsIn(client, PROJECTS)).length).toBe(5);
  });

  test.each(FAULTS.slice(0, 2))('when the text of a mail is %s', async (_, fault) => {
    const page = await openProjects(client);
    await client.side('fault', { ...fault, match: { method: 'Mails.getById' } });
    await list(page).getByRole('option').nth(2).click();
    await expectInStep(client, page, PROJECTS, 'Projects');
  });
});
