/*
 * Checks how durations read, which line dials without a question, and how a running call ends. The
 * tests of a call inject faults into named requests, then look at what the user was told and what
 * was sent.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import * as api from '../../api/api.ts';
import { soon, usePeople } from '../people/testPeople.ts';
import { elapsedText } from './elapsedText.ts';
import { usableLine } from './lines.ts';
import { RunningCall } from './RunningCall.ts';

// The value 59.6 must round before it is split into minutes, or it would read "0:60".
test.each([
  [5, '0:05'],
  [59.6, '1:00'],
  [3599, '59:59'],
  [3725, '1:02:05'],
  [86_400, '1 day 0:00:00'],
  [2 * 86_400 + 3661, '2 days 1:01:01'],
])('%f seconds read %s', (seconds, text) => expect(elapsedText(seconds * 1000)).toBe(text));

const DESK = { extensionId: 'desk', isRegistered: true };
const HOME = { extensionId: 'home', isRegistered: false };

// A lone unregistered line passes only without a default; once it is the default, it must be
// registered.
test.each([
  [[HOME], '', 'home'],
  [[DESK, HOME], '', undefined],
  [[HOME, DESK], 'desk', 'desk'],
  [[DESK, HOME], 'home', undefined],
  [[DESK], 'gone', undefined],
])('of %j with the default "%s", %s dials unasked', (lines, defaultLine, id) => {
  expect(usableLine(lines, defaultLine)?.extensionId).toBe(id);
});

describe('a running call', () => {
  const anna = usePeople();
  // Puts back the real `after`, which a test below replaces on the prototype.
  afterEach(() => void vi.restoreAllMocks());

  async function dial(): Promise<RunningCall> {
    const { result } = await api.CallManager.dial({ phoneNumber: '1', extensionId: 'desk' });
    return new RunningCall(result.callId);
  }

  test('goes on after a refused hang-up, and ends when the other side does', async () => {
    const call = await dial();
    await anna.fault('CallManager.hangup', { kind: 'error', code: 1000 });
    expect([await call.hangUp(), call.destroyed, anna.told.length]).toEqual([false, false, 1]);
    await anna.side('state', { user: 'anna.berg', telephony: { hangUp: true } });
    await soon(() => call.destroyed).toBe(true);
    expect(await call.hangUp()).toBe(true);
    // The second `hangUp` found the call destroyed and answered true without a request.
    expect(await anna.sent('CallManager.hangup')).toHaveLength(1);
  });

  test('tells of failing status requests once, pauses between them, and gives up at the fifth', async () => {
    // Runs the retry at once instead of after two seconds, and records the delay asked for.
    const pauses = vi.spyOn(RunningCall.prototype, 'after').mockImplementation((_, run) => {
      run();
      return () => {};
    });
    await anna.fault('CallManager.getCallStatus', { kind: 'error', code: 1000, times: 5 });
    const call = await dial();
    await soon(() => call.destroyed).toBe(true);
    // Only the first failure is told, since later requests are quiet. The fifth destroys the call,
    // so there are four pauses.
    expect([anna.told.length, pauses.mock.calls.map(([ms]) => ms)]).toEqual([1, [2000, 2000, 2000, 2000]]);
  });
});
