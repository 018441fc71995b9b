/*
 * Runs TasksStore, partly through ItemEdit, against a test server and compares the list with what
 * that server holds afterwards. Every test starts with the same four tasks, named by their first
 * letters, so an expected order reads as a word such as `abcx`. Faults are set for single server
 * methods to see how the list recovers. `elsewhere` reads and writes without the store under test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WRITE_FAULTS } from '../../../../server/testFaults.ts';
import { changeDistributor, type Task } from '../api/api.ts';
import { ItemEdit } from '../common/items/ItemEdit.ts';
import { noQuestions, TestForm, useAnna } from '../common/items/testItems.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { TaskModel } from './TaskModel.ts';
import { TasksStore, type TaskValues } from './TasksStore.ts';

const anna = useAnna();
let tasks: TasksStore;
let folderId: string;

const REMINDER = { isSet: true, type: 'ReminderAbsolute', date: '20260310T090000+0000' };
/**
 * The full set of values a form holds; tests override only what matters to them.
 */
const EMPTY: TaskValues = { summary: '', description: '', due: undefined, reminder: { isSet: false }, done: 0 };

beforeEach(async () => {
  const folder = anna.folder('home-tasks');
  folderId = folder.id;
  await anna.elsewhere('Folders.clearToItemId', { itemId: folderId });
  // Given out of order on purpose. Open tasks come first by `sortOrder`, a at 100, b at 300 and c
  // at 301, and the completed x is last despite its 5. The 50 of b counts as open in the client.
  const seed = [
    { summary: 'x', sortOrder: 5, done: 100, status: 'tsCompleted' },
    { summary: 'c', sortOrder: 301, description: 'red car' },
    { summary: 'b', sortOrder: 300, done: 50, status: 'tsInProgress', due: '20260310T000000+0000' },
    { summary: 'a red', sortOrder: 100, reminder: REMINDER },
  ];
  await anna.elsewhere('Tasks.create', { tasks: seed.map((task) => ({ ...task, folderId })) });
  tasks = new TasksStore();
  await tasks.setFolder(folder);
  // Set after the seeding and the first load, so that `written` starts from here.
  await anna.user.mark();
});
afterEach(() => {
  tasks.destroy();
  // Without this, spies on shared objects would carry over into the next test.
  vi.restoreAllMocks();
});

const order = () => tasks.records.map((task) => task.get('summary')[0]).join('');
const written = async () => (await anna.user.sent('Tasks.set')).flatMap(([, params]) => params.tasks);
/**
 * Takes `allRecords`, so tasks hidden by a search are compared too.
 */
const shown = () =>
  tasks.allRecords.map((task) => [task.id, task.get('done'), task.get('sortOrder'), task.get('reminder').isSet]);

async function onServer(): Promise<unknown[]> {
  const { list }: { list: Required<Task>[] } = await anna.elsewhere('Tasks.get', { folderIds: [folderId] });
  // Repeats the client's rules on the server's data, to make it comparable with `shown`: less than
  // 100 counts as 0, and open tasks precede completed ones. So c with 0 and 301 comes before x
  // with 100 and 5.
  return list
    .map(({ id, done, sortOrder, reminder }) => [id, done === 100 ? 100 : 0, sortOrder, reminder.isSet] as const)
    .sort((one, other) => one[1] - other[1] || one[2] - other[2]);
}

/**
 * The drop puts a between b at 300 and c at 301. No whole number lies between these, so more than
 * the dropped task has to be renumbered.
 */
const WRITES: [string, string, (a: TaskModel, b: TaskModel, c: TaskModel) => Promise<boolean>][] = [
  ['completing', 'Tasks.set', (a, b) => tasks.changeStatus([a, b], 100)],
  ['a drop that renumbers', 'Tasks.set', (a, b) => tasks.updateSortOrder(b, 'after', [a])],
  ['deleting', 'Tasks.remove', (a, _, c) => tasks.removeItems([a, c])],
];

// Pairs every write with every fault. The parts are spread in the order of the test's parameters:
// name, outcome, fault, method, write.
test.each(WRITES.flatMap(([name, ...write]) => WRITE_FAULTS.map((fault) => [name, ...fault, ...write] as const)))(
  'when %s is %s, the list ends as the server has it',
  async (_, outcome, fault, method, write) => {
    await anna.user.fault({ ...fault, match: { method } });
    const [a, b, c] = tasks.records;
    // A slow write still succeeds; with any other fault the store has to report false.
    expect(await write(a, b, c)).toBe(outcome === 'slow');
    // Polls, because the list may settle only after the write has returned.
    await expect.poll(shown).toEqual(await onServer());
  },
);

test.each(WRITE_FAULTS.slice(1))('when a new task is %s, a second Save stores it once', async (_, fault) => {
  await anna.user.fault({ ...fault, indexes: [0], match: { method: 'Tasks.create' } });
  const form = new TestForm({ ...EMPTY, summary: 'new', due: new Date(2026, 2, 9) });
  const edit = new ItemEdit(tasks, undefined, form, noQuestions);
  expect(await edit.save()).toBeUndefined();
  expect(await edit.save()).toBeDefined();
  // A single n in front shows that the task was neither lost nor stored twice.
  expect([order(), shown()]).toEqual(['nabcx', await onServer()]);
});

test('only what has changed is written: renaming keeps 50 %, and an emptied date goes out empty', async () => {
  const [, b] = tasks.records;
  // The form starts with the task's present summary and due date, so just the given changes
  // differ.
  const edit = async (changes: Partial<TaskValues>) => {
    const form = new TestForm<TaskValues>({ ...EMPTY, summary: b.get('summary'), due: b.get('due') });
    const editing = new ItemEdit(tasks, b, form, noQuestions);
    form.showTexts(changes);
    await editing.save();
  };
  // The edited task is hidden by this search and must still be written. Setting b to 0 afterwards
  // adds no entry to the expected writes, because the client already holds 0 for it.
  tasks.quicksearch(false, 'hides it');
  await edit({ summary: 'b2', due: undefined });
  await tasks.changeStatus([b], 0);
  await edit({ done: 100 });
  expect(await written()).toEqual([
    { id: b.id, summary: 'b2', due: '' },
    { id: b.id, done: 100, status: 'tsCompleted' },
  ]);
});

test('a drop among completed tasks completes and ends the reminder; hidden tasks keep their order', async () => {
  const [a, , c, x] = tasks.records;
  // Finds a by its summary and c by its description, whatever the case, and hides b.
  tasks.quicksearch(false, 'RED');
  expect(order()).toBe('ac');
  await tasks.updateSortOrder(c, 'before', [a]);
  tasks.resetQuickSearch();
  // The hidden b stays in front: a was dropped directly before c, not before everything that
  // precedes c.
  expect(order()).toBe('bacx');

  // Leaves the first drop out of the writes checked below.
  await anna.user.mark();
  await tasks.updateSortOrder(x, 'before', [a]);
  expect([order(), await written()]).toMatchObject([
    'bcax',
    [{ done: 100, status: 'tsCompleted', reminder: { isSet: false } }],
  ]);
  // Only c is visible now, yet the completed a and x are deleted as well, which leaves b and c on
  // the server.
  tasks.quicksearch(false, 'car');
  await tasks.removeCompletedTasks();
  expect(await onServer()).toHaveLength(2);
});

test('a ticked task keeps its place through a load and beside a drop, until the list is grouped again', async () => {
  await tasks.tick(tasks.records[0]);
  await tasks.reload();
  expect(order()).toBe('abcx');
  // Fetched again, since the reload may have replaced the records.
  const [ticked, , c] = tasks.records;
  await tasks.updateSortOrder(ticked, 'after', [c]);
  // The ticked task still stands among the open ones, so a drop beside it must not complete c.
  expect([order(), c.t_isDone()]).toEqual(['acbx', false]);
  tasks.regroup();
  // Now the open c and b come first, followed by the completed x, seeded at 5, and a, seeded at
  // 100.
  expect(order()).toBe('cbxa');
});

test('reminders and host hear of a write only when the server has accepted it', async () => {
  const notices = vi.spyOn(changeDistributor, 'fireLocalChanges');
  const host = vi.spyOn(appInterface, 'dispatch');
  // The seeded task with a reminder, so completing it has one to end.
  const [a] = tasks.records;
  for (const method of ['Tasks.set', 'Tasks.remove'])
    await anna.user.fault({ kind: 'error', code: 2001, match: { method } });
  await tasks.changeStatus([a], 100);
  await tasks.removeItems([a]);
  // Both writes were refused: nobody was told, and the task is back in its place.
  expect([notices.mock.calls, host.mock.calls, order()]).toEqual([[], [], 'abcx']);

  await tasks.changeStatus([a], 100);
  await tasks.removeItems([a]);
  // Flattens calls, arguments and lists of changes to the plain changes, in the order they were
  // sent.
  expect(notices.mock.calls.flat(2)).toMatchObject([
    { type: 'chtModified', itemId: a.id, data: { reminder: { isSet: false } } },
    { type: 'chtDeleted', itemId: a.id },
  ]);
  // One message for two writes: completing has already ended the reminder, so the deletion has
  // none to report.
  expect(host.mock.calls).toEqual([[{ type: 'reminderDissmised', recordId: a.id }]]);
});

test('a folder is read in pages, and a load that another one replaces brings nothing', async () => {
  await anna.elsewhere('Tasks.create', { tasks: Array.from({ length: 600 }, () => ({ folderId, summary: 'n' })) });
  await tasks.reload();
  // The 600 new tasks and the 4 seeded ones exceed one page of 500, so a single request couldn't
  // bring them.
  expect(tasks.getCount()).toBe(604);
  // Both reads start before either can finish. The second aborts the first, and the list ends with
  // the 3 tasks of the other folder, none of the 604.
  const [first] = await Promise.all([tasks.reload(), tasks.setFolder(anna.folder('site-tasks'))]);
  expect([first.aborted, tasks.getCount(), tasks.isLoading()]).toEqual([true, 3, false]);
});

test('a reminder of another program keeps its moment, whatever its type', () => {
  // The type says relative, but the date is there, and the model has to go by the date.
  const reminder = { ...REMINDER, type: 'ReminderRelative', minutesBeforeStart: 0 };
  expect(TaskModel.from({ reminder }).get('reminder').date).toEqual(new Date('2026-03-10T09:00Z'));
});
