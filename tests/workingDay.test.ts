/*
 * Plays one long day of two users in two browser pages, as a single test in which later steps live
 * on earlier results. The sender of the first mail becomes a contact, the contact joins a group,
 * the group is invited to a meeting, and the signature set in the settings must turn up in the
 * last mail. Most steps act through the page and wait for a visible answer before the next begins;
 * what was stored is read back through client calls. Errors of both pages gather in `faults` until
 * the end.
 */
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { chatButton, contact, editor, messages } from './chat.ts';
import { composer, press, subject } from './composer.ts';
import { editorOf, named, openCalendar, SERVER_ARGS } from './events.ts';
import { useClient } from './journey.ts';
import { folder, folderId, list, mailsIn, pickTarget } from './mailbox.ts';

/**
 * Awaited at the top of the module, so the test below can rely on a client that is ready.
 */
const client = await useClient(...SERVER_ARGS);

const MINUTE = 60_000;
const ANNA = 'anna.berg';
const BEN = 'ben.ortiz';
const NILS = { name: 'Nils Dahl', address: 'nils@far.example' };

const button = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name, exact: true });
/**
 * The name may carry a number: for `Mail` both "Mail" and "Mail, 3" match, but "Mailbox" does not,
 * thanks to the anchors.
 */
const goTo = (page: Page, module: string) => button(page, new RegExp(`^${module}(, \\d+)?$`)).click();
/**
 * Waits for a status message. After a save or a send this keeps the next step from overtaking the
 * work under way.
 */
const said = (page: Page, words: string) => page.getByRole('status').getByText(words).waitFor();

/** Types the beginning of a name and takes the first suggestion. */
async function addPerson(page: Page, field: Locator, typed: string, name: string): Promise<void> {
  await field.click();
  await page.keyboard.type(typed);
  // Enter must not come before the suggestion is there, or there would be nothing to take.
  await page.getByRole('option', { name }).first().waitFor();
  await page.keyboard.press('Enter');
}

async function choose(item: Locator, command: string): Promise<void> {
  await item.click({ button: 'right' });
  // The menu is looked up in the whole page, as it need not lie inside the item that was clicked.
  await item.page().getByRole('menuitem', { name: command, exact: true }).click();
}

test('Anna works a whole day, and no word of hers is lost', async () => {
  const mail = { subject: 'Steel for the roof', from: NILS, displayableParts: [{ content: 'The drawings, please.' }] };
  // Delivered before the pages open, so that the mail is there when the day begins.
  await client.side('deliver', { to: ANNA, mail });
  const [anna, ben] = await Promise.all([openCalendar(client, ANNA, '#mail'), openCalendar(client, BEN)]);
  const faults: string[] = [];
  // An uncaught error in a page does not fail the test by itself, so the messages are kept for the
  // last assertion.
  for (const page of [anna, ben]) page.on('pageerror', ({ message }) => faults.push(message));
  const { keyboard } = anna;

  // a mail is answered with a file, and its sender becomes a contact
  const steel = list(anna).getByRole('option', { name: 'Steel for the roof' });
  await steel.click();
  await button(anna.locator('.emailPreview'), 'Reply').last().click();
  await keyboard.type('Here they are.');
  // The file exists in memory alone; its four bytes are enough for an upload with a name and a
  // type.
  const drawing = { name: 'roof.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') };
  await composer(anna).locator('input[type=file]').first().setInputFiles(drawing);
  await press(anna, 'Send');
  await said(anna, 'Your message has been sent.');
  await button(anna.locator('.emailPreview .from'), /Nils Dahl/).click();
  await button(anna.locator('.contactsMenu'), 'More').click();
  await anna.getByRole('menuitem', { name: 'Save to my contacts' }).click();
  await said(anna, 'Contact Nils Dahl has been created.');

  // he and Ben are a group, which meets each week in a room
  await goTo(anna, 'Contacts');
  await button(anna, 'New group').click();
  await anna.getByRole('textbox', { name: 'Group name' }).fill('Roof team');
  // The typed text is just a beginning, while the second entry is the full name expected in the
  // suggestions.
  for (const [typed, name] of [
    ['nils d', 'Nils Dahl'],
    ['ben.o', 'Ben Ortiz'],
  ] as const) {
    await addPerson(anna, anna.getByRole('combobox', { name: 'Contacts' }).last(), typed, name);
  }
  await button(anna, 'SAVE').click();
  await anna.getByRole('option', { name: 'Roof team', selected: true }).waitFor();
  await goTo(anna, 'Calendar');
  await button(anna, 'New Event').click();
  const event = editorOf(anna);
  await event.waitFor();
  await keyboard.type('Roof meeting');
  await addPerson(anna, event.getByRole('combobox', { name: 'Attendees' }), 'roof', 'Roof team');
  await event.getByRole('combobox', { name: 'Repeat' }).click();
  await anna.getByRole('option', { name: 'Repeat weekly' }).click();
  await event.getByRole('combobox', { name: 'Where' }).click();
  const harbour = anna.getByRole('option', { name: 'Harbour' });
  // Each round presses the arrow key again and then counts, until the room is offered exactly
  // once. A single key press could come before the rooms are known.
  await expect.poll(() => keyboard.press('ArrowDown').then(() => harbour.count())).toBe(1);
  await harbour.click();
  await button(event, 'Send').click();
  // The editor has to be gone before the day goes on, which shows that the invitation was accepted
  // for sending.
  await event.waitFor({ state: 'hidden' });

  // Ben accepts, and asks
  const notice = ben.locator('.inboxItem').filter({ hasText: 'Roof meeting' });
  await button(ben, /^Meetings, /).click();
  await button(notice, 'Accept').click();
  await notice.waitFor({ state: 'hidden' });
  // Ben comes first, because Anna's line answers his. For each of them the chat is opened for the
  // first time here, so its welcome has to be closed.
  for (const [page, partner, words] of [
    [ben, 'Anna Berg', 'Shall I bring the samples?'],
    [anna, 'Ben Ortiz', 'Please do.'],
  ] as const) {
    await chatButton(page).click();
    await button(page, 'OK, got it').click();
    await contact(page, partner).first().click();
    await editor(page).fill(words);
    await editor(page).press('Enter');
    await messages(page).filter({ hasText: words }).waitFor();
  }
  // The loop saw each line on its writer's side; this one shows that Ben's question reached Anna.
  await messages(anna).filter({ hasText: 'Shall I bring the samples?' }).waitFor();
  // The lengths of the arrays must agree, so this asks for exactly eight meetings, each with the
  // room, Ben's acceptance and Nils among the attendees. The order of the attendees does not
  // matter.
  expect(await named(client, 'Roof meeting')).toMatchObject(
    Array.from({ length: 8 }, () => ({
      location: 'Harbour',
      attendees: expect.arrayContaining([
        expect.objectContaining({ displayName: 'Ben Ortiz', partStatus: 'PartAccepted' }),
        expect.objectContaining({ emailAddress: NILS.address }),
      ]),
    })),
  );

  // the meeting goes out as a file, and a task reminds her
  await goTo(anna, 'Calendar');
  // The window is awaited together with the command that opens it, since its event could otherwise
  // pass unseen.
  const [forwarding] = await Promise.all([
    anna.waitForEvent('popup'),
    choose(anna.locator('.calEvent').filter({ hasText: 'Roof meeting' }).first(), 'Forward as Attachment'),
  ]);
  // The comma at the end closes the address, as it would when typed before a further one.
  await composer(forwarding).getByRole('combobox', { name: 'To', exact: true }).fill('karin.ek@north.example,');
  await subject(forwarding).fill('When we meet');
  // The window closes after sending, so the wait for that starts along with the click.
  await Promise.all([forwarding.waitForEvent('close'), press(forwarding, 'Send')]);
  await goTo(anna, 'Tasks');
  await button(anna, 'New Task').click();
  const task = anna.getByRole('dialog', { name: 'New Task' });
  await task.getByRole('textbox').first().fill('Order the crane');
  await task.getByRole('combobox', { name: 'Date' }).last().fill('3/11/2026');
  await task.getByRole('combobox', { name: 'Time' }).fill('10:20 AM');
  await button(task, 'Create').click();
  await anna.getByRole('option', { name: 'Order the crane', selected: true }).waitFor();
  const reminder = anna.locator('.reminderPopup').getByText('Order the crane');
  // Moves the server's clock and the page's by the same amount; were one left behind, the two
  // would disagree on when the reminder is due.
  const pass = async (minutes: number) => {
    await client.side('clock', { advance: minutes * MINUTE });
    await anna.clock.fastForward(minutes * MINUTE);
  };
  await pass(20);
  // After the leap of 20 minutes time goes on in steps of 15,000 ms (0.25 × 60,000), until the
  // reminder shows.
  await expect.poll(() => pass(0.25).then(() => reminder.isVisible())).toBe(true);
  await reminder.click();

  // mails like the first one are filed from now on; last month's invoice is found and printed
  await goTo(anna, 'Mail');
  await steel.click();
  await button(anna, 'Move to folder').click();
  const popover = await pickTarget(anna, 'Empty');
  // With the box ticked the move also holds for later mails, which the status message below
  // confirms.
  await popover.getByRole('checkbox').check();
  await button(popover, 'Move').click();
  await said(anna, 'Future messages will be moved');
  await anna.getByRole('combobox', { name: /^Search/ }).click();
  await keyboard.type('invoice');
  await anna.getByRole('combobox', { name: 'Select folder' }).click();
  await anna.getByRole('option', { name: 'Invoices', exact: true }).click();
  await anna.getByRole('combobox', { name: 'Start date' }).fill('2/1/2026');
  await anna.getByRole('combobox', { name: 'End date' }).fill('2/28/2026');
  await keyboard.press('Enter');
  const found = list(anna).getByRole('option');
  // A function, so that each round of the poll reads the dates anew while the results come in.
  const days = () => found.locator('.date').allInnerTexts();
  // Exactly two mails are expected, both from February: "2/14" would match, "12/2" would not,
  // since the pattern is tied to the start.
  await expect.poll(days).toEqual([expect.stringMatching(/^2\//), expect.stringMatching(/^2\//)]);
  await keyboard.press('Escape');
  await found.first().click();
  const received = anna.locator('.emailPreview time.datetime').getByText(/^2\//);
  await button(anna.locator('.emailPreview'), 'More').first().click();
  const [sheet] = await Promise.all([
    anna.waitForEvent('popup'),
    anna.getByRole('menuitem', { name: 'Print', exact: true }).click(),
  ]);
  // The date shown in the preview must also appear on the printed sheet, which ties the sheet to
  // the mail that was opened.
  await sheet.getByText(await received.innerText()).waitFor();
  await sheet.close();

  // a shared calendar, a new signature and the automatic reply
  await goTo(anna, 'Calendar');
  await choose(folder(anna, 'Deadlines'), 'Sharing');
  const sharing = anna.getByRole('dialog', { name: /^Share/ });
  await button(sharing, 'Add').click();
  await keyboard.type('ben.o');
  await anna.getByRole('option', { name: 'Ben Ortiz' }).waitFor();
  await keyboard.press('Enter');
  await button(sharing, 'Save').click();
  await said(anna, 'Share settings were saved successfully.');
  const settings = anna.getByRole('navigation', { name: 'Settings' });
  await button(anna, 'Settings').click();
  await button(settings, 'Email').click();
  // The signature is edited inside a frame, which a plain locator does not enter.
  await anna.frameLocator('.signatureBox iframe').locator('body').fill('Anna, on the roof');
  await button(anna, 'Save').click();
  await said(anna, 'Email settings saved');
  await button(settings, 'Out of Office').click();
  await anna.getByRole('checkbox', { name: /^Enable Out of Office/ }).check();
  await button(anna, 'Save').click();
  await said(anna, 'Out of Office settings saved');

  // in the middle of a long mail the session ends, and later the server is away
  await goTo(anna, 'Mail');
  await button(anna, 'New Email').click();
  await composer(anna).getByRole('combobox', { name: 'To', exact: true }).fill('ben.ortiz@north.example,');
  await subject(anna).fill('The roof');
  // Tab leads from the subject into the text, where the typing goes on.
  await keyboard.press('Tab');
  await keyboard.type('Before the session ends, ');
  // The session ends between two pieces of typing, so the next words fall into the time without a
  // login and must survive it.
  await client.side('session', { user: ANNA, do: 'expire' });
  await keyboard.type('after it, ');
  const expired = anna.getByRole('dialog', { name: 'Your session has expired' });
  await expired.getByLabel('Password:').fill(client.password);
  await keyboard.press('Enter');
  // Typing goes on once the dialog is gone; before that the keys could land in it.
  await expired.waitFor({ state: 'detached' });
  await keyboard.type('after a new login, ');
  // without a draft a send that fails could tell of a first save under way instead
  await press(anna, 'Save');
  await said(anna, 'Your message has been saved.');
  // Cuts the network for the browser context; the last words are typed and the first attempt to
  // send is made without a server.
  await anna.context().setOffline(true);
  await keyboard.type('without a server.');
  await press(anna, 'Send');
  // it may add that the mail may have been sent, unless the client knows already that the server is away
  const unsent = anna.getByRole('alertdialog').filter({ hasText: 'Server is not responding' });
  await button(unsent, 'OK').click();
  await anna.context().setOffline(false);
  // The same composer is sent again, so the text must have outlived the failed attempt.
  await press(anna, 'Send');
  await said(anna, 'Your message has been sent.');
  // Takes the first mail of Ben's inbox as the one just sent, and so depends on the order in which
  // `mailsIn` returns them.
  const [{ id }] = await mailsIn(client, folderId('inbox', BEN), BEN);
  const [long] = (await client.as(BEN, 'Mails.getById', { ids: [id] })).result;
  // The four pieces must follow one another without a gap, so a word lost or doubled at any of the
  // breaks fails here. The signature may come anywhere after them.
  expect(JSON.stringify(long)).toMatch(
    /Before the session ends, after it, after a new login, without a server\..*Anna, on the roof/s,
  );

  // she leaves in another language
  await button(anna, 'Settings').click();
  await button(settings, 'Language & Timezone').click();
  await anna.getByRole('combobox', { name: 'Language' }).click();
  await anna.getByRole('option', { name: 'Deutsch' }).click();
  // Saving a new language loads the page again. The wait for that starts with the click, so that
  // the next steps meet the new page and not the old one.
  await Promise.all([anna.waitForEvent('load'), button(anna, 'Save').click()]);
  await anna.locator('.userMenuButton button').click();
  // From here on the labels are German, so the command is looked up by its German name.
  await anna.getByRole('menuitem', { name: 'Abmelden' }).click();
  // A field whose name ends in `username` belongs to the sign-in form, so its appearance shows
  // that she is logged out.
  await anna.locator('[name$=username]').waitFor();
  // Comes last, so that it covers errors from the whole day in both pages.
  expect(faults).toEqual([]);
});
