/*
 * Checks that the calendar's store follows changes announced through the feed, and that its own
 * writes are announced in turn. Events are seeded and changed by requests that go past the window
 * under test, and the store is then polled until it agrees with the server. The last test goes the
 * other way, with writes through the calendar's commands and a listener that notes what is heard.
 * `cal` is set by the hook before a test uses it.
 */
import { expect, test } from 'vitest';
import { at, calendarOf, rule } from '../../../../../server/calendar/testCalendar.ts';
import { changeDistributor } from '../../api/api.ts';
import type { Change } from '../../api/feed/Change.ts';
import { useAnna } from '../../common/items/testItems.ts';
import { guest, OWN, PATIENT, STUDIO, type TestCalendar, time, useCalendar } from '../testCalendar.ts';

const anna = useAnna();
let cal: TestCalendar;
useCalendar(
  () => anna.user,
  (calendar) => (cal = calendar),
);

/**
 * The server is asked once, before the polling begins, so the change has to be complete there when
 * this is called.
 */
const inStep = async () => expect.poll(cal.shown, PATIENT).toEqual(await cal.onServer());

test("the week follows another window, and a colleague's meeting as it is moved and cancelled", async () => {
  await cal.open();
  await cal.seed('own', '0311 10:00');
  await cal.seed('meeting', '0312 10:00', { attendees: [guest('anna.berg')] }, 'ben.ortiz');
  await inStep();
  await cal.elsewhere('Occurrences.set', { occurrences: [{ id: cal.event('own').id, folderId: STUDIO }] });
  await inStep();
  expect(cal.event('own').folderId).toBe(STUDIO);

  const [{ id }] = await cal.list([calendarOf('ben.ortiz')], '0310', '0317', 'ben.ortiz');
  const occurrences = [{ id, start: at('0313 14:00'), end: at('0313 15:00') }];
  await cal.elsewhere('Occurrences.set', { occurrences }, 'ben.ortiz');
  await inStep();
  expect(cal.event('meeting').start).toEqual(time('0313 14:00'));
  await cal.elsewhere('Occurrences.remove', { occurrences }, 'ben.ortiz');
  // A cancelled meeting stays in the guest's calendar and is only marked, so the mark is awaited
  // rather than its disappearance.
  await expect.poll(() => cal.event('meeting').t_isCancelled(), PATIENT).toBe(true);

  await cal.elsewhere('Occurrences.remove', { occurrences: [{ id: cal.event('own').id }] });
  await inStep();
});

test('changes that come while another module is shown cost one reload at the return', async () => {
  await cal.open();
  cal.isActive = false;
  const heard: Change[] = [];
  const stop = changeDistributor.setListener({ id: 'test', isFolder: false, onChange: (change) => heard.push(change) });
  await cal.seed('one', '0311 10:00');
  await cal.seed('other', '0311 10:00', { folderId: STUDIO });
  // Without waiting for this notice, the empty list of reads below could merely mean that no
  // change had arrived yet.
  await expect
    .poll(() => heard.some(({ type, parentId }) => type === 'chtCreated' && parentId === STUDIO), PATIENT)
    .toBe(true);
  stop();
  expect(await cal.reads()).toEqual([]);
  // Stands for the return. The notices have only cleared the loaded days, so one chain reads the
  // three weeks, once for both events.
  await cal.loader.prefetchData();
  expect([await cal.reads(), cal.names()]).toEqual([
    ['0310-0317', '0317-0324', '0303-0310'],
    ['one', 'other'],
  ]);
});

test('own writes are announced, for reminders and other windows', async () => {
  await cal.seed('series', '0310 12:00', { rule: rule('Daily', {}, '0313') });
  await cal.open();
  const heard: string[] = [];
  const stop = changeDistributor.setListener({
    id: 'test',
    itemTypes: ['itCalendar'],
    isFolder: false,
    onChange: ({ type, itemId, data }, isLocal) => isLocal && heard.push(`${type} ${itemId} ${data?.summary}`),
  });
  const { writes, removal } = cal.commands;
  await writes.addEvent({ folderId: OWN, summary: 'new', start: time('0311 10:00'), end: time('0311 11:00') });
  // Both are looked up by name before the writes, as one is about to be renamed and the other
  // removed.
  const [record, series] = [cal.event('new'), cal.event('series')];
  await writes.updateEvent(record, { summary: 'newer' });
  await removal.removeEventFromStore([series], 'modifyAll');
  stop();
  // The whole series goes with one notice, which bears the id of the event and not that of an
  // occurrence.
  expect(heard).toEqual([
    `chtCreated ${record.id} new`,
    `chtModified ${record.id} newer`,
    `chtDeleted ${series.get('eventId')} series`,
  ]);
});
