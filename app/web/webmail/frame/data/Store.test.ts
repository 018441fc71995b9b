/*
 * Drives a real Store against an in-memory proxy that holds each request until the test answers
 * it, so the tests alone decide in which order answers arrive. A store call puts an entry into
 * `proxy.calls`; a test then takes the oldest one with `proxy.answer()`, or first splices or
 * reorders the array to make answers overtake each other. What is checked afterwards is the ids
 * that the store shows, the actions still waiting and the dirty state of the records. The proxy is
 * made anew before each test, and `taskStore` fills a store without any request, so tests share no
 * records. Further down, a second model with its own store class covers added fields, events and
 * lookup by id, followed by quick search and deferred loads.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { DeferedLoad } from './DeferedLoad.ts';
import type { Fields } from './fields.ts';
import { Model } from './Model.ts';
import type { Operation, OperationCallback, RecordProxy } from './Operation.ts';
import { QuickSearch } from './QuickSearch.ts';
import { Store } from './Store.ts';
import { findStore } from './storeRegistry.ts';
import type { StoreEvents, StoreOptions } from './storeTypes.ts';

interface TaskFields {
  id: string;
  summary: string;
  priority: number;
  isDone: boolean;
}

/**
 * `isDone` has `persist: false`, so changing it alone must not cause a write; the saving tests
 * rely on that. The defaults matter as well: a task made with only an id has priority 0 and an
 * empty summary.
 */
class Task extends Model<TaskFields> {
  static override readonly fields: Fields<TaskFields> = {
    id: {},
    summary: { defaultValue: '' },
    priority: { defaultValue: 0 },
    isDone: { persist: false, defaultValue: false },
  };
}

/** A server that answers when the test says so. */
class FakeProxy implements RecordProxy<Task> {
  /**
   * Requests sent but not yet answered, oldest first. Tests replace, reverse or splice this array
   * to change the order of the answers.
   */
  calls: { operation: Operation<Task>; answer: OperationCallback<Task> }[] = [];

  /**
   * Keeps to the same contract as ServerProxy: records of a create or destroy are marked as
   * sending until the answer, and what was sent is remembered as a snapshot. The store depends on
   * both, so a simpler fake would let tests pass that fail with the real proxy.
   */
  doRequest(operation: Operation<Task>, answer: OperationCallback<Task> = () => undefined): void {
    const { action, records } = operation;
    // An update leaves the flag alone, just as `ServerProxy.doRequest` does.
    if (action !== 'update') for (const record of records) record.sending = true;
    // Taken when sending, not when answering. If 'one' is sent and the user then types 'two',
    // accepting the snapshot confirms only 'one', and 'two' remains a change to be written.
    const sent = records.map((record) => [record, record.snapshot()] as const);
    this.calls.push({
      operation,
      // Flags and snapshots are dealt with before the store's callback runs, because the store may
      // send the next write from within it and must then see what is still unsaved.
      answer: () => {
        for (const [record, snapshot] of sent) {
          record.sending = false;
          // `operation.failed` is filled by `settle`, so a test that refuses a record has to
          // settle the operation before this runs; `answer` below does so through its `change`
          // argument.
          if (action !== 'destroy' && !operation.failed.includes(record)) record.accept(snapshot);
        }
        answer(operation);
      },
    });
  }

  /**
   * Answered calls have left the array, so this shows only what is still open. An empty list after
   * an answer means that the store sent nothing in response.
   */
  get actions(): string[] {
    return this.calls.map(({ operation }) => operation.action);
  }

  /** Answers the oldest call. */
  answer(change: (operation: Operation<Task>) => void = () => undefined): void {
    // Removed before it is answered, so that a request which the store sends from its callback is
    // not mistaken for this one.
    const call = this.calls.shift();
    if (!call) throw new Error('nothing was sent');
    // Success is the default and is set before `change`, which can therefore still turn it into a
    // failure.
    call.operation.successful = true;
    change(call.operation);
    call.answer(call.operation);
  }
}

let proxy: FakeProxy;
// Runs before the `beforeEach` of a nested group, so the stores made there already get the fresh
// proxy.
beforeEach(() => {
  proxy = new FakeProxy();
});

/**
 * Gives a, b and c with priorities 2, 1 and 2; the equal pair is what makes stable sorting and
 * grouping visible. `options` is spread last and so can override the model and the proxy.
 */
function taskStore(options: Partial<StoreOptions<Task>> = {}): Store<Task> {
  const store = new Store<Task>({ model: Task, proxy, ...options });
  store.loadData([
    { id: 'a', summary: 'Paint the fence', priority: 2 },
    { id: 'b', summary: 'buy milk', priority: 1 },
    { id: 'c', summary: 'Call Ann', priority: 2 },
  ]);
  return store;
}

/**
 * Covers only the records that pass the current filters; hidden ones are reached through
 * `getById`.
 */
const ids = (store: Store<Task>) => store.records.map((record) => record.id).join('');

test('a store loads, sorts, filters, groups and saves', async () => {
  const store = taskStore({ autoSync: true, sorters: [{ property: 'summary', direction: 'asc' }] });
  // The sorters apply to loaded data without a call of `sort`: 'buy milk', 'Call Ann', 'Paint the
  // fence' gives b, c, a, although a comparison by character codes would put the small 'b' last.
  expect(ids(store)).toBe('bca');
  store.filter('priority', 2);
  expect(ids(store)).toBe('ca');
  expect(store.getById('b')?.get('summary')).toBe('buy milk');
  store.clearFilter();
  store.groupers = [{ property: 'priority' }];
  store.sort();
  // Grouping comes before the summary order: b with priority 1 leads, then the two tasks with
  // priority 2.
  expect(store.records.map((task) => store.getGroupString(task)).join('')).toBe('122');

  const heard = vi.fn();
  store.on('update', (_, task, kind, names) => heard(task.id, kind, names));
  // With `autoSync` the change is sent at once, so 'edit' is heard before the answer and 'commit'
  // after it, both naming the changed field.
  store.getById('b')?.set('summary', 'Buy bread');
  expect(proxy.actions).toEqual(['update']);
  proxy.answer();
  expect(heard.mock.calls).toEqual([
    ['b', 'edit', ['summary']],
    ['b', 'commit', ['summary']],
  ]);
  expect(store.getById('b')?.dirty).toBe(false);
});

describe('order and selection of records', () => {
  test('find compares whole values without regard to case', () => {
    const store = taskStore();
    // 'buy' is only a part of 'buy milk' and gives -1. The last search starts at place 1, so it
    // passes over a, which also has priority 2, and finds c at 2.
    expect([store.find('summary', 'BUY MILK'), store.find('summary', 'buy'), store.find('priority', 2, 1)]).toEqual([
      1, -1, 2,
    ]);
    // The fourth argument allows a match within the value, here 'ann' in 'Call Ann'.
    expect(store.findRecord('summary', 'ann', 0, true)?.id).toBe('c');
  });

  test('sorting is stable, and a record inserted at the top stays there until the next one', () => {
    const store = taskStore({ sorters: [{ property: 'priority', direction: 'DESC' }] });
    expect(ids(store)).toBe('acb');
    store.insert(0, new Task({ id: 'd', priority: 1 }));
    // The list is d1 a2 c2 b1 at this point. The new task goes behind the last one of equal
    // priority, c, and is not misled by d, which stands at the top against the order.
    store.addSorted(new Task({ id: 'e', priority: 2 }));
    expect(ids(store)).toBe('daceb');
    store.sort();
    // The three tasks with priority 2 keep their order a, c, e, and d stays before b because it
    // was before it when the sort began.
    expect(ids(store)).toBe('acedb');
    expect(store.records.map((task) => task.index)).toEqual([0, 1, 2, 3, 4]);
  });

  test('texts sort in the order of the language; letter case counts only in capitals', () => {
    const store = taskStore();
    store.loadData(['b', 'É', 'a', 'B', 'z', 'A'].map((summary, n) => ({ id: `${n}`, summary })));
    store.sort({ property: 'summary', direction: 'ASC' });
    // By character codes É would come after z. In the loaded list a already stands before A, and b
    // before B.
    expect(store.records.map((task) => task.get('summary')).join('')).toBe('aAbBÉz');
    // Without this, `loadData` would sort the new list by the sorter still in force, and the
    // loaded order that the next check depends on would be lost.
    store.sorters = [];
    store.loadData(['B', 'b', 'a', 'A'].map((summary, n) => ({ id: `${n}`, summary })));
    store.sort({ property: 'summary', direction: 'desc' });
    // Letters that differ only in case count as equal here and keep their loaded order; a reversed
    // order by case would have given BbAa.
    expect(store.records.map((task) => task.get('summary')).join('')).toBe('BbaA');
  });

  test('hidden records are found, keep their place, and the added ones are shown', () => {
    const store = taskStore();
    const refreshed = vi.fn();
    store.on('refresh', refreshed);
    store.filter([{ id: 'one', property: 'priority', value: { cmp: '>', value: 1 } }]);
    // A filter with a new id joins those already there: the first one leaves a and c, and both
    // together leave c.
    store.filter([{ id: 'two', filterFn: (task) => task.get('summary').includes('Ann') }]);
    expect(ids(store)).toBe('c');
    // This task has priority 0 and an empty summary, so it passes neither filter and is still
    // shown until the filters are applied again.
    store.add(new Task({ id: 'd' }));
    expect(ids(store)).toBe('cd');
    store.removeFilterById('two');
    store.removeFilterById('unknown');
    // Applying the remaining filter hides d, whose priority is not above 1.
    expect(ids(store)).toBe('ac');
    store.clearFilter();
    // The four refreshes are the two `filter` calls, the removal of 'two' and `clearFilter`.
    // Adding a record and removing an unknown filter cause none.
    expect([ids(store), refreshed.mock.calls.length]).toEqual(['abcd', 4]);
  });

  test('one record in two stores tells both', () => {
    const [list, view] = [taskStore(), taskStore()];
    view.removeAll(true);
    const task = list.getAt(1) as Task;
    view.add(task);
    const heard = vi.fn();
    for (const store of [list, view]) store.on('update', (from) => heard(from === list));
    task.set({ summary: 'Both', priority: 9 });
    // Two fields set in one call make one event for each store, not one for each field.
    expect(heard.mock.calls).toEqual([[true], [false]]);
    // `index` still holds the place in the first store after the record has joined the second.
    // Code that needs the place in a certain store has to ask that store with `indexOf`.
    expect([task.index, view.indexOf(task), list.indexOf(task)]).toEqual([1, 0, 1]);
  });
});

describe('loading', () => {
  test('a change of the filters loads page 1', () => {
    const store = taskStore({ remoteFilter: true, pageSize: 50 });
    store.currentPage = 3;
    void store.reload();
    store.filter('folder', 'inbox');
    // Page 3 of 50 starts at (3 - 1) * 50 = 100. The changed filter sends a read of its own that
    // starts at 0, since the old page number means nothing in another result.
    expect(proxy.calls.map(({ operation }) => [operation.start, operation.limit])).toEqual([
      [100, 50],
      [0, 50],
    ]);
  });

  test('may be refused, and the caller hears that; a silent reload asks nobody', async () => {
    const store = taskStore();
    store.on('beforeload', () => false);
    const callback = vi.fn();
    // A refused load still resolves and calls back, marked as aborted, so a caller that waits for
    // it does not hang.
    expect((await store.load({ callback })).aborted).toBe(true);
    expect([callback.mock.calls.length, proxy.actions, store.isLoading()]).toEqual([1, [], false]);
    void store.reload(true);
    expect([proxy.actions, store.isLoading()]).toEqual([['read'], true]);
  });

  test('shows the newest answer, whatever comes after it, and what was created meanwhile', async () => {
    const store = taskStore();
    const loads = vi.fn();
    store.on('load', loads);
    const first = store.load();
    const second = store.load();
    // Takes both reads out of the queue, so that `proxy.answer` further down meets the create.
    const [older, newer] = proxy.calls.splice(0);
    const task = new Task({ summary: 'New' });
    store.add(task);
    void store.sync();
    proxy.answer(() => task.setId('d'));
    for (const [call, id] of [
      [newer, 'b'],
      [older, 'a'],
    ] as const) {
      if (!call) continue;
      call.operation.successful = true;
      call.operation.resultSet = { records: [Task.from({ id })], total: 1 };
      call.answer(call.operation);
    }
    // The answer lists only b. The task created meanwhile is put before it and is counted in the
    // total, which makes 1 + 1 = 2; the older answer changes nothing and fires no 'load'.
    expect([ids(store), store.totalCount, loads.mock.calls.length]).toEqual(['db', 2, 1]);
    expect([(await first).aborted, (await second).successful, store.isLoading()]).toEqual([true, true, false]);
  });

  test('shows nothing of a page that nobody wants any more, also when the next one fails', async () => {
    const store = taskStore({ pageSize: 3 });
    const first = store.loadPage(2);
    void store.loadPage(3);
    const [second, third] = proxy.calls.splice(0);
    // Called directly, not through `proxy.answer`, so `successful` is not set and the read counts
    // as failed.
    third?.answer(third.operation);
    // Page 2 is still unanswered here, but it was given up when page 3 was asked for and no longer
    // counts as loading.
    expect(store.isLoading()).toBe(false);
    if (second) {
      second.operation.successful = true;
      second.operation.resultSet = { records: [new Task({ id: 'x' })], total: 9 };
      second.answer(second.operation);
    }
    expect([ids(store), (await first).aborted]).toEqual(['abc', true]);
  });

  test('happens once for a delayed store', () => {
    vi.useFakeTimers();
    const store = taskStore({ delayedLoad: 2000, autoLoad: true });
    vi.advanceTimersByTime(1999);
    expect(store.isLoading()).toBe(false);
    // Goes well beyond the delay of 2000 ms, so a second read by a repeating timer would show up.
    vi.advanceTimersByTime(5000);
    expect(proxy.actions).toEqual(['read']);
    vi.useRealTimers();
  });

  test('adds a page, and puts records that are there already in their place', () => {
    const store = taskStore();
    // With `true` the records are added to the list. The known b is replaced at its place, and d
    // goes to the end.
    store.loadData([{ id: 'b', summary: 'newer' }, { id: 'd' }], true);
    expect([ids(store), store.getById('b')?.get('summary')]).toEqual(['abcd', 'newer']);
  });

  test('keeps what the user has changed and the server does not know yet', () => {
    const store = taskStore({ autoSync: true });
    store.getById('a')?.set('summary', 'Paint the door');
    store.add(new Task({ summary: 'New' }));
    for (let n = 0; n < 2; n++) {
      proxy.answer((operation) => {
        // The keys given to `settle` are the refused records, so both the update and the create
        // fail here, without an error code.
        operation.settle(new Map(operation.records.map((record) => [record, undefined])));
      });
    }
    store.loadData([{ id: 'a', summary: 'Paint the fence', priority: 5 }]);
    // Merging is done field by field: the unsaved summary stays while priority 5 is taken from the
    // server. The unsaved new task is kept too, but b and c go because the loaded list lacks them.
    expect(store.records.map((task) => [task.get('summary'), task.get('priority'), task.dirty])).toEqual([
      ['New', 0, false],
      ['Paint the door', 5, true],
    ]);
  });
});

describe('saving', () => {
  test('only what is to be sent is written, one write of a record at a time', () => {
    const store = taskStore({ autoSync: true });
    const task = store.getAt(0) as Task;
    task.set('isDone', true);
    expect(proxy.actions).toEqual([]);
    task.set('summary', 'one');
    task.set('summary', 'two');
    task.set('priority', 7);
    // Only 'one' is on its way. The later changes wait, so that two updates of one record cannot
    // overtake each other.
    expect(proxy.actions).toEqual(['update']);
    proxy.answer();
    // The second update gathers all that changed meanwhile; 'one' is the saved value by now, so
    // 'two' still differs from it.
    expect([proxy.actions, task.getChanges()]).toEqual([['update'], { summary: 'two', priority: 7 }]);
    proxy.answer();
    expect([proxy.actions, task.dirty]).toEqual([[], false]);
  });

  test('a record removed while it is being created is deleted as soon as it has an id', () => {
    const store = taskStore({ autoSync: true });
    const task = new Task({ summary: 'Oops' });
    store.add(task);
    store.remove(task);
    // Without an id there is nothing that a destroy could name, so the removal is only remembered.
    expect(proxy.actions).toEqual(['create']);
    proxy.answer(() => task.setId('d'));
    expect(proxy.calls.map(({ operation }) => [operation.action, operation.records])).toEqual([['destroy', [task]]]);
  });

  test('a load between a write and its answer neither doubles a new record nor loses a change', () => {
    const store = taskStore({ autoSync: true });
    const task = new Task({ summary: 'New' });
    store.add(task);
    store.getById('a')?.set('summary', 'Changed');
    void store.load();
    const [create, update, read] = proxy.calls;
    const answer = ['d', 'a', 'b'].map((id) => Task.from({ id, summary: 'as it was' }));
    // Lets the read be answered first, although it was sent last. `flatMap` drops undefined
    // entries, which the types allow for.
    proxy.calls = [read, create, update].flatMap((call) => call ?? []);
    proxy.answer((operation) => {
      operation.resultSet = { records: answer, total: 3 };
    });
    proxy.answer(() => task.setId('d'));
    proxy.answer();
    // The answer already holds the new task under id d, yet it appears once. The change to a
    // survives although its update was unanswered when the list came.
    expect(store.records.map((other) => `${other.id} ${other.get('summary')}`)).toEqual([
      'd New',
      'a Changed',
      'b as it was',
    ]);
  });

  test('a list loaded anew meanwhile waits until the new record has its id', () => {
    const store = taskStore({ autoSync: true });
    const summaries = () => store.records.map((task) => task.get('summary')).join();
    // Answers the oldest call with one record for each name, which serves as both id and summary.
    const load = (...names: string[]) =>
      proxy.answer((operation) => {
        const records = names.map((name) => Task.from({ id: name, summary: name }));
        operation.resultSet = { records, total: names.length };
      });
    void store.load();
    load('a', 'b');
    const task = new Task({ summary: 'new' });
    store.add(task);
    void store.load();
    proxy.calls.reverse();
    load('a', 'new', 'c');
    // The answer has come but is held back: the store cannot tell yet whether the listed 'new' is
    // its own task, so it keeps the old list and still counts as loading.
    expect([summaries(), store.isLoading()]).toEqual(['a,b,new', true]);
    proxy.answer(() => task.setId('new'));
    expect([summaries(), store.isLoading()]).toEqual(['a,new,c', false]);
  });

  test.each<[string, (copy: Task, store: Store<Task>) => void, string[], string[]]>([
    ['edited', (copy) => copy.set('summary', 'Edited'), ['update'], ['d Edited 7']],
    ['removed', (copy, store) => store.remove(copy), ['destroy'], []],
  ])('a new record that came by another way before its answer can be %s there', (_, change, sent, expected) => {
    const store = taskStore({ autoSync: true });
    store.removeAll();
    const task = new Task({ summary: 'New' });
    store.add(task);
    store.loadData([{ id: 'd', summary: 'New' }], true);
    change(store.getById('d') as Task, store);
    task.set('priority', 7);
    const [create, ...others] = proxy.calls;
    // Moves the create to the end, so the write of the copy is answered while the original still
    // has no id.
    proxy.calls = [...others, ...(create ? [create] : [])];
    expect(others.map(({ operation }) => operation.action)).toEqual(sent);
    proxy.answer();
    proxy.answer(() => task.setId('d'));
    // Once the id is known, both objects stand for one record: the summary set on the copy and the
    // priority set on the original end up together, and a removal of the copy also takes the
    // original away.
    expect(store.records.map((one) => `${one.id} ${one.get('summary')} ${one.get('priority')}`)).toEqual(expected);
  });

  test('a page that is added brings nothing back that the user has just changed', () => {
    const store = taskStore({ autoSync: true });
    store.getById('b')?.set('summary', 'Changed');
    store.loadData([{ id: 'b', summary: 'as it was' }, { id: 'd' }], true);
    proxy.answer();
    expect([ids(store), store.getById('b')?.get('summary'), store.getById('b')?.dirty]).toEqual([
      'abcd',
      'Changed',
      false,
    ]);
  });

  test('an answer that is older than a saved change does not undo it', () => {
    const store = taskStore();
    void store.load();
    store.getById('a')?.set('summary', 'Changed');
    void store.sync();
    // The read was sent before the update but is answered after it, so it still carries the old
    // summary.
    proxy.calls.reverse();
    proxy.answer();
    proxy.answer((operation) => {
      operation.resultSet = { records: [Task.from({ id: 'a', summary: 'as it was' })], total: 1 };
    });
    expect(store.getAt(0)?.get('summary')).toBe('Changed');
  });

  test('a failed write waits for the next one, without a try of its own', async () => {
    const store = taskStore({ autoSync: true });
    store.add(new Task({ summary: 'New' }));
    // This error code leads neither to a new try nor to a look at the server; compare the group
    // below, where -1 leads to a read.
    proxy.answer((operation) => operation.settle(new Map([[operation.records[0], { code: 1004 }]])));
    expect(proxy.actions).toEqual([]);
    store.getAt(0)?.set('summary', 'Changed');
    // The next change of another record takes the failed create along.
    expect(proxy.actions).toEqual(['create', 'update']);
  });

  describe('a new record whose answer was lost', () => {
    let store: Store<Task>;
    let task: Task;

    beforeEach(() => {
      store = taskStore({ autoSync: true });
      task = new Task({ summary: 'New', priority: 3 });
      store.add(task);
      // With code -1 it is unknown whether the server has created the task, so the store sends a
      // read to look for it before it writes again. The priority is changed only after that, and
      // so was not part of what was sent.
      proxy.answer((operation) => operation.settle(new Map([[task, { code: -1 }]])));
      task.set('priority', 4);
    });

    // Answers the read that looks for the lost task and returns the write that follows. The first
    // three records have the same values as the lost task, but their ids were known before, so
    // none of them may be taken for it.
    const look = async (...found: object[]) => {
      const before = ['a', 'b', 'c'].map((id) => ({ id, summary: 'New', priority: 3 }));
      proxy.answer((operation) => {
        const records = [...before, ...found].map((raw) => Task.from(raw));
        operation.resultSet = { records, total: records.length };
      });
      await Promise.resolve();
      // The store continues asynchronously after the answer, so the next request has to be waited
      // for.
      await vi.waitFor(() => expect(proxy.calls).toHaveLength(1));
      return proxy.calls.map(({ operation: { action, records } }) => [action, records[0]?.getChanges()]);
    };

    test('is not sent again when the server holds it, but for what was changed since', async () => {
      expect(proxy.actions).toEqual(['read']);
      // The match is made with the values as they were sent, priority 3, and not with the present
      // 4; the difference is then written as an update.
      expect(await look({ id: 'd', summary: 'New', priority: 3 })).toEqual([['update', { priority: 4 }]]);
      expect([task.id, task.phantom, store.getCount()]).toEqual(['d', false, 4]);
    });

    test('is one with the record that another load has brought meanwhile', async () => {
      store.loadData([{ id: 'd', summary: 'New', priority: 3 }], true);
      await look({ id: 'd', summary: 'New', priority: 3 });
      // The priorities of a, b and c stay as they were although the answer gave 3 for each: this
      // read serves the search and does not refresh the list.
      expect(store.records.map((one) => `${one.id}${one.get('priority')}`)).toEqual(['a2', 'b1', 'c2', 'd4']);
    });

    test('is sent when the server holds only others', async () => {
      expect((await look({ id: 'd', summary: 'Other', priority: 3 }))[0]?.[0]).toBe('create');
    });

    test('waits while nobody can say it', async () => {
      // Sends no second read but waits for the one under way, as the empty list of actions below
      // shows.
      const saving = store.sync();
      proxy.answer((operation) => {
        operation.successful = false;
      });
      expect([await saving, proxy.actions, task.phantom]).toEqual([false, [], true]);
    });

    test('is known at once when a load brings it', () => {
      void store.load();
      // Drops the read that looks for the task without an answer, so that only the ordinary load
      // can settle the matter.
      proxy.calls.shift();
      proxy.answer((operation) => {
        operation.resultSet = { records: [Task.from({ id: 'd', summary: 'New', priority: 3 })], total: 1 };
      });
      expect(store.records.map((one) => [one.id, one.get('priority'), one.dirty])).toEqual([['d', 4, true]]);
    });
  });

  test('a removal that failed comes back to its place, also after the same list was loaded anew', () => {
    const store = taskStore({ autoSync: true });
    const load = (...listed: string[]) => {
      void store.load();
      // Puts the read before the waiting destroy, so the list arrives while the removal is still
      // open.
      proxy.calls.reverse();
      proxy.answer((operation) => {
        operation.resultSet = { records: listed.map((id) => Task.from({ id })), total: listed.length };
      });
    };
    load('a', 'b', 'c');
    const task = store.getAt(1) as Task;
    store.remove(task);
    load('a', 'c', 'd');
    proxy.answer((operation) => operation.settle(new Map([[task, { code: -1 }]])));
    // b returns between a and c, its neighbours from before, and no further read is needed.
    expect([ids(store), proxy.actions]).toEqual(['abcd', []]);
  });

  test('a removal that failed after the list was loaded anew asks the server what belongs there', () => {
    const store = taskStore({ autoSync: true });
    const task = store.getAt(0) as Task;
    store.remove(task);
    store.loadData([{ id: 'x' }]);
    proxy.answer((operation) => operation.settle(new Map([[task, { code: 1004 }]])));
    // The new list has none of the old neighbours, so the store does not put the record back by
    // itself.
    expect([ids(store), proxy.actions]).toEqual(['x', ['read']]);
  });

  test('a move writes nothing, and nothing goes when a listener refuses', async () => {
    const store = taskStore({ autoSync: true });
    // The second argument marks the removal as a move, so no destroy is sent for these records.
    store.remove(store.getRange(0, 1), true);
    store.on('beforesync', () => false);
    store.removeAll();
    store.add(new Task());
    expect([proxy.actions, await store.sync()]).toEqual([[], false]);
  });
});

interface ChoreFields extends TaskFields {
  room: string;
}

class Chore extends Model<ChoreFields> {
  /**
   * The fields are spread from `Task.fields` because `Chore` extends `Model` directly and would
   * not inherit them.
   */
  static override readonly fields: Fields<ChoreFields> = { ...Task.fields, room: { defaultValue: 'kitchen' } };
}

interface ChoreEvents extends StoreEvents<Chore> {
  alldone: [rooms: string[]];
}

class ChoreStore extends Store<Chore> {
  /**
   * `declare` narrows the type only and creates no property at run time, so nothing set by the
   * base class is overwritten.
   */
  declare readonly events: ChoreEvents;

  constructor() {
    super({ model: Chore, storeId: 'test.Chores' });
  }

  finish(): void {
    // The set keeps the order in which each room first occurs.
    this.fire('alldone', [...new Set(this.records.map((chore) => chore.get('room')))]);
  }
}

/**
 * Merges the id into the global interface, which ties 'test.Chores' to its store class for the
 * compiler; the entry itself is made at run time through `storeId`.
 */
declare global {
  interface StoreIds {
    'test.Chores': ChoreStore;
  }
}

test('a module adds fields and events, and finds its store by the id until it ends', () => {
  const made = new ChoreStore();
  const store = findStore('test.Chores');
  const heard = vi.fn();
  store?.on('alldone', (rooms) => heard(rooms.join()));
  store?.loadData([{ id: '1' }, { id: '2', room: 'bath' }]);
  store?.finish();
  expect(heard).toHaveBeenCalledWith('kitchen,bath');
  // The second store was given no id, so ending a store must also work without one.
  const lists: Store[] = [made, taskStore()];
  for (const list of lists) list.destroy();
  expect(findStore('test.Chores')).toBeUndefined();
});

describe('quick search', () => {
  const search = new QuickSearch<Task>([
    { name: 'summary' },
    { name: 'priority', getParams: (n: number) => [`p${n}`, 'Smíth'] },
  ]);

  // Each word has to be found, but not in the same field: 'smith' fits all three tasks despite the
  // accent, and 'p2' narrows them to a and c. 'milk' and 'ann' occur in different tasks, so
  // together they find none. Parts of words are enough, as 'FEN' shows.
  test.each([
    ['  paint   FEN ', 'a'],
    ['smith p2', 'ac'],
    ['milk ann', ''],
    [' ', ''],
  ])('for "%s" finds "%s"', (text, found) => {
    const store = taskStore();
    search.searchText = text;
    store.filter(search.filter);
    expect(ids(store)).toBe(found);
    // The search filter carries this fixed id, by which it can be removed without touching others.
    store.removeFilterById('quicksearch');
    expect(ids(store)).toBe('abc');
  });
});

test('load requests that come before the data are answered in their order when it is there', async () => {
  const store = taskStore();
  const loads = new DeferedLoad(store);
  const answered: number[] = [];
  // The first callback adds 3, the number of records in the store, and the second adds 2, so the
  // result shows the order of the calls.
  void loads.loadDefered({ callback: (records) => answered.push(records.length) });
  void loads.loadDefered({ callback: () => answered.push(2) });
  const loaded = loads.onLoaded();
  expect(answered).toEqual([]);
  // Sets off the waiting callbacks and settles the promise, which gives the records of the store.
  loads.onAfterLoad();
  expect([answered, await loaded]).toEqual([[3, 2], store.records]);
});
