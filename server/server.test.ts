/*
 * Runs one server for the whole suite and talks to it as two signed-in users, checking how calls
 * fail, how mails are paged, moved and deleted, and how one user's mail reaches the other.
 * Sessions and folder ids are gathered once, while the mailboxes are put back before each test. A
 * test may therefore change mails freely, but tokens and folder ids have to outlive the reset.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import type { ApiRecord } from '../app/web/webmail/api/catalogue/shape.ts';
import { type RunningServer, startServer } from './start.ts';
import { post, side, TestClient } from './testClient.ts';

const NOW = Date.parse('2026-03-04T10:00:00Z');
const BY_DATE = [{ columnName: 'receiveDate', direction: 'Desc' as const }];

let server: RunningServer;
let anna: TestClient;
let ben: TestClient;
const ids: Record<string, string> = {};

beforeAll(async () => {
  server = await startServer({ now: NOW, timeZone: 'Europe/Prague' });
  anna = await TestClient.login(server);
  ben = await TestClient.login(server, 'ben.ortiz@north.example');
  const { list } = await anna.call('Folders.get', {});
  // The first folder of a name wins: `??=` leaves an entry alone once it is set, so a later folder
  // with the same name can't replace it.
  for (const { name = '', id = '' } of list) ids[name] ??= id;
});
afterAll(() => server.stop());
beforeEach(() => side(server, 'reset'));

const newest = async (who: TestClient, folder: string, limit = 1) =>
  (await who.call('Mails.get', { folderIds: [folder], query: { limit, orderBy: BY_DATE } })).list;
/**
 * `more` is spread last, so a test can override any field, `send` included.
 */
const write = (subject: string, to: string, more: ApiRecord<'Mail'> = {}): ApiRecord<'Mail'> => ({
  subject,
  to: [{ name: '', address: to }],
  displayableParts: [{ contentType: 'ctTextHtml', content: `<p>${subject}</p>` }],
  send: true,
  ...more,
});

describe('a call', () => {
  // The codes are those of JSON-RPC 2.0: -32700 for a body that can't be parsed, -32600 for an
  // invalid request, -32601 for an unknown method, -32602 for wrong parameters.
  test.each([
    ['broken JSON', '{', -32700],
    ['no method', { params: {} }, -32600],
    ['parameters in a list', { method: 'Folders.get', params: [] }, -32600],
    ['an unknown method', { method: 'Mails.fly', params: {} }, -32601],
    ['a method without a screen', { method: 'Events.get', params: { ids: [] } }, -32601],
    ['a missing parameter', { method: 'Mails.getById', params: {} }, -32602],
    ['a wrong type', { method: 'Mails.getById', params: { ids: 'one' } }, -32602],
  ])('with %s fails as a whole', async (_, body, code) => {
    const response = await post(server, body, { 'X-Token': anna.token });
    // A failed call still answers with HTTP 200; only `error` in the body tells it from a success.
    expect(response.status).toBe(200);
    expect(response.headers.get('Content-Type')).toBe('application/json-rpc');
    expect(response.headers.get('Server')).toContain('Quorvel');
    const { error } = await response.json();
    expect(error).toMatchObject({ code, data: { messageParameters: { plurality: 1 } } });
  });

  test('needs the token; the cookie alone is not enough', async () => {
    const body = { method: 'Folders.get', params: {} };
    // The first set has the cookie of a live session but no token, the second a token nobody was
    // given. Both must meet the same error.
    for (const headers of [{ Cookie: anna.cookie }, { 'X-Token': 'guess' }] as Record<string, string>[]) {
      const { error } = await (await post(server, body, headers)).json();
      expect(error).toMatchObject({ code: -32001, message: 'Invalid session.' });
    }
  });
});

describe('mails', () => {
  test('come in pages, sorted, with the fields that were asked for', async () => {
    const query = { start: 50, limit: 50, orderBy: BY_DATE, fields: ['id', 'receiveDate'] };
    const { list, totalItems } = await anna.call('Mails.get', { folderIds: [ids.INBOX], query });
    expect(totalItems).toBe(412);
    expect(list).toHaveLength(50);
    expect(Object.keys(list[0])).toEqual(['id', 'receiveDate']);
    const dates = list.map((mail) => mail.receiveDate ?? '');
    // The dates are compared as text, which works because they are written from year down to
    // second.
    expect(dates).toEqual([...dates].sort().reverse());
    const id = list[7].id ?? '';
    // Index 7 of the page starting at 50 is place 57 in the folder. Asked with `start: 0`, the
    // server must find the page itself: it answers 50, with the mail at index 7 again.
    const page = await anna.call('Mails.getPageWithId', { folderIds: [ids.INBOX], query: { ...query, start: 0 }, id });
    expect([page.start, page.list[7].id]).toEqual([50, id]);
  });

  test('are found and missed one by one', async () => {
    const [{ id = '' }] = await newest(anna, ids.INBOX);
    // The second id belongs to no mail. It doesn't fail the call: the found mail stays in
    // `result`, and the error points to input 1.
    const { result, errors } = await anna.call('Mails.getById', { ids: [id, `${id}0000`] });
    expect(result).toMatchObject([{ id }]);
    expect(errors).toMatchObject([{ inputIndex: 1, code: 1002 }]);
  });

  test('get a new id when they move, and are gone when deleted', async () => {
    const [{ id = '' }] = await newest(anna, ids.INBOX);
    const moved = await anna.call('Mails.move', { ids: [id], folder: ids.Projects });
    expect(moved.errors).toBeUndefined();
    const next = moved.result[0].id ?? '';
    // A mail's id begins with its folder's path, which is why moving changes it.
    expect(next.startsWith(ids.Projects.replace('/folder/', '/mail/'))).toBe(true);
    expect((await anna.call('Mails.getById', { ids: [id, next] })).errors).toMatchObject([{ inputIndex: 0 }]);
    await anna.call('Mails.remove', { ids: [next] });
    expect((await anna.call('Mails.getById', { ids: [next] })).result).toEqual([]);
  });

  test('reach a colleague and tell them at once', async () => {
    const { syncKey } = await ben.call('Changes.getSyncKey', {});
    // Not awaited here: the request stays open until something changes, and the mail that ends the
    // wait is only written on the next line. The sync key has to be fetched before that mail
    // exists.
    const waiting = ben.call('Changes.get', { lastSyncKey: syncKey, timeout: 30 });
    const { result } = await anna.call('Mails.create', { mails: [write('Tea at four?', 'ben.ortiz@north.example')] });
    const { list } = await waiting;
    // Matching a list also checks its length, so one mail causes exactly these two changes: the
    // new mail and its folder.
    expect(list).toMatchObject([
      { isFolder: false, type: 'chtNewMail', itemType: 'itMail' },
      { isFolder: true, type: 'chtModifiedContent', itemType: 'itMail' },
    ]);
    expect(list[0].watermark).not.toBe(result[0].watermark);
    const mail = await ben.call('Mails.getById', { ids: [list[0].itemId ?? ''] });
    expect(mail.result[0]).toMatchObject({ subject: 'Tea at four?', isSeen: false, from: { name: 'Anna Berg' } });
  });
});
