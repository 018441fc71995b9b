/*
 * Tests the chat over real sockets: who may connect and sign on, when a user counts as offline,
 * which sockets hear of messages, read marks and muting, and how a history is paged. `connect`
 * opens a bare socket, `signOn` adds a user, and `chatter` also sorts answers from pushes. One
 * server is shared, so the tests that need a state of their own work with different users.
 */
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
  // Turns 'http' into 'ws', and 'https' into 'wss' likewise.
  const socket = new WebSocket(`${server.origin.replace('http', 'ws')}/webmail/ws/im`, options);
  await once(socket, 'open');
  // Takes whichever message comes next, so it suits sockets without pushes. The listener is set in
  // the same turn as the sending in `call`, before an answer can arrive.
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
  // A page from another origin is turned away during the handshake, before there is a socket.
  await expect(connect({ origin: server.secondOrigin })).rejects.toThrow('403');
  const { call } = await connect({ origin: server.origin });
  expect((await call('im.subscribePresence')).error.code).toBe(-32001);
  expect((await call('im.authenticate', { xtoken: 'guessed' })).error.code).toBe(-32001);
  expect((await (await signOn('anna.berg')).call('Session.whoAmI')).error.code).toBe(-32601);

  const headers = { Cookie: (await TestClient.login(server, 'empty')).cookie };
  // The login comes before the refusal, and its cookie goes with the handshake: that is how the
  // server knows whose socket to refuse.
  await side(server, 'socket', { user: 'empty', do: 'refuse' });
  await expect(connect({ headers })).rejects.toThrow('403');
});

test('a user is there until the last socket closes, which the end of its session does', async () => {
  const [ben, first, second] = await Promise.all(['ben.ortiz', 'ruth.adler', 'ruth.adler'].map(signOn));
  await ben.call('im.subscribePresence');
  const heard: string[] = [];
  // Added after the subscription's own answer, so that `heard` holds pushes alone.
  ben.socket.on('message', (text) => heard.push(JSON.parse(String(text)).result.list[0].status));
  await first.call('im.setPresence', { status: 'away', text: '' });
  // The second socket is still open, so no 'offline' may appear between 'away' and 'dnd'.
  first.socket.close();
  await once(first.socket, 'close');
  await second.call('im.setPresence', { status: 'dnd', text: '' });
  await side(server, 'session', { user: 'ruth.adler', do: 'expire' });
  // Polled, as the cut socket closes and the push arrives at some time after the side call has
  // returned.
  await expect.poll(() => heard).toEqual(['away', 'dnd', 'offline']);
});

/** A signed-on socket that keeps its pushes. Each call's answer comes after all earlier pushes. */
async function chatter(user: string) {
  // `next` is of no use here, since it could take a push for an answer; this one listener tells
  // them apart by id.
  const { socket } = await signOn(user);
  const answers = new Map<number, (answer: ReturnType<typeof JSON.parse>) => void>();
  const pushes: object[] = [];
  let lastId = 0;
  socket.on('message', (text) => {
    const answer = JSON.parse(String(text));
    // A push comes under the id of its subscribing call. That id was removed with the first
    // answer, so a message without a waiting resolver is a push.
    const resolve = answers.get(answer.id);
    // Errors resolve as well, so that a test can compare their codes.
    if (resolve) resolve(answer.result ?? answer.error);
    else pushes.push(...answer.result.list);
    answers.delete(answer.id);
  });
  const call = (method: string, params: object = {}) =>
    new Promise<ReturnType<typeof JSON.parse>>((resolve) => {
      answers.set(++lastId, resolve);
      socket.send(JSON.stringify({ jsonrpc: '2.0', id: lastId, method: `im.${method}`, params }));
    });
  const takePushes = async () => {
    await call('unsubscribeMessages', { conversationId: '' });
    // Empties the list, so the next take holds only what came after this one.
    return pushes.splice(0);
  };
  return { call, takePushes, conversations: (await call('subscribeConversations')).list };
}

test('messages, read marks and muting reach the right sockets, and only members', async () => {
  // The first two are sockets of the same user, which shows the difference between the sending
  // socket and the sender's other clients.
  const [sender, other, partner, stranger] = await Promise.all(
    ['tove.holm', 'tove.holm', 'freya.lindqvist', 'jonas.weber'].map(chatter),
  );
  const created = await sender.call('createConversation', { contacts: ['freya.lindqvist@north.example'] });
  const { conversationId } = created.conversation;
  const page = { conversationId, currentMessageId: -1, count: 100 };
  for (const one of [sender, other, partner]) await one.call('subscribeMessages', page);
  // Claims a false sender on purpose; the message expected below carries the address of the
  // signed-on account.
  const send = (one: typeof sender, text: string) =>
    one.call('sendMessage', { message: { to: conversationId, from: 'boss@north.example', text }, markAsRead: false });

  expect([await stranger.call('subscribeMessages', page), await send(stranger, 'Hi')]).toMatchObject([
    { code: 1002 },
    { code: 1002 },
  ]);
  // Text of nothing but white space and text of 204,801 characters are both refused, and neither
  // may leave a push behind for the checks below.
  for (const text of [' \n', 'x'.repeat(204_801)]) expect((await send(sender, text)).code).toBe(1003);

  const { messageId } = await send(sender, 'Hi');
  const message = { messageId, text: 'Hi', from: 'tove.holm@north.example' };
  // The sending socket hears of the changed conversation but not of the message, which its client
  // shows already.
  expect(await sender.takePushes()).toMatchObject([{ conversationId }]);
  expect(await other.takePushes()).toMatchObject([message, { conversationId }]);
  expect(await partner.takePushes()).toMatchObject([
    message,
    { receivedUnreadCount: 1, contacts: [message.from, 'freya.lindqvist@north.example'] },
  ]);

  // The first mark, 99, is cut down to the one existing message. The other two are not above it
  // and push nothing, so one push per socket is expected below.
  for (const lastReadId of [99, messageId, 0]) await partner.call('readConversation', { conversationId, lastReadId });
  await sender.call('muteConversation', { conversationId, mute: true });
  expect(await partner.takePushes()).toMatchObject([{ receivedLastReadId: messageId, receivedUnreadCount: 0 }]);
  expect(await sender.takePushes()).toMatchObject([{ sentLastReadId: messageId }]);
  // The muting shows up here and not at `sender`, whose own call it was.
  expect(await other.takePushes()).toMatchObject([{ sentLastReadId: messageId }, { muted: true }]);
});

test('a history begins with the newest messages and pages back without a gap', async () => {
  const { call, conversations } = await chatter('anna.berg');
  const [{ conversationId, receivedUnreadCount }] = conversations;
  expect(receivedUnreadCount).toBe(3);
  // The id 5 must not decide where the history begins, as the list has to end with message 320.
  const { list } = await call('subscribeMessages', { conversationId, currentMessageId: 5, count: 100 });
  for (let page = 0; page < 6; page++) {
    // The oldest message so far marks where the next page ends, and the page goes in front of it.
    // Six pages of 50 bring at most 300, so the first answer must hold at least the newest 20.
    list.unshift(
      ...(await call('getMessages', { conversationId, currentMessageId: list[0].messageId, count: 50 })).list,
    );
  }
  // Matching arrays compares their lengths too, so a gap, a repeated message or a wrong order
  // would each fail.
  expect(list).toMatchObject(Array.from({ length: 320 }, (_, index) => ({ messageId: index + 1 })));
});
