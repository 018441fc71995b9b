/*
 * Checks where requests go, what an upload carries and how its answer comes back. The addresses
 * and file names are tested on `endpointsOf` and `uploadRequest` alone. The two upload tests build
 * a client on a `FakeServer`, whose `last` is the request that the test then answers or refuses by
 * hand.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { makeApi } from '../api.ts';
import { endpointsOf } from './endpoints.ts';
import { FakeServer } from './FakeServer.ts';
import { uploadRequest } from './uploadRequest.ts';

// Without a server name the paths stay relative, and the socket takes the page's host and
// protocol. With one, the server's own protocol decides: `https:` gives `wss:` even on an `http:`
// page. A slash at the end of the name isn't doubled.
test.each([
  ['', 'https:', '/webmail/api/jsonrpc/', 'wss://page.org:1/webmail/ws/im'],
  ['', 'http:', '/webmail/api/jsonrpc/', 'ws://page.org:1/webmail/ws/im'],
  ['https://x.org:8/', 'http:', 'https://x.org:8/webmail/api/jsonrpc/', 'wss://x.org:8/webmail/ws/im'],
  ['http://x.org', 'https:', 'http://x.org/webmail/api/jsonrpc/', 'ws://x.org/webmail/ws/im'],
])('the server "%s" of a page at %s is reached at %s', (hostName, protocol, API_PATH, WS_PATH) => {
  expect(endpointsOf(hostName, { protocol, host: 'page.org:1' })).toMatchObject({
    API_PATH,
    WS_PATH,
    IMAGE_UPLOAD_PATH: `${API_PATH}image-upload`,
  });
});

test('a host page can name the server before the client loads', () => {
  // Has to stand before `makeApi`, which takes the server's name from this global.
  vi.stubGlobal('dedov', { api: { settings: { HOST_NAME: 'https://x.org/' } } });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(makeApi().endpoints.HOST_NAME).toBe('https://x.org');
});

test('a file travels as it is, tells its progress and comes back in the answer', () => {
  const server = new FakeServer();
  const client = makeApi({ http: server, cookies: { cookie: 'TOKEN_QUORVEL_WEBMAIL=abc' } });
  const success = vi.fn();
  const progress = vi.fn();
  const file = new File(['bytes'], 'plan.pdf', { type: 'application/pdf' });
  client.ajax.request(uploadRequest(file, { success, onProgress: progress }, client.endpoints));

  expect(server.last.request).toMatchObject({
    url: '/webmail/api/jsonrpc/attachment-upload',
    timeout: 10_800_000,
    body: file,
    headers: { 'Content-Type': 'application/pdf', 'Content-Description': 'plan.pdf', 'X-Token': 'abc' },
  });
  // The test plays the browser here: the settings' `onProgress` must have come through to the
  // request unchanged.
  server.last.request.onProgress?.({ loaded: 2, total: 5 });
  expect(progress.mock.calls).toEqual([[{ loaded: 2, total: 5 }]]);

  server.last.answer({ fileUpload: { id: 'u1' } });
  const [result, { response }] = success.mock.calls[0] ?? [];
  expect(result).toEqual({ fileUpload: { id: 'u1' } });
  // The handler's info leads back to the options of the request, with the same `File` object and
  // not a copy.
  expect(response.request.options.rawData).toBe(file);
});

test('a file that meets the end of the session goes out again after the login', async () => {
  const server = new FakeServer();
  const client = makeApi({ http: server, cookies: { cookie: 'TOKEN_QUORVEL_WEBMAIL=old' } });
  // True keeps the refused request for `resendKeptRequests`; `success` must then run once, for the
  // second sending.
  client.hooks.sessionExpired = () => true;
  const success = vi.fn();
  const file = new File(['bytes'], 'plan.pdf');
  client.ajax.request(uploadRequest(file, { success }, client.endpoints));
  server.last.fail(-32001);
  // The new token has to be set before the resend, which takes the header from it. The next check
  // doesn't wait, so the request must leave within the call.
  client.ajax.setToken('new');
  void client.ajax.resendKeptRequests();
  expect(server.last.request).toMatchObject({ body: file, headers: { 'X-Token': 'new' } });
  server.last.answer({ fileUpload: { id: 'u1' } });
  expect(success).toHaveBeenCalledTimes(1);
});

// Each byte of UTF-8 becomes `=` and two hex digits: "Ü" gives `=C3=9C`. The underscore needs
// `=5f` because it means a space in an encoded word. Half a surrogate pair becomes U+FFFD, thus
// `=EF=BF=BD`.
test.each([
  ['report 1.pdf', '=?UTF-8?Q?report=201.pdf?='],
  ['a_b.txt', '=?UTF-8?Q?a=5fb.txt?='],
  ['Übung?.txt', '=?UTF-8?Q?=C3=9Cbung=3F.txt?='],
  ['half\uD83D.txt', '=?UTF-8?Q?half=EF=BF=BD.txt?='],
])('the file name %j travels as %s', (name, expected) => {
  const { headers } = uploadRequest(new File([], name), {}, endpointsOf('', { protocol: 'http:', host: '' }), true);
  // These files have no type of their own, so the general one stands in.
  expect(headers).toMatchObject({ 'Content-Description': expected, 'Content-Type': 'application/octet-stream' });
});
