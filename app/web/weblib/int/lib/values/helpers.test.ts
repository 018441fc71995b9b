/*
 * Checks the library's small helpers: text functions in one table of calls and results, then
 * observers, shared constants, translation files and reminders. Each test starts from a renewed
 * `lib` and an empty `reports`, which collects the messages. Misuse is expected to leave a message
 * there and not to throw, so the tests compare the messages as well as the results.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { lib } from '../namespace.ts';
import { defineLibrary } from '../start/state.ts';
import { t_getSharedConstants, t_parseTranslations, t_setSharedConstants } from './constants.ts';
import { t_todo } from './log.ts';
import { t_notify, t_registerObserver } from './observers.ts';
import * as texts from './texts.ts';

let reports: string[];

beforeEach(() => {
  defineLibrary();
  reports = [];
  lib.t_reportError = (message) => void reports.push(message);
});

/**
 * Longer than the default limit: 47 letters and three dots remain, 50 characters in all. The
 * fourth dot in the expected text is the one before 'b'.
 */
const LONG = 'x'.repeat(60);

// Positions count UTF-8 bytes, and a character that is cut is left out: 'ä' and 'ö' fill bytes 0
// to 3, so an end at 5 falls inside 'ü'. The emoji takes bytes 1 to 4 and is lost from either
// side. 'bigger' guards against finding the class 'big' inside a longer name.
test.each<[name: keyof typeof texts, args: unknown[], result: unknown]>([
  ['t_sliceInBytes', ['äöü', 0, 5], 'äö'],
  ['t_sliceInBytes', ['äöü', 3, 6], 'ü'],
  ['t_sliceInBytes', ['äöü', 1, 2], ''],
  ['t_sliceInBytes', ['äöü', 2], 'öü'],
  ['t_sliceInBytes', ['äöü', 0, 0], ''],
  ['t_sliceInBytes', ['a😀b', 0, 4], 'a'],
  ['t_sliceInBytes', ['a😀b', 4], 'b'],
  ['t_getLengthInBytes', ['aä€😀'], 12],
  ['t_getLengthInBytes', ['aä€😀', true], 5],
  ['t_addElipsis', ['0123456789', 10], '0123456789'],
  ['t_addElipsis', ['0123456789', 9], '012345...'],
  ['_t_addEllipsisToLongWords', [`a ${LONG}.b`], `a ${'x'.repeat(47)}....b`],
  ['_t_addEllipsisToLongWords', ['abcdeäöüäöü', 5], 'abcdeäö...'],
  ['t_buildTooltip', ['a<b'], ' data-tooltip="a&amp;lt;b"'],
  ['t_buildTooltip', ['<b x="1">', true], ' data-tooltip="<b x=&amp;quot;1&amp;quot;>"'],
  ['_t_addClassName', ['bigger', 'big'], 'bigger big'],
  ['_t_addClassName', ['a big', 'big'], 'a big'],
  ['_t_addClassName', [undefined, 'big'], 'big'],
  ['_t_removeClassName', ['bigger', 'big'], 'bigger'],
  ['_t_removeClassName', ['a big c', 'big'], 'a c'],
  ['_t_removeClassName', ['big c', 'big'], ' c'],
  ['t_escapeRe', ['a.b*[c]'], 'a\\.b\\*\\[c\\]'],
  ['t_jsonDecode', ['{'], null],
])('%s of %o', (name, args, result) => {
  expect(Reflect.apply(Reflect.get(texts, name), undefined, args)).toBe(result);
});

test('0, false and objects of a class are not empty', () => {
  expect([undefined, null, '', [], {}].every(texts.t_isEmpty)).toBe(true);
  // A member that holds `undefined` still counts as content. The new `Map` has no entries, but it
  // isn't a plain record.
  expect([0, false, { a: undefined }, new Date(), new Map()].some(texts.t_isEmpty)).toBe(false);
});

test('observers of all events come first, and one that is added meanwhile waits for the next', () => {
  const { t_ALL, t_CHANGED, t_DATA_LOADED } = lib.t_constants.t_EVENT.t_TYPES;
  const subject = {};
  const heard: string[] = [];
  const observer = (name: string) => ({ t_update: () => heard.push(name) });
  // Nobody observes the subject yet, so even the invalid event 0 passes without a report; the same
  // call at the end is reported.
  t_notify(subject, 0);
  t_registerObserver(subject, observer('changed'), [t_CHANGED]);
  t_registerObserver(subject, observer('loaded'), t_DATA_LOADED);
  t_registerObserver(subject, observer('all'));
  // Hears all events and adds an observer in the middle of a notification. 'late' must not be
  // heard in that round, although it is registered for the very event.
  t_registerObserver(subject, { t_update: () => t_registerObserver(subject, observer('late'), t_CHANGED) });
  t_notify(subject, t_CHANGED);
  expect([heard, reports]).toEqual([['all', 'changed'], []]);
  // `t_ALL` serves for registering and isn't an event to send: this call and the next reach no
  // observer, and each leaves a report.
  t_notify(subject, t_ALL);
  t_notify(subject, 0);
  expect([heard.length, reports.length]).toEqual([2, 2]);
});

test('misuse of the shared constants is reported, and the work goes on', () => {
  expect(t_getSharedConstants('a')).toBeNull();
  t_setSharedConstants({ a: 1 });
  // The second call is reported, yet its constants are merged in, so `a` and `b` are both there
  // afterwards.
  t_setSharedConstants({ b: 2 });
  expect(t_getSharedConstants()).toEqual({ a: 1, b: 2 });
  expect([t_getSharedConstants('c', false), t_getSharedConstants('d')]).toEqual([undefined, undefined]);
  expect(reports.map((report) => report.split(' - ')[1])).toEqual([
    'Shared constants are not initialized yet!',
    'Shared constants are already initialized',
    'required constant "d" doesn\'t exist',
  ]);
});

test('a translation file sets table and language; a broken one changes neither', () => {
  // The semicolon and the line break at the end must not reach the JSON parser.
  t_parseTranslations('dedov.lib.t_translation = {"t_currentLanguage":"cs","common":{}};\r\n');
  // The comma before the brace makes the parser throw before anything is assigned, so 'cs' stays
  // in both places.
  t_parseTranslations('dedov.lib.t_translation = {"t_currentLanguage":"de",}');
  expect([lib.t_translation?.t_currentLanguage, lib.t_engineConstants?.t_CURRENT_LANGUAGE]).toEqual(['cs', 'cs']);
  expect(reports).toEqual(['Internal error: Error during translation file parsing']);
});

test('a reminder is written once, and only in debug mode', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  t_todo('before');
  lib._t_debugMode = true;
  // A name that plain objects inherit: a record of written reminders with the usual prototype
  // would seem to hold it already.
  t_todo('constructor');
  t_todo('constructor');
  expect(warn.mock.calls).toEqual([['TODO: constructor']]);
  warn.mockRestore();
});
