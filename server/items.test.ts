/*
 * Checks over the API of a running server how notes are queried, written, moved, copied and
 * removed, and what a second user may do with them. One server and two logged-in clients serve all
 * the tests, and a reset before each test keeps them independent of each other. Most tests read
 * the item again after a write, so they check what was stored and not just what was answered.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import type { ApiRecord } from '../app/web/webmail/api/catalogue/shape.ts';
import { type RunningServer, startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

// What all kinds of items share, tried on notes.

const at = (user: string, segment: string) => `tavrostorage://folder/north.example/${user}/${segment}`;
const NOTES = at('anna.berg', 'notes');
const IDEAS = at('anna.berg', 'ideas');
/**
 * This folder and the next are Ben's. Anna may write to the first and can only read the second,
 * which the tests of refused writes depend on.
 */
const WRITEABLE = at('ben.ortiz', 'site-notes');
const READ_ONLY = at('ben.ortiz', 'detail-notes');

let server: RunningServer;
let anna: TestClient;
let ben: TestClient;

beforeAll(async () => {
  // The start time is fixed because the tests compare the dates that the server writes.
  server = await startServer({ now: Date.parse('2026-03-11T10:00:00+01:00'), timeZone: 'Europe/Oslo' });
  // The logins happen once, so the reset before each test has to leave both sessions working.
  [anna, ben] = await Promise.all([TestClient.login(server), TestClient.login(server, 'ben.ortiz')]);
});
afterAll(() => server.stop());
beforeEach(() => side(server, 'reset'));

const list = async (folder: string, query?: ApiRecord<'SearchQuery'>) =>
  (await anna.call('Notes.get', { folderIds: [folder], query })).list;
/**
 * The folder must hold at least one note; on an empty one this throws and the test fails right
 * here.
 */
const firstId = async (folder: string) => (await list(folder))[0].id ?? '';
/**
 * Gives undefined when the id names nothing, which is how a test sees that a note is gone.
 */
const read = async (id = '') => (await anna.call('Notes.getById', { ids: [id] })).result[0];
/**
 * Cuts errors down to pairs of input position and code. An answer without errors gives an empty
 * list.
 */
const codes = ({ errors = [] }: { errors?: ApiRecord<'Error'>[] }) => errors.map((one) => [one.inputIndex, one.code]);

describe('reading', () => {
  test('a query filters, sorts, pages and picks fields, and counts all matches', async () => {
    // "THE" has to find "the" inside a text, so case is ignored. Three notes match; `start` 1
    // skips the first in descending order and `limit` 1 keeps the second, while `totalItems` still
    // says 3. The unknown field is left out without an error.
    const query: ApiRecord<'SearchQuery'> = {
      conditions: [{ fieldName: 'text', comparator: 'Like', value: 'THE' }],
      orderBy: [{ columnName: 'text', direction: 'Desc' }],
      fields: ['text', 'unknown'],
      start: 1,
      limit: 1,
    };
    expect(await anna.call('Notes.get', { folderIds: [IDEAS], query })).toEqual({
      list: [{ text: 'A floating reading room\nOn the old ferry, summers only.' }],
      totalItems: 3,
    });
  });

  test('the order follows a change', async () => {
    const query: ApiRecord<'SearchQuery'> = { orderBy: [{ columnName: 'modifyDate', direction: 'Desc' }] };
    // In descending order the last note is the one changed longest ago. Writing to it must bring
    // it to the front.
    const oldest = (await list(NOTES, query)).at(-1)?.id;
    await anna.call('Notes.set', { notes: [{ id: oldest, text: 'New' }] });
    expect((await list(NOTES, query))[0].id).toBe(oldest);
  });

  test('an id of another kind, or in a folder that is not shared, names nothing', async () => {
    const id = await firstId(NOTES);
    const mail = 'tavrostorage://mail/north.example/anna.berg/inbox/1';
    // The good id stands between two bad ones, so the answer has one note and errors for the
    // positions 0 and 2.
    const answer = await anna.call('Notes.getById', { ids: [mail, id, id.replace('/note/', '/task/')] });
    expect([answer.result.length, codes(answer)]).toEqual([
      1,
      [
        [0, 1002],
        [2, 1002],
      ],
    ]);
    // Ben gets the same code as for an id of the wrong kind, so the answer doesn't tell him that
    // the note exists.
    expect(codes(await ben.call('Notes.getById', { ids: [id] }))).toEqual([[0, 1002]]);
  });

  test('a note can be looked at as a file and attached to a mail, by those who may read it', async () => {
    const { result } = await anna.call('Notes.create', { notes: [{ text: 'Quay\nBerth 3' }] });
    const source = `/webmail/api/download/source/${result[0].id?.replace('tavrostorage://', '')}`;
    expect(await (await anna.fetch(source)).text()).toBe('Quay\nBerth 3');
    expect((await ben.fetch(source)).status).toBe(404);

    const mail = { displayableParts: [{ content: 'See' }], attachments: [{ id: result[0].id }] };
    const [draft] = (await anna.call('Mails.create', { mails: [mail] })).result;
    const [{ attachments }] = (await anna.call('Mails.getById', { ids: [draft.id ?? ''] })).result;
    // The first line of the note becomes the file name. The size is that of the whole text: 4
    // bytes for "Quay", 1 for the line break and 7 for "Berth 3".
    expect(attachments).toMatchObject([{ name: 'Quay.txt', contentType: 'text/plain', size: 12 }]);
    // An attachment that Ben may not read fails the whole mail, so the error has the position of
    // the mail, 0.
    expect(codes(await ben.call('Mails.create', { mails: [mail] }))).toEqual([[0, 1002]]);
  });
});

describe('writing', () => {
  test('a write merges, null empties, and the dates stay the server’s', async () => {
    // The client's own `createDate` is sent on purpose, to show that the server puts its clock's
    // time in its place.
    const note = { id: '', folderId: IDEAS, text: 'One', color: 'Red', createDate: '19990101T000000' } as const;
    const [{ id }] = (await anna.call('Notes.create', { notes: [note] })).result;
    await side(server, 'clock', { now: '2026-03-12T08:30:00+01:00' });
    // The empty `folderId` leaves the note where it is, and the text, which isn't sent, stays too.
    // The clock was moved before this write, so the two dates must fall on different days.
    await anna.call('Notes.set', { notes: [{ id, folderId: '', color: 'Blue', modifyDate: '19990101T000000' }] });
    expect(await read(id)).toMatchObject({
      folderId: IDEAS,
      text: 'One',
      color: 'Blue',
      createDate: expect.stringMatching(/^20260311T1\d{5}$/),
      modifyDate: expect.stringMatching(/^20260312T083\d{3}$/),
    });
    // Null is different from a missing field: it empties the text, while the colour that isn't
    // mentioned stays.
    await side(server, 'as', { user: 'anna.berg', method: 'Notes.set', params: { notes: [{ id, text: null }] } });
    expect(await read(id)).toMatchObject({ text: '', color: 'Blue' });
  });

  test('a move gives a new id, and the owner of a shared folder hears of it under the write’s watermark', async () => {
    const before = await read(await firstId(NOTES));
    // The key is fetched before the move, so that the later list of changes starts from there.
    const { syncKey } = await ben.call('Changes.getSyncKey', {});
    const [{ id, watermark }] = (await anna.call('Notes.set', { notes: [{ id: before.id, folderId: WRITEABLE }] }))
      .result;
    // Apart from the id, the watermark and the folder, the moved note must equal the old one,
    // dates included.
    expect(await read(id)).toEqual({ ...before, id, watermark, folderId: WRITEABLE });
    expect(await read(before.id)).toBeUndefined();
    expect((await ben.call('Changes.get', { lastSyncKey: syncKey, timeout: 0 })).list).toMatchObject([
      { isFolder: false, type: 'chtCreated', itemType: 'itNote', itemId: id, parentId: WRITEABLE, watermark },
      { isFolder: true, type: 'chtModifiedContent', itemType: 'itNote', itemId: WRITEABLE, watermark },
    ]);
  });

  test('a refused record changes nothing, and the others are written', async () => {
    const [own, foreign] = [await firstId(NOTES), await firstId(READ_ONLY)];
    const before = await read(own);
    // The first three are refused: someone else's read-only note, a move into a read-only folder,
    // and a move into a folder that isn't for notes. The last one names the same note as the two
    // before it and must still be written.
    const notes = [
      { id: foreign, text: 'No' },
      { id: own, text: 'No', folderId: READ_ONLY },
      { id: own, text: 'No', folderId: at('anna.berg', 'inbox') },
      { id: own, color: 'Pink' as const },
    ];
    expect(codes(await anna.call('Notes.set', { notes }))).toEqual([
      [0, 1004],
      [1, 1004],
      [2, 1003],
    ]);
    // The text "No" came with refused moves, so it must not have been stored either; a record is
    // written whole or not at all.
    expect(await read(own)).toMatchObject({ text: before.text, color: 'Pink' });
    // The second removal of the same id finds nothing any more, since the inputs are carried out
    // one after the other.
    expect(codes(await anna.call('Notes.remove', { ids: [foreign, own, own] }))).toEqual([
      [0, 1004],
      [2, 1002],
    ]);
    expect(codes(await anna.call('Notes.create', { notes: [{ folderId: READ_ONLY }] }))).toEqual([[0, 1004]]);
  });

  test('a copy is an item of its own, also out of a read-only folder', async () => {
    const original = await read(await firstId(READ_ONLY));
    const [{ id }] = (await anna.call('Notes.copy', { ids: [original.id ?? ''], folder: IDEAS })).result;
    expect(await read(id)).toMatchObject({ folderId: IDEAS, text: original.text });
    await anna.call('Notes.set', { notes: [{ id, text: 'Mine' }] });
    // Compares the whole original, so a change to the copy mustn't show up in any of its fields.
    expect(await read(original.id)).toEqual(original);
  });

  test('a folder is emptied, and takes its items along into another mailbox', async () => {
    await anna.call('Folders.clearToItemId', { itemId: NOTES });
    expect(await list(NOTES)).toEqual([]);
    await anna.call('Folders.moveByType', { ids: [IDEAS], targetId: '#public' });
    // The folder is looked up by name, so the test doesn't depend on whether its id outlives the
    // move.
    const moved = (await anna.call('Folders.getPublic', {})).list.find(({ name }) => name === 'Ideas');
    // The folder's own count and the list of its notes must agree, so a move that left the notes
    // behind would fail here.
    expect([moved?.messageCount, (await list(moved?.id ?? '')).length]).toEqual([4, 4]);
  });
});
