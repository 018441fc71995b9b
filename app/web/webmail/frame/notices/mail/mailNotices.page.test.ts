/*
 * Follows a new mail from the change feed to its notice: changes enter through changeDistributor,
 * the notifier asks FakeServer for the mails, and the notices end up in FakeNotification.open. The
 * tests play the server by answering or failing its last call, and move the fake clock past each
 * delay. The last test does the same for UnreadCountController, whose counts show in the title,
 * the page's icon and the mail button.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { changeDistributor, connection, hooks } from '../../../api/api.ts';
import { FakeServer } from '../../../api/calls/FakeServer.ts';
import type { Change } from '../../../api/feed/Change.ts';
import { locations } from '../../application/Locations.ts';
import { settings } from '../../start/SettingsManager.ts';
import { FakeNotification } from '../desktop/FakeNotification.ts';
import { startNotices } from '../startNotices.ts';
import { NewMailNotifierController } from './NewMailNotifierController.ts';
import { UnreadCountController } from './UnreadCountController.ts';

const PARENTS: Record<string, string> = { suppliers: 'inbox', invoices: 'suppliers' };
const folders = {
  load: async () => undefined,
  loadOwn: async () => undefined,
  isFolderWriteableById: () => true,
  getInboxId: () => 'inbox',
  // Gives the path from the top down: "invoices" yields inbox, suppliers, invoices. A folder
  // without an entry in PARENTS yields only itself and so lies outside the Inbox.
  getFolderPath: (id: string): { id: string }[] => [...(PARENTS[id] ? folders.getFolderPath(PARENTS[id]) : []), { id }],
  getUnreadCount: () => 3,
};
const updateCount = vi.fn();
const showErrors = vi.fn();

let server: FakeServer;
let notifier: NewMailNotifierController;
let counter: UnreadCountController;

beforeEach(async () => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.stubGlobal('Notification', FakeNotification);
  FakeNotification.open = [];
  settings.set('webmail.showMailNotifications', true);
  connection.http = server = new FakeServer();
  hooks.serverErrors = showErrors;
  startNotices();
  notifier = new NewMailNotifierController();
  notifier.onLaunch({ folders });
  // The fake clock doesn't drive a real import. Loaded here, the notices' code is ready when the
  // first changes arrive.
  await notifier.notices.load();
  counter = new UnreadCountController();
  counter.onLaunch({ folders, updateCount });
});
afterEach(async () => {
  notifier.destroy();
  counter.destroy();
  for (const open of FakeNotification.open) open.close();
  await vi.runAllTimersAsync();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const mail = (id: string, more = {}) => ({ id, subject: `About ${id}`, from: { name: 'Ben' }, ...more });
const arrival = (itemId: string, parentId = 'inbox'): Change => ({
  type: 'chtNewMail',
  itemType: 'itMail',
  itemId,
  parentId,
});
/** Changes reach those who want blocks 100 ms later. */
async function announce(...changes: Change[]): Promise<void> {
  changeDistributor.fireLocalChanges(changes.map((change) => ({ itemType: 'itMail', ...change })));
  await vi.advanceTimersByTimeAsync(100);
}
const shown = () => FakeNotification.open.map(({ options }) => options.body);

test('ten mails at once give the notices that are still news', async () => {
  const ids = Array.from({ length: 10 }, (_, n) => `m${n}`);
  await announce(...ids.map((id) => arrival(id)));
  expect(server.last.call.params).toEqual({ ids });
  await announce({ type: 'chtDeleted', itemId: 'm1' }); // before the server has answered
  // The answer lacks m2, has m3 as seen, and still contains m1, whose entry the deletion has
  // removed meanwhile. None of the three may give a notice.
  const came = ids.filter((id) => id !== 'm2').map((id) => mail(id, { isSeen: id === 'm3' }));
  server.last.answer({ result: came, errors: [{ inputIndex: 2, code: 1002 }] });
  // No time passes, but the promises settle and the first notice, planned with a delay of 0, is
  // raised. The others wait 150 ms for each place in the answer: m4 is fourth and due at 450 ms.
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toEqual(['About m0']);
  // The moved mail is found by its old id, under which its notice was kept. A count of 0 means
  // that m4 was read; m6 has 1 and no word of being seen, so it stays.
  await announce(
    { type: 'chtMoved', itemId: 'new-id', origId: 'm0' }, // its notice is open
    { type: 'chtReadFlagChanged', itemId: 'm4', messageUnread: 0 }, // these two aren't due yet
    { type: 'chtDeleted', itemId: 'm5' },
    { type: 'chtReadFlagChanged', itemId: 'm6', messageUnread: 1 },
  );
  await vi.advanceTimersByTimeAsync(2000);
  expect(shown()).toEqual(['About m6', 'About m7', 'About m8', 'About m9']);
  expect(showErrors).not.toHaveBeenCalled();
});

test('notices follow each other at the pace of the answer, and lead to their mails', async () => {
  const openPreview = vi.spyOn(locations, 'openPreview').mockReturnValue(undefined);
  await announce(arrival('a'), arrival('b', 'invoices'), arrival('c'), arrival('d', 'elsewhere'));
  expect(server.last.call.params).toEqual({ ids: ['a', 'b', 'c'] });
  server.last.answer({
    result: [mail('a', { subject: '' }), mail('b', { isSeen: true }), mail('c', { from: { address: 'ben@x.org' } })],
  });
  // A mail that is left out keeps its place: b is seen, yet c stands third and comes after 2 times
  // 150 ms, so at 299 ms only the first is there.
  await vi.advanceTimersByTimeAsync(299);
  expect(shown()).toEqual(['No subject']);
  await vi.advanceTimersByTimeAsync(1);
  expect(FakeNotification.open.map(({ title }) => title)).toEqual(['New email from Ben', 'New email from ben@x.org']);
  FakeNotification.open[1]?.raise('click');
  // no window opened, so this one shows the mail
  expect(openPreview.mock.calls).toEqual([['c', true, true], ['c']]);
});

test('of the mails of a weekend the newest are told', async () => {
  // One more than the 200 that are asked for at a time, so the oldest, m0, is dropped.
  const ids = Array.from({ length: 201 }, (_, n) => `m${n}`);
  await announce(...ids.map((id) => arrival(id)));
  expect(server.last.call.params).toEqual({ ids: ids.slice(1) });
});

test.each([
  [1002, 0],
  [1003, 1],
])('an error %i of the question for the mails is shown %i times', async (code, times) => {
  await announce(arrival('a'));
  server.last.fail(code);
  expect(showErrors).toHaveBeenCalledTimes(times);
});

test('without the wish for notices nobody is asked for mails', async () => {
  // The setting is read anew with each block of changes, so it works although the notifier has
  // long been launched.
  settings.set('webmail.showMailNotifications', false);
  await announce(arrival('a'));
  expect(server.requests).toEqual([]);
});

test("the Inbox's last count stands in title, icon and button", async () => {
  const seen = () => [document.title.split(' ')[0], document.querySelector('link#favicon')?.getAttribute('href')];
  const count = (itemId: string, messageUnread?: number): Change => ({
    isFolder: true,
    type: 'chtModifiedContent',
    itemId,
    messageUnread,
  });
  // By now the count of 3 that the controller announced after loading the folders has come back to
  // it as a change.
  await vi.advanceTimersByTimeAsync(100);
  expect([...seen(), updateCount.mock.lastCall]).toEqual(['(3)', '/webmail/resource/qvi3.ico', ['mail', 3]]);
  // The last change of the Inbox that has a count wins, here 10. The one after it has none, and
  // suppliers is another folder.
  await announce(count('inbox', 9), count('inbox', 10), count('inbox'), count('suppliers', 5));
  expect(seen()).toEqual(['(10)', '/webmail/resource/qvip.ico']);
  await announce(count('suppliers', 1));
  expect(updateCount).toHaveBeenCalledTimes(2);
  await announce(count('inbox', 0));
  expect([document.title.startsWith('('), seen()[1]]).toEqual([false, '/webmail/resource/qvi.ico']);
  expect(document.querySelectorAll('link#favicon')).toHaveLength(1);
});
