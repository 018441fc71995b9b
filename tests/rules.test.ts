/*
 * Takes Anna through her filter rules and her spam whitelist, and compares the screen with what
 * the server has stored. The first test makes, renames, moves and edits a rule on the settings
 * page, once in each look, while another client writes in between. The second makes rules while
 * mails are moved, and adds senders to the whitelist on the settings page, by a reply and from the
 * card. Errors and delays are ordered through `fault` just before the step that is to meet them,
 * and `stored` and `spamSettings` read the result past the screen.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type * as api from '../app/web/webmail/api/api.ts';
import { answer, composer, press } from './composer.ts';
import { drag } from './drag.ts';
import { useClient } from './journey.ts';
import { folderId, list, mailsIn, openProjects, PROJECTS, pickTarget } from './mailbox.ts';

const client = await useClient();

const SUPPLIERS = 'Inbox/Suppliers';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * `exact` has no effect when the name is a pattern, so one function serves both.
 */
const box = (page: Page, name: string | RegExp) => page.getByRole('checkbox', { name, exact: true });
const said = (page: Page, text: string) => page.getByRole('status').getByText(text).waitFor();
const fault = (method: string, order: object) => client.side('fault', { ...order, match: { method } });
const stored = async (): Promise<api.FilterRule[]> => (await client.as('anna.berg', 'Filters.get')).filters;
const spamSettings = async () => (await client.as('anna.berg', 'Session.getSpamSettings')).settings;

async function pick(page: Page, field: string, choice: string): Promise<void> {
  // A rule can have several rows with the same field; the last one is the row added most recently.
  await page.getByRole('combobox', { name: field }).last().click();
  await page.getByRole('option', { name: choice, exact: true }).click();
}

/** The first two rules, with a "-" after one that is switched off: on the server, and on the screen. */
async function expectFirst(page: Page, ...expected: string[]): Promise<void> {
  const shown = () =>
    page
      .locator('.ruleMark')
      .evaluateAll((marks) =>
        marks.slice(0, 2).map((mark) => `${mark.ariaLabel}${mark.ariaChecked === 'true' ? '' : '-'}`),
      );
  const held = async () =>
    (await stored()).slice(0, 2).map((rule) => `${rule.description}${rule.isEnabled ? '' : '-'}`);
  // Server and screen are read in the same attempt and must both match. A rule "Bills" that is
  // switched off reads "Bills-" in either.
  await expect.poll(async () => [await held(), await shown()]).toEqual([expected, expected]);
}

test.each([
  ['newer', 3],
  ['older', 2],
])('Anna makes a rule, switches, renames and moves it in the %s look', async (look, webmailVersion) => {
  await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
  const page = await client.signIn('anna.berg', '#settings/filterSettings');
  const faults: string[] = [];
  page.on('pageerror', ({ message }) => faults.push(message));
  const name = page.getByRole('textbox', { name: 'description' });
  // The rest builds on these two rules: "Invoices" is the one that disappears later, "Files from
  // Ben" the neighbour to which positions are compared.
  await expectFirst(page, 'Invoices', 'Files from Ben');

  // a condition without a text would hold for every mail
  await button(page, look === 'newer' ? 'Filter' : 'New Filter').click();
  await name.fill('Bills');
  await pick(page, 'Condition', 'Subject');
  await pick(page, 'Select destination folder', SUPPLIERS);
  await button(page, look === 'newer' ? 'Action' : 'Add row')
    .last()
    .click();
  await pick(page, 'Action', 'Mark as read');
  await button(page, 'Save').click();
  await answer(page, 'Validation Warning', 'OK');
  // Typed without a click, so the warning must have left the focus in the empty field. The comma
  // ends the entry and isn't part of it: "invoice" is what gets stored.
  await page.keyboard.type('invoice,');

  // another window has written meanwhile
  const { dataStamp, filters } = await client.as('anna.berg', 'Filters.get');
  // Writing with the current stamp makes the one this window holds outdated, so its next save is
  // refused. `slice(1)` drops "Invoices".
  await client.as('anna.berg', 'Filters.set', { currentDataStamp: dataStamp, filters: filters.slice(1) });
  await page.keyboard.press('Enter');
  await answer(page, 'Server error', 'OK');
  // The window has taken over the other's rules when this one is gone. The rule being made must
  // still be open, as the next step saves it without typing anything again.
  await button(page, 'Invoices').waitFor({ state: 'detached' });
  await button(page, 'Save').click();
  await said(page, 'Filters settings saved');
  // The new rule comes first, and the chosen "Inbox/Suppliers" is stored as "INBOX/Suppliers".
  // Other properties of the rule aren't compared.
  expect((await stored())[0]).toMatchObject({
    conditions: [{ testedTarget: 'CtSubject', comparator: 'CcContain', parameters: ['invoice'] }],
    actions: [
      { type: 'FaFileInto', parameters: ['INBOX/Suppliers'] },
      { type: 'FaSetReadFlag', parameters: [] },
    ],
  });
  await button(page, 'View Source').click();
  await expect
    .poll(() => page.getByRole('textbox', { name: 'Script' }).inputValue())
    .toContain('fileinto "INBOX/Suppliers"');
  await page.keyboard.press('Escape');

  await box(page, 'Bills').click();
  await expectFirst(page, 'Bills-', 'Files from Ben');
  await button(page, 'Bills').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  await name.fill('Due');
  await page.keyboard.press('Tab'); // not on to the mark of the next one, which Enter would switch off
  await button(page, 'Due').and(page.locator(':focus')).waitFor();
  await button(page, 'Due').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  // Markup in a name has to stay text: the checks below find the rule by exactly these characters.
  await name.fill('<b>Paid</b>');
  // A click elsewhere must keep the new name just as Tab did.
  await page.getByText('Filters', { exact: true }).last().click();
  await expectFirst(page, '<b>Paid</b>-', 'Files from Ben');
  // Dropped on the third row, the first rule ends up second, so it lands before its target.
  await drag(button(page, '<b>Paid</b>'), page.locator('.ruleRow').nth(2));
  await expectFirst(page, 'Files from Ben', '<b>Paid</b>-');
  // No click before this: the rule that was dragged must have the focus.
  await page.keyboard.press('Alt+ArrowUp');
  await expectFirst(page, '<b>Paid</b>-', 'Files from Ben');

  // by keyboard; the way out asks about a change
  await page.keyboard.press('Enter');
  // The second Enter would go to the wrong place if it came before the focus has reached this
  // button.
  await button(page, 'Edit').and(page.locator(':focus')).waitFor();
  await page.keyboard.press('Enter');
  await name.fill('Paid');
  await page.keyboard.press('Tab');
  expect(await page.locator('.ruleRemove:focus').count()).toBe(0); // who goes on with Enter keeps the rule
  // Changes only the hash, so the app itself has to notice the unsaved name and ask.
  await page.evaluate(() => location.assign('#settings/spam'));
  await answer(page, 'Save changes', 'Save');
  await page.getByText('Spam whitelist').waitFor();
  await page.evaluate(() => location.assign('#settings/filterSettings'));
  // After a reload the names come from the server and not from what the page remembers.
  await page.reload();
  await expectFirst(page, 'Paid-', 'Files from Ben');
  expect(faults).toEqual([]);
});

test('Anna makes rules while she moves mails, and trusts senders in three ways', async () => {
  const page = await openProjects(client);
  const rows = list(page).getByRole('option');
  const mails = await mailsIn(client, PROJECTS);
  // Sorted, because the order within the folder doesn't matter here.
  const moved = async () => (await mailsIn(client, folderId('nothing'))).map(({ subject }) => subject).sort();
  const moveWithRule = async (window: Page) => {
    const popover = await pickTarget(window, 'Empty');
    await popover.getByRole('checkbox').check();
    // Read while the popover is open; the caller needs the sender to know which rule to expect.
    const sender = await popover.locator('b').innerText();
    await button(window, 'Move').click();
    return sender;
  };
  const ruleFor = (sender: string) => ({
    description: `Move messages from ${sender} to Empty`,
    conditions: [{ testedTarget: 'CtFrom', comparator: 'CcEqual', parameters: [sender] }],
    actions: [{ type: 'FaFileInto', parameters: ['Empty'] }, { type: 'FaStop' }],
  });

  // from the reading view; the second press only saves the rule that was refused
  await rows.first().click();
  await button(page, 'Move to folder').click();
  // Only saving the rule fails. The move itself goes through, which leaves the popover with half
  // of its work to do.
  await fault('Filters.set', { kind: 'error', code: 2001 });
  const first = await moveWithRule(page);
  await answer(page, 'Server error', 'OK');
  await expect.poll(moved).toEqual([mails[0].subject]);
  // The popover must have finished with the first press before the button is pressed again.
  await page.locator('.filterFromMail:not([aria-busy])').waitFor();
  await button(page, 'Move').click();
  await said(page, 'Future messages will be moved');
  expect((await stored())[0]).toMatchObject(ruleFor(first));
  // Two presses, but one move: the second mustn't send the mail again.
  expect((await client.side('log', { method: 'Mails.move' })).list).toHaveLength(1);

  // a message window waits for its rule
  const [opened] = await Promise.all([page.context().waitForEvent('page'), rows.first().dblclick()]);
  await button(opened, 'Move to folder').click();
  // Makes the rule slower than the move. The lines after the close read the server once, without
  // polling, so a window that closed before its rule was stored would fail.
  await fault('Filters.get', { kind: 'delay', ms: 1500 });
  const [, second] = await Promise.all([opened.waitForEvent('close'), moveWithRule(opened)]);
  expect([(await stored())[0], await moved()]).toMatchObject([
    ruleFor(second),
    [mails[0].subject, mails[1].subject].sort(),
  ]);

  // on the page
  const before = await spamSettings();
  await page.evaluate(() => location.assign('#settings/spam'));
  await page.getByRole('option', { name: 'billing@partners.example' }).click();
  await page.keyboard.press('Delete');
  await box(page, /Deliver spam/).uncheck();
  await box(page, /while sending a reply/).check();
  await button(page, 'Add whitelist rule').click();
  await page.keyboard.type('friend');
  await page.keyboard.press('Enter');
  await answer(page, 'Incorrect address form', 'OK');
  await page.keyboard.type('@home.example');
  await button(page, 'Add whitelist rule').click();
  // The same address with a capital letter. The list expected below has it once, in lower case.
  await page.keyboard.type('Friend@home.example');
  await button(page, 'Save').click();
  await said(page, 'Spam settings saved');
  // The first entry is the one deleted above, hence `slice(1)`.
  const whiteList = [...before.whiteList.slice(1), 'friend@home.example'];
  expect(await spamSettings()).toEqual({
    isEnabled: false,
    whiteListContacts: true,
    autoupdateWhiteList: true,
    whiteList,
  });

  // by a reply, whose window waits for that, and from the card
  await page.evaluate(() => location.assign('#mail'));
  await rows.first().click();
  const [replying] = await Promise.all([page.context().waitForEvent('page'), rows.first().dblclick()]);
  await replying.locator('.toolbarMailReply').first().click();
  await composer(replying).waitFor();
  // Slows down the whitelist so that the window would close too early if it didn't wait for it.
  await fault('Session.getSpamSettings', { kind: 'delay', ms: 1500 });
  await Promise.all([replying.waitForEvent('close'), press(replying, 'Send')]);
  await expect.poll(async () => (await spamSettings()).whiteList.length).toBe(whiteList.length + 1);
  // Takes out the address that the reply has added; otherwise adding it from the card would change
  // nothing.
  await client.as('anna.berg', 'Session.setSpamSettings', { settings: before });
  await page.locator('.emailPreview .from').getByRole('button').click();
  await page.locator('.contactsMenu').getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Add to spam whitelist' }).click();
  await said(page, 'has been added to the spam whitelist');
  expect((await spamSettings()).whiteList).toHaveLength(before.whiteList.length + 1);
});
