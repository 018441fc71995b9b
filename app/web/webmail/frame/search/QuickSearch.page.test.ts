/*
 * Drives a mounted `QuickSearch` with key presses in a browser page, and checks what reaches the
 * store and what the box shows. Each test gets a new box, a store that logs its calls as strings,
 * and hints with fixed rows that load lazily like real ones. Most tests call `begin` first,
 * because keys are handled in full only once both lazy parts have loaded.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { LazyPart } from '../../../ui/LazyPart.ts';
import { Hints } from './Hints.ts';
import { QuickSearch } from './QuickSearch.ts';
import type { SearchStore, SearchTarget } from './searchTypes.ts';

const STATES = ['read', 'flagged'].map((name) => ({ name, value: `is:${name}` }));

class StateHints extends Hints {
  // never ends in a test: only a key brings the rows
  override readonly queryDelay = 1_000_000;

  /**
   * Empty text gives the two state rows, any other text a single row that searches for it. The
   * active row thus tells which text the list was last filled for.
   */
  protected fillStore(text: string): boolean {
    const states = STATES.map(({ name, value }) => ({
      id: name,
      category: 'Other',
      display: name,
      search: { value, valueSelect: STATES },
    }));
    this.setRows(text ? [{ category: '', display: text, search: true }] : states);
    return true;
  }
}

class Store implements SearchStore {
  searchText: SearchStore['searchText'];
  readonly calls: string[] = [];

  /**
   * With hints attached, `SearchBox` replaces this text by an object with bubbles, text and target
   * right after the call.
   */
  quicksearch(target: SearchTarget, text: string): void {
    this.searchText = text;
    this.calls.push(target ? `${text} in ${target}` : text);
  }

  resetQuickSearch(): void {
    this.searchText = undefined;
    this.calls.push('reset');
  }

  getLastSearchText() {
    return this.searchText;
  }
}

let box: QuickSearch;
let store: Store;
let hints: LazyPart<Hints>;
const keys = (text: string) => userEvent.keyboard(text);
/**
 * The labels of the bubbles in order, then the typed text: `['read', 'plan']` is one bubble
 * followed by a word.
 */
const shown = () => [...[...box.el.querySelectorAll('.quicksearchitem')].map((one) => one.ariaLabel), box.input.value];

beforeEach(() => {
  box = new QuickSearch().mount(document.body);
  store = new Store();
  hints = box.own(new LazyPart<Hints>(async () => new StateHints()));
  box.setModule(store, hints);
});
afterEach(() => {
  vi.useRealTimers();
  box.destroy();
});

async function begin(): Promise<void> {
  box.focus();
  await Promise.all([box.load(), hints.load()]);
}

test('what is typed and entered before the code has come is kept, with its focus, and searched', async () => {
  box.focus();
  box.input.value = 'plan';
  box.input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  await expect.poll(() => store.calls).toEqual(['plan']);
  expect([document.activeElement === box.input, shown(), hints.part?.isVisible()]).toEqual([true, ['plan'], false]);
});

test('Enter takes the row of the text as it is now', async () => {
  await begin();
  // The rows still belong to the empty text here, as the query delay doesn't run out. Enter has to
  // flush the query first, or it would take the state row instead of `plan`.
  await keys('{ArrowDown}plan');
  await keys('{Enter}');
  expect([store.calls, shown()]).toEqual([['plan'], ['plan']]);
});

test('the field names the active row, and the selection wraps', async () => {
  await begin();
  const active = () => document.getElementById(box.input.getAttribute('aria-activedescendant') ?? '')?.textContent;
  // Down activates `read`, the first of two rows, and up wraps round to `flagged`, the last.
  await keys('{ArrowDown}{ArrowUp}');
  expect([active(), box.input.ariaExpanded]).toEqual(['flagged', 'true']);
  // With the list open, Escape only closes it; the search would be reset by a second one, so
  // `calls` stays empty.
  await keys('{Escape}');
  expect([active(), box.input.ariaExpanded, store.calls]).toEqual([undefined, 'false', []]);
});

test('another row in the place of the active one is news to a screen reader', async () => {
  await begin();
  const active = () => document.getElementById(box.input.getAttribute('aria-activedescendant') ?? '');
  await keys('{ArrowDown}');
  const before = { row: active(), id: active()?.id };
  await keys('plan{ArrowDown}');
  expect([before.row?.isConnected, active()?.textContent, active()?.id === before.id]).toEqual([false, 'plan', false]);
});

test('the list opens where there is room for it, and follows the field', async () => {
  await begin();
  const list = () => document.querySelector('.searchHints')?.getBoundingClientRect() ?? new DOMRect();
  const field = () => box.el.getBoundingClientRect();
  const scroller = document.body.appendChild(document.createElement('div'));
  scroller.style.cssText = 'position:fixed;inset:auto 0 0;height:60px;overflow:auto';
  scroller.innerHTML = '<hr style="height:500px">';
  // Only the timeouts are faked, so that layout and scroll events go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  scroller.prepend(box.el);
  box.focus(); // it was lost by the move, which would close the list a moment later
  await keys('{ArrowDown}');
  vi.advanceTimersByTime(1000);
  // The field sits in a strip 60px high at the bottom of the page, which leaves room for the list
  // only above it.
  await expect.poll(() => [list().height > 40, list().bottom < field().top]).toEqual([true, true]);
  const gap = field().top - list().bottom;
  scroller.scrollTop = 10;
  await expect.poll(() => field().top - list().bottom).toBe(gap);
  scroller.remove();
});

test('bubbles are switched and removed by keys; a double is told by the present values', async () => {
  await begin();
  // The first Enter adds `is:read`; then left goes to that bubble, down opens its selector, and
  // down with Enter switches it to `is:flagged`.
  await keys('{ArrowDown}{Enter}{ArrowLeft}{ArrowDown}{ArrowDown}{Enter}');
  expect(store.calls).toEqual(['is:read', 'is:flagged']);
  // The first bubble now counts as `is:flagged`, so `is:read` can be added again, but the second
  // attempt finds it present and adds nothing.
  await keys('{End}{ArrowDown}{Enter}{ArrowDown}{Enter}');
  expect(shown()).toEqual(['flagged', 'read', '']);
  store.calls.length = 0;
  // Home and Delete remove `flagged`, which searches for `is:read all:a`. The first Backspace only
  // deletes the letter; the second, at the start of the field, removes `read`, and the empty box
  // resets the search.
  await keys('a{Home}{Delete}{End}{Backspace}{Backspace}');
  expect([store.calls, shown(), document.activeElement === box.input]).toEqual([
    ['is:read all:a', 'reset'],
    [''],
    true,
  ]);
});

test('bubbles, text and target come back from another module without a request', async () => {
  await begin();
  hints.part?.setSearchTargets([
    { name: 'Inbox', value: 'inbox' },
    { name: 'All', value: true },
  ]);
  await keys('{ArrowDown}{Enter}plan{Enter}{Shift>}{Tab}{/Shift}{ArrowDown}{ArrowDown}{Enter}');
  // `splice(0)` also empties the log, so the check after the return sees only new calls.
  expect(store.calls.splice(0).at(-1)).toBe('is:read all:plan in true');

  const other = new Store();
  // This module has no hints, so its store keeps a plain string rather than bubbles and text.
  box.setModule(other);
  box.focus();
  await keys('oven{Enter}');
  expect([other.calls, shown()]).toEqual([['oven'], ['oven']]);
  box.setModule(undefined);
  expect(box.hidden).toBe(true);

  box.setModule(store, hints);
  expect([store.calls, shown()]).toEqual([[], ['read', 'plan']]);
  box.focus();
  // The target isn't part of `shown`, so a repeated search has to prove that it came back too.
  await keys('{Enter}');
  expect(store.calls).toEqual(['is:read all:plan in true']);
});
