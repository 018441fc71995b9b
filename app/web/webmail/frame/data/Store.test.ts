import { beforeEach, expect, test, vi } from 'vitest';
import type { Fields } from './fields.ts';
import { Model } from './Model.ts';
import type { Operation, OperationCallback, RecordProxy } from './Operation.ts';
import { Store } from './Store.ts';
import type { StoreOptions } from './storeTypes.ts';

interface TaskFields {
  id: string;
  summary: string;
  priority: number;
  isDone: boolean;
}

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
  readonly calls: { operation: Operation<Task>; answer: OperationCallback<Task> }[] = [];

  doRequest(operation: Operation<Task>, answer: OperationCallback<Task> = () => undefined): void {
    const { action, records } = operation;
    if (action !== 'update') for (const record of records) record.sending = true;
    const sent = records.map((record) => [record, record.snapshot()] as const);
    this.calls.push({
      operation,
      answer: () => {
        for (const [record, snapshot] of sent) {
          record.sending = false;
          if (action !== 'destroy' && !operation.failed.includes(record)) record.accept(snapshot);
        }
        answer(operation);
      },
    });
  }

  get actions(): string[] {
    return this.calls.map(({ operation }) => operation.action);
  }

  /** Answers the oldest call. */
  answer(change: (operation: Operation<Task>) => void = () => undefined): void {
    const call = this.calls.shift();
    if (!call) throw new Error('nothing was sent');
    call.operation.successful = true;
    change(call.operation);
    call.answer(call.operation);
  }
}

let proxy: FakeProxy;
beforeEach(() => {
  proxy = new FakeProxy();
});

function taskStore(options: Partial<StoreOptions<Task>> = {}): Store<Task> {
  const store = new Store<Task>({ model: Task, proxy, ...options });
  store.loadData([
    { id: 'a', summary: 'Paint the fence', priority: 2 },
    { id: 'b', summary: 'buy milk', priority: 1 },
    { id: 'c', summary: 'Call Ann', priority: 2 },
  ]);
  return store;
}

const ids = (store: Store<Task>) => store.records.map((record) => record.id).join('');

test('a store loads, sorts, filters, groups and saves', async () => {
  const store = taskStore({ autoSync: true, sorters: [{ property: 'summary', direction: 'asc' }] });
  expect(ids(store)).toBe('bca');
  store.filter('priority', 2);
  expect(ids(store)).toBe('ca');
  expect(store.getById('b')?.get('summary')).toBe('buy milk');
  store.clearFilter();
  store.groupers = [{ property: 'priority' }];
  store.sort();
  expect(store.getGroups().map((group) => [group.name, group.records.length])).toEqual([
    ['1', 1],
    ['2', 2],
  ]);

  const heard = vi.fn();
  store.on('update', (_, task, kind, names) => heard(task.id, kind, names));
  store.getById('b')?.set('summary', 'Buy bread');
  expect(proxy.actions).toEqual(['update']);
  proxy.answer();
  expect(heard.mock.calls).toEqual([
    ['b', 'edit', ['summary']],
    ['b', 'commit', ['summary']],
  ]);
  expect(store.getById('b')?.dirty).toBe(false);
});
