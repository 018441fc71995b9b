/*
 * Checks how the list of folders is loaded, kept, counted and brought up to date, mostly against a
 * fake server with scripted answers and under a clock that moves only when a test advances it.
 * Many tests take a finished list from `loaded`, change what the server answers, act, and then let
 * the timers run. Loads are therefore started without being awaited: awaiting one before the clock
 * moves could block the test for good. The request log and the collected messages show what was
 * asked and what the user was told.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type * as api from '../../../api/api.ts';
import { CallFailure } from '../../../api/calls/CallFailure.ts';
import { ErrorCodeSessionExpired } from '../../../api/catalogue/consts.ts';
import { constants } from '../../../frame/start/constants.ts';
import { askOtherServer } from './askOtherServer.ts';
import { FolderStore } from './FolderStore.ts';
import { type FakeFolders, fakeFolders, folder } from './fakeFolders.ts';

const ROOT = folder('root', 0);
const INBOX = folder('INBOX', 1, { subType: 'FSubInbox', messageUnread: 3 });

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/**
 * Thrown inside a handler, this becomes the error that the server answers with. Its return type
 * fits the handler of whatever method it is set for.
 */
function refuse(): never {
  throw { code: 1000, message: 'Out of order.' };
}

/** A loaded list whose server tells something else from now on. */
async function loaded(told: FakeFolders = {}) {
  const made = fakeFolders({ own: [ROOT, INBOX], ...told });
  void made.folders.load();
  await vi.runAllTimersAsync();
  // Emptied so that a test counts only the requests it causes itself.
  made.server.requests.length = 0;
  return made;
}

test('one request serves all who ask, the first one first, and none comes back within the same turn', async () => {
  const { folders, server } = fakeFolders({ own: [ROOT, INBOX] });
  const log: unknown[] = [];
  folders.on('allfoldersloaded', () => log.push('loaded'));
  const ask = (name: string) => folders.load({ name, callback: ({ records }) => log.push(name, records.length) });
  void ask('a');
  void ask('b');
  await vi.runAllTimersAsync();
  // This load comes when the list is already there. The log is compared before anything is
  // awaited, so a callback that ran within the same turn would show up in it.
  const own = ask('c').then((load) => load.name);
  expect(log).toEqual(['a', 2, 'b', 2, 'loaded']);
  await vi.runAllTimersAsync();
  // The first five entries belong to "a" and "b". A load from memory also resolves with the
  // caller's own options and raises the event.
  expect([await own, ...log.slice(5)]).toEqual(['c', 'c', 2, 'loaded']);
  expect(server.methods.filter((method) => method === 'Folders.get')).toHaveLength(1);
});

test('a tree raises "load" for each answer of the server, and not for a list that is given from memory', async () => {
  const { folders } = await loaded();
  const heard = vi.fn();
  new FolderStore(folders).on('load', heard);
  await vi.runAllTimersAsync();
  // Forgets what the tree raised while it was being set up.
  heard.mockClear();
  // The list is current, so this one is given from memory; `reload` below asks the server in any
  // case.
  void folders.load();
  await vi.runAllTimersAsync();
  expect(heard).not.toHaveBeenCalled();
  void folders.reload();
  await vi.runAllTimersAsync();
  expect(heard).toHaveBeenCalledOnce();
});

test("one begins with one's own folders while somebody's mailbox takes its time", async () => {
  // With `isLoaded` false the answer has only the ids, and the folders of this mailbox take a call
  // of their own. That call has no handler here and stays open until it is answered by hand.
  const ben = { mailboxId: 'ben', isLoaded: false, subscribedFolderIds: ['Sketches'] };
  const { folders, server } = fakeFolders({ own: [ROOT, INBOX], shared: [ben] });
  const [shows, begins, ends] = [vi.fn(), vi.fn(), vi.fn()];
  new FolderStore(folders).on('load', (_, [first]) => shows(first.id));
  void folders.loadOwn().then(begins);
  void folders.load().then(ends);
  await vi.runAllTimersAsync();
  // In order: the tree has shown its folders, `loadOwn` has resolved, and `load` still waits for
  // the other mailbox.
  expect([shows, begins, ends].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 0]);
  expect(shows).toHaveBeenCalledWith('INBOX');

  server.last.answer({
    list: ['bens', 'Sketches'].map((name, level) => folder(name, level, { placeType: 'FPlacePeople' })),
  });
  await vi.runAllTimersAsync();
  expect([ends.mock.calls.length, folders.getById('Sketches')?.isSubscribed]).toEqual([1, true]);
});

test('a list that fails to load is asked for again; then only a new login helps', async () => {
  const { folders, server, shown } = fakeFolders({});
  const answered = vi.fn();
  for (const method of ['Folders.get', 'Folders.getPublic', 'Folders.getSubscribed', 'Session.logout'] as const)
    server.on(method, refuse);
  // The `$` keeps `Folders.getPublic` and `Folders.getSubscribed` out, so that only the user's own
  // list and the logout are counted.
  const asked = () => server.methods.filter((method) => /get$|logout/.test(method));
  void folders.load({ callback: answered });
  // The second try comes about 10 seconds after the first: one request at 9999 ms, two at 10,001
  // ms.
  await vi.advanceTimersByTimeAsync(9999);
  expect([asked(), shown]).toEqual([['Folders.get'], []]);
  await vi.advanceTimersByTimeAsync(2);
  expect(asked()).toEqual(['Folders.get', 'Folders.get', 'Session.logout', 'Session.logout']);
  // The first two entries are one box, its text and its button. The third comes from the logout,
  // which is refused as well.
  expect(shown).toEqual([
    'Failed to load folders. Try to log in again.',
    'Go to the login page',
    'Failed to logout user',
  ]);

  server.on('Folders.get', () => ({ list: [ROOT] }));
  void folders.load();
  await vi.runAllTimersAsync();
  // The callback was given to the very first load; over all tries it runs once, when there is a
  // list at last.
  expect(answered).toHaveBeenCalledOnce();
});

test('the old list serves while and after a reload fails, and the next load asks again', async () => {
  const { folders, server, shown } = await loaded();
  const inbox = folders.getById('INBOX');
  server.on('Folders.get', refuse);
  const answered = vi.fn();
  void folders.reload().then(answered);
  await vi.advanceTimersByTimeAsync(5000);
  // Even in the middle of the failing reload, lookups answer from the old list.
  expect(folders.getInboxId()).toBe('INBOX');
  await vi.runAllTimersAsync();
  // As there is an old list to go on with, the user gets the plain error and isn't sent to the
  // login page.
  expect([answered.mock.calls.length, shown]).toEqual([1, ['Out of order.']]);

  server.on('Folders.get', () => ({ list: [ROOT, { ...INBOX, messageUnread: 7 }] }));
  // A plain `load` is enough here: after a failed reload the list no longer counts as current, so
  // it isn't given from memory.
  void folders.load();
  await vi.runAllTimersAsync();
  // The new values go into the existing folder object, so references to it stay valid across
  // loads.
  expect(folders.getById('INBOX')).toBe(inbox);
  expect(inbox?.messageUnread).toBe(7);
});

test("what can't be loaded again stays as it was, at its place", async () => {
  const placeType = 'FPlacePeople';
  const mailbox = (mailboxId: string, isLoaded: boolean) => ({
    mailboxId,
    isLoaded,
    folders: isLoaded ? [folder(mailboxId, 0, { placeType }), folder(`of ${mailboxId}`, 1, { placeType })] : [],
    subscribedFolderIds: [`of ${mailboxId}`],
  });
  const common = [folder('Public Folders', 0), folder('Press', 1)].map(
    (one) => ({ ...one, placeType: 'FPlacePublic' }) as const,
  );
  const shared = [mailbox('ann', true), mailbox('ben', true)];
  const { folders, server, shown } = await loaded({ common, shared });
  const state = () => folders.all.map(({ id, nestingLevel }) => `${nestingLevel} ${id}`);
  const before = state();
  // Roots of other mailboxes sink one level below the user's own root: "Public Folders" is told
  // with level 0 and kept with 1, "Press" goes from 1 to 2. The first two entries, the user's own,
  // are skipped.
  expect(before.slice(2)).toEqual(['1 Public Folders', '2 Press', '1 ann', '2 of ann', '1 ben', '2 of ben']);

  // The server answers with this same array, so the next load is told that Ben's folders must be
  // fetched separately, which is then refused. Ann's still come with the answer.
  shared[1] = mailbox('ben', false);
  server.on('Folders.getShared', refuse).on('Folders.getPublic', refuse);
  void folders.reload();
  await vi.runAllTimersAsync();
  expect(state()).toEqual(before);
  // Sorted, because the order in which the two calls fail doesn't matter.
  expect(shown.toSorted()).toEqual(['Failed to load public folders. Out of order.', 'Failed to load shared folders']);

  // Now not even the list of mailboxes comes, and both of them must stay.
  server.on('Folders.getSubscribed', refuse);
  void folders.reload();
  await vi.runAllTimersAsync();
  expect(state()).toEqual(before);
});

test('what another server refuses at the end of the session is asked again after the new login', async () => {
  let isSignedIn = false;
  // `whoAmI` stands for the call that waits for the new login: once it has resolved, `ask`
  // succeeds.
  const Session = { whoAmI: async () => ({ result: { isSignedIn: (isSignedIn = true) } }) };
  const ask = async () => {
    if (isSignedIn) return { result: ['Press'] };
    // Only this code leads to a second try; other errors are returned as they are.
    throw new CallFailure('Folders.getPublic', { code: ErrorCodeSessionExpired }, false, {}, undefined, {});
  };
  const server = { Session } as unknown as Parameters<typeof askOtherServer>[0];
  expect((await askOtherServer(server, ask)).result).toEqual(['Press']);
});

test('a failed list of shared mailboxes is no empty list, and asking for it subscribes to nothing', async () => {
  const { folders, server } = await loaded();
  server.on('Folders.getSharedMailboxList', refuse);
  // `undefined` lets a caller tell a failure from a list that is truly empty.
  expect(await folders.loader.loadSharedMailboxes()).toBeUndefined();
  const foreign = folder('Team', 1, { placeType: 'FPlacePeople', type: 'FTask' });
  const mailboxes = [{ mailboxId: 'ann', isLoaded: true, folders: [foreign], subscribedFolderIds: [] }];
  server.on('Folders.getSharedMailboxList', () => ({ mailboxes }));
  // The one foreign folder holds tasks, so the same mailbox counts for "FTask" and, in the next
  // check, not for "FNote".
  expect(await folders.detectFolderSubscription('FTask')).toEqual({ hasSharedFolders: true });
  expect(await folders.detectFolderSubscription('FNote')).toEqual({ hasSharedFolders: false });
  void folders.load();
  await vi.runAllTimersAsync();
  // The query has seen "Team", but a folder nobody subscribed to must not slip into the list that
  // way.
  expect(folders.getById('Team')).toBeUndefined();
});

test('there is one live count of unread mails, which is never below 0', async () => {
  const { folders, api } = await loaded();
  const heard: unknown[] = [];
  api.changeDistributor.setListener({ id: 'test', onChange: ({ messageUnread }) => heard.push(messageUnread) });
  // The count starts at 3, so -5 would lead to -2; it stops at 0, and 0 is what is returned and
  // announced.
  expect(folders.changeUnreadCount('INBOX', -5)).toBe(0);
  // The third argument keeps this change from the listeners, which is why 4 is missing among the
  // heard values.
  folders.setUnreadCount('INBOX', 4, true);
  expect(folders.changeUnreadCount('INBOX', 1)).toBe(5);
  // An unknown folder yields 0 instead of an error.
  expect([folders.changeUnreadCount('gone', 1), folders.getUnreadCount('root')]).toEqual([0, undefined]);
  expect([heard, folders.getById('INBOX')?.messageUnread]).toEqual([[0, 5], 5]);
});

test('a refused change of the count is taken back, unless the server has told the exact number since', async () => {
  const { folders, server } = await loaded();
  // Moves the clock past the load, so that the change is clearly younger than the list.
  vi.advanceTimersByTime(1);
  const changedAt = performance.now();
  folders.changeUnreadCount('INBOX', -2);
  // 3 - 2 gives 1, and as no exact number has come since, taking it back leads to 3 again.
  folders.takeBackUnreadCount('INBOX', -2, changedAt);
  expect(folders.getUnreadCount('INBOX')).toBe(3);

  folders.changeUnreadCount('INBOX', -2);
  server.on('Folders.get', () => ({ list: [ROOT, { ...INBOX, messageUnread: 7 }] }));
  // The list has to be younger than the change for its number to win.
  vi.advanceTimersByTime(1);
  void folders.reload();
  await vi.runAllTimersAsync();
  // The 7 already is the server's own number; adding the 2 back would wrongly give 9.
  folders.takeBackUnreadCount('INBOX', -2, changedAt);
  expect(folders.getUnreadCount('INBOX')).toBe(7);
});

test('a list that comes late leaves the count of a newer notice as it is', async () => {
  const { folders, server, api } = await loaded();
  const list = [{ isFolder: true, itemType: 'itMail', itemId: 'INBOX', messageUnread: 2 } as const];
  server
    .on('Folders.get', undefined as never) // waits for the test's answer
    .on('Changes.getSyncKey', () => ({ syncKey: {} }))
    .on('Changes.get', () => ({ syncKey: {}, list: list.splice(0) }));
  // The order matters: the list is asked for first, the notice with 2 arrives next, and the list
  // with the older 3 is answered last.
  void folders.reload();
  const [asked] = server.requests;
  api.changeDistributor.longPollTimeout = 1;
  api.changeDistributor.run();
  await vi.advanceTimersByTimeAsync(500);
  asked.answer({ list: [ROOT, INBOX] });
  await vi.advanceTimersByTimeAsync(500);
  expect([asked.method, folders.getUnreadCount('INBOX')]).toEqual(['Folders.get', 2]);
});

test('a message window takes the folders of its opener and counts with it', async () => {
  const { folders: opener } = await loaded();
  const { folders, server } = fakeFolders({}, { opener: () => opener });
  // Takes over the opener's list without a request, as the empty request log confirms further
  // down.
  folders.loadDataFromParentStore(opener);
  expect(folders.getFolderPath('INBOX').map(({ id }) => id)).toEqual(['root', 'INBOX']);
  opener.setUnreadCount('INBOX', 9);
  // The opener has just set 9, so 8 shows that both windows count on the same number.
  expect(folders.changeUnreadCount('INBOX', -1)).toBe(8);
  expect(opener.getUnreadCount('INBOX')).toBe(8);
  expect(server.requests).toEqual([]);

  server.on('Folders.get', refuse);
  void folders.load();
  await vi.runAllTimersAsync();
  expect(server.methods).not.toContain('Session.logout'); // it has no way to the login page
});

test('paths follow the folders, and contact folders are watched from the moment they exist', async () => {
  const contacts = folder('Contacts', 1, { type: 'FContact', subType: 'FSubDefault' });
  const { folders, server, api } = await loaded({ own: [ROOT, INBOX, folder('Suppliers', 2), contacts] });
  const watch = vi.spyOn(api.changeDistributor, 'subscribeFolder');
  // Level 2 directly after INBOX makes "Suppliers" its child, hence the path. In these lists the
  // id equals the name.
  expect(folders.folderIdByName('INBOX/Suppliers')).toBe('Suppliers');
  server.on('Folders.set', () => ({})).on('Folders.create', () => ({ result: [{ inputIndex: 0, id: 'made' }] }));
  const [root, , suppliers] = folders.all;
  await folders.write.rename(suppliers, 'Partners');
  // After the rename the old path leads nowhere, while the new one gives the unchanged id
  // "Suppliers".
  expect([folders.folderIdByName('INBOX/Suppliers'), folders.folderIdByName('INBOX/Partners')]).toEqual([
    undefined,
    'Suppliers',
  ]);
  await folders.write.create(folders.write.newFolder(root, { type: 'FContact', name: 'New' }));
  // The id is the one from the answer to the creation; no reload is needed before the folder is
  // watched.
  expect(watch).toHaveBeenCalledWith('made', constants.CONTACTS_AUTOCOMPLETE);
});

test('a burst of changes by others leads to one request, and only news do', async () => {
  const { folders, server, api } = await loaded();
  const told: api.Change[][] = [];
  server
    .on('Folders.set', () => ({}))
    .on('Changes.getSyncKey', () => ({ syncKey: {} }))
    .on('Changes.get', () => ({ syncKey: {}, list: told.shift() ?? [] }));
  api.changeDistributor.longPollTimeout = 1;
  api.changeDistributor.run();
  const loads = () => server.methods.filter((method) => method === 'Folders.get').length;
  const change = (type: api.ChangeType, itemId: string): api.Change[] => [
    { isFolder: true, itemType: 'itMail', type, itemId, watermark: ++watermark },
  ];
  let watermark = 0;

  await folders.write.rename(folders.all[1], 'Post');
  // Three separate answers, none of them news: the first echoes the client's own rename, the
  // second reports a folder it already has, the third one it never had.
  told.push(change('chtModified', 'INBOX'), change('chtCreated', 'INBOX'), change('chtDeleted', 'gone'));
  await vi.advanceTimersByTimeAsync(5000);
  expect(loads()).toBe(0);

  // The echo has been used up, so the same notice about INBOX now counts as news, like the unknown
  // folder and the removal of a known one. The three still lead to one request.
  told.push(change('chtModified', 'INBOX'), change('chtCreated', 'new'), change('chtDeleted', 'INBOX'));
  await vi.advanceTimersByTimeAsync(5000);
  expect(loads()).toBe(1);

  // somebody else renames it at the same moment
  await folders.write.rename(folders.all[1], 'Letters');
  // Both notices come in one answer. One is the echo of the client's own rename, the other must be
  // somebody else's, so the list is loaded once more.
  told.push([...change('chtModified', 'INBOX'), ...change('chtModified', 'INBOX')]);
  await vi.advanceTimersByTimeAsync(5000);
  expect(loads()).toBe(2);
});

test('after a time of which the server knows nothing, the list and the shown count are those of now', async () => {
  const { folders, server, api } = await loaded();
  const heard = vi.fn();
  api.changeDistributor.setListener({ id: 'test', onChange: ({ messageUnread }) => heard(messageUnread) });
  server.on('Folders.get', () => ({ list: [ROOT, { ...INBOX, messageUnread: 9 }, folder('New', 1)] }));
  api.changeDistributor.fireStateChangeEvent({ isStateChange: true, type: 'changesMissed', data: {} });
  await vi.runAllTimersAsync();
  // INBOX was at 3; the listener hears the 9 from the new list, once.
  expect([folders.getCount(), heard.mock.calls]).toEqual([3, [[9]]]);
});

test('a change by others is shown when the line is back, though the loads before have failed', async () => {
  const { folders, server, api } = await loaded();
  server.on('Folders.get', refuse);
  api.changeDistributor.fireStateChangeEvent({ isStateChange: true, type: 'changesMissed', data: {} });
  // Long enough for the first tries to fail, which are some 10 seconds apart.
  await vi.advanceTimersByTimeAsync(20_000);
  server.on('Folders.get', () => ({ list: [ROOT, INBOX, folder('New', 1)] }));
  // Nothing asks for the list here, so the client has to try again by itself.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(folders.getCount()).toBe(3);
});

test('what was removed stays away, with all below it, while the server still reports it', async () => {
  const { folders, server } = await loaded({
    own: [ROOT, INBOX, folder('a', 1), folder('below a', 2), folder('b', 1)],
  });
  const ids = () => folders.all.map(({ id }) => id);
  const before = ids();
  server.on('Folders.removeByType', refuse);
  const refused = folders.write.removeForGood(folders.all[2]);
  await vi.runAllTimersAsync();
  // A refused removal brings back "a" and "below a", both at their old places.
  expect([(await refused).successful, ids()]).toEqual([false, before]);

  server.on('Folders.removeByType', () => ({}));
  await folders.write.removeForGood(folders.all[2]);
  // The server's list is unchanged and still has "a" and "below a", which the reload must not
  // bring back.
  void folders.reload();
  await vi.advanceTimersByTimeAsync(10);
  // "below a" goes too, because it follows "a" at a deeper level; "b", at the same level as "a",
  // stays.
  expect(ids()).toEqual(['root', 'INBOX', 'b']);
});

test('a load that knows a new folder before its answer comes makes no second one', async () => {
  const told = { own: [ROOT, INBOX] };
  const { folders, server } = await loaded(told);
  const made = folders.write.newFolder(folders.all[0], { name: 'New' });
  const created = folders.write.create(made);
  // Kept now, because the reload adds requests of its own. The creation has no handler and stays
  // open until it is answered below.
  const { last } = server;
  told.own = [ROOT, INBOX, folder('New', 1)];
  void folders.reload();
  await vi.runAllTimersAsync();
  last.answer({ result: [{ inputIndex: 0, id: 'New' }] });
  await created;
  expect(folders.all.filter(({ name }) => name === 'New')).toEqual([made]);
});
