/*
 * Sends calls through a client with `MultiServer` installed and checks how one call becomes
 * requests to several mailbox owners, and how their answers become one result again. `connect`
 * builds the client over a fake server; a test reads `sent` to see what went to whom, then uses
 * `to(owner)` to answer or fail the latest request for an owner, in whatever order the case needs.
 * `shown` collects what the user would be told: error codes, and the owners whose server is away.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { attempt, makeApi } from '../api.ts';
import { type CallResponse, listErrors } from '../calls/CallResponse.ts';
import { type FakeRequest, FakeServer } from '../calls/FakeServer.ts';
import { uploadRequest } from '../calls/uploadRequest.ts';
import { ErrorCodeTimedout } from '../catalogue/consts.ts';
import type { MethodName } from '../catalogue/shape.ts';
import { MultiServer, type OwnedFolder } from './MultiServer.ts';

/**
 * The target for public folders is written with `#`, while their ids have `.public` as the user
 * segment, so the target cannot be had by parsing the id.
 */
const [ANN, BEN, PUBLIC] = ['ann@x.org', 'ben@x.org', '#public@x.org'];
const folder = (place: string) => `tavrostorage://folder/x.org/${place}`;
const item = (place: string, number: number) => `tavrostorage://mail/x.org/${place}/${number}`;
const [INBOX, DRAFTS, SENT, PLANS, FEES, PRESS] = [
  'ann/in',
  'ann/drafts',
  'ann/sent',
  'ben/plans',
  'ben/fees',
  '.public/press',
].map(folder);
/**
 * Ben's two mails lie in different folders, so a split by folder instead of by owner would show up
 * as an extra request.
 */
const [own1, own2, bens1, bens2] = [item('ann/in', 1), item('ann/in', 2), item('ben/plans', 1), item('ben/fees', 2)];

/**
 * The address has capitals here and in `ownAddresses`, but the ids and the expected targets are in
 * lower case: owners have to match regardless of case.
 */
const own = { type: 'FMail', placeType: 'FPlaceMailbox', emailAddress: 'Ann@X.org' } as const;
const bens = { type: 'FMail', placeType: 'FPlacePeople', emailAddress: BEN } as const;
/**
 * The order matters, as reads of all folders are expected to list them in this order. `ben/above`
 * can be listed but not read and must not turn up in such a read.
 */
const FOLDERS: OwnedFolder[] = [
  { ...own, id: INBOX },
  { ...own, id: DRAFTS, subType: 'FSubDrafts' },
  { ...own, id: SENT, subType: 'FSubSentItems' },
  { ...bens, id: folder('ben/above'), access: 'FAccessListingOnly' },
  { ...bens, id: PLANS },
  { ...bens, id: FEES },
  { id: PRESS, type: 'FMail', placeType: 'FPlacePublic' },
];

function connect(isLoaded = true) {
  const server = new FakeServer();
  const api = makeApi({ http: server, cookies: { cookie: 'TOKEN_QUORVEL_WEBMAIL=first' } });
  const shown: unknown[] = [];
  api.hooks.serverErrors = (errors) => shown.push(...listErrors(errors).map(({ code }) => code));
  const sessionExpired = vi.fn(() => true);
  api.hooks.sessionExpired = sessionExpired;
  const list = { all: isLoaded ? FOLDERS : [] };
  let arrive = () => {};
  // `loading` is the promise behind `then`, so whoever awaits it finds `list.all` already filled.
  const loading = new Promise<void>((resolve) => (arrive = resolve)).then(() => (list.all = FOLDERS));
  new MultiServer({
    ...api,
    ownAddresses: () => ['Ann@X.org'],
    publicTarget: () => PUBLIC,
    tellAway: (owner) => shown.push(owner),
    // The list is spread anew at each call of `folders()`; an object obtained before the folders
    // arrived keeps its empty `all`.
    folders: () => ({
      ...list,
      getById: (id) => list.all.find((one) => one.id === id),
      isLoaded: () => list.all.length > 0,
      load: () => loading,
    }),
  }).init();
  const targetOf = (request: FakeRequest) => request.headers['Target-User'];
  const sent = () => server.requests.map((request) => [targetOf(request), request.call.params]);
  // Without a request for that owner this falls back to the last one sent, so an answer through
  // `to` does not prove the target; `sent` does.
  const to = (owner: string) => server.requests.findLast((request) => targetOf(request) === owner) ?? server.last;
  return { api, arrive, sent, server, sessionExpired, shown, to };
}

/**
 * A call that goes undivided, with its parameters unchanged, to a single owner.
 */
const whole = (owner: string, method: MethodName, params: object) => [method, params, [[owner, params]]] as const;

// Where several ids compete, the source decides and not the destination: a move from Ben's folder
// to the own inbox goes to Ben. A new note follows its `folderId`, a changed contact its `id`.
// Attachments inside a mail do not count, so `own1` stays with Ann though it carries one of Ben's.
// Repeated folders are sent once, and an id that cannot be parsed goes to the own mailbox. A mail
// created for Ben's folder lands in the own sent mails, or in the drafts if it is not to be sent.
test.each<readonly [MethodName, object, readonly (readonly [string, object])[]]>([
  whole(ANN, 'Folders.get', {}),
  whole(PUBLIC, 'Folders.getPublic', {}),
  whole(BEN, 'Folders.getShared', { mailboxId: 'tavrostorage://mailbox/x.org/ben' }),
  whole(ANN, 'Folders.setSubscriptionList', { folderIds: [PLANS] }),
  whole(ANN, 'Session.setSettings', { settings: { webmail: { sort: [{ folderId: PLANS }] } } }),
  whole(PUBLIC, 'Folders.create', { folders: [{ id: '', parentId: '#public' }] }),
  whole(PUBLIC, 'Folders.create', { folders: [{ id: '', parentId: PRESS }] }),
  whole(BEN, 'Folders.copyAllMessages', { destId: INBOX, sourceId: PLANS }),
  whole(BEN, 'Folders.setPermissions', { permissions: [{ principal: { id: 'eve' } }], folderId: PLANS }),
  whole(BEN, 'Mails.move', { folder: INBOX, ids: [bens1] }),
  whole(BEN, 'Mails.exportAttachments', { attachmentIds: [`${bens1}/0-1`] }),
  whole(BEN, 'Contacts.set', { contacts: [{ folderId: INBOX, id: bens1 }] }),
  whole(ANN, 'Notes.create', { notes: [{ id: bens1, folderId: INBOX }] }),
  whole('eve@x.org', 'Events.getEventUpdates', { ids: [item('eve/unsubscribed', 1)] }),
  [
    'Notes.get',
    { folderIds: [INBOX, PLANS, DRAFTS, INBOX] },
    [
      [ANN, { folderIds: [INBOX, DRAFTS] }],
      [BEN, { folderIds: [PLANS] }],
    ],
  ],
  [
    'Mails.set',
    { mails: [{ id: bens1 }, { attachments: [{ id: `${bens1}/0` }], id: own1 }, { id: bens2 }] },
    [
      [BEN, { mails: [{ id: bens1 }, { id: bens2 }] }],
      [ANN, { mails: [{ attachments: [{ id: `${bens1}/0` }], id: own1 }] }],
    ],
  ],
  [
    'Folders.remove',
    { ids: [PLANS, 'odd', PRESS] },
    [
      [BEN, { ids: [PLANS] }],
      [ANN, { ids: ['odd'] }],
      [PUBLIC, { ids: [PRESS] }],
    ],
  ],
  [
    'Mails.create',
    { mails: [{ send: true, folderId: PLANS }, {}] },
    [[ANN, { mails: [{ send: true, folderId: SENT }, { folderId: DRAFTS }] }]],
  ],
])('%s %j goes to the owners of what it names, within the turn', (method, params, expected) => {
  const { api, sent, server } = connect();
  void api.callMethod(method, params);
  // Nothing is awaited before this, so the requests must have left synchronously.
  expect(sent()).toEqual(expected);
  expect(server.last.headers.From).toBe(ANN);
});

test('an upload goes to the mailbox that it is meant for', () => {
  const { api, sent } = connect();
  for (const targetUser of [BEN, undefined])
    api.ajax.request(uploadRequest(new File([], 'a'), { targetUser }, api.endpoints));
  expect(sent().map(([owner]) => owner)).toEqual([BEN, ANN]);
});

test('a call waits for the folders that it needs, and can be ended meanwhile; the login never waits', async () => {
  const { api, arrive, sent, server } = connect(false);
  void api.Mails.get({ folderIds: [], query: { start: 0, limit: 5 } });
  const removing = api.Mails.remove({ ids: [bens1] });
  void api.Session.login({ userName: 'ann', password: '', application: {} });
  expect(server.methods).toEqual(['Session.login']);
  removing.abort();
  expect((await attempt(removing)).aborted).toBe(true);
  arrive();
  // The login and three parts of the read make four; the removal that was ended meanwhile must not
  // go out.
  await vi.waitFor(() => expect(server.requests).toHaveLength(4));
  expect(sent().slice(1)).toMatchObject([
    [ANN, { folderIds: [INBOX, DRAFTS, SENT] }],
    [BEN, { folderIds: [PLANS, FEES] }],
    [PUBLIC, { folderIds: [PRESS] }],
  ]);
});

test('errors, new ids and records come back at the places of their inputs', async () => {
  const { api, to } = connect();
  const ids = [bens1, own1, bens2, own2];
  const moving = attempt(api.Mails.move({ ids, folder: DRAFTS }));
  // Ann's part holds `own1` and `own2`, which were inputs 1 and 3. Her index 0 therefore comes
  // back as 1, and her index 1 as 3.
  to(ANN).answer({ errors: [{ inputIndex: 0, code: 1002 }], result: [{ inputIndex: 1, id: 'own2' }] });
  to(BEN).answer({ errors: [], result: ['bens1', 'bens2'].map((id, inputIndex) => ({ inputIndex, id })) });
  expect((await moving).result).toEqual({
    errors: [{ inputIndex: 1, code: 1002 }],
    result: [
      { inputIndex: 0, id: 'bens1' },
      { inputIndex: 2, id: 'bens2' },
      { inputIndex: 3, id: 'own2' },
    ],
  });
  const reading = attempt(api.Mails.getById({ ids }));
  // These records have no `inputIndex`, so their order has to come from matching their ids with
  // those asked for; `bens1` is refused and leaves no gap.
  to(BEN).answer({ errors: [{ inputIndex: 0, code: 1002 }], result: [{ id: bens2 }] });
  to(ANN).answer({ result: [{ id: own1 }, { id: own2 }] });
  expect((await reading).result?.result).toEqual([own1, bens2, own2].map((id) => ({ id })));
});

// A failed part is told once for each of its inputs, hence two messages for Ben's two mails. If
// both parts fail, a single message stands for the whole call.
test.each([
  { failing: [BEN], refused: [0, 2], shown: [1000, 1000] },
  { failing: [ANN], refused: [1], shown: [1000] },
  { failing: [ANN, BEN], refused: [0, 1, 2], shown: [1000] },
])('a write whose parts for $failing fail refuses just their inputs', async ({ failing, refused, shown }) => {
  const client = connect();
  const removing = attempt(client.api.Mails.remove({ ids: [bens1, own1, bens2] }));
  for (const owner of [ANN, BEN]) {
    if (failing.includes(owner)) client.to(owner).fail(1000);
    else client.to(owner).answer({ errors: [] });
  }
  expect([...(await removing).refused.keys()]).toEqual(refused);
  expect(client.shown).toEqual(shown);
});

// Reading twice shows the difference: Ben's failure still yields Ann's list and is told at most
// once, while a failure of the own part fails both reads and is told both times.
test.each([
  { failing: BEN, code: 1000, list: [{ id: ANN }], shown: [1000] },
  { failing: BEN, code: -32001, list: [{ id: ANN }], shown: [] },
  { failing: BEN, code: ErrorCodeTimedout, list: [{ id: ANN }], shown: [BEN] },
  { failing: ANN, code: 1000, list: undefined, shown: [1000, 1000] },
])('two reads whose part for $failing fails with $code', async ({ code, failing, list, shown }) => {
  const client = connect();
  for (let reads = 0; reads < 2; reads++) {
    const reading = attempt(client.api.Notes.get({ folderIds: [PLANS, INBOX] }));
    for (const owner of [BEN, ANN]) {
      if (owner === failing) client.to(owner).fail(code);
      else client.to(owner).answer({ list: [{ id: owner }], totalItems: 1 });
    }
    expect((await reading).result?.list).toEqual(list);
  }
  expect(client.shown).toEqual(shown);
  // Even -32001, which calls `sessionExpired` when the own part gets it too, must not end the
  // session when it comes from Ben's part alone.
  expect([client.sessionExpired.mock.calls, client.api.ajax.isSessionExpired]).toEqual([[], false]);
});

test('a server that is away is told of again once it has answered', async () => {
  const { api, shown, to } = connect();
  for (const isAway of [true, false, true]) {
    const reading = attempt(api.Notes.get({ folderIds: [PLANS, INBOX] }));
    if (isAway) to(BEN).fail(ErrorCodeTimedout);
    else to(BEN).answer({ list: [], totalItems: 0 });
    to(ANN).answer({ list: [], totalItems: 0 });
    await reading;
  }
  // The first and the third read tell of Ben; the answer in between resets what has been told.
  expect(shown).toEqual([BEN, BEN]);
});

test('a page of mails is cut from the mails of all servers, in order', async () => {
  const { api, sent, to } = connect();
  const query = {
    fields: ['id'],
    start: 2,
    limit: 2,
    orderBy: [{ columnName: 'receiveDate', direction: 'Desc' as const }],
  };
  // The id is the local hour. In UTC Ben's 23 and 19 are 18 and 14, so the true order is 20, 23,
  // 15, 19, 09, 08; comparing the dates as text would put 23 first.
  const at = (zone: string, ...hours: string[]) =>
    hours.map((hour) => ({ id: hour, receiveDate: `20260301T${hour}0000${zone}` }));
  const answer = () => {
    to(ANN).answer({ list: at('+0000', '20', '15', '09', '08'), totalItems: 30 });
    to(BEN).answer({ list: at('+0500', '23', '19'), totalItems: 2 });
  };
  const page = api.Mails.get({ folderIds: [INBOX, PLANS], query });
  // The page could lie wholly within one server, so each is asked from 0 up to 2 + 2 = 4 mails.
  // `receiveDate` is added to the fields because the merging sorts by it.
  expect(sent()[1]).toMatchObject([BEN, { query: { start: 0, limit: 4, fields: ['id', 'receiveDate'] } }]);
  answer();
  expect((await page).result).toMatchObject({ list: [{ id: '15' }, { id: '19' }], totalItems: 32 });
  const first = api.Mails.getPageWithId({ folderIds: [INBOX, PLANS], query, id: own1 });
  expect(to(ANN).method).toBe('Mails.get');
  answer();
  // The answers do not contain `own1`, so the result is the first page, with `start` 0, instead of
  // the one at 2 that the query names.
  expect((await first).result).toMatchObject({ list: [{ id: '20' }, { id: '23' }], start: 0 });
});

test('a caller can have the own mails before others answer, and a server that hangs is asked once at a time', () => {
  // Just `setTimeout` is faked, and it is restored even if an expectation fails, so that later
  // tests do not hang on a stopped clock.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { api, server, to } = connect();
  const got: unknown[] = [];
  const take = (kind: string) => (response: CallResponse) => got.push([kind, response.decoded?.result]);
  const read = () => {
    const params = { folderIds: [INBOX, PLANS], query: { start: 0, limit: 5 } };
    const jsonData = { jsonrpc: '2.0', id: 1, method: 'Mails.get', params } as const;
    const callback = (_: unknown, _isDone: boolean, response: CallResponse) => take('whole')(response);
    api.ajax.request({ url: '', timeout: 0, headers: {}, jsonData, callback, early: take('early') });
    to(ANN).answer({ list: [{ id: own1 }], totalItems: 1 });
    vi.advanceTimersByTime(5000);
  };
  const early = ['early', { list: [{ id: own1 }], totalItems: 1, start: 0 }];
  read();
  read();
  // The first read has ended without a result by the time the second has its early one. One
  // request to Ben remains open, and his answer completes the second read.
  expect(got).toEqual([early, ['whole', undefined], early]);
  expect(server.requests.filter(({ isOver }) => !isOver)).toHaveLength(1);
  to(BEN).answer({ list: [{ id: bens1 }], totalItems: 1 });
  expect(got.at(-1)).toEqual(['whole', { list: [{ id: own1 }, { id: bens1 }], totalItems: 2, start: 0 }]);
});

test('after a new login only the refused parts go out again, and no own write comes back as news', async () => {
  const { api, sent, server, sessionExpired, to } = connect();
  const writing = attempt(api.Mails.set({ mails: [own1, bens1, item('.public/press', 1)].map((id) => ({ id })) }));
  const done = (watermark: number) => ({ errors: [], result: [{ inputIndex: 0, watermark }] });
  to(PUBLIC).answer(done(7));
  to(ANN).fail(-32001);
  to(BEN).fail(-32001);
  // Two parts were refused, yet the user is asked to log in once.
  expect([sessionExpired.mock.calls.length, api.ajax.isSessionExpired]).toEqual([1, true]);
  api.ajax.setToken('second');
  void api.ajax.resendKeptRequests();
  to(ANN).answer(done(8));
  to(BEN).fail(1000);
  // The first three are the original parts; Ann's and Ben's follow again after the login. The
  // public part had succeeded, and sending it again would repeat the write.
  expect(sent().map(([owner]) => owner)).toEqual([ANN, BEN, PUBLIC, ANN, BEN]);
  expect([...(await writing).refused.keys()]).toEqual([1]);

  const changes = api.Changes.get({ lastSyncKey: {}, timeout: 1 });
  server.last.answer({ list: [7, 8, 9].map((watermark) => ({ watermark })) });
  // Watermarks 7 and 8 came back from the own writes, one before the login and one after it, so
  // just 9 is news.
  expect((await changes).result.list).toEqual([{ watermark: 9 }]);
});

test('to end a split call ends its parts', async () => {
  const { api, server, shown, to } = connect();
  const reading = api.Notes.get({ folderIds: [INBOX, PLANS, PRESS] });
  to(ANN).answer({ list: [] });
  reading.abort();
  expect((await attempt(reading)).aborted).toBe(true);
  // Ann's request was over through her answer, the other two through the abort, and ending a call
  // shows the user no error.
  expect([server.requests.map(({ isOver }) => isOver), shown]).toEqual([[true, true, true], []]);
});
