/*
 * Runs complete API clients over real HTTP against a test server that is started once for all
 * tests. Two users sign in before the first test, and the tests share their sessions, so each test
 * leaves the server to be reset and the list of errors shown to anna to be emptied. Changes reach
 * a client only through its change feed: a test first has the client follow, then listens for a
 * change, and only then makes the write that causes it.
 */
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest';
import { PASSWORD } from '../../../../server/data/people.ts';
import { type RunningServer, startServer } from '../../../../server/start.ts';
import { side } from '../../../../server/testClient.ts';
import { makeApi } from './api.ts';
import { fetchHttp } from './calls/fetchHttp.ts';
import { type UploadedFile, uploadRequest } from './calls/uploadRequest.ts';
import type { Change } from './feed/Change.ts';

let server: RunningServer;
let anna: Client;
let ben: Client;

class Client {
  /**
   * Each client has a cookie jar of its own, so two clients of one user hold separate tokens, as
   * two browsers would.
   */
  readonly api = makeApi({ http: fetchHttp, hostName: server.origin, cookies: { cookie: '' } });
  /** What nobody has dealt with. */
  readonly shown: unknown[] = [];
  inbox = '';

  constructor(readonly userName: string) {
    // The hook gets one error or an array of them; only the first one's code is kept.
    this.api.hooks.serverErrors = (errors) => this.shown.push([errors].flat()[0]?.code);
    this.api.hooks.reportError = () => {};
  }

  async login(): Promise<this> {
    const application = { vendor: 'Test', name: 'Test' };
    const { result } = await this.api.Session.login({ userName: this.userName, password: PASSWORD, application });
    // From here on calls carry this token. After an expired session it replaces the old one, which
    // the client would otherwise go on sending.
    this.api.ajax.setToken(result.token);
    return this;
  }

  async start(): Promise<this> {
    await this.login();
    const { result } = await this.api.Folders.get();
    this.inbox = result.list.find((folder) => folder.subType === 'FSubInbox')?.id ?? '';
    return this;
  }

  /** Waits for a change that the server tells. */
  change(type: string): Promise<Change> {
    // The listener is set during the call itself, not at the `await`, so calling this before the
    // write is enough to miss nothing.
    return new Promise((resolve) => {
      this.api.changeDistributor.setListener({
        id: type,
        onChange: (change, local) => {
          if (!local && change.type === type) resolve(change);
        },
      });
    });
  }

  /**
   * Ends only once a request for changes has come back with true; changes made after that are sure
   * to be heard.
   */
  async follow(): Promise<void> {
    const feed = this.api.changeDistributor;
    feed.longPollTimeout = 20;
    feed.subscribeFolder(this.inbox, 'mail');
    feed.run();
    const ask = () => {
      feed.abortCurrentRequest(); // one may be waiting already, with the key of an earlier moment
      return feed.getChanges(true);
    };
    await expect.poll(ask, { interval: 5 }).toBe(true);
  }
}

beforeAll(async () => {
  server = await startServer({ now: Date.parse('2026-03-04T10:00:00Z'), timeZone: 'Europe/Prague' });
  anna = await new Client('anna.berg').start();
  ben = await new Client('ben.ortiz').start();
});
afterAll(() => server.stop());
afterEach(async () => {
  await side(server, 'reset');
  // Emptied in place, since the hook pushes into this same array.
  anna.shown.length = 0;
});

test('a file sent to a colleague arrives with him, and his answer comes back', async () => {
  await Promise.all([anna.follow(), ben.follow()]);
  const file = new File(['walls and doors'], 'Plan č. 2.txt', { type: 'text/plain' });
  const upload = await new Promise<UploadedFile>((resolve, reject) => {
    const settings = {
      success: ({ fileUpload }: { fileUpload: UploadedFile }) => resolve(fileUpload),
      failure: reject,
    };
    anna.api.ajax.request(uploadRequest(file, settings, anna.api.endpoints));
  });
  // 'walls and doors' has 15 characters of one byte each; the name has a letter outside ASCII,
  // which must survive the upload.
  expect(upload).toMatchObject({ name: 'Plan č. 2.txt', length: 15 });

  const arrival = ben.change('chtNewMail');
  const mail = {
    subject: 'The plan',
    to: [{ name: 'Ben', address: 'ben.ortiz@north.example' }],
    displayableParts: [{ contentType: 'ctTextPlain' as const, content: 'As promised.' }],
    attachments: [{ id: upload.id, name: upload.name }],
    send: true,
  };
  await anna.api.Mails.create({ mails: [mail] });
  const { itemId = '' } = await arrival;
  const { result } = await ben.api.Mails.getById({ ids: [itemId] });
  expect(result.result[0]).toMatchObject({ subject: 'The plan', attachments: [{ name: 'Plan č. 2.txt' }] });

  const answer = anna.change('chtNewMail');
  await ben.api.Mails.create({
    mails: [{ ...mail, attachments: [], to: [{ name: '', address: 'anna.berg@north.example' }] }],
  });
  // The change names the folder it happened in, which shows that the answer landed in the inbox.
  expect((await answer).parentId).toBe(anna.inbox);
});

test("a window's own writes do not come back to it, but reach the user's other clients", async () => {
  const other = await new Client('anna.berg').start();
  await Promise.all([anna.follow(), other.follow()]);
  const { result } = await anna.api.Mails.get({
    folderIds: [anna.inbox],
    query: { limit: 2, fields: ['id', 'isSeen'] },
  });
  const [first, second] = result.list;

  const heard: (string | undefined)[] = [];
  anna.api.changeDistributor.setListener({ id: 'own', isFolder: false, onChange: ({ itemId }) => heard.push(itemId) });
  const seen = other.change('chtReadFlagChanged');
  // Flips the flag, whatever it was, so that there is a real change to tell.
  await anna.api.Mails.set({ mails: [{ id: first?.id, isSeen: !first?.isSeen }] });
  expect((await seen).itemId).toBe(first?.id);

  const deleted = anna.change('chtDeleted');
  // The deletion comes after the flag change and serves as a marker: once anna hears of it, an
  // echo of her own write would already stand before it in `heard`.
  await other.api.Mails.remove({ ids: [second?.id ?? ''] });
  await deleted;
  expect(heard).toEqual([second?.id]);
});

describe('a call ends', () => {
  test.each([
    [{ kind: 'error', code: 1003 }, 1003],
    [{ kind: 'drop' }, -1],
    [{ kind: 'lost' }, -1],
    [{ kind: 'empty' }, -32603],
    [{ kind: 'badJson' }, -32603],
    [{ kind: 'noResult' }, -32603],
    [{ kind: 'foreignPage' }, -1],
    [{ kind: 'ownPage' }, -32603],
    [{ kind: 'maintenance' }, -32003],
    [{ kind: 'status', code: 500 }, -32603],
    [{ kind: 'never' }, -32002],
  ])('when the server fails with %j', async (fault, code) => {
    await side(server, 'fault', { match: { method: 'Folders.get' }, ...fault });
    // Only the server that never answers needs a time limit to end the call. The rejection becomes
    // a value, so its fields can be compared.
    const failure = await anna.api.Folders.get({ timeout: code === -32002 ? 50 : 0 }).catch((error) => error);
    expect(failure).toMatchObject({ aborted: false, result: { code } });
    expect(anna.shown).toEqual([code]);
    // The fault strikes one call only, and the client must work again right after it.
    expect((await anna.api.Folders.get()).result.list.length).toBeGreaterThan(5);
  });
});

test('what met the end of the session goes out again after the login', async () => {
  const waiting = new Promise<void>((resolve) => {
    anna.api.hooks.sessionExpired = () => {
      resolve();
      // True takes the request over: it is kept for the login and does not fail.
      return true;
    };
  });
  await side(server, 'session', { user: 'anna.berg', do: 'expire' });
  // Both calls leave with the dead token. One that is answered only after the login is sent again
  // at once, because its token is no longer the window's own.
  const folders = anna.api.Folders.get();
  const version = anna.api.Version.getProductVersion();
  await waiting;
  await anna.login();
  anna.api.ajax.resendKeptRequests();
  // The promises of the first sending are fulfilled by the second, so the callers notice nothing.
  expect((await folders).result.list.length).toBeGreaterThan(5);
  expect((await version).result.productVersion).toBeDefined();
});
