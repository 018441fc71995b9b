/*
 * Checks against a freshly started server how writes to the filter rules move the stamp that later
 * calls must present. Each write uses the stamp returned by the one before, so the order of the
 * calls matters.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startServer } from './start.ts';
import { TestClient } from './testClient.ts';

test('a write renumbers the rules, keeps their scripts and outdates the stamp', async () => {
  const server = await startServer();
  onTestFinished(() => server.stop());
  const anna = await TestClient.login(server, 'anna.berg');
  const list = async () => (await anna.call('Filters.get', {})).filters ?? [];
  const { dataStamp: first } = await anna.call('Filters.get', {});
  const { rule } = await anna.call('Filters.getById', { currentDataStamp: first, id: '102' });
  const same = await anna.call('Filters.setById', { currentDataStamp: first, rule: { ...rule } });
  expect((await list())[1].isIncomplete).toBe(false);

  const edited = { ...rule, script: 'keep;' };
  const next = await anna.call('Filters.setById', { currentDataStamp: same.newDataStamp, rule: edited });
  // Leaving out the first rule moves the edited one from second place to first, which is why it is
  // read back below as `101` instead of `102`.
  const filters = (await list()).slice(1);
  const last = await anna.call('Filters.set', { currentDataStamp: next.newDataStamp, filters });

  // It has the fields for all three methods, so one object can be sent to each with the outdated
  // stamp.
  const stale = { currentDataStamp: first, id: '101', rule: { id: '101', script: 'stop;' }, filters: [] };
  for (const method of ['Filters.set', 'Filters.setById', 'Filters.getById'] as const) {
    await expect(anna.call(method, stale)).rejects.toMatchObject({ code: 1000 });
  }
  const moved = await anna.call('Filters.getById', { currentDataStamp: last.newDataStamp, id: '101' });
  expect(moved.rule).toEqual({ ...edited, id: '101' });
});
