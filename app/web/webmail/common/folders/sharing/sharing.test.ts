/*
 * Checks the pure functions behind the two dialogs, without any dialog or server. The first half
 * covers the rights: the order of rows, what is sent after additions, and the address of a public
 * calendar. The second half runs one sample mailbox through `offeredFolders` and
 * `subscriptionsOf`, which deliberately differ: the first picks what is shown, the second what
 * must be saved.
 */
import { expect, test } from 'vitest';
import type * as api from '../../../api/api.ts';
import { Folder, type FolderValues } from '../data/Folder.ts';
import { offeredFolders, subscriptionsOf } from './offeredFolders.ts';
import {
  fillRow,
  nameOf,
  newRow,
  permissionsOf,
  publicAddressOf,
  rowsAgainstDelegates,
  rowsOf,
} from './permissions.ts';

const user = (id: string, more: api.FolderPermission = {}): api.FolderPermission => ({
  access: 'FAccessReadOnly',
  principal: { id, type: 'ptUser', displayName: id },
  ...more,
});
/**
 * Follows the order in the dialog: the row has its right first and is then filled with a
 * principal, so `fillRow` gets the chance to lower that right.
 */
const added = (principal: api.Principal, access: api.FolderAccess) => {
  const row = newRow({ access });
  fillRow(row, principal);
  return row;
};

test('domains, everybody and the public stand before people, who stand by name', () => {
  const kinds = (['ptAnonymous', 'ptAuthUser', 'ptDomain'] as const).map((type) => ({
    principal: { type, displayName: type },
  }));
  // The three kinds sort by ' 0', ' 1' and ' 2', and a space comes before letters. People compare
  // in upper case, so 'ben' stands between 'Ann' and 'Zoe'.
  const rows = rowsOf([user('Zoe'), user('ben'), ...kinds, user('Ann')], false);
  expect(rows.map(nameOf)).toEqual(['ptDomain', 'ptAuthUser', 'ptAnonymous', 'Ann', 'ben', 'Zoe']);
});

test.each([
  { ignoreDelegates: false, tove: 'FAccessReadOnly', warned: ['tove'] },
  { ignoreDelegates: true, tove: 'FAccessAdmin', warned: [] },
])(
  'each principal is sent once, and nothing inherited; delegates ignored: $ignoreDelegates',
  ({ ignoreDelegates, tove, warned }) => {
    const loaded = [
      user('ben'),
      user('jo', { inherited: true }),
      user('odd', { access: 'FAccessListingOnly' }),
      user('tove', { isDelegatee: true }),
    ];
    // Loaded rows come first and added ones after them, because the last row of a principal
    // decides.
    const rows = [
      ...rowsOf(loaded, ignoreDelegates),
      ...['tove', 'ben'].map((id) => added({ id, type: 'ptUser', displayName: id }, 'FAccessAdmin')),
      added({ id: 'of the list', type: 'ptAuthUser' }, 'FAccessReadWrite'),
      added({ id: 'public', type: 'ptAnonymous' }, 'FAccessAdmin'),
      newRow({ mailAddress: 'nobody@yet.org' }),
    ];
    // 'ben' occurs twice under one key: the map keeps his first place but takes the later right,
    // FAccessAdmin. 'jo' is inherited and the typed address has no principal, so neither is sent.
    // The id 'of the list' is emptied for ptAuthUser, and the public falls back to reading. For
    // 'tove' the added row is overruled while she counts as a delegate, and wins when delegates
    // are ignored.
    expect(permissionsOf(rows).map(({ access, principal }) => [principal.id, access])).toEqual([
      ['ben', 'FAccessAdmin'],
      ['odd', 'FAccessListingOnly'],
      ['tove', tove],
      ['', 'FAccessReadWrite'],
      ['public', 'FAccessReadOnly'],
    ]);
    expect(rowsAgainstDelegates(rows).map(nameOf)).toEqual(warned);
  },
);

// `encodeURI` leaves '#' and '?' alone, so they are escaped separately, to %23 and %3F, while '&'
// may stay. A default calendar is addressed as 'Calendar' whatever its name, and a public one by
// domain instead of by mail address.
test.each<[FolderValues, string]>([
  [{ name: 'Été #1? R&D' }, 'ben@x.org/%C3%89t%C3%A9%20%231%3F%20R&D'],
  [{ name: 'Kalender', subType: 'FSubDefault' }, 'ben@x.org/Calendar'],
  [{ name: 'Town', placeType: 'FPlacePublic' }, 'x.org/public/Town'],
])('the public address of %o', (values, path) => {
  const calendar = new Folder({ id: 'c', emailAddress: 'ben@x.org', ...values });
  expect(publicAddressOf(calendar, 'https://host', 'x.org')).toBe(`https://host/ical/${path}`);
});

const shared = (id: string, more: FolderValues = {}): FolderValues => ({
  id,
  name: id,
  type: 'FMail',
  placeType: 'FPlacePeople',
  access: 'FAccessReadOnly',
  ...more,
});
/**
 * Parents stand before their children, as `offeredFolders` needs for its paths. 'above' can only
 * be listed, yet is among the subscribed ids.
 */
const mailbox = {
  subscribedFolderIds: ['above', 'deep', 'tasks'],
  folders: [
    shared('INBOX', { subType: 'FSubInbox' }),
    shared('above', { parentId: 'INBOX', access: 'FAccessListingOnly' }),
    shared('middle', { parentId: 'above' }),
    shared('deep', { parentId: 'middle' }),
    shared('tasks', { type: 'FTask' }),
    shared('delegated', { type: 'FCalendar', subType: 'FSubDefault', isDelegated: true }),
    shared('trips', { type: 'FCalendar' }),
    shared('room', { type: 'FCalendar', placeType: 'FPlaceLocations' }),
  ],
};

// 'above' isn't offered and adds nothing to the path, but passes on that of its parent: 'middle'
// gets 'Inbox/', and 'deep' gets 'Inbox/middle/'. On PEOPLE the delegated default calendar is left
// out, and 'room' appears on RESOURCES instead.
test.each<[api.FolderType, string, string[]]>([
  ['FMail', 'SHARED_FOLDERS', ['Inbox', 'Inbox/middle', 'Inbox/middle/deep']],
  ['FCalendar', 'PEOPLE', ['trips']],
  ['FCalendar', 'RESOURCES', ['room']],
])('of %s, on %s, the dialog offers %j', (type, header, names) => {
  expect(offeredFolders(mailbox, type, header).map(({ name, path }) => path + name)).toEqual(names);
});

test('subscriptions of other types stay, and those of a mailbox whose folders failed to load', () => {
  const switches = subscriptionsOf([
    { ...mailbox, isLoaded: true },
    { folders: [], isLoaded: false, subscribedFolderIds: ['unseen'] },
    { folders: [], isLoaded: true, subscribedFolderIds: ['deleted since'] },
  ]);
  // 'above' gets no entry because it can only be listed, and 'deleted since' because its mailbox
  // loaded without such a folder. 'unseen' stays, as its mailbox didn't load.
  expect([...switches].flatMap(([id, isOn]) => (isOn ? id : []))).toEqual(['deep', 'tasks', 'unseen']);
});
