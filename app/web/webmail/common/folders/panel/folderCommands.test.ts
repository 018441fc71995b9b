/*
 * Checks what can be done with folders on trees built from faked folder lists: which commands the
 * mail and the flat rules offer, and which drops of folders, mails and other items a folder takes.
 * Each test calls `start`, which loads the lists into a fresh tree and returns helpers that look
 * nodes up by id.
 */
import { expect, test } from 'vitest';
import { CalendarFolders } from '../../../calendar/folders/CalendarFolders.ts';
import { canTakeFolder, canTakeMails } from '../../../mail/folders/mailDrops.ts';
import { FolderStore } from '../data/FolderStore.ts';
import { all, type FakeFolders, fakeFolders, folder } from '../data/fakeFolders.ts';
import type { GlobalFolderStore } from '../data/GlobalFolderStore.ts';
import type { MemoryFolderStore } from '../data/MemoryFolderStore.ts';
import { canTakeItems } from './AbstractFolderViewDrop.ts';
import { flatFolderCommands } from './flatFolderCommands.ts';
import { type CommandsOf, mailFolderCommands } from './folderCommands.ts';

const READ_ONLY = { access: 'FAccessReadOnly' } as const;
const LISTED = { access: 'FAccessListingOnly' } as const;

/**
 * Covers own, archive, public and shared places with differing rights. The number is a folder's
 * level, so 'In Mine' at 2 lies in the 'Mine' at 1 before it, and the order of the entries
 * matters.
 */
const TOLD = {
  own: [
    folder('root', 0),
    folder('INBOX', 1, { subType: 'FSubInbox' }),
    folder('In Inbox', 2),
    folder('Deleted Items', 1, { subType: 'FSubDeletedItems' }),
    folder('In Trash', 2),
    folder('Mine', 1),
    folder('In Mine', 2),
    folder('Locked', 1, READ_ONLY),
    ...all({ placeType: 'FPlaceArchive' }, [folder('Archive Folders', 0), folder('Old', 1)]),
  ],
  common: all({ placeType: 'FPlacePublic' }, [
    folder('Public Folders', 0),
    folder('Press', 1),
    folder('News', 1, READ_ONLY),
  ]),
  shared: [
    {
      mailboxId: 'ben',
      isLoaded: true,
      subscribedFolderIds: ['Fees', 'Way', 'Sketches'],
      folders: all({ placeType: 'FPlacePeople', ownerName: 'Ben' }, [
        folder('Ben', 0, LISTED),
        folder('Fees', 1, READ_ONLY),
        folder('Way', 1, LISTED),
        folder('Sketches', 2),
      ]),
    },
  ],
};

async function start(Store: new (folders: GlobalFolderStore) => MemoryFolderStore, told: FakeFolders = TOLD) {
  const { folders } = fakeFolders(told);
  const tree = new Store(folders);
  await folders.load();
  const node = (id: string) => {
    const found = tree.getNodeById(id);
    if (!found) throw new Error(`The tree has no "${id}".`);
    return found;
  };
  // Shortens the ids to plain words, so `btnHide` and `mailBtnHide` both read Hide. A set keeps
  // its insertion order, so the expected texts must follow the order in which the rules add
  // commands.
  const offered = (id: string, commandsOf: CommandsOf) =>
    [...commandsOf(node(id))].map((command) => command.replace(/^(mailBtn|btn)/, '')).join(' ');
  return { folders, node, offered };
}

test('a mail folder offers what its place, role and rights allow', async () => {
  const { offered } = await start(FolderStore);
  const MAILS = 'MarkAllAsRead CopyAllMessages MoveAllMessages';
  // Lying in a special folder doesn't make a folder special: 'In Trash' is cleared like others,
  // while 'Deleted Items' itself is emptied. 'Old' in the archive can be renamed but not deleted,
  // and 'Way', which may only be listed, loses even copying and hiding.
  const rows = {
    INBOX: `NewFolder ${MAILS} Clear`,
    'In Inbox': `NewFolder Rename Delete ${MAILS} Clear`,
    'Deleted Items': `NewFolder ${MAILS} Empty`,
    'In Trash': `NewFolder Rename Delete ${MAILS} Clear`,
    '': 'NewFolder',
    Locked: 'CopyAllMessages',
    '#archive': '',
    Old: `Rename ${MAILS} Clear`,
    'Public Folders': 'NewFolder',
    Press: `NewFolder Rename Delete ${MAILS} Clear`,
    News: 'CopyAllMessages',
    SHARED_FOLDERS: '',
    Ben: '',
    Fees: 'CopyAllMessages Hide',
    Way: '',
    Sketches: `NewFolder ${MAILS} Clear Hide`,
  };
  for (const [id, expected] of Object.entries(rows))
    expect([id, offered(id, mailFolderCommands)]).toEqual([id, expected]);
});

test('a folder of another module offers less, and a published calendar nothing', async () => {
  const type = 'FCalendar';
  const of = { type, placeType: 'FPlacePeople', ownerName: 'Ben' } as const;
  const own = [
    folder('root', 0),
    folder('Calendar', 1, { type, subType: 'FSubDefault' }),
    folder('Site', 1, { type }),
    folder('Open days', 1, { type, published: true }),
  ];
  // Later fields win over those spread from `of`: 'Lift' becomes a resource, and 'Work' turns
  // read-only and delegated, which costs it the Hide that 'Trips' has.
  const folders = [
    folder('Ben', 0, { placeType: 'FPlacePeople' }),
    folder('Trips', 1, of),
    folder('Work', 1, { ...of, ...READ_ONLY, subType: 'FSubDefault', isDelegated: true }),
    folder('Lift', 1, { ...of, placeType: 'FPlaceResources' }),
  ];
  const shared = [{ mailboxId: 'ben', isLoaded: true, subscribedFolderIds: ['Trips', 'Work', 'Lift'], folders }];
  const { offered } = await start(CalendarFolders, { own, shared });
  const rows = {
    '': 'NewFolder',
    Calendar: '',
    Site: 'Rename Delete',
    'Open days': '',
    Trips: 'Hide',
    Work: '',
    Lift: 'Hide',
  };
  for (const [id, expected] of Object.entries(rows))
    expect([id, offered(id, flatFolderCommands)]).toEqual([id, expected]);
});

// The rule isn't the same both ways: 'Mine' may go into the public 'Press', but 'Press' not into
// 'Mine'. A folder is also refused by itself, by what lies in it and by its present parent.
test.each([
  ['Mine', 'INBOX', true],
  ['Mine', 'Deleted Items', true],
  ['Mine', 'Press', true],
  ['Mine', 'Mine', false],
  ['Mine', 'In Mine', false],
  ['Mine', '', false], // it is there already
  ['In Mine', '', true],
  ['In Mine', 'Mine', false],
  ['Mine', 'Locked', false],
  ['Mine', 'SHARED_FOLDERS', false],
  ['Mine', 'Sketches', false],
  ['Press', 'Mine', false],
  ['Press', 'Public Folders', false],
])('the folder "%s" into "%s": %s', async (dragged, target, expected) => {
  const { node } = await start(FolderStore);
  // The target comes first here, unlike in the rows.
  expect(canTakeFolder(node(target), node(dragged))).toBe(expected);
});

test.each([
  ['Mine', { move: true, copy: true, locked: false }],
  ['INBOX', { move: false, copy: false, locked: false }], // they come from there
  ['Locked', { move: false, copy: false, locked: false }],
  ['', { move: false, copy: false, locked: false }],
  ['Ben', { move: false, copy: false, locked: false }],
  ['Sketches', { move: true, copy: true, locked: false }],
])('mails of the Inbox into "%s"', async (target, expected) => {
  const { node } = await start(FolderStore);
  const mail = (isReadOnly: boolean) => ({ id: 'm', folderId: 'INBOX', value: () => isReadOnly });
  const open = [mail(false)];
  // One locked mail is enough to stop the move of both.
  const locked = [mail(false), mail(true)];
  expect({
    move: canTakeMails(node(target), open, false),
    copy: canTakeMails(node(target), open, true),
    locked: canTakeMails(node(target), locked, false),
  }).toEqual(expected);
  // Copying leaves the originals alone, so the locked mail changes nothing here.
  expect(canTakeMails(node(target), locked, true)).toBe(expected.copy);
});

test('items of other modules only leave folders that the user may change, and copies always', async () => {
  const { folders, node } = await start(FolderStore);
  const records = (folderId: string) => [{ id: 'i', folderId }];
  const can = (from: string, into: string, copy = false, type: 'FMail' | 'FTask' = 'FMail') =>
    canTakeItems(node(into), { copy, records: records(from) }, type, folders);
  // Taking items out of 'Locked' would change it, so a move is refused, while a copy is allowed.
  expect([can('Mine', 'INBOX'), can('Locked', 'INBOX'), can('Locked', 'INBOX', true)]).toEqual([true, false, true]);
  // Refused in turn: the folder they are in already, the root, a read-only folder, and a mail
  // folder for items of type FTask.
  expect([can('Mine', 'Mine'), can('Mine', ''), can('Mine', 'Locked'), can('Mine', 'INBOX', false, 'FTask')]).toEqual(
    Array(4).fill(false),
  );
});
