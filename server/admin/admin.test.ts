/*
 * Tests the administration's JSON-RPC interface and its page against one running server, which all
 * cases share together with one signed-in user. `call` sends that user's token unless a case
 * brings its own.
 */
import { afterAll, expect, test } from 'vitest';
import { startServer } from '../start.ts';
import { TestClient } from '../testClient.ts';

const server = await startServer();
const anna = await TestClient.login(server);
afterAll(() => server.stop());

async function call(method: string, params: object, token = anna.token) {
  const body = JSON.stringify({ jsonrpc: '2.0', id: 1, method, params });
  return (await anna.fetch('/admin/api/jsonrpc/', { method: 'POST', headers: { 'X-Token': token }, body })).json();
}

test('a list is sorted by several columns before it is cut into pages', async () => {
  const orderBy = ['user', 'from'].map((columnName) => ({ columnName, direction: 'Desc' }));
  // Of 130 rows, a start at 128 leaves two. `anna.berg` comes last in descending order and has the
  // rows 0, 7, 14 and so on, so the page ends with row 7 and then row 0.
  const { result } = await call('Server.getConnections', { query: { start: 128, limit: 50, orderBy } });
  expect(result).toMatchObject({ totalItems: 130, list: [{ from: '192.0.2.107' }, { from: '192.0.2.100' }] });
});

// An `undefined` token makes `call` fall back on the valid one, so these cases get as far as the
// checks of method and parameters.
test.each([
  ['Server.getWebSessions', {}, 'no-token', -32001],
  ['Session.login', { userName: 'anna.berg' }, 'no-token', -32001],
  ['Session.whoAmI', {}, undefined, -32601],
  ['Server.getConnections', { query: { orderBy: 'user' } }, undefined, -32602],
])('%s with %j and the token %s is refused', async (method, params, token, code) => {
  expect((await call(method, params, token)).error.code).toBe(code);
});

test('the page needs a session', async () => {
  const response = await fetch(`${server.origin}/admin/`, { redirect: 'manual' });
  expect(response.headers.get('Location')).toBe('/webmail/login/');
});
