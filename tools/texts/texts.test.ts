/*
 * Tests the project as it lies on disk, and then the rules of `collect`, `checkTable` and
 * `writeEnglish` on small made-up sources and tables. The first test fails for a fault in a real
 * text or translation; the others show whether the rules themselves still hold. The cases for
 * tables share one builder and one list of texts.
 */
import { describe, expect, test } from 'vitest';
import { languages } from './characters.ts';
import { collect } from './collect.ts';
import { Language } from './Language.ts';
import { checkTables, collectProject, folders, projectKeys } from './project.ts';
import { checkTable, readTable, writeEnglish } from './tables.ts';

test('the code and the tables of this project hold no fault', () => {
  const { texts, faults, tooEarly } = collectProject();
  expect(tooEarly).toEqual([]);
  expect(faults).toEqual([]);
  expect(checkTables(texts)).toEqual([]);
  // gaps are left to the command: a new English text must not wait for fifteen translators
  const keys = projectKeys(texts);
  expect(languages.flatMap((code) => new Language(code, keys, folders).faults())).toEqual([]);
});

test('finds each text with its context and place', () => {
  const source = `
    const FAILED = 'Failed';
    tr('Save');
    const rows = [{ name: trLater('Low', 'tasks') }];
    t_tr('%1 <b>[day|days]</b>', 'calendar', { t_args: [n], t_pluralityBy: n });
    tr(isNew ? 'Create' : \`Change\`, 'notes'); hooks.translate(FAILED, undefined);
    tr('%1 left', 'mail', options);
    tr(error.message, 'serverMessage', { t_args: error.values });
    function one() { const text = 'One'; tr(text); }
    function two() { const text = 'Two'; if (isNew) { tr(text); } }
    this.parts.hooks.translate('Gone', (isOld ? 'common' : 'mail'));
  `;
  const { texts, faults } = collect('a.ts', source);
  expect(faults).toEqual([]);
  // A choice between two texts or two contexts gives an entry for each branch, both with the same
  // place.
  expect(texts.map(({ text, context, place }) => [context, text, place].join(' '))).toEqual([
    'common Save a.ts:3',
    'tasks Low a.ts:4',
    'calendar %1 <b>[day|days]</b> a.ts:5',
    'notes Create a.ts:6',
    'notes Change a.ts:6',
    'common Failed a.ts:6',
    'mail %1 left a.ts:7',
    'common One a.ts:9',
    'common Two a.ts:10',
    'common Gone a.ts:11',
    'mail Gone a.ts:11',
  ]);
});

test.each([
  [`tr('Save', 'comon')`, 'there is no context "comon"'],
  [`tr('Save', area)`, 'the context must be a literal'],
  [`tr(title, 'mail')`, 'the text must be a literal'],
  ['tr("Hello " + name)', 'the text must be a literal'],
  [`const text = 'One'; const show = (text: string) => tr(text);`, 'the text must be a literal'],
  [`let text = 'One'; text = name; tr(text);`, 'the text must be a literal'],
  [`import { tr as t } from './translate.ts'; t('Save');`, 'under its own name'],
  [`tr('%1 [day|days]', 'calendar', { t_args: [1] })`, 'needs a count'],
  [`tr('%1 of 3', 'mail')`, 'needs values'],
  [`tr('<b>Now</b>', 'mail')`, 'use t_tr'],
])('reports %s', (source, fault) => {
  const { faults } = collect('a.ts', source);
  // The list has a single element, so a source that raised a second fault would fail, too.
  expect(faults).toEqual([expect.stringContaining(fault)]);
});

// A call counts if loading the module runs it: at the top, in a static field or in a function that
// is called on the spot, like the callback of `map`. It doesn't count in a function kept for
// later, in an instance field or in a parameter's default, and neither does `trLater`.
test.each([
  [`const title = tr('Save');`, 1],
  [`class A { static title = t_tr('Save'); }`, 1],
  [`const titles = [1].map(() => tr('Save'));`, 1],
  [`const title = (() => tr('Save'))();`, 1],
  [`const title = trLater('Save'); const row = { title: () => [1].map(() => tr('Save')) };`, 0],
  [`class A { title = tr('Save'); static name(text = tr('Save')) {} }`, 0],
])('counts the calls that run while loading in %s', (source, count) => {
  expect(collect('a.ts', source).tooEarly).toHaveLength(count);
});

describe('a table', () => {
  // The entries go into `common`, the one context that `texts` uses. An empty string leaves that
  // context in place without entries, which is no fault: a table may have gaps.
  const file = (contexts: string, head = '"t_currentLanguage":"cs",') =>
    `dedov.lib.translation = {${head}"common":{${contexts}}};`;
  const texts = [{ text: 'Save', context: 'common', place: 'a.ts:1' }];

  // Placeholders and tags may change their order, because they are sorted before they are
  // compared. Slashes are dropped for that, so `<br/>` equals `<br>`, and `</b>` equals `<b>`.
  // `%1%` is matched as one part, and a source with forms may have a single text as its entry.
  test.each([
    ['"%1 of <b>%2</b>: ":"<b>%2</b> má %1: "'],
    ['"[day|days]":{"t_singular":"den","t_dual":"dny","t_plural":"dní"}'],
    ['"[year|years]":"r."'],
    ['"<br><b>Update now?<b>":"<br/><b>Aktualizovat?</b>"'],
    ['"%1% full":"%1% plný"'],
    ['"Due: ":"期限。"'],
  ])('may hold %s', (entry) => expect(checkTable('cs', file(entry), texts)).toEqual([]));

  // The no-break space stays in the tag when ordinary blanks are taken out, so the two tags
  // differ. In the last case the comma before the closing brace makes `JSON.parse` throw, and its
  // error becomes the fault.
  test.each([
    ['"%1 of %2":"%1 z %1"', 'must hold the same %1'],
    ['"%1 of %2":"%1"', 'must hold the same %1'],
    ['"%s":"%1"', 'must hold the same %1'],
    ['"after {0}":"po"', 'must keep {0}'],
    ['"Wait $val$":"$vel$"', 'must keep {0} and $val$'],
    ['"<b>Now</b>":"Teď"', 'must keep the tags'],
    ['"Now":"<img src=x onerror=run()>"', 'must keep the tags'],
    ['"<a class=x>Now</a>":"<a\u00A0class=x>Teď</a>"', 'must keep the tags'],
    ['"Save":null', 'is one text'],
    ['" messages":"zpráv"', 'must keep the blanks'],
    ['"Delete ":"Smazat"', 'must keep the blanks'],
    ['"Save":""', 'is empty'],
    ['"[day|days]":"[den|dny]"', 'still holds forms'],
    ['"[day|days]":{"t_singular":"den","t_plural":"dní"}', 'needs exactly'],
    ['"[day|days]":{"t_singular":"den","t_dual":"","t_plural":"dní"}', 't_dual is empty'],
    ['"Save":{"t_singular":"a","t_dual":"a","t_plural":"a"}', 'has no forms'],
    ['"Save":"Uložit","Save":"Uchovat"', 'common: "Save" stands there twice'],
    ['"Save":"Uložit",', 'SyntaxError'],
  ])('must not hold %s', (entry, fault) => {
    expect(checkTable('cs', file(entry), texts)).toEqual([expect.stringContaining(fault)]);
  });

  test.each([
    ['a byte-order mark', 'cs', `\uFEFF${file('')}`, 'must begin with "dedov'],
    ['a line break at the end', 'cs', `${file('')}\n`, 'must end with a semicolon'],
    ['another language', 'de', file(''), 'must begin with t_currentLanguage "de"'],
    ['a language in a login table', 'cs_login', file(''), 'names no language'],
    ['nothing', 'cs', 'dedov.lib.translation = null;', 'is no table'],
    ['a misspelt context', 'cs', file('').replace('}};', '},"comon":{}};'), 'comon: is no context'],
    ['a context less than the code', 'cs', file('').replace('common', 'mail'), 'common: is missing'],
  ])('must not have %s', (_, name, content, fault) => {
    expect(checkTable(name, content, texts)).toEqual([expect.stringContaining(fault)]);
  });

  // The old table lacks only the mail text: "Save" has no forms, so English needs no entry for it.
  // Writing keeps "[day|days]", though no text in `found` has it, but builds its forms anew, so
  // "x" is gone.
  test('in English holds the forms of all texts that have some', () => {
    const found = [...texts, { text: '%1 [tag|tags]', context: 'mail', place: 'a.ts:2' }];
    const old = 'dedov.lib.translation = {"t_currentLanguage":"en","tasks":{"[day|days]":"x"}};';
    expect(checkTable('en', old, found)).toEqual([expect.stringContaining('"%1 [tag|tags]" of a.ts:2 is missing')]);
    const written = writeEnglish(readTable(old), found, ['mail', 'tasks']);
    expect(checkTable('en', written, found)).toEqual([]);
    expect(readTable(written)).toEqual({
      t_currentLanguage: 'en',
      mail: { '%1 [tag|tags]': { t_singular: '%1 tag', t_dual: '%1 tags', t_plural: '%1 tags' } },
      tasks: { '[day|days]': { t_singular: 'day', t_dual: 'days', t_plural: 'days' } },
    });
  });
});
