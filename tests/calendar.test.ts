/*
 * Tests the calendar in the browser: its views and calendars in both looks, windows that have to
 * stay in step, a changed time zone, the agenda, links and reminders. Events are mostly made with
 * `create` and looked up with `stored`, both straight on the server, while the page is worked by
 * mouse and keys. `open` signs a user in on a page whose clock stands in 2031, away from the seed.
 * Since changes reach the windows with some delay, most checks poll until the page or the server
 * agrees.
 */
import type { Page } from 'playwright';
import { describe, expect, test } from 'vitest';
import { useClient } from './journey.ts';
import { folder, folderId, rowsSeen } from './mailbox.ts';

// The seed lies around the server's day, and has ended by the year in which the pages live.
const client = await useClient('--now', '2026-03-11T10:00:00+01:00', '--time-zone', 'Europe/Oslo');
const NOW = '2031-03-11T10:00:00+01:00'; // a Tuesday

const ANNA = 'anna.berg';
const NORA = 'empty';
const MINUTE = 60_000;

/**
 * `exact` does nothing for a regular expression, so the patterns passed here bring their own
 * anchors.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const entry = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true });
const answer = (page: Page, name: string | RegExp) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).last().click();
/**
 * The filter takes any box that contains the text: `Round` finds the series with markup in its
 * name, and `Sketch` would find `Sketch B` too.
 */
const boxes = (page: Page, summary: string) => page.locator('.calEvent:visible').filter({ hasText: summary });
const miniDay = (page: Page, name: string) => page.locator('.miniCal').getByRole('gridcell', { name, exact: true });
const expectCaption = (page: Page, text: string) =>
  expect.poll(() => page.locator('.calCaption').innerText()).toBe(text);
const expectBoxes = (page: Page, summary: string, count: number) =>
  expect.poll(() => boxes(page, summary).count()).toBe(count);

/** `0310 09:00`, in the user's zone. */
const at = (text: string) => `2031${text.slice(0, 4)}T${text.slice(5).replace(':', '')}00+0100`;

async function open(user: string, hash = '#calendar', now = NOW): Promise<Page> {
  await client.side('state', { user, reminders: 'dismissed' });
  // the machine's zone is a day's worth of mistakes away from the user's
  const page = await client.open(`/webmail/login/${hash}`, user, { timezoneId: 'America/Los_Angeles' });
  // Set while the login page is shown, so the calendar that comes after the sign-in starts on this
  // clock.
  await page.clock.install({ time: new Date(now) });
  await client.fillIn(page, user);
  return page;
}

async function create(user: string, summary: string, start: string, end: string, more: object = {}): Promise<void> {
  // `more` comes last, so a `folderId` in it replaces the user's own calendar.
  const events = [{ folderId: folderId('calendar', user), summary, start: at(start), end: at(end), ...more }];
  // Stops the test here if the server has refused the event, instead of at some later check that
  // can't find it.
  expect((await client.as(user, 'Events.create', { events })).result).toHaveLength(1);
}

/**
 * Asks for the occurrences of nearly the whole year 2031, so a series comes back as one entry for
 * each of its days.
 */
async function stored(user: string, summary: string, segment = 'calendar') {
  const conditions = [
    { fieldName: 'start', comparator: 'GreaterEq', value: at('0101 00:00') },
    { fieldName: 'end', comparator: 'LessThan', value: at('1231 00:00') },
  ];
  const query = { folderIds: [folderId(segment, user)], query: { conditions } };
  const { list } = await client.as(user, 'Occurrences.get', query);
  const all: { id: string; summary: string; start: string; attendees: { partStatus: string }[] }[] = list;
  return all.filter((one) => one.summary.includes(summary));
}

async function switchTo(page: Page, view: string): Promise<void> {
  await page.locator('.calSwitcher button').click();
  await entry(page, view).click();
}

describe.each([
  ['newer', 3],
  ['older', 2],
] as const)('in the %s look', (look, webmailVersion) => {
  test('a newcomer goes through the views, keeps calendars, and deletes from a series', async () => {
    await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
    // Daily from the 10th to the 19th makes ten events. Weeks begin on Sunday here: six fall into
    // the 9th to 15th and four into the week after, and the month shows all ten.
    const rule = { isSet: true, frequency: 'Daily', endBy: { type: 'ByRecurrenceDate', date: at('0319 00:00') } };
    await create(ANNA, '<b>Round</b>', '0310 09:00', '0310 10:00', { rule });
    await create(ANNA, 'Tender', '0312 11:00', '0312 12:00', { folderId: folderId('unchecked') });
    const page = await open(ANNA, '#mail');
    await button(page, 'Calendar').click();
    await expectBoxes(page, '<b>Round</b>', 6);

    await button(page, 'Next').click();
    await expectBoxes(page, 'Round', 4);
    await switchTo(page, 'Month');
    await expectBoxes(page, 'Round', 10);
    await button(page, 'Next').click();
    await expectCaption(page, 'April 2031');
    // Leads to the week of 1 April, a Tuesday. It runs from Sunday, 30 March, to 5 April, which is
    // why the caption names two months.
    await switchTo(page, 'Week');
    await expectCaption(page, 'March - April 2031');
    // the marks belong to dates, whichever month the mini calendar shows
    await button(page, 'Previous month').click();
    const marked = page.locator('.miniCal .calWeekHighlight');
    await expect.poll(() => marked.allInnerTexts()).toEqual(['30', '31', '1', '2', '3', '4', '5']);
    // The two looks name the days differently. The click leads back to the week with six events of
    // the series.
    await miniDay(page, look === 'newer' ? 'Mar 12, 2031' : 'March 12, 2031').click();
    await expectBoxes(page, 'Round', 6);

    // a check that the server refuses goes back, with its events
    const deadlines = folder(page, 'Deadlines');
    await client.side('fault', { kind: 'error', code: 1004, match: { method: 'Folders.set' } });
    await deadlines.locator('.treeCheck').click();
    // The button is named OK or Close, depending on the look.
    await answer(page, /^(OK|Close)$/);
    await expect.poll(() => deadlines.getAttribute('aria-checked')).toBe('false');
    await expectBoxes(page, 'Tender', 0);
    await folder(page, 'Anna Berg').click();
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Space');
    await expectBoxes(page, 'Tender', 1);
    // The arrow has brought the focus to this calendar and Space has ticked it, but neither may
    // select it.
    expect(await deadlines.getAttribute('aria-selected')).toBe('false');

    const colorOf = () => boxes(page, 'Tender').evaluate((box) => box.style.getPropertyValue('--evBackground'));
    const before = await colorOf();
    await deadlines.click({ button: 'right' });
    await page.getByRole('radio').first().click();
    await expect.poll(colorOf).not.toBe(before);

    await page.getByTitle('Create a new calendar').first().click();
    // The new calendar's name field has to take the focus by itself, as nothing is clicked here.
    await page.locator('input:focus').fill('Choir');
    await page.keyboard.press('Enter');
    await expect.poll(() => folder(page, 'Choir').getAttribute('aria-selected')).toBe('true');
    const calendars = async () => {
      const { list } = await client.as(ANNA, 'Folders.get');
      return list.filter(({ name }: { name: string }) => name === 'Choir' || name === 'Deadlines');
    };
    // The server's order of the calendars doesn't matter here, and the colour of the new one only
    // has to have the right form.
    await expect
      .poll(calendars)
      .toEqual(
        expect.arrayContaining([
          expect.objectContaining({ name: 'Deadlines', checked: true, color: '#E6BE03' }),
          expect.objectContaining({ name: 'Choir', checked: true, color: expect.stringMatching(/^#\w{6}$/) }),
        ]),
      );

    await rowsSeen(page);
    await folder(page, 'Choir').click();
    await page.keyboard.press('Delete');
    expect(await page.getByRole('alertdialog').locator('b').innerText()).toBe('Choir');
    await answer(page, 'Permanently delete');
    await expect.poll(() => folder(page, 'Anna Berg').getAttribute('aria-selected')).toBe('true');

    // Counts the boxes that are there at that moment, so the same number can mean another day
    // after a deletion.
    const round = (day: number) => boxes(page, 'Round').nth(day);
    await round(1).focus();
    await page.keyboard.press('Delete');
    await answer(page, 'This Event');
    await expectBoxes(page, 'Round', 5);
    // After the dialog the focus has to return to the calendar, not get lost with the deleted box.
    await page.locator('.calendarListPanel :focus').waitFor();
    // The 11th is gone, so the boxes are the 10th, 12th, 13th, 14th and 15th, and number 2 is the
    // 13th. Deleting it with all that follow leaves the 10th and the 12th.
    await round(2).click({ button: 'right' });
    await entry(page, 'Delete').click();
    await entry(page, 'Also future events').click();
    await expectBoxes(page, 'Round', 2);
    // Cuts month and day out of a stamp: `20310312T090000` gives `0312`.
    const days = async () => (await stored(ANNA, 'Round')).map(({ start }) => start.slice(4, 8));
    await expect.poll(days).toEqual(['0310', '0312']);

    await switchTo(page, 'Day');
    const viewType = async () =>
      (await client.as(ANNA, 'Session.getSettings', { query: [['webmail', 'calendarViewType']] })).settings.webmail;
    // The view must be stored before the reload, which is to begin with it.
    await expect.poll(viewType).toEqual({ calendarViewType: 'dayView' });
    await page.reload();
    // The view was kept but the day wasn't: the page begins with today again, not with the 12th
    // that was clicked before.
    await expectCaption(page, look === 'newer' ? 'Tuesday March 11, 2031' : 'March 11');
  });
});

test("two windows and a colleague's stay in step, also over the end of a session", async () => {
  const attendees = [{ emailAddress: `${ANNA}@north.example` }];
  await create(NORA, 'Review', '0312 09:00', '0312 10:00', { attendees });
  await create(NORA, 'Lunch', '0313 12:00', '0313 13:00', { attendees });
  await create(ANNA, 'Sketch', '0314 09:00', '0314 10:00');
  const [anna, nora] = await Promise.all([open(ANNA), open(NORA)]);
  await expectBoxes(anna, 'Review', 1);
  // Opened without filling in a login, so it lives on the session of the first window.
  const second = await client.open('/webmail/#calendar', ANNA);
  await expectBoxes(second, 'Review', 1);

  const [review] = await stored(NORA, 'Review');
  const moved = { id: review.id, modification: 'modifyThis', start: at('0312 11:00'), end: at('0312 12:00') };
  // Goes straight to the server, past all three windows, so each of them has to learn of the new
  // time without doing anything.
  await client.as(NORA, 'Occurrences.set', { occurrences: [moved] });
  for (const page of [anna, second, nora]) await button(page, /^Review, 11:00 AM/).waitFor();

  await boxes(nora, 'Review').focus();
  await nora.keyboard.press('Delete');
  await answer(nora, 'Delete and Notify');
  // For those invited the event stays in the calendar and is marked as cancelled, instead of
  // vanishing.
  for (const page of [anna, second]) await boxes(page, 'Review').and(page.locator('.calCancelled')).waitFor();

  const [sketch] = await stored(ANNA, 'Sketch');
  // Moves the event to another calendar and renames it in a single change.
  const elsewhere = { id: sketch.id, modification: 'modifyThis', folderId: folderId('holidays'), summary: 'Sketch B' };
  await client.as(ANNA, 'Occurrences.set', { occurrences: [elsewhere] });
  await expectBoxes(anna, 'Sketch B', 1);
  // `Sketch` is part of `Sketch B` as well, so one box means that the old one hasn't stayed behind
  // in the first calendar.
  await expectBoxes(anna, 'Sketch', 1);

  await boxes(anna, 'Lunch').focus();
  await anna.keyboard.press('Delete');
  await anna.getByRole('alertdialog').waitFor();
  // From here on the user has just one window, which has to cope with the end of the session
  // alone.
  await second.close();
  let hasExpired = false;
  // the session ends while the removal is on its way
  await anna.route('**/api/jsonrpc/', async (route) => {
    const isRemoval = route.request().postDataJSON().method === 'Occurrences.remove';
    // Ends the session once only; otherwise the removal that is repeated after the new login would
    // fail in the same way.
    if (isRemoval && !hasExpired) {
      hasExpired = true;
      // Awaited before the call goes on, so that the removal surely meets a session that is over.
      await client.side('session', { user: ANNA, do: 'expire' });
    }
    await route.continue();
  });
  await answer(anna, 'Decline');
  await anna.getByRole('dialog', { name: 'Your session has expired' }).getByLabel('Password:').fill(client.password);
  await anna.keyboard.press('Enter');
  const replies = async () => (await stored(NORA, 'Lunch'))[0].attendees.map(({ partStatus }) => partStatus);
  // The organizer's copy shows the refusal, so the removal was carried out after the login,
  // without the user asking for it again.
  await expect.poll(replies).toContain('PartDeclined');
  await expectBoxes(anna, 'Lunch', 0);
  // Calls work again, but changes made elsewhere must also reach the window after the new login.
  await create(ANNA, 'Afterwards', '0314 11:00', '0314 12:00');
  await expectBoxes(anna, 'Afterwards', 1);
});

test('a time zone that is changed in another window moves no event, and open windows take it over', async () => {
  await create(ANNA, 'Sketch', '0319 10:00', '0319 11:00');
  const page = await open(ANNA);
  await expectCaption(page, 'March 2031');
  await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { timeZone: 'America/New_York' } } });
  await button(page, 'Next').click();
  // The setting has changed on the server, but this window goes on in its old zone and doesn't mix
  // the two.
  await button(page, /^Sketch, 10:00 AM/).waitFor();

  // The new window makes the first one load again. Its load event is awaited from before the
  // opening, since it might be over by the time that is done.
  await Promise.all([page.waitForEvent('load'), client.open('/webmail/', ANNA)]);
  // The reload has led back to the current week, so the step has to be repeated.
  await button(page, 'Next').click();
  // 10:00 at +0100 is 09:00Z. New York has had summer time since 9 March and is at -0400, so its
  // clocks show 5:00, while Oslo's haven't changed yet.
  await button(page, /^Sketch, 5:00 AM/).waitFor();
});

test('in the agenda, Delete is only for what the user has selected', async () => {
  // Puts Kiln on the 11th, which is today, Loom on the 12th and Mill on the 13th.
  for (const [n, summary] of ['Kiln', 'Loom', 'Mill'].entries())
    await create(NORA, summary, `031${n + 1} 12:00`, `031${n + 1} 13:00`);
  const page = await open(NORA);
  await switchTo(page, 'Agenda');
  const row = (summary: string) => page.locator('.agendaPanel').getByRole('option').filter({ hasText: summary });
  await page.locator('.agendaPanel .focused').filter({ hasText: 'Kiln' }).waitFor();
  // Kiln has the focus but isn't selected, so this key must do nothing.
  await page.locator('.agendaPanel [role=listbox]').press('Delete');
  // Control adds to a selection. If Kiln counted as selected because of its focus, it would be
  // deleted along with Mill.
  await row('Mill').click({ modifiers: ['Control'] });
  await page.keyboard.press('Delete');
  await expect.poll(() => stored(NORA, 'Mill')).toEqual([]);
  // Checked after Mill has gone, when a wrong deletion would have happened too.
  expect(await stored(NORA, 'Kiln')).toHaveLength(1);
  await miniDay(page, 'Mar 12, 2031').click();
  await page.locator('.agendaPanel .focused').filter({ hasText: 'Loom' }).waitFor();
  // The click on the day has only moved the focus to Loom; it takes a key in the list to select
  // it.
  await page.locator('.agendaPanel [role=listbox]').press('ArrowDown');
  await expect.poll(() => row('Loom').getAttribute('aria-selected')).toBe('true');
});

test('links and reminders lead to their events, and midnight moves the marks of today', async () => {
  // Lies in a calendar that isn't ticked, so the link has to tick it before the event can show.
  await create(ANNA, 'Far off', '0617 20:00', '0617 21:00', { folderId: folderId('unchecked') });
  // the month has no room for it behind these, so the link has to go on to the week
  await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { calendarViewType: 'monthView' } } });
  for (let hour = 10; hour < 18; hour++) await create(ANNA, 'Talk', `0617 ${hour}:00`, `0617 ${hour}:30`);
  // Half an hour before 0:20 is 23:50 on the day before, ten minutes after the time at which the
  // page is opened.
  const reminder = { isSet: true, type: 'ReminderRelative', minutesBeforeStart: 30 };
  await create(ANNA, 'Night shift', '0312 00:20', '0312 01:00', { reminder });
  const [{ id }] = await stored(ANNA, 'Far off', 'unchecked');
  const link = (to: string) => `#calendar/select/${encodeURIComponent(to)}`;
  const page = await open(ANNA, link(id), '2031-03-11T23:40:00+01:00');
  const selected = page.locator('.weekView .calSelectedEvent');
  await selected.filter({ hasText: 'Far off' }).waitFor();
  const { y = 0 } = (await selected.boundingBox()) ?? {};
  // The week has to be scrolled to the event. A missing box counts as 0 and fails as well.
  expect(y > 100 && y < 800).toBe(true);
  expect(await folder(page, 'Deadlines').getAttribute('aria-checked')).toBe('true');

  const [{ id: night }] = await stored(ANNA, 'Night shift');
  await client.as(ANNA, 'Occurrences.remove', { occurrences: [{ id, modification: 'modifyThis' }] });
  await expectBoxes(page, 'Far off', 0);
  // The event no longer exists, so the link brings a message. The page stays in June; one that was
  // loaded afresh would begin in March.
  await page.goto(`${client.origin}/webmail/${link(id)}`);
  await answer(page, /^(OK|Close)$/);
  await expectCaption(page, 'June 2031');

  await client.side('clock', { now: '2031-03-11T23:50:00+01:00' }); // reminders go by it
  // The calendar is left, so that the reminder has to lead back into it from another screen.
  await button(page, /^Mail/).click();
  const popup = page.locator('.reminderPopup');
  await page.clock.fastForward(10 * MINUTE);
  // Each try moves the page's clock on by another 15 seconds, since waiting for its timers in real
  // time would take too long.
  await expect.poll(() => page.clock.fastForward(MINUTE / 4).then(() => popup.isVisible())).toBe(true);
  await popup.getByText('Night shift').click();
  await selected.filter({ hasText: 'Night shift' }).waitFor();
  const asked = (await client.side('log', { method: 'Occurrences.getById' })).list;
  const timesAsked = (one: string) =>
    asked.filter(({ params }: { params: { ids: string[] } }) => params.ids[0] === one);
  // The link to the first event was followed twice, before and after its removal, and asked once
  // each time. The reminder's event may be known already, so at most one request is allowed for
  // it.
  expect([timesAsked(id).length, timesAsked(night).length < 2]).toEqual([2, true]);

  // The page's clock stands at 23:50 or a little later, so half an hour takes it past midnight
  // into the 12th.
  await page.clock.fastForward(30 * MINUTE);
  await page.locator('.calendarDaySwitcher').getByText('3/12/2031').waitFor();
  // The marks have to move by themselves, as nothing has been clicked or loaded since midnight.
  await expect.poll(() => page.locator('.calendarListPanel [aria-current=date]').innerText()).toContain('12');
  await expect.poll(() => page.locator('.miniCal [aria-current=date]').innerText()).toBe('12');
});
