/*
 * Drives `ServerProxy` through stores, records and bare operations against a `FakeServer` that
 * answers only when a test tells it to. A test starts a read or write, checks the parameters that
 * were sent, answers the request by hand, and then looks at the records, the callbacks and the
 * notices. `server`, `client` and `proxy` are module variables that are made anew before each
 * test, and `Mail` reaches the current proxy through its static getter. A promise of a load or
 * save is therefore kept first and awaited only after the answer, since awaiting it earlier would
 * wait for an answer that is still to be given.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { setFaultSink } from '../../../ui/faults.ts';
import { makeApi } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import type { Fields } from './fields.ts';
import { Model } from './Model.ts';
import type { Plain } from './mapping.ts';
import { Operation, type OperationOptions } from './Operation.ts';
import type { FieldMapping, RpcMethods } from './proxyTypes.ts';
import { ServerProxy } from './ServerProxy.ts';
import { Store } from './Store.ts';
import type { StoreOptions } from './storeTypes.ts';

interface MailFields {
  id: string;
  subject: string;
  to: string[];
  size?: number;
  isSeen: boolean;
  parts: string[];
  css?: string;
  isMarked: boolean;
  newId?: string;
}

class Mail extends Model<MailFields> {
  static override readonly fields: Fields<MailFields> = {
    id: {},
    subject: { defaultValue: '', toDisplay: true },
    to: { defaultValue: [], deconvert: (to: string[]) => to.map((address) => ({ address })) },
    size: {},
    isSeen: { defaultValue: true },
    parts: { defaultValue: [] },
    css: { persist: false },
    isMarked: { persist: false, defaultValue: false },
    newId: { persist: false },
  };

  // a new one for each test
  static override get proxy(): MailProxy {
    // Read at each access. A static field would be evaluated with the class, before `proxy` is
    // initialised, and would throw.
    return proxy;
  }
}

class MailProxy extends ServerProxy<Mail> {
  protected override readonly rpcMethods: RpcMethods = {
    read: 'Mails.get',
    readOne: { method: 'Mails.getById', list: true, idParamName: 'ids' },
    create: { method: 'Mails.create', list: true, dataParam: 'mails' },
    update: { method: 'Mails.set', dataParam: 'mails' },
    destroy: { method: 'Mails.remove', dataParam: 'ids' },
  };
  /**
   * A change of `css` has to reach the server as `parts`: with `'b{}'` the update carries
   * `['<style>b{}</style>']` and no `css`.
   */
  protected override readonly fieldMapping: FieldMapping = {
    input: {
      size: (size: number | undefined) => {
        // Lets a test make the mapping itself fail, by answering with a text as the size.
        if (typeof size === 'string') throw new TypeError('no number');
        // An absent size stays `undefined` instead of becoming `NaN`, and 0 stays 0; 2 becomes
        // 2048.
        return size && size * 1024;
      },
    },
    // the parts that are sent depend on a field of the client
    output: { 'parts#1': 'css', 'parts#2': (css: string | undefined) => [`<style>${css}</style>`], css: undefined },
  };
  override defaultParams: Plain = {};
  /**
   * Off here, so that reads don't displace each other except in the test that turns it on.
   */
  override abortPreviousReadRequestOnRead = false;
  override alwaysSent: string[] = [];
}

let server: FakeServer;
let client: ReturnType<typeof makeApi>;
let proxy: MailProxy;
/**
 * Both mocks outlive a test, so their calls are cleared before each one; otherwise the exact
 * counts below would add up.
 */
const exception = vi.fn();
const shown = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  exception.mockClear();
  shown.mockClear();
  server = new FakeServer();
  client = makeApi({ http: server, cookies: { cookie: '' } });
  client.connection.hooks.serverErrors = shown;
  proxy = new MailProxy(Mail, client);
  // Keeps the subjects as they are when the event fires, because the operation and its records can
  // still change afterwards.
  proxy.on('exception', (_, response, operation) =>
    exception(
      operation.action,
      operation.records.map((mail) => mail.get('subject')),
      response.request.options,
    ),
  );
});
afterEach(() => void vi.useRealTimers());

const mailStore = (options: Partial<StoreOptions<Mail>> = {}) => new Store<Mail>({ model: Mail, proxy, ...options });
const sent = () => server.last.call.params;

/** A store that shows the given mails as they came from the server. */
function loadedStore(mails: object[], options: Partial<StoreOptions<Mail>> = {}): Store<Mail> {
  // The load sends its request before it returns, so `server.last` is that request, and the answer
  // has filled the store by the time the store is handed out.
  const store = mailStore(options);
  void store.load();
  server.last.answer({ list: mails, totalItems: mails.length });
  return store;
}

describe('a list read', () => {
  test('sends page, filters and sorters, and gives mapped records', async () => {
    // Each kind of filter goes its own way: a plain value becomes a parameter of its own, one with
    // `cmp` becomes a condition of the query, and a `filterFn` isn't sent but applied to the
    // loaded records.
    const store = mailStore({
      pageSize: 50,
      remoteFilter: true,
      remoteSort: true,
      sorters: [{ property: 'receiveDate', direction: 'DESC' }],
      filters: [
        { property: 'folderIds', value: ['inbox'] },
        { property: 'FULLTEXT', value: { cmp: '~', value: 'lunch' } },
        { filterFn: (mail) => mail.get('subject') !== 'hidden' },
      ],
    });
    const loading = store.loadPage(2);
    expect(server.last.method).toBe('Mails.get');
    expect(sent()).toEqual({
      folderIds: ['inbox'],
      query: {
        start: 50,
        limit: 50,
        conditions: [{ fieldName: 'FULLTEXT', comparator: 'Like', value: 'lunch' }],
        orderBy: [{ columnName: 'receiveDate', direction: 'Desc', caseSensitive: true }],
      },
    });
    server.last.answer({
      list: [
        { id: 'm1', subject: 'Lunch', size: 2 },
        { id: 'm2', subject: 'hidden' },
      ],
      totalItems: 52,
    });
    expect((await loading).successful).toBe(true);
    expect(store.getAt(0)?.getData()).toMatchObject({ subject: 'Lunch', size: 2048, isSeen: true });
    // Page 2 of 50 starts at 50, which is also the index of its first record. The local filter
    // hides `m2`, so one record is left, while the total stays the 52 of the server.
    expect([store.getCount(), store.totalCount, store.getAt(0)?.index]).toEqual([1, 52, 50]);
  });

  // Each row gives a name, the default parameters of the proxy, the store's options and the
  // parameters expected. Defaults win over what the store asks for: `'query.limit': 10` reaches
  // into the query and replaces the page size of 50, and an undefined `query` drops it whole. A
  // page size of -1 is passed on as the limit, with start 0. An unknown sign loses only the
  // comparator, not the condition.
  test.each<[string, Plain, Partial<StoreOptions<Mail>>, object]>([
    ['nothing', {}, {}, {}],
    ['a fixed limit', { 'query.limit': 10 }, { pageSize: 50 }, { query: { start: 0, limit: 10 } }],
    ['no query', { query: undefined }, { pageSize: 50 }, {}],
    ['all', {}, { pageSize: -1 }, { query: { start: 0, limit: -1 } }],
    [
      'an unknown sign, and an order without regard to case',
      {},
      {
        filters: [{ property: 'a', value: { cmp: '?', value: 1 } }],
        remoteSort: true,
        sorters: [{ property: 'b', direction: 'desc' }],
      },
      {
        query: {
          conditions: [{ fieldName: 'a', value: 1 }],
          orderBy: [{ columnName: 'b', direction: 'Desc', caseSensitive: false }],
        },
      },
    ],
  ])('asks for %s', (_, defaultParams, options, params) => {
    proxy.defaultParams = defaultParams;
    void mailStore(options).load();
    // `toEqual` takes a member that is `undefined` for an absent one.
    expect(sent()).toEqual(params);
  });

  test('takes the place of the one before it, but not of the read of one mail', async () => {
    proxy.abortPreviousReadRequestOnRead = true;
    const store = mailStore();
    const loads = vi.fn();
    store.on('load', loads);
    const ended: string[] = [];
    // Only `first` gets an `abort`, so the test shows both ways in which a displaced read can end.
    const ends = (name: string, abort?: () => void): OperationOptions & { callback(): void } => ({
      callback: () => ended.push(name),
      abort,
    });
    void store.load(ends('first', () => ended.push('aborted')));
    void store.load(ends('second'));
    const one = new Operation<Mail>('read', [], { id: 'm9' });
    proxy.doRequest(one, () => ended.push('one'));
    expect(sent()).toEqual({ ids: ['m9'] });
    void store.load(ends('third'));
    const answer = { list: [{ id: 'm1' }], totalItems: 1 };
    // The requests are numbered as sent: 0 first, 1 second, 2 the single mail, 3 third. The newest
    // is answered before the older ones, so that late answers could do harm if they were let
    // through.
    server.requests[3]?.answer(answer);
    server.requests[0]?.answer({ list: [], totalItems: 0 });
    server.requests[1]?.fail(1000);
    server.requests[2]?.answer({ result: [{ id: 'm9', subject: 'One', size: 1 }] });
    // A displaced read ends when its own answer comes: `first` through `abort` in place of its
    // callback, `second` through its callback, as it has no `abort`.
    expect(ended).toEqual(['third', 'aborted', 'second', 'one']);
    expect(one.resultSet?.records[0]?.getData()).toMatchObject({ subject: 'One', size: 1024 });
    // The late empty list of `first` neither empties the store nor fires `load` again, and the
    // error of `second` is not shown to anybody.
    expect([store.getCount(), loads.mock.calls.length, store.isLoading()]).toEqual([1, 1, false]);
    expect([exception, shown].map((heard) => heard.mock.calls.length)).toEqual([0, 0]);
  });
});

describe('every request ends once', () => {
  // The number is how many notices one such end causes. A request that was given up causes none,
  // yet its callback and promise still have to end.
  const fail: [string, () => void, number][] = [
    ['an error of the server', () => server.last.fail(1004), 1],
    ['no connection', () => server.last.end({ status: 0 }), 1],
    ['an unreadable answer', () => server.last.end({ responseText: '{' }), 1],
    ['an aborted request', () => server.last.end({ status: -1 }), 0],
  ];
  test.each(fail)('after %s', async (_, end, notices) => {
    vi.stubGlobal('reportError', vi.fn());
    const store = loadedStore([{ id: 'm1', subject: 'Old' }]);
    const callback = vi.fn();
    const loading = store.load({ callback });
    end();
    expect((await loading).successful).toBe(false);
    expect(callback).toHaveBeenCalledTimes(1);

    const mail = store.getAt(0);
    mail?.set('subject', 'New');
    const saving = mail?.save();
    // `server.last` is now the request of the save, so the same end is played a second time; hence
    // twice the notices below.
    end();
    expect((await saving)?.successful).toBe(false);
    // A failed save keeps the change and leaves the record dirty, so that it can be saved again.
    expect([mail?.get('subject'), mail?.dirty]).toEqual(['New', true]);
    expect([exception, shown].map((heard) => heard.mock.calls.length)).toEqual([2 * notices, 2 * notices]);
    vi.unstubAllGlobals();
  });

  test('when a mapping fails on the answer', async () => {
    const reported = vi.fn();
    setFaultSink(reported);
    const loading = mailStore().load();
    // The text as size makes the input mapping throw. The load must still resolve, as
    // unsuccessful, and the fault is reported once besides the usual notices.
    server.last.answer({ list: [{ id: 'm1', size: 'broken' }] });
    expect((await loading).successful).toBe(false);
    expect([reported, exception, shown].map((heard) => heard.mock.calls.length)).toEqual([1, 1, 1]);
    // The sink is shared by the whole module and would otherwise stay in place for later tests.
    setFaultSink(undefined);
  });

  test('in an expired session, and when the answer names no new ids', async () => {
    const mail = new Mail({ subject: 'New' });
    // The executor runs at once, so the request has been sent when the next statement answers it.
    const creating = new Promise<Operation<Mail>>((resolve) => {
      proxy.doRequest(new Operation<Mail>('create', [mail]), resolve);
    });
    server.last.answer({});
    expect((await creating).successful).toBe(false);
    // Without an id from the server the record remains a new one, and `sending` is released so
    // that it can be sent again.
    expect([mail.phantom, mail.sending]).toEqual([true, false]);
    expect(shown).toHaveBeenCalledWith(expect.objectContaining({ message: 'Server error.' }));

    client.ajax.isSessionExpired = true;
    const loading = mailStore().load();
    // Nobody answers this load; it ends by itself once timers and promises have run.
    await vi.runAllTimersAsync();
    expect((await loading).successful).toBe(false);
    // One for the creation above and one for this load.
    expect(exception).toHaveBeenCalledTimes(2);
  });
});

describe('a write', () => {
  test('creates with whole records, and updates with what the user changed and what is computed from it', async () => {
    const mail = new Mail({ subject: 'Hi', to: ['ann@x.org'], css: 'p{}' });
    void mail.save();
    const parts = ['<style>p{}</style>'];
    // Defaults go along in a creation, as `isSeen` shows, though nobody set them.
    expect(sent()).toEqual({ mails: [{ subject: 'Hi', to: [{ address: 'ann@x.org' }], isSeen: true, parts }] });
    server.last.answer({ result: [{ inputIndex: 0, id: 'm1' }] });
    expect([mail.id, mail.phantom, mail.dirty]).toEqual(['m1', false, false]);

    mail.set({ subject: 'Hello', isMarked: true });
    void mail.save();
    // `isMarked` was changed too but isn't persistent, so only the id and the subject go out.
    expect([server.last.method, sent()]).toEqual(['Mails.set', { mails: [{ id: 'm1', subject: 'Hello' }] }]);
    server.last.answer({ result: [{ inputIndex: 0, id: 'm2' }] });
    // An id in the answer to an update lands in `newId`; the record keeps `m1`, under which the
    // next update is sent.
    expect([mail.get('newId'), mail.dirty]).toEqual(['m2', false]);

    proxy.alwaysSent = ['isSeen'];
    mail.set('css', 'b{}');
    void mail.save();
    // `isSeen` is there only because of `alwaysSent`, and `parts` because `css` changed.
    expect(sent()).toEqual({ mails: [{ id: 'm1', isSeen: true, parts: ['<style>b{}</style>'] }] });
  });

  test('sends a record whole that was made of values of the client', () => {
    // Having an id doesn't make its values count as known to the server, so the untouched defaults
    // are sent as well.
    void new Mail({ id: 'm1', subject: 'Draft' }).save();
    expect(sent()).toMatchObject({ mails: [{ id: 'm1', subject: 'Draft', to: [], isSeen: true }] });
  });

  test('that is refused in part is done for the others, and shown for the refused', async () => {
    const store = loadedStore([]);
    const mails = ['one', 'two', 'three'].map((subject) => new Mail({ subject }));
    store.add(mails);
    const saving = store.sync();
    const errors = [{ inputIndex: 1, code: 1003 }];
    // `inputIndex` points into the list that was sent, so the ids go to `one` and `three` and the
    // error to `two`, whatever the order of the answer.
    server.last.answer({
      result: [
        { inputIndex: 0, id: 'm1' },
        { inputIndex: 2, id: 'm3' },
      ],
      errors,
    });
    // A single refusal makes the whole `sync` report false, although two mails were created.
    expect(await saving).toBe(false);
    expect(mails.map((mail) => [mail.phantom, mail.sending])).toEqual([
      [false, false],
      [true, false],
      [false, false],
    ]);
    expect(exception).toHaveBeenCalledExactlyOnceWith(
      'create',
      ['two'],
      expect.objectContaining({ records: [mails[1]] }),
    );
    expect(shown).toHaveBeenCalledExactlyOnceWith(errors);

    void store.sync();
    // `toMatchObject` also compares the length of arrays, so this proves that the accepted mails
    // aren't created twice.
    expect(sent()).toMatchObject({ mails: [{ subject: 'two' }] });
  });

  test('that deletes hides the mail from reads for two minutes, and gives back what the server kept', async () => {
    const mails = ['a', 'b', 'c', 'd'].map((id) => ({ id, subject: id }));
    const store = loadedStore(mails);
    const ids = () => store.records.map((mail) => mail.id).join('');
    store.remove(store.getRange(0, 2));
    void store.sync();
    expect(sent()).toEqual({ ids: ['a', 'b', 'c'] });
    server.last.answer({
      errors: [
        { inputIndex: 1, code: 1004 },
        { inputIndex: 2, code: 1002 },
      ],
    });
    // `b`, refused with 1004, returns to its place before `d`. `c` stays away although it has an
    // error too: 1002 is treated like a successful removal. Nothing is left to be removed by a
    // later `sync`.
    expect([ids(), store.getRemovedRecords()]).toEqual(['bd', []]);

    const load = async () => {
      const loading = store.load();
      server.last.answer({ list: mails, totalItems: 4 });
      await loading;
      return ids();
    };
    // The server still lists all four, but `a` and `c` are held back.
    expect(await load()).toBe('bd');
    // One millisecond past the two minutes; the fake clock moves without waiting.
    vi.advanceTimersByTime(120_001);
    expect(await load()).toBe('abcd');
  });
});
