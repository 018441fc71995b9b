/*
 * Checks how lists of folders become the rows of the mail, calendar, contact and task trees, and
 * how these trees react to moves, renames and reloads. The tests describe what a server would
 * tell, load it through fake folders and compare the visible rows, where two blanks stand for one
 * level. A store is mostly created before the load, so the tests also cover that it fills itself
 * once the folders arrive. The last table needs no folders, as it only turns paths into readable
 * names.
 */
import { expect, test, vi } from 'vitest';
import { TreeSelectionModel } from '../../../../ui/tree/TreeSelectionModel.ts';
import type * as api from '../../../api/api.ts';
import { CalendarFolders } from '../../../calendar/folders/CalendarFolders.ts';
import { folderPathToName } from '../picker/folderPathToName.ts';
import type { FolderNode } from './FolderNode.ts';
import { FolderStore } from './FolderStore.ts';
import { type FakeFolders, fakeFolders, folder } from './fakeFolders.ts';
import { MoveCopyAllStore } from './MoveCopyAllStore.ts';
import { ContactFoldersStore, TaskFoldersStore } from './moduleTrees.ts';
import { rows } from './testFolders.ts';

/**
 * The second argument is the nesting level, and the order of a list makes the tree: a folder
 * belongs to the nearest one before it with a lower level. The name serves as the id too, unless a
 * test sets another.
 */
const ROOT = folder('root', 0);
const INBOX = folder('INBOX', 1, { subType: 'FSubInbox' });
/**
 * Such a folder may be seen but not opened, so it gets a row only as the parent of one that can
 * be.
 */
const LISTED = { access: 'FAccessListingOnly' } as const;

/**
 * Subscriptions are given by id. The mailbox root itself can only be listed, so it shows up only
 * if something below it does.
 */
function mailbox(owner: string, mailboxId: string, folders: api.Folder[], subscribed: string[]): api.SharedMailbox {
  const placeType = 'FPlacePeople';
  const root = { ...folder(mailboxId, 0, LISTED), ownerName: owner, placeType } as const;
  return {
    mailboxId,
    isLoaded: true,
    folders: [root, ...folders.map((one) => ({ ...one, ownerName: owner, placeType }) as const)],
    subscribedFolderIds: subscribed,
  };
}

/**
 * The access given applies to the public root alone. Every folder gets the public place type,
 * since the tree finds its groups by that.
 */
const common = (access: api.FolderAccess, ...below: api.Folder[]): api.Folder[] =>
  [folder('Public Folders', 0, { access }), ...below].map((one) => ({ ...one, placeType: 'FPlacePublic' }));

async function mailRows(told: FakeFolders): Promise<string[]> {
  const { folders } = fakeFolders(told);
  const tree = new FolderStore(folders);
  await folders.load();
  // Each pass expands the rows in sight at that moment, so the second reaches those that the first
  // has revealed, such as the owners below the header of shared folders.
  for (const node of tree.getRange()) tree.expandNode(node);
  for (const node of tree.getRange()) tree.expandNode(node);
  return rows(tree);
}

// "Plans" and "Closed" aren't subscribed, so "New" and "Open" move up to stand directly below
// their owner. Zoe's only subscription can't be opened, which leaves her mailbox empty and without
// an entry. The two Anns stay apart because mailboxes are not merged by name.
test('people of one name have an entry each, with what was subscribed and the way to it', async () => {
  const shared = [
    mailbox('Ann', 'ann-1', [folder('Plans', 1, LISTED), folder('Old', 2), folder('New', 2)], ['New']),
    mailbox('Ann', 'ann-2', [folder('Closed', 1), folder('Open', 2)], ['Open']),
    mailbox('Zoe', 'zoe', [folder('Nothing', 1, LISTED)], ['Nothing']),
  ];
  expect(await mailRows({ shared })).toEqual(['Folders', 'SHARED FOLDERS', '  Ann', '    New', '  Ann', '    Open']);
});

// An unreadable mailbox yields no rows at all, not even the empty "Folders" header, while an empty
// public root appears only for someone with admin rights. "Mails" moves up because its parent
// holds tasks. "Letters" stands above the header on account of its subtype, yet keeps its name.
// "constructor" is there because plain objects inherit a property of that name, which a careless
// lookup would find.
test.each<[string, FakeFolders, string[]]>([
  ['no mailbox to read', { own: [folder('root', 0, LISTED), folder('INBOX', 1, LISTED)] }, []],
  ['no public folder, and no right to create one', { common: common('FAccessReadOnly') }, ['Folders']],
  ['no public folder yet', { common: common('FAccessAdmin') }, ['Folders', 'Public Folders']],
  [
    'a mail folder in another kind of folder',
    { own: [ROOT, folder('Tasks', 1, { type: 'FTask' }), folder('Mails', 2)] },
    ['Folders', '  Mails'],
  ],
  [
    'names in any case and language, and roles before names',
    {
      own: [
        ROOT,
        ...['zebra', 'Émile', 'apple', 'Apple', 'constructor'].map((name) => folder(name, 1)),
        folder('Sent Items', 1, { subType: 'FSubSentItems' }),
        INBOX,
        folder('Letters', 1, { subType: 'FSubDefault' }),
      ],
    },
    ['Inbox', 'Sent', 'Letters', 'Folders', '  apple', '  Apple', '  constructor', '  Émile', '  zebra'],
  ],
  [
    'a name that would write the rest of its line backwards',
    { own: [ROOT, folder('Plan \u202efdp.exe', 1)] },
    ['Folders', '  Plan fdp.exe'],
  ],
])('the mail tree with %s', async (_, told, expected) => {
  expect(await mailRows(told)).toEqual(expected);
});

// The role belongs to the tree node and is inherited from the special folder above, while the
// subtype belongs to the folder itself. B lies two levels below the Inbox and so has the Inbox
// role, but no subtype.
test('what lies in a special folder has its role, but is not that folder', async () => {
  const { folders, server } = fakeFolders({ own: [ROOT, INBOX, folder('A', 2), folder('B', 3), folder('C', 1)] });
  const tree = new FolderStore(folders);
  await folders.load();
  const role = (id: string) => [tree.getNodeById(id)?.role, folders.getById(id)?.subType];
  expect([role('INBOX'), role('B'), role('C')]).toEqual([
    ['FSubInbox', 'FSubInbox'],
    ['FSubInbox', 'FSubNone'],
    ['FSubNone', 'FSubNone'],
  ]);

  server.on('Folders.set', () => ({}));
  // The header with the empty id stands for the mailbox root, so a folder can be moved onto it
  // like onto any other parent.
  const { folder: header } = tree.getNodeById('') ?? {};
  const [a] = folders.all.filter(({ id }) => id === 'A');
  if (!header || !a) throw new Error('The tree is incomplete.');
  await folders.write.move(a, header);
  expect(server.last.call.params).toEqual({ folders: [{ id: 'A', parentId: '' }] });
  expect([role('A'), role('B')]).toEqual([
    ['FSubNone', 'FSubNone'],
    ['FSubNone', 'FSubNone'],
  ]);
  // The request names the parent by the header's empty id, but the moved folder ends up under the
  // real root. Its subtree comes along: A goes from level 2 to 1 and B from 3 to 2.
  expect([a.parentFolderId, a.nestingLevel, folders.getById('B')?.nestingLevel]).toEqual(['root', 1, 2]);
});

test('mails can go where the user may write, but not where they are; the last target is in sight', async () => {
  const readOnly = { access: 'FAccessReadOnly' } as const;
  const own = [ROOT, INBOX, folder('Path', 2, readOnly), folder('Target', 3), folder('Closed', 2, readOnly)];
  const { folders } = fakeFolders({ own, common: common('FAccessAdmin') });
  await folders.load();
  const inbox = folders.getById('INBOX');
  if (!inbox) throw new Error('There is no Inbox.');
  const targets = async (last: string) => {
    const tree = new MoveCopyAllStore(folders, inbox, last);
    // Lets callbacks that are already queued as microtasks run before the tree is read.
    await Promise.resolve();
    return {
      rows: rows(tree),
      initial: tree.getInitialNode()?.id,
      open: tree.getRange().filter((n) => n.isSelectable()),
    };
  };
  const { rows: shown, initial, open } = await targets('Target');
  // "Path" is read-only and stays merely as the way to "Target", whereas "Closed" leads nowhere
  // and is left out. Nothing was expanded by the test, so the store itself has opened the way to
  // the last target.
  expect(shown).toEqual(['Inbox', '  Path', '    Target']);
  expect([initial, open.map(({ id }) => id)]).toEqual(['Target', ['Target']]);
  // The last target is the folder where the mails already are, so it isn't offered again.
  expect((await targets('INBOX')).initial).toBeUndefined();
});

test('calendars stand in groups, each under the name that its events have', async () => {
  const calendar = (name: string, values: api.Folder = {}) => folder(name, 1, { type: 'FCalendar', ...values });
  const own = [
    ROOT,
    calendar('Calendar', { subType: 'FSubDefault', checked: true, color: '' }),
    calendar('Open days', { published: true }),
    folder('Deleted Items', 1, { subType: 'FSubDeletedItems' }),
    folder('Gone', 2, { type: 'FCalendar' }),
  ];
  const main = { subType: 'FSubDefault' } as const;
  // Three calendars share the name "Calendar", so those of other people need ids of their own.
  const shared = [
    mailbox('Zoe', 'zoe', [{ ...calendar('Calendar', main), id: 'zoe-main' }, calendar('Trips')], ['zoe-main']),
    mailbox('ben', 'ben', [{ ...calendar('Calendar', { ...main, isDelegated: true }), id: 'ben-main' }], ['ben-main']),
    mailbox('Ann', 'ann', [calendar('Yoga')], ['Yoga']),
  ];
  const { folders, server } = fakeFolders({ own, shared, common: common('FAccessReadOnly', calendar('Town')) });
  const tree = new CalendarFolders(folders);
  expect(tree.t_isRebuilded()).toBe(false);
  await folders.load();
  expect(tree.t_isRebuilded()).toBe(true);
  // "Gone" is missing because it lies in the deleted items, and "Trips" because it isn't
  // subscribed.
  expect(rows(tree)).toEqual([
    'My Calendars',
    '  Calendar',
    'iCal',
    '  Open days',
    'DELEGATION',
    '  Calendar',
    'PEOPLE',
    '  Yoga',
    '  Calendar',
    'PUBLIC CALENDARS',
    '  Town',
  ]);
  const names = () => [...tree.t_getFolderIdsToCalendarNames().values()].map(({ calendarName }) => calendarName);
  // Somebody's default calendar goes by the owner alone, others by name and owner, and the user's
  // own default has an empty name.
  expect(names()).toEqual(['', 'Open days', 'ben', 'Yoga - Ann', 'Zoe', 'Town']);
  expect(tree.t_getWriteableFolders().map(({ id }) => id)).not.toContain('Open days');

  server.on('Folders.set', () => ({}));
  const [yoga] = folders.all.filter(({ id }) => id === 'Yoga');
  await folders.write.rename(yoga, 'Chess');
  await folders.write.setValues(yoga, { color: '#D20909', checked: true });
  expect(names()).toContain('Chess - Ann');
  expect(tree.t_getCheckedFolderIds()).toEqual(['Calendar', 'Yoga']);
  // Border and box are shades of the colour set: red D2 (210) becomes 93 (147) for the darker
  // border and F5 (245) for the lighter box.
  expect(tree.t_getFolderColors().get('Yoga')).toEqual({
    color: '#D20909',
    borderColor: '#930606',
    boxColor: '#f52020',
  });
});

test('contacts and tasks begin with the default folder, whatever it is called', async () => {
  const type = 'FContact';
  const own = [ROOT, folder('Friends', 1, { type }), folder('Contacts', 1, { type, subType: 'FSubDefault' })];
  const shared = [mailbox('Ann', 'ann', [folder('Team', 1, { type }), folder('Private', 1, { type })], ['Team'])];
  const { folders } = fakeFolders({ own, shared });
  const contacts = new ContactFoldersStore(folders);
  const tasks = new TaskFoldersStore(folders);
  await folders.load();
  // "Contacts" is shown under the default name and outside the "Folders" group. "Team" stands
  // directly below its header, without a row for its owner.
  expect(rows(contacts)).toEqual(['All contacts', 'My contacts', 'Folders', '  Friends', 'SHARED FOLDERS', '  Team']);
  expect(rows(tasks)).toEqual(['Folders']);
  // The empty group appears without another load.
  tasks.setSharingInfo({ hasSharedFolders: true });
  expect(rows(tasks)).toEqual(['Folders', 'SHARED FOLDERS']);
});

test('a folder stays selected through a load, and its neighbour takes over when it has gone', async () => {
  const told = { own: [ROOT, INBOX, folder('a', 1), folder('b', 1), folder('c', 1)] };
  const { folders } = fakeFolders(told);
  const tree = new FolderStore(folders);
  const selection = new TreeSelectionModel<FolderNode>();
  selection.bind(tree);
  await folders.load();
  // Selected before the listener is attached, so that only changes caused by a reload are counted.
  selection.selectByIdOrAuto('b');
  const selected = vi.fn();
  selection.on('select', (_, { id }) => selected(id));
  const reload = async () => {
    await tree.reloadData();
    selection.refresh(); // as the view does
    selection.autoselect();
    return selected.mock.calls.flat();
  };
  // The fake reads this object at each load, so replacing the list changes the next answer. The id
  // "b" survives a new name and a new position, hence no event.
  told.own = [ROOT, folder('b', 1, { name: 'B, renamed' }), folder('a', 1), INBOX, folder('c', 1)];
  expect(await reload()).toEqual([]);
  told.own = told.own.filter(({ id }) => id !== 'b');
  // The calls add up over both reloads, so this also proves that there was just one event.
  expect(await reload()).toEqual(['c']);
});

// The mailbox prefix is dropped, and only the first part of the rest is translated: "Deleted
// Items" becomes "Trash" at the start, but stays as it is below the Inbox. Case matters too, as
// "inbox" is left alone.
test.each([
  ['~anna/INBOX/Deleted Items', 'Inbox/Deleted Items'],
  ['Inbox', 'Inbox'],
  ['inbox', 'inbox'],
  ['Deleted Items/Old', 'Trash/Old'],
  ['Public Folders/Press', 'Public Folders/Press'],
  ['Archive Folders', 'ARCHIVE FOLDERS'],
  ['constructor', 'constructor'],
])('the path %s reads %s', (path, name) => expect(folderPathToName(path)).toBe(name));
