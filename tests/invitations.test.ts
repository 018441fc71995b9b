/*
 * Plays journeys of the user Anna through a webmail client in a real browser, with other users
 * acting through the server. The tests share one client, whose server is started at a fixed
 * moment, so the dates and counts they expect belong together. Settings and events are mostly put
 * in place by direct requests in a user's name; then `open` prepares the browser's clock, notices
 * and print dialog and signs in. From there a test works the page like a user and checks the page,
 * the server's log or a printed sheet. The waits between steps matter, because pages learn of
 * changes some time after they are made.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';
import { folder, folderId, tick } from './mailbox.ts';

/**
 * The browser runs in the time zone of Los Angeles, so this same moment is 02:00 there, eight
 * hours behind Oslo. Code that took its hours from the browser's zone would give other times than
 * the tests expect.
 */
const NOW = '2026-03-11T10:00:00+01:00'; // a Wednesday
const client = await useClient('--now', NOW, '--time-zone', 'Europe/Oslo');

const ANNA = 'anna.berg';
const CLARA = 'clara.novak';
/**
 * If this text were inserted as markup, the image would fail to load and its handler would set
 * `hacked`. It sets it on `top`, so the flag reaches the outer window even from inside a frame,
 * where the tests look for it.
 */
const HOSTILE = '<img src=x onerror=top.hacked=1>';

/**
 * Exists in the page and not in the test process: the init script in `open` creates it. It may be
 * used just in functions that run in the browser.
 */
declare const notices: Notification[];

/**
 * Exact, because names are otherwise matched as substrings: "Calendar, 8" would also accept
 * "Calendar, 80", and a wrong count could pass.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const card = (page: Page, summary: string) => page.locator('.inboxItem').filter({ hasText: summary });
/**
 * An event that repeats can have several boxes, so callers take `first()` where one is enough.
 */
const boxes = (page: Page, summary: string) => page.locator('.calEvent:visible').filter({ hasText: summary });
const agenda = (page: Page) => page.getByRole('listbox', { name: 'Agenda' });
const searchBox = (page: Page) => page.locator('.navigationQuickSearch input');
const setSettings = (webmail: object) => client.as(ANNA, 'Session.setSettings', { settings: { webmail } });

async function open(hash: string, now = NOW): Promise<Page> {
  await client.side('state', { user: ANNA, reminders: 'dismissed' });
  const options = { timezoneId: 'America/Los_Angeles', permissions: ['notifications'] };
  const page = await client.open(`/webmail/login/${hash}`, ANNA, options);
  await page.clock.install({ time: new Date(now) });
  // An init script runs in documents that load after it is added. It therefore has to come before
  // the login is filled in, and it is added to the context so that windows opened later have it
  // too.
  await page.context().addInitScript(() => {
    Object.assign(window, { notices: [] });
    // a real print dialog would keep the page from becoming a PDF
    const { open } = window;
    // The page gets the real window back, or null if none opened, but its `print` just sets a
    // class on the body. `printed` waits for that class as the sign that the sheet is complete.
    window.open = (...args) => {
      const opened = open(...args);
      if (opened) opened.print = () => opened.document.body.classList.add('printed');
      return opened;
    };
    // The parent class is looked up before the assignment takes effect, so this extends the
    // browser's own Notification and not itself. Static members such as `permission` are
    // inherited.
    window.Notification = class extends Notification {
      constructor(title: string, options?: NotificationOptions) {
        super(title, options);
        // Kept so that a test can click the notice by dispatching an event, as it lies outside the
        // page where no locator reaches it.
        notices.push(this);
      }

      /** Who doesn't hear that it is shown can't begin to count the seconds until it goes by itself. */
      override addEventListener(type: string, listener: EventListener): void {
        if (type !== 'show') super.addEventListener(type, listener);
      }
    };
  });
  await client.fillIn(page, ANNA);
  await page.locator('.modules').waitFor();
  return page;
}

async function switchTo(page: Page, view: string): Promise<void> {
  await page.locator('.calSwitcher button').click();
  await page.getByRole('menuitem', { name: view, exact: true }).click();
}

/** The print window that an action opens, once it has asked for the print dialog. */
async function printed(page: Page, action: Promise<unknown>): Promise<Page> {
  // The action is already running when it is passed in. Nothing may be awaited between starting it
  // and this call, or the popup could open before anyone listens for it.
  const [sheet] = await Promise.all([page.waitForEvent('popup'), action]);
  await sheet.locator('body.printed').waitFor();
  return sheet;
}

async function pageCount(sheet: Page): Promise<number> {
  // The paper size chosen in the sheet reaches the PDF through its CSS, so this option is what
  // makes the choice of paper count.
  const pdf = await sheet.pdf({ preferCSSPageSize: true });
  // Latin-1 turns each byte into one character, so the binary parts do no harm. The word boundary
  // leaves out the nodes of the page tree: "/Type /Page" counts, "/Type /Pages" doesn't.
  return pdf.toString('latin1').match(/\/Type\s*\/Page\b/g)?.length ?? 0;
}

test('Anna hears of an invitation while she reads mail, and clears her list in two windows', async () => {
  client.keepsInvitations = true;
  await setSettings({ showMailNotifications: true });
  const page = await open('#mail');
  // The count is followed through the whole test: 8 at first, 9 with Clara's invitation, 8 after
  // Accept, 7 after a removal on the server, 6 after Decline, and 4 after Maybe and Delete.
  // Looking at a comment or at the event itself takes nothing away.
  await button(page, 'Calendar, 8').waitFor();
  const attendees = [{ emailAddress: 'anna.berg@north.example', role: 'RoleRequiredAttendee', isNotified: true }];
  const times = { start: '20260312T190000+0100', end: '20260312T200000+0100' };
  const events = [{ folderId: folderId('calendar', CLARA), summary: HOSTILE, attendees, ...times }];
  await client.as(CLARA, 'Events.create', { events });
  await button(page, 'Calendar, 9').waitFor();
  // Repeated until the notice is there. `dispatchEvent` then returns true, since this event can't
  // be cancelled, so exactly one click is sent. Comparing the whole body also shows that the
  // summary arrives as plain text.
  await page.waitForFunction(
    (body) => notices.find((one) => one.body === body)?.dispatchEvent(new Event('click')),
    HOSTILE,
  );

  // the notice leads to the editor, where an answer takes the entry away too
  const second = await client.open('/webmail/#calendar', ANNA);
  await page.getByRole('dialog').getByRole('button', { name: 'Accept', exact: true }).click();
  await button(second, 'Meetings, 8').waitFor();
  await button(page, 'Meetings, 8').press('Enter');
  // Opened with the keyboard, the list has to take the focus into its first entry, or a keyboard
  // user would be left on the button.
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toContain('Door handles');

  // the comment outlasts a refusal, and a redraw keeps the caret in it
  const reply = card(page, 'Door handles').getByRole('textbox');
  await reply.fill('Away <b>then</b>');
  const waiting: { id: string; start: string }[] = (await client.as(ANNA, 'Events.getEventUpdateList')).eventUpdates;
  // Removed through the server and not in the page, so the list is redrawn from outside while the
  // caret is in the comment.
  await client.as(ANNA, 'Events.removeEventUpdates', { ids: [waiting.find(({ start }) => !start)?.id] });
  // The new count shows that the redraw has happened. A full stop typed before it would prove
  // nothing about the caret.
  await button(page, 'Meetings, 7').waitFor();
  await page.keyboard.type('.');
  await client.side('fault', { kind: 'error', code: 1000, match: { method: 'Occurrences.setPartStatus' } });
  await card(page, 'Door handles').getByRole('button', { name: 'Decline' }).press('Enter');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  // The list may have closed behind the message. Its button still says 7, because the refused
  // answer left the entry in place.
  if (!(await reply.isVisible())) await button(page, 'Meetings, 7').click();
  await card(page, 'Door handles').getByRole('button', { name: 'Decline' }).click();
  // the organizer is Ben, whose delegate she is
  await card(page, 'Door handles').getByRole('button', { name: 'Away <b>then</b>.' }).waitFor();
  await card(page, 'Door handles').getByRole('button', { name: 'OK' }).click();
  await button(page, 'Meetings, 6').waitFor();

  await card(page, 'Fees for the boathouse')
    .filter({ hasText: 'To: Ben Ortiz' })
    .getByRole('button', { name: 'Maybe' })
    .click();
  await card(page, 'Competition debrief').getByRole('button', { name: 'Delete' }).click();
  await card(page, 'Acoustics').filter({ hasText: 'Proposed time: Mar 18 2:00 PM' }).locator('.comment').click();
  await page.getByRole('dialog', { name: 'The afternoon would suit me better.' }).press('Escape');
  await card(page, 'Planting').locator('.summary').click();
  // Both conditions must hold for the same box: it shows this event and it is the selected one.
  await boxes(page, 'Planting the roof').and(page.locator('.calSelectedEvent')).first().waitFor();
  await expect.poll(() => boxes(page, 'Competition debrief').count()).toBe(0);
  // The second window was not touched since it opened, so it can have the count just by hearing of
  // what was done in the first.
  for (const one of [page, second]) await button(one, 'Calendar, 4').waitFor();
  expect(await page.evaluate(() => 'hacked' in window)).toBe(false);
});

test('a computer a day ahead loses neither invitation nor automatic reply, and reminds of nothing early', async () => {
  client.keepsInvitations = true;
  const attendees = [{ emailAddress: 'anna.berg@north.example', role: 'RoleRequiredAttendee', isNotified: true }];
  // At 10:00 on the 11th, the server's time, this lies four hours ahead. By the page's clock, set
  // to the 12th, it ended 19 hours ago, so a page that trusted its own clock would drop the
  // invitation.
  const times = { start: '20260311T140000+0100', end: '20260311T150000+0100' };
  const events = [{ folderId: folderId('calendar', CLARA), summary: 'Today', attendees, ...times }];
  await client.as(CLARA, 'Events.create', { events });
  // The period ends with the event, at 15:00 on the 11th: still running for the server, long over
  // for the page's clock.
  const period = { isTimeRangeEnabled: true, timeRangeStart: '20260309T080000+0100', timeRangeEnd: times.end };
  await client.as(ANNA, 'Session.setOutOfOffice', { settings: { isEnabled: true, text: 'Away', ...period } });
  const page = await open('#mail', '2026-03-12T10:00:00+01:00');
  // The first reminder was due a minute before the server's now. The second was due a minute
  // before the page's now, which is still almost a day away for the server, so it must not appear.
  const tasks = ['20260311T095900+0100', '20260312T095900+0100'].map((date) => ({
    ...{ folderId: folderId('home-tasks'), summary: date },
    reminder: { isSet: true, type: 'ReminderAbsolute', date },
  }));
  await client.as(ANNA, 'Tasks.create', { tasks });
  await page.getByRole('alertdialog', { name: 'Out of Office' }).getByRole('button', { name: 'Keep' }).click();
  await button(page, 'Calendar, 9').waitFor();

  const popup = page.locator('.reminderPopup');
  // Moves the page's clock on by 15 seconds in each round, so that timers in the page fire without
  // the test waiting for them.
  await expect.poll(() => page.clock.fastForward(15_000).then(() => popup.isVisible())).toBe(true);
  expect(await popup.locator('.summary').allInnerTexts()).toEqual([tasks[0].summary]);
  await popup.getByRole('button', { name: /^Remind/ }).click();
  await page.getByRole('menuitem', { name: '5 minutes', exact: true }).click();
  const putOff = async () => (await client.side('log', { method: 'Alarms.set' })).list[0]?.params.nextTime;
  // Five minutes after ten on the server's day. Reckoned from the page's clock, the time would
  // begin with 20260312.
  await expect.poll(putOff).toContain('20260311T10');
});

test('she scrolls the agenda through a year, deletes there, searches, and prints every view', async () => {
  await setSettings({ webmailVersion: 2 });
  const page = await open('#calendar');
  await boxes(page, 'Morning round').first().waitFor();
  // Dark on purpose: the sheet must come out light all the same, as the colour scheme of its title
  // shows below.
  await page.evaluate(() => (document.documentElement.dataset.mode = 'dark'));

  const week = await printed(page, button(page, 'Print').click());
  expect(await week.locator('.cellEvent').count()).toBe(await page.locator('.calEvent').count());
  expect(await week.locator('.dayRange').evaluate((title) => getComputedStyle(title).colorScheme)).toMatch(/^light/);
  await switchTo(page, 'Day');
  await boxes(page, 'Morning round').waitFor();
  const day = await printed(page, button(page, 'Print').click());
  await week.getByLabel('Reduce empty spaces').press('Space');
  // A small and a long paper for the week, whose empty spaces were reduced before, and the small
  // one for the day. Each must fit on a single page.
  for (const [sheet, paper] of [
    [week, 'A5'],
    [week, 'US Legal'],
    [day, 'A5'],
  ] as const) {
    await sheet.getByLabel('Paper size:').selectOption(paper);
    expect(await pageCount(sheet)).toBe(1);
  }
  await Promise.all([week.close(), day.close()]);

  // the hits lead the grid, and the focus stays in the box
  await switchTo(page, 'Week');
  await searchBox(page).fill('roof');
  const selected = page.locator('.calSelectedEvent:visible');
  await selected.first().waitFor();
  await page.keyboard.press('ArrowDown');
  // The name is read from the selected hint and not written down here, so the test holds whichever
  // hit comes first.
  const hit = await page.locator('.hint.selected .name').innerText();
  await selected.filter({ hasText: hit }).first().waitFor();
  expect(await searchBox(page).evaluate((box) => box === document.activeElement)).toBe(true);
  await button(page, 'Clear').click();
  // The search has led the grid to the date of a hit, so the agenda would otherwise not start from
  // today.
  await button(page, 'Today').first().click();

  await switchTo(page, 'Agenda');
  const rows = agenda(page).getByRole('option');
  await rows.filter({ hasText: 'Call Mrs Haugen back' }).click();
  // the second try after a refusal hits the same row
  await client.side('fault', { kind: 'error', code: 1000, match: { method: 'Occurrences.remove' } });
  await page.keyboard.press('Delete');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  // The refused row must be back and still selected, or the next Delete would hit another one.
  // After the successful try the selection passes to the row that follows.
  await rows.filter({ hasText: 'Call Mrs Haugen back' }).and(page.locator('.selected')).waitFor();
  await page.keyboard.press('Delete');
  await rows.filter({ hasText: 'Brick samples arrive' }).and(page.locator('.selected')).waitFor();
  const list = await printed(page, button(page, 'Print').click());
  expect(await list.locator('.agendaDay').count()).toBe(5);
  await list.close();
  await rows.filter({ hasText: '<b>review</b>' }).click({ button: 'right' });
  const event = await printed(page, page.getByRole('menuitem', { name: 'Print Event' }).click());
  // Read as markup, the tags would vanish from the visible text. Finding them in the heading shows
  // that the summary was written as text.
  expect([await event.locator('h1').innerText(), await event.locator('img').count()]).toEqual([
    expect.stringContaining('<b>review</b>'),
    0,
  ]);
  await event.close();

  // whatever is loaded or cut away meanwhile, the row at the top stays where the user has put it
  const topRow = () =>
    agenda(page).evaluate((view) => {
      const { left, top } = view.getBoundingClientRect();
      const line = document.elementFromPoint(left + 20, top + 60)?.closest('.listRow, .groupTitle');
      return `${line?.textContent} ${Math.round(line?.getBoundingClientRect().top ?? 0)}`;
    });
  const month = page.locator('.miniCal').getByTitle('Choose a month');
  // A synthetic wheel event doesn't scroll, so the position is set as well. Each round goes to the
  // end of what is loaded so far, which lets the list load more, until the small calendar names
  // the wanted month. That takes many rounds, hence the long timeout.
  const scrollUntil = (toEnd: boolean, text: string) =>
    expect
      .poll(
        async () => {
          await agenda(page).evaluate(
            (view, down) =>
              view.dispatchEvent(new WheelEvent('wheel', { deltaY: down ? 1 : -1 })) &&
              view.scrollTo(0, down ? view.scrollHeight : 0),
            toEnd,
          );
          return month.innerText();
        },
        { timeout: 60_000 },
      )
      .toContain(text);
  await scrollUntil(true, 'October 2026');
  // A year and a week after the test's now.
  await agenda(page).getByText('March 18, 2027').waitFor();
  await scrollUntil(false, 'March 2026');
  await client.side('fault', { kind: 'hold', name: 'later', match: { method: 'Occurrences.get' } });
  // The request must be on its way before the position is noted. Its answer is held back, so what
  // follows sees the list before the new rows come in.
  await Promise.all([
    page.waitForRequest((request) => request.postData()?.includes('"Occurrences.get"') === true),
    agenda(page).evaluate((view) => view.scrollTo(0, view.scrollHeight)),
  ]);
  const [before, count] = [await topRow(), await rows.first().getAttribute('aria-setsize')];
  // Released again in each round, in case a further request was caught by the hold meanwhile. A
  // changed set size shows that the new rows have arrived.
  await expect
    .poll(async () => {
      await client.side('fault', { kind: 'release', name: 'later' });
      return rows.first().getAttribute('aria-setsize');
    })
    .not.toBe(count);
  expect(await topRow()).toBe(before);

  await button(page, 'Today').first().click();
  await searchBox(page).fill('rowing');
  // Repeats of an event have the same subject, so the set shrinks them to one. Rows from before
  // the search may still be there for a moment, hence the poll.
  await expect
    .poll(async () => [...new Set(await agenda(page).locator('.listRow:visible .subject').allInnerTexts())])
    .toEqual(['Rowing']);
  await page.keyboard.type(' club'); // the focus is still in the box
  expect(await searchBox(page).inputValue()).toBe('rowing club');
  await button(page, 'Clear').click();
  await rows.filter({ hasText: 'Morning round' }).first().waitFor();
});

test('she links a Microsoft account, finds its calendar again after a reload, and removes the link', async () => {
  const page = await open('#settings/microsoftAccount');
  await button(page, 'Add Account').click();
  await page.getByText('HK7M-Q2XD').waitFor();
  const isPolled = async () =>
    (await client.side('log', { method: 'Integration.finishMicrosoftDeviceLink' })).list.length > 1;
  // Each round moves the page's clock on by five seconds until the page has asked for the link
  // twice. The page then reloads, which can break off a running call to the clock; the catch turns
  // that into one more round.
  await Promise.all([
    page.waitForEvent('load'),
    expect.poll(async () => (await isPolled()) || page.clock.fastForward(5000).catch(() => false)).toBe(true),
  ]);
  await page.getByText('anna.berg@partner.example').waitFor();

  await page.goto(`${client.origin}/webmail/#calendar`);
  await tick(folder(page, 'Partner calendar'));
  await boxes(page, 'Tender review').waitFor();
  const isStored = async () =>
    JSON.stringify(await client.as(ANNA, 'Session.getSettings', { query: [['webmail', 'microsoftCalendars']] }));
  // The tick has to reach the server before the reload, or the calendar would be gone for want of
  // a stored choice.
  await expect.poll(isStored).toContain('"checked":true');
  await page.reload();
  await boxes(page, 'Tender review').dblclick();
  await page.getByRole('dialog').getByText('Questions.txt').waitFor();
  await page.keyboard.press('Escape');
  await button(page, 'Building fair, 3/9/2026 - 3/11/2026').click({ button: 'right' });
  expect(await page.getByRole('menuitem').allInnerTexts()).toEqual(['Open', 'Print Event']);
  await page.keyboard.press('Escape');

  const match = { method: 'graph', folderId: 'calendarView' };
  // The message of the failing service is markup too, and must appear as text in the alert. The
  // user's own events are expected to load in spite of the failure.
  await client.side('fault', { kind: 'error', code: 503, message: HOSTILE, times: 0, match });
  await page.reload();
  await page.getByRole('alertdialog').filter({ hasText: HOSTILE }).waitFor();
  await boxes(page, 'Morning round').first().waitFor();
  expect(await page.evaluate(() => 'hacked' in window)).toBe(false);

  const { list } = await client.side('log');
  // Looks through the logged calls for identifiers with this beginning. They may turn up in the
  // parameters of these two methods and of no other.
  const mentions = list.filter(({ params }: { params: unknown }) => JSON.stringify(params ?? '').includes('AAMkAGI2'));
  expect(new Set(mentions.map(({ method }: { method: string }) => method))).toEqual(
    new Set(['graph', 'Session.setSettings']),
  );

  // An address that differs just in its hash would not load the page again. Going through a blank
  // page makes it start afresh.
  await page.goto('about:blank');
  await page.goto(`${client.origin}/webmail/#settings/microsoftAccount`);
  await button(page, 'More').click();
  await page.getByRole('menuitem', { name: 'Remove Account' }).click();
  await page.getByText('You have no linked Microsoft Account').waitFor();
});
