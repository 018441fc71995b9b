import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { at, calendarOf, short } from '../server/calendar/testCalendar.ts';
import { SERVER_ARGS } from './events.ts';
import { useClient } from './journey.ts';

const client = await useClient(...SERVER_ARGS); // its own events lie years before the week of these journeys

const ANNA = 'anna.berg';
const folderId = calendarOf(ANNA);
// The week is that of Sunday, 30 March 2031, when the clocks of Oslo and Lisbon go forward, an hour apart on the dial.
const MACHINE = { timezoneId: 'Europe/Lisbon' };
const NOW = new Date('2031-03-30T10:00:00+02:00');

type Point = [x: number, y: number];

const box = (page: Page, summary: string) => page.locator(`.calViewPanel .calEvent[aria-label^="${summary},"]`);
const nameField = (page: Page) => page.locator('.calEventEditor input');

async function list(): Promise<{ id: string; summary: string; start: string; end: string; isAllDay: boolean }[]> {
  const conditions = [
    { fieldName: 'start', comparator: 'GreaterEq', value: at('0330') },
    { fieldName: 'end', comparator: 'LessThan', value: at('0406') },
  ];
  return (await client.as(ANNA, 'Occurrences.get', { folderIds: [folderId], query: { conditions } })).list;
}

async function expectStored(...events: string[]): Promise<void> {
  const stored = async () =>
    (await list()).map(({ summary, start, end }) => `${summary} ${short(start)} ${short(end)}`);
  await expect.poll(async () => (await stored()).sort()).toEqual(events);
}

/** What the user does in another window. */
async function elsewhere(method: 'set' | 'remove', summary: string, changes: object = {}): Promise<void> {
  const id = (await list()).find((event) => event.summary === summary)?.id;
  await client.as(ANNA, `Occurrences.${method}`, { occurrences: [{ id, modification: 'modifyThis', ...changes }] });
}

async function rectOf(element: Locator) {
  return (await element.boundingBox()) ?? expect.unreachable('it is not seen');
}

/** In a day's column, so many half hours below the line of that hour's label; without a label, in the all-day area. */
async function spot(page: Page, day: number, label?: string, rows = 0): Promise<Point> {
  const { x, width } = await rectOf(page.locator('.calDayColumn').nth(day));
  const { y } = await rectOf(label ? page.getByText(label, { exact: true }) : page.locator('.calAllDayColumns'));
  return [x + width / 2, y + rows * 24 + 10];
}

async function pull({ mouse }: Page, from: Point, to: Point): Promise<void> {
  await mouse.move(...from);
  await mouse.down();
  await mouse.move(...to, { steps: 3 });
}

async function drag(page: Page, from: Point, to: Point): Promise<void> {
  await pull(page, from, to);
  await page.mouse.up();
}

async function pullBottom(page: Page, summary: string, to: Point): Promise<void> {
  const { x, y, width, height } = await rectOf(box(page, summary));
  await pull(page, [x + width / 2, y + height - 3], to);
}

async function startRenaming(page: Page, summary: string): Promise<void> {
  await box(page, summary).focus();
  await box(page, summary).locator('.calEventPropertiesSummary').click();
  await nameField(page).waitFor();
}

test.each([
  ['newer', 3],
  ['older', 2],
])('%s look: events are drawn, named, moved and stretched on the day of a clock change', async (_, webmailVersion) => {
  const webmail = { webmailVersion, timeZone: 'Europe/Oslo' };
  await client.as(ANNA, 'Session.setSettings', { settings: { webmail } });
  await client.side('clock', { now: NOW.getTime() });
  const page = await client.signIn(ANNA, '', MACHINE);
  await page.clock.install({ time: NOW });
  await page.reload();
  await page.goto(`${client.origin}/webmail/#calendar`);
  await page.locator('.calDayColumn.calToday:first-child').waitFor();
  await page.getByRole('treeitem', { name: /Anna Berg/ }).waitFor();
  const { keyboard, mouse } = page;

  // Esc in the name leaves nothing behind
  await drag(page, await spot(page, 0, '9 AM'), await spot(page, 0, '10 AM'));
  await keyboard.type('Never');
  await keyboard.press('Escape');
  await page.locator('.calEventBoxProxy').waitFor({ state: 'detached' });
  expect(await page.locator('.calViewPanel:focus-within').count()).toBe(1);

  // upwards, the pressed row belongs to the range; a press elsewhere keeps the proposed name
  await drag(page, await spot(page, 0, '10 AM'), await spot(page, 0, '9 AM'));
  await keyboard.type('Walk');
  await keyboard.press('Enter');
  await box(page, 'Walk').and(page.locator('.calSelectedEvent')).waitFor();
  await drag(page, await spot(page, 2), await spot(page, 0));
  await nameField(page).waitFor();
  await mouse.click(...(await spot(page, 5, '9 AM')));
  const bar = 'New Event 0330 00:00 0401 00:00';
  await expectStored(bar, 'Walk 0330 09:00 0330 10:30');

  await drag(page, await spot(page, 0, '9 AM', 1), await spot(page, 1, '11 AM', 1));
  await expectStored(bar, 'Walk 0331 11:00 0331 12:30');
  // after Esc the release is no click that would begin to rename the event
  await pull(page, await spot(page, 1, '11 AM', 1), await spot(page, 4, '11 AM', 1));
  await keyboard.press('Escape');
  await mouse.up();
  await drag(page, await spot(page, 1, '11 AM', 1), await spot(page, 0, '10 AM', 1));
  await pullBottom(page, 'Walk', await spot(page, 3, '12 PM', 1));
  await mouse.up();
  await expectStored(bar, 'Walk 0330 10:00 0330 13:00');

  // what is being typed survives a change from elsewhere, also one that gives the event another box
  await startRenaming(page, 'Walk');
  await keyboard.type(' by');
  await elsewhere('set', 'Walk', { isAllDay: true, start: at('0403'), end: at('0403') });
  await box(page, 'Walk').and(page.locator('.calAllDay')).waitFor();
  await keyboard.type(' the sea');
  await keyboard.press('Enter');
  await expectStored(bar, 'Walk by the sea 0403 00:00 0403 00:00');
  expect(await page.locator('.calViewPanel:focus-within').count()).toBe(1);

  // an event that is deleted under the hand isn't brought back
  await elsewhere('set', 'Walk by the sea', { isAllDay: false, start: at('0403 09:00'), end: at('0403 10:00') });
  await box(page, 'Walk by the sea').and(page.locator('.calPartDay')).waitFor();
  await pullBottom(page, 'Walk by the sea', await spot(page, 4, '11 AM'));
  await page.locator('.calEventBoxProxy').waitFor();
  await elsewhere('remove', 'Walk by the sea');
  await page.locator('.calEventBoxProxy').waitFor({ state: 'detached' });
  await mouse.up();
  await startRenaming(page, 'New Event');
  await keyboard.type('s');
  await elsewhere('remove', 'New Event');
  await nameField(page).waitFor({ state: 'hidden' });
  expect(await page.locator('.calViewPanel:focus-within').count()).toBe(1);
  await drag(page, await spot(page, 6, '9 AM'), await spot(page, 6, '9 AM', 1));
  await keyboard.type('Last');
  await keyboard.press('Enter');
  await expectStored('Last 0405 09:00 0405 10:00');

  // the editor takes the grid to other days, and the focus finds the event there
  await box(page, 'Last').dblclick();
  await box(page, 'Last').and(page.locator('.calEventEdited')).waitFor();
  await page.getByRole('combobox', { name: 'Start Date' }).fill('4/15/2031');
  await keyboard.press('Tab');
  await box(page, 'Last').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await box(page, 'Last').and(page.locator(':focus')).waitFor();

  // the wheel turns the weeks under a range that is being marked
  await page.locator('.calSwitcher button').click();
  await page.getByRole('menuitem', { name: 'Month', exact: true }).click();
  const freeSpace = async (day: number): Promise<Point> => {
    const { x, y, width, height } = await rectOf(page.locator('.calDayBox').nth(day));
    return [x + width / 2, y + height - 30];
  };
  const bars = page.locator('.calEventBoxProxy');
  await pull(page, await freeSpace(15), await freeSpace(17));
  expect(await bars.count()).toBe(1);
  await mouse.wheel(0, 100);
  await expect.poll(() => bars.count()).toBe(2);
  await keyboard.press('Escape');
  await mouse.up();
});
