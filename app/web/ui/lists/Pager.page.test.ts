/*
 * Drives a real pager in the page against a store in memory that cuts a given total into pages of
 * 50. A click or a typed number passes through `goTo` to `loadPage`, whose `load` event makes the
 * pager renew its text, buttons and field. The tests then compare what is displayed with the page
 * numbers that the store has noted.
 */
import { afterEach, expect, test } from 'vitest';
import '../../webmail/styles/client.css';
import { NumberField } from '../fields/NumberField.ts';
import { type ListRecord, MemoryList } from './ListData.ts';
import { Pager, type PagerConfig } from './Pager.ts';

class Pages extends MemoryList<ListRecord> {
  currentPage = 1;
  pageSize = 50;
  rowsBefore = 0;
  readonly loaded: number[] = [];

  #total: number;

  constructor(total: number) {
    super();
    this.#total = total;
    // Needs `#total`, so it comes last. No pager listens yet; one reads this first page when it
    // binds the store.
    this.loadPage(1);
  }
  getTotalCount() {
    return this.#total;
  }
  loadPage(page: number) {
    this.currentPage = page;
    this.loaded.push(page);
    // With a total of 120, page 3 gets min(50, 120 - 100) = 20 rows; a page past the end gets
    // none.
    const rows = Math.min(this.pageSize, Math.max(this.#total - (page - 1) * this.pageSize, 0));
    this.loadRecords(Array.from({ length: rows }, (_, n) => ({ id: String(n) })));
  }
}

const pagers: Pager[] = [];
afterEach(() => {
  for (const pager of pagers.splice(0)) pager.destroy();
});

function show(total: number, config: PagerConfig = {}) {
  const store = new Pages(total);
  const pager = new Pager({ store, emptyMsg: 'Nothing', ...config });
  pagers.push(pager);
  pager.mount(document.body);
  const button = (name: string) => {
    // Counts buttons in the pager's default order, the range being one too, so it doesn't hold for
    // other `parts`.
    const at = ['first', 'prev', 'displayItem', 'next', 'last'].indexOf(name);
    return pager.el.querySelectorAll<HTMLElement>('button')[at];
  };
  const enabled = () => ['first', 'prev', 'next', 'last'].filter((name) => !button(name).ariaDisabled).join();
  return { button, enabled, pager, store };
}

test('leafs through the pages and says where it is', () => {
  const { button, enabled, pager, store } = show(120);
  expect([pager.displayItem.text, enabled()]).toEqual(['1 – 50 / 120', 'next,last']);
  const { left } = button('next').getBoundingClientRect();
  button('last').click();
  pager.displayItem.update();
  expect(button('next').getBoundingClientRect().left).toBe(left); // it stays under the pointer
  expect(pager.displayItem.text).toBe('101 – 120 / 120');
  button('prev').click();
  expect([store.currentPage, pager.displayItem.text]).toEqual([2, '51 – 100 / 120']);
  store.rowsBefore = 3;
  // Page 2 starts at 51, less the 3 repeated rows: 48.
  expect(pager.getPageData()).toMatchObject({ fromRecord: 48, toRecord: 100 });
  pager.on('beforechange', (_, page) => page !== 3);
  button('next').click();
  // The refused page 3 adds no second 3 at the end.
  expect(store.loaded).toEqual([1, 3, 2]);
});

test('an empty list has no pages, and a single one may need no pager', () => {
  const { enabled, pager } = show(0);
  // No records make 0 pages, so even page 1 is out of range.
  expect([pager.displayItem.text, enabled(), pager.goTo(1)]).toEqual(['Nothing', '', false]);
  expect(show(50, { hidesAtOnePage: true }).pager.hidden).toBe(true);
});

test('a typed number leads to its page, or back to the present one', () => {
  const { pager, store } = show(120, { parts: ['inputItem'], input: new NumberField({ minValue: 1 }) });
  const field = pager.el.querySelector('input') ?? expect.unreachable();
  const type = (text: string) => {
    field.focus();
    field.value = text;
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    return [store.currentPage, field.value];
  };
  expect(type('3')).toEqual([3, '3']);
  // 120 records end at page 3: `goTo(4)` returns false and the field gets the present page back.
  expect(type('4')).toEqual([3, '3']);
  expect(type('')).toEqual([3, '3']);
});
