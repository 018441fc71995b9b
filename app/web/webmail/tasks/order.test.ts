/*
 * Checks the sort arithmetic of `sortValues.ts` and the texts of `taskTexts.ts` with tables of
 * cases, without a store or a server. Plain numbers stand in for tasks: `tasksOf` takes the
 * absolute value as the sort order and the sign as the state, so -40 is a completed task at 40.
 * The large expected numbers follow from `MAX` divided by the length of the list. The due date
 * cases share one fixed `now`, so they don't depend on the day of the run.
 */
import { expect, test } from 'vitest';
import { SORT_ORDER_MAX_VALUE as MAX, type Ordered, valueAtTop, valuesForDrop } from './sortValues.ts';
import { dragText, dueText, isPast } from './taskTexts.ts';

/** Tasks by their sort values; a negative one stands for a completed task. */
const tasksOf = (values: readonly number[]): Ordered[] =>
  values.map((value) => ({ get: () => Math.abs(value), t_isDone: () => value < 0 }));

// Half of the top value is free for the newcomer: 11 gives 5, and a completed 8 gives 4, as the
// state plays no part here. A top value of 1 leaves no whole number above 0, so all three are
// spread anew by floor(MAX / 3) - 1 = 715827881, and the new task gets half of that step.
test.each([
  [[], MAX, []],
  [[11, 20], 5, []],
  [[-8], 4, []],
  [[1, 2, 3], 357913940, [715827881, 1431655762, 2147483643]],
])('above %j a new task gets %i, and the others %j', (values, value, others) => {
  const found = valueAtTop(tasksOf(values));
  // `others` is a map by task; its values come in list order, which the comparison relies on.
  expect([found.value, [...found.others.values()]]).toEqual([value, others]);
});

// Each row holds the sort values, the dragged indices in drag order, the index of the target and
// the expected pairs. In the first, three tasks go between 1000 and 2000, so the step is 1000 / 4
// = 250. Between 5 and 6 the step would be 0, so the whole list is renumbered. In the last, the
// open 900 is no bound for a completed target: the range is 0 to 40, and its middle is 20.
test.each<[string, number[], number[], number, 'before' | 'after', [index: number, value: number][]]>([
  [
    'between two',
    [1000, 2000, 3000, 4000, 5000],
    [4, 2, 3],
    0,
    'after',
    [
      [4, 1250],
      [2, 1500],
      [3, 1750],
    ],
  ],
  ['before the first', [10, 20], [1], 0, 'before', [[1, 5]]],
  ['after the last', [10, MAX - 100], [0], 1, 'after', [[0, MAX - 50]]],
  [
    'where there is no room',
    [5, 6, 7],
    [2],
    1,
    'before',
    [
      [0, 715827881],
      [2, 1431655762],
      [1, 2147483643],
    ],
  ],
  ['after the last open task', [10, MAX - 100, -4], [0], 1, 'after', [[0, MAX - 50]]],
  ['before the first completed task', [10, 900, -40], [0], 2, 'before', [[0, 20]]],
])('tasks dropped %s', (_, values, dropped, over, position, expected) => {
  // One array serves for the dragged tasks, the target and the lookup below, because tasks are
  // told apart by identity and not by value.
  const tasks = tasksOf(values);
  const found = valuesForDrop(
    tasks,
    dropped.map((index) => tasks[index]),
    tasks[over],
    position,
  );
  // Comparing pairs in map order also checks the sequence in which the dropped tasks were given
  // their values.
  expect([...found].map(([task, value]) => [tasks.indexOf(task), value])).toEqual(expected);
});

// late in the day, so that counting by hours would be a day short
const now = new Date(2026, 2, 25, 23, 30);

// The rows sit on both sides of each limit: 1 and 2 around the named days, 10 and 11 around the
// countdown. Only days before today are overdue, so 0 is not.
test.each([
  [-2, '3/23/2026', true],
  [-1, 'Yesterday', true],
  [0, 'Today', false],
  [1, 'Tomorrow', false],
  [2, '2 days left', false],
  [10, '10 days left', false],
  [11, '4/5/2026', false],
])('due in %i days reads "%s"', (days, text, isOverdue) => {
  // `Date` carries surplus days into the next month: 25 + 11 = 36 March becomes 5 April.
  const due = new Date(2026, 2, 25 + days);
  expect([dueText(due, now), isPast(due, now)]).toEqual([text, isOverdue]);
});

// The emoji takes two UTF-16 units, so 200 of them surviving shows that the limit counts whole
// characters and cuts no pair in half.
test('the drag label names one task and counts several', () => {
  expect([dragText(['😀'.repeat(300)]), dragText(['a', 'b', 'c'])]).toEqual(['😀'.repeat(200), '3 tasks']);
});
