import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { makeApi } from '../api.ts';
import { FakeServer } from '../calls/FakeServer.ts';
import type { Change } from './Change.ts';
import type { ChangeDistributor } from './ChangeDistributor.ts';
import type { ChangeListener } from './ChangeListeners.ts';

const INBOX = 'tavrostorage://folder/x.org/ann/inbox';
const MAIL = 'tavrostorage://mail/x.org/ann/inbox/1';

let server: FakeServer;
let client: ReturnType<typeof makeApi>;
let feed: ChangeDistributor;
let shown: unknown[];

beforeEach(() => {
  vi.useFakeTimers();
  server = new FakeServer();
  client = makeApi({ http: server, cookies: { cookie: '' } });
  feed = client.changeDistributor;
  shown = [];
  client.hooks.serverErrors = (errors) => shown.push([errors].flat()[0]?.code);
  client.hooks.reportError = () => {};
});
afterEach(() => vi.useRealTimers());

/** Starts the feed, up to its first request. */
function start(longPollTimeout: number): void {
  feed.longPollTimeout = longPollTimeout;
  feed.run();
  server.last.answer({ syncKey: { id: 'key 0' } });
  vi.advanceTimersByTime(longPollTimeout ? 100 : 30_000);
}

const answer = (...list: Change[]) => server.last.answer({ list, syncKey: { id: `key ${server.requests.length}` } });

/** How long until the next request goes out. */
function untilNextRequest(): number {
  const count = server.requests.length;
  const from = Date.now();
  while (vi.getTimerCount() > 0) {
    vi.advanceTimersToNextTimer();
    if (server.requests.length > count) return Date.now() - from;
  }
  return Number.POSITIVE_INFINITY;
}

describe('the server is asked again and again', () => {
  test.each([
    [30, 90_000, 100],
    [0, 120_000, 30_000],
  ])('with a long poll of %i s', (longPollTimeout, timeout, period) => {
    start(longPollTimeout);
    expect(server.last.request.timeout).toBe(timeout);
    expect(server.last.call.params).toEqual({ lastSyncKey: { id: 'key 0' }, timeout: longPollTimeout });
    answer();
    expect(untilNextRequest()).toBe(period);
    expect(server.last.call.params).toMatchObject({ lastSyncKey: { id: 'key 2' } });
  });

  test.each<[string, () => void, number]>([
    ['a failure', () => server.last.fail(-32603), 30_000],
    ['an unreadable answer', () => server.last.end({ responseText: '<' }), 30_000],
    ['an answer whose listener fails', () => answer({ itemType: 'itDelegation' }), 100],
    [
      'a log-out that failed',
      () => {
        const poll = server.last;
        client.Session.logout();
        poll.answer(null);
        server.last.fail(-32603);
      },
      30_000,
    ],
  ])('also after %s', (_, end, period) => {
    feed.setListener({
      id: 'bad',
      onChange: () => {
        throw new Error('bad listener');
      },
    });
    start(30);
    end();
    expect(untilNextRequest()).toBe(period);
  });

  test('not before mails are written', () => {
    let isWriting = true;
    client.apiEvents.on('beforepoll', () => !isWriting);
    start(30);
    expect(feed.getChanges(true)).toBe(true);
    expect(server.methods).toEqual(['Changes.getSyncKey']);
    isWriting = false;
    expect(untilNextRequest()).toBe(100);
  });

  test('for a first key until there is one, and only the first failure is shown', () => {
    feed.run();
    server.last.end({ status: 0 });
    expect(untilNextRequest()).toBe(30_000);
    server.last.end({ status: 0 });
    expect(feed.getChanges(true)).toBe(false);
    expect(untilNextRequest()).toBe(30_000);
    answer();
    expect(untilNextRequest()).toBe(30_000);
    expect(server.last.method).toBe('Changes.get');
    expect(shown).toEqual([-1]);
  });
});

test('an outage is shown at every eleventh failure in a row', () => {
  start(30);
  const failures = (count: number) => {
    for (let index = 0; index < count; index++) {
      server.last.end({ status: 0, timedout: index % 2 === 0 });
      untilNextRequest();
    }
    return shown.splice(0).length;
  };
  expect([failures(10), failures(1), failures(10)]).toEqual([0, 1, 0]);
  answer();
  untilNextRequest();
  expect(failures(10)).toBe(0);
});

test('an expired session lets the feed rest until it is woken after the login', () => {
  start(30);
  client.hooks.sessionExpired = () => true;
  server.last.fail(-32001);
  expect(untilNextRequest()).toBe(Number.POSITIVE_INFINITY);
  feed.abortCurrentRequest();
  client.ajax.resendKeptRequests();
  expect(feed.getChanges(true)).toBe(true);
  answer();
  expect(untilNextRequest()).toBe(100);
  expect(server.methods.filter((method) => method === 'Changes.get')).toHaveLength(3);
});

test.each([
  ['forgotten', [-32602]],
  ['refused twice, whatever it says', [-32603, 0, -32603]],
])('a key that the server has %s is replaced by a fresh one, and who shows something hears of the gap', (_, codes) => {
  const missed = vi.fn();
  feed.setStateListener({ id: 'test', changeTypes: ['changesMissed'], onChange: missed });
  start(30);
  for (const code of codes) {
    expect(server.last.call.params).toMatchObject({ lastSyncKey: { id: 'key 0' } });
    if (code) server.last.fail(code);
    else server.last.end({ status: 0 });
    expect(untilNextRequest()).toBe(30_000);
  }
  expect([server.last.method, shown]).toEqual(['Changes.getSyncKey', codes.slice(0, -1).filter(Boolean)]);
  server.last.answer({ syncKey: { id: 'fresh' } });
  expect(untilNextRequest()).toBe(100);
  expect(server.last.call.params).toMatchObject({ lastSyncKey: { id: 'fresh' } });
  // a server that refuses this one, too, mustn't be asked for all lists at each fresh key
  server.last.fail(-32602);
  untilNextRequest();
  answer();
  untilNextRequest();
  expect(missed).not.toHaveBeenCalled();
  answer();
  expect(missed).toHaveBeenCalledTimes(1);
});

test('a refused key that the server takes again stays, as a fresh one would skip changes', () => {
  start(0);
  server.last.fail(-32602);
  vi.advanceTimersByTime(10_000);
  feed.resume();
  answer();
  expect(untilNextRequest()).toBe(30_000);
  expect([server.last.method, server.last.call.params]).toMatchObject([
    'Changes.get',
    { lastSyncKey: { id: 'key 3' } },
  ]);
});

test('after a lost connection the waiting request is repeated with its key, so that no change is skipped', () => {
  start(30);
  feed.resume();
  expect(server.methods).toEqual(['Changes.getSyncKey', 'Changes.get', 'Changes.get']);
  expect([feed.isBehind, server.last.call.params]).toEqual([true, { lastSyncKey: { id: 'key 0' }, timeout: 0 }]);
});

test('after a failure the feed is behind until the server, asked for an answer at once, has told what has changed', () => {
  start(30);
  expect(feed.isBehind).toBe(false);
  server.last.end({ status: 0 });
  untilNextRequest();
  expect([feed.isBehind, server.last.call.params]).toEqual([true, { lastSyncKey: { id: 'key 0' }, timeout: 0 }]);
  answer();
  untilNextRequest();
  expect([feed.isBehind, server.last.call.params]).toMatchObject([false, { timeout: 30 }]);
});

test('after a sleep the feed is behind before the waiting request has failed', () => {
  expect(feed.isBehind).toBe(false);
  start(30);
  const slept = (seconds: number) => {
    vi.setSystemTime(Date.now() + seconds * 1000);
    return feed.isBehind;
  };
  expect([slept(60), slept(10)]).toEqual([false, true]);
  feed.abortCurrentRequest();
  feed.getChanges(true);
  expect([feed.isBehind, server.last.call.params]).toMatchObject([true, { timeout: 0 }]);
  answer();
  expect(feed.isBehind).toBe(false);
});

test.each<[string, boolean, (end: () => void) => void]>([
  ['that ends with its page was not lost', false, (end) => end()],
  [
    'that is lost after the page has stayed counts',
    true,
    (end) => {
      answer();
      untilNextRequest();
      end();
    },
  ],
])('a connection %s', (_, isBehind, go) => {
  start(30);
  const leave = feed.beginLeaving();
  go(() => server.last.end({ status: 0 }));
  expect(feed.isBehind).toBe(true);
  leave();
  expect(feed.isBehind).toBe(isBehind);
});

test('asking now follows up a waiting request, asking without hurry keeps a distance', () => {
  start(0);
  expect(feed.getChanges(true)).toBe(false);
  answer();
  expect(untilNextRequest()).toBe(1);
  answer();
  expect(feed.getChanges(false)).toBe(false);
  vi.advanceTimersByTime(2000);
  vi.setSystemTime(0); // the machine's clock was put right
  expect(feed.getChanges(false)).toBe(true);
});

test('a tab that gives up its waiting request, or may have one again, goes on with the same key', () => {
  start(30);
  feed.longPollTimeout = 0;
  expect(server.last.call.params).toEqual({ lastSyncKey: { id: 'key 0' }, timeout: 0 });
  answer();
  expect(untilNextRequest()).toBe(30_000);
  feed.longPollTimeout = 30;
  expect(server.last.call.params).toEqual({ lastSyncKey: { id: 'key 3' }, timeout: 30 });
});

describe('a page that leaves is told once', () => {
  test.each<[string, number, () => void, number]>([
    ['when the server has ended the poll', 30, () => server.last.answer(null), 0],
    ['when the server refuses', 30, () => server.last.fail(-32603), 0],
    ['when the server is silent', 30, () => {}, 3000],
    ['at once without a long poll', 0, () => {}, 1],
  ])('%s', (_, longPollTimeout, end, delay) => {
    start(longPollTimeout);
    const callback = vi.fn();
    feed.killRunningRequest(callback);
    end();
    if (delay > 0) {
      vi.advanceTimersByTime(delay - 1);
      expect(callback).not.toHaveBeenCalled();
      vi.advanceTimersByTime(1);
    }
    expect(callback).toHaveBeenCalledTimes(1);
    vi.advanceTimersByTime(10_000);
    expect(callback).toHaveBeenCalledTimes(1);
    expect(shown).toEqual([]);
  });

  test('also after a log-out', () => {
    start(30);
    client.Session.logout();
    const callback = vi.fn();
    feed.killRunningRequest(callback);
    vi.advanceTimersByTime(1);
    expect(callback).toHaveBeenCalledTimes(1);
  });
});

describe('listeners', () => {
  let calls: string[];
  const listen = (listener: Partial<ChangeListener> = {}) => {
    const note = (name: string, changes: Change[], ...rest: unknown[]) =>
      calls.push(`${name} ${changes.map((change) => change.itemId)} ${rest.join(' ')}`.trimEnd());
    feed.setListener({
      id: 'a',
      onChange: (change, local) => note('one', [change], local),
      onChanges: (changes, local) => note('list', changes, local),
      onBlockChanges: (changes, local, held) => note('block', changes, local, ...(held ?? []).map((c) => c.itemId)),
      ...listener,
    });
  };
  const change = (itemId: string, type: Change['type'] = 'chtModified'): Change => ({ itemId, type, parentId: INBOX });

  beforeEach(() => {
    calls = [];
    start(30);
    feed.subscribeFolder(INBOX, 'mail');
  });

  test("hear of the server's changes one by one, then as a list", () => {
    listen();
    answer(change('1'), change('2'));
    expect(calls).toEqual(['one 1 false', 'one 2 false', 'list 1,2 false', 'block 1,2 false']);
  });

  test("hear of the client's own at once, and of a burst as one block", () => {
    listen();
    feed.fireLocalChanges([change('1')]);
    vi.advanceTimersByTime(99);
    feed.fireLocalChanges([change('2')]);
    expect(calls.splice(0)).toEqual(['one 1 true', 'list 1 true', 'one 2 true', 'list 2 true']);
    vi.advanceTimersByTime(99);
    expect(calls).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(calls).toEqual(['block 1,2 true']);
  });

  test('can have all but some types held back', () => {
    listen({ onChange: undefined, async: true, bufferServerChanges: true, directChangeTypes: ['chtNewMail'] });
    answer(change('1'), change('2', 'chtNewMail'));
    expect(calls).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(calls.splice(0)).toEqual(['list 2 false', 'block 2 false']);
    untilNextRequest();
    answer(change('3'));
    feed.fireLocalChanges([change('4')]);
    vi.advanceTimersByTime(1999);
    expect(calls.splice(0)).toEqual(['list  false', 'list  true']);
    vi.advanceTimersByTime(1);
    expect(calls).toEqual(['block 1,3 false']);
  });

  test.each<[string, Partial<ChangeListener>, Change, boolean]>([
    ['folders, whatever else it wants', { itemTypes: ['itNote'] }, { isFolder: true }, true],
    ['no folders when it wants items', { isFolder: false }, { isFolder: true }, false],
    ['no items when it wants folders', { isFolder: true }, change('1'), false],
    ['items of its folders', { folderIds: [INBOX] }, change('1'), true],
    ['no items of others', { folderIds: ['other'] }, change('1'), false],
    ['items that left its folder', { folderIds: ['old'] }, { type: 'chtMoved', origParentId: 'old' }, true],
    ['no other types of change', { changeTypes: ['chtDeleted'] }, change('1'), false],
    ['no other types of items', { itemTypes: ['itNote'] }, { itemType: 'itMail' }, false],
  ])('get %s', (_, filter, announced, isTold) => {
    listen(filter);
    feed.fireLocalChanges([announced]);
    expect(calls.length > 0).toBe(isTold);
  });

  test('keep their place when they are replaced, and hear nothing once removed', () => {
    listen({ async: true });
    feed.setListener({ id: 'b', onChange: () => calls.push('b') });
    feed.setListener({ id: 'a', onChange: () => calls.push('a') });
    feed.fireLocalChanges([change('1')]);
    expect(calls.splice(0)).toEqual(['a', 'b']);
    listen({ async: true });
    feed.fireLocalChanges([change('1')]);
    feed.removeListener('a');
    vi.advanceTimersByTime(100);
    expect(calls).toEqual(['b']);
  });

  test('hear of items only while a group shows their folder', () => {
    listen({ onChanges: undefined, onBlockChanges: undefined });
    const isTold = () => {
      answer(change('1'));
      untilNextRequest();
      return calls.splice(0).length > 0;
    };
    feed.subscribeFolder(INBOX, 'contacts');
    feed.unsubscribeFolder(INBOX, 'mail');
    feed.unsubscribeFolder(INBOX, 'notes');
    expect(isTold()).toBe(true);
    feed.unsubscribeFoldersFromGroup('contacts');
    expect(isTold()).toBe(false);
  });
});

describe('the client announces its own changes', () => {
  const announced = (announce: () => void) => {
    const changes: Change[] = [];
    feed.setListener({ id: 'all', onChange: (change) => changes.push(change) });
    announce();
    return changes;
  };

  test.each([
    [5, true, 4],
    [0, true, 0],
    [5, false, 6],
  ])('of %i unread mails one is read: %j, so there are %i', (before, seen, after) => {
    const setUnreadCount = vi.fn();
    Object.assign(client.hooks, { getUnreadCount: () => before, setUnreadCount });
    expect(announced(() => feed.fireChangeItemReadChange(MAIL, INBOX, seen))).toMatchObject([
      { isFolder: true, type: 'chtModifiedContent', itemId: INBOX, itemType: 'itMail', messageUnread: after },
      { type: 'chtReadFlagChanged', itemId: MAIL, parentId: INBOX, data: { isSeen: seen }, watermark: -1 },
    ]);
    expect(setUnreadCount).toHaveBeenCalledWith(INBOX, after);
  });

  test('the read flag alone in a folder that nobody knows', () => {
    expect(announced(() => feed.fireChangeMarkAsRead(MAIL, INBOX)).map(({ type }) => type)).toEqual([
      'chtReadFlagChanged',
    ]);
  });

  test('items with their folder, their type and what is known of them', () => {
    client.hooks.folderIdByName = (name) => (name === 'Archive' ? 'archive' : undefined);
    expect(announced(() => feed.fireChangeAnswered(MAIL))).toEqual([
      {
        isFolder: false,
        type: 'chtModified',
        itemType: 'itMail',
        itemId: MAIL,
        parentId: INBOX,
        watermark: -1,
        data: { isAnswered: true },
      },
    ]);
    expect(announced(() => feed.fireChangeItemsMoved([MAIL], 'Archive'))).toMatchObject([
      { type: 'chtMoved', parentId: INBOX },
      { type: 'chtModifiedContent', isFolder: true, itemId: 'archive' },
    ]);
  });

  test('also to the window that opened this one, as long as it is there', () => {
    const parent = vi.fn(() => {
      throw new Error('closed');
    });
    const win = {
      opener: null,
      closed: false,
      location: { origin: '' },
      postMessage() {},
      addEventListener() {},
      ParentChangeDistributor: { fireLocalChanges: parent },
    };
    feed = makeApi({ http: server, cookies: { cookie: '' }, window: win }).changeDistributor;
    expect(announced(() => feed.fireChangeItemsDeleted([MAIL]))).toHaveLength(1);
    expect(parent).toHaveBeenCalledTimes(1);
  });
});
