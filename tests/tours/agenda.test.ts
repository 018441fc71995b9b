/*
 * Leads the accessibility checks through an invitation, search hits, the agenda and the settings
 * of a linked account. Another user first creates the event, which the page then shows as a
 * meeting awaiting an answer, finds by search and lists in the agenda.
 */
import { type Tour, testTours } from '../axe.ts';
import { setClock } from '../client.ts';
import { folderId } from '../mailbox.ts';

const NOW = '2026-03-11T12:00:00+01:00';

const agendaTour: Tour = async ({ page, client, check, checkAndClose }) => {
  await setClock(page, NOW);
  const attendees = [{ emailAddress: 'anna.berg@north.example', role: 'RoleRequiredAttendee', isNotified: true }];
  // Seven in the evening on the day after `NOW`, so the meeting still lies ahead.
  const times = { start: '20260312T190000+0100', end: '20260312T200000+0100' };
  const events = [
    { folderId: folderId('calendar', 'ben.ortiz'), summary: 'Talk', description: 'Roofs', attendees, ...times },
  ];
  await client.as('ben.ortiz', 'Events.create', { events });
  await page.goto(`${client.origin}/webmail/#calendar`);
  await page.getByRole('button', { name: 'Meetings, 1' }).click();
  await checkAndClose('invitations', page.getByRole('dialog', { name: 'Meetings' }));

  // The summary is `Talk`; `roof` occurs only in the description, `Roofs`.
  await page.locator('.navigationQuickSearch input').fill('roof');
  await page.locator('.hint .details').first().waitFor();
  await checkAndClose('hits', page.locator('.calendarHints'));
  await page.locator('.calSwitcher button').click();
  await page.getByRole('menuitem', { name: 'Agenda' }).click();
  await page.locator('.agendaPanel .listRow.focused').click();
  await check('agenda', page.locator('.agendaPanel'));

  await page.goto(`${client.origin}/webmail/#settings/microsoftAccount`);
  await page.getByRole('button', { name: 'Add Account' }).click();
  await checkAndClose('sign-in code', page.getByRole('dialog'));
  await client.side('state', { user: 'anna.berg', microsoft: 'linked' });
  await page.reload();
  await check('linked account', page.locator('.microsoftAccountCard'));
};

// `NOW` goes to the server as well as to the page's clock, so both agree on what is to come.
await testTours({ agenda: agendaTour }, '--now', NOW, '--time-zone', 'Europe/Oslo');
