/*
 * Plays typed text through `TypeAhead` under a fake clock and compares the entry it leads to. The
 * table feeds its strings to `type`, which works as a list would: `takes` gets the key and the
 * present choice, and when it accepts the key, `find` gives the next choice. The last test asks
 * `takes` alone about modifier keys, with `environment.isMac` off and on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { environment } from '../environment.ts';
import { Timer } from '../timers.ts';
import { TypeAhead } from './TypeAhead.ts';

beforeEach(() => void vi.useFakeTimers());
// `isMac` is shared state: left on, it would change how later tests read Ctrl and Alt.
afterEach(() => {
  environment.isMac = false;
  vi.useRealTimers();
});

/**
 * The order matters. "Newsletters of old" stands before "Newsletters", so the whole name has to
 * win by rank, not by place. Four entries count as beginning with I, so `iiii` from Inbox comes
 * round to Inbox.
 */
const FOLDERS = [
  'Inbox',
  'Inbox/Suppliers',
  'Drafts',
  'Ben/Inbox',
  'Projects/Harbour Library',
  'Projects/Harbour Library/Reports',
  'Newsletters of old',
  'Newsletters',
  'Été',
  'İzmir',
  'Straße',
  'Λόγος',
  'Мои',
  'Мой счёт',
  'मिल',
  'माल',
  'Reports',
  '@Work',
  '9 and 10',
  '99',
  'America/New_York',
];
const KEYS: Record<string, string> = { '⌫': 'Backspace', '↓': 'ArrowDown', '⇧': 'Shift' };

/** What is chosen in the end; `…` is a pause, `!` a press. */
function type(keys: string, chosen?: string): string | undefined {
  const typeAhead = new TypeAhead<string>(new Timer(), (name) => name);
  const view = new EventTarget() as Window; // only its events matter
  const rest = { altKey: false, ctrlKey: false, metaKey: false, view };
  // `takes` is given this at each key but keeps it just when a word begins, so the second `i` of
  // `ii` still counts from Inbox, not from Inbox/Suppliers.
  let now = chosen;
  for (const sign of keys) {
    // As long as `PAUSE`: with less, the next letter would lengthen the old word.
    if (sign === '…') vi.advanceTimersByTime(700);
    else if (sign === '!') view.dispatchEvent(new Event('pointerdown'));
    else if (typeAhead.takes({ ...rest, key: KEYS[sign] ?? sign }, now)) now = typeAhead.find(FOLDERS);
  }
  return now;
}

test.each([
  // one letter, alone or repeated, steps on
  ['i', 'Inbox', 'Inbox/Suppliers'],
  ['ii', 'Inbox', 'Ben/Inbox'],
  ['i…i', 'Inbox', 'Ben/Inbox'],
  ['iiii', 'Inbox', 'Inbox'],
  ['n', 'Newsletters', 'America/New_York'],
  ['99', undefined, '99'],
  // a longer word is sought from what was chosen before it
  ['inbox', 'Inbox', 'Inbox'],
  ['inbox', 'Drafts', 'Inbox'], // the user's own
  ['inb', 'Inbox/Suppliers', 'Inbox/Suppliers'],
  ['inbo', 'Drafts', 'Inbox'],
  ['new', 'Newsletters', 'Newsletters'],
  // the whole name, its beginning, a word, and letters anywhere
  ['newsletters', undefined, 'Newsletters'],
  ['reports', undefined, 'Reports'],
  ['library', 'Inbox', 'Projects/Harbour Library'],
  ['work', undefined, '@Work'],
  ['@w', undefined, '@Work'],
  ['projects/harb', undefined, 'Projects/Harbour Library'],
  ['rary', undefined, 'Projects/Harbour Library'],
  ['z', 'Inbox', undefined], // it begins no word
  // case and accents
  ['ete', undefined, 'Été'],
  ['ÉT', undefined, 'Été'],
  ['izm', undefined, 'İzmir'],
  ['İZMİR', undefined, 'İzmir'],
  ['strass', undefined, 'Straße'],
  ['λογοσ', undefined, 'Λόγος'],
  ['мой', undefined, 'Мой счёт'],
  ['счет', undefined, 'Мой счёт'],
  ['माल', undefined, 'माल'],
  // blanks
  ['harbour lib', undefined, 'Projects/Harbour Library'],
  ['new york', undefined, 'America/New_York'],
  ['drafts ', undefined, 'Drafts'],
  ['d ', undefined, 'Drafts'],
  [' ', 'Drafts', 'Drafts'],
  // Backspace and other keys
  ['newslettr⌫er', undefined, 'Newsletters of old'],
  ['ii⌫', 'Inbox', 'Inbox/Suppliers'],
  ['rx⌫⌫', 'Drafts', 'Drafts'],
  ['r⌫⌫', undefined, undefined],
  ['newslettr…⌫er', undefined, 'Newsletters of old'],
  ['rx…⌫⌫', 'Drafts', 'Drafts'],
  ['dr!⌫⌫', 'Inbox', 'Drafts'],
  ['dr↓⌫⌫', 'Inbox', 'Drafts'],
  ['ne⇧W', undefined, 'Newsletters of old'],
  ['dr↓r', undefined, 'Projects/Harbour Library/Reports'],
  // nothing
  ['inbix', 'Drafts', undefined],
])('"%s" leads from %s to %s', (keys, before, found) => expect(type(keys, before)).toBe(found));

test('a command is no letter', () => {
  const typeAhead = new TypeAhead<string>(new Timer(), (name) => name);
  const press = (key: string, modifiers = {}) =>
    typeAhead.takes({ altKey: false, ctrlKey: false, metaKey: false, view: null, key, ...modifiers }, undefined);
  // Off the Mac, Ctrl or Alt alone makes a command; both together type a sign.
  expect([press('c', { ctrlKey: true }), press('c', { metaKey: true }), press('c', { altKey: true })]).toEqual(
    Array(3).fill(false),
  );
  expect(press('@', { ctrlKey: true, altKey: true })).toBe(true); // with the right Alt key
  // From here Alt alone types a sign, and Ctrl makes a command even together with Alt.
  environment.isMac = true;
  expect([press('ą', { altKey: true }), press('a', { ctrlKey: true, altKey: true })]).toEqual([true, false]);
});
