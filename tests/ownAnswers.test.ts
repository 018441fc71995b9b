/*
 * Checks that rows which shift because of the user's own action are held where he saw them. Each
 * entry of `DEEDS` performs one action and names the list in which a hold must follow; an observer
 * inside the page notes the lists where the attribute `data-unasked` appears. The deeds run one
 * after the other on the same page and mailbox, so their order matters: the folder "Ideas"
 * receives a note before it is deleted.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { drag } from './drag.ts';
import { useClient } from './journey.ts';
import { folder, folderId, rowsSeen } from './mailbox.ts';

const client = await useClient();

const ANNA = 'anna.berg';
const row = (page: Page, text: string) => page.getByRole('option').filter({ hasText: text }).first();
const entry = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true });

/** The lists in which a press has meant the row that stood there before, by their names. */
interface WatchedWindow {
  /**
   * Null stands for a list without a label, undefined for a marked element outside any tree or
   * listbox.
   */
  held: Set<string | null | undefined>;
}

/**
 * Runs inside the page, so it can use nothing from this module. A second call makes a fresh set;
 * observers of earlier calls go on filling their own old ones.
 */
const watch = () => {
  const held: WatchedWindow['held'] = new Set();
  Object.assign(window, { held });
  new MutationObserver((changes) => {
    for (const { target } of changes) {
      // Removing the attribute is reported as well, but the element no longer matches then, so
      // only its presence counts.
      if (!(target instanceof Element) || !target.matches('[data-unasked]')) continue;
      held.add(target.closest('[role=tree], [role=listbox]')?.ariaLabel);
    }
  }).observe(document, { attributeFilter: ['data-unasked'], subtree: true });
};

const DEEDS: [deed: string, module: string, list: string, act: (page: Page) => Promise<void>][] = [
  [
    'a mail deleted in a colleague’s folder',
    'mail',
    'Messages',
    async (page) => {
      await folder(page, 'Ben Ortiz').locator('.expander').click();
      await folder(page, 'Sketches').click();
      await row(page, 'Second').click();
      await page.keyboard.press('Delete');
    },
  ],
  [
    'a new folder that leaves the place where it was named',
    'mail',
    'Folders',
    async (page) => {
      await page.getByTitle('Create a new folder').first().click();
      await page.locator('input:focus').fill('Winter');
      await page.keyboard.press('Enter');
    },
  ],
  [
    'a folder dropped into a closed one, which opens',
    'mail',
    'Folders',
    (page) => drag(folder(page, 'Empty'), folder(page, 'Suppliers')),
  ],
  [
    'a suggested address that is forgotten',
    'mail',
    'Suggestions',
    async (page) => {
      await page.keyboard.press('Control+m');
      // Both remembered addresses, zqa and zqb, begin with these letters, so a row is left to move
      // when the first is forgotten.
      await page.locator('.mailAddressField input:focus').pressSequentially('zq');
      await row(page, 'zqa@x.org').hover();
      await row(page, 'zqa@x.org').getByTitle('Remove item').click();
    },
  ],
  ['a note moved to another folder', 'notes', 'Notes', (page) => drag(row(page, 'Books'), folder(page, 'Ideas'))],
  [
    'a folder deleted for good',
    'notes',
    'Folders',
    async (page) => {
      await folder(page, 'Ideas').click({ button: 'right' });
      await entry(page, 'Delete').click();
      await page.getByRole('alertdialog').getByRole('button', { name: 'Permanently delete' }).click();
    },
  ],
];

test('rows that an answer to the user’s own work moves are pressed where he saw them', async () => {
  const sketches = folderId('sketches', 'ben.ortiz');
  // Two mails, so that the list isn't empty once "Second" is deleted.
  for (const subject of ['First', 'Second']) {
    await client.side('deliver', { to: 'ben.ortiz', folder: sketches, mail: { subject } });
  }
  const contacts = ['zqa@x.org', 'zqb@x.org'].map((address) => ({
    folderId: folderId('remembered'),
    emailAddresses: [{ address, type: 'EmailOther', preferred: true }],
  }));
  await client.as(ANNA, 'Contacts.create', { contacts });
  await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { webmailVersion: 2 } } });
  // the change notices hold rows, too, and may overtake the answers
  await client.side('fault', { kind: 'never', times: 0, match: { method: 'Changes.get' } });
  const page = await client.signIn(ANNA);
  for (const [deed, module, list, act] of DEEDS) {
    await page.evaluate((hash) => (location.hash = hash), module);
    await folder(page, module === 'mail' ? 'Inbox' : 'My notes').click();
    await rowsSeen(page);
    // Starts after the rows are there, so that what happened while the folder loaded isn't taken
    // for an effect of the deed.
    await page.evaluate(watch);
    await act(page);
    // Spread into an array, because a Set doesn't come out of the page as one.
    const held = () => page.evaluate(() => [...(window as unknown as WatchedWindow).held]);
    await expect.poll(held, { message: deed }).toContain(list);
  }
});
