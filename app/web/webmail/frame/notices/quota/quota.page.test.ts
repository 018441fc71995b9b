/*
 * Runs the watchdog against a fake server under fake timers, and checks when it asks for the quota
 * and what the warning in the bar then says. Each test sets what the server tells, then moves the
 * clock or calls the watchdog directly. The warning's code is loaded by a dynamic import, so tests
 * that read the warning wait for that same import first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Container } from '../../../../ui/Container.ts';
import { addRoot } from '../../../../ui/query.ts';
import { connection, Folders, hooks } from '../../../api/api.ts';
import { FakeServer } from '../../../api/calls/FakeServer.ts';
import type { QuotaWarning } from './QuotaWarning.ts';
import { QuotaWatchdogController } from './QuotaWatchdogController.ts';

const MEGA = 1024 * 1024;
const MINUTE = 60_000;

/**
 * Plays the navigation bar: the watchdog finds it by this alias and hands it the finished warning,
 * so it has to be a known root before the first warning loads.
 */
class Bar extends Container {
  static override readonly alias = 'navigationbar';

  addQuotaWarning(warning: QuotaWarning): void {
    this.add(warning);
  }
}

let server: FakeServer;
let watchdog: QuotaWatchdogController;
let bar: Bar;
/** What the server tells. */
let quota: Record<string, number | undefined>;

beforeEach(() => {
  vi.useFakeTimers();
  connection.http = server = new FakeServer();
  server.on('Session.getQuotaInformation', () => ({ quotaInfo: quota }));
  hooks.serverErrors = () => undefined;
  bar = new Bar();
  addRoot(bar);
  bar.mount(document.body);
  watchdog = new QuotaWatchdogController();
  watchdog.init();
  watchdog.onLaunch();
});
afterEach(() => {
  watchdog.destroy();
  bar.destroy();
  vi.useRealTimers();
});

/** The warning's code comes on its first use. */
const hasWarningCode = () => import('./QuotaWarning.ts');
const asked = () => server.methods.filter((method) => method === 'Session.getQuotaInformation').length;

// The watchdog adds 7 to the fill level and checks more often once the sum is above the warning
// level of 80: 72 gives 79 and a pause of 60 minutes, 74 gives 81 and a pause of 6. The warning
// itself appears from 80 on.
test.each([
  ['far below', { used: 72 }, undefined, 60],
  ['near', { used: 74 }, undefined, 6],
  ['at the level', { used: 80 }, '80% full', 6],
  ['over the limit', { used: 150 }, '100% full', 6],
  ['no limits', { used: 5, limit: 0 }, undefined, 60],
  ['no level', { used: 99, level: undefined }, undefined, 60],
])('%s: %j is shown as %s, and asked for again after %i minutes', async (_, given, text, minutes) => {
  // An explicit undefined in a row overrides the default here, so the last row really sends no
  // level.
  const { limit, level, used } = { limit: 100, level: 80, ...given };
  // A space limit of 0 counts as 0% full, which leaves the result to the messages alone.
  quota = { messagesUsed: used, messagesLimit: limit, spaceUsed: 1, spaceLimit: 0, percentLimitForWarning: level };
  // One millisecond short of the ten seconds that the watchdog waits after its launch.
  await vi.advanceTimersByTimeAsync(9999);
  expect(asked()).toBe(0);
  await vi.advanceTimersByTimeAsync(1);
  await hasWarningCode();
  const warning = bar.el.querySelector('.quotaWarning');
  expect(warning?.textContent?.trim()).toBe(text);
  expect(warning?.classList.contains('fullQuotaWarning') ?? false).toBe(used > 100);
  await vi.advanceTimersByTimeAsync(minutes * MINUTE - 1);
  expect(asked()).toBe(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(asked()).toBe(2);
});

// The items are at 90% against 40%, then the space is at 90% with 10 MB left, then no space
// remains at all.
test.each([
  [{ messagesUsed: 90, spaceUsed: 40 * MEGA }, /^Warning: 90% of your items count limit is used up/],
  [{ messagesUsed: 40, spaceUsed: 90 * MEGA }, /^Warning: Only 10MB of space remains/],
  [{ messagesUsed: 40, spaceUsed: 100 * MEGA }, /^Warning: Your mailbox is full/],
])('%j is explained', async (used, text) => {
  quota = { messagesLimit: 100, spaceLimit: 100 * MEGA, percentLimitForWarning: 80, ...used };
  await watchdog.loadQuotaInfo();
  await hasWarningCode();
  expect(bar.el.querySelector('.quotaState')?.getAttribute('aria-description')).toMatch(text);
});

// The quota request fails with the same code as the call that set it off. The watchdog ignores the
// event while it is asking, or each failure would cause another request. Asking also restarts the
// timer, so the first check after the launch doesn't add a second request within this minute.
test('whatever the server refuses for want of room has the quota asked for at once, and only once', async () => {
  server.on('Session.getQuotaInformation', () => {
    throw { code: 4102 };
  });
  void Folders.get();
  server.last.fail(4102);
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(asked()).toBe(1);
});
