/*
 * Drives calls through the client down to a fake HTTP server and checks what the caller and the
 * user get to see of them. Handlers, hooks and promises write short texts to the shared `events`
 * list, so one comparison proves both what happened and in which order. A request stays open until
 * the test ends it, unless `server.on` has prepared its answer, and time moves only when a test
 * moves it. After the endings of single calls come the states that outlast a call: an expired
 * session, a log-out and the memory of the client's own writes.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { makeApi } from '../api.ts';
import { CallFailure } from './CallFailure.ts';
import { FakeServer } from './FakeServer.ts';
import type { RequestOptions } from './RequestInFlight.ts';
import type { CallSettings } from './types.ts';

let server: FakeServer;
let client: ReturnType<typeof makeApi>;
/** What happened, in order: handlers, central display, hooks, promise. */
let events: string[];

beforeEach(() => {
  // This comes before the client is made, so that any timer set from here on is one that `outcome`
  // and the tests can move.
  vi.useFakeTimers();
  server = new FakeServer();
  client = makeApi({ http: server, cookies: { cookie: 'a=1; TOKEN_QUORVEL_WEBMAIL=first-token' } });
  events = [];
  // Assigning into the existing object leaves the other hooks as they are; single tests add
  // `sessionExpired` or `foreignPage` to the same object.
  Object.assign(client.connection.hooks, {
    serverErrors: (errors: unknown) => events.push(`shown ${codesOf(errors)}`),
    reportError: (error: Error) => events.push(`reported ${error.message}`),
  });
  client.apiEvents.on('quotareached', () => events.push('quota'));
});
afterEach(() => vi.useRealTimers());

/**
 * Takes one error or a list of them. Within a template text the resulting array is joined by
 * commas, so the codes 1002 and 1004 read as `failure 1002,1004`.
 */
const codesOf = (errors: unknown) => [errors].flat().map((error) => (error as { code: number }).code);

const recording = (name = ''): CallSettings => ({
  success: () => events.push(`${name}success`),
  failure: (errors) => events.push(`${name}failure ${codesOf(errors)}`),
  callback: () => events.push(`${name}callback`),
  abort: () => events.push(`${name}abort`),
});

/** Makes a call whose promise reports too. */
function call(settings = recording(), name = '') {
  const promise = client.callMethod('Folders.get', {}, settings);
  // Passing both functions to one `then` also handles the rejection, so a call that is meant to
  // fail leaves no unhandled one on this branch. The caller gets the promise of the client itself
  // and not this derived one, because tests use its `abort`.
  promise.then(
    () => events.push(`${name}resolved`),
    (failure) => events.push(`${name}${failure.aborted ? 'aborted' : 'rejected'}`),
  );
  return promise;
}

/**
 * Promises settle after the handlers have run, so a test that expects `resolved`, `rejected` or
 * `aborted` has to go through here. The list is returned itself, not as a copy: events that come
 * later still appear in it.
 */
const outcome = async () => {
  await vi.advanceTimersByTimeAsync(1);
  return events;
};

const expireSession = () => {
  call({}, 'first ');
  server.last.fail(-32001);
  // This drops what was recorded up to now, but the promise of the first call settles later. That
  // is why a test that goes on from here still finds `first rejected` at the head of its events.
  events.length = 0;
};

describe('a call', () => {
  test('gives its result to whoever awaits it', async () => {
    server.on('Version.getProductVersion', () => ({ productVersion: { major: 3 } }));
    const { result, response } = await client.Version.getProductVersion();
    expect(result.productVersion?.major).toBe(3);
    expect(response.status).toBe(200);
  });

  test('goes out under the login of its own window', async () => {
    server.on('Session.login', () => ({ token: 'second-token' }));
    const { result } = await client.Session.login({ userName: 'anna', password: 'x', application: {} });
    client.ajax.setToken(result.token);
    client.Folders.get();
    expect(server.last.headers['X-Token']).toBe('second-token');
  });

  test('travels as JSON-RPC with the session token and a number of its own', () => {
    client.Mails.getById({ ids: ['a'] });
    client.Version.getProductVersion();
    const [first, second] = server.requests;
    expect(first?.request).toMatchObject({ url: '/webmail/api/jsonrpc/', method: 'POST', timeout: 120_000 });
    expect(first?.headers).toEqual({
      Accept: 'application/json-rpc',
      'Content-Type': 'application/json',
      'X-Token': 'first-token',
    });
    // The body is compared as text, so the order of its keys counts too. Numbers start at 1 for a
    // new client and rise with each call, which makes the second one 2.
    expect(first?.request.body).toBe('{"jsonrpc":"2.0","id":1,"method":"Mails.getById","params":{"ids":["a"]}}');
    expect(second?.call).toMatchObject({ id: 2, params: {} });
  });

  test('leaves the settings of its caller alone, which may serve several calls at a time', async () => {
    const settings = { onSuccess: vi.fn(), success: vi.fn(), mine: 'kept' };
    const first = client.Mails.getById({ ids: ['a'] }, settings);
    const second = client.Mails.getById({ ids: ['b'] }, settings);
    // The second request is answered before the first, so results that were handed out by order of
    // arrival, or kept in the shared settings, would be swapped.
    server.requests[1]?.answer({ result: [{ id: 'b' }] });
    server.requests[0]?.answer({ result: [{ id: 'a' }] });
    expect((await first).result.result).toEqual([{ id: 'a' }]);
    expect((await second).result.result).toEqual([{ id: 'b' }]);
    expect((await first).settings).toMatchObject({ mine: 'kept' });
    expect(settings.onSuccess).toHaveBeenCalledTimes(2);
    // With both handlers given, `onSuccess` takes the place of `success`. The keys are compared as
    // well, since anything stored in the settings by one call would leak into the other.
    expect(settings.success).not.toHaveBeenCalled();
    expect(Object.keys(settings)).toEqual(['onSuccess', 'success', 'mine']);
  });
});

test('handlers run on the object that the settings name', () => {
  const scope = { runs: 0 };
  // An arrow function would ignore the object it is called on, so this has to be a `function`.
  // Each of the two calls runs it twice, once for its outcome and once as `callback`, which gives
  // 4.
  const count = function (this: typeof scope) {
    this.runs++;
  };
  client.Folders.get({ success: count, failure: count, callback: count, scope });
  server.last.answer({});
  client.Folders.get({ success: count, failure: count, callback: count, scope });
  server.last.fail(1003);
  expect(scope.runs).toBe(4);
});

describe('ends in exactly one outcome', () => {
  // Endings that several rows share. Both show an error to the user, but only the rows with a
  // server fault put a `reported` event before it: a lost connection or a foreign page is not
  // reported.
  const connection = ['failure -1', 'shown -1', 'callback', 'rejected'];
  const serverFault = ['failure -32603', 'shown -32603', 'callback', 'rejected'];
  const page = '<title>Sign in</title>';

  // Each row names how the request ends and the complete list of events, so an extra event fails
  // the test as a missing one does. Errors inside a result make the call fail even if other items
  // succeeded, while an empty list of errors leaves it a success. The same sign-in page counts as
  // a lost connection when its `Server` header says `hotel`, and as a server fault when it says
  // `WebServer`.
  test.each<[string, Parameters<FakeServer['last']['end']>[0], string[]]>([
    ['an empty result', { responseText: '{"result":null}' }, ['success', 'callback', 'resolved']],
    ['an error', { responseText: '{"error":{"code":1003}}' }, ['failure 1003', 'shown 1003', 'callback', 'rejected']],
    [
      'items that failed',
      { responseText: '{"result":{"result":[{}],"errors":[{"code":1002},{"code":1004}]}}' },
      ['failure 1002,1004', 'shown 1002,1004', 'callback', 'rejected'],
    ],
    ['an empty list of errors', { responseText: '{"result":{"errors":[]}}' }, ['success', 'callback', 'resolved']],
    ['no connection', { status: 0 }, connection],
    ['a network fault of Windows', { status: 12157 }, connection],
    ['a time-out', { status: 0, timedout: true }, ['failure -32002', 'shown -32002', 'callback', 'rejected']],
    [
      'maintenance',
      { status: 502, headers: { 'Multi-Server': 'true', 'Content-Type': 'text/html' } },
      ['failure -32003', 'shown -32003', 'callback', 'rejected'],
    ],
    [
      "a gateway's limit of size",
      { status: 413, responseText: page, headers: { 'Content-Type': 'text/html', Server: 'gateway' } },
      ['failure 413', 'shown 413', 'callback', 'rejected'],
    ],
    [
      "somebody else's page",
      { responseText: page, headers: { 'Content-Type': 'text/html', Server: 'hotel' } },
      connection,
    ],
    [
      "the server's own page",
      { responseText: page, headers: { 'Content-Type': 'text/html', Server: 'WebServer' } },
      ['reported Unexpected Content-Type:text/html 200 Sign in', ...serverFault],
    ],
    ['broken JSON', { responseText: '{"resu' }, ['reported -32603 Invalid response. 200 {"resu', ...serverFault]],
    [
      'an answer without content',
      { responseText: '{"id":3}' },
      ['reported -32603 Invalid JSON-RPC2 response. {"id":3}', ...serverFault],
    ],
    ['nothing', { status: 500, statusText: 'Oh' }, ['reported Unexpected http status: 500 Oh', ...serverFault]],
    [
      'a full mailbox',
      { responseText: '{"error":{"code":4102}}' },
      ['quota', 'failure 4102', 'shown 4102', 'callback', 'rejected'],
    ],
  ])('after %s', async (_, answer, expected) => {
    call();
    server.last.end(answer);
    expect(await outcome()).toEqual(expected);
  });

  test("with a gateway's page shown only for what the user does, not for a poll", async () => {
    client.connection.hooks.foreignPage = ({ request }) => events.push(`page for ${request.options.jsonData?.method}`);
    client.Changes.get({ lastSyncKey: {}, timeout: 30 }, { quiet: true });
    client.Alarms.get({ since: '', until: '' }, { quiet: true });
    client.Session.whoAmI({ asksWhoIsSignedIn: true, quiet: true });
    client.Folders.get({ quiet: true });
    // The types belong to the four calls above by position, so both orders must change together.
    // All four calls are quiet and get a 502 from a proxy, yet only `Folders.get` calls the hook:
    // being quiet is not what keeps the page away.
    for (const [place, type] of ['text/html', '', 'text/html', 'application/json'].entries()) {
      server.requests[place]?.end({
        status: 502,
        responseText: '{}',
        headers: { 'Content-Type': type, Server: 'proxy' },
      });
    }
    expect(await outcome()).toEqual(['page for Folders.get']);
  });

  test("without a report when it is the assistant's service that has broken the answer", async () => {
    const request = { endpoint: '/labels', method: 'GET', headers: {}, body: null };
    // A page with this `Server` header and a cut-off JSON text are both reported for other
    // methods, as the table above shows. For these two methods they are not, and `quiet` keeps the
    // errors from the user, which leaves no event at all.
    client.Server.proxyOstrelUserRequest(request, { quiet: true });
    server.last.end({ status: 504, responseText: page, headers: { 'Content-Type': 'text/html', Server: 'WebServer' } });
    client.Server.getOstrelSessionToken({ quiet: true });
    server.last.end({ responseText: '{"result":{"token":"secr' });
    expect(await outcome()).toEqual([]);
  });

  test('when it is aborted, by hand or by a signal', async () => {
    const controller = new AbortController();
    // The `abort` handlers run at once, while the promises settle later. Therefore both `abort`
    // events of the first two calls come before their `aborted`.
    call().abort();
    call({ ...recording('signalled '), signal: controller.signal }, 'signalled ');
    controller.abort();
    call({ ...recording('late '), signal: controller.signal }, 'late ');
    expect(await outcome()).toEqual([
      'abort',
      'signalled abort',
      'aborted',
      'signalled aborted',
      'late abort',
      'late aborted',
    ]);
    // Two requests for three calls: the signal had already fired when the late call was made, so
    // that one was never sent. The two that were sent have been ended.
    expect(server.requests.map((request) => request.isOver)).toEqual([true, true]);
  });

  test('when a handler throws: the others still run', async () => {
    call({
      ...recording(),
      // The error goes to `reportError` and stops there. The call itself has succeeded, so
      // `callback` still runs and the promise resolves.
      success: () => {
        throw new Error('bad handler');
      },
    });
    server.last.answer({});
    expect(await outcome()).toEqual(['reported bad handler', 'callback', 'resolved']);
  });

  test('when the request cannot even be made', async () => {
    // Here `send` throws before there is a request that could fail. The call must still end for
    // its caller, so after the report it takes the same course as a lost connection.
    client.connection.http = {
      send: () => {
        throw new Error('bad header');
      },
    };
    call();
    expect(await outcome()).toEqual(['reported bad header', ...connection]);
  });

  test('for the maker of a request that reads the answer itself, with the status -1 after an abort', () => {
    const request = (): RequestOptions => ({
      url: '/',
      timeout: 1,
      headers: {},
      jsonData: { jsonrpc: '2.0', id: 1, method: 'Mails.get', params: {} },
      callback(options, isTransferred, response) {
        events.push(`${options === response.request.options} ${isTransferred} ${response.status}`);
        // Forgetting the errors is what keeps 1002 from being shown after the first request. The
        // third request isn't transferred, so its error is left in place and shown as -1. The
        // second has been aborted and shows nothing, though its status is -1.
        if (isTransferred) response.forgetErrors();
      },
    });
    client.ajax.request(request());
    server.last.answer({ result: [{}], errors: [{ code: 1002 }] });
    client.ajax.abort(client.ajax.request(request()));
    client.ajax.request(request());
    server.last.end({ status: 0 });
    expect(events).toEqual(['true true 200', 'true false -1', 'true false 0', 'shown -1']);
  });
});

test('a failure handler can keep an error from being shown, and finds the good items', async () => {
  const promise = call({
    failure(_, { response }) {
      // This has to happen within the handler, because errors are shown right after it. The
      // decoded result remains readable, and the promise still rejects with both errors and good
      // items at hand.
      response.stopErrorProcessing();
      events.push(JSON.stringify(response.decoded?.result));
    },
  });
  server.last.answer({ result: ['good'], errors: [{ code: 1002, message: 'Gone.' }] });
  expect(await outcome()).toEqual(['{"result":["good"],"errors":[{"code":1002,"message":"Gone."}]}', 'rejected']);
  const failure = await promise.catch((error) => error);
  expect(failure).toBeInstanceOf(CallFailure);
  expect(failure.message).toBe('Folders.get: Gone.');
  expect([failure.hasErrors(1002), failure.hasErrors(1003)]).toEqual([true, false]);
});

test('no report quotes an answer that may hold a secret', () => {
  client.Session.getAppPasswords();
  server.last.end({ responseText: '{"password":"abc' });
  // The table above has a broken answer quoted after its status. For this method the report ends
  // at the space behind 200, as the text could contain a password.
  expect(events[0]).toBe('reported -32603 Invalid response. 200 ');
});

describe('when the session has expired', () => {
  test('the server is not asked any more until a login succeeds', async () => {
    expireSession();
    call();
    // The second call fails with the code of the expired session although it never reached the
    // server, and nothing is shown to the user for it.
    expect(await outcome()).toEqual(['first rejected', 'failure -32001', 'callback', 'rejected']);
    expect(server.requests).toHaveLength(1);

    client.Session.login({ userName: 'anna', password: 'x', application: {} });
    server.last.fail(1000);
    // A refused login changes nothing. The successful one below ends the expired state by itself,
    // without a `setToken` from the test, so the next call reaches the server again.
    expect(client.ajax.isSessionExpired).toBe(true);
    client.Session.login({ userName: 'anna', password: 'y', application: {} });
    server.last.answer({ token: 'second-token' });
    call();
    expect(server.last.method).toBe('Folders.get');
  });

  test('the question who is signed in goes out all the same, and its refusal is an answer', async () => {
    // Returning `true` means that the hook takes the refused requests over: they are kept instead
    // of failing. The plain call below therefore leaves no event, whereas the question gets its
    // refusal as a normal failure. Its later success doesn't end the expired state either.
    client.connection.hooks.sessionExpired = () => true;
    call();
    server.last.fail(-32001);
    const ask = () => client.Session.whoAmI({ ...recording(), asksWhoIsSignedIn: true });
    ask();
    server.last.fail(-32001);
    ask();
    server.last.answer({});
    expect(await outcome()).toEqual(['failure -32001', 'shown -32001', 'callback', 'success', 'callback']);
    expect(client.ajax.isSessionExpired).toBe(true);
  });

  describe('and somebody takes the requests over', () => {
    beforeEach(() => {
      client.connection.hooks.sessionExpired = () => true;
      for (const name of ['a ', 'b ', 'c ']) call(recording(name), name);
      client.callMethod('Changes.get', { lastSyncKey: {}, timeout: 30 }, recording('feed '));
      // The loop walks a copy, as the client may add requests to the list while it runs. From here
      // on the first four entries of `server.requests` are the refused ones, and tests look for
      // repeated requests behind them.
      for (const request of [...server.requests]) request.fail(-32001);
    });

    test('all of them go out again after the login, in their order and with the new token', async () => {
      expect(await outcome()).toEqual([]);
      client.ajax.setToken('second-token');
      void client.ajax.resendKeptRequests().then(() => events.push('all answered'));
      // Only three of the four come back, with the numbers they had before. The change feed is not
      // repeated but ends with `feed abort`.
      const again = server.requests.slice(4);
      expect(again.map(({ call, headers }) => [call.id, headers['X-Token']])).toEqual([
        [1, 'second-token'],
        [2, 'second-token'],
        [3, 'second-token'],
      ]);
      again[1]?.answer({});
      expect(await outcome()).toEqual(['feed abort', 'b success', 'b callback', 'b resolved']);
      events.length = 0;
      again[2]?.fail(1003);
      again[0]?.fail(-32001); // it waits for the next login, and then goes on
      await outcome();
      // The promise of `resendKeptRequests` covers the whole set. Request `a` was refused once
      // more and is kept again, so the promise stays open until a second resend brings its answer.
      expect(events).not.toContain('all answered');
      void client.ajax.resendKeptRequests();
      server.last.answer({});
      expect(await outcome()).toContain('all answered');
    });

    test('what the user had just begun waits with them, and later calls fail at once', async () => {
      call(recording('begun '), 'begun ');
      // A call made right after the expiry is kept like the refused ones. Ten seconds later that
      // is over, and a new call fails with -32001 instead of waiting.
      await vi.advanceTimersByTimeAsync(10_000);
      call(recording('late '), 'late ');
      expect(await outcome()).toEqual(['late failure -32001', 'late callback', 'late rejected']);
      client.ajax.setToken('second-token');
      void client.ajax.resendKeptRequests();
      // Number 4 belonged to the change feed, which isn't repeated; 5 is the call that had just
      // begun.
      expect(server.requests.slice(4).map(({ call }) => call.id)).toEqual([1, 2, 3, 5]);
    });

    test('each can still be aborted, alone or with the others', async () => {
      call(recording('d '), 'd ').abort();
      client.ajax.abandonKeptRequests();
      client.ajax.resendKeptRequests();
      // The leading space keeps the `aborted` events of the promises out, so that only the
      // handlers are compared. The call that was aborted alone comes first and isn't aborted again
      // with the rest.
      expect((await outcome()).filter((event) => event.endsWith(' abort'))).toEqual([
        'd abort',
        'a abort',
        'b abort',
        'c abort',
        'feed abort',
      ]);
      expect(server.requests).toHaveLength(4);
    });
  });

  test('an answer that comes after the new login does not end the new session', () => {
    const sessionExpired = vi.fn(() => true);
    client.connection.hooks.sessionExpired = sessionExpired;
    call();
    client.ajax.setToken('second-token');
    client.ajax.resendKeptRequests();
    // This refusal concerns the old token, while the client already has a new one. The request is
    // sent again with the new token at once, and `sessionExpired` isn't called, as that would end
    // a session that has just begun.
    server.last.fail(-32001);
    expect(server.last.headers['X-Token']).toBe('second-token');
    expect(server.last.isOver).toBe(false);
    expect(sessionExpired).not.toHaveBeenCalled();
  });

  test('nothing is written under the name of somebody who has signed in elsewhere', () => {
    const sessionExpired = vi.fn(() => true);
    client.connection.hooks.sessionExpired = sessionExpired;
    client.Mails.create({ mails: [] });
    // The stored token changes here without `setToken`, as when another window signs in. The
    // client keeps sending its own token, and the refused writes are not repeated with the foreign
    // one: the list holds two requests, and the hook is called for both.
    client.connection.token.set('token-of-another-user');
    client.Mails.create({ mails: [] });
    for (const request of [...server.requests]) request.fail(-32001);
    expect(server.requests.map(({ headers }) => headers['X-Token'])).toEqual(['first-token', 'first-token']);
    expect(sessionExpired).toHaveBeenCalledTimes(2);
  });
});

describe('after a log-out', () => {
  beforeEach(() => {
    client.connection.hooks.sessionExpired = (isLogout, response) => {
      events.push(`hook ${isLogout} ${JSON.stringify(response.decoded?.result)}`);
      // With `false` nobody takes the requests over, so calls that are still open after the
      // log-out are aborted and not kept.
      return false;
    };
  });

  // A session that the server doesn't know is as good as closed, so for a log-out -32001 counts as
  // success, and the hook gets an empty result.
  test.each<[string, (request: FakeServer['last']) => void, string]>([
    ['an answer', (request) => request.answer({ redirectUrl: '/bye' }), 'hook true {"redirectUrl":"/bye"}'],
    ['an unknown session', (request) => request.fail(-32001), 'hook true {}'],
  ])('with %s nothing goes out but a login', async (_, answer, hook) => {
    call(recording('before '), 'before ');
    client.Session.logout(recording());
    const [before, logout] = server.requests;
    if (logout) answer(logout);
    // This answer comes after the log-out and no longer counts: the call is reported as aborted.
    before?.answer({});
    call(recording('after '), 'after ');
    expect(await outcome()).toEqual([
      hook,
      'success',
      'callback',
      'before abort',
      'before aborted',
      'after abort',
      'after aborted',
    ]);
    client.Session.login({ userName: 'anna', password: 'x', application: {} });
    server.last.fail(1000);
    call();
    // `after` has left no request. The two `Folders.get` are `before` and the call made after the
    // login had been tried, which goes out even though that login was refused.
    expect(server.methods).toEqual(['Folders.get', 'Session.logout', 'Session.login', 'Folders.get']);
  });

  test('that failed the client goes on', async () => {
    client.Session.logout(recording());
    server.last.end({ status: 0 });
    call();
    server.last.answer({});
    // There is no `hook` event: a log-out that got no answer leaves the session as it was, and the
    // next call is sent and answered normally.
    expect(await outcome()).toEqual(['failure -1', 'shown -1', 'callback', 'success', 'callback', 'resolved']);
  });
});

describe('own writes', () => {
  // Answers one request of the change feed at once and gives back what the client lets through of
  // the list.
  const poll = (list: object[]) => {
    const answer = client.Changes.get({ lastSyncKey: {}, timeout: 0 });
    server.last.answer({ list, syncKey: {} });
    return answer.then(({ result }) => result.list);
  };

  test('come back once through the change feed and are left out there, but for what folders count then', async () => {
    client.Mails.set({ mails: [] });
    server.last.answer({ result: [{ id: 'a', watermark: 77 }, null, { watermark: 0 }] });
    client.Mails.move({ ids: [], folder: 'f' });
    server.last.answer({ result: [{ watermark: 78 }] });
    const count = { isFolder: true, messageUnread: 3, watermark: 77 };
    // Of the watermarks 77 and 78 only the first, which came from `Mails.set`, is held back; the
    // one from `Mails.move` passes. The folder's count passes with 77 too, since its number of
    // unread mails is news. A watermark of 0 marks no write, so it filters nothing.
    expect(await poll([{ watermark: 77 }, count, { watermark: 78 }, { watermark: 0 }])).toEqual([
      count,
      { watermark: 78 },
      { watermark: 0 },
    ]);
    // The entry has been used up by the first poll, so the same watermark now passes.
    expect(await poll([{ watermark: 77 }])).toEqual([{ watermark: 77 }]);
  });

  // The limit is inclusive: after exactly 200 ms the error 1002 is still kept from the user, one
  // millisecond later it is shown. The `inputIndex` of 1 points to `b`, the item that the feed has
  // just named.
  test.each([
    [200, []],
    [201, ['shown 1002']],
  ])('an item found gone %i ms after its change is shown as %j', async (delay, shown) => {
    await poll([{ itemId: 'b', type: 'chtModified' }]);
    vi.advanceTimersByTime(delay);
    client.Mails.getById({ ids: ['a', 'b'] });
    server.last.answer({ errors: [{ inputIndex: 1, code: 1002 }] });
    expect(events).toEqual(shown);
  });
});
