/*
 * Checks how `AppUnloadHandler` answers when a window is left, hidden or shown again. A fake
 * window built on `EventTarget` stands for the page: `leave` calls the installed `onbeforeunload`
 * directly, and the other cases dispatch page events. Each test gets a new window and handler,
 * while the `earlier` mock is shared and cleared.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { AppUnloadHandler, type UnloadListener } from './AppUnloadHandler.ts';

const unsaved = 'The changes performed in this window have not been saved yet.';

/** The members of a window that count when it is left. */
class FakeWindow extends EventTarget {
  /**
   * `earlier` is declared further down; that works because windows are made only in `beforeEach`,
   * after the module has run.
   */
  onbeforeunload: ((event: { returnValue?: unknown }) => unknown) | null = earlier;
  readonly location = { reload: vi.fn() };

  leave(): unknown {
    return this.onbeforeunload?.({});
  }
}

const earlier = vi.fn();
let page: FakeWindow;
let isClosedByHost: boolean;
let handler: AppUnloadHandler;

beforeEach(() => {
  earlier.mockClear();
  isClosedByHost = false;
  page = new FakeWindow();
  // The function reads the variable at each call, so a test can switch the mode after the handler
  // has started.
  handler = new AppUnloadHandler({ closeOnUnload: () => isClosedByHost });
  handler.start(page as unknown as Window); // all that the handler uses
});

test.each([
  [false, unsaved],
  ['Your mail is not sent.', 'Your mail is not sent.'],
])('the browser asks the user when a part refuses with %s', (answer, question) => {
  const last = vi.fn();
  handler.addListener({ onBeforeUnload: () => true });
  handler.addListener({ onBeforeUnload: () => answer });
  handler.addListener({ onBeforeUnload: last });
  expect(page.leave()).toBe(question);
  // The first refusal ends the round: neither the listener behind it nor the window's earlier
  // handler runs.
  expect([last, earlier].map((fn) => fn.mock.calls.length)).toEqual([0, 0]);
});

test('the window goes when nobody refuses, not even one that fails', () => {
  const reported = vi.fn();
  vi.stubGlobal('reportError', reported);
  const saved: UnloadListener = { onBeforeUnload: () => false };
  handler.addListener({
    onBeforeUnload() {
      throw new Error('broken');
    },
  });
  handler.addListener(saved);
  expect(page.leave()).toBe(unsaved);
  handler.removeListener(saved);
  expect(page.leave()).toBeUndefined();
  expect(earlier).toHaveBeenCalledTimes(1);
  // The broken listener is asked at both attempts to leave, and each time its error is reported
  // and counts as no objection.
  expect(reported).toHaveBeenCalledTimes(2);
  vi.unstubAllGlobals();
});

test('where the host closes windows a refusal is silent', () => {
  isClosedByHost = true;
  const neverAsked = vi.fn(() => false);
  handler.addListener({ onBeforeUnload: neverAsked });
  handler.addListener({ onClose: () => true });
  expect(page.leave()).toBeUndefined();
  handler.addListener({ onClose: () => false });
  // A refusal here is a bare false, without the text that a browser would show.
  expect(page.leave()).toBe(false);
  expect(neverAsked).not.toHaveBeenCalled();
});

test('parts clean up in reverse order, and may take themselves off meanwhile', () => {
  const order: string[] = [];
  for (const name of ['first', 'second', 'third']) {
    const listener = {
      onUnload() {
        order.push(name);
        // Taking itself off during the round must not make the handler skip a neighbour.
        handler.removeListener(listener);
      },
    };
    handler.addListener(listener);
  }
  page.dispatchEvent(new Event('pagehide'));
  expect(order).toEqual(['third', 'second', 'first']);
});

test('a page that the browser brings back starts anew', () => {
  // A plain `Event` has no `persisted`, so it is added by hand.
  page.dispatchEvent(Object.assign(new Event('pageshow'), { persisted: false }));
  expect(page.location.reload).not.toHaveBeenCalled();
  page.dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }));
  expect(page.location.reload).toHaveBeenCalledTimes(1);
});
