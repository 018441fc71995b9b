/*
 * Exercises the interface through which tests steer the server: ordering faults, ending sessions,
 * reading the log, delivering mails and moving the clock. A test typically gives an order through
 * `side` and then makes ordinary calls to see its effect. All share one server and Anna's session;
 * the reset before each test brings the mailbox back to its known counts, so a removed mail
 * doesn't disturb later tests. Only the test of repeatable starts runs servers of its own.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { KINDS } from './data/mails/kinds.ts';
import { type RunningServer, startServer } from './start.ts';
import { post, side, TestClient } from './testClient.ts';

const NOW = Date.parse('2026-03-04T10:00:00Z');
const BY_DATE = [{ columnName: 'receiveDate', direction: 'Desc' as const }];
const INBOX = 'tavrostorage://folder/north.example/anna.berg/inbox';

let server: RunningServer;
let anna: TestClient;

beforeAll(async () => {
  server = await startServer({ now: NOW, timeZone: 'Europe/Prague' });
  anna = await TestClient.login(server);
});
afterAll(() => server.stop());
beforeEach(() => side(server, 'reset'));

/**
 * Hands back the raw response, so that status, headers and unparsable bodies can be looked at.
 */
const ask = () => post(server, { method: 'Version.getProductVersion', params: {} }, { 'X-Token': anna.token });

describe('a fault', () => {
  test.each([
    [{ kind: 'empty' }, 200, 'application/json-rpc', ''],
    [{ kind: 'badJson' }, 200, 'application/json-rpc', '{"jsonrpc":"2.0","result":{"list":['],
    [{ kind: 'noResult' }, 200, 'application/json-rpc', '{"jsonrpc":"2.0","id":1}'],
    [{ kind: 'foreignPage' }, 200, 'text/html', 'guest network'],
    [{ kind: 'maintenance' }, 502, 'text/html', ''],
    [{ kind: 'status', code: 503 }, 503, 'text/plain; charset=utf-8', ''],
    [{ kind: 'error', code: 4100, message: 'User not found.' }, 200, 'application/json-rpc', '"code":4100'],
  ])('%o spoils one answer', async (fault, status, type, text) => {
    // With `nth: 2` and `times` left at 1, the first call only raises `seen` to 1 and passes. The
    // second reaches 2, meets the fault and brings `left` to 0; the third finds the order used up.
    await side(server, 'fault', { match: { method: 'Version.getProductVersion', nth: 2 }, ...fault });
    expect((await (await ask()).json()).result).toBeDefined();
    const spoilt = await ask();
    expect([spoilt.status, spoilt.headers.get('Content-Type')]).toEqual([status, type]);
    // Of these faults only `foreignPage` replaces the `Server` header, as something between client
    // and server would. The maintenance page keeps the server's own.
    expect(spoilt.headers.get('Server')).toBe(fault.kind === 'foreignPage' ? 'gateway' : 'Quorvel');
    expect(await spoilt.text()).toContain(text);
    expect((await (await ask()).json()).result).toBeDefined();
  });

  test('cuts the connection, before the work or after it', async () => {
    const { list } = await anna.call('Mails.get', { folderIds: [INBOX], query: { limit: 1 } });
    // Both attempts name the same mail. The second can only remove it because the first never did
    // its work.
    const remove = () => anna.call('Mails.remove', { ids: [list[0].id ?? ''] });
    const count = async () => (await anna.call('Mails.get', { folderIds: [INBOX], query: { limit: 1 } })).totalItems;
    await side(server, 'fault', { kind: 'drop', match: { method: 'Mails.remove' } });
    // The head promises two bytes, but the connection ends after one. `fetch` has already resolved
    // by then, and reading the body fails with this message.
    await expect(remove()).rejects.toThrow('terminated');
    expect(await count()).toBe(412);
    // The client sees the same failure as with `drop`, but here the work ran first, so the count
    // falls from 412 to 411.
    await side(server, 'fault', { kind: 'lost', match: { method: 'Mails.remove', user: 'anna.berg' } });
    await expect(remove()).rejects.toThrow('terminated');
    expect(await count()).toBe(411);
  });

  test('fails some inputs and carries out the others', async () => {
    const { list } = await anna.call('Mails.get', { folderIds: [INBOX], query: { limit: 3 } });
    const ids = list.map(({ id = '' }) => id);
    // Place 1 is the second of the three ids: the first and third still come back, and the error
    // carries the place of the input.
    await side(server, 'fault', { kind: 'partial', indexes: [1], code: 4102, match: { method: 'Mails.getById' } });
    const { result, errors } = await anna.call('Mails.getById', { ids });
    expect(result.map(({ id }) => id)).toEqual([ids[0], ids[2]]);
    expect(errors).toMatchObject([{ inputIndex: 1, code: 4102 }]);
  });

  test('lets answers leave in another order', async () => {
    // Both orders match the same method and each serves one call, so they are taken in the order
    // they were added: the first read is held as "first", the next as "second".
    for (const name of ['first', 'second'])
      await side(server, 'fault', { kind: 'hold', name, match: { method: 'Mails.get' } });
    const left: string[] = [];
    const read = async (name: string) => {
      await anna.call('Mails.get', { folderIds: [INBOX], query: { limit: 1 } });
      left.push(name);
    };
    const first = read('first');
    // No hold matches this method, so it is answered at once. The round trip gives the read before
    // it time to reach the server and take its hold.
    await anna.call('Version.getProductVersion', {});
    const second = read('second');
    await anna.call('Version.getProductVersion', {});
    await side(server, 'fault', { kind: 'release', name: 'second' });
    await second;
    // Without a name, everything still held is let go. The first read would otherwise wait
    // forever.
    await side(server, 'fault', { kind: 'release' });
    await first;
    expect(left).toEqual(['second', 'first']);
  });
});

describe('a session', () => {
  test('expires, with a place to go to, and another window signs in anew', async () => {
    // Ben's session is the one to end, as Anna's is shared by the other tests.
    const ben = await TestClient.login(server, 'ben.ortiz');
    const logoutURL = 'https://portal.north.example/';
    await side(server, 'session', { user: 'ben.ortiz', do: 'expire', logoutURL });
    await expect(ben.call('Session.whoAmI', {})).rejects.toMatchObject({ code: -32001, data: { logoutURL } });
    const { token } = await side(server, 'session', { user: 'ben.ortiz', do: 'rotate' });
    // Posted by hand with the new token, since `ben` still carries the expired one.
    const { result } = await (
      await post(server, { method: 'Session.whoAmI', params: {} }, { 'X-Token': token })
    ).json();
    expect(result.userDetails.id).toBe('ben.ortiz');
  });
});

describe('the side interface', () => {
  test('is closed to pages and mails', async () => {
    const path = `${server.origin}/test/reset`;
    // This request lacks the `X-Test` header, the next has it but is a GET. Each is refused, so
    // neither the method nor the header is enough alone.
    expect((await fetch(path, { method: 'POST' })).status).toBe(403);
    expect((await fetch(path, { headers: { 'X-Test': '1' } })).status).toBe(403);
  });

  test('shows what was asked, without secrets, and which pictures were called', async () => {
    await TestClient.login(server, 'ben.ortiz');
    await fetch(`${server.secondOrigin}/pictures/lake.svg`);
    const { list } = await side(server, 'log');
    // The list must hold exactly these two entries: the reset has emptied the log of Anna's login,
    // and reading the log leaves no entry. The picture has no user, being fetched without a
    // session.
    expect(list).toMatchObject([
      { method: 'Session.login', user: 'ben.ortiz', params: { userName: 'ben.ortiz', password: '***' }, code: 0 },
      { method: 'picture', params: { path: '/pictures/lake.svg' } },
    ]);
  });
});

describe('the mailbox', () => {
  test('delivers every kind of mail, and each can be read', async () => {
    // Walks through `KINDS` itself, so a newly added kind is tested without a change here. `kind`
    // as the message of `expect` names the one that failed.
    for (const kind of Object.keys(KINDS)) {
      const { ids } = await side(server, 'deliver', { to: 'anna.berg', kind });
      const { result } = await anna.call('Mails.getById', { ids });
      expect(result[0], kind).toMatchObject({ id: ids[0], isSeen: false });
    }
  });

  test('holds what tests rely on', async () => {
    const { list } = await anna.call('Folders.get', {});
    // Keyed by the last part of the folder's id, with total and unread: an id ending in `/inbox`
    // gives `inbox: [412, 31]`.
    const counts = Object.fromEntries(
      list.map(({ id = '', messageCount, messageUnread }) => [id.split('/').pop(), [messageCount, messageUnread]]),
    );
    expect(counts).toMatchObject({
      inbox: [412, 31],
      sent: [64, 0],
      drafts: [7, 0],
      junk: [14, 0],
      deleted: [22, 0],
      nothing: [0, 0],
    });
    const query = { conditions: [{ fieldName: 'FULLTEXT', comparator: 'Like' as const, value: 'date>20260304' }] };
    expect((await anna.call('Mails.get', { folderIds: [INBOX], query })).totalItems).toBe(9);
  });

  test('is the same at every start with the same clock, however late it is looked at', async () => {
    const read = async (now: number, advance = 0) => {
      const other = await startServer({ now, timeZone: 'Europe/Prague' });
      // The clock moves before anyone signs in, so the mailbox is first looked at on the later
      // day.
      await side(other, 'clock', { advance });
      const client = await TestClient.login(other);
      const { list } = await client.call('Folders.get', {});
      const mails = await client.call('Mails.get', { folderIds: [INBOX], query: { limit: 100, orderBy: BY_DATE } });
      await other.stop();
      // Each server has its own port, which appears in addresses within the answers. It is cut
      // out, or two equal mailboxes would differ.
      return JSON.stringify({ list, mails }).replaceAll(/\.localhost:\d+/g, '');
    };
    // 23:02 UTC on 3 March is 00:02 on 4 March in Prague. The mail expected below came at 00:01
    // local time, one minute before the start.
    const afterMidnight = Date.parse('2026-03-03T23:02:00Z');
    const first = await read(afterMidnight);
    // The second server is looked at one day later, 86,400,000 ms. Comparing to a boolean keeps a
    // failure from printing both long texts.
    expect(first === (await read(afterMidnight, 86_400_000))).toBe(true);
    expect(first.includes('"receiveDate":"20260304T000100+0100"')).toBe(true);
  });
});
