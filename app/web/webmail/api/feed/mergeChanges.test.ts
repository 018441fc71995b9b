/*
 * Checks which changes survive `mergeChanges` and in what form, with `open` as the one subscribed
 * folder. Changes go in as short lists in the order of their arrival, and what comes out is
 * compared as a list, so a change too many fails like one too few. The first group merges changes
 * of one item; the tests after it cover relevance without a subscription, missing identifiers, and
 * folders, whose unread count and deletion outlast the merging.
 */
import { describe, expect, test } from 'vitest';
import type { Change } from './Change.ts';
import { mergeChanges } from './mergeChanges.ts';

const merge = (changes: Change[]) => mergeChanges(changes, (folder) => folder === 'open');

describe('of the changes of one item stays', () => {
  /** Each word is a change of the same mail in the open folder. */
  test.each([
    ['Created Deleted', ''],
    ['NewMail Deleted', ''],
    ['Copied Deleted', ''],
    ['Created Moved', 'Moved'],
    ['Copied Moved', 'Moved'],
    ['Created Modified ReadFlagChanged', 'Created'],
    ['NewMail Modified Deleted', ''],
    ['Copied Modified', 'Modified'],
    ['Modified Deleted', 'Deleted'],
    ['ReadFlagChanged Deleted', 'Deleted'],
    ['ModifiedMetadata Moved', 'Moved'],
    ['Status Deleted', 'Deleted'],
    ['Deleted Moved', 'Deleted'],
    ['Moved Deleted', 'Moved'],
    ['Deleted Created', 'Deleted'],
    ['ReadFlagChanged ModifiedMetadata', 'ModifiedMetadata'],
    ['Modified ModifiedMetadata ReadFlagChanged', 'Modified'],
  ])('%s: %s', (types, expected) => {
    // The moves made here have no `origId`, so they merge under the unchanged id `a`. That is why
    // "Moved Deleted" keeps the move: turning it into a deletion under the former id needs an
    // `origId`.
    const changes = types
      .split(' ')
      .map((type) => ({ itemId: 'a', itemType: 'itMail', parentId: 'open', type: `cht${type}` }) as Change);
    expect(merge(changes).map((change) => change.type?.slice(3))).toEqual(expected ? [expected] : []);
  });

  test.each(['itContact', 'itNote', 'itTask', 'itCalendar'] as const)(
    '%s: the deletion of a new item, which a store may have read',
    (itemType) => {
      const changes = (['chtCreated', 'chtDeleted'] as const).map((type) => ({
        itemId: 'a',
        parentId: 'open',
        itemType,
        type,
      }));
      // Unlike the same pair for a mail, which cancels out, the deletion must reach the listeners
      // here.
      expect(merge(changes).map((change) => change.type)).toEqual(['chtDeleted']);
    },
  );

  test('of two alike the later', () => {
    const change = { itemId: 'a', parentId: 'open', type: 'chtReadFlagChanged' } as const;
    // Equal types have equal coverage, and the comparison lets the later one win a tie.
    expect(
      merge([
        { ...change, watermark: 1 },
        { ...change, watermark: 2 },
      ]),
    ).toEqual([{ ...change, watermark: 2 }]);
  });

  test('the move, though it has given the item a new identifier', () => {
    const move: Change = { itemId: 'b', origId: 'a', type: 'chtMoved', parentId: 'other', origParentId: 'open' };
    expect(merge([{ itemId: 'a', type: 'chtNewMail', itemType: 'itMail', parentId: 'inbox' }, move])).toEqual([move]);
    const back: Change = { itemId: 'c', origId: 'b', type: 'chtMoved', parentId: 'open', origParentId: 'other' };
    // A move whose `origId` leads to another move is not merged with it, so the way from `open` to
    // `other` and back remains two entries.
    expect(merge([move, back])).toEqual([move, back]);
    const deletion: Change = { itemId: 'b', type: 'chtDeleted', parentId: 'other' };
    // The listeners know the item as `a` in `open`; a deletion of `b` would mean nothing to them.
    expect(merge([move, deletion])).toEqual([{ itemId: 'a', type: 'chtDeleted', parentId: 'open' }]);
    const folder: Change = { itemId: 'other', type: 'chtDeleted', isFolder: true };
    expect(merge([move, folder])).toMatchObject([{ itemId: 'a', type: 'chtDeleted', parentId: 'open' }, folder]);
  });
});

test.each<[string, Change, boolean]>([
  ['an item of a folder that is shown', { parentId: 'open', type: 'chtModified' }, true],
  ['an item of another folder', { parentId: 'other', type: 'chtModified' }, false],
  ['an item that left a folder that is shown', { parentId: 'other', origParentId: 'open', type: 'chtMoved' }, true],
  ['new mail', { parentId: 'other', type: 'chtNewMail', itemType: 'itMail' }, true],
  ['an invitation', { parentId: 'other', type: 'chtCreated', itemType: 'itCalendarInbox' }, true],
  ['a delegation', { type: 'chtDeleted', itemType: 'itDelegation' }, true],
  ['a folder', { isFolder: true, type: 'chtStatus' }, true],
])('%s matters or not', (_, change, isKept) => {
  expect(merge([{ itemId: 'a', ...change }])).toHaveLength(isKept ? 1 : 0);
});

test('changes without an identifier are never taken for one item', () => {
  // A delegation passes without any folder, so what is tested is the key: a fresh symbol for each
  // change.
  expect(merge([{ itemType: 'itDelegation' }, { itemType: 'itDelegation' }])).toHaveLength(2);
});

// Of the first two the earlier stays but takes over the count 3. `chtModified` then outranks it,
// has no count of its own and inherits the 3.
test('a folder carries its newest unread count, whichever of its changes stays', () => {
  const folder = { isFolder: true, itemId: 'f' };
  expect(
    merge([
      { ...folder, type: 'chtModifiedContent', messageUnread: 5 },
      { ...folder, type: 'chtModifiedContent', messageUnread: 3 },
      { ...folder, type: 'chtModified' },
    ]),
  ).toEqual([{ ...folder, type: 'chtModified', messageUnread: 3 }]);
});

test('a deleted folder takes the changes of its items with it', () => {
  const changes: Change[] = [
    { isFolder: true, itemId: 'open', type: 'chtModifiedContent' },
    { itemId: 'a', parentId: 'open', type: 'chtModified' },
    { isFolder: true, itemId: 'open', type: 'chtDeleted' },
    { itemId: 'b', parentId: 'open', type: 'chtDeleted' },
  ];
  // Items are filtered after the loop, so `a`, which came before the deletion of the folder, goes
  // just like `b`, which came after it.
  expect(merge(changes)).toEqual([{ isFolder: true, itemId: 'open', type: 'chtDeleted' }]);
});
