/*
 * Drives the roster over a real socket to a test server and checks the result on three sides: in
 * the store, in what the server shows to Ben, and in what the host is told. The first `roster()`
 * of a test makes the store, which starts the load and the sign-on; the hooks destroy it, cut the
 * socket and change the token before the next test. Events are awaited from before their cause, so
 * `subscribed()` stands first wherever it is combined with other calls. Faults and changes of
 * state are ordered from the server through `anna`.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import * as api from '../../../api/api.ts';
import { socketImpl } from '../../../api/socket/chatSocket.ts';
import { appInterface } from '../../../frame/start/AppInterface.ts';
import { getCurrentDate } from '../../../frame/start/clock.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { MailAddressStore } from '../addresses/MailAddressStore.ts';
import { ContactModel } from '../cache/ContactModel.ts';
import { GlobalContactStore } from '../cache/GlobalContactStore.ts';
import { soon, usePeople } from '../testPeople.ts';
import { StatusStore } from './StatusStore.ts';

const anna = usePeople();
const BEN = 'ben.ortiz@north.example';
const dispatch = vi.spyOn(appInterface, 'dispatch');

beforeAll(() => void vi.stubGlobal('WebSocket', WebSocket));
afterEach(async () => {
  // each test begins with a new socket and a new login
  await new Promise((closed) => {
    // Set before the disconnect, so that the close can't pass unheard.
    socketImpl.onDisconnect = closed;
    socketImpl.doDisconnect();
  });
  // The new token no longer matches the digest stored beside the last status, so the next test
  // starts as "available" whatever this one has chosen.
  await anna.signIn();
  dispatch.mockClear();
});

const roster = () => StatusStore.started();
const statusOf = (address: string) => roster().getByEmail(address)?.get('status');
const myStatus = () => roster().getMe()?.get('status');
const subscribed = () => new Promise<void>((done) => roster().on('readyAfterReconnect', done, { once: true }));
/**
 * Settles when the server has accepted the status. After a refusal it would stay pending, so the
 * test of refusals calls `setMyStatus` itself.
 */
const choose = (status: string) => new Promise<void>((done) => roster().setMyStatus(status, done));

async function asBenSeesIt(): Promise<string> {
  // Ben's own session asks the server, so the answer doesn't depend on what Anna's store shows.
  const { list } = await anna.elsewhere('im.subscribePresence', {}, 'ben.ortiz');
  return list.find(({ contactId }: api.Presence) => contactId === 'anna.berg@north.example').status;
}

test('signs on once, and shows who is there', async () => {
  // `started()` has begun to load and to sign on by now, so these calls ask for work that is under
  // way; the lists of sent calls below must still hold one entry each.
  await Promise.all([subscribed(), roster().signOn(), roster().refreshMyStatus()]);
  expect([myStatus(), statusOf('Clara.Novak@north.example'), statusOf('tove.holm@north.example')]).toEqual([
    'available',
    'away',
    'offline', // she is invisible
  ]);
  await anna.side('state', { user: 'tove.holm', presence: 'dnd' });
  await soon(() => statusOf('tove.holm@north.example')).toBe('dnd');
  expect([await anna.sent('im.authenticate'), await anna.sent('im.subscribePresence')]).toMatchObject([[{}], [{}]]);
  const isChatContact = (address: string) => new ContactModel({ emailAddresses: [{}, { address }] }).isChatContact();
  expect([BEN, 'anna.berg@north.example', 'x@south.example'].map(isChatContact)).toEqual([true, false, false]);
});

test('the chosen status outlives a cut socket, but not the login', async () => {
  await subscribed();
  await choose('dnd');
  expect(await asBenSeesIt()).toBe('dnd');
  await anna.side('socket', { user: 'anna.berg', do: 'close' });
  // No presence can arrive over a cut socket, so the store itself sets everyone offline. The
  // choice of 'dnd' stays remembered, because the token is still the same.
  await soon(() => [myStatus(), statusOf(BEN)]).toEqual(['offline', 'offline']);

  // a call opens the next socket without the usual pause
  await Promise.all([subscribed(), roster().signOn()]);
  expect([myStatus(), statusOf(BEN), await asBenSeesIt()]).toEqual(['dnd', 'available', 'dnd']);
  await anna.signIn();
  await roster().refreshMyStatus();
  expect([myStatus(), await asBenSeesIt()]).toEqual(['available', 'available']);
});

test('a refused status is taken back from the screen, the host and the next connection', async () => {
  await subscribed();
  await choose('away');
  // One refusal for each of the two choices below. The status must fall back past 'dnd', which was
  // refused as well, to 'away', the last one accepted.
  await anna.fault('im.setPresence', { kind: 'error', code: 2001, times: 2 });
  roster().setMyStatus('dnd');
  roster().setMyStatus('invisible');
  expect(myStatus()).toBe('invisible');
  await soon(myStatus).toBe('away');
  expect(dispatch).toHaveBeenLastCalledWith({ type: 'myStatusChanged', newStatus: 'away' });
  await roster().refreshMyStatus();
  expect(await asBenSeesIt()).toBe('away');
});

test('nobody waits for users or a sign-on that were refused, and the next demand tries again', async () => {
  // The first refusal meets the load that `started()` begins, the second one the repeated
  // `onLoaded()`. A load that follows a failed one is quiet, hence the single 2001 in `told`.
  await anna.fault('Principals.get', { kind: 'error', code: 2001, times: 2 });
  await anna.fault('im.authenticate', { kind: 'error', code: 2001 });
  expect((await Promise.all([roster().signOn(), roster().onLoaded()]))[0]).toBe(false);
  await roster().onLoaded();
  expect([roster().isLoaded(), anna.told]).toEqual([false, [2001]]);
  await Promise.all([subscribed(), choose('away')]);
  expect([myStatus(), statusOf(BEN)]).toEqual(['away', 'available']);
});

test('names and photos follow the address book', async () => {
  await Promise.all([subscribed(), MailAddressStore.getInstance().onLoaded()]);
  const ben = () => roster().getByEmail(BEN)?.getData();
  const [{ id }] = GlobalContactStore.getInstance().getContactsByEmail(BEN);
  await GlobalContactStore.getInstance().write.update([{ id, firstName: 'Benny' }]);
  expect(ben()).toMatchObject({ displayName: 'Benny Ortiz', photoUrl: expect.stringContaining('/photo/') });
  await GlobalContactStore.getInstance().write.remove([id]);
  expect(ben()).toMatchObject({ displayName: 'Ben Ortiz', photoUrl: '' });
});

test('conversations count people with unread messages, also those that a search hides', async () => {
  await anna.side('state', { user: 'anna.berg', chats: [] });
  // The spy must be in place before `subscribed()` makes the roster, because `push` feeds its
  // lists to the callback that was handed over with the subscription.
  const subscribe = vi.spyOn(api.im, 'subscribeConversations');
  await subscribed();
  const push = (...list: api.Conversation[]) =>
    Reflect.apply(subscribe.mock.calls[0][0]?.success ?? fail, null, [{ list }]);
  const totals: number[] = [];
  roster().on('totalUnreadCountChange', (total) => totals.push(total));
  roster().quicksearch(false, 'nov clara');
  const daysAgo = (days: number) => formatDate(new Date(+getCurrentDate() - days * 86_400_000), 'Ymd\\THis');

  push(
    { conversationId: '1', contacts: [BEN], receivedUnreadCount: 3, lastActivity: daysAgo(30) },
    { conversationId: '2', contacts: ['clara.novak@north.example'], lastActivity: daysAgo(6.9) },
    { conversationId: '3', contacts: ['luca.ferri@north.example'], lastActivity: daysAgo(7.1) },
    { conversationId: '4', receivedUnreadCount: 1 },
  );
  const recent = roster().allRecords.filter((person) => person.get('isRecent'));
  // The search leaves Clara as the one visible record, yet Ben is found in `allRecords`. An entry
  // of 6.9 days is recent, one of 7.1 isn't.
  expect([recent.map(({ id }) => id), roster().getCount()]).toEqual([[BEN, 'clara.novak@north.example'], 1]);
  push({ conversationId: '2', receivedUnreadCount: 2 });
  push({ conversationId: '1', muted: true });
  push({ conversationId: '2', receivedUnreadCount: 0 });
  // Ben's three messages count as one person, Clara makes two, muting Ben leaves one, and reading
  // Clara's messages leaves none.
  expect(totals).toEqual([1, 2, 1, 0]);
  // Entries are merged into the known conversation, so the 3 survives a push that names nothing
  // but `muted`.
  expect(roster().getByConversationId('1')?.getConversation()).toMatchObject({ receivedUnreadCount: 3, muted: true });
  expect(dispatch).toHaveBeenLastCalledWith({ type: 'conversationRead', recordId: 'clara.novak@north.example' });
});

function fail(): never {
  throw new Error('The roster has not subscribed.');
}
