/*
 * Checks syncLines by flattening its lines to short strings and comparing whole lists, so that
 * order, depth, names and remarks are tested together. There is one test for each protocol.
 */
import { expect, test } from 'vitest';
import type { SyncFolder } from '../../api/catalogue/types.ts';
import { type SyncProtocol, syncLines } from './syncRows.ts';

/**
 * A heading and the calendar below it, tied by the heading's id; index 1 is the calendar alone.
 */
const room = (name: string): SyncFolder[] => [
  { id: name, type: 'FRoot', placeType: 'FPlaceResources' },
  { parentId: name, type: 'FCalendar', subType: 'FSubDefault', placeType: 'FPlaceResources', ownerName: name },
];
/**
 * One '>' stands for each level of depth, and '# ' marks a line without a folder.
 */
const shown = (folders: SyncFolder[], protocol: SyncProtocol) =>
  syncLines(folders, protocol, 'ann@x.org').map(
    ({ depth, folder, name, remark }) => `${folder ? '>'.repeat(depth) : '# '}${name}${remark}`,
  );

test('ActiveSync shows trees under their headings, and all resources under one at the end', () => {
  const folders: SyncFolder[] = [
    { id: 'root', type: 'FRoot', placeType: 'FPlaceMailbox' },
    { id: 'inbox', parentId: 'root', subType: 'FSubInbox' },
    { id: 'notes', parentId: 'root', type: 'FNote', subType: 'FSubDefault' },
    { id: 'bills', parentId: 'inbox', name: 'Bills' },
    { type: 'FRoot', placeType: 'FPlaceResources' }, // no calendar follows it
    { id: 'ben', type: 'FRoot', placeType: 'FPlacePeople', ownerName: 'Ben' },
    { parentId: 'ben', type: 'FTask', subType: 'FSubDefault', placeType: 'FPlacePeople' },
    ...room('Hall'),
    ...room('Van'),
  ];
  // Van comes before Hall because resources are collected from the end. The first RESOURCES is the
  // heading without a calendar, which stays where it was.
  expect(shown(folders, 'ActiveSync').join('|')).toBe(
    '# ~ann@x.org|Inbox|>Bills|My notes|# RESOURCES|# SHARED FOLDERS - Ben|Tasks|# RESOURCES|Van|Hall',
  );
});

test("CalDAV names owner and place of what isn't the user's own", () => {
  const folders: SyncFolder[] = [
    { name: 'Home', ownerName: 'Ann', emailAddress: 'ANN@x.org' },
    { name: 'Team', ownerName: 'Ben', emailAddress: 'ben@x.org' },
    { name: 'Town', ownerName: 'Public Folders', placeType: 'FPlacePublic' },
    room('Hall')[1],
  ];
  expect(shown(folders, 'CalDAV')).toEqual([
    'Home',
    'Team - Ben',
    'Town (public folder)',
    'Calendar - Hall (resource)',
  ]);
});
