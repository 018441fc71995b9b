/*
 * Checks the delegation stores and the principal search against a test server, with Anna as the
 * user. Faults make single calls fail or wait, and `elsewhere` performs calls outside the stores
 * under test, some of them as another user. The tests cover searching, loading again after a
 * failure, saving, and keeping the shared list of inbound delegations current.
 */
import { expect, test } from 'vitest';
import * as api from '../../api/api.ts';
import { InboundDelegation } from '../../common/people/delegation/InboundDelegation.ts';
import { Principal } from '../../common/people/delegation/Principal.ts';
import { UserPrincipals } from '../../common/people/delegation/UserPrincipals.ts';
import { soon, usePeople } from '../../common/people/testPeople.ts';
import { Delegate, Delegates } from './Delegates.ts';
import { InboundDelegations } from './InboundDelegations.ts';

const anna = usePeople();
const namesIn = (store: UserPrincipals) => store.records.map((one) => one.get('displayName'));

test('principals are found by the beginning of a word, domains first and nameless ones last', async () => {
  const all = new UserPrincipals();
  // An extra entry joins at each load. Its sort value puts it after the two domains and before the
  // first person.
  all.on('load', () => all.add(new Principal({ id: '', type: 'ptAuthUser', displayName: 'All', sortValue: ' 1' })));
  await all.load();
  expect([...namesIn(all).slice(0, 4)]).toEqual(['north.example', 'site.north.example', 'All', 'Aisha Rahman']);
  expect(namesIn(all).indexOf('')).toBeGreaterThan(namesIn(all).indexOf('Zsófia Kiss'));
  all.filter({ key: 'every' });
  expect(namesIn(all)).toEqual(['north.example', 'site.north.example', 'Everyone at North']);

  // Now the search is limited to users, and Anna's own account is left out.
  const users = new UserPrincipals({ allowedPrincipalType: 'ptUser', excludeUser: 'anna.berg' });
  await users.load();
  const find = (key: string) => {
    users.filter({ key });
    return namesIn(users);
  };
  // 'nna' stands inside a word and finds nothing, and 'every' fails because the group is no user.
  // 'mail@' finds a principal without a display name, and the last key matches although the name
  // has a space.
  expect(['bergstro', 'berg', 'nna', 'every', 'mail@', '佐藤美咲'].map(find)).toEqual([
    ['Anna Bergström'],
    ['Anna Bergström'],
    [],
    [],
    [''],
    ['佐藤 美咲'],
  ]);
});

test('principals that could not be loaded are asked for again by the next use, once for all who wait', async () => {
  await anna.fault('Principals.get', { kind: 'error', code: 2001 });
  const users = new UserPrincipals({ autoLoad: true });
  expect(await users.ensureLoaded()).toBe(false);
  expect(await Promise.all([users.ensureLoaded(), users.ensureLoaded()])).toEqual([true, true]);
  // Two requests in all: the one that failed, and a single one shared by both callers that waited.
  expect(await anna.sent('Principals.get')).toHaveLength(2);
});

test('a list that has not loaded is never saved', async () => {
  await anna.fault('Delegation.get', { kind: 'error', code: 2001 });
  await anna.fault('Delegation.getInbound', { kind: 'error', code: 2001 });
  for (const store of [new Delegates(), new InboundDelegations()]) {
    // The first load meets the fault, so the save is refused; the second load succeeds because the
    // fault is used up.
    expect([await store.load(), await store.save(), await store.load()]).toEqual([false, false, true]);
    // Emptying the store this way is no change by the user, and must not send an empty list that
    // would wipe the delegations.
    store.removeAll();
    expect([store.isChanged(), await store.save()]).toEqual([false, false]);
  }
  expect([await anna.sent('Delegation.set'), await anna.sent('Delegation.setInbound')]).toEqual([[], []]);
});

test('a delegate who accepts gets the folders, and loses them with the delegation', async () => {
  // Reads Mei's folders from the server as Mei, and keeps the names of those delegated to her.
  const delegatedToMei = async () => {
    const { list } = await anna.elsewhere('Folders.getSubscribed', {}, 'mei.tanaka');
    const folders: api.Folder[] = list.flatMap(({ folders }: api.SharedMailbox) => folders);
    return folders.filter(({ isDelegated }) => isDelegated).map(({ name }) => name);
  };
  const delegates = new Delegates();
  await delegates.load();
  const principal = { id: 'mei.tanaka' };
  delegates.add(new Delegate({ principal, isInboxRW: true }));
  await anna.fault('Delegation.set', { kind: 'error', code: 2001 });
  // The failed save leaves the store changed, so the same call can be repeated and then succeeds.
  expect([await delegates.save(), delegates.isChanged(), await delegates.save()]).toEqual([false, true, true]);
  // Saved by Anna, but not yet accepted by Mei: no folders so far.
  expect(await delegatedToMei()).toEqual([]);
  await anna.elsewhere(
    'Delegation.setInbound',
    { list: [{ principal: { id: 'anna.berg' }, accepted: true }] },
    'mei.tanaka',
  );
  expect(await delegatedToMei()).toEqual(['INBOX', 'Calendar']);

  await delegates.load();
  expect(delegates.getInboxPermissions('mei.tanaka')).toMatchObject({ access: 'FAccessReadWrite', isDelegatee: true });
  const isMei = (one: Delegate) => one.get('principal').id === principal.id;
  delegates.remove(delegates.records.filter(isMei));
  // The same person with the same rights, as a new record in another place: neither the record's
  // identity nor its position counts as a change.
  delegates.insert(0, new Delegate({ principal, isInboxRW: true }));
  expect(delegates.isChanged()).toBe(false);
  delegates.remove(delegates.records.filter(isMei));
  await delegates.save();
  expect(await delegatedToMei()).toEqual([]);
});

test('the delegations to the user are read again after a change, also one that comes during a read', async () => {
  const shared = InboundDelegation.getInstance();
  const delegators = async () =>
    (await shared.load())?.map(({ principal, accepted }) => `${principal?.id} ${accepted}`);
  const page = new InboundDelegations();
  await page.load();
  // The page's save has to invalidate the shared list, or `delegators` below would get the list
  // from before this change.
  page.records[1].set('accepted', true);
  await page.save();

  // The answer is held back until the release below, which leaves time for a change while the read
  // is under way.
  await anna.fault('Delegation.getInbound', { kind: 'hold' });
  const reading = Promise.all([delegators(), delegators()]);
  let isTold = false;
  api.changeDistributor.setListener({ id: 'test', itemTypes: ['itDelegation'], onChange: () => (isTold = true) });
  await api.Version.getProductVersion(); // by now the list has been read
  // Ruth makes Anna a delegate after the held answer was put together, so that answer lacks her.
  await anna.elsewhere('Delegation.set', { list: [{ principal: { id: 'anna.berg' } }] }, 'ruth.adler');
  await soon(() => isTold).toBe(true);
  await anna.side('fault', { kind: 'release' });
  const expected = ['ben.ortiz true', 'clara.novak true', 'ruth.adler false'];
  // Both readers get Ruth too, which shows that the outdated answer was dropped and the list read
  // once more.
  expect(await reading).toEqual([expected, expected]);
});
