/*
 * Checks which changes a client is told after writes to mails and folders, how a waiting request
 * ends, and the rules for folders themselves. Before a test the data is reset and a fresh sync key
 * is taken; the test then acts through the API and reads the changes since that key. The shared
 * `key` moves on with each answer, so the order of calls within a test matters. Ben Ortiz plays
 * the second user where sharing is concerned.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import type { ApiRecord } from '../app/web/webmail/api/catalogue/shape.ts';
import { type RunningServer, startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

const at = (user: string, segment: string) => `tavrostorage://folder/north.example/${user}/${segment}`;
const INBOX = at('anna.berg', 'inbox');
const PROJECTS = at('anna.berg', 'projects');

let server: RunningServer;
let anna: TestClient;
let ids: string[];
/**
 * The point up to which changes have been told. `news` sends it and replaces it with the one from
 * the answer.
 */
let key: ApiRecord<'SyncKey'>;

beforeAll(async () => {
  server = await startServer();
  anna = await TestClient.login(server);
});
afterAll(() => server.stop());
beforeEach(async () => {
  // The reset has to come first, because the ids and the key below describe the data as it is
  // afterwards.
  await side(server, 'reset');
  const { list } = await anna.call('Mails.get', { folderIds: [INBOX], query: { limit: 3, fields: ['id'] } });
  ids = list.map(({ id = '' }) => id);
  // Taken last, so that a test hears of its own writes and not of what went before.
  ({ syncKey: key } = await anna.call('Changes.getSyncKey', {}));
});

/**
 * Gives the changes since the last call and moves the key past them; a second call in a row
 * therefore gives an empty list. The key changes only when the answer arrives, so while a request
 * waits `key` is still the one it was sent with.
 */
const news = async (timeout = 0) => {
  const answer = await anna.call('Changes.get', { lastSyncKey: key, timeout });
  key = answer.syncKey;
  return answer.list;
};
const short = (list: ApiRecord<'Change'>[]) =>
  list.map(({ type, itemId, messageUnread }) => [type, itemId, messageUnread]);

describe('what happened to mails', () => {
  test('a move names the former id, and both folders count anew', async () => {
    const { result } = await anna.call('Mails.move', { ids: [ids[0]], folder: PROJECTS });
    const list = await news();
    // The third value of a folder's entry is its unread count. The Inbox keeps its 31 and Projects
    // its 0, as the moved mail had been read.
    expect(short(list)).toEqual([
      ['chtMoved', result[0].id, undefined],
      ['chtModifiedContent', INBOX, 31],
      ['chtModifiedContent', PROJECTS, 0],
    ]);
    expect(list[0]).toMatchObject({ origId: ids[0], origParentId: INBOX, parentId: PROJECTS });
    // One write gives one watermark: the mail and both folders carry the one that the caller got
    // in its result.
    expect(new Set(list.map(({ watermark }) => watermark))).toEqual(new Set([result[0].watermark]));
    expect(await news()).toEqual([]);
  });

  test('read flags tell their new state, other flags only that they changed', async () => {
    await anna.call('Mails.set', {
      mails: [
        { id: ids[0], isSeen: false },
        { id: ids[1], isFlagged: true },
      ],
    });
    // A mail marked unread reports 1, and the Inbox goes from 31 to 32. The flagged mail reports
    // no value, so a client has to fetch the mail to learn what changed.
    expect(short(await news())).toEqual([
      ['chtReadFlagChanged', ids[0], 1],
      ['chtModifiedMetadata', ids[1], undefined],
      ['chtModifiedContent', INBOX, 32],
    ]);
  });

  test('several writes leave one notice of the folder, with a stamp that no client takes for its own', async () => {
    const first = await anna.call('Mails.set', { mails: [{ id: ids[0], isSeen: false }] });
    const second = await anna.call('Mails.set', { mails: [{ id: ids[1], isSeen: false }] });
    const folders = (await news()).filter(({ isFolder }) => isFolder);
    // Two read mails become unread, 31 + 2 = 33, and the one notice left has the final count.
    expect(short(folders)).toEqual([['chtModifiedContent', INBOX, 33]]);
    // A client can recognise its own writes by the watermarks in their results. The merged notice
    // stands for both writes, so it must match neither, or it would be passed over.
    expect([first, second].map(({ result }) => result[0].watermark)).not.toContain(folders[0].watermark);
  });

  test('a mail to oneself arrives although one has sent it', async () => {
    const mail = {
      subject: 'Remember the boots',
      to: [{ address: 'A.Berg@North.example' }],
      displayableParts: [{ contentType: 'ctTextHtml' as const, content: 'Boots' }],
      send: true,
    };
    const { result } = await anna.call('Mails.create', { mails: [mail] });
    const arrived = (await news()).find(({ type }) => type === 'chtNewMail');
    expect(arrived?.parentId).toBe(INBOX);
    // The arrival has a stamp apart from that of the sending call; with the same one the sender's
    // client could take the new mail for an echo of its own write.
    expect(arrived?.watermark).not.toBe(result[0].watermark);
  });

  test('reaches everybody who may see the folder, and nobody else', async () => {
    // Acts as a user through the side channel, without a login for him in this test.
    const as = (user: string, method: string, params: object) => side(server, 'as', { user, method, params });
    const first = async (segment: string) => {
      const { list } = await as('ben.ortiz', 'Mails.get', {
        folderIds: [at('ben.ortiz', segment)],
        query: { limit: 1 },
      });
      return list[0].id;
    };
    const [shared, own] = [await first('sketches'), await first('inbox')];
    await as('ben.ortiz', 'Mails.set', {
      mails: [
        { id: shared, isFlagged: true },
        { id: own, isFlagged: true },
      ],
    });
    // Both mails were flagged in one call, yet Anna hears only of the one in the folder she
    // shares, and of that folder.
    expect((await news()).map(({ itemId }) => itemId)).toEqual([shared, at('ben.ortiz', 'sketches')]);
  });
});

describe('a waiting request', () => {
  // The actions are functions because the table is built while tests are collected, before
  // `server`, `anna` and `key` have values. The clock is moved by 30,000 ms, which is the 30
  // seconds that the request waits, so the test need not wait for real.
  test.each([
    ['a change', () => side(server, 'deliver', { to: 'anna.berg', kind: 'plainRead' }), 2],
    ['the end of its time', () => side(server, 'clock', { advance: 30_000 }), 0],
    ['the wish of the client', () => anna.call('Changes.killRequest', { lastSyncKey: key }), 0],
  ])('is answered by %s', async (_, act, count) => {
    // Not awaited yet: the request has to be open while `act` runs.
    const waiting = news(30);
    await anna.call('Version.getProductVersion', {}); // the request is surely there
    await act();
    expect(await waiting).toHaveLength(count);
    // The answer's key covers what it told, so the delivery is not reported twice.
    expect(await news()).toEqual([]);
  });

  test('with a key that the server never gave is refused', async () => {
    // Only the watermark is altered; the rest of the key is genuine. The refusal is that of a
    // wrong parameter, and it comes in spite of the long timeout.
    const lastSyncKey = { ...key, watermark: 0 };
    await expect(anna.call('Changes.get', { lastSyncKey, timeout: 30 })).rejects.toMatchObject({ code: -32602 });
  });
});

describe('folders', () => {
  const create = (name: string, parentId = PROJECTS) =>
    anna.call('Folders.create', { folders: [{ id: '', name, parentId, type: 'FMail' }] });
  const set = (id: string, more: ApiRecord<'Folder'>) => anna.call('Folders.set', { folders: [{ id, ...more }] });
  const names = async () => (await anna.call('Folders.get', {})).list.map(({ name }) => name);

  test('come with each subtree behind its folder, the archive last', async () => {
    const { list } = await anna.call('Folders.get', {});
    // The latest id seen at each depth. With levels 0, 1, 2, 1 the fourth folder's parent must be
    // the id last seen at level 0; a folder listed away from its parent's subtree would fail the
    // comparison.
    const last: string[] = [];
    for (const { id = '', parentId, nestingLevel = 0 } of list) {
      last[nestingLevel] = id;
      expect(parentId).toBe(nestingLevel === 0 ? '' : last[nestingLevel - 1]);
    }
    expect(list.filter(({ type }) => type === 'FRoot').map(({ name }) => name)).toEqual([
      'Anna Berg',
      'Archive Folders',
    ]);
  });

  test('are made, renamed, moved, thrown away and deleted', async () => {
    const id = (await create('Ideas of the week')).result[0].id ?? '';
    // An empty parent does not make the folder a root: it ends at level 1, below one. The
    // `subType` is passed over without an error, as the next check shows.
    expect((await set(id, { name: 'Ideas, kept', parentId: '', subType: 'FSubInbox' })).errors).toBeUndefined();
    const find = async () => (await anna.call('Folders.get', {})).list.find((folder) => folder.id === id);
    expect(await find()).toMatchObject({ name: 'Ideas, kept', nestingLevel: 1, subType: 'FSubNone' });
    await set(id, { parentId: '#archive' });
    expect(await find()).toMatchObject({ nestingLevel: 1, placeType: 'FPlaceArchive' });
    await anna.call('Folders.moveByType', { ids: [id], targetId: at('anna.berg', 'deleted') });
    await anna.call('Folders.removeByType', { ids: [id] });
    expect(await names()).not.toContain('Ideas, kept');
    // One notice per write, in order: creation, renaming, the move to the archive, the move to the
    // bin, removal. Unlike repeated counts of a folder's content, the three modifications are not
    // merged.
    const told = ['chtCreated', 'chtModified', 'chtModified', 'chtModified', 'chtDeleted'];
    expect((await news()).map(({ type }) => type)).toEqual(told);
  });

  test('of everybody go into the bin of the one who throws them away', async () => {
    const bin = at('anna.berg', 'deleted');
    await anna.call('Folders.moveByType', { ids: [at('.public', 'press')], targetId: bin });
    const { list } = await anna.call('Folders.get', {});
    expect(list.find(({ name }) => name === 'Press')).toMatchObject({ parentId: bin, messageCount: 8 });
    expect((await anna.call('Folders.getPublic', {})).list.map(({ name }) => name)).not.toContain('Press');
  });

  // Names are compared without regard to case, and their length is counted in bytes: 'é' takes two
  // in UTF-8, so 49 of them make 98.
  test.each([
    ['a name that is taken', () => create('harbour library'), 1001],
    ['a name with a slash', () => create('a/b'), 1000],
    ['a name of 98 bytes', () => create('é'.repeat(49)), 1000],
    ['a new name for the Inbox', () => set(INBOX, { name: 'Mine' }), 1003],
    ['a move below itself', () => set(PROJECTS, { parentId: at('anna.berg', 'library') }), 1003],
    ['the end of the Inbox', () => anna.call('Folders.removeByType', { ids: [INBOX] }), 1003],
    ['a folder of somebody else', () => set(at('ben.ortiz', 'sketches'), { name: 'Mine' }), 1004],
  ])('refuse %s', async (_, act, code) => {
    const before = await names();
    // A refused folder does not fail the call. The error stands in the result, with the index of
    // the input it belongs to.
    expect((await act()).errors).toMatchObject([{ inputIndex: 0, code }]);
    expect(await names()).toEqual(before);
  });

  test('of somebody else unfold and take a colour for oneself, although clients send the whole record', async () => {
    const ben = await TestClient.login(server, 'ben.ortiz');
    // Taken before Anna's change, so that the empty list at the end proves that Ben was told
    // nothing.
    const { syncKey: lastSyncKey } = await ben.call('Changes.getSyncKey', {});
    const find = async () => {
      const { list } = await anna.call('Folders.getSubscribed', {});
      return list[0].folders?.find(({ name }) => name === 'Sketches');
    };
    const { id = '', ...sketches } = (await find()) ?? {};
    // The record goes back with its unchanged name and other fields. A new name for this folder is
    // refused with 1004, so the server has to tell fields that differ from those merely repeated.
    expect((await set(id, { ...sketches, checked: true, color: '#123456' })).errors).toBeUndefined();
    expect(await find()).toMatchObject({ checked: true, color: '#123456' });
    expect(short(await news())).toEqual([['chtModified', id, undefined]]); // for her other clients
    const { list } = await ben.call('Folders.get', {});
    expect(list.find((folder) => folder.id === id)).toMatchObject({ checked: false, color: '' });
    expect((await ben.call('Changes.get', { lastSyncKey, timeout: 0 })).list).toEqual([]);
  });

  test('show themselves to those who get a right', async () => {
    const ben = await TestClient.login(server, 'ben.ortiz');
    const shared = async () => {
      const { mailboxes } = await ben.call('Folders.getSharedMailboxList', {});
      const annas = mailboxes.find(({ principal }) => principal?.id === 'anna.berg');
      // Name and access are joined, so a folder whose access changes counts as added too. The
      // result is undefined while Ben sees no mailbox of Anna's.
      return annas?.folders?.map(({ name, access }) => `${name} ${access}`);
    };
    const before = await shared();
    const principal = { id: 'ben.ortiz', type: 'ptUser' as const, displayName: 'Ben Ortiz' };
    const permissions = [{ access: 'FAccessReadWrite' as const, principal, inherited: false }];
    await anna.call('Folders.setPermissions', { folderId: at('anna.berg', 'library'), permissions, recursive: false });
    const added = (await shared())?.filter((folder) => !before?.includes(folder));
    // The right was given on the library alone. Its subfolders inherit it although `recursive` is
    // false, and Projects above becomes listed, so that the library has a place in the tree.
    expect(added).toEqual([
      'Projects FAccessListingOnly',
      ...['Harbour Library', 'Building site', 'Reports'].map((name) => `${name} FAccessReadWrite`),
    ]);
    const below = await anna.call('Folders.getPermissions', { folderId: at('anna.berg', 'library-site') });
    expect(below.permissions).toMatchObject([{ inherited: true, principal }]);
  });
});
