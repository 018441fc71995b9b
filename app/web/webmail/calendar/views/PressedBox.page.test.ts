/*
 * Presses an event in a real browser while the press itself changes the grid, and checks that the
 * click, context menu or double click still reaches the event that was pressed. `press` builds a
 * grid, runs one gesture on it and returns the log of what the grid raised.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { startPageRules } from '../../../ui/page.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { event, TestGrid, useGrids } from './testGrid.ts';

useGrids();

const PLACE = { position: { x: 9, y: 9 } };

const addNew = (start: string, end: string) => (events: Occurrence[]) => [event('New', start, end), ...events];
/**
 * Both events have the same times, so their names decide the order. `Call` comes before `Talk`,
 * but as `Zoo` it comes after, and the two change places.
 */
const renameFirst = (events: Occurrence[]) => {
  events[0].set({ summary: 'Zoo' });
  return events;
};

/** Two events at the same time. A press ends the naming of one, which changes the grid before the release. */
async function press(
  [type, height]: readonly ['weekView' | 'monthView', number],
  name: (events: Occurrence[]) => Occurrence[],
  run: (grid: TestGrid) => Promise<void>,
): Promise<string[]> {
  const endRules = startPageRules();
  // Made anew for each press, because `renameFirst` changes the records themselves.
  const events = ['Call', 'Talk'].map((summary) => event(summary, '1 09:00', '1 11:00'));
  const grid = new TestGrid(type, events, height);
  const heard = grid.log('t_caleventbox', 'select', 'dblclick', 'contextmenu');
  const onPress = () => {
    grid.records = name(events);
    grid.panel.t_handleEvents();
  };
  // Only the first press changes the grid; the second one of a double click meets it already
  // changed.
  grid.panel.el.addEventListener('pointerdown', onPress, { once: true });
  await run(grid);
  endRules();
  return heard;
}

test.each([
  ['a new one comes beside it', ['weekView', 700], addNew('1 08:00', '1 10:00')],
  ['it takes the place of a renamed one', ['weekView', 700], renameFirst],
  ['a new one comes above it', ['monthView', 700], addNew('1', '1')],
  ['a new one takes its room', ['monthView', 500], addNew('1', '1')],
] as const)('a press means the event that was there, also when %s', async (_, view, name) => {
  const click = await press(view, name, (grid) => userEvent.click(grid.box('Talk'), PLACE));
  expect(click).toEqual(['select Talk']);
  const menu = await press(view, name, (grid) => userEvent.click(grid.box('Talk'), { ...PLACE, button: 'right' }));
  expect(menu).toEqual(['select Talk', 'contextmenu Talk']);
  const double = await press(view, name, (grid) => userEvent.dblClick(grid.box('Talk'), PLACE));
  expect(double).toEqual(['select Talk', 'dblclick Talk']);
});

test('a press on free space means no event that comes there', async () => {
  const heard = await press(['monthView', 700], addNew('1', '1'), async (grid) => {
    const [day] = grid.all('.calDayBox').slice(1);
    // A point 8 pixels below `Talk`, in the free space into which the new event pushes the others.
    const y = grid.box('Talk').getBoundingClientRect().bottom + 8 - day.getBoundingClientRect().top;
    await userEvent.click(day, { position: { x: 30, y }, button: 'right' });
  });
  expect(heard).toEqual([]);
});
