/*
 * Runs a follower, its store and a proxy against a fake server, to see how the list changes with
 * notices, reads and failed writes. Notices arrive as answers to the poll `Changes.get`; the
 * follower then reads the ids with `Notes.getById`, and the store merges what comes back. Requests
 * stay open until a test answers them, so the order of the answers in a test is the order of
 * events it is about. Before each test the followed folder `f` is loaded with the items a, b and
 * c.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { makeApi } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import type * as api from '../../api/catalogue/types.ts';
import { ChangeFollower } from './ChangeFollower.ts';
import type { Fields } from './fields.ts';
import { Model } from './Model.ts';
import type { RpcMethods } from './proxyTypes.ts';
import { ServerProxy } from './ServerProxy.ts';
import { Store } from './Store.ts';

interface ItemFields {
  id: string;
  /**
   * The follower drops an item that was read from a folder it doesn't follow, but lets one without
   * this field pass.
   */
  folderId?: string;
  text?: string;
  color?: string;
}

class Item extends Model<ItemFields> {
  static override readonly fields: Fields<ItemFields> = { id: {}, folderId: {}, text: {}, color: {} };
}

class ItemProxy extends ServerProxy<Item> {
  protected override readonly rpcMethods: RpcMethods = {
    read: 'Notes.get',
    readOne: { method: 'Notes.getById', list: true, idParamName: 'ids' },
    create: { method: 'Notes.create', list: true, dataParam: 'notes' },
    update: { method: 'Notes.set', dataParam: 'notes' },
    destroy: { method: 'Notes.remove', dataParam: 'ids' },
  };
}

let server: FakeServer;
let client: ReturnType<typeof makeApi>;
let store: Store<Item>;
let follower: ChangeFollower<Item>;
let a: Item;
/**
 * Collects the errors that reach the client's hook, so that a test can tell whether a failure
 * stayed quiet.
 */
const shown = vi.fn();

/**
 * The text defaults to the id, and the store sorts by text, so the loaded items stand in the order
 * of their ids.
 */
const item = (id: string, text = id, folderId = 'f') => ({ id, folderId, text });
const texts = () => store.records.map((record) => record.get('text'));
const open = (method: string) => server.requests.filter((request) => request.method === method && !request.isOver);
/**
 * Even 0 ms is useful: it lets promises that are already settled run their next steps.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

async function answer(method: string, result: object): Promise<void> {
  // Without this check the `?.` below would silently skip an answer to a request that was never
  // sent.
  expect(open(method), method).not.toEqual([]);
  open(method)[0]?.answer(result);
  await pass();
}

async function notice(...changes: api.Change[]): Promise<void> {
  // By then the feed must have a poll open, or `answer` fails.
  await pass(3000);
  const list = changes.map((change) => ({ itemType: 'itNote', parentId: 'f', ...change }));
  await answer('Changes.get', { list, syncKey: {} });
}

beforeEach(async () => {
  vi.useFakeTimers();
  shown.mockClear();
  server = new FakeServer().on('Changes.getSyncKey', () => ({ syncKey: {} }));
  client = makeApi({ http: server, cookies: { cookie: '' } });
  client.hooks.serverErrors = shown;
  client.changeDistributor.longPollTimeout = 60;
  client.changeDistributor.run();
  const proxy = new ItemProxy(Item, client);
  store = new Store({ model: Item, proxy, undoRefused: true, sorters: [{ property: 'text' }] });
  follower = new ChangeFollower(store, { id: 'test', itemType: 'itNote', feed: client.changeDistributor });
  follower.follow(['f']);
  void store.load();
  await answer('Notes.get', { list: [item('a'), item('b'), item('c')] });
  a = store.records[0];
});
afterEach(() => vi.useRealTimers());

describe('change notices', () => {
  test('what left goes, what came or changed is read in one request, and a missing item fails no other', async () => {
    const added = vi.fn();
    store.on('add', added);
    // b leaves, and its new id b2 isn't read because `other` isn't followed. d comes in from
    // there, so it is read, while its old id d0 matches nothing in the store.
    await notice(
      { type: 'chtModified', itemId: 'a' },
      { type: 'chtMoved', itemId: 'b2', parentId: 'other', origId: 'b', origParentId: 'f' },
      { type: 'chtDeleted', itemId: 'c' },
      { type: 'chtMoved', itemId: 'd', origId: 'd0', origParentId: 'other' },
      { type: 'chtCreated', itemId: 'e' },
    );
    expect([texts(), server.last.call.params]).toEqual([['a'], { ids: ['a', 'd', 'e'] }]);
    // Index 2 is e, the third of the ids asked for. The answers for a and d count all the same,
    // though they come in another order.
    await answer('Notes.getById', { result: [item('d'), item('a', 'z')], errors: [{ inputIndex: 2, code: 1002 }] });
    // The known record is updated in place, so references to it stay valid, and its new text z
    // moves it behind d.
    expect([texts(), store.getById('a') === a, a.dirty]).toEqual([['d', 'z'], true, false]);
    expect([added.mock.calls, shown.mock.calls, open('Notes.remove')]).toEqual([[], [], []]);
  });

  test.each<[string, () => unknown]>([
    ['the item was deleted', () => notice({ type: 'chtDeleted', itemId: 'd' })],
    ['another folder was opened', () => follower.follow(['other'])],
  ])('a late answer adds nothing when %s meanwhile', async (_, meanwhile) => {
    await notice({ type: 'chtCreated', itemId: 'd' });
    await meanwhile();
    // Both events have taken d out of the set of wanted ids that the running read checks its
    // answer against.
    await answer('Notes.getById', { result: [item('d')] });
    expect(texts()).toEqual(['a', 'b', 'c']);
  });

  test('a write that crosses the read wins, and the item is read once more', async () => {
    await notice({ type: 'chtModified', itemId: 'a' });
    // The read is already under way, so its answer still carries the old text.
    a.set('text', 'a mine');
    void store.save([a]);
    await answer('Notes.getById', { result: [{ ...item('a'), color: 'Red' }] });
    expect(a.get('text')).toBe('a mine');
    await answer('Notes.set', { result: [] });
    // The second read follows once the write is done, and brings the colour that the first answer
    // couldn't deliver.
    await answer('Notes.getById', { result: [{ ...item('a', 'a mine'), color: 'Red' }] });
    expect([a.getData(), a.dirty]).toEqual([{ ...item('a', 'a mine'), color: 'Red' }, false]);
  });

  test('notices that come during a load count after its older answer', async () => {
    void store.reload();
    // While the load runs, b is remembered as gone and the read of d is held back. The load's
    // answer still lists b, so b is taken out once more, and then d is read.
    await notice({ type: 'chtDeleted', itemId: 'b' }, { type: 'chtCreated', itemId: 'd' });
    await answer('Notes.get', { list: [item('a'), item('b'), item('c')] });
    await answer('Notes.getById', { result: [item('d')] });
    expect(texts()).toEqual(['a', 'c', 'd']);
  });

  test('a read that failed is repeated, unless it would fail forever; missed notices reload the list', async () => {
    await notice({ type: 'chtCreated', itemId: 'd' });
    // A lost connection and code 2001 both count as passing, so the id is asked for again after
    // the retry delay of 10 seconds.
    open('Notes.getById')[0]?.end({ status: 0 });
    await pass(10_000);
    open('Notes.getById')[0]?.fail(2001);
    await pass(10_000);
    await answer('Notes.getById', { result: [item('d')] });
    expect(texts()).toEqual(['a', 'b', 'c', 'd']);
    await notice({ type: 'chtModified', itemId: 'd' });
    // Code 1004 would come back each time. A minute, six times the delay, shows that no further
    // read goes out.
    open('Notes.getById')[0]?.fail(1004);
    await pass(60_000);
    expect(open('Notes.getById')).toEqual([]);
    client.changeDistributor.fireStateChangeEvent({ isStateChange: true, type: 'changesMissed', data: {} });
    await answer('Notes.get', { list: [item('x')] });
    expect(texts()).toEqual(['x']);
  });

  test('of local notices only a move counts', () => {
    client.changeDistributor.fireChangeItemsDeleted(['a']);
    // A local move notice has the old id in `itemId`, so b leaves but isn't read, although the
    // target is `f`. The deletion of a is ignored because `followsLocalChanges` isn't set.
    client.changeDistributor.fireLocalChanges([{ type: 'chtMoved', itemType: 'itNote', itemId: 'b', parentId: 'f' }]);
    expect(texts()).toEqual(['a', 'c']);
  });
});

describe('undoing refused writes', () => {
  test('a refused change and creation are undone, and not sent again', async () => {
    const created = new Item({ text: 'new' });
    store.add(created);
    a.set('text', 'z');
    store.sort();
    const saved = store.save([a, created]);
    for (const method of ['Notes.set', 'Notes.create']) open(method)[0]?.fail(1004);
    expect([await saved, texts(), await store.sync()]).toEqual([false, ['a', 'b', 'c'], true]);
    // One change and one creation: the later `sync` found nothing left to send.
    expect(server.methods.filter((method) => /set|create/.test(method))).toHaveLength(2);
  });

  test('a change made during a refused write goes out after it, and each save hears its own outcome', async () => {
    a.set('text', 'z');
    const first = store.save([a]);
    a.set('color', 'Red');
    const second = store.save([a]);
    // The second save waits while a write of the same record is on its way.
    expect(open('Notes.set')).toHaveLength(1);
    server.last.fail(1004);
    // The refused text has been taken back by now, so the colour goes out alone.
    expect(server.last.call.params).toEqual({ notes: [{ id: 'a', color: 'Red' }] });
    await answer('Notes.set', { result: [] });
    expect([await first, await second, a.get('text')]).toEqual([false, true, 'a']);
  });

  test('after an uncertain change the list is loaded anew; an uncertain creation is looked for, not doubled', async () => {
    const created = new Item({ text: 'new' });
    store.add(created);
    a.set('text', 'z');
    const saved = store.save([a, created]);
    // Status 0 leaves open whether the server carried out the writes, so neither can simply be
    // undone or repeated.
    for (const method of ['Notes.create', 'Notes.set']) open(method)[0]?.end({ status: 0 });
    await answer('Notes.get', { list: [item('a', 'z')] });
    // The list shows that the change got through. The new item isn't in it, but stays in the store
    // for another attempt.
    expect([await saved, texts()]).toEqual([false, ['new', 'z']]);
    const again = store.save([created]);
    // Saving again first asks for the list. There n has the same text, so the record takes over
    // that id and no second creation is sent.
    await answer('Notes.get', { list: [item('a', 'z'), item('n', 'new')] });
    expect([await again, created.id, open('Notes.create')]).toEqual([true, 'n', []]);
  });
});
