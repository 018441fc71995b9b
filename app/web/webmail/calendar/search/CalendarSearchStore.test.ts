/*
 * Drives the search store against a running test server with seeded events. One scenario covers a
 * refused search, an answer overtaken by a newer search, and a second page.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { MailUser } from '../../mail/data/testMails.ts';
import { OWN, PATIENT, type TestCalendar, useCalendar } from '../testCalendar.ts';
import { CalendarSearchStore } from './CalendarSearchStore.ts';

let user: MailUser;
let cal: TestCalendar;
beforeAll(async () => {
  user = await MailUser.start();
});
afterAll(() => user.server.stop());
useCalendar(
  () => user,
  (calendar) => (cal = calendar),
);
afterEach(() => void vi.restoreAllMocks());

const storeOf = (checkedIds: string[]) =>
  new CalendarSearchStore({ checkedIds, isMicrosoft: (id) => id === 'foreign' });

test('pages keep the calendars of their search, Microsoft calendars stay out, and a late answer is dropped', async () => {
  // Days 10 to 21 give twelve hits, so the second page holds the last two.
  for (let day = 10; day < 22; day++) await cal.seed(`kiwi ${day}`, `03${day} 10:00`);
  await cal.seed('quince', '0311 10:00');
  expect(storeOf(['foreign']).search('kiwi')).toBe(false);

  const checked = [OWN, 'foreign'];
  const store = storeOf(checked);
  const names = () => store.getRange().map(({ summary }) => summary);
  store.search('quince');
  await expect.poll(names, PATIENT).toEqual(['quince']);
  // This answer is held back until the newer search has shown its pages.
  const release = await cal.hold('Occurrences.get', () => store.loadPage(1));
  store.search('kiwi');
  await expect.poll(() => store.getTotalCount(), PATIENT).toBe(12);
  // Empties the very array that the store was given; page 2 must still ask for the calendars of
  // the search.
  checked.length = 0;
  await store.loadPage(2);
  await release();
  expect([names(), store.currentPage]).toEqual([['kiwi 20', 'kiwi 21'], 2]);
  // Four requests: quince, its held page, and two pages of kiwi. The refused search sent none.
  expect((await user.sent('Occurrences.get')).map(([, { folderIds }]) => folderIds)).toEqual(Array(4).fill([OWN]));
});
