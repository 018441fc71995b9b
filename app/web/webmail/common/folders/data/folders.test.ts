/*
 * Drives one user's folder tree against a server started for these tests and compares its rows,
 * after each kind of write, with those that a freshly started client of the same user gets. Every
 * test begins with a new client, and the one server is reset after it. Faults laid on the server
 * by method name hold, refuse, lose or partly fail a call, which lets a test look at the tree
 * before the answer as well as after it. The last group adds a second client of the same user and
 * checks that changes made by one reach the other.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { type RunningServer, startServer } from '../../../../../../server/start.ts';
import { side } from '../../../../../../server/testClient.ts';
import type { WriteEnd } from './FolderWrites.ts';
import { FolderUser, rows } from './testFolders.ts';

let server: RunningServer;
let anna: FolderUser;

beforeAll(async () => {
  // A fixed clock and time zone, so that nothing that depends on the date differs between runs.
  server = await startServer({ now: Date.parse('2026-03-04T10:00:00Z'), timeZone: 'Europe/Prague' });
});
beforeEach(async () => {
  anna = await new FolderUser(server, 'anna.berg').start();
});
afterEach(() => side(server, 'reset'));
afterAll(() => server.stop());

/**
 * Lays a fault on the calls of one method. Releases of held calls go through `side` directly, as
 * they name no method.
 */
const fault = (method: string, what: object) => side(server, 'fault', { match: { method }, ...what });

/** The mail tree as another client of the same user gets it from the server. */
async function onServer(): Promise<string[]> {
  // A client that has just started has no changes of its own, so these rows can come only from the
  // server.
  return rows((await new FolderUser(server, 'anna.berg').start()).tree);
}

test('the mailbox shows with all its odd folders', () => {
  // Two spaces stand for one level. Rows are cut to 20 characters with the indent counted, which "
  // Minutes, sketches " fills exactly.
  expect(rows(anna.tree).map((row) => row.slice(0, 20))).toEqual([
    'Inbox',
    '  Suppliers',
    'Sent',
    'Drafts',
    'Spam',
    'Trash',
    'Folders',
    '  Empty',
    '  Été',
    '  Minutes, sketches ',
    '  Newsletters',
    '  Projects',
    '    Harbour Library',
    '      Building site',
    '      Reports',
    '    Riverside Park',
    '  R&D <draft>',
    '  Reports',
    'SHARED FOLDERS',
    '  Ben Ortiz',
    '  Clara Novák',
    'Public Folders',
    '  Press',
    'ARCHIVE FOLDERS',
    '  Before last year',
    '  Town hall',
  ]);
  expect(anna.told).toEqual([]);
});

describe('a new folder', () => {
  // The first value is the label of the row, the second the stored name of the folder that must
  // become the parent. "Folders" has none, because that header stands for the root of the mailbox.
  test.each([
    ['Folders', undefined],
    ['Inbox', 'INBOX'],
    ['ARCHIVE FOLDERS', 'Archive Folders'],
    ['Public Folders', 'Public Folders'],
  ])('below "%s" stands in its row from the first moment, and the server has it there', async (parent, stored) => {
    const node = anna.tree.addNew(anna.node(parent), 'New Folder');
    // Until it is saved the row comes directly after its parent, whatever its name, and not where
    // sorting would put it.
    expect(anna.tree.getRange()[anna.tree.indexOf(anna.node(parent)) + 1]).toBe(node);
    expect(node.isSelectable()).toBe(false);
    node.folder.name = 'A first one';
    expect(await anna.folders.write.create(node.folder)).toEqual({ successful: true });
    // The answer must keep the node and not replace it, so that whoever held it before the call
    // still has the right row.
    expect(anna.node('A first one')).toBe(node);
    expect(node.isSelectable()).toBe(true);
    expect(node.folder.parent).toBe(stored ? anna.named(stored) : anna.folders.getRoot());
    expect(rows(anna.tree)).toEqual(await onServer());
  });

  test('that the server refuses keeps its row and its name until it is dropped', async () => {
    const before = rows(anna.tree);
    // "Reports" already exists directly below "Folders", hence the refusal.
    const node = anna.tree.addNew(anna.node('Folders'), 'Reports');
    // With `quiet` the refusal is only returned. Without it the user would be told, as the refused
    // commands further down expect.
    const end = await anna.folders.write.create(node.folder, { quiet: true });
    expect([end.successful, anna.told, node.name]).toEqual([false, [], 'Reports']);
    // The server's list lacks the refused folder, yet a reload must not sweep its row away; only
    // `dropNew` does.
    await anna.tree.reloadData();
    expect(anna.tree.getRange()).toContain(node);
    anna.tree.dropNew(node);
    expect(rows(anna.tree)).toEqual(before);
  });

  test('whose parent is deleted before its answer comes follows the server', async () => {
    // Holding the creation lets the removal of its parent overtake it.
    await fault('Folders.create', { kind: 'hold' });
    const node = anna.tree.addNew(anna.node('Projects'), 'Late');
    const creating = anna.folders.write.create(node.folder);
    await anna.folders.write.removeForGood(anna.named('Projects'));
    await side(server, 'fault', { kind: 'release' });
    await creating;
    // Another write comes before the comparison, so the late answer must also leave the tree fit
    // for the next change.
    await anna.folders.write.rename(anna.named('Newsletters'), 'Papers');
    expect(rows(anna.tree)).toEqual(await onServer());
  });
});

test('a folder made in the mailbox of somebody else stays in the tree', async () => {
  const { id: folderId } = anna.named('Sketches');
  const as = (method: string, params: object) => side(server, 'as', { user: 'ben.ortiz', method, params });
  const { permissions } = await as('Folders.getPermissions', { folderId });
  // Every existing permission is raised to full access, so that Anna may create folders in Ben's.
  const admins = permissions.map((permission: object) => ({ ...permission, access: 'FAccessAdmin' }));
  await as('Folders.setPermissions', { folderId, permissions: admins, recursive: false });
  // The client learns of its new rights only from a fresh list.
  await anna.tree.reloadData();
  anna.tree.expandNode(anna.node('Ben Ortiz'));
  const node = anna.tree.addNew(anna.node('Sketches'), 'Second ones');
  expect(await anna.folders.write.create(node.folder)).toEqual({ successful: true });
  const before = rows(anna.tree);
  // Six spaces are the third level: the header, then Ben Ortiz, then "Sketches".
  expect(before).toContain('      Second ones');
  await anna.tree.reloadData();
  expect(rows(anna.tree)).toEqual(before);
});

type Act = (user: FolderUser) => Promise<WriteEnd>;
/**
 * The method must be the one that the act really calls, because the faults are matched by it; with
 * a wrong one the act would succeed in the tests that expect a failure.
 */
const COMMANDS: [name: string, method: string, act: Act][] = [
  ['a rename', 'Folders.set', ({ folders, named }) => folders.write.rename(named('Newsletters'), 'Papers')],
  ['a move', 'Folders.set', ({ folders, named }) => folders.write.move(named('Projects'), named('INBOX'))],
  ['a move to the trash', 'Folders.moveByType', ({ folders, named }) => folders.write.moveToTrash(named('Projects'))],
  ['a removal', 'Folders.removeByType', ({ folders, named }) => folders.write.removeForGood(named('Projects'))],
  [
    'the removal of all that lies below',
    'Folders.remove',
    ({ folders, named }) => folders.write.removeAllSubfolders(named('Harbour Library')),
  ],
];

describe.each(COMMANDS)('after %s', (_, method, act) => {
  test('the tree is as the server has it', async () => {
    const before = rows(anna.tree);
    expect(await act(anna)).toEqual({ successful: true });
    // Without this check an act that does nothing at all would pass the comparison with the
    // server.
    expect(rows(anna.tree)).not.toEqual(before);
    expect(rows(anna.tree)).toEqual(await onServer());
  });

  test('that was refused it is as before', async () => {
    const before = rows(anna.tree);
    await fault(method, { kind: 'error', code: 1004 });
    expect(await act(anna)).toMatchObject({ successful: false, errors: [{ code: 1004 }] });
    expect([rows(anna.tree), anna.told]).toEqual([before, [1004]]);
  });

  test('whose answer was lost it follows the server', async () => {
    // A lost answer leaves open whether the server has acted, so the client can neither keep its
    // change nor take it back with certainty.
    await fault(method, { kind: 'lost' });
    expect((await act(anna)).successful).toBe(false);
    // `load` may answer from memory, so if the server did act, the lost answer must have made the
    // client doubt its list.
    await anna.folders.load();
    expect(rows(anna.tree)).toEqual(await onServer());
  });
});

test('of several folders only those go that the server has removed', async () => {
  // Index 0 is "Harbour Library", the first folder below "Projects": it stays, while "Riverside
  // Park" goes.
  await fault('Folders.remove', { kind: 'partial', indexes: [0], code: 1004 });
  const { write } = anna.folders;
  expect((await write.removeAllSubfolders(anna.named('Projects'))).errors).toMatchObject([{ inputIndex: 0 }]);
  expect(rows(anna.tree)).toContain('    Harbour Library');
  expect(rows(anna.tree)).not.toContain('    Riverside Park');
});

test('a change shows before the answer, also when a load comes in between', async () => {
  await fault('Folders.set', { kind: 'hold', name: 'rename' });
  const renamed = anna.folders.write.rename(anna.named('Newsletters'), 'Papers');
  const node = anna.node('Papers');
  // This load ends while the rename is still held, and the new name has to outlast it on the same
  // node.
  await anna.tree.reloadData();
  expect(anna.node('Papers')).toBe(node);
  await side(server, 'fault', { kind: 'release', name: 'rename' });
  expect((await renamed).successful).toBe(true);
});

test('without a trash folder nothing is sent', async () => {
  const { folders, told } = anna;
  const trash = folders.getById(folders.getDeletedItemsId() ?? '');
  // Without its role the folder no longer counts as the trash, though it is still in the list.
  if (trash) trash.subType = 'FSubNone';
  expect((await folders.write.moveToTrash(anna.named('Projects'))).successful).toBe(false);
  expect(told).toEqual(['There is no trash folder.']);
});

test('the server remembers which folders are open, the client the headers', async () => {
  const { tree } = anna;
  const send = vi.spyOn(anna.api.Folders, 'set');
  tree.collapseNode(anna.node('Folders'));
  tree.collapseNode(anna.node('Inbox'));
  tree.expandNode(anna.node('Ben Ortiz'));
  const ids = [anna.folders.getInboxId(), anna.named('Ben Ortiz').id];
  // Three rows were toggled but only two calls go out, because the header "Folders" is remembered
  // by the client alone.
  expect(send.mock.calls.map(([{ folders }]) => folders)).toEqual([
    [{ id: ids[0], checked: false }],
    [{ id: ids[1], checked: true }],
  ]);
  await tree.reloadData();
  expect([anna.node('Folders').expanded, anna.node('Inbox').expanded]).toEqual([false, false]);

  // also when it is closed again before the first answer
  send.mockClear();
  // A client that compared the second click with the last confirmed state, closed, would send
  // nothing for it, and the server would keep the folder open.
  tree.expandNode(anna.node('Inbox'));
  tree.collapseNode(anna.node('Inbox'));
  await Promise.all(send.mock.results.map(({ value }) => value));
  expect(send.mock.calls.map(([{ folders }]) => folders[0].checked)).toEqual([true, false]);
});

describe('two clients', () => {
  let other: FolderUser;
  beforeEach(async () => {
    other = await new FolderUser(server, 'anna.berg').start();
    // Both must be listening before the first change, or they could miss it.
    await Promise.all([anna.follow(), other.follow()]);
  });

  test('follow each other, and nobody follows themselves', async () => {
    const calls = vi.spyOn(anna.api.Folders, 'get');
    const kept = other.node('Reports');
    const { write } = anna.folders;
    await write.create(write.newFolder(anna.node('Folders').folder, { name: 'Models' }));
    await write.rename(anna.named('Newsletters'), 'Papers');
    await write.move(anna.named('Riverside Park'), anna.named('Papers'));
    await write.removeForGood(anna.named('Empty'));
    await expect.poll(() => rows(other.tree), { interval: 10 }).toEqual(rows(anna.tree));
    // Following a change updates the tree around the existing nodes; rows that did not change stay
    // the same objects.
    expect(other.node('Reports')).toBe(kept);
    // Anna's own writes must not make her load the list again.
    expect(calls).not.toHaveBeenCalled();
  });

  test('wait with it while a name is edited', async () => {
    const before = rows(other.tree);
    other.tree.setAllowRefresh(false);
    // Listening starts before the rename, so the event can't be missed. It shows that the list has
    // the change while the tree still holds it back.
    const seen = new Promise<void>((resolve) => other.folders.on('allfoldersloaded', () => resolve()));
    await anna.folders.write.rename(anna.named('Newsletters'), 'Papers');
    await seen;
    expect(rows(other.tree)).toEqual(before);
    other.tree.setAllowRefresh(true);
    // Nothing is awaited in between: allowing the refresh has to catch up at once.
    expect(rows(other.tree)).toEqual(rows(anna.tree));
  });

  test('count the same unread mails', async () => {
    const inbox = other.named('INBOX');
    const changed = new Promise((resolve) => other.tree.on('update', (_, { folder }) => resolve(folder)));
    await side(server, 'deliver', { to: 'anna.berg', mail: { subject: 'News' } });
    expect(await changed).toBe(inbox);
    // The notice may reach the two clients at different moments, so this one is polled for.
    await expect.poll(() => anna.named('INBOX').messageUnread).toBe(inbox.messageUnread);
  });
});
