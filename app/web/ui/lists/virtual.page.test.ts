/*
 * Measures in a real browser whether a grouped, virtual RowView keeps its drawn rows, their
 * heights and its scroll position right while the list is scrolled, changed, loaded anew or
 * steered by keys. Each test gets a new store of 1040 records in 26 groups and a view 300 high
 * that shows it, changes one of them and then looks at the real elements. Work that the view
 * delays runs only when a test moves the faked timers on; after a scroll the tests wait with
 * `redrawn`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { redrawn } from '../testWaits.ts';
import '../../webmail/styles/client.css';
import { html } from '../render.ts';
import { MemoryList } from './ListData.ts';
import { RowView } from './RowView.ts';

interface Person {
  id: string;
  index?: number;
  isTall: boolean;
}

const COUNT = 26 * 40;
const LETTERS = 'abcdefghijklmnopqrstuvwxyz';
/**
 * Every fourth record is tall, and forty in a row share the letter by which the store groups them:
 * 0 gives a0, 40 gives b40, 1039 gives z1039.
 */
const person = (n: number): Person => ({ id: `${LETTERS[Math.floor(n / 40)]}${n}`, isTall: n % 4 === 0 });

let view: RowView<Person>;
let store: MemoryList<Person>;

beforeEach(() => {
  // Faked before the view is made, so that its timers are caught too; animation frames stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  store = new MemoryList(
    Array.from({ length: COUNT }, (_, n) => person(n)),
    ({ id }) => id[0],
  );
  view = new RowView<Person>({
    store,
    isVirtual: true,
    height: 300,
    rowKind: ({ isTall }) => String(isTall),
    groupTitle: (name) => name.toUpperCase(),
    row: ({ id, isTall }) => html`${id}${isTall ? html`<br />second line<br />third line` : ''}`,
  }).mount(document.body);
});
afterEach(() => {
  // Comes before the real timers return, so that a timer cleared here still meets the faked
  // clearTimeout that knows it.
  view.destroy();
  vi.useRealTimers();
});

/** The rows in view must join without a gap or overlap. */
function expectSeamless(): void {
  const lines = [...view.el.querySelectorAll('.listRows:not(.samples) > *')].map((line) =>
    line.getBoundingClientRect(),
  );
  const { bottom, top } = view.el.getBoundingClientRect();
  expect(lines[0].top).toBeLessThanOrEqual(top);
  // Content shorter than the view need only reach its own end.
  expect(lines.at(-1)?.bottom).toBeGreaterThanOrEqual(Math.min(bottom, top + view.el.scrollHeight));
  for (let n = 1; n < lines.length; n++) expect(Math.abs(lines[n].top - lines[n - 1].bottom)).toBeLessThan(0.5);
}

test('only lines near the view are drawn, at their height and in their place', async () => {
  expect(view.getNodes().length).toBeLessThan(20);
  expectSeamless();
  const [first, second] = view.getNodes().map((node) => node.offsetHeight);
  expect(first).toBeGreaterThan(second);
  expect(view.el.scrollHeight).toBeCloseTo(
    (COUNT / 4) * first +
      ((3 * COUNT) / 4) * second +
      26 * (view.el.querySelector<HTMLElement>('.groupTitle')?.offsetHeight ?? 0),
  );
  for (const top of [70, 3000, 3400, 20_000, 1e6, 0]) {
    view.el.scrollTop = top;
    await redrawn();
    expectSeamless();
    expect(view.getNodes().length).toBeLessThan(60);
  }
  vi.advanceTimersByTime(100);
  expect(view.getNodes().length).toBeGreaterThan(25);
  expectSeamless();
});

test('code that scrolls isn’t taken for the user', async () => {
  const log: unknown[] = [];
  // Each event adds three entries, so `log[3]` is the first row of the second event; it depends on
  // the row heights and is left out below. That just two entries follow it shows that no third
  // event came.
  view.on('userscroll', (_, first, last, isAtEnd) => log.push(first, last > first, isAtEnd));
  view.scrollToRow(500, 'top');
  await redrawn();
  expect([view.getVisibleRange().first, log]).toEqual([500, []]);
  view.el.scrollTop = 0;
  await redrawn();
  view.el.scrollTop = 1e6;
  await redrawn();
  expect(log.slice(0, 3)).toEqual([0, true, false]);
  expect(log.slice(4)).toEqual([true, true]);
  expect(view.getVisibleRange().last).toBe(COUNT - 1);
});

test('the record at the top stays there when others come or go above it', () => {
  // A row that isn’t drawn gives NaN, which is close to no number, so the test fails then too.
  const offset = () =>
    (view.getNode(anchor)?.getBoundingClientRect().top ?? Number.NaN) - view.el.getBoundingClientRect().top;
  view.scrollToRow(200, 'top');
  view.scrollByDeltaY(5);
  const anchor = store.getRange()[view.getVisibleRange().first];
  const before = offset();
  // Both new ids begin with a, so the first group grows to 42 records; the removal below then
  // takes away that whole group with its title.
  store.insert(
    0,
    [person(1), person(2)].map((one, n) => ({ ...one, id: `aa${n}` })),
  );
  expect(offset()).toBeCloseTo(before);
  store.remove(store.getRange(0, 49));
  expect(offset()).toBeCloseTo(before);
  expectSeamless();
  const pivot = store.getRange()[400];
  view.setPivotRecord(pivot);
  view.refresh();
  expect(store.getAt(view.getVisibleRange().first)).toBe(pivot);
});

test('other records altogether begin at the top, as another folder does', () => {
  view.scrollToRow(200, 'top');
  // All these ids are known from before, so the place is kept although the row at the top is gone.
  // The second load changes every id, and the list starts anew.
  store.loadRecords(store.getRange().filter((_, n) => n !== 200));
  expect(view.el.scrollTop).toBeGreaterThan(0);
  store.loadRecords(store.getRange().map((one) => ({ ...one, id: `${one.id}'` })));
  expect(view.el.scrollTop).toBe(0);
  expectSeamless();
});

test('the keys reach rows that aren’t drawn, and the title above the first of a group', () => {
  const key = (name: string, keys = {}) => {
    view.el.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, ...keys }));
    vi.advanceTimersByTime(1);
  };
  view.focus();
  key('End');
  expect(view.getNode(COUNT - 1)?.getAttribute('aria-posinset')).toBe(String(COUNT));
  key('PageUp');
  const reached = view.selection.getLastFocused();
  expect(reached && view.getNode(reached)?.className).toContain('selected');
  key('End');
  key('Home', { shiftKey: true });
  expect([view.el.scrollTop, view.selection.getCount()]).toEqual([0, COUNT]);
});

test('a record that changes its kind moves all below it; a folded group gives its room away', () => {
  const record = store.getRange()[1];
  record.isTall = true;
  store.changed(record);
  vi.advanceTimersByTime(1);
  expectSeamless();
  view.collapseGroup('a');
  expectSeamless();
  expect(view.getNodes()[0].textContent).toContain('b40');
  view.expandGroup('a');
  expect(view.getNodes()[0].textContent).toContain('a0');
});
