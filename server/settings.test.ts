/*
 * Checks that settings survive partial writes and reach the bootstrap record, that the language
 * follows the browser's header, and that signature pictures can be added, fetched and removed. The
 * first and last test share a server that is never reset, so what they write stays there; they
 * work as different users. The language test starts its own server, because it needs its own
 * client directory.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startServer } from './start.ts';
import { TestClient } from './testClient.ts';

const server = await startServer({ now: Date.parse('2026-03-04T10:00:00Z'), timeZone: 'Europe/Prague' });
afterAll(() => server.stop());

test('settings merge branch by branch and come back in the bootstrap record', async () => {
  const ben = await TestClient.login(server, 'ben.ortiz');
  await ben.call('Session.setSettings', { settings: { webmail: { im: { enabled: false }, mailFoldersSort: [] } } });
  // This write names other branches than the one before, and must leave `im.enabled` at false.
  // `soundEnabled` was never written here, yet is expected beside it.
  await ben.call('Session.setSettings', { settings: { shared: { webassist: false }, other: { x: 1 } } });
  const query = [['webmail', 'im'], ['webmail', 'nothing'], ['webmail', 'lang'], ['shared']];
  const { settings } = await ben.call('Session.getSettings', { query });
  expect(settings).toMatchObject({ webmail: { im: { enabled: false, soundEnabled: true }, lang: 'en' } });
  // An unknown path is left out instead of failing the query. `mailFoldersSort` was written but
  // not asked for, so it is missing too.
  expect(Object.keys(settings.webmail as object)).toEqual(['im', 'lang']);
  const record = await (await ben.fetch('/webmail/bootstrap')).json();
  expect(record.settings).toMatchObject({ webmail: { im: { enabled: false } }, shared: { webassist: false } });
  // Minutes ahead of UTC: Prague is one hour ahead in early March, hence 60.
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
  // Each wish pairs with the entry of `found` at the same place. `en;q=0.5, pt-BR` gives pt, since
  // a language without `q` weighs 1. `da` has no table, so `da, de;q=0.3` falls to de, and `da`
  // alone to en with en-us.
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
  // `Promise.all` keeps the order of the wishes, whichever answer comes first.
  expect(await Promise.all(wishes.map(detected))).toEqual(found);
  await other.stop();
  rmSync(client, { recursive: true });
});

test('a signature picture is named by digits that stand in no address', async () => {
  const anna = await TestClient.login(server);
  const png = Buffer.from('89504e470d0a1a0a', 'hex');
  const { id } = (await anna.upload('image-upload', 'sign.png', 'image/png', png)).fileUpload;
  const { result } = await anna.call('Session.addSignatureImage', { ids: [id] });
  const { list } = await anna.call('Session.getSignatureImageList', {});
  expect(list).toContainEqual(result[0]);
  const digits = result[0].id?.split('/').pop() ?? '';
  expect(digits).toMatch(/^[\da-f]{32}$/);
  // Splitting gives two pieces only if the digits occur once in the whole list. That one place is
  // the id, so the picture's `url` can't contain them.
  expect(JSON.stringify(list).split(digits)).toHaveLength(2);
  expect(Buffer.from(await (await anna.fetch(result[0].url ?? '')).arrayBuffer())).toEqual(png);
  await anna.call('Session.removeSignatureImage', { ids: [result[0].id ?? ''] });
  expect((await anna.call('Session.getSignatureImageList', {})).list).toHaveLength(list.length - 1);
});
