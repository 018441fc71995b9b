/*
 * Drives `loadLanguage` with a mocked `fetch` and fake timers, and checks what the page then
 * shows: its `lang`, a text from the table and a plural that the German table lacks. Each failure
 * has to end in plain English.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { loadLanguage } from './loadLanguage.ts';
import { lib } from './namespace.ts';
import { tr } from './translate.ts';

const GERMAN = 'dedov.lib.translation = {"t_currentLanguage":"de","common":{"Save":"Sichern"}};';
/**
 * Taken before a test loads anything. A failed load keeps the table that is already there, so
 * German texts would leak into later tests if this were not put back.
 */
const english = lib.translation;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  lib.translation = english;
  document.documentElement.lang = 'en';
});

const answerWith = (text: string) => vi.spyOn(window, 'fetch').mockImplementation(async () => new Response(text));
const shown = () => [document.documentElement.lang, tr('Save'), tr('[day|days]', 'calendar', { t_pluralityBy: 2 })];

test('a table gives the page its texts and its language', async () => {
  const fetched = answerWith(GERMAN);
  expect(await loadLanguage('de')).toBe('de');
  expect([...shown(), fetched.mock.calls[0]?.[0]]).toEqual(['de', 'Sichern', 'days', 'translations/de.js']);
});

// The cut text ends in `"Si` and has no semicolon, so `JSON.parse` throws on the open string; the
// other two fail at the check for `TABLE_START`.
test.each([
  ['cut off', GERMAN.slice(0, -9)],
  ['missing, with a page in its place', '<!doctype html><title>Not found</title><style>p{}</style>'],
  ['an error of the server', '{"error":{"code":1}}'],
])('a table that is %s leaves English', async (_, text) => {
  answerWith(text);
  expect(await loadLanguage('de')).toBe('en');
  expect(shown()).toEqual(['en', 'Save', 'days']);
});

test('a table that comes too late is not mixed in', async () => {
  let answer = (_: Response): void => undefined;
  vi.spyOn(window, 'fetch').mockImplementation(
    (_, { signal } = {}) =>
      new Promise((done, failed) => {
        answer = done;
        signal?.addEventListener('abort', () => failed(signal.reason));
      }),
  );
  const loading = loadLanguage('de');
  // Exactly `PATIENCE`: the abort fires and the mocked fetch rejects.
  await vi.advanceTimersByTimeAsync(3000);
  expect(await loading).toBe('en');
  // The promise is already rejected, so this answer has no effect.
  answer(new Response(GERMAN));
  await vi.runAllTimersAsync();
  expect(shown()).toEqual(['en', 'Save', 'days']);
});

test.each(['en', 'en-gb', '../x', 'xx', ''])('nothing is fetched for "%s"', async (code) => {
  const fetched = answerWith(GERMAN);
  expect([await loadLanguage(code), fetched.mock.calls]).toEqual(['en', []]);
});
