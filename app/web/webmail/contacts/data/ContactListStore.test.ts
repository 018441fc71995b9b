/*
 * Runs the contact list store against a test server, with injected faults and with other clients
 * that write in between. The helpers compare what the list shows with what the server returns, and
 * poll until both agree, because changes spread to groups and other clients with a delay. Tests of
 * the first group start with Ann, Bob, Cyd and the group Crew that holds them; the last two open
 * lists of their own. All share the variable `list`, so each list is destroyed before the next
 * test makes another.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { WRITE_FAULTS } from '../../../../../server/testFaults.ts';
import type * as api from '../../api/api.ts';
import { MailAddressParser } from '../../common/addresses/MailAddressParser.ts';
import { Folder } from '../../common/folders/data/Folder.ts';
import { ALL_CONTACTS } from '../../common/folders/data/moduleTrees.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import type { EditQuestions } from '../../common/items/EditedRecord.ts';
import { noQuestions } from '../../common/items/testItems.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import { soon, usePeople } from '../../common/people/testPeople.ts';
import { constants } from '../../frame/start/constants.ts';
import { ContactSelection } from '../list/ContactSelection.ts';
import { formatRecipients, recipientsOf } from '../recipients.ts';
import { ContactListStore } from './ContactListStore.ts';
import { loadCompleteContact } from './cachedContacts.ts';
import type { ListedContact } from './ListedContact.ts';
import { settleChanges } from './settleChanges.ts';

const anna = usePeople();
/**
 * Only FOLDER is emptied before each test of the group. Contacts moved to OTHER aren't cleared
 * there, so tests that look in several folders filter by folder.
 */
const [FOLDER, OTHER] = [anna.folder('private-contacts'), anna.folder('partners')];
let list: ContactListStore;

/**
 * An id that the folder tree doesn't know still gives a folder that can be opened.
 */
const folder = (id: string) => getFolders().getById(id) ?? new Folder({ id });
const names = () => list.getRange().map(({ contact }) => contact.commonName);
/**
 * Gives undefined for a name that isn't shown, because `indexOf` is -1 then.
 */
const named = (name: string) => list.getRange()[names().indexOf(name)];
const brief = ({ id, commonName, emailAddresses = [] }: api.Contact) =>
  `${id} ${commonName}: ${emailAddresses.map(({ name = '', address }) => `${name}<${address}>`)}`;
const shown = () => list.getRange().map(({ contact }) => brief(contact));
/**
 * Asks the server as another client, so the result doesn't come from the cache under test.
 */
const stored = async (): Promise<api.Contact[]> =>
  (await anna.elsewhere('Contacts.getFromCache', { folderIds: [FOLDER] })).list;
const members = async () =>
  (await stored())
    .find(({ commonName }) => commonName === 'Crew')
    ?.emailAddresses?.map(({ name, address }) => `${name}<${address}>`);

/**
 * Both sides are sorted, so only the content has to agree. Order is checked through `names` where
 * it matters.
 */
async function expectInStep(): Promise<void> {
  await soon(async () => shown().sort().join('\n') === (await stored()).map(brief).sort().join('\n')).toBe(true);
}

describe('a folder of three people and their group', () => {
  beforeEach(async () => {
    await anna.elsewhere('Folders.clearToItemId', { itemId: FOLDER });
    const people = ['Ann', 'Bob', 'Cyd'].map((name) => ({
      folderId: FOLDER,
      commonName: name,
      surName: name,
      profession: `${name}smith`,
      emailAddresses: [{ address: `${name.toLowerCase()}@x.org` }],
    }));
    const { result } = await anna.elsewhere('Contacts.create', { contacts: people });
    // The people must be created first, because the group refers to them by id. `result[place]`
    // relies on the ids coming back in the order of the input.
    const emailAddresses = people.map(({ commonName, emailAddresses: [{ address }] }, place) => {
      return { type: 'RefContact', name: commonName, address, refId: result[place].id };
    });
    const group = { folderId: FOLDER, type: 'ctDistributionList', commonName: 'Crew', emailAddresses };
    await anna.elsewhere('Contacts.create', { contacts: [group] });
    list = new ContactListStore();
    await list.setFolder(folder(FOLDER));
    await anna.mark();
  });
  afterEach(() => {
    vi.restoreAllMocks();
    list.destroy();
  });

  test.each(WRITE_FAULTS)('when a save is %s, the group follows once the server has it', async (_, fault) => {
    const { contact } = named('Ann');
    const patch = { id: contact.id, commonName: 'Zoe', surName: 'Zoe', emailAddresses: [{ address: 'zoe@x.org' }] };
    await anna.fault('Contacts.set', { ...fault, indexes: [0] });
    // The faults differ in whether the save succeeds. If it gives undefined, list and group must
    // still show the old values, and a second attempt has to work. After either way the same end
    // is expected.
    if (!(await list.updateLocal(patch, contact))) {
      await expectInStep();
      expect(await members()).toContain('Ann<ann@x.org>');
      expect(await list.updateLocal(patch, contact)).toBeDefined();
    }
    await soon(members).toEqual(['Zoe<zoe@x.org>', 'Bob<bob@x.org>', 'Cyd<cyd@x.org>']);
    await expectInStep();
    // The new surname also moves the row from before Bob to after Cyd.
    expect(names()).toEqual(['Crew', 'Bob', 'Cyd', 'Zoe']);
  });

  test.each(WRITE_FAULTS)('when a deletion is %s, the group keeps exactly those who are left', async (_, fault) => {
    await anna.fault('Contacts.remove', fault);
    // Not awaited yet: the rows must disappear at once, before the server has answered.
    const removing = list.removeLocal([named('Ann'), named('Bob')]);
    expect(names()).toEqual(['Crew', 'Cyd']);
    await removing;
    await expectInStep();
    // The expected members come from the list, since the fault decides whether the deletion holds.
    // If Ann and Bob return, all three are expected; if not, only Cyd.
    await soon(members).toEqual(
      names().flatMap((name = '') => (name === 'Crew' ? [] : `${name}<${name.toLowerCase()}@x.org>`)),
    );
  });

  test.each(WRITE_FAULTS)('when a move is %s, the list ends as the server has it', async (_, fault) => {
    await anna.fault('Contacts.move', fault);
    await list.moveContacts([named('Ann'), named('Bob')], OTHER);
    await expectInStep();
    // A move must not remove anybody from the group, whether it succeeds or fails.
    expect(await members()).toHaveLength(3);
  });

  test('in "All contacts", who is moved stays selected, here and in other clients, and nobody else is meanwhile', async () => {
    await getFolders().load();
    await list.setFolder(folder(ALL_CONTACTS));
    const selection = new ContactSelection(list);
    selection.bind(list);
    selection.select([named('Ann'), named('Cyd')]);
    // Collects each different selection seen at a refresh. A lost row or a selected neighbour,
    // even for a moment, would add a second entry.
    const seen = new Set<string>();
    list.on('refresh', () => {
      selection.refresh();
      const selected = selection.getSelection().map(({ contact }) => contact.commonName);
      seen.add(selected.sort().join());
    });
    // `every` is also true for an empty selection; the check of `seen` at the end covers that
    // case.
    const areIn = (id: string) =>
      soon(() => selection.getSelection().every(({ folderId }) => folderId === id)).toBe(true);
    await list.moveContacts(selection.getSelection(), OTHER);
    await areIn(OTHER);
    // The ids are read again, because the first move has given the contacts new ones.
    await anna.elsewhere('Contacts.move', { ids: selection.getSelection().map(({ id }) => id), folder: FOLDER });
    await areIn(FOLDER);
    expect([...seen]).toEqual(['Ann,Cyd']);
    selection.destroy();
  });

  test('in "All contacts", who is deleted while he is still being moved does not come back', async () => {
    await list.setFolder(folder(ALL_CONTACTS));
    // "All contacts" may show an Ann from another folder too, so the name alone isn't enough.
    const [ann] = list
      .getRange()
      .filter(({ contact, folderId }) => contact.commonName === 'Ann' && folderId === FOLDER);
    // The deletion starts with the old id while the move is still running.
    await Promise.all([list.moveContacts([ann], OTHER), list.removeLocal([ann])]);
    const id = GlobalContactStore.getInstance().moved.presentId(ann.id);
    // The move did give a new id, yet no contact can be loaded under it.
    expect([id === ann.id, await loadCompleteContact(id, true)]).toEqual([false, undefined]);
  });

  test('a member who was moved and then edited outside the module has his new address in the group', async () => {
    await list.moveContacts([named('Cyd')], OTHER);
    const cache = GlobalContactStore.getInstance();
    const [{ id }] = cache.getContactsByEmail('cyd@x.org').filter(({ folderId }) => folderId === OTHER);
    // Writes through the cache and not through the list, with the id that Cyd has since the move.
    await cache.write.update([{ id, emailAddresses: [{ address: 'new@x.org' }] }]);
    await soon(members).toEqual(['Ann<ann@x.org>', 'Bob<bob@x.org>', 'Cyd<new@x.org>']);
  });

  test.each<[string, (records: ListedContact[]) => unknown]>([
    ['stayed', () => undefined],
    [
      'was moved by another client',
      (records) => anna.elsewhere('Contacts.move', { ids: records.map(({ id }) => id), folder: OTHER }),
    ],
    [
      'was moved here, with a late answer',
      async (records) => {
        await anna.fault('Contacts.move', { kind: 'hold' });
        // Not awaited, because the answer is held until the test releases it.
        void list.moveContacts(records, OTHER);
      },
    ],
  ])('a member who %s has the address in the group that another client gives him', async (what, move) => {
    vi.spyOn(Math, 'random').mockReturnValue(0); // other clients aren't waited for
    const [cyd, bob] = [named('Cyd'), named('Bob')];
    await move([cyd, bob]);
    // Finds the present id by the address, and falls back to the old one while the cache has no
    // match.
    const cydNow = () => GlobalContactStore.getInstance().getContactsByEmail('cyd@x.org')[0]?.id ?? cyd.id;
    // In the held case this passes before the server's answer is released, so the cache must
    // already show the contact under another id.
    if (what !== 'stayed') await soon(cydNow).not.toBe(cyd.id);
    await anna.side('fault', { kind: 'release' });
    await anna.elsewhere('Contacts.set', { contacts: [{ id: cydNow(), emailAddresses: [{ address: 'new@x.org' }] }] });
    await soon(members).toEqual(['Ann<ann@x.org>', 'Bob<bob@x.org>', 'Cyd<new@x.org>']);
  });

  test('of one person, two people edit different fields unasked; of a list both sides are kept', async () => {
    const askAboutConflict = vi.fn<EditQuestions['askAboutConflict']>();
    const loaded: api.Contact = (await loadCompleteContact(named('Ann').id)) ?? {};
    const mail = (address: string) => ({ address, type: 'EmailWork' as const });
    const [ann, mine, theirs] = ['ann@x.org', 'mine@x.org', 'theirs@x.org'].map(mail);
    // `loaded` stays the version from before the other client's writes, so each call has to merge
    // both sides.
    const settle = (changes: api.Contact) =>
      settleChanges(
        { loaded, editedFields: [], getData: () => changes, showTexts: () => true },
        { ...noQuestions, askAboutConflict },
      );
    await anna.elsewhere('Contacts.set', { contacts: [{ id: loaded.id, surName: 'Lund' }] });
    // The full name is put together anew from the first name given here and the surname from the
    // other client, although "Ann Ann" was passed in.
    expect(await settle({ firstName: 'Ann', commonName: 'Ann Ann' })).toMatchObject({ commonName: 'Ann Lund' });
    expect(askAboutConflict).not.toHaveBeenCalled();
    await anna.elsewhere('Contacts.set', { contacts: [{ id: loaded.id, emailAddresses: [ann, theirs] }] });
    // Both sides started from Ann's one address and added another, so three remain, with the own
    // addition before the other one.
    expect((await settle({ emailAddresses: [ann, mine] }))?.emailAddresses?.map(({ address }) => address)).toEqual(
      [ann, mine, theirs].map(({ address }) => address),
    );
  });

  test('a contact that others move to another folder while it is edited is saved there', async () => {
    const loaded: api.Contact = (await loadCompleteContact(named('Cyd').id)) ?? {};
    await anna.elsewhere('Contacts.move', { ids: [loaded.id], folder: OTHER });
    const presentId = () => GlobalContactStore.getInstance().moved.presentId(loaded.id ?? '');
    await soon(presentId).not.toBe(loaded.id);
    const form = { loaded, editedFields: [], getData: () => ({ companyName: 'North' }), showTexts: () => true };
    // `loaded` has the old id, but the result names the present one and holds nothing besides the
    // changed field.
    expect(await settleChanges(form, noQuestions)).toEqual({ id: presentId(), companyName: 'North' });
  });

  test('two deletions in quick succession both reach the group', async () => {
    // The delay lets the two updates of the group overlap. If the second were based on the members
    // before the first, Ann would be back.
    await anna.fault('Contacts.set', { kind: 'delay', ms: 200 });
    await Promise.all([list.removeLocal([named('Ann')]), list.removeLocal([named('Bob')])]);
    await soon(members).toEqual(['Cyd<cyd@x.org>']);
  });

  test('the search needs every word, knows what was opened, and holds while others write', async () => {
    const [ann, bob] = [named('Ann'), named('Bob')];
    const found = (text: string) => {
      list.quicksearch(false, text);
      return names();
    };
    // Only Crew contains both words, and upper case doesn't matter. The profession isn't found
    // yet, because the list has only brief contacts.
    expect([found('bob@ CYD'), found('annsmith')]).toEqual([['Crew'], []]);
    await loadCompleteContact(ann.id);
    // Once Ann has been opened, her profession is searchable, and accents and extra spaces are
    // ignored. `getById` doesn't find Bob while the filter hides him.
    expect([found(' ánnsm  x.org'), list.getById(bob.id)]).toEqual([['Ann'], undefined]);
    found('zed');
    // The filter for "zed" matches nobody at first; Bob has to appear through the other client's
    // change alone.
    await anna.elsewhere('Contacts.set', { contacts: [{ id: bob.id, nickName: 'Zed' }] });
    await soon(names).toEqual(['Bob']);
    list.resetQuickSearch();
    expect(names()).toEqual(['Crew', 'Ann', 'Bob', 'Cyd']);
  });
});

test("another person's server that doesn't answer holds up only its own contacts", async () => {
  Object.assign(constants, { IS_MULTI_SERVER: true });
  // `constants` is shared, so it is restored even when the test fails.
  onTestFinished(() => void Object.assign(constants, { IS_MULTI_SERVER: false }));
  const shared = 'tavrostorage://folder/north.example/ben.ortiz/consultants';
  await anna.side('fault', { kind: 'hold', match: { method: 'Contacts.getFromCache', folderId: shared } });
  list = new ContactListStore();
  await list.setFolder(folder(FOLDER));
  expect(list.getCount()).toBeGreaterThan(0);
  // Must resolve while the shared folder is still held.
  await GlobalContactStore.getInstance().onLoaded();
  // Not awaited, so that the state during loading can be checked: no rows, but marked as loading.
  const opening = list.setFolder(folder(shared));
  expect([list.getCount(), list.isLoading()]).toEqual([0, true]);
  await anna.side('fault', { kind: 'release' });
  await opening;
  expect([list.getCount(), list.isLoading()]).toEqual([60, false]);
  list.destroy();
});

test('"All contacts" says when it fails to load, and then shows every folder but the remembered addresses', async () => {
  list = new ContactListStore();
  const loads: boolean[] = [];
  list.on('load', (_list, _records, isLoaded) => loads.push(isLoaded));
  await anna.fault('Contacts.getFromCache', { kind: 'error', code: 2001, times: 2 }); // it is repeated once
  await list.setFolder(folder(ALL_CONTACTS));
  // Both the first request and its repetition fail, yet only one `load` event is raised, with
  // false.
  expect([loads, list.isLoading()]).toEqual([[false], false]);
  await list.reload();
  const addresses = MailAddressStore.getInstance();
  await addresses.onLoaded();
  await addresses.checkAndCreateUnknown([{ address: 'stranger@x.org' }]);
  const all = GlobalContactStore.getInstance().getContacts();
  // A remembered address has no folder in the tree, which tells it from the contacts that the list
  // must count.
  const remembered = all.filter(({ folderId = '' }) => !getFolders().getById(folderId));
  expect(remembered.at(-1)?.emailAddresses?.[0].address).toBe('stranger@x.org');
  expect(list.getCount()).toBe(all.length - remembered.length);

  // a name full of quotes, a contact without an address, and groups that hold each other
  const chosen = list.getRange().filter(({ contact }) => /^(Eve "|Poste|Garden circle)/.test(contact.commonName ?? ''));
  // Formats and parses the recipients again: each of the nine people comes out once, although the
  // groups contain each other.
  const parsed = MailAddressParser.parseAddresses(formatRecipients(recipientsOf(chosen)));
  expect(parsed.map(({ mailbox }) => mailbox?.toLowerCase().split('.')[0]).sort()).toEqual(
    'aisha astrid ben eve freya ines luca samuel tove'.split(' '),
  );
  const untidy = ['Ann <ann@x.org>', 'ann@x,org', '"Ann'];
  const entries = MailAddressParser.parseAddresses(formatRecipients(untidy.map((address) => ({ address }))));
  // Each untidy address must come back whole and marked invalid; "ann@x,org" must not be split at
  // its comma.
  expect(entries.map(({ mailbox, valid }) => [mailbox, valid])).toEqual(untidy.map((address) => [address, false]));
  list.destroy();
});
