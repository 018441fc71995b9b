import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type RunningServer, startServer } from './start.ts';
import { post, TestClient } from './testClient.ts';

let server: RunningServer;
let anna: TestClient;

beforeAll(async () => {
  server = await startServer({ now: Date.parse('2026-03-04T10:00:00Z'), timeZone: 'Europe/Prague' });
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
    expect(response.status).toBe(200);
    expect(response.headers.get('Content-Type')).toBe('application/json-rpc');
    expect(response.headers.get('Server')).toContain('Quorvel');
    const { error } = await response.json();
    expect(error).toMatchObject({ code, data: { messageParameters: { plurality: 1 } } });
  });

  test('names the wrong parameter for a translated message', async () => {
    const body = { method: 'Mails.getById', params: { ids: 'one' } };
    const { error } = await (await post(server, body, { 'X-Token': anna.token })).json();
    expect(error.data.messageParameters.positionalParameters).toEqual(['ids', 'a list', 'string', 'Mails', 'getById']);
  });

  test('needs the token; the cookie alone is not enough', async () => {
    const senders: Record<string, string>[] = [{}, { Cookie: anna.cookie }, { 'X-Token': 'guess' }];
    for (const headers of senders) {
      const { error } = await (await post(server, { method: 'Folders.get', params: {} }, headers)).json();
      expect(error).toMatchObject({ code: -32001, message: 'Invalid session.' });
    }
  });
});

describe('signing in', () => {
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
    const other = await TestClient.login(server);
    const { syncKey } = await other.call('Changes.getSyncKey', {});
    const waiting = other.call('Changes.get', { lastSyncKey: syncKey, timeout: 30 });
    await other.call('Session.logout', {});
    expect((await waiting).list).toEqual([]);
    await expect(other.call('Folders.get', {})).rejects.toMatchObject({ code: -32001 });
    expect((await (await other.fetch('/webmail/bootstrap')).json()).error.code).toBe(-32001);
    expect((await anna.call('Session.whoAmI', {})).userDetails.loginName).toBe('anna.berg@north.example');
  });
});

describe('settings', () => {
  test('merge branch by branch and come back in the bootstrap record', async () => {
    const ben = await TestClient.login(server, 'ben.ortiz');
    await ben.call('Session.setSettings', { settings: { webmail: { im: { enabled: false }, mailFoldersSort: [] } } });
    await ben.call('Session.setSettings', { settings: { shared: { webassist: false }, other: { x: 1 } } });
    const query = [['webmail', 'im'], ['webmail', 'nothing'], ['webmail', 'lang'], ['shared']];
    const { settings } = await ben.call('Session.getSettings', { query });
    expect(settings).toMatchObject({ webmail: { im: { enabled: false, soundEnabled: true }, lang: 'en' } });
    expect(Object.keys(settings.webmail as object)).toEqual(['im', 'lang']);
    const record = await (await ben.fetch('/webmail/bootstrap')).json();
    expect(record.settings).toMatchObject({ webmail: { im: { enabled: false } }, shared: { webassist: false } });
    expect(record.constants).toMatchObject({ USER_TIME_ZONE_OFFSET: 60, DEFAULT_TIME_ZONE: 'Europe/Prague' });
    expect(record.productVersion).toEqual((await ben.call('Version.getProductVersion', {})).productVersion);
  });

  test("the browser's language is detected among those that have a table", async () => {
    const client = mkdtempSync(join(tmpdir(), 'client-'));
    mkdirSync(`${client}/translations`);
    for (const code of ['de', 'en', 'pt', 'zh']) writeFileSync(`${client}/translations/${code}.js`, '');
    const other = await startServer({ client });
    const user = await TestClient.login(other);
    const detected = async (accepted: string) => {
      const answer = await user.fetch('/webmail/bootstrap', { headers: { 'Accept-Language': accepted } });
      const { DETECTED_LANGUAGE, DETECTED_LOCALES } = (await answer.json()).constants;
      return `${DETECTED_LANGUAGE} ${DETECTED_LOCALES}`;
    };
    const wishes = [
      'de-AT,de;q=0.9',
      'en;q=0.5, pt-BR',
      'zh-CN',
      'en-GB,en;q=0.9',
      'en-AU',
      'da, de;q=0.3',
      'da',
      '../x',
    ];
    const found = ['de de', 'pt pt', 'zh zh', 'en en-gb', 'en en-us', 'de de', 'en en-us', 'en en-us'];
    expect(await Promise.all(wishes.map(detected))).toEqual(found);
    await other.stop();
    rmSync(client, { recursive: true });
  });

  test('a signature picture is named by digits that stand in no address', async () => {
    const png = Buffer.from('89504e470d0a1a0a', 'hex');
    const { id } = (await anna.upload('image-upload', 'sign.png', 'image/png', png)).fileUpload;
    const { result } = await anna.call('Session.addSignatureImage', { ids: [id] });
    const { list } = await anna.call('Session.getSignatureImageList', {});
    expect(list).toContainEqual(result[0]);
    const digits = result[0].id?.split('/').pop() ?? '';
    expect(digits).toMatch(/^[\da-f]{32}$/);
    expect(JSON.stringify(list).split(digits)).toHaveLength(2);
    expect(Buffer.from(await (await anna.fetch(result[0].url ?? '')).arrayBuffer())).toEqual(png);
    await anna.call('Session.removeSignatureImage', { ids: [result[0].id ?? ''] });
    expect((await anna.call('Session.getSignatureImageList', {})).list).toHaveLength(list.length - 1);
  });
});
