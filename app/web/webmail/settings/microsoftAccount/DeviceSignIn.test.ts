/*
 * Checks when `DeviceSignIn` polls and when it stops, with fake timers and a fake server in place
 * of real ones. `told` collects the events fired, and the number of requests shows how many polls
 * were made.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { connection } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { DeviceSignIn } from './DeviceSignIn.ts';

let server: FakeServer;
let told: string[];
beforeEach(() => {
  vi.useFakeTimers();
  connection.http = server = new FakeServer();
  told = [];
});
afterEach(() => void vi.useRealTimers());

function start(pollInterval?: number): DeviceSignIn {
  const signIn = new DeviceSignIn({ linkId: 'link', pollInterval });
  for (const name of ['linked', 'failed'] as const) signIn.on(name, () => told.push(name));
  return signIn;
}
/**
 * Moves the fake clock on and gives the total of requests since the test began, not those of this
 * span alone.
 */
async function pollsAfter(seconds: number): Promise<number> {
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  return server.requests.length;
}

test.each([
  [undefined, 5],
  [2, 5],
  [10, 10],
])('an interval of %s polls every %i seconds, one poll at a time, until an error', async (given, seconds) => {
  start(given);
  // The third number stays 1 because the first poll is still unanswered. A given interval of 2 is
  // raised to 5, so there is no poll after 4 seconds and one after 5.
  expect([await pollsAfter(seconds - 1), await pollsAfter(1), await pollsAfter(seconds)]).toEqual([0, 1, 1]);
  server.last.answer({ result: { linked: false } });
  expect(await pollsAfter(seconds)).toBe(2);
  // A request that ends with status 0 leaves the outcome open, so polling goes on. The error below
  // is final: 60 more seconds bring no fourth request.
  server.last.end({ status: 0 });
  expect(await pollsAfter(seconds)).toBe(3);
  server.last.fail(1000);
  expect([await pollsAfter(60), told]).toEqual([3, ['failed']]);
});

test('an answer that comes after the user has cancelled counts for nothing', async () => {
  const signIn = start();
  await pollsAfter(5);
  signIn.destroy();
  server.last.answer({ result: { linked: true } });
  expect([await pollsAfter(60), told]).toEqual([1, []]);
});
