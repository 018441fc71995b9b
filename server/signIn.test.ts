import { once } from 'node:events';
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { PASSWORD } from './data/people.ts';
import { startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

const server = await startServer();
afterAll(() => server.stop());
beforeEach(() => side(server, 'reset').then(() => side(server, 'state', { singleSignOn: true })));

const CONSUMER = `${server.origin}/webmail/login/assertion`;
const OWN_FORM = 'TOKEN_QUORVEL_WEBMAIL=t';

const visit = (address: string, Cookie = '', fields?: Record<string, string>) =>
  fetch(new URL(address, server.origin), {
    redirect: 'manual',
    headers: { Cookie },
    ...(fields && { method: 'POST', body: new URLSearchParams(fields) }),
  });
const leadsTo = async (answer: Promise<Response>) => (await answer).headers.get('Location') ?? '';
const password = (dedov_username: string, csrf_token = 't') => ({
  dedov_username,
  dedov_password: PASSWORD,
  csrf_token,
});

describe('single sign-on', () => {
  const MINE = 'SSO_QUORVEL_WEBMAIL=mine';
  const EXPIRED = '/webmail/login/?reason=expired';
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
    const message = once(socket, 'message');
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
    const [name, token] = cookieOf(await visit('/webmail/login/2fa', `${OWN_FORM}; ${cookieOf(first)}`, fields)).split(
      '=',
    );
    expect(name).toBe('TOKEN_QUORVEL_INTEGRATION');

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
    expect(await ticked()).toEqual(before.filter(({ isSelectable }) => !isSelectable));
  });
});
