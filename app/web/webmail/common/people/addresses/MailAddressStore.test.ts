/*
 * Checks the address store from outside: contacts go in through `loadRecords`, and searches, ids
 * and member lists show what it made of them. Small builders make numbered people and groups, so
 * that a group can name a nested one by its number. Each test gets a new store, while later
 * changes reach it in two ways: changed contacts by another load, deletions through the change
 * distributor. The tests go from searching by name to merged copies of an address, nested groups,
 * recipients to be remembered, and changes during a long load.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { madeUpContacts } from '../../../../../../server/data/contacts/madeUp.ts';
import * as api from '../../../api/api.ts';
import { constants } from '../../../frame/start/constants.ts';
import { MailAddressParser } from '../../addresses/MailAddressParser.ts';
import { type FindOptions, MailAddressStore } from './MailAddressStore.ts';

const idOf = (number: number) => `tavrostorage://contact/x.org/ann/contacts/${number}`;

/**
 * Only the first two words of `name` are used, and `more` comes last, so it can replace the
 * addresses too.
 */
function person(number: number, name: string, addresses: string, more: api.Contact = {}): api.Contact {
  const [firstName, surName] = name.split(' ');
  const emailAddresses = addresses.split(' ').map((address) => ({ address }));
  return { id: idOf(number), type: 'ctContact', firstName, surName, emailAddresses, ...more };
}

/** A number names a nested group. */
function group(number: number, commonName: string, ...members: (string | number)[]): api.Contact {
  const emailAddresses = members.map(
    (member): api.EmailAddress =>
      typeof member === 'number' ? { type: 'RefDistributionList', refId: idOf(member) } : { address: member },
  );
  return { id: idOf(number), type: 'ctDistributionList', commonName, emailAddresses };
}

let store: MailAddressStore;
beforeEach(() => {
  // A contact in this folder counts as automatically remembered, like copy 5 below.
  constants.AUTO_COMPLETE_CONTACTS_FOLDER_ID = 'remembered';
  store = new MailAddressStore();
});
afterEach(() => store.destroy());

const found = (text: string, options?: FindOptions) => store.find(text, options).map((record) => record.get('name'));
const membersOf = (number: number) =>
  store
    .getById(idOf(number))
    ?.get('emailAddresses')
    ?.map(({ address }) => address);
/**
 * `addRecords` keeps the contacts that are already there; those with a known id are replaced.
 */
const change = (...contacts: api.Contact[]) => store.loadRecords(contacts, { addRecords: true });
/**
 * Takes effect at once: the tests look at the store in the next line without waiting.
 */
const remove = (number: number) => api.changeDistributor.fireChangeItemsDeleted([idOf(number)]);

// The empty text lists everything in order: people by surname where they have one, then groups.
// People are found by the beginning of any word, groups only by that of the whole name, hence
// nothing for "club". "Abandoned" has no address and is missing everywhere.
test.each<[string, string[]]>([
  ['', ['Zoe Abel', 'Acme & Sons', 'Anne-Marie Dvořák', 'Nils Dahl', '', 'Anglers', 'Été club']],
  ['a', ['Zoe Abel', 'Acme & Sons', 'Anne-Marie Dvořák', 'Anglers']],
  ['marie', ['Anne-Marie Dvořák']],
  ['anne-ma', ['Anne-Marie Dvořák']],
  ['DVORAK', ['Anne-Marie Dvořák']],
  ['zoe ab', ['Zoe Abel']],
  ['sons', ['Acme & Sons']],
  ['nils', ['Nils Dahl']],
  ['plain@', ['']],
  ['ete', ['Été club']],
  ['club', []],
  ['bel', []],
  ['nowhere', []],
])('"%s" finds %j', (text, names) => {
  // Not awaited, because so short a load is complete when the call returns.
  void store.loadRecords([
    group(1, 'Été club', 'e@x.org'),
    group(2, 'Anglers', 'f@x.org'),
    group(3, 'Abandoned'),
    person(4, 'Anne-Marie Dvořák', 'dv@x.org'),
    person(5, 'Zoe Abel', 'z@x.org nowhere'),
    person(6, '', 'shop@x.org', { companyName: 'Acme  & Sons' }),
    person(7, '', 'Plain@x.org'),
    person(8, '', 'dahl@x.org', { commonName: 'Nils Dahl', companyName: 'Acme' }),
  ]);
  expect(found(text)).toEqual(names);
});

test.each([
  ['小明 李', ['李', '李小明', '小明李', '李\u3000小明']],
  ['田中花子', ['田中 花子']],
  ['Алёхин', ['Алехин', 'алёхин']],
  ['Алехин', ['Алёхин']],
  ['ジョン・スミス', ['スミス', 'ジョンスミス', 'ジョン スミス']],
])('"%s" is found by each of %j', (name, texts) => {
  void store.loadRecords([person(1, name, 'a@x.org'), group(2, name, 'b@x.org')]);
  for (const text of texts) expect(found(text), text).toEqual([name, name]);
});

test('a Japanese name with more behind it is found as it is written', () => {
  void store.loadRecords([person(1, '', 'a@x.org', { commonName: '田中 花子 (営業)' })]);
  for (const text of ['田中 花子 (営', '田中花子']) expect(found(text), text).toHaveLength(1);
});

test('no name adds a recipient to the text of a person or a group', async () => {
  const name = 'Eve\\", <other@x.org>, "<b>';
  const team = { ...group(2, 'Team'), emailAddresses: [{ name, address: 'Eve@x.org' }] };
  await store.loadRecords([person(1, '', 'Eve@x.org', { firstName: name }), team]);
  expect(store.getCount()).toBe(2);
  for (const record of store.getRange()) {
    expect(MailAddressParser.parseAddresses(record.get('value') ?? '')).toMatchObject([{ name, mailbox: 'eve' }]);
  }
});

describe('an address that several contacts hold', () => {
  const certified = { emailAddresses: [{ address: 'ANN@x.org', isValidCertificate: true }] };
  // Copies 2 and 3 differ only in letter case and become one record, which also takes the phone
  // number of the nameless copy 1. "Front Desk" remains a record of its own, and the remembered
  // copy 5 isn't offered while real contacts hold the address.
  const copies = [
    person(1, '', 'ann@x.org', { phoneNumbers: [{ number: '1' }] }),
    person(2, 'Ann Berg', 'ann@x.org other@x.org', { phoneNumbers: [{ number: '2' }] }),
    person(3, 'ANN BERG', '', { ...certified, photo: { url: '/photo' } }),
    person(4, 'Front Desk', 'ann@x.org'),
    person(5, 'Remembered', 'ann@x.org', { folderId: 'remembered' }),
  ];
  const offered = () => store.find('ann@').map((record) => record.getData());

  test('is offered once for each name, with all that the copies know', async () => {
    await store.loadRecords(copies);
    expect(offered()).toMatchObject([
      { id: `${idOf(2)}#0`, phoneNumbers: [{ number: '1' }, { number: '2' }], certContactId: idOf(3) },
      { name: 'Front Desk' },
    ]);
    expect(store.getPhotoUrl(' Ann@X.org')).toBe('/photo?target-user=ann%40x.org');
  });

  test('stays right while the copies change and go', async () => {
    await store.loadRecords(copies);
    const before = offered();
    await change(copies[1]);
    expect(offered()).toEqual(before);

    // the ids of its records pass from one address to the other
    await change(person(2, 'Ann Berg', 'other@x.org ann@x.org'));
    expect(
      store
        .find('berg')
        .map(({ id }) => id.slice(-3))
        .sort(),
    ).toEqual(['2#0', '2#1']);

    remove(2);
    expect([found('ann@'), found('other')]).toEqual([['ANN BERG', 'Front Desk'], []]);
    remove(3);
    expect(store.findContactCertificateByEmail('ann@x.org')).toBeUndefined();
    remove(1);
    remove(4);
    expect(offered()).toMatchObject([{ name: 'Remembered', isAutoCreated: true }]);
  });
});

describe('groups', () => {
  test('expand to each address once, down to twenty levels, however they hold each other', async () => {
    const thirty = Array.from({ length: 30 }, (_, index) => index + 1);
    await store.loadRecords(thirty.map((n) => group(n, `All ${n}`, `m${n}@x.org`, ' M1@x.org', ...thirty)));
    expect(membersOf(1)).toHaveLength(30);
    expect(membersOf(7)?.slice(0, 2)).toEqual(['m7@x.org', ' M1@x.org']);

    await store.loadRecords(thirty.map((n) => group(n, `Chain ${n}`, `m${n}@x.org`, n + 1)));
    // Group 1 is at depth 0 and group 21 at depth 20, the last that counts: 21 addresses.
    expect(membersOf(1)).toHaveLength(21);
    // the long way reaches group 21 at the limit, the short one goes on from there
    await change(group(1, 'Chain 1', 2, 21));
    // Groups 2 to 30 give one address each; group 1 no longer has its own.
    expect(membersOf(1)).toHaveLength(29);
  });

  test('follow their nested groups, also one that comes later', async () => {
    await store.loadRecords([group(1, 'Top', 'a@x.org', 2), group(2, 'Middle', 3)]);
    expect([membersOf(1), found('mid'), found('mid', { isEmptyAllowed: true })]).toEqual([['a@x.org'], [], ['Middle']]);
    await change(group(3, 'Low', 'b@x.org'), group(4, 'Apart', 'c@x.org'));
    expect(store.getById(idOf(1))?.get('value')).toBe('<a@x.org>, <b@x.org>');
    // Excluding "Middle" also leaves out "Top", which holds it.
    expect(found('', { excludedId: idOf(2) })).toEqual(['Apart', 'Low']);
    remove(3);
    expect(membersOf(1)).toEqual(['a@x.org']);
  });
});

test('only recipients whom no contact and no group knows are to be remembered', async () => {
  const recipients = [
    { address: ' ANN@x.org' },
    { address: 'member@x.org' },
    { address: 'n@x.org', name: ' Jo  van Dam' },
  ];
  // Before the contacts are loaded nobody can be called unknown, so the answer is empty.
  expect(store.getUnknowContacts(recipients)).toEqual([]);
  await store.loadRecords([person(1, 'Ann', 'ann@x.org'), group(2, 'Team', 'Member@x.org')]);
  expect(store.getUnknowContacts(recipients)).toMatchObject([
    { folderId: 'remembered', firstName: 'Jo', surName: 'van Dam' },
  ]);
});

test('thousands are indexed in their order, and what changes meanwhile is not lost', async () => {
  const many = madeUpContacts(2500, 'many').map(({ photo: _photo, ...card }, index) => ({ ...card, id: idOf(index) }));
  const loading = store.loadRecords(many);
  // Both changes arrive while the load is still running. They must win over the older list:
  // contact 0 stays away, which leaves 2499, and contact 1 has its new name.
  remove(0);
  void change(person(1, 'Changed Meanwhile', 'c@x.org'));
  expect(store.isLoaded()).toBe(false);
  await loading;
  expect([store.getCount(), store.getById(idOf(0)), found('meanw')]).toEqual([2499, undefined, ['Changed Meanwhile']]);
  const order = store.getRange().map((record) => record.get('sortValue'));
  expect(order).toEqual(order.toSorted());
  expect(store.find('')).toEqual(store.getRange().slice(0, 100));
});
