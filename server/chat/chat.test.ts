import { once } from 'node:events';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { type RunningServer, startServer } from '../start.ts';
import { side, TestClient } from '../testClient.ts';

let server: RunningServer;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.stop());

async function connect(options: { origin?: string; headers?: Record<string, string> } = {}) {
  const socket = new WebSocket(`${server.origin.replace('http', 'ws')}/webmail/ws/im`, options);
  await once(socket, 'open');
  const next = async () => JSON.parse(String((await once(socket, 'message'))[0]));
  const call = (method: string, params: object = {}) => {
    socket.send(JSON.stringify({ jsonrpc: '2.0', id: method, method, params }));
    return next();
  };
  return { socket, next, call };
}

async function signOn(user: string) {
  const { token } = await TestClient.login(server, user);
  const chat = await connect();
  await chat.call('im.authenticate', { xtoken: token });
  return chat;
}

test('a socket is for the pages of this server, signed-in users and the chat', async () => {
  await expect(connect({ origin: server.secondOrigin })).rejects.toThrow('403');
  const { call } = await connect({ origin: server.origin });
  expect((await call('im.subscribePresence')).error.code).toBe(-32001);
  expect((await call('im.authenticate', { xtoken: 'guessed' })).error.code).toBe(-32001);
  expect((await (await signOn('anna.berg')).call('Session.whoAmI')).error.code).toBe(-32601);

  const headers = { Cookie: (await TestClient.login(server, 'empty')).cookie };
  await side(server, 'socket', { user: 'empty', do: 'refuse' });
  await expect(connect({ headers })).rejects.toThrow('403');
});

test('a user is there until the last socket closes, which the end of its session does', async () => {
  const [ben, first, second] = await Promise.all(['ben.ortiz', 'ruth.adler', 'ruth.adler'].map(signOn));
  await ben.call('im.subscribePresence');
  const heard: string[] = [];
  ben.socket.on('message', (text) => heard.push(JSON.parse(String(text)).result.list[0].status));
  await first.call('im.setPresence', { status: 'away', text: '' });
  first.socket.close();
  await once(first.socket, 'close');
  await second.call('im.setPresence', { status: 'dnd', text: '' });
  await side(server, 'session', { user: 'ruth.adler', do: 'expire' });
  await expect.poll(() => heard).toEqual(['away', 'dnd', 'offline']);
});
