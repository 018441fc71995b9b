/*
 * Checks that a Ctrl press gives the typed character in lower case if it is printable ASCII, and
 * otherwise the Latin letter of the key's place.
 */
import { expect, test } from 'vitest';
import { shortcutLetter } from './shortcuts.ts';

// Only `ctrlKey` is set, so the rows need `environment.isMac` to be false.
test.each([
  ['English', 'A', 'KeyA', 'a'],
  ['Russian', 'ф', 'KeyA', 'a'],
  ['Greek', 'Λ', 'KeyL', 'l'],
  ['Hebrew', 'צ', 'KeyM', 'm'],
  ['Arabic', 'لا', 'KeyB', 'b'],
  ['French', 'a', 'KeyQ', 'a'],
  ['French', 'q', 'KeyA', 'q'],
  ['Dvorak', 'u', 'KeyF', 'u'],
  ['Dvorak', ';', 'KeyZ', ';'],
  ['English', 'Enter', 'Enter', undefined],
])('%s keyboard: Ctrl and "%s" at %s mean %s', (_, key, code, letter) =>
  expect(shortcutLetter({ key, code, ctrlKey: true } as KeyboardEvent)).toBe(letter),
);
