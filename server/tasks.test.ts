/*
 * Runs one server and drives it over the API as two users, to check how tasks and their reminders
 * behave across time zones, refused input, alarm lists and shared folders. The server and both
 * logins serve all the tests, while the data are reset before each one, so the sessions have to
 * survive a reset.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { ApiRecord } from '../app/web/webmail/api/catalogue/shape.ts';
import { type RunningServer, startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

let server: RunningServer;
let anna: TestClient;
let ben: TestClient;

beforeAll(async () => {
  server = await startServer({ now: Date.parse('2026-03-11T10:00:00+01:00'), timeZone: 'Europe/Oslo' });
  [anna, ben] = await Promise.all([TestClient.login(server), TestClient.login(server, 'ben.ortiz')]);
});
afterAll(() => server.stop());
beforeEach(() => side(server, 'reset'));

const at = (time: string) => ({ isSet: true, type: 'ReminderAbsolute', date: `20260311T${time}00+0100` }) as const;
const create = async (task: ApiRecord<'Task'>) =>
  (await anna.call('Tasks.create', { tasks: [task] })).result[0].id ?? '';
const read = async (id: string) => (await anna.call('Tasks.getById', { ids: [id] })).result[0];
/**
 * The default window ends an hour after the server's start, so a reminder at 10:30 is listed
 * although its time hasn't come.
 */
const alarms = async (until = '20260311T110000+0100') =>
  (await anna.call('Alarms.get', { since: '20260110T100000+0100', until })).list;

test('a due date is a day in every zone, a reminder a moment; status and per cent are kept apart', async () => {
  const id = await create({ summary: 'Oak; ash', due: '20260312T000000+0100', reminder: at('1030'), done: 100 });
  await anna.call('Session.setSettings', { settings: { webmail: { timeZone: 'America/New_York' } } });
  // Midnight on the 12th in Oslo is still 19:00 on the 11th in New York, yet the due day stays the
  // 12th. The reminder keeps its moment instead: 10:30+0100 is 05:30-0400.
  expect(await read(id)).toMatchObject({
    due: '20260312T000000-0400',
    reminder: { date: '20260311T053000-0400' },
    status: 'tsNotStarted',
  });
  const source = await anna.fetch(`/webmail/api/download/source/${id.replace('tavrostorage://', '')}`);
  expect(await source.text()).toMatch(/SUMMARY:Oak\\; ash\r\nDUE;VALUE=DATE:20260312/);

  const tasks = [
    { id, due: 'soon' },
    { id, sortOrder: 2 ** 31 },
    { id, due: '' },
  ];
  const { errors = [] } = await anna.call('Tasks.set', { tasks });
  // Each entry is judged alone. The first is no date and the second is one above the largest
  // signed 32-bit integer, so both are refused, but the third still takes effect.
  expect([errors.map(({ inputIndex }) => inputIndex), (await read(id)).due]).toEqual([[0, 1], '']);
});

test('reminders of own open tasks are listed before they are due, put off, and dismissed', async () => {
  await side(server, 'state', { user: 'anna.berg', reminders: 'dismissed' });
  const id = await create({ summary: 'Mine', reminder: at('1030') });
  await create({ reminder: at('1030'), done: 100 });
  const bens = await create({
    reminder: at('1030'),
    folderId: 'tavrostorage://folder/north.example/ben.ortiz/library-tasks',
  });
  // toMatchObject also compares the length of arrays, so the finished task and the one in the
  // other user's folder must be missing.
  expect(await alarms()).toMatchObject([{ type: 'itTask', itemId: id, baseId: id, summary: 'Mine' }]);

  // Taken before the reminder moves, so that the changes read with this key include the move.
  const { syncKey } = await anna.call('Changes.getSyncKey', {});
  await anna.call('Alarms.set', { itemIds: [id], nextTime: at('1045').date });
  expect([(await alarms())[0].reminderTime, (await read(id)).reminder]).toEqual([at('1045').date, at('1045')]);
  const { list } = await anna.call('Changes.get', { lastSyncKey: syncKey, timeout: 0 });
  expect(list.at(-1)).toMatchObject({ isFolder: true, type: 'chtModifiedContent', itemType: 'itTask' });

  expect((await ben.call('Alarms.dismiss', { itemIds: [id] })).errors).toMatchObject([{ code: 1002 }]);
  // The refused entry doesn't stop the user's own one after it.
  expect((await anna.call('Alarms.dismiss', { itemIds: [bens, id] })).errors).toMatchObject([
    { inputIndex: 0, code: 1002 },
  ]);
  expect([await alarms(), (await read(id)).reminder]).toEqual([[], { isSet: false }]);
});

test('Anna starts with 14 reminders; one of a series is put off or dismissed without the others', async () => {
  const due = await alarms('20260311T100000+0100');
  expect(due).toHaveLength(14);
  // Keeps the alarms that share their baseId with another and takes the first two; the check below
  // needs both to be of one series.
  const [one, other] = due.filter(({ baseId }) => due.filter((alarm) => alarm.baseId === baseId).length > 1);
  await anna.call('Alarms.dismiss', { itemIds: [one.itemId ?? ''] });
  await anna.call('Alarms.set', { itemIds: [other.itemId ?? ''], nextTime: at('1020').date });
  expect((await alarms()).filter(({ baseId }) => baseId === one.baseId)).toEqual([
    { ...other, reminderTime: at('1020').date },
  ]);
});
