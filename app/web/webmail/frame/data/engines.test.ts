/*
 * Checks four helpers whose results depend on time, under a fake clock that each test moves by
 * hand: storage that expires, loading in pages, work cut into slices and operations gathered into
 * batches. The loader talks to a fake server through a real client, so a test answers or fails
 * each request itself. The batches write what they send into a shared list, which is emptied
 * before each test of that group.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { makeApi } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import type * as api from '../../api/catalogue/types.ts';
import { windowMode } from '../start/windowMode.ts';
import { AggregateOperation, type Batch } from './AggregateOperation.ts';
import { PagedLoader } from './PagedLoader.ts';
import { runInSlices } from './runInSlices.ts';
import { TemporaryStorage } from './TemporaryStorage.ts';

// The storage reads `performance.now()`, so the fake clock has to drive that as well as the
// timers.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('expiring storage keeps a value to the last millisecond of its time', () => {
  const storage = new TemporaryStorage<number>();
  storage.put('usual', 1);
  storage.put('short', 2, 500);
  vi.advanceTimersByTime(500);
  // An entry expires only once the clock is past its end: at 500 it is still there, at 501 it is
  // gone.
  expect(storage.get('short')).toBe(2);
  vi.advanceTimersByTime(1);
  // Storing at 501 sweeps out "short" and gives "later" an end of 10501, while "usual" keeps its
  // 10000.
  storage.put('later', 3);
  expect([storage.get('short'), storage.get('usual')]).toEqual([undefined, 1]);
  vi.advanceTimersByTime(9499);
  expect(storage.get('usual')).toBe(1);
  vi.advanceTimersByTime(1);
  expect([storage.get('usual'), storage.get('later')]).toEqual([undefined, 3]);
});

describe('a paged load', () => {
  let server: FakeServer;
  let loader: PagedLoader<api.Task>;
  const shown = vi.fn();
  const settings = () => ({ success: vi.fn(), failure: vi.fn(), callback: vi.fn() });

  beforeEach(() => {
    // The mock is shared by the whole group, so calls from an earlier test would be counted here.
    shown.mockClear();
    server = new FakeServer();
    const client = makeApi({ http: server, cookies: { cookie: '' } });
    client.connection.hooks.serverErrors = shown;
    loader = new PagedLoader({ fn: client.Tasks.get, fields: ['id'] });
  });

  const page = (length: number) => Array.from({ length }, (_, n) => ({ id: `${n}` }));

  // A page of fewer than 500 items ends the load, with or without a total. After a full page
  // another is asked for, so 1000 items take a third, empty page.
  test.each<[total: number | undefined, pages: number[]]>([
    [1200, [500, 500, 200]],
    [1000, [500, 500, 0]],
    [0, [0]],
    [undefined, [500, 20]],
  ])('of %s items', (totalItems, pages) => {
    const heard = settings();
    loader.load({ query: { combining: 'Or' } }, heard);
    // Each answer brings the next request at once, so `server.last` is already the following page
    // on the next turn.
    pages.forEach((length, n) => {
      expect(server.last.call.params).toEqual({
        query: { combining: 'Or', fields: ['id'], start: n * 500, limit: 500 },
      });
      server.last.answer({ list: page(length), totalItems });
    });
    expect(server.requests).toHaveLength(pages.length);
    expect(heard.success.mock.calls[0]?.[0]).toHaveLength(pages.reduce((sum, length) => sum + length));
    expect(heard.callback).toHaveBeenCalledOnce();
  });

  // The retry comes 1000 ms after a failure, and each page has its own: the first page using one
  // up does not take it from the second.
  test('asks a failed page once more, and shows the error of the second failure', () => {
    const heard = settings();
    loader.load({}, heard);
    server.last.fail(1000);
    vi.advanceTimersByTime(1000);
    server.last.answer({ list: page(500), totalItems: 600 });
    server.last.fail(1000);
    expect(shown).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1000);
    server.last.fail(1000);
    // The 500 items of the first page are not handed over when the second page fails for good.
    expect([shown, heard.failure, heard.callback, heard.success].map((fn) => fn.mock.calls.length)).toEqual([
      1, 1, 1, 0,
    ]);
  });

  test('ends the one before it', () => {
    const [first, second] = [settings(), settings()];
    loader.load({}, first);
    loader.load({}, second);
    // The outdated request is answered too, and still its callback must stay silent.
    for (const request of server.requests) request.answer({ list: [], totalItems: 0 });
    expect([first.callback, second.callback].map((fn) => fn.mock.calls.length)).toEqual([0, 1]);
  });
});

describe('work in slices', () => {
  test('gives the window its turn every 50 ms and goes through a list that changes meanwhile', async () => {
    let now = 0;
    // Time moves only by the `now++` in the callback, one millisecond per element, so a slice of
    // 50 ms holds 50 elements.
    vi.spyOn(performance, 'now').mockImplementation(() => now);
    const tasks = vi.spyOn(globalThis, 'setTimeout');
    const perTask: number[] = [];
    const list = Array.from({ length: 120 }, (_, n) => n);
    const run = runInSlices(list, () => {
      now++;
      // The number of timers started so far tells which slice is running.
      const task = tasks.mock.calls.length - 1;
      perTask[task] = (perTask[task] ?? 0) + 1;
    });
    // Emptying the list right after the call shows that the run goes on with the 120 elements it
    // was given, and that none was handled before the first timer.
    list.length = 0;
    expect(perTask).toEqual([]);
    await vi.runAllTimersAsync();
    expect(perTask).toEqual([50, 50, 20]);
    expect(await run).toBe(true);
    vi.restoreAllMocks();
  });

  test('ends when an element says so or throws', async () => {
    const each = vi.fn((n: number) => n !== 3);
    const stopped = runInSlices([1, 2, 3, 4], each);
    const failed = runInSlices([1], () => {
      throw new Error('broken');
    });
    // The expectation is attached before the timers run, otherwise the rejection would come while
    // nobody handles it.
    const outcome = expect(failed).rejects.toThrow('broken');
    const empty = runInSlices([], each);
    await vi.runAllTimersAsync();
    await outcome;
    // The three calls are 1, 2 and 3: the `false` for 3 keeps 4 from being visited, and the empty
    // list adds none.
    expect([await stopped, await empty, each.mock.calls.length]).toEqual([false, true, 3]);
  });
});

describe('aggregated operations', () => {
  const sent: number[][] = [];
  class Numbers implements Batch<[number]> {
    readonly list: number[] = [];
    add(n: number): void {
      this.list.push(n);
    }
    run(): void {
      sent.push(this.list);
    }
    hasOperations(): boolean {
      return this.list.length > 0;
    }
  }
  beforeEach(() => void (sent.length = 0));
  // The mode is shared by the whole module, so it must not stay set for other tests.
  afterEach(() => void (windowMode.isInWindow = false));

  test('leave when the calls pause, however long they keep coming', () => {
    const numbers = new AggregateOperation(() => new Numbers(), 500);
    expect(numbers.hasOperations()).toBe(false);
    for (let n = 0; n < 6; n++) {
      numbers.add(n);
      // One millisecond short of the delay, six times over: nothing leaves in 2994 ms, because
      // each call starts the wait anew.
      vi.advanceTimersByTime(499);
    }
    expect([sent, numbers.hasOperations()]).toEqual([[], true]);
    vi.advanceTimersByTime(1);
    expect([sent, numbers.hasOperations()]).toEqual([[[0, 1, 2, 3, 4, 5]], false]);
  });

  test('leave at once when asked, and in a message window always', () => {
    const numbers = new AggregateOperation(() => new Numbers());
    numbers.add(1);
    numbers.enforceSend();
    // A send that was still waiting and fell due in this time would show up as a further list in
    // `sent`.
    vi.advanceTimersByTime(100);
    windowMode.isInWindow = true;
    numbers.add(2);
    numbers.add(3);
    expect(sent).toEqual([[1], [2], [3]]);
  });
});
