/*
 * Checks what assistive technology gets from the webmail. `told` flattens Chromium's accessibility
 * tree into lines of text, and `STEPS` pairs each action with the lines that must then appear; the
 * first test runs them in order on one page, so a step relies on the menu, window or selection
 * that the one before left open. The second test reads the login form in the same way. The last
 * looks at roles, removed rows and titles in the DOM itself, for the sake of another browser.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { contact, editor } from './chat.ts';
import { PATIENCE } from './client.ts';
import { composer } from './composer.ts';
import { edit, editorOf, named, openCalendar, SERVER_ARGS } from './events.ts';
import { useClient } from './journey.ts';
import { list } from './mailbox.ts';

const client = await useClient(...SERVER_ARGS);

/**
 * Only these states are written out, so a line compared as a whole isn't upset by others that the
 * tree reports.
 */
const STATES = ['focused', 'pressed', 'checked', 'invalid'];

/** What Chromium tells a screen reader of the page, a line for each thing: `button "Reminders" pressed`. */
async function told(page: Page): Promise<string[]> {
  // The protocol session works in Chromium only. Each call opens its own and detaches it, as
  // polling calls this function over and over.
  const session = await page.context().newCDPSession(page);
  const { nodes } = await session.send('Accessibility.getFullAXTree');
  await session.detach();
  const textOf = (test: (node: (typeof nodes)[number]) => boolean) => nodes.find(test)?.name?.value ?? '';
  return nodes
    .filter(({ ignored }) => !ignored)
    .map(({ childIds, description, name, properties = [], role }) => {
      // A list or field may keep the focus itself and point to its current row with
      // `aria-activedescendant`. The row is found again by its DOM node and written last, as in
      // `listbox "Contacts" focused at Ben Ortiz`.
      const active = properties.find((one) => one.name === 'activedescendant')?.value.relatedNodes?.[0];
      // A state that is off can come as an empty string, as `false` or as the word `false`; all
      // three are left out. Any other value, such as `mixed`, counts as on.
      const states = properties.filter(
        (one) => STATES.includes(one.name) && !['', false, 'false'].includes(one.value.value),
      );
      // Empty parts fall away, except the name: a thing without one is written with `""`, since
      // the quotes make the string non-empty.
      return [
        role?.value,
        // the text of a status is no name
        JSON.stringify(name?.value || textOf(({ nodeId }) => nodeId === childIds?.[0])),
        description?.value && `(${description.value})`,
        ...states.map((one) => one.name),
        active && `at ${textOf(({ backendDOMNodeId }) => backendDOMNodeId === active.backendDOMNodeId)}`,
      ]
        .filter(Boolean)
        .join(' ');
    });
}

/**
 * Changing just the hash keeps the document, so what earlier steps have done to the page isn't
 * lost by a reload.
 */
const go = (page: Page, hash: string) => page.evaluate((to) => (location.hash = to), `#${hash}`);
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const search = async (page: Page, words: string) => {
  await page.getByRole('search').locator('input').fill(words);
  await page.keyboard.press('Enter');
};

/** What the user does, and what is told then. Each begins where the one before has ended. */
const STEPS: [does: string, act: (page: Page) => Promise<unknown>, ...tells: (string | RegExp)[]][] = [
  [
    'shows the pictures of a mail by key',
    (page) => button(page, 'Display images').press('Enter'),
    'article "Message" focused',
    'meter "Storage"',
  ],
  ['opens the orders', (page) => button(page, 'Recent').click(), 'menuitemradio "Recent (Newest on top)" checked'],
  [
    'opens the filters',
    async (page) => {
      // Closes the menu that the step before left open.
      await page.keyboard.press('Escape');
      await button(page, 'Filter By').click();
    },
    'menu "Filter By" focused',
  ],
  [
    'flags a mail',
    async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('toolbar').getByRole('button', { name: 'Flag' }).click();
    },
    /^button "Flag" .*pressed/,
  ],
  ['searches for mails', (page) => search(page, 'terrace'), /^status "\d+ messages ?"/],
  [
    'attaches a file',
    async (page) => {
      await go(page, 'mail/compose');
      // The wait starts before the click and is awaited after it, since the chooser may open at
      // once.
      const chooser = page.waitForEvent('filechooser');
      await composer(page).locator('.fileChooser').first().click();
      await (await chooser).setFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') });
    },
    /^status "1 Attachment ?"/,
  ],
  [
    'looks for it with Tab',
    async (page) => {
      // Tab order is tested backwards: from the sender's field, Shift+Tab has to land on the
      // button that removes the file. The next step presses Enter on it without looking for it
      // again.
      await composer(page).locator('.mailFromsField input').focus();
      await page.keyboard.press('Shift+Tab');
    },
    /^button "Remove: a.txt" .*focused/,
  ],
  ['removes it', (page) => page.keyboard.press('Enter'), /^status "0 Attachments ?"/, /^combobox "To" .*focused/],
  ['looks for a colleague among the contacts', (page) => go(page, 'contacts'), 'option "Adam Aalto"'],
  ['searches for contacts', (page) => search(page, 'Aalto'), /^status "\d+ contacts ?"/],
  [
    'chooses whom to write to',
    async (page) => {
      await go(page, 'messages');
      await button(page, 'OK, got it').click();
      await contact(page, 'Ben').waitFor();
      // The focus goes to the list as a whole. ArrowDown then moves just its current row, which is
      // why the expected line has both `focused` and `at`.
      await page.locator('.threadRows').focus();
      await page.keyboard.press('ArrowDown');
    },
    /^listbox "Contacts" focused at Ben Ortiz/,
  ],
  [
    'writes a message that the server refuses',
    async (page) => {
      await page.keyboard.press('Enter');
      // Set after the conversation is opened and before the text is sent, so that this message is
      // the one refused.
      await client.side('fault', { kind: 'error', code: 1000, match: { method: 'im.sendMessage' } });
      await editor(page).fill('Hello');
      await page.keyboard.press('Enter');
    },
    'StaticText "Failed: Hello"',
  ],
  ['chooses a page of the settings', (page) => go(page, 'settings/delegation'), 'button "Delegation" pressed'],
  [
    'looks at the invitations',
    async (page) => {
      await go(page, 'calendar');
      await button(page, /^Meetings/).press('Enter');
    },
    /^button "Door handles" \(.* 10:30 AM Model shop From: Ben Ortiz\)/,
    /^button "Lighting samples, .*, Tentative"/,
  ],
  [
    'opens a meeting',
    async (page) => edit(page, (await named(client, 'Acoustics of the reading room'))[0]),
    'button "Remove item: Luca Ferri" (Accepted)',
  ],
  [
    'looks for a time at which all guests are free',
    (page) => button(page, 'Find meeting time…').click(),
    'image "9:30 AM - 10:30 AM, Busy"',
  ],
  [
    'opens a repeated event',
    async (page) => {
      // The old editor must be gone before the next event opens, or `editorOf` could find the
      // wrong one.
      await page.keyboard.press('Escape');
      await editorOf(page).waitFor({ state: 'hidden' });
      await edit(page, (await named(client, 'Rowing'))[0]);
    },
    /^combobox "Repeat" \(on Monday and Friday until .*\)/,
  ],
];

test('screen readers are told what others see', async () => {
  // Delivered before the page opens, so that the mail is there to be clicked as the first row; the
  // first step needs its button for showing images.
  await client.side('deliver', { to: 'anna.berg', kind: 'receiptAndPictures' });
  client.keepsInvitations = true;
  const page = await openCalendar(client, 'anna.berg', '#mail');
  await list(page).getByRole('option').first().click();
  for (const [does, act, ...tells] of STEPS) {
    await act(page);
    for (const tell of tells) {
      // The tree follows the page with some delay, so each line is polled for. A string must equal
      // a whole line, while a pattern leaves room for counts, dates and descriptions; the message
      // names the step that failed.
      await expect
        .poll(() => told(page), { message: `who ${does}`, timeout: PATIENCE })
        .toContainEqual(typeof tell === 'string' ? tell : expect.stringMatching(tell));
    }
  }
});

test('a right user name isn’t called wrong, and who sets up the second factor is told of the key', async () => {
  const page = await client.open('/webmail/login/');
  await page.getByLabel('Username').fill('enrol');
  // `toContain` compares whole lines, so an `invalid` at the end of this one would fail the test.
  expect(await told(page)).toContain('textbox "Username" focused');
  await client.fillIn(page, 'enrol');
  await page.getByLabel('2FA Code').waitFor();
  expect(await told(page)).toContainEqual(expect.stringMatching(/^textbox "2FA Code" \(Add this key/));
});

test('rows have nothing that Firefox reads aloud before their names, or instead of them', async () => {
  const page = await client.signIn();
  const tree = page.getByRole('tree', { name: 'Folders' });
  const row = tree.getByRole('treeitem', { name: 'Suppliers' });
  await row.waitFor();
  // The handle keeps the array inside the page, where the observer goes on filling it while keys
  // are pressed. `jsonValue` copies it out at the end.
  const changes = await tree.evaluateHandle((el) => {
    const seen: string[] = [];
    new MutationObserver((records) => {
      for (const { oldValue, removedNodes, target } of records) {
        // Counts only nodes taken from the tree's first child element; changes deeper inside a row
        // are no departure.
        if (removedNodes.length > 0 && target === el.firstElementChild) seen.push('a row has left');
        // `oldValue` is null for added or removed nodes and for a role set for the first time.
        // What remains is an element that had another role before.
        if (oldValue && oldValue !== 'treeitem') seen.push(`a row was ${oldValue}`);
      }
    }).observe(el, { attributeFilter: ['role'], attributeOldValue: true, childList: true, subtree: true });
    return seen;
  });
  await tree.focus();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowRight');
  await tree.getByRole('treeitem', { name: 'Invoices' }).waitFor();
  expect(await changes.jsonValue()).toEqual([]);

  await go(page, 'tasks');
  await page.locator('.taskRow').first().waitFor();
  // `count` doesn't wait, so a row must be there first; with an empty list 0 would prove nothing.
  expect(await page.locator('.taskRow [title]:not([aria-hidden])').count()).toBe(0);
});
