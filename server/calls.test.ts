/*
 * Sends calls that must fail and checks what comes back: the code, the values for a translated
 * message, and the refusal of callers without a valid token. One server and one login, both made
 * before the first test, serve the whole file.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type RunningServer, startServer } from './start.ts';
import { post, TestClient } from './testClient.ts';

let server: RunningServer;
let anna: TestClient;

beforeAll(async () => {
  server = await startServer();
  anna = await TestClient.login(server);
});
afterAll(() => server.stop());

describe('a call', () => {
  test.each([
    ['broken JSON', '{', -32700],
    ['no method', { params: {} }, -32600],
    ['parameters in a list', { method: 'Folders.get', params: [] }, -32600],
    ['an unknown method', { method: 'Mails.fly', params: {} }, -32601],
    ['a method that no screen needs', { method: 'Events.get', params: { ids: [] } }, -32601],
    ['a missing parameter', { method: 'Mails.getById', params: {} }, -32602],
    ['a wrong type', { method: 'Mails.getById', params: { ids: 'one' } }, -32602],
  ])('with %s fails as a whole', async (_, body, code) => {
    const response = await post(server, body, { 'X-Token': anna.token });
    // The failure travels in the body alone, so the HTTP status stays 200 even for JSON that
    // cannot be read.
    expect(response.status).toBe(200);
    expect(response.headers.get('Content-Type')).toBe('application/json-rpc');
    expect(response.headers.get('Server')).toContain('Quorvel');
    const { error } = await response.json();
    expect(error).toMatchObject({ code, data: { messageParameters: { plurality: 1 } } });
  });

  test('names the wrong parameter for a translated message', async () => {
    const body = { method: 'Mails.getById', params: { ids: 'one' } };
    const { error } = await (await post(server, body, { 'X-Token': anna.token })).json();
    // The order counts, since a message refers to its values by place: parameter, expected kind,
    // received type, class, method. Here 'one' is a string where a list belongs.
    expect(error.data.messageParameters.positionalParameters).toEqual(['ids', 'a list', 'string', 'Mails', 'getById']);
  });

  test('needs the token; the cookie alone is not enough', async () => {
    // No credentials, the cookie of a valid login, and a made-up token all have to end in the same
    // error.
    const senders: Record<string, string>[] = [{}, { Cookie: anna.cookie }, { 'X-Token': 'guess' }];
    for (const headers of senders) {
      const { error } = await (await post(server, { method: 'Folders.get', params: {} }, headers)).json();
      expect(error).toMatchObject({ code: -32001, message: 'Invalid session.' });
    }
  });
});
