/*
 * Checks the ways into the server over real HTTP: the password form, single sign-on and the
 * integration page. One server runs for all tests and is reset before each, which leaves sessions
 * open, so tests log in anew rather than count on having none. Most checks read the `Location` of
 * a redirect that is not followed, because that address tells how a sign-in ended.
 */
import { once } from 'node:events';
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { PASSWORD } from './data/people.ts';
import { startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

const server = await startServer();
afterAll(() => server.stop());
beforeEach(() => side(server, 'reset'));

const CONSUMER = `${server.origin}/webmail/login/assertion`;
/**
 * The cookie half of the form's token. It matches the default `csrf_token` of `password`, so a
 * test can post the form without loading the page first.
 */
const OWN_FORM = 'TOKEN_QUORVEL_WEBMAIL=t';

/**
 * With `fields` this is a form post, without them a GET. A path is resolved against the main
 * origin, while a full address stays as it is, which lets the same helper reach the second origin.
 */
const visit = (address: string, Cookie = '', fields?: Record<string, string>) =>
  fetch(new URL(address, server.origin), {
    redirect: 'manual',
    headers: { Cookie },
    ...(fields && { method: 'POST', body: new URLSearchParams(fields) }),
  });
/**
 * An answer without a redirect gives an empty string, so a refusal can be compared like any
 * address.
 */
const leadsTo = async (answer: Promise<Response>) => (await answer).headers.get('Location') ?? '';
const password = (dedov_username: string, csrf_token = 't') => ({
  dedov_username,
  dedov_password: PASSWORD,
  csrf_token,
});

describe('signing in', () => {
  // Loads the page first, since the token has to match in cookie and form: `name=abc; Path=/` is
  // cut to `name=abc`, and `abc` goes into the body. `fields` are spread last so that a case can
  // replace any default, the token included.
  const form = async (fields: Record<string, string>, query = '') => {
    const page = await fetch(`${server.origin}/webmail/login/`);
    const cookie = (page.headers.get('Set-Cookie') ?? '').split(';')[0];
    const csrf_token = cookie.split('=')[1];
    return fetch(`${server.origin}/webmail/login/${query}`, {
      method: 'POST',
      redirect: 'manual',
      headers: { Cookie: cookie },
      body: new URLSearchParams({
        csrf_token,
        dedov_username: 'anna.berg',
        dedov_password: 'northern-lights',
        ...fields,
      }),
    });
  };

  // The hash is decoded once: `mail%2Fa%2520b` becomes `mail/a%20b`. Line breaks must stay encoded
  // in the `Location`, and the foreign address stays behind the `#`, where it cannot change the
  // site.
  test.each([
    ['the right password', {}, '', '/webmail/'],
    ['a place inside the client', {}, '?hash=mail%2Fa%2520b', '/webmail/#mail/a%20b'],
    [
      'a place that would be another site',
      {},
      '?hash=%0D%0ALocation:%20https://south.example',
      '/webmail/#%0D%0ALocation:%20https://south.example',
    ],
    ['a wrong password', { dedov_password: 'guess' }, '?hash=mail', '/webmail/login/?reason=failure#mail'],
    ['a closed account', { dedov_username: 'denied' }, '', '/webmail/login/?reason=denied'],
    ['a form of another site', { csrf_token: 'guess' }, '', '/webmail/login/?reason=expired'],
  ])('with %s', async (_, fields, query, location) => {
    const response = await form(fields, query);
    expect([response.status, response.headers.get('Location')]).toEqual([303, location]);
    const cookies = response.headers.getSetCookie();
    // A session cookie has to come exactly when the redirect leads into the client; every refused
    // case leads to an address with `login` in it.
    expect(cookies.some((cookie) => /^SESSION_QUORVEL_WEBMAIL=\w+;.*HttpOnly/.test(cookie))).toBe(
      !location.includes('login'),
    );
  });

  test('a page without a session leads to the form', async () => {
    const response = await fetch(`${server.origin}/webmail/`, { redirect: 'manual' });
    expect(response.headers.get('Location')).toBe('/webmail/login/');
  });

  test('a wrong password in a call is error 1000', async () => {
    await expect(TestClient.login(server, 'anna.berg', 'guess')).rejects.toMatchObject({ code: 1000 });
  });

  test('signing out ends the token, the pages and the waiting request', async () => {
    const [anna, other] = [await TestClient.login(server), await TestClient.login(server)];
    const { syncKey } = await other.call('Changes.getSyncKey', {});
    // Not awaited here, so that the request is still open when the same session logs out; the
    // logout has to end it with an empty list.
    const waiting = other.call('Changes.get', { lastSyncKey: syncKey, timeout: 30 });
    await other.call('Session.logout', {});
    expect((await waiting).list).toEqual([]);
    await expect(other.call('Folders.get', {})).rejects.toMatchObject({ code: -32001 });
    expect((await (await other.fetch('/webmail/bootstrap')).json()).error.code).toBe(-32001);
    // The first login belongs to the same user, and must outlive the logout of the second.
    expect((await anna.call('Session.whoAmI', {})).userDetails.loginName).toBe('anna.berg@north.example');
  });
});

describe('single sign-on', () => {
  // Runs after the outer reset, which empties the site's settings; without it these tests would
  // meet the usual login page.
  beforeEach(() => side(server, 'state', { singleSignOn: true }));

  const MINE = 'SSO_QUORVEL_WEBMAIL=mine';
  const EXPIRED = '/webmail/login/?reason=expired';
  // Posts the provider's second step directly and gives the address with the ticket, or an empty
  // string when the provider refuses. `mine` is the relay state that the cookie in `MINE` has to
  // match.
  const answerFor = (username: string, AssertionConsumerURL = CONSUMER) => {
    const fields = { username, password: PASSWORD, RelayState: 'mine', AssertionConsumerURL };
    return leadsTo(visit(`${server.secondOrigin}/idp/staff/check`, '', fields));
  };

  test("a provider's answer holds once, for a minute, in the browser that has asked", async () => {
    const answer = await answerFor('anna.berg');
    expect(await leadsTo(visit(answer, MINE))).toBe('/webmail/');
    expect(await leadsTo(visit(answer, MINE))).toBe(EXPIRED);
    expect(await leadsTo(visit(`${CONSUMER}?ticket=made-up&user=anna.berg`, MINE))).toBe(EXPIRED);
    expect(await leadsTo(visit(await answerFor('anna.berg'), 'SSO_QUORVEL_WEBMAIL=other'))).toBe(EXPIRED);
    const late = await answerFor('anna.berg');
    // A ticket lives 60,000 ms, so moving the clock by 61,000 puts it one second past its end
    // without any real waiting.
    await side(server, 'clock', { advance: 61_000 });
    expect(await leadsTo(visit(late, MINE))).toBe(EXPIRED);
    expect(await answerFor('anna.berg', 'https://stranger.example/webmail/login/assertion')).toBe('');
  });

  test('no way passes by the second factor, a closed account or the token of the form', async () => {
    expect(await leadsTo(visit(await answerFor('code'), MINE))).toBe('/webmail/login/2fa');
    expect(await leadsTo(visit(await answerFor('denied'), MINE))).toBe('/webmail/login/?reason=denied');
    expect(await leadsTo(visit('/webmail/login/dologin', OWN_FORM, password('code')))).toBe('/webmail/login/2fa');
    expect(await leadsTo(visit('/webmail/login/dologin', OWN_FORM, password('anna.berg', '')))).toBe(EXPIRED);
  });

  test('a page that waits for a new login is sent on', async () => {
    const socket = new WebSocket(server.origin.replace('http', 'ws'), 'sso-relogin');
    await once(socket, 'open');
    socket.send('abc');
    // Listens before the command goes out, as a message that came earlier would be lost.
    const message = once(socket, 'message');
    // The server may not have read `abc` yet. Then `relogin` finds no waiting page and fails, so
    // the command is repeated until it gives its empty result.
    await expect.poll(() => side(server, 'state', { relogin: { id: 'abc', url: '/webmail/' } })).toEqual({});
    expect(String((await message)[0])).toBe('{"url":"/webmail/"}');
  });
});

describe('the integration page', () => {
  const cookieOf = (answer: Response) => answer.headers.getSetCookie()[0].split(';')[0];

  test('has a login that asks for the second factor, and opens the sync folders only', async () => {
    const first = await visit('/integration/', OWN_FORM, password('code'));
    expect(first.headers.get('Location')).toBe('/webmail/login/2fa?target=integration');
    const { code } = await side(server, 'code', { user: 'code' });
    const fields = { csrf_token: 't', dedov_2facode: code, target: 'integration' };
    // The second step needs two cookies: the form's own token and the one that the first step has
    // set. The cookie it answers with is split into its name and the token used below.
    const [name, token] = cookieOf(await visit('/webmail/login/2fa', `${OWN_FORM}; ${cookieOf(first)}`, fields)).split(
      '=',
    );
    expect(name).toBe('TOKEN_QUORVEL_INTEGRATION');

    // Gives the error code of a call, or undefined when it succeeds. The same token is tried at
    // several addresses to show where it counts.
    const errorOf = async (api: string, method: string) => {
      const init = { method: 'POST', headers: { 'X-Token': token }, body: JSON.stringify({ method, params: {} }) };
      return (await (await fetch(`${server.origin}${api}/api/jsonrpc/`, init)).json()).error?.code;
    };
    expect(await errorOf('/integration/mobile', 'Integration.getASyncFolderList')).toBeUndefined();
    expect(await errorOf('/integration/mobile', 'Folders.get')).toBe(-32601);
    expect(await errorOf('/webmail', 'Folders.get')).toBe(-32001);
    expect(await errorOf('/admin', 'Server.getConnections')).toBe(-32001);
  });

  test('takes the form of the phone with its token only, and leaves the disabled boxes ticked', async () => {
    const anna = await TestClient.login(server);
    const ticked = async () => {
      const { list = [] } = await anna.call('Integration.getASyncFolderList', {});
      return list.filter(({ synchronize }) => synchronize);
    };
    const before = await ticked();
    await visit('/integration/mobile/', anna.cookie, { csrf_token: 'guessed' });
    expect(await ticked()).toEqual(before);
    await visit('/integration/mobile/', anna.cookie, { csrf_token: anna.token });
    // The form is sent without any box. Browsers leave out disabled boxes as well as unticked
    // ones, so a missing box may untick a selectable folder but must not touch the others.
    expect(await ticked()).toEqual(before.filter(({ isSelectable }) => !isSelectable));
  });
});
