/*
 * Drives a `Store` with its `ServerProxy` against a started server over HTTP, instead of mocking
 * the answers. One server, one login and one folder id serve the whole run, while the server's
 * data is reset after each test. A test fills the folder through `withDrafts`, works on the store
 * it gets back, and compares with `onServer`, which reads through a second, fresh store. So
 * unsaved changes in the store under test can't pass for what the server holds.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { PASSWORD } from '../../../../../server/data/people.ts';
import { type RunningServer, startServer } from '../../../../../server/start.ts';
import { side } from '../../../../../server/testClient.ts';
import { makeApi } from '../../api/api.ts';
import { fetchHttp } from '../../api/calls/fetchHttp.ts';
import type * as api from '../../api/catalogue/types.ts';
import type { Fields } from './fields.ts';
import { Model } from './Model.ts';
import type { FieldMapping, RpcMethods } from './proxyTypes.ts';
import { ServerProxy } from './ServerProxy.ts';
import { Store } from './Store.ts';

interface DraftFields {
  id: string;
  folderId?: string;
  subject: string;
  isFlagged: boolean;
  displayableParts?: api.Mail['displayableParts'];
}

class Draft extends Model<DraftFields> {
  static override readonly fields: Fields<DraftFields> = {
    id: {},
    folderId: {},
    subject: { defaultValue: '' },
    isFlagged: { defaultValue: false },
    displayableParts: {},
  };
}

class DraftProxy extends ServerProxy<Draft> {
  protected override readonly rpcMethods: RpcMethods = {
    read: 'Mails.get',
    create: { method: 'Mails.create', list: true, dataParam: 'mails' },
    update: { method: 'Mails.set', dataParam: 'mails' },
    destroy: { method: 'Mails.remove', dataParam: 'ids' },
  };
  protected override readonly fields = ['id', 'folderId', 'subject', 'isFlagged'];
  /**
   * The function takes no account of the record, so each created draft is sent with the same
   * single text part.
   */
  protected override readonly fieldMapping: FieldMapping = {
    outputCreate: { displayableParts: () => [{ contentType: 'ctTextPlain', content: 'Text' }] },
  };
}

let server: RunningServer;
let client: ReturnType<typeof makeApi>;
let folderId: string;
const shown = vi.fn();

beforeAll(async () => {
  server = await startServer({ now: Date.parse('2026-03-04T10:00:00Z') });
  client = makeApi({ http: fetchHttp, hostName: server.origin, cookies: { cookie: '' } });
  // The failure test counts the calls of this hook, one for each write that fails.
  client.hooks.serverErrors = shown;
  client.hooks.reportError = () => {};
  const application = { vendor: 'Test', name: 'Test' };
  const { result } = await client.Session.login({ userName: 'anna.berg', password: PASSWORD, application });
  // The folder request below belongs to the session, so the token has to be set before it.
  client.ajax.setToken(result.token);
  const folders = await client.Folders.get();
  folderId = folders.result.list.find((folder) => folder.subType === 'FSubDrafts')?.id ?? '';
});
afterAll(() => server.stop());
afterEach(async () => {
  // The counts of calls must begin at zero in each test, as the mock is shared.
  shown.mockClear();
  await side(server, 'reset');
});

/** The drafts of the folder whose subject holds "Test", as somebody sees them who opens it now. */
function openDrafts(): Store<Draft> {
  // With two records on a page, three drafts already need a second page. The server filters and
  // sorts, so paging applies to the filtered and sorted whole.
  return new Store<Draft>({
    model: Draft,
    proxy: new DraftProxy(Draft, client),
    pageSize: 2,
    remoteFilter: true,
    remoteSort: true,
    sorters: [{ property: 'subject', direction: 'asc' }],
    filters: [
      { property: 'folderIds', value: [folderId] },
      { property: 'QUICKSEARCH', value: { cmp: '~', value: 'Test' } },
    ],
  });
}

async function onServer(): Promise<string[]> {
  const store = openDrafts();
  // -1 asks for all records; with the page size of two a third draft would be missing from the
  // answer.
  store.pageSize = -1;
  await store.load();
  return subjects(store);
}

const subjects = (store: Store<Draft>) => store.records.map((draft) => draft.get('subject'));

async function withDrafts(...names: string[]): Promise<Store<Draft>> {
  const store = openDrafts();
  store.add(names.map((subject) => new Draft({ folderId, subject })));
  expect(await store.sync()).toBe(true);
  // Sync alone would leave the records as they were added. Loading replaces them by the first page
  // in the server's order: b, c, a becomes a, b.
  await store.load();
  return store;
}

test('a list pages, sorts, filters, adds, changes and removes', async () => {
  const store = await withDrafts('Test b', 'Test c', 'Test a');
  expect([subjects(store), store.totalCount]).toEqual([['Test a', 'Test b'], 3]);
  await store.loadPage(2);
  // `index` counts through all pages from zero: one full page of two lies before this record, so
  // its index is 2 although its place in the store is 0.
  expect([subjects(store), store.getAt(0)?.index]).toEqual([['Test c'], 2]);

  store.getAt(0)?.set('subject', 'Test d');
  await store.sync();
  expect(await onServer()).toEqual(['Test a', 'Test b', 'Test d']);

  // The store holds just the second page, so this removes one draft and leaves the two of the
  // first page.
  store.remove(store.getRange());
  await store.sync();
  expect(await onServer()).toEqual(['Test a', 'Test b']);
});

test.each([
  { kind: 'error', code: 1004 },
  { kind: 'partial', indexes: [0], code: 1003 },
  { kind: 'drop' },
  { kind: 'badJson' },
  { kind: 'noResult' },
])('after the failure $kind the list shows what the server holds, and the change is still there', async (fault) => {
  const store = await withDrafts('Test a', 'Test b');
  // One sync sends three writes here: a creation, a change and a removal. Three faults hit them
  // all and are then used up, so the read in `onServer` succeeds.
  await side(server, 'fault', { ...fault, times: 3 });
  store.getAt(0)?.set('subject', 'Test changed');
  const created = new Draft({ folderId, subject: 'Test new' });
  store.add(created);
  store.remove(store.getAt(1) ?? []);
  expect(await store.sync()).toBe(false);
  expect(shown).toHaveBeenCalledTimes(3);
  // The refused removal puts "Test b" back in its old place, between the changed and the new
  // draft.
  expect(subjects(store)).toEqual(['Test changed', 'Test b', 'Test new']);
  expect(await onServer()).toEqual(['Test a', 'Test b']);

  // Nothing is edited in between: the change and the creation go out again by themselves. The
  // removal doesn't, as "Test b" is still on the server afterwards.
  expect(await store.sync()).toBe(true);
  expect(await onServer()).toEqual(['Test b', 'Test changed', 'Test new']);
});

test('a new record whose answer was lost stands on the server once after the next write', async () => {
  const store = await withDrafts('Test a');
  store.add(new Draft({ folderId, subject: 'Test new' }));
  // The server carries out the creation but its answer doesn't arrive, so the store can't know the
  // new id. The match keeps the fault away from other methods.
  await side(server, 'fault', { kind: 'lost', match: { method: 'Mails.create' } });
  expect(await store.sync()).toBe(false);
  // Changing another record gives the next sync something else to write. A creation simply sent
  // again would show up as a second "Test new" below.
  store.getAt(0)?.set('isFlagged', true);
  expect(await store.sync()).toBe(true);
  expect(await onServer()).toEqual(['Test a', 'Test new']);
});
