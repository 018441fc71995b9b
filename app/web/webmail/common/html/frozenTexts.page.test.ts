/*
 * Exercises `frozenTexts` in a real page, with the browser's own storage, frames and message
 * channels. Names are written as another window would leave them, or by `watch` itself, and read
 * back from `localStorage`. Emptying the storage before a test doesn't empty the module's own
 * memory of shown texts, so the tests take new ids from `newId`.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { frozenTexts } from './frozenTexts.ts';

let count = 0;
const newId = () => `tavrostorage://mail/${++count}`;
const keyOf = (id: string) => `showing ${id}`;
const isNamed = (id: string) => localStorage.getItem(keyOf(id)) !== null;
/** As another window has left it. */
const leaveName = (id: string, age: number) => localStorage.setItem(keyOf(id), String(Date.now() - age));

beforeEach(() => localStorage.clear());

test.each([
  ['a window that never got done', 4000, true],
  ['a window that may be at it', 1000, false],
  ['a window whose clock was ahead', -60_000, true],
])('a name that was left by %s', (_, age, isFrozen) => {
  const id = newId();
  leaveName(id, age);
  // The limit is 3000 ms: an age of 4000 counts as frozen, 1000 doesn't, and -60000 does because
  // it lies in the future.
  expect(frozenTexts.has(id)).toBe(isFrozen);
  frozenTexts.allow(id);
  expect(frozenTexts.has(id)).toBe(false);
});

describe('a text that is being shown', () => {
  test('has its name in the storage until it is painted, and shows again at once', async () => {
    const [id, place] = [newId(), document.body.appendChild(document.createElement('div'))];
    frozenTexts.watch(id, place);
    expect(isNamed(id)).toBe(true);
    await expect.poll(() => isNamed(id)).toBe(false);
    const write = vi.spyOn(Storage.prototype, 'setItem');
    onTestFinished(() => write.mockRestore());
    // The same element and id make `watch` return before it writes.
    frozenTexts.watch(id, place); // a redraw
    expect(write).not.toHaveBeenCalled();
  });

  test('loses its name in a hidden window, and in one that closes', async () => {
    // The callback is dropped, so the name can go only through the step that runs after the
    // layout.
    const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
    onTestFinished(() => frames.mockRestore());
    const [hidden, closed] = [newId(), newId()];
    frozenTexts.watch(hidden, document.createElement('div'));
    await expect.poll(() => isNamed(hidden)).toBe(false);
    // No waiting here: the name must still be there when `pagehide` comes.
    frozenTexts.watch(closed, document.createElement('div'));
    window.dispatchEvent(new PageTransitionEvent('pagehide'));
    expect(isNamed(closed)).toBe(false);
  });

  test('shows also where nothing can be stored', () => {
    for (const name of ['getItem', 'setItem', 'removeItem'] as const) {
      const refused = vi.spyOn(Storage.prototype, name).mockImplementation(() => {
        throw new DOMException('full', 'QuotaExceededError');
      });
      onTestFinished(() => refused.mockRestore());
    }
    const id = newId();
    expect(frozenTexts.has(id)).toBe(false);
    expect(() => frozenTexts.watch(id, document.body)).not.toThrow();
  });
});
