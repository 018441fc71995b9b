/*
 * Checks how `null` in an answer is read: dropped, replaced by an empty value or kept, depending
 * on the method and the place. The table takes single cases through `readEmptyValues`, a second
 * test goes through the outputs in the catalogue, and the last one sends the same answer through
 * an HTTP call and the chat socket, which must agree.
 */
import { expect, test } from 'vitest';
import { makeApi } from '../api.ts';
import { ASSISTANT_METHODS, METHODS } from '../catalogue/shape.ts';
import { connectChat } from '../socket/chatSocket.ts';
import { readEmptyValues } from './emptyValues.ts';
import { FakeServer } from './FakeServer.ts';

const read = (method: string, result: object) => {
  // `readEmptyValues` needs the text as well, because it first searches that for `null`. It
  // changes the parsed answer in place, so parsing anew keeps the table's own objects intact.
  const text = JSON.stringify({ result });
  return readEmptyValues(JSON.parse(text), text, method).result;
};

test.each<[what: string, method: string, answered: object, expected: object]>([
  [
    'fields of records are left out',
    'Mails.get',
    { list: [{ id: 'a', subject: null, from: { name: null, address: 'a@x.org' }, to: null }] },
    { list: [{ id: 'a', from: { address: 'a@x.org' } }] },
  ],
  [
    'nobody is among the people of a mail',
    'Mails.getById',
    { result: [{ id: 'a', to: [null, { address: 'a@x.org' }], cc: [null] }] },
    { result: [{ id: 'a', to: [{ address: 'a@x.org' }], cc: [] }] },
  ],
  [
    'a text keeps its place among others',
    'Filters.get',
    { filters: [{ actions: [{ parameters: [null, 'b'] }] }] },
    { filters: [{ actions: [{ parameters: ['', 'b'] }] }] },
  ],
  [
    'somebody without appointments is free',
    'FreeBusy.get',
    { list: [null, [{ start: '1' }]] },
    { list: [[], [{ start: '1' }]] },
  ],
  [
    'a key goes back as it came',
    'Changes.get',
    { list: [{ itemId: 'a', messageUnread: null }], syncKey: { id: 1, version: null } },
    { list: [{ itemId: 'a' }], syncKey: { id: 1, version: null } },
  ],
  ['a setting is gone', 'Session.getSettings', { settings: { lang: null } }, { settings: { lang: null } }],
])('where a server writes null, %s', (_, method, answered, expected) => {
  expect(read(method, answered)).toEqual(expected);
});

test('null is an empty list wherever the catalogue has a list', () => {
  const opaque = ['json', 'json?', 'object', 'SyncKey', 'AccountSyncKey'];
  for (const [method, { output }] of Object.entries({ ...METHODS, ...ASSISTANT_METHODS })) {
    for (const [name, type] of Object.entries<string>(output)) {
      // A list type becomes `[]`, an opaque type keeps its `null`, and any other field is removed.
      // A new list output that is missing from the `LISTS` pattern therefore fails here.
      const expected = type.endsWith('[]') ? { [name]: [] } : opaque.includes(type) ? { [name]: null } : {};
      expect([method, read(method, { [name]: null })]).toEqual([method, expected]);
    }
  }
});

test('calls and chat read it alike', () => {
  const server = new FakeServer();
  const client = makeApi({ http: server, cookies: { cookie: '' } });
  const socket = { readyState: 1, send: () => {}, onmessage: (_: { data: string }) => {} };
  const chat = connectChat(client, () => socket as unknown as WebSocket); // the members that the chat uses
  const results: unknown[] = [];
  const settings = { success: (result: unknown) => results.push(result) };
  client.Notes.get({ folderIds: [] }, settings);
  server.last.answer({ list: null });
  const { id } = chat.callMethod('im.getMessages', {}, settings);
  // The reply carries the `id` of the call, by which the chat finds the settings to answer.
  socket.onmessage({ data: JSON.stringify({ id, result: { list: null } }) });
  expect(results).toEqual([{ list: [] }, { list: [] }]);
});
