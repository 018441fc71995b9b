/*
 * Checks which calendars `Calendars` shows, how it colours them and where it puts new events,
 * above all when a save is refused, and which corners the mini calendar rounds. Each test gets a
 * new `Calendars` with a loaded tree. `checks` records each calendar that is shown or hidden, as
 * the last part of its id and the new state. A refusal has to be set up before the save that it is
 * to hit.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addDays } from '../../../ui/dates/days.ts';
import { changeDistributor } from '../../api/api.ts';
import { useAnna } from '../../common/items/testItems.ts';
import type { CalendarNode } from './CalendarNode.ts';
import { Calendars } from './Calendars.ts';
import { highlightClasses } from './highlightClasses.ts';

const anna = useAnna();
let calendars: Calendars;
let checks: string[];

beforeEach(async () => {
  calendars = new Calendars();
  await calendars.tree.reloadData();
  checks = [];
  calendars.on('checkchange', (id, isChecked) => checks.push(`${id.split('/').at(-1)} ${isChecked}`));
});
afterEach(() => {
  calendars.destroy();
  vi.restoreAllMocks();
});

function calendar(segment: string): CalendarNode {
  const node = calendars.get(anna.folder(segment).id);
  if (!node) throw new Error(`There is no calendar ${segment}.`);
  return node;
}

/**
 * Sets up one refusal per call, so two refused saves need two calls.
 */
const refuse = () => anna.user.fault({ kind: 'error', code: 1004, match: { method: 'Folders.set' } });

test('a refused check goes back, and views and subscriptions hear of both steps', async () => {
  const node = calendar('unchecked');
  const subscribe = vi.spyOn(changeDistributor, 'subscribeFolder');
  const unsubscribe = vi.spyOn(changeDistributor, 'unsubscribeFolder');
  await refuse();
  const saving = calendars.setChecked(node, true);
  // The save isn't awaited yet: the check counts before the server has answered.
  expect(calendars.isChecked(node.id)).toBe(true);
  await saving;
  expect([node.checked, calendars.isChecked(node.id)]).toEqual([false, false]);
  expect(checks).toEqual(['unchecked true', 'unchecked false']);
  // Only calls for the group `calendar` count, as other groups may watch the same folder: one
  // subscription at the check, and its removal at the refusal.
  for (const { mock } of [subscribe, unsubscribe]) {
    expect(mock.calls.filter(([, group]) => group === 'calendar')).toEqual([[node.id, 'calendar']]);
  }
  expect(anna.user.told).toEqual([1004]);
});

test('two quick colours that are both refused end at the colour that the server has', async () => {
  const node = calendar('holidays');
  const { color } = node;
  await refuse();
  await refuse();
  // Undoing the second save would go back to `#111111`, which was refused too. `Calendars` reloads
  // the tree after saves that overlap, and so ends at the server's colour.
  await Promise.all([calendars.setColor(node, '#111111'), calendars.setColor(node, '#222222')]);
  expect(calendars.colors.get(node.id)?.color).toBe(color);
});

test('a calendar without a colour is saved with one; a text that is no colour shows as black', async () => {
  const node = calendar('plain');
  await calendars.setChecked(node, true);
  await calendars.tree.reloadData();
  expect(node.folder.color).toMatch(/^#[\dA-F]{6}$/);

  await anna.elsewhere('Folders.set', { folders: [{ id: node.id, color: 'red;background:url(x)' }] });
  await calendars.tree.reloadData();
  expect(calendars.colors.get(node.id)?.color).toBe('#000000');
});

test('new events go to the selected calendar if it can be written, else to the first writable one that is shown', async () => {
  calendars.selectedId = calendar('unchecked').id;
  expect(calendars.getDefault()).toBe(calendar('unchecked'));
  // A published calendar is read-only, so this selection is passed over.
  calendars.selectedId = calendar('published').id;
  expect(calendars.getDefault()).toBe(calendar('calendar'));
  await calendars.setChecked(calendar('calendar'), false);
  expect(calendars.getDefault()).not.toBe(calendar('calendar'));
  expect(calendars.getDefault()?.checked).toBe(true);
});

// Cells count from 0, seven to a row. Three days from cell 5 fill 5 and 6 and, in the next row, 7.
// None of them has a highlighted cell above or below, so the ends of both rows are rounded at top
// and bottom.
test.each([
  ['a week', 7, 7, { leftTop: [7], leftBottom: [7], rightTop: [13], rightBottom: [13] }],
  ['five weeks', 0, 35, { leftTop: [0], leftBottom: [28], rightTop: [6], rightBottom: [34] }],
  ['a range that began before the cells', -28, 35, { leftTop: [0], leftBottom: [0], rightTop: [6], rightBottom: [6] }],
  ['three days over two rows', 5, 3, { leftTop: [5, 7], leftBottom: [5, 7], rightTop: [6, 7], rightBottom: [6, 7] }],
])('the mini calendar rounds only the outer corners of %s', (_, first, dayCount, corners) => {
  const firstCell = new Date(2026, 2, 1);
  const highlight = { firstDay: addDays(firstCell, first), dayCount };
  const cells = Array.from({ length: 42 }, (_, n) => highlightClasses(highlight, addDays(firstCell, n), n));
  const cellsWith = (name: string) => cells.flatMap((classes, n) => (classes.includes(name) ? n : []));
  expect(Object.fromEntries(Object.keys(corners).map((name) => [name, cellsWith(name)]))).toEqual(corners);
  // Days before the first cell have no cell: 35 days from -28 leave 7.
  expect(cellsWith('calWeekHighlight')).toHaveLength(dayCount + Math.min(first, 0));
});
