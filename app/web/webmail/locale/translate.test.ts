/*
 * Exercises the path of a text through `tr` and `t_tr`: look-up in the table, choice of the plural
 * form, then filling of the placeholders. The tests share the global `lib`, where `beforeEach`
 * puts a Czech table and a reporter that collects faults. A test that swaps the table relies on
 * `afterEach` to remove it.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { lib, type TranslationTable } from './namespace.ts';
import { t_getGrammarCategory } from './plural.ts';
import { t_tr, tr, trLater } from './translate.ts';

/**
 * The gaps count: `[week|weeks]` has no `t_dual`, `Nothing` is an empty text, `mail` exists
 * without entries, and there is no `tasks` at all.
 */
const czech: TranslationTable = {
  t_currentLanguage: 'cs',
  common: { Save: 'Uložit' },
  calendar: {
    '%1 [day|days]': { t_singular: '%1 den', t_dual: '%1 dny', t_plural: '%1 dní' },
    '[week|weeks]': { t_singular: 'týden', t_plural: 'týdnů' },
    '%1 of %2': 'z %2 je %1',
    '%1 not yet': '%1 ještě&nbsp;ne',
    Nothing: '',
  },
  mail: {},
};

let faults: string[];
beforeEach(() => {
  faults = [];
  lib.translation = czech;
  // With neither this reporter nor a page handler, a fault would be thrown out of `tr`.
  lib.t_reportError = (message, source) => faults.push(`${source}: ${message}`);
});
afterEach(() => {
  delete lib.translation;
  delete lib.t_reportError;
  delete lib.t_htmlEncode;
});

const days = (n: number) => tr('%1 [day|days]', 'calendar', { t_args: [n], t_pluralityBy: n });

test('looks in the context, then in common, then takes English', () => {
  const save = trLater('Save', 'mail');
  // The empty `mail` falls through to `common`. The empty translation stays empty, as `??` passes
  // over null and undefined only.
  expect([tr('Save'), save(), tr('Nothing', 'calendar')]).toEqual(['Uložit', 'Uložit', '']);
  expect(tr('Save', 'tasks')).toBe('Save'); // the table lacks the whole context
  // An inherited member of the table must not count as a text.
  expect(tr('constructor', 'mail')).toBe('constructor');
  expect(tr('')).toBe('');
  expect(faults).toEqual([]);
});

test('chooses the form by the count', () => {
  expect([1, 3, 5, 0].map(days)).toEqual(['1 den', '3 dny', '5 dní', '0 dní']);
  lib.translation = { t_currentLanguage: 'en' };
  expect([1, 3, 0].map(days)).toEqual(['1 day', '3 days', '0 days']);
  const two = { t_args: [2], t_pluralityBy: 2 };
  // A pair needs text on both sides of its bar, so `[|s]` and `[a]` stay as written.
  expect(tr('%1 [is|are] your [delegate|delegates], [|s] [a]', 'sharing', two)).toBe('2 are your delegates, [|s] [a]');
  delete lib.translation;
  // Without a table the source comes back unsplit, and only the value is filled in.
  expect(days(5)).toBe('5 [day|days]');
});

// the categories of the counts in order: s singular, d dual, p plural
test.each([
  ['cs', 'pspppp', [0, 1, 12, 21, 22, 112]],
  ['cs', 'ddp', [2, 4, 5]],
  ['fr', 'ssp', [0, 1, 2]],
  ['ru', 'sspddpp', [1, 21, 11, 2, 22, 12, 111]],
  ['pl', 'spdpdp', [1, 21, 22, 12, 2, 0]],
  ['hr', 'sspdpd', [1, 21, 11, 22, 112, 122]],
  ['de', 'pspp', [0, 1, 2, 21]],
] as const)('counts in %s: %s', (language, categories, counts) => {
  // A table without contexts will do, as only its language is read. In Russian, 111 ends in 1 but
  // also in 11, so it is plural.
  lib.translation = { t_currentLanguage: language };
  expect(counts.map((count) => t_getGrammarCategory(count).charAt(0)).join('')).toBe(categories);
});

test('a login table counts in the language of its page', () => {
  lib.translation = { wlibLoginPage: {} };
  expect(t_getGrammarCategory(3)).toBe('plural');
  // `afterEach` does not clear this, hence the delete below.
  lib.t_engineConstants = { t_CURRENT_LANGUAGE: 'cs' };
  expect(t_getGrammarCategory(3)).toBe('dual');
  delete lib.t_engineConstants;
});

describe('values', () => {
  // Filling is a single pass with a function, so neither a value "%2" nor "$&" is expanded. With
  // one value, "%15" shrinks to "%1"; that one is already filled, so the placeholder stays whole.
  test.each<[string, (string | number)[], string]>([
    ['%1 of %2', ['%2', '$&'], 'z $& je %2'],
    ['%2 %1 %1 %3', ['a', '{%1%}'], '{%1%} a %1 %3'],
    ['%1% full, %15', [1], '1% full, %15'],
    ['%10 %1', ['a', 2, 3, 4, 5, 6, 7, 8, 9, 'j'], 'j a'],
    ['100%', [], '100%'],
    ['no place', ['a'], 'no place'],
  ])('fill %s', (text, t_args, result) => {
    expect(tr(text, 'calendar', { t_args })).toBe(result);
    expect(faults).toEqual([]);
  });

  test('are encoded in markup and stay as they are in plain text', () => {
    const options = { t_args: [`<i>"O'Neil" & Co&nbsp;</i>`] };
    // `&nbsp;` is replaced before the values go in, so one inside a value stays as typed.
    expect(tr('%1 not yet', 'calendar', options)).toBe(`<i>"O'Neil" & Co&nbsp;</i> ještě\u00A0ne`);
    expect(t_tr('%1 not yet', 'calendar', options)).toBe(
      '&lt;i&gt;&quot;O&#39;Neil&quot; &amp; Co&amp;nbsp;&lt;/i&gt; ještě&nbsp;ne',
    );
    expect(t_tr('%1Here%2', 'calendar', { t_args: ['<b>', '</b>'], t_isSecure: true })).toBe('<b>Here</b>');
    // The host's encoder gets the value alone: `<b>` in the text keeps its case.
    lib.t_htmlEncode = (value) => value.toUpperCase();
    expect(t_tr('%1 <b>x</b>', 'calendar', { t_args: ['<i>'] })).toBe('<I> <b>x</b>');
  });
});

// `chosenForm` skips whatever is no string and ends at the English form of the source.
test.each<[string, unknown]>([
  ['no context is one', { mail: null, common: null }],
  ['no text is one', { mail: { Save: 5, '[day|days]': null }, common: [] }],
  ['forms are missing or no texts', { mail: { Save: {}, '[day|days]': { t_singular: 5, t_plural: [] } } }],
])('a broken table leaves English where %s', (_, table) => {
  lib.translation = table as TranslationTable;
  expect([tr('Save', 'mail'), tr('[day|days]', 'mail', { t_pluralityBy: 2 })]).toEqual(['Save', 'days']);
});

describe('faults', () => {
  // In Czech, 3 asks for the dual; it is missing, so the plural stands in. Without a count the
  // singular is returned before filling, which leaves "%1" in place.
  test.each([
    ['a count is missing', () => tr('%1 [day|days]', 'calendar', { t_args: [1] }), '%1 den', 'No plurality parameters'],
    ['a form is missing', () => tr('[week|weeks]', 'calendar', { t_pluralityBy: 3 }), 'týdnů', 'Dual/Paucal not'],
    ['values are missing', () => tr('%1 of %2', 'calendar'), 'z %2 je %1', 'No placeholder parameters'],
  ])('reported when %s', (_, translate, text, reason) => {
    expect(translate()).toBe(text);
    expect(faults).toHaveLength(1);
    expect(faults[0]).toMatch(
      /^translator\.js: Internal error: Translator error\nenMessage: .+\nContext: calendar\n\n/,
    );
    expect(faults[0]).toContain(reason);
  });

  test('go to the handler of the page, or are thrown where there is none', () => {
    delete lib.t_reportError;
    // The percent sign without `t_args` is the fault here; an empty list would avoid it.
    expect(() => tr('50%')).toThrow(/ \[translator\.js:N\/A\]$/);
    const seen: unknown[] = [];
    const page = globalThis as { onerror?: unknown; location?: unknown };
    page.location = { protocol: 'https:', host: 'x.org' };
    page.onerror = (...fault: unknown[]) => seen.push(...fault.slice(1));
    expect(tr('50%')).toBe('50%');
    expect(seen).toEqual(['https://x.org/translator.js', 'N/A']);
    // These globals outlast the test, and a handler left behind would keep later faults from being
    // thrown.
    delete page.onerror;
    delete page.location;
  });
});
