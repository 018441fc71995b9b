/*
 * Takes the event editor through whole journeys: a series with guest, room and files, the guest's
 * answer, partial changes, renames, refusals, deletion and leaving by Back. Each step is done on
 * the screen, and its result is then polled from the server through `named` and `first`, because
 * saving goes on after the window has closed. The clock stands at `NOW` for server and page, so
 * dates can be written out. Looks are chosen in the settings before the page opens.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type * as api from '../app/web/webmail/api/catalogue/types.ts';
import { edit, editorOf, named, occurrences, openCalendar, SERVER_ARGS } from './events.ts';
import { useClient } from './journey.ts';
import { list } from './mailbox.ts';

const client = await useClient(...SERVER_ARGS);

const [ANNA, BEN] = ['anna.berg', 'ben.ortiz'];

/**
 * `exact` keeps "Send" from matching "Send Update"; `last` settles it when several buttons carry
 * the same name.
 */
const press = (page: Page, name: string) => editorOf(page).getByRole('button', { name, exact: true }).last().click();
/**
 * `exact` has no effect when the name is a regular expression, so such a pattern needs its own
 * anchors.
 */
const answer = (page: Page, name: string | RegExp) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).last().click();
const summary = (page: Page) => editorOf(page).getByLabel('Event summary');
const closed = (page: Page) => editorOf(page).waitFor({ state: 'hidden' });
const file = (name: string, text: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(text) });
/**
 * Gives undefined when nothing matches, which the tests use to see that an event is gone. `named`
 * compares the end of the summary, so "of the jury" finds "Opening of the jury" too.
 */
const first = async (name: string, user?: string) => (await named(client, name, user))[0];

/**
 * The option is sought in the whole page, not inside the editor as the field is.
 */
async function choose(page: Page, field: string, entry: string | RegExp): Promise<void> {
  await editorOf(page).getByRole('combobox', { name: field, exact: true }).press('ArrowDown');
  await page.getByRole('option', { name: entry }).click();
}

test.each([
  ['newer', 3],
  ['older', 2],
] as const)(
  'in the %s look Anna sends a series, Ben answers, and she changes parts of it',
  async (look, webmailVersion) => {
    // Both users need the setting before they sign in, as `openCalendar` opens the page with it.
    for (const user of [ANNA, BEN])
      await client.as(user, 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
    const anna = await openCalendar(client);
    const form = editorOf(anna);
    await anna.getByRole('button', { name: 'New Event' }).click();
    await form.waitFor();
    // Typed without a click, so the summary must have the focus in a new event. The tag in the
    // name, like the one in a file name below, has to survive as plain text.
    await anna.keyboard.type('Jury <b>');
    await form.getByRole('combobox', { name: 'Start Date' }).fill('3/24/2026');
    await form.getByRole('combobox', { name: 'Attendees' }).fill(`${BEN}@north.example`);
    await anna.keyboard.press('Enter');
    await form.locator('.attendeeView .row').waitFor();
    // Adding a guest must make the client ask for free and busy times; the log shows that it did.
    await expect
      .poll(async () => (await client.side('log', { method: 'FreeBusy.get' })).list.length)
      .toBeGreaterThan(0);
    await choose(anna, 'Where', 'Lighthouse');
    await choose(anna, 'Repeat', /weekly/i);
    await press(anna, 'Edit repeat settings');
    await anna.locator('.recurrenceDetailPanel .interval input').fill('2');
    await anna.keyboard.press('Enter');
    await form.getByText(/every 2 weeks/).waitFor();
    // Pressed only in the newer look, before the travel time and the files are filled in.
    if (look === 'newer') await press(anna, 'More Options');
    await form.locator('.travelMinutes input').fill('30');
    await form
      .locator('input[type=file]')
      .setInputFiles([file('brief.txt', 'The brief'), file('<i>plan.txt', 'The plan')]);

    await press(anna, 'Find meeting time…');
    await form.locator('.calFreeBusyTimeSection').first().waitFor({ state: 'attached' });
    // The end follows the start and keeps the length of one hour: 19:00 typed gives 8:00 PM.
    await form.getByRole('combobox', { name: 'Start Time' }).fill('19:00');
    await anna.keyboard.press('Tab');
    await expect.poll(() => form.getByRole('combobox', { name: 'End Time' }).inputValue()).toBe('8:00 PM');
    await press(anna, 'Send');
    await closed(anna);
    // Cuts month, day, hour and minute out of the start: "20260324T190000+0100" becomes
    // "0324T1900".
    const starts = async () => (await named(client, 'Jury <b>')).map(({ start }) => start?.slice(4, 13));
    // Every second week from March 24 gives April 7 and 21; May 5 lies outside the span that
    // `occurrences` reads. The hour stays 19:00 across the change to summer time on March 29.
    await expect.poll(starts).toEqual(['0324T1900', '0407T1900', '0421T1900']);
    // Arrays are compared by length too, so there are exactly three attendees. The room is one of
    // them because it was chosen under "Where".
    expect(await first('Jury <b>')).toMatchObject({
      location: 'Lighthouse',
      travelMinutes: 30,
      reminder: { minutesBeforeStart: 45 },
      attendees: [{ role: 'RoleOrganizer' }, { emailAddress: `${BEN}@north.example` }, { role: 'RoleRoom' }],
    });

    const ben = await openCalendar(client, BEN);
    // Ben's occurrence is looked up in his own calendar, not taken over from Anna's.
    await edit(ben, await first('Jury <b>', BEN));
    await editorOf(ben).getByText('every 2 weeks').first().waitFor({ state: 'attached' });
    await editorOf(ben).locator('.attachment-row', { hasText: '<i>plan.txt' }).waitFor();
    const [{ url }] = (await first('Jury <b>', BEN)).attachments ?? [];
    // `ben.request` shares the cookies of his page, so the file is fetched in his session.
    expect(await (await ben.request.get(client.origin + url)).text()).toBe('The brief');
    await editorOf(ben).getByLabel('Your reply').fill('Gladly');
    await choose(ben, 'Reminder', '1 hour');
    await press(ben, 'Accept');
    await closed(ben);
    // Ben is attendee 1, after the organizer. One answer has to show in all three occurrences that
    // Anna sees.
    const replies = async () => (await named(client, 'Jury <b>')).map(({ attendees }) => attendees?.[1].partStatus);
    await expect.poll(replies).toEqual(['PartAccepted', 'PartAccepted', 'PartAccepted']);
    // The reminder is Ben's own choice: "1 hour" is stored as 60 minutes in his calendar.
    await expect.poll(async () => (await first('Jury <b>', BEN)).reminder).toMatchObject({ minutesBeforeStart: 60 });
    const sent = (await client.side('log', { method: 'Occurrences.setPartStatus' })).list;
    expect(sent).toMatchObject([{ params: { response: { status: 'PartAccepted', message: 'Gladly' } } }]);

    // The order matters. "This Event" renames March 24 only, so the next `first('Jury <b>')` finds
    // April 7, and "Future Events" from there covers April 7 and 21. That makes one "Opening" and
    // two "Later" below.
    for (const [name, scope] of [
      ['Opening', 'This Event'],
      ['Later', 'Future Events'],
    ]) {
      await edit(anna, await first('Jury <b>'));
      await summary(anna).fill(`${name} of the jury`);
      await press(anna, 'Send Update');
      await answer(anna, scope);
      // Without this wait the next round could still find the occurrence just renamed under its
      // old name.
      await expect.poll(() => first(`${name} of the jury`)).toBeDefined();
    }
    const ofBen = (await named(client, 'of the jury', BEN)).map((one) => [one.summary, one.attachments?.length]);
    expect(ofBen).toEqual([
      ['Opening of the jury', 2],
      ['Later of the jury', 2],
      ['Later of the jury', 2],
    ]);
  },
);

/** What a rename must leave as it was. */
const kept = ({ summary, watermark, seqNumber, ...values }: api.Occurrence) => values;

test('a rename changes nothing else, a refusal loses nothing, and neither does a change from elsewhere', async () => {
  const page = await openCalendar(client);
  const seeded = await occurrences(client);
  for (const name of [
    'Signs for the library',
    'Coffee',
    'Timber fair',
    'View from the lighthouse',
    'Dentist',
    'Library: all hands',
  ]) {
    // The list runs from the earliest to the latest, so this takes the last occurrence of that
    // name.
    const before = seeded.findLast((one) => one.summary === name) ?? {};
    await edit(page, before);
    await summary(page).fill(`${name}, renamed`);
    await page.keyboard.press('Enter');
    // Exactly one occurrence may carry the new name, and all its values but the summary and the
    // two version fields must equal those read before.
    await expect.poll(async () => (await named(client, `${name}, renamed`)).map(kept)).toEqual([kept(before)]);
  }

  const { id } = await first('Plan review with the librarians');
  await edit(page, { id });
  await editorOf(page).getByLabel('Description').first().fill('Typed here');
  // Changes the name behind the open editor. The summary must follow while the unsaved description
  // stays.
  await client.as(ANNA, 'Occurrences.set', {
    occurrences: [{ id, modification: 'modifyThis', summary: 'Renamed there' }],
  });
  await expect.poll(() => summary(page).inputValue()).toBe('Renamed there');
  // The refused save leaves the editor open. Escape then asks what to do with the changes, and
  // "Save" stores them this time.
  await client.side('fault', { kind: 'error', code: 1003, match: { method: 'Occurrences.set' } });
  await press(page, 'Save');
  await answer(page, /^(OK|Close)$/);
  await summary(page).press('Escape');
  await answer(page, 'Save');
  await expect
    .poll(() => first('Renamed there'))
    .toMatchObject({ description: 'Typed here', attachments: [{}, {}, {}] });

  await edit(page, await first('Door handles'));
  await press(page, 'Decline');
  await closed(page);
  // A declined event leaves the calendar altogether.
  await expect.poll(() => named(client, 'Door handles')).toEqual([]);
});

test.each([
  [3, 'Week'],
  [2, 'Week'],
  [3, 'Month'], // where that day has no room for its box
])('Delete right after a new event takes that one back (look %i, %s)', async (webmailVersion, view) => {
  await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
  const anna = await openCalendar(client);
  await anna.locator('.calSwitcher button').click();
  await anna.getByRole('menuitem', { name: view, exact: true }).click();
  // Selects another event first, so that Delete has a wrong target it could hit.
  await anna.locator('.calEvent:visible', { hasText: 'Library cards' }).click();
  await anna.getByRole('button', { name: 'New Event' }).click();
  await editorOf(anna).waitFor();
  await anna.keyboard.type('Loom');
  await anna.keyboard.press('Enter');
  await closed(anna);
  // The event must have reached the server before Delete; otherwise the later check for undefined
  // could pass too early.
  await expect.poll(() => first('Loom')).toBeDefined();
  await anna.keyboard.press('Delete');
  await expect.poll(() => first('Loom')).toBeUndefined();
  // The event selected earlier must still be there.
  expect((await occurrences(client)).filter(({ summary }) => summary?.startsWith('Library cards'))).toHaveLength(1);
});

test('"Invite Recipients" opens a new event with the people of a mail, and Back asks before it leaves it', async () => {
  const page = await openCalendar(client, ANNA, '#mail');
  // not Ben: Anna is his delegate, so his address counts as one of hers
  await list(page).getByRole('option').filter({ hasText: 'Aisha Rahman' }).first().click();
  await page.locator('.previewCt').getByText('Aisha Rahman').first().waitFor();
  await page.locator('.webmailButton.moreMenuIcon').click();
  await page.getByRole('menuitem', { name: 'Invite Recipients' }).click();
  await editorOf(page).locator('.attendeeView .row', { hasText: 'Aisha Rahman' }).waitFor();
  // Anna, whose mailbox this is, must not be invited as a guest to her own event.
  expect(await editorOf(page).locator('.attendeeView').innerText()).not.toContain('Anna Berg');
  await editorOf(page).getByRole('button', { name: 'Send', exact: true }).waitFor();

  await summary(page).fill('Boat trip');
  // Back is held up by a question. "Cancel" keeps the text and the address, "Discard" closes the
  // editor, and only a further Back returns to the mails.
  await page.goBack();
  await answer(page, 'Cancel');
  expect([await summary(page).inputValue(), new URL(page.url()).hash]).toEqual(['Boat trip', '#calendar']);
  await page.goBack();
  await answer(page, 'Discard');
  await closed(page);
  await page.getByRole('button', { name: 'New Event' }).waitFor();
  await page.goBack();
  await list(page).waitFor();
});
