/*
 * Checks with fake timers that a failed background download is repeated silently, and that its
 * code is used once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setFaultSink } from '../../../ui/faults.ts';
import { loadLater } from './lateControllers.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  setFaultSink(undefined);
});

test('code that nobody has asked for waits for the line, and nobody is told', async () => {
  setFaultSink(() => undefined); // an unhandled rejection, which the user would be told of, fails the test
  const load = vi.fn().mockRejectedValueOnce(new Error('no line')).mockResolvedValue('code');
  const use = vi.fn();
  loadLater(load, use);
  // One millisecond short of the delay of 30,000, so only the first, failed try has run.
  await vi.advanceTimersByTimeAsync(29_999);
  expect(load).toHaveBeenCalledTimes(1);
  // The second try runs at 30,000 and succeeds; by 89,999 no third has followed.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(use.mock.calls).toEqual([['code']]);
});
