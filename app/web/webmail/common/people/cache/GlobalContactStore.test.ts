/*
 * Runs the contact cache and the address suggestions against a test server and compares what both
 * sides hold afterwards. Changes by others are made through `elsewhere`, failures are ordered with
 * `fault` before the calls that they shall hit, and `sent` tells which requests went out. Because
 * notices arrive later than the calls that cause them, expectations on the suggestions mostly wait
 * with `soon`. Contacts made for a test share a name prefix, by which `suggested` and `onServer`
 * pick them out.
 */
import { describe, expect, test, vi } from 'vitest';
import { WRITE_FAULTS } from '../../../../../../server/testFaults.ts';
import * as api from '../../../api/api.ts';
import { getFolders } from '../../folders/data/startFolders.ts';
import { MailAddressStore } from '../addresses/MailAddressStore.ts';
import { soon, usePeople } from '../testPeople.ts';
import { GlobalContactStore } from './GlobalContactStore.ts';

const anna = usePeople();
/**
 * Asks for the instance at each use, because `getInstance` replaces a destroyed store, which a
 * constant would go on holding.
 */
const cache = () => GlobalContactStore.getInstance();
const addresses = () => MailAddressStore.getInstance();

const card = (name: string, folderId = anna.folder('contacts')): api.Contact => ({
  folderId,
  firstName: name,
  emailAddresses: [{ address: `${name.toLowerCase()}@test.example` }],
});
/**
 * The tests take the returned ids by position, so they rely on the server answering in the order
 * of the contacts given.
 */
async function createElsewhere(...contacts: api.Contact[]): Promise<string[]> {
  return (await anna.elsewhere('Contacts.create', { contacts })).result.map(({ id }: { id: string }) => id);
}
const readElsewhere = async (id = '') => (await anna.elsewhere('Contacts.getById', { ids: [id] })).result[0];

/** The people whose first name begins so, as the address fields offer them and as the server holds them. */
const suggested = (start: string) =>
  addresses()
    .find(start)
    .map((record) => `${record.id} ${record.get('name')}`)
    .sort();
/**
 * Builds the same rows as `suggested`, an id followed by the name, and sorts them too, so that the
 * two lists can be compared directly. Trimming removes the space left by a missing surname.
 */
async function onServer(start: string): Promise<string[]> {
  const list: api.Contact[] = (await anna.elsewhere('Contacts.getFromCache', { folderIds: [] })).list;
  return list
    .filter(({ firstName }) => firstName?.startsWith(start))
    .map(({ id, firstName, surName }) => `${id} ${firstName} ${surName}`.trim())
    .sort();
}

describe('loading', () => {
  test('serves all who ask with one load, each with the contacts that they have chosen', async () => {
    const [all, page, remembered] = await Promise.all([
      cache().load(),
      cache().load({ folderIds: [anna.folder('partners')], start: 10, limit: 5 }),
      cache().load({ folderIds: [anna.folder('private-contacts')], includeAutoCreated: true }),
    ]);
    // The first sum has no remembered addresses, since that request didn't ask for them. The other
    // names one folder with 12 contacts and gets the 20 remembered ones on top, because
    // `includeAutoCreated` applies whatever folders are chosen.
    expect([all?.length, remembered?.length]).toEqual([640 + 40 + 12 + 60 + 15, 12 + 20]);
    // Start 10 with limit 5 cuts out positions 10 to 14 counted from zero, which are the contacts
    // numbered 11 to 15.
    expect(page?.map(({ id }) => id.split('/').at(-1))).toEqual(['11', '12', '13', '14', '15']);
    // The load has two stages, the contact folders and then the folder of remembered addresses,
    // hence two requests for three callers.
    expect(await anna.sent('Contacts.getFromCache')).toHaveLength(2);
  });

  test('that fails ends all waiting, and the next demand tries again', async () => {
    const failed = vi.fn();
    cache().on('contactloadfailed', failed);
    await anna.fault('Contacts.getFromCache', { kind: 'error', code: 2001, times: 2 });
    const [list] = await Promise.all([cache().load({ fireBeforeLoad: true }), addresses().onLoaded()]);
    // The cache answers undefined, not an empty list, so that a caller can tell a failure from a
    // mailbox without contacts.
    expect([list, addresses().isLoaded(), addresses().loading]).toEqual([undefined, false, false]);
    // Two callers waited but the failure is announced once, and the user is shown nothing: that is
    // left to those who listen for the event.
    expect([failed.mock.calls.length, anna.told]).toEqual([1, []]);
    // Here `find` is itself the new demand that starts the second load.
    await soon(() => addresses().find('vest')).toHaveLength(6);
  });

  test('brings back nothing that was changed or deleted while its answer was on the way', async () => {
    const [changed = '', deleted = ''] = await createElsewhere(card('RaceA'), card('RaceB'));
    // The list is held back from here until the release below, so the two writes happen between
    // its reading and its arrival.
    await anna.fault('Contacts.getFromCache', { kind: 'hold' });
    const loading = addresses().onLoaded();
    await cache().loadContacts(changed); // by now the list has been read
    await cache().write.update([{ id: changed, surName: 'Later' }]);
    await cache().write.remove([deleted]);
    await anna.side('fault', { kind: 'release' });
    await loading;
    // The late list still has RaceA without a surname and RaceB undeleted. Taking it over as it
    // came would undo both writes.
    expect(suggested('Race')).toEqual([`${changed} RaceA Later`]);
  });

  test('of single contacts asks the server only for what is missing', async () => {
    await cache().onLoaded();
    const [astrid] = cache().getContactsByEmail('ASTA@letterbox.example');
    // The list brings only part of the fields, and by default that is enough, so this call is
    // answered from memory.
    expect((await cache().loadContacts(astrid)).contacts[0]).not.toHaveProperty('comment');
    // The first round has to ask the server for the full contact. The second finds it marked as
    // fully loaded and sends nothing, which the single `getById` below confirms.
    for (const _ of [1, 2]) {
      const { contacts } = await cache().loadContacts(astrid, { fromServerCache: false });
      expect(contacts).toMatchObject([{ birthDay: '19740215', isFullyLoaded: true }]);
    }
    expect([await anna.sent('Contacts.getById'), await anna.sent('Contacts.getByIdFromCache')]).toEqual([
      [{ ids: [astrid.id] }],
      [],
    ]);
  });
});

describe('what others do', () => {
  test('reaches the suggestions, whichever way the server tells of a move', async () => {
    const [changed, moved, deleted, told = ''] = await createElsewhere(
      ...['A', 'B', 'C', 'D'].map((n) => card(`Other${n}`)),
    );
    await addresses().onLoaded();
    await createElsewhere(card('OtherE'), card('Guestly', anna.folder('remembered')));
    await anna.elsewhere('Contacts.set', { contacts: [{ id: changed, surName: 'Changed' }] });
    await anna.elsewhere('Contacts.move', { ids: [moved], folder: anna.folder('partners') });
    await anna.elsewhere('Contacts.remove', { ids: [deleted] });
    await soon(() => suggested('Other')).toEqual(await onServer('Other'));
    expect(suggested('Guestly')).toHaveLength(1);

    // Replaces the digits at the end of a real id, giving one in the same form that the server
    // doesn't know. The notice then claims that OtherD has moved there.
    const unknown = `${told.replace(/\d+$/, '')}99999`;
    const parents = { origParentId: anna.folder('contacts'), parentId: anna.folder('unseen') };
    const notice = { type: 'chtMoved', itemType: 'itContact', itemId: unknown, origId: told, ...parents };
    await anna.side('notices', { user: 'anna.berg', list: [notice] });
    await soon(() => anna.sent('Contacts.getByIdFromCache')).toContainEqual({ ids: [unknown] });
    // The lookup of the new id finds nothing, so the contact leaves the suggestions under its old
    // id and no error reaches the user.
    expect([suggested('OtherD'), anna.told]).toEqual([[], []]);
  });

  test('to folders does too: a new one is loaded once, a deleted one takes those below it along', async () => {
    await addresses().onLoaded();
    const create = async (parentId: string) =>
      (await anna.elsewhere('Folders.create', { folders: [{ parentId, name: 'New', type: 'FContact' }] })).result[0].id;
    const outer = await create('');
    const inner = await create(outer);
    await createElsewhere(card('FolkA', outer), card('FolkB', inner));
    await soon(() => suggested('Folk')).toHaveLength(2);
    // The notices have already brought both folders in, so this reads them a second time. The
    // contact must still be there once, not twice.
    await cache().addContactFolder([outer, inner]);
    expect(cache().getContactsByEmail('folka@test.example')).toHaveLength(1);
    // Only the outer folder is named, yet FolkB from the inner one has to go as well.
    await anna.elsewhere('Folders.removeByType', { ids: [outer] });
    await soon(() => suggested('Folk')).toEqual([]);
  });

  test('unnoticed is found when the server says that notices were missed', async () => {
    await addresses().onLoaded();
    await getFolders().load();
    const before = addresses().getCount();
    await anna.side('state', { user: 'anna.berg', contacts: 1200 });
    // Stands in for the server's word that notices were lost. Without it the cache has no reason
    // to read again, as nobody told it of the 1200 contacts.
    api.changeDistributor.fireStateChangeEvent({ isStateChange: true, type: 'changesMissed', data: {} });
    await soon(() => addresses().getCount()).toBeGreaterThan(before + 1100);
    await anna.side('reset');
  });
});

describe('writing', () => {
  test.each(WRITE_FAULTS)(
    'that is %s, and done again, leaves the suggestions as the server has it',
    async (name, fault) => {
      // The position in the table gives each kind of fault its own prefix, such as `Fault0`, so
      // the rows of one run don't show up in the counts of another.
      const start = `Fault${WRITE_FAULTS.findIndex(([other]) => other === name)}`;
      // Six contacts are shared out: A and B get changed, C and D moved, E and F removed. G and H
      // are created below, at the same time as the other writes.
      const [a = '', b = '', ...ids] = await createElsewhere(...[...'ABCDEF'].map((n) => card(start + n)));
      await addresses().onLoaded();
      for (const method of ['create', 'set', 'move', 'remove']) await anna.fault(`Contacts.${method}`, fault);
      const { write } = cache();
      const added = [card(`${start}G`), card(`${start}H`)];
      const [creation] = await Promise.all([
        write.create(added),
        write.update([a, b].map((id) => ({ id, surName: 'Changed' }))),
        write.move(ids.slice(0, 2), anna.folder('partners')),
        write.remove(ids.slice(2)),
      ]);
      // A write that is merely slow still succeeds, so it alone must pass without a message to the
      // user.
      expect(anna.told.length > 0).toBe(name !== 'slow');
      // `refused` holds positions in `added`, so only what the server turned down is sent again.
      // If nothing was refused, the list is empty and the call must still succeed.
      expect((await write.create(added.filter((_, index) => creation.refused.has(index)))).ok).toBe(true);

      const held = await onServer(start);
      // Exactly two rows show that repeating the creation neither lost G or H nor made one of them
      // twice.
      expect(held.filter((row) => /[GH]$/.test(row))).toHaveLength(2);
      // Which changes got through depends on the fault, so the server's state is the measure and
      // not a fixed list.
      await soon(() => suggested(start)).toEqual(held);
    },
  );

  test('a new contact twice makes one, also when the server was out of reach after the first time', async () => {
    await addresses().onLoaded();
    await anna.fault('Contacts.create', { kind: 'lost' });
    await anna.fault('Contacts.getFromCache', { kind: 'drop', times: 2 });
    const { write } = cache();
    expect((await write.create([card('Twice')])).ok).toBe(false);
    // The repeated contact has a comment that the first attempt lacked. It has to end up as the
    // one contact on the server, with what was filled in since.
    const { ok, contacts } = await write.create([{ ...card('Twice'), comment: 'Added since' }]);
    expect([ok, await onServer('Twice')]).toEqual([true, [`${contacts[0]?.id} Twice`]]);
    expect(await readElsewhere(contacts[0]?.id)).toMatchObject({ comment: 'Added since' });
  });

  test('a photo or a move reads its lasting address, and a new id is announced as a new contact', async () => {
    await addresses().onLoaded();
    const [ben] = cache().getContactsByEmail('ben.ortiz@north.example');
    const { write } = cache();
    const photo = { id: ben.id, url: '/temporary' };
    const [{ id: oldId = '' } = {}] = (await write.create([{ ...card('Pictured'), photo }])).contacts;
    const heard: unknown[] = [];
    const stop = api.changeDistributor.setListener({
      id: 'test',
      isFolder: false,
      // the groups of other contacts may be rewritten meanwhile
      onChange: ({ type, itemId, data }, isLocal) => isLocal && data && heard.push([type, itemId, data]),
    });
    const data = { localChange: true };
    const [{ id: newId = '' } = {}] = (await write.move([oldId], anna.folder('partners'), { data })).contacts;
    stop();
    // A move to another folder can give a contact a new id, so listeners hear of a deletion first
    // and then of a creation, both with the caller's data.
    expect(heard).toEqual([
      ['chtDeleted', oldId, data],
      ['chtCreated', newId, data],
    ]);
    // The suggestions must point to the photo under the new id, no longer to the temporary url
    // that the contact was created with.
    expect(addresses().getPhotoUrl('pictured@test.example')).toContain((await readElsewhere(newId)).photo.url);
  });
});

describe('remembered addresses', () => {
  test('are created once, and go only when the server has removed them', async () => {
    const store = addresses();
    await store.onLoaded();
    const recipients = [{ address: 'once@test.example' }, { address: 'ONCE@test.example' }];
    // Both calls start before either has finished, and the two spellings differ only in case, so
    // one request with one contact is expected.
    await Promise.all([store.checkAndCreateUnknown(recipients), store.checkAndCreateUnknown(recipients)]);
    expect(await anna.sent('Contacts.create')).toMatchObject([{ contacts: [{}] }]);
    const [{ id }] = store.find('once@');
    await store.updateAutoCreateContacts([{ id, firstName: 'Named' }]);

    await anna.fault('Contacts.remove', { kind: 'error', code: 2001 });
    // A failed removal must leave the address in the suggestions, with the name it was given
    // above.
    expect(await store.removeAutocreatedContacts([id])).toBe(false);
    expect(suggested('once@')).toEqual([`${id} Named`]);
    await Promise.all([store.removeAutocreatedContacts([id]), store.removeAutocreatedContacts([id])]);
    // Two requests in total: the one that failed, and a single one that the two simultaneous calls
    // share.
    expect([suggested('once@'), (await anna.sent('Contacts.remove')).length]).toEqual([[], 2]);
  });

  test('that a real contact has too are removed a while after the load', async () => {
    await cache().onLoaded();
    const [, twin] = cache().getContactsByEmail('arne.dale@neighbours.example');
    // Has to come before the load, as a timer set with the real clock couldn't be moved forward.
    // Only `setTimeout` is replaced.
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    await addresses().onLoaded();
    vi.advanceTimersByTime(5000);
    // The real clock must be back before waiting for the request, which is sent outside the fake
    // time.
    vi.useRealTimers();
    await soon(() => anna.sent('Contacts.remove')).toEqual([{ ids: [twin.id] }]);
    // Of the two contacts with this address, the one removed must be the remembered copy and not
    // the user's own entry.
    expect(twin.folderId).toBe(anna.folder('remembered'));
  });
});
