/*
 * Runs the own origin in front of a real HTTP server on loopback and checks both ends: what the
 * server gets to see and what the page receives. `start` builds that pair for a test and registers
 * its cleanup, and its `get` and `send` make requests that pass the origin's check unless a test
 * overrides a header. The last tests cover how a typed address is parsed and how a mail domain's
 * server is found.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type OutgoingHttpHeaders, type RequestListener, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { OWN_HOST, OWN_ORIGIN } from '../pages.ts';
import { findServer, probe } from './findServer.ts';
import { OwnOrigin } from './OwnOrigin.ts';
import { parseServer } from './serverAddress.ts';

/** The shell's origin in front of a server that answers as the test says. */
async function start(answer: RequestListener = (_, response) => response.end()) {
  // Filled before the test's own answer runs, so an empty list proves that a request was stopped
  // at the origin.
  const seen: IncomingMessage[] = [];
  const server = createServer((...args) => {
    seen.push(args[0]);
    answer(...args);
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const serverUrl = new URL(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  // No own files are served, so accepted requests go on to the forwarder. The certificate check
  // isn't consulted, because the server speaks plain http.
  const origin = new OwnOrigin({ serve: () => false }, async () => false);
  origin.forwarder.setServer(serverUrl);
  const port = await origin.listen();
  onTestFinished(() => {
    origin.close();
    server.close().closeAllConnections();
  });
  // What the origin demands of a request: its host name and the secret cookie. "a=1" stands for a
  // cookie of the server, which has to get through.
  const own = { Host: OWN_HOST, Cookie: `a=1; ${origin.guardCookie.name}=${origin.guardCookie.value}` };
  const send = (headers: OutgoingHttpHeaders = {}, path = '/webmail/api/') =>
    request({ port, host: '127.0.0.1', method: 'POST', path, headers: { ...own, ...headers } }).end('{}');
  // Resolves once the head has arrived, with the body still unread; a connection error rejects it.
  const get = async (...args: Parameters<typeof send>): Promise<IncomingMessage> =>
    (await once(send(...args), 'response'))[0];
  return { seen, server, serverUrl, port, own, send, get };
}

// Each case replaces one header and leaves the other one valid or adds a foreign origin, so the
// refusal can come from that change alone.
test.each([
  [{ Cookie: 'a=1' }],
  [{ Cookie: `QUORVEL_SHELL=${'0'.repeat(64)}` }],
  [{ Host: '127.0.0.1' }],
  [{ Origin: 'https://assistant.example' }],
  [{ Origin: 'null' }],
])('a request with %j reaches nothing', async (headers) => {
  const { get, seen } = await start();
  expect([(await get(headers)).statusCode, seen]).toEqual([403, []]);
});

test('the server sees its own names and never the secret; its answer cannot act on the origin', async () => {
  // Location is built from the Host header that the server received. It therefore names the
  // server's own origin, which the forwarder must turn into the shell's.
  const { get, seen, serverUrl } = await start(({ headers, url }, response) => {
    response.writeHead(303, {
      Server: 'Quorvel',
      'Multi-Server': 'true',
      Location: `http://${headers.host}/next?a`,
      'Content-Type': url === '/pdf' ? 'application/pdf' : ['application/pdf; a=b, text/html'],
      'Content-Security-Policy': 'default-src *',
      'Set-Cookie': ['s=1; Domain=north.example; HttpOnly', 'QUORVEL_SHELL=mine'],
    });
    response.end();
  });
  expect((await get({ Origin: OWN_ORIGIN })).headers).toMatchObject({
    server: 'Quorvel',
    'multi-server': 'true',
    location: `${OWN_ORIGIN}/next?a`,
    'set-cookie': ['s=1; HttpOnly'],
    'x-content-type-options': 'nosniff',
    'content-security-policy': expect.stringMatching(/^sandbox;/),
  });
  expect(seen[0].headers).toMatchObject({ host: serverUrl.host, origin: serverUrl.origin, cookie: 'a=1' });
  // A plain PDF keeps clear of the sandbox, while the value above that also names text/html gets
  // it.
  expect((await get({}, '/pdf')).headers['content-security-policy']).not.toContain('sandbox');
});

test('a lost answer is a network failure and no second request; a page that gives up ends its request', async () => {
  // Only "/lost" has its connection cut; other requests stay unanswered, which keeps the second
  // one pending.
  const { get, seen, send } = await start(({ socket, url }) => url === '/lost' && socket.destroy());
  // The forwarder's failure answer has two contradicting Content-Length headers, which Node's
  // parser rejects. A connection that was merely closed would give a different error, so the
  // message tells the two apart.
  await expect(get({}, '/lost')).rejects.toThrow('Parse Error');
  // Destroying the request later emits an error, which would be uncaught without this listener.
  const held = send().on('error', () => undefined);
  // Exactly two: the lost request and the held one. A repeated "/lost" would make it three.
  await expect.poll(() => seen.length).toBe(2);
  held.destroy();
  await expect.poll(() => seen[1].socket.destroyed).toBe(true);
});

test('an answer that breaks off after its head reaches the page as broken, not as none', async () => {
  // The head promises 5 bytes and none follow, so `get` resolves and only reading the body fails.
  const { get } = await start(({ socket }) => socket.end('HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\n'));
  await expect((await get()).toArray()).rejects.toThrow('aborted');
});

test('a window is told why it shows no file, and a page gets the refusal as it is', async () => {
  const { get } = await start((_, response) => response.writeHead(404).end());
  const shown = await get({ 'Sec-Fetch-Mode': 'navigate' });
  expect(String(await once(shown, 'data'))).toBe('The file could not be opened.');
  expect((await get()).statusCode).toBe(404);
});

test('a socket is forwarded for the own origin only', async () => {
  const { own, port, server } = await start();
  // It takes over the server's upgrade requests, so the answer given to `start` plays no part
  // here.
  new WebSocketServer({ server }).on('connection', (socket) =>
    socket.on('message', (text) => socket.send(`re: ${text}`)),
  );
  const open = (origin?: string) => new WebSocket(`ws://127.0.0.1:${port}/webmail/ws/im`, { headers: own, origin });
  // An ordinary request may come without an Origin header, but an upgrade must name the own
  // origin.
  await expect(once(open(), 'open')).rejects.toThrow('403');
  const socket = open(OWN_ORIGIN);
  await once(socket, 'open');
  socket.send('hello');
  expect(String((await once(socket, 'message'))[0])).toBe('re: hello');
  // An upgraded socket isn't covered by `closeAllConnections`, so the test ends it itself.
  socket.terminate();
});

// Spaces around the text and the path are dropped, and https is assumed. User names, other schemes
// and odd characters are refused; the host name later goes into a content policy, where a ";"
// would start a new directive.
test.each([
  [' Mail.Example ', 'https://mail.example'],
  ['mail.example:8443/webmail/', 'https://mail.example:8443'],
  ['http://[::1]:8080', 'http://[::1]:8080'],
  ['anna@mail.example', undefined],
  ['file:///etc', undefined],
  ["a;script-src'x", undefined],
  ['', undefined],
])('the server "%s" is %s', (typed, origin) => expect(parseServer(typed)?.origin).toBe(origin));

test('a server is known by its language, and looked for by https at the domain first', async () => {
  const ours = await start((_, response) => response.setHeader('Content-Type', 'application/json-rpc').end('{}'));
  // The default answer has no content type, so that server counts as absent although it replies.
  expect([await probe(ours.serverUrl), await probe((await start()).serverUrl)]).toEqual(['found', 'absent']);
  expect(await findServer('north.example', async () => 'found')).toEqual({ server: 'https://north.example' });
  // A time-out at the domain itself doesn't end the search; the "mail." candidate still wins.
  const atMail = async ({ hostname }: URL) => (hostname.startsWith('mail.') ? 'found' : 'timedOut');
  expect(await findServer('north.example', atMail)).toEqual({ server: 'https://mail.north.example' });
});
