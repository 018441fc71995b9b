/*
 * Drives a `MailStore` against a running test server and checks the rows, totals and requests that
 * result when mails leave, arrive, are searched for or are sorted. One user and one server serve
 * the whole run, while each test gets a new store with pages of ten mails. A test usually opens a
 * folder whose mails have numbers as subjects, lets something happen through the store or behind
 * its back, and moves a fake clock on until the list has settled. Then it compares the numbers
 * shown with the calls sent since the folder was opened. Pending writes sit in the shared
 * `mailWrites`, so they must not outlast a test.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { side } from '../../../../../server/testClient.ts';
import { attempt, Session } from '../../api/api.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import type { MailModel } from './MailModel.ts';
import { MailStore } from './MailStore.ts';
import { mailWrites } from './MailWrites.ts';
import { MailUser } from './testMails.ts';

let anna: MailUser;
let mails: MailStore;
/**
 * Set by `open`, not by `beforeEach`: a test that skips `open` would still see the folder of an
 * earlier one.
 */
let folder: Folder;

beforeAll(async () => {
  anna = await MailUser.start();
});
afterAll(() => anna.server.stop());
// Only the two timeout functions are faked, so dates and intervals stay real. The array `told` is
// emptied in place because the user object keeps hold of it. The page size of 10 is what the
// expected numbers in the tests are built on.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  anna.told.length = 0;
  mails = new MailStore();
  mails.pageSize = 10;
});
// The order matters: writes still waiting are pushed out while the store exists and the fake clock
// is in place. `mailWrites` is one object for all tests, so anything left in it would turn up in
// the next one.
afterEach(() => {
  mailWrites.enforceSend();
  mails.destroy();
  vi.useRealTimers();
});

/**
 * Subjects are texts such as '002' and become numbers here, so '002' shows as 2 and '000' as 0.
 * The total comes second and may differ from what the rows suggest while something is on its way.
 */
const shown = () => [mails.records.map((mail) => Number(mail.get('subject'))), mails.totalCount];
/**
 * Both ends are included: `numbers(16, 23)` gives eight values.
 */
const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, place) => from + place);
const names = async (...methods: string[]) => (await anna.sent(...methods)).map(([method]) => method);

/** A folder of `count` mails, sorted by their numbers. */
async function open(count: number, page = 1, marks = {}): Promise<void> {
  // The mails get ascending numbers as subjects, so page 2 of 35 mails shows 11 to 20. `marks`
  // sets fields of the new mails, such as `isSeen`.
  folder = await anna.folderOf(count, marks);
  await mails.setFolder(folder, { property: 'subject', direction: 'Asc' });
  if (page > 1) await mails.loadPage(page);
  // Calls made up to here do not count in `anna.sent`, so a test sees just the requests that its
  // own steps cause.
  await anna.mark();
}

/** Lets timers run and answers come until something holds. */
async function pass(condition: () => unknown): Promise<void> {
  // Store timers run on the fake clock but answers of the server need real time, so neither is
  // enough alone. Each try moves the fake clock by 20 ms with the async variant, which lets
  // promises settle in between, and then asks again, for at most 5 real seconds.
  await vi.waitUntil(
    async () => {
      await vi.advanceTimersByTimeAsync(20);
      return condition();
    },
    { interval: 1, timeout: 5000 },
  );
}

/** Others bring mails to the top of the list. */
async function arrive(count: number): Promise<void> {
  // '000' sorts before '001', which puts the new mails at the top of the ascending list and pushes
  // the others down.
  const content = { subject: '000', displayableParts: [{ contentType: 'ctTextPlain', content: 'Text' }] };
  await someoneElse('Mails.create', { mails: Array(count).fill({ ...content, folderId: folder.id }) });
  await mails.followOthers();
}

async function someoneElseRemoves(gone: readonly MailModel[]): Promise<void> {
  // The server loses the mails first and the store is told afterwards, as with a deletion that the
  // user did not make in this window.
  await someoneElse('Mails.remove', { ids: gone.map(({ id }) => id) });
  mails.takeOut(gone);
}

/** Removals wait on their way to the server. */
function holdRemovals() {
  // The real `fetch` is kept before the spy replaces it; otherwise the mock would call itself
  // without end.
  const { fetch } = globalThis;
  let go = () => {};
  const way = new Promise<void>((resolve) => (go = resolve));
  const removal = {
    isSent: false,
    // The spy goes first, so later removals are no longer held, and then the waiting one is let
    // through.
    reachServer: () => {
      slow.mockRestore();
      go();
    },
  };
  const slow = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, options) => {
    // Requests to a `/test/` address pass even if their body names `Mails.remove`, so a test can
    // still act on the server while the store's own removal is held.
    if (!String(address).includes('/test/') && String(options?.body).includes('"Mails.remove"')) {
      // Set when the store sends, which is before the server learns of the removal. Tests use this
      // gap to change the list in between.
      removal.isSent = true;
      await way;
    }
    return fetch(address, options);
  });
  return removal;
}

/**
 * Acts for the same user but past the store, which therefore does not know of the change until it
 * is told or reads again.
 */
const someoneElse = (method: string, params: object) => side(anna.server, 'as', { user: 'anna.berg', method, params });

describe('mails that leave', () => {
  test('make room at once, and the page is filled up before the server hears of them', async () => {
    await open(35, 2);
    // Page 2 holds 11 to 20, so places 2 and 3 are mails 13 and 14. After they have gone, place 2
    // is mail 15, which the second call removes. That leaves seven rows and a total of 32.
    const first = mails.remove(mails.getRange(2, 3));
    await vi.advanceTimersByTimeAsync(400);
    const second = mails.remove(mails.getRange(2, 2));
    expect(shown()).toEqual([[11, 12, 16, 17, 18, 19, 20], 32]);
    await vi.advanceTimersByTimeAsync(400);
    // 400 ms after the second removal nothing has been sent yet, neither the read nor the write.
    expect(await names('Mails.get', 'Mails.remove')).toEqual([]);
    await pass(() => mails.getCount() === 10);
    // An empty array means that no mail came back.
    expect(await Promise.all([first, second])).toEqual([[], []]);
    expect(shown()).toEqual([[11, 12, ...numbers(16, 23)], 32]);
    const calls = await anna.sent('Mails.get', 'Mails.remove');
    expect(calls.map(([method]) => method)).toEqual(['Mails.get', 'Mails.remove']);
    // three rows are missing, and the one before them shows whether they are the right ones
    expect(calls[0]?.[1].query).toMatchObject({ start: 19, limit: 4 });
  });

  test('the page is filled up in time for those who delete without a pause', async () => {
    await open(60);
    const gone: Promise<unknown>[] = [];
    let fewest = 10;
    // Twenty mails go one by one, 150 ms apart. Ten rows would be used up halfway, so the page
    // must be refilled while deletions continue; `fewest` records the lowest number of rows seen.
    for (let step = 0; step < 20; step++) {
      gone.push(mails.remove(mails.getRange(0, 0)));
      fewest = Math.min(fewest, mails.getCount());
      await vi.advanceTimersByTimeAsync(150);
      // The clock stands still here so that an answer under way can arrive, however slow the real
      // server is.
      await vi.waitUntil(() => !mails.isLoading(), { interval: 1 });
    }
    expect(fewest).toBeGreaterThan(0);
    await pass(() => mails.getCount() === 10);
    await Promise.all(gone);
    expect(shown()).toEqual([numbers(21, 30), 40]);
  });

  // A read is expected only where rows are missing that exist elsewhere. Page 3 of 25 holds 21 to
  // 25: when two go, nothing follows that could fill it, but when all five go, page 2 has to be
  // fetched. With four mails in total and all of them gone, there is nothing left to ask for.
  test.each([
    ['the last page loses some', 25, 3, 2, [numbers(23, 25), 23], ['Mails.remove']],
    ['the last page loses all', 25, 3, 5, [numbers(11, 20), 20], ['Mails.get', 'Mails.remove']],
    ['the only page loses all', 4, 1, 4, [[], 0], ['Mails.remove']],
    ['the first page loses all', 35, 1, 10, [numbers(11, 20), 25], ['Mails.get', 'Mails.remove']],
  ])('%s', async (_, count, page, leaving, expected, calls) => {
    await open(count, page);
    const gone = mails.remove(mails.getRange(0, leaving - 1));
    await pass(() => JSON.stringify(shown()) === JSON.stringify(expected));
    await gone;
    expect(await names('Mails.get', 'Mails.remove')).toEqual(calls);
  });

  test('go at once when another page is wanted', async () => {
    await open(35);
    const gone = mails.remove(mails.getRange(0, 0));
    // Turning the page does not wait for the fill-up: the removal is sent first, so the read of
    // page 2 comes after it, the reverse of the order when the user stays.
    await mails.loadPage(2);
    await gone;
    expect(await names('Mails.get', 'Mails.remove')).toEqual(['Mails.remove', 'Mails.get']);
  });

  // Going back from page 2 removes 13 and 14 and shows 1 to 10. Going on from page 1 removes 3 and
  // 4, so the first ten are 1, 2 and 5 to 12, and page 2 runs from 13 to 22. Both end at 33 mails.
  test.each([
    ['the previous', 2, 1, [numbers(1, 10), 33]],
    ['the next', 1, 2, [numbers(13, 22), 33]],
  ])(
    'are not counted in the end, and the list stays at %s page, though the server removes them only after it has listed that',
    async (_, from, to, expected) => {
      await open(35, from);
      const removal = holdRemovals();
      const gone = mails.remove(mails.getRange(2, 3));
      await pass(() => removal.isSent);
      await mails.loadPage(to);
      // A selected mail must not make the list jump to another page once the held removal gets
      // through.
      mails.updateSelectedItem(mails.getAt(0)?.id);
      removal.reachServer();
      await gone;
      expect([shown(), mails.currentPage]).toEqual([expected, to]);
    },
  );

  test('hide nobody from those who go on before the page is filled up', async () => {
    await open(60);
    const gone = mails.remove(mails.getRange(0, 2));
    await mails.loadPage(2);
    expect(await gone).toEqual([]);
    await pass(() => !mails.isLoading());
    // With 1 to 3 gone, page 2 would start at 14, and 11 to 13 would have slipped to page 1
    // unseen. They are shown in addition, which makes 13 rows, and `rowsBefore` counts those
    // three.
    expect([shown(), mails.currentPage, mails.rowsBefore]).toEqual([[numbers(11, 23), 57], 2, 3]);

    // the longer page is filled up, too
    const more = mails.remove(mails.getRange(0, 1));
    await pass(() => mails.getCount() === 13);
    await more;
    expect(shown()).toEqual([numbers(13, 25), 55]);
    await mails.loadPage(3);
    // Five mails have gone, so place 20 of the remaining list is mail 26. It follows directly on
    // 25, the last one shown, and no extra rows are needed.
    expect([shown(), mails.rowsBefore]).toEqual([[numbers(26, 35), 55], 0]);
  });

  test('leave a page that has more than its own mails until all of them have gone', async () => {
    await open(14);
    const gone = [mails.remove(mails.getRange(0, 2))];
    await mails.loadPage(2);
    await Promise.all(gone);
    await pass(() => !mails.isLoading());
    // Eleven mails are left, so page 2 proper has just mail 14; 11 to 13 are the rows kept before
    // it.
    expect(shown()).toEqual([numbers(11, 14), 11]);
    gone.push(mails.remove(mails.getRange(0, 2)));
    await pass(() => !mailWrites.hasOperations());
    // Eight mails would fit on one page, yet the list stays on page 2 as long as mail 14 is there.
    // Its removal then leads back to page 1 with 4 to 10.
    expect([shown(), mails.currentPage]).toEqual([[[14], 8], 2]);
    gone.push(mails.remove(mails.getRange(0, 0)));
    await pass(() => mails.getCount() === 7);
    await Promise.all(gone);
    expect([shown(), mails.currentPage, mails.rowsBefore]).toEqual([[numbers(4, 10), 7], 1, 0]);
  });

  test('for several folders take one request each', async () => {
    await open(35);
    const other = await anna.folderOf(0);
    // Moves to the same folder are joined even with another target between them: two mails and a
    // later one make a single request for three.
    const moves = [
      mails.moveToFolder(mails.getRange(0, 1), other.id),
      mails.moveToFolder(mails.getRange(0, 0), anna.folder('FSubInbox').id),
      mails.moveToFolder(mails.getRange(0, 0), other.id),
    ];
    await pass(() => mails.getCount() === 10);
    await Promise.all(moves);
    const sent = await anna.sent('Mails.move');
    expect(sent.map(([, { folder: target, ids }]) => [target, (ids as []).length])).toEqual([
      [other.id, 3],
      [anna.folder('FSubInbox').id, 1],
    ]);
  });

  // 0 stands for a run without a fault. Unread mails cause a `Mails.set` ahead of the
  // `Mails.move`, and a failed mark does not stop the move. The user hears of 4000 but not of
  // 1002.
  test.each([0, 1002, 4000])(
    'unread to the trash wait for the answer to their marks, whatever it is (%i)',
    async (code) => {
      await open(3, 1, { isSeen: false });
      if (code) await anna.fault({ kind: 'error', code, match: { method: 'Mails.set' } });
      const moved = mails.moveToFolder(mails.getRange(0, 1), anna.folder('FSubDeletedItems').id);
      await pass(() => !mailWrites.hasOperations());
      expect(await moved).toEqual([]);
      expect(await names('Mails.set', 'Mails.move')).toEqual(['Mails.set', 'Mails.move']);
      expect(anna.told).toEqual(code === 4000 ? [4000] : []);
    },
  );

  test('stay away while their marks are still on the way and the list is read again', async () => {
    await open(25, 1, { isSeen: false });
    void mails.moveToFolder(mails.getRange(0, 2), anna.folder('FSubDeletedItems').id);
    // The server still lists 1 to 3, since their move has not been sent. `filterDeletedItems` in
    // `MailProxy` drops them from the answer, which leaves seven rows until the page is filled up.
    await mails.reload(true);
    expect(shown()).toEqual([numbers(4, 10), 22]);
    await pass(() => mails.getCount() === 10);
    expect(shown()).toEqual([numbers(4, 13), 22]);
  });

  // The deeds are functions because the table is built before `beforeEach` has made a store.
  test.each([
    ['move', 'Mails.move', () => mails.moveToFolder(mails.getRange(1, 2), anna.folder('FSubInbox').id)],
    ['removal', 'Mails.remove', () => mails.remove(mails.getRange(1, 2))],
  ])('come back when the server refuses the %s, and only those', async (_, method, leave) => {
    await open(15, 2);
    const [, second, third] = mails.records;
    mails.updateSelectedItem(second?.id);
    // Index 1 is the second mail of the request, here 13: mail 12 goes and 13 is refused. The
    // promise yields the refused ones, and 13 returns as the same record to its old place.
    await anna.fault({ kind: 'partial', indexes: [1], code: 2001, match: { method } });
    expect(await leave()).toEqual([third]);
    expect(shown()).toEqual([[11, 13, 14, 15], 14]);
    expect([mails.getAt(1), third?.folderId, anna.told]).toEqual([third, folder.id, [2001]]);
    expect(mails.records).not.toContain(second);
  });

  test('come back to the page that shows, also when its new last mail is selected', async () => {
    await open(15);
    await anna.fault({ kind: 'error', code: 2001, match: { method: 'Mails.remove' } });
    const removal = holdRemovals();
    const removed = mails.remove(mails.getRange(0, 0));
    await pass(() => removal.isSent);
    // After the fill-up the page shows 2 to 11, so place 9 is mail 11. When mail 1 returns, 11
    // would belong to page 2; instead of following it there, the list keeps eleven rows on page 1.
    const selected = mails.getRange(9, 9);
    mails.selected = () => selected;
    mails.updateSelectedItem(selected[0]?.id);
    removal.reachServer();
    await removed;
    expect([shown(), mails.currentPage]).toEqual([[numbers(1, 11), 15], 1]);
  });

  test('come back when another client has deleted the folder to which they were to go', async () => {
    await open(3);
    const [mail] = mails.records;
    // Nothing moves the fake clock while this is awaited, so the move has to go out without
    // waiting for a timer.
    expect(await mails.moveToFolder([mail], `${folder.id}-gone`)).toEqual([mail]);
    expect([shown(), anna.told]).toEqual([[[1, 2, 3], 3], [1002]]);
  });

  test('elsewhere leave nothing to be written, and the page is filled up from the first missing row', async () => {
    await open(35);
    const gone = mails.getRange(3, 4);
    await someoneElse('Mails.remove', { ids: gone.map(({ id }) => id) });
    const own = mails.remove(mails.getRange(0, 0));
    mails.takeOut(gone);
    // The total drops by one for the own removal. The two taken out are subtracted when the next
    // answer brings the server's count: 35, then 34, then 32.
    expect(shown()).toEqual([[2, 3, ...numbers(6, 10)], 34]);
    await pass(() => mails.getCount() === 10);
    await own;
    expect(shown()).toEqual([[2, 3, ...numbers(6, 13)], 32]);
    expect(await names('Mails.move', 'Mails.remove')).toEqual(['Mails.remove']);
  });
});

// The total starts from 33, as two of 35 mails are being deleted, and changes by what the deed
// adds or removes. `reads` counts the list requests from the deed on.
test.each<[string, deed: () => unknown, total: number, reads: number]>([
  ['a mail arrives', () => arrive(1), 34, 2],
  ['the next one is deleted', () => void mails.remove(mails.getRange(0, 0)), 32, 1],
  ['others delete one', () => someoneElseRemoves(mails.getRange(4, 4)), 32, 2],
  ['the page is turned', () => mails.loadPage(2), 33, 2],
  ['another list of the same mails is opened', () => mails.quicksearch(false, '0'), 33, 2],
  [
    'mails arrive above the last one, which is selected',
    () => {
      const selected = mails.getRange(9, 9);
      mails.selected = () => selected;
      return arrive(2);
    },
    35,
    3,
  ],
])('while deletions take long and %s, the server is asked only for what is new', async (_, deed, total, reads) => {
  await open(35);
  const removal = holdRemovals();
  const gone = [mails.remove(mails.getRange(0, 0)), mails.remove(mails.getRange(0, 0))];
  await pass(() => removal.isSent);
  // Marked again, so that the read which filled the page after the two deletions is not counted.
  await anna.mark();
  // Ten steps of 500 ms give repeated reads the time to show up: a store that kept asking while
  // the removal is held would exceed the expected count.
  const wait = async () => {
    for (let time = 0; time < 5000; time += 500) {
      await vi.advanceTimersByTimeAsync(500);
      await vi.waitUntil(() => !mails.isLoading(), { interval: 1 });
    }
  };
  await deed();
  await wait();
  removal.reachServer();
  await Promise.all(gone);
  await wait();
  // There may be more than ten rows, since selected mails stay on their page when others push them
  // down.
  expect(mails.getCount()).toBeGreaterThanOrEqual(10);
  expect([mails.totalCount, (await names('Mails.get')).length]).toEqual([total, reads]);
});

test.each<[string, count: number, deed: (first: readonly MailModel[]) => unknown, expected: number[]]>([
  ['others clear the last page', 25, () => someoneElseRemoves(mails.getRange()), numbers(11, 20)],
  [
    'only selected mails are left of the last page, and one of them is deleted',
    22,
    async (first) => {
      // Mails 21 and 22 are page 3. After two mails before them have gone, 20 remain and both
      // belong to page 2, but the selection keeps them on page 3. Deleting 21 ends that, and page
      // 2 shows 13 to 20 and 22.
      const selected = mails.getRange();
      mails.selected = () => selected.filter((mail) => mails.records.includes(mail));
      await someoneElse('Mails.remove', { ids: first.slice(0, 2).map(({ id }) => id) });
      await mails.followOthers();
      void mails.remove(mails.getRange(0, 0));
    },
    [...numbers(13, 20), 22],
  ],
])('when %s, the one before shows', async (_, count, deed, expected) => {
  await open(count);
  const first = mails.getRange();
  await mails.loadPage(3);
  await deed(first);
  await pass(() => mails.getCount() === expected.length);
  // Page 1 is full, so the total is its ten mails plus the rows of page 2.
  expect([shown(), mails.currentPage]).toEqual([[expected, 10 + expected.length], 2]);
});

describe('a list that is read again', () => {
  test('keeps its records and tells only what is new of them', async () => {
    await open(3);
    const before = [...mails.records];
    const told: unknown[] = [];
    // whether the date is new depends on the second
    const isNews = (name: string) => name !== 'modifiedDate';
    // The listener gets the names of the changed fields last; an unchanged mail must not be
    // reported at all.
    mails.on('update', (_, mail, __, changed) => told.push([mail.get('subject'), ...changed.filter(isNews)]));
    await someoneElse('Mails.set', { mails: [{ id: before[1]?.id, isFlagged: true }] });
    await mails.reload();
    expect(mails.records).toEqual(before);
    expect(told).toEqual([['002', 'isFlagged']]);
  });

  test('shows what the user has just done, and what others do afterwards', async () => {
    await open(3);
    const [mail] = mails.records;
    mail?.markAsFlagged();
    // The answer may be older than the flag. `MailProxy.processResponse` hands its mails to
    // `mailWrites.applyTo` before the list takes them over, so the user's own change is not
    // undone.
    await mails.reload();
    expect(mail?.isFlagged()).toBe(true);
    await pass(() => !mailWrites.hasOperations());
    // The write has to be over and recorded at the server before another client takes the flag
    // back; otherwise the two changes could arrive in the wrong order.
    await vi.waitUntil(async () => (await names('Mails.set')).length > 0);
    await someoneElse('Mails.set', { mails: [{ id: mail?.id, isFlagged: false }] });
    await mails.reload();
    expect(mail?.isFlagged()).toBe(false);
  });

  test('stays on the page of the selected mail', async () => {
    await open(35);
    // Mail 17 is on page 2, which the store has not loaded, so its id is fetched past the store.
    const wanted = await someoneElse('Mails.get', { folderIds: [folder.id], query: { fields: ['id', 'subject'] } });
    const { id } = wanted.list.find(({ subject }: { subject: string }) => subject === '017');
    mails.updateSelectedItem(id);
    await mails.reload();
    expect([mails.currentPage, ...shown()]).toEqual([2, numbers(11, 20), 35]);
    // A page that is asked for by number wins over the selected mail.
    await mails.loadPage(1);
    expect(mails.currentPage).toBe(1);
  });

  test('keeps the selected mails on their page when others add or remove some before them', async () => {
    await open(35);
    let selected = mails.getRange(7, 9).reverse();
    // Reads the variable anew at each call, so the later assignment changes the selection too.
    mails.selected = () => selected;
    mails.updateSelectedItem(selected[0]?.id);
    const content = { subject: '000', displayableParts: [{ contentType: 'ctTextPlain', content: 'Text' }] };
    const { result } = await someoneElse('Mails.create', { mails: [{ ...content, folderId: folder.id }] });
    await mails.followOthers();
    // The new mail 0 would push 10 to page 2. As 10 is selected, page 1 grows to eleven rows.
    expect([mails.currentPage, ...shown()]).toEqual([1, numbers(0, 10), 36]);

    await mails.loadPage(2);
    selected = mails.getRange(0, 2);
    mails.updateSelectedItem(selected[0]?.id);
    await someoneElse('Mails.remove', { ids: [result[0].id] });
    await mails.followOthers();
    // The opposite case: without mail 0, page 2 would begin at 11, and the selected 10 would slip
    // to page 1. It stays as an extra first row.
    expect([mails.currentPage, ...shown()]).toEqual([2, numbers(10, 20), 35]);
  });

  test.each<[string, read: () => unknown, expected: [number[], page: number]]>([
    ['the next page', () => mails.loadPage(3), [numbers(21, 30), 3]],
    ['the page of a mail', () => mails.setFolder(folder, undefined, mails.getAt(5)?.id), [numbers(11, 20), 2]],
    [
      'the first page after the selection has ended, in place of the one',
      () => {
        void mails.setFolder(folder, undefined, mails.getAt(5)?.id);
        mails.updateSelectedItem();
      },
      [numbers(1, 10), 1],
    ],
  ])('is %s that was on its way when others changed the list', async (_, read, expected) => {
    await open(35, 2);
    const selected = mails.getRange(2, 2);
    mails.selected = () => selected;
    // Not awaited on purpose: the read must still be under way when `followOthers` wants one of
    // its own, and its target has to survive that.
    void read();
    await mails.followOthers();
    expect([shown()[0], mails.currentPage]).toEqual(expected);
  });

  test('keeps the selected mails that are still there when change notices were missed', async () => {
    await open(35);
    // Mails 2, 9 and 10 are selected. Four arrivals and the loss of 9 put mail 10 at place 12,
    // beyond a page of ten, so the page must become longer to keep it.
    const selected = [...mails.getRange(1, 1), ...mails.getRange(8, 9)];
    mails.selected = () => selected.filter((mail) => mails.records.includes(mail));
    mails.updateSelectedItem(selected[0]?.id);
    const content = { subject: '000', displayableParts: [{ contentType: 'ctTextPlain', content: 'Text' }] };
    await someoneElse('Mails.create', { mails: Array(4).fill({ ...content, folderId: folder.id }) });
    await someoneElse('Mails.remove', { ids: [selected[1]?.id] });
    await mails.followMissed();
    expect(mails.selected()).toEqual([selected[0], selected[2]]);
  });

  test('drops the answer to an older question', async () => {
    await open(3);
    const other = await anna.folderOf(1);
    await anna.fault({ kind: 'hold', name: 'first', match: { method: 'Mails.get' } });
    const first = mails.reload();
    await mails.setFolder(other);
    await anna.fault({ kind: 'release' });
    // The second read supersedes the held one, which then ends as aborted although its answer does
    // arrive.
    expect((await first).aborted).toBe(true);
    expect(shown()).toEqual([[1], 1]);
  });

  test('shows nothing under the name of a folder that could not be read', async () => {
    await open(3);
    // One fault for each of the two reads. A failed reload keeps the old rows, but under a new
    // folder they would be wrong, so that list is emptied.
    await anna.fault({ kind: 'error', code: 4000, match: { method: 'Mails.get' }, times: 2 });
    await mails.reload();
    expect(mails.getCount()).toBe(3);
    await mails.setFolder(await anna.folderOf(2));
    expect(shown()).toEqual([[], 0]);
  });
});

test.each<[string, () => unknown, (() => unknown)?]>([
  ['are filtered', () => mails.queryFilters.set('isSeen', 'is:unread') && mails.reQuickSearch()],
  ['come last', () => mails.loadSorted('isSeen', 'Asc')],
  ['come first', () => mails.loadSorted('isSeen', 'Desc')],
  ['come first, and the next ones unasked', () => mails.loadSorted('isSeen', 'Desc'), () => mails.followOthers()],
  [
    'come first, and the list is being read again',
    () => mails.loadSorted('isSeen', 'Desc'),
    () => void mails.followOthers(),
  ],
])('who reads page by page comes by all unread mails where these %s', async (_, begin, follow) => {
  await open(30, 1, { isSeen: false });
  begin();
  await pass(() => !mails.isLoading());
  // Marking a mail as read changes which mails are listed or where they stand, so a plain page
  // offset would skip some. Thirty different subjects after three pages show that none was missed.
  const passed = new Set<string>();
  for (let page = 1; page <= 3; page++) {
    for (const mail of mails.records) passed.add(mail.get('subject'));
    const selected = mails.records.slice(1);
    mails.selected = () => selected;
    // half of the first page, then all but the first mail of each
    for (const mail of selected.slice(0, 5 * page)) mail.markAsRead();
    // Where `follow` returns nothing, the page is turned while the list is still being read.
    await follow?.();
    await mails.loadPage(mails.currentPage + 1);
  }
  expect(passed.size).toBe(30);
});

test('after a whole page of new mails, the next page is another one', async () => {
  await open(30);
  const displayableParts = [{ contentType: 'ctTextPlain', content: '' }];
  // A dot sorts before a digit, so '0.11' to '0.22' stand above '001'. Twelve new mails take page
  // 1 and two rows of page 2, which leaves eight rows for 1 to 8.
  const news = numbers(11, 22).map((n) => ({ folderId: folder.id, subject: `0.${n}`, displayableParts }));
  await someoneElse('Mails.create', { mails: news });
  await mails.followMissed();
  await mails.loadPage(mails.currentPage + 1);
  expect(shown()).toEqual([[0.21, 0.22, ...numbers(1, 8)], 42]);
});

// The server gets `isSeen` in the opposite direction. `receiveDate`, newest first, follows as the
// second key to order equal values, except where it is the first key already.
test.each([
  [
    'subject',
    'Asc',
    [
      ['subject', 'Asc'],
      ['receiveDate', 'Desc'],
    ],
  ],
  ['receiveDate', 'Desc', [['receiveDate', 'Desc']]],
  [
    'isSeen',
    'Asc',
    [
      ['isSeen', 'Desc'],
      ['receiveDate', 'Desc'],
    ],
  ],
  [
    'isSeen',
    'Desc',
    [
      ['isSeen', 'Asc'],
      ['receiveDate', 'Desc'],
    ],
  ],
] as const)('sorted by %s, %s', async (property, direction, expected) => {
  await mails.setFolder(anna.folder('FSubInbox'), { property, direction });
  const [, params] = (await anna.sent('Mails.get')).at(-1) ?? [];
  const { orderBy = [] } = (params?.query ?? {}) as { orderBy?: { columnName: string; direction: string }[] };
  expect(orderBy.map((order) => [order.columnName, order.direction])).toEqual(expected);
});

describe('a search', () => {
  const asked = async () => {
    const [, params] = (await anna.sent('Mails.get')).at(-1) ?? [];
    const { conditions = [] } = (params?.query ?? {}) as { conditions?: { fieldName: string; value: string }[] };
    return [params?.folderIds, ...conditions.map(({ fieldName, value }) => `${fieldName} ${value}`)];
  };
  const search = async (...args: Parameters<MailStore['quicksearch']>) => {
    // The listener is added before the search starts, so that its `load` event cannot be missed.
    const loaded = new Promise((resolve) => mails.on('load', resolve, { once: true }));
    mails.quicksearch(...args);
    await loaded;
  };

  test('looks in the open folder, in all, or in another, and comes back to the folder', async () => {
    await open(3);
    const sent = anna.folder('FSubSentItems');
    await search(false, 'a b');
    expect(await asked()).toEqual([[folder.id], 'QUICKSEARCH a b']);
    await search(true, 'a b');
    expect(await asked()).toEqual([[], 'QUICKSEARCH a b']);
    expect([mails.getFolder(), mails.forbiddenQuickSearch(), mails.isSearchResults()]).toEqual([
      undefined,
      false,
      true,
    ]);
    await search(sent.id, 'a b');
    expect(await asked()).toEqual([[sent.id], 'QUICKSEARCHSENT a b']);

    const events = vi.fn();
    mails.observe(events);
    // The same search in the same folder is not run twice and fires no event.
    mails.quicksearch(sent.id, 'a b');
    expect(events).not.toHaveBeenCalled();

    const loaded = new Promise((resolve) => mails.on('load', resolve, { once: true }));
    mails.resetQuickSearch();
    await loaded;
    expect([await asked(), mails.getFolder(), mails.isSearchResults()]).toEqual([[[folder.id]], folder, false]);
    events.mockClear();
    // With no search left to end, nothing is loaded and just `searchended` is fired.
    mails.resetQuickSearch();
    expect(events.mock.calls.map(([name]) => name)).toEqual(['searchended']);
  });

  test('that has failed can be made again', async () => {
    await open(3);
    await anna.fault({ kind: 'error', code: 4000, match: { method: 'Mails.get' } });
    await search(false, '002');
    // A repeated search is normally ignored; after a failure it has to reach the server again.
    mails.quicksearch(false, '002');
    await vi.waitUntil(() => !mails.isLoading(), { interval: 1 });
    expect(shown()).toEqual([[2], 1]);
  });

  // The filters come first, in the order in which they were set. A plain word gets the prefix
  // `all:`, a text with its own field name stays as it is, and an empty one adds nothing.
  test.each([
    ['', 'QUICKSEARCH is:unread AND size>1M'],
    ['plan', 'QUICKSEARCH is:unread AND size>1M AND all:plan'],
    ['sender:anna plan', 'QUICKSEARCH is:unread AND size>1M AND sender:anna plan'],
  ])('joins further terms with the text "%s"', async (text, condition) => {
    await open(3);
    mails.queryFilters.set('isSeen', 'is:unread').set('size', 'size>1M');
    await search(false, text);
    expect(await asked()).toEqual([[folder.id], condition]);
  });

  test('ends with its own terms; the quick filters of the list stay', async () => {
    await open(3);
    mails.queryFilters.set('isSeen', 'is:unread').set('size', 'size>1M');
    // Opening a folder drops the size term but keeps the unread filter, which therefore does not
    // count as a search.
    await mails.setFolder(folder);
    expect([await asked(), mails.isSearchResults()]).toEqual([[[folder.id], 'QUICKSEARCH is:unread'], false]);
    await search(false, 'plan');
    mails.resetQuickSearch();
    expect([...mails.queryFilters.keys()]).toEqual(['isSeen']);
  });

  test('leaves the mail that was found in its place, though it was read and only unread ones are listed', async () => {
    await open(12, 1, { isSeen: false });
    mails.queryFilters.set('isSeen', 'is:unread');
    await search(false, '003');
    const [found] = mails.records;
    mails.updateSelectedItem(found.id);
    found.markAsRead();
    await pass(() => !mailWrites.hasOperations());
    const loaded = new Promise((resolve) => mails.on('load', resolve, { once: true }));
    mails.resetQuickSearch();
    await loaded;
    // Mail 3 is read now and no longer matches the filter. It is shown along with the ten unread
    // ones of the page, 1, 2 and 4 to 11, and is counted in the total of 12.
    expect(shown()).toEqual([numbers(1, 11), 12]);
  });

  test('uses the index of all texts where the server has one', async () => {
    await open(3);
    constants.IS_FULLTEXT_ENABLED = true;
    await search(false, 'plan', true);
    // Put back before the check, so that a failing one does not leave the constant changed for
    // later tests.
    constants.IS_FULLTEXT_ENABLED = false;
    expect(await asked()).toEqual([[folder.id], 'FULLTEXT plan']);
  });
});

test('a list that could not be read is asked for again; the user hears of it once', async () => {
  await open(12);
  await someoneElse('Mails.remove', { ids: [mails.records[0].id] });
  await anna.fault({ kind: 'error', code: 4000, times: 2, match: { method: 'Mails.get' } });
  // This read fails, and so does the first repetition. The old rows stay meanwhile, the third
  // attempt brings the list without mail 1, and one message stands for both failures.
  await mails.reload(true);
  expect(shown()).toEqual([numbers(1, 10), 12]);
  await pass(() => mails.totalCount === 11);
  expect([shown(), anna.told]).toEqual([[numbers(2, 11), 11], [4000]]);
});

test.each<[string, read: (other: Folder) => unknown, next: () => unknown, expected: [number[], total: number]]>([
  ['another folder is opened', (other) => mails.setFolder(other), () => mails.followOthers(), [[1, 2], 2]],
  ['the list is read again', () => mails.reload(true), () => mails.remove(mails.getRange(0, 1)), [numbers(3, 12), 33]],
])('when %s during a logout that the server refuses, the list still fills up', async (_, read, next, expected) => {
  const other = await anna.folderOf(2);
  await open(35);
  const selected = mails.getRange(5, 5);
  mails.selected = () => selected;
  await anna.fault({ kind: 'error', code: 4000, match: { method: 'Session.logout' } });
  // Not awaited yet, so that the read starts while the logout is still on its way.
  const logout = attempt(Session.logout({ quiet: true }));
  void read(other);
  await pass(() => !mails.isLoading());
  await logout;
  void next();
  // The number of rows is checked too, because the list is also idle in the moment before the
  // fill-up begins.
  await pass(() => !mails.isLoading() && !mailWrites.hasOperations() && mails.getCount() === expected[0].length);
  expect(shown()).toEqual(expected);
});

test('the page size follows the settings', async () => {
  await open(15);
  const { changeDistributor } = await import('../../api/api.ts');
  const loaded = new Promise((resolve) => mails.on('load', resolve, { once: true }));
  changeDistributor.firePageSizeChanged(5);
  await loaded;
  expect(shown()).toEqual([numbers(1, 5), 15]);
  expect(getFolders().getById(folder.id)).toBe(folder);
});

// Numbers in text form are accepted. What is no number, is negative or is far too large gives 50.
test.each([
  [100, 100],
  ['250', 250],
  ['many', 50],
  [-1, 50],
  [1e9, 50],
])('a stored page size of %j is %s mails', (stored, size) => {
  settings.set('webmail.pageSize', stored as number); // what is stored may be anything
  const store = new MailStore({ dontListenPageSize: true });
  // The store has taken the size in its constructor, so the setting can be cleared before the
  // check and does not reach other tests.
  settings.set('webmail.pageSize', null);
  expect(store.pageSize).toBe(size);
  store.destroy();
});
