/**
 * There will always be a text that the browser can't lay out, and the newest mail opens at each start. So the browser's
 * storage names a stranger's text while the window is busy with showing it. A name that is still there later was left
 * by a window that never got done.
 */

import { environment } from '../../../ui/environment.ts';

const PREFIX = 'showing ';
/** Milliseconds. Another window may be showing the same text just now, or the page was loaded anew in the middle of it. */
const SAME_TIME = 3000;
const MOST_NAMES = 100;

/** What this window has shown, or its user has asked for. */
const welcome = new Set<string>();
/** What the elements show. */
const shownIn = new WeakMap<Element, string>();
const named = new Set<string>();
let isTidy = false;

/** Texts are told apart by ids, which are the same for all windows: those of events, and message ids of mails. */
export const frozenTexts = {
  /** Whether a window has stopped at this text, so that it waits until the user asks for it. */
  has(id: string): boolean {
    if (welcome.has(id)) return false;
    const since = tryStorage((storage) => storage.getItem(PREFIX + id));
    if (!since) return false;
    const age = Date.now() - Number(since);
    return age < 0 || age > SAME_TIME; // the clock may have been set back
  },

  /** The user wants to see it all the same. */
  allow(id: string): void {
    welcome.add(id);
  },

  /**
   * Whether the text may be shown now, or only when `show` is called. Firefox hands over what was stored at the end of
   * the task, and a text that freezes it leaves no such end: there the name goes one task ahead.
   */
  isReady(id: string, show: () => void): boolean {
    if (!environment.isFirefox || welcome.has(id)) return true;
    name(id, Date.now());
    afterTask(() => {
      welcome.add(id);
      show();
      afterTask(() => unname(id));
    });
    return false;
  },

  /**
   * Call it right before the text gets into `place`; a redraw of what is there costs nothing. Where the text freezes
   * Firefox, only a name from `isReady` is still there later.
   */
  watch(id: string, place: Element): void {
    if (shownIn.get(place) === id) return;
    shownIn.set(place, id);
    welcome.add(id);
    const start = Date.now();
    name(id, start);
    afterTask(() => {
      place.getBoundingClientRect(); // the layout, also in a hidden window, which has no frames
      unname(id);
      const busy = Date.now() - start;
      requestAnimationFrame(() => {
        if (shownIn.get(place) !== id) return;
        name(id, Date.now() - busy);
        afterTask(() => unname(id)); // painted
      });
    });
  },
};

function name(id: string, since: number): void {
  if (named.size === 0) addEventListener('pagehide', unnameAll); // a window that can still say goodbye isn't frozen
  named.add(id);
  tryStorage((storage) => {
    if (!isTidy) removeOldest(storage);
    isTidy = true;
    storage.setItem(PREFIX + id, String(since));
  });
}

function unname(id: string): void {
  named.delete(id);
  tryStorage((storage) => storage.removeItem(PREFIX + id));
}

function unnameAll(): void {
  for (const id of named) unname(id);
}

/** Those of deleted mails would stay for ever. */
function removeOldest(storage: Storage): void {
  const names = Object.keys(storage).filter((key) => key.startsWith(PREFIX));
  if (names.length < MOST_NAMES) return;
  const newestFirst = names.sort((one, other) => Number(storage.getItem(other)) - Number(storage.getItem(one)));
  for (const key of newestFirst.slice(MOST_NAMES / 2)) storage.removeItem(key);
}

/** It may be full or forbidden: then every text shows. */
function tryStorage<T>(act: (storage: Storage) => T): T | undefined {
  try {
    return act(localStorage);
  } catch {
    return undefined;
  }
}

/** Timers would wait for up to a minute in a hidden window. */
function afterTask(run: () => void): void {
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    port1.close();
    run();
  };
  port2.postMessage(undefined);
}
