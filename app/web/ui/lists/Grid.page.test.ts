/*
 * Runs a whole Grid in a page and checks sorting, changing fields, keys, dragging and the kept
 * state of columns. Each test calls `show`, which mounts a grid with one record and hands back
 * helpers to read it. All grids use the same `stateId`, so what one keeps is found by the next one
 * in the same test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import '../../webmail/styles/client.css';
import { environment } from '../environment.ts';
import { redraw } from '../redraw.ts';
import { Grid } from './Grid.ts';
import { type ListRecord, MemoryList } from './ListData.ts';

interface Mail extends ListRecord {
  from: string;
  sent: string;
  received: string;
}

const grids: Grid<Mail>[] = [];
const viewState = environment.viewState;
// A new map for each test; otherwise widths and order kept under "mails" would reach the tests
// that follow.
beforeEach(() => {
  environment.viewState = new Map();
});
afterEach(() => {
  environment.viewState = viewState;
  for (const grid of grids.splice(0)) grid.destroy();
});

function show() {
  const mails = [{ id: '1', from: 'Ada', sent: 'Monday', received: 'Tuesday' }];
  const grid = new Grid<Mail>({
    stateId: 'mails',
    width: 600,
    rows: { store: new MemoryList(mails) },
    columns: [
      { dataIndex: 'from', text: 'From', flex: 1, minWidth: 100 },
      {
        itemId: 'dateColumn',
        dataIndex: 'received',
        width: 120,
        isDefaultDesc: true,
        dataIndexMap: { received: { headerText: 'Received' }, sent: { headerText: 'Sent', sortIndex: 'sendDate' } },
      },
      { dataIndex: 'id', text: 'Number', width: 80, hidden: true },
    ],
  });
  grids.push(grid);
  grid.mount(document.body);
  // Changes of a column only request an update, so the page is brought up to date before it is
  // read.
  const texts = (of: string) => {
    redraw();
    return [...grid.el.querySelectorAll(of)].map((cell) => cell.textContent?.trim()).join(' ');
  };
  const column = (id: string) => grid.getColumn(id) ?? expect.unreachable(id);
  return { column, grid, texts };
}

test('a click on a header asks for an order, and only one column is marked', () => {
  const { column, grid } = show();
  const log: string[] = [];
  grid.on('changesort', (_, property, direction) => log.push(`${property} ${direction}`));
  const click = (n: number) => {
    redraw();
    grid.el.querySelectorAll<HTMLElement>('.gridHeaderCell button')[n].click();
  };
  // The first column begins with Asc. The second has `isDefaultDesc`, so its first click gives
  // Desc and its second Asc.
  for (const n of [0, 0, 1, 1]) click(n);
  expect(log).toEqual(['from Asc', 'from Desc', 'received Desc', 'received Asc']);
  expect(column('from').direction).toBe(undefined);
  // `showSort` only marks: the log stays at 4 entries. An unknown property returns early and
  // leaves the mark where it was.
  grid.showSort('from', 'Desc');
  grid.showSort('unknown', 'Asc');
  expect([column('from').direction, column('dateColumn').direction, log.length]).toEqual(['Desc', undefined, 4]);
  // A listener that answers false ends `toggleSort` before the direction changes.
  grid.on('beforesort', () => false);
  click(0);
  expect(column('from').direction).toBe('Desc');
});

test('a column may show another field, with its name and order', () => {
  const { column, texts } = show();
  expect([texts('.gridHeaderCell'), texts('.gridCell')]).toEqual(['From Received', 'Ada Tuesday']);
  column('dateColumn').setDataIndex('sent');
  expect([texts('.gridHeaderCell'), texts('.gridCell')]).toEqual(['From Sent', 'Ada Monday']);
  expect(column('dateColumn').sortProperty).toBe('sendDate');
});

test('keys do to columns what dragging does', () => {
  const { column, grid, texts } = show();
  const press = (key: string, more: KeyboardEventInit) =>
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, ...more }));
  grid.el.querySelectorAll<HTMLElement>('.gridHeaderCell button')[1].focus();
  // The first press moves the column to the front, the second finds no neighbour there and does
  // nothing. Shift then widens it from 120 to 130, which works only if the focus has followed the
  // column.
  press('ArrowLeft', { ctrlKey: true });
  press('ArrowLeft', { ctrlKey: true });
  press('ArrowRight', { shiftKey: true });
  expect([texts('.gridHeaderCell'), column('dateColumn').width]).toEqual(['Received From', 130]);
  press('ArrowRight', { ctrlKey: true });
  expect(texts('.gridHeaderCell')).toBe('From Received');
  expect(document.activeElement?.textContent?.trim()).toBe('Received');
});

test('width, order and visibility return with the next start; headers stand above their cells', () => {
  const first = show();
  first.grid.showColumn(first.column('id'));
  first.grid.moveColumn(first.column('dateColumn'), first.column('from'));
  const edge = first.grid.el.querySelector('.columnEdge') ?? expect.unreachable();
  const left = edge.getBoundingClientRect().left;
  const send = (name: string, clientX: number) =>
    edge.dispatchEvent(new PointerEvent(name, { bubbles: true, cancelable: true, clientX, pointerId: 1 }));
  redraw();
  send('pointerdown', left);
  send('pointermove', left + 30);
  send('pointerup', left + 30);

  // The second grid reads what the first one kept: 120 + 30 = 150 for the dragged column, and
  // still no fixed width for "From", which has a share of the free room.
  const { column, grid, texts } = show();
  expect(texts('.gridHeaderCell')).toBe('Received From Number');
  expect([column('dateColumn').width, column('from').width]).toEqual([150, undefined]);
  const places = (of: string) => [...grid.el.querySelectorAll(of)].map((cell) => cell.getBoundingClientRect().left);
  expect(places('.gridCell')).toEqual(places('.gridHeaderCell'));
});
