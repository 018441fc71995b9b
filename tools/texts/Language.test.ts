/*
 * Tests how texts become keys, which entries a language takes or refuses, and how its files grow.
 * Tests of a language call `setUp`, which gives them real files in a temporary folder, so they
 * share no state. The batch test takes one language from no files to a whole set, and its steps
 * must keep their order because later ones build on the files left by earlier ones.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { collect } from './collect.ts';
import { type Key, listKeys } from './keys.ts';
import { Language } from './Language.ts';
import { mark, writeMarked } from './marked.ts';
import { checkTable } from './tables.ts';

const key = (text: string, context = 'calendar'): Key => ({ context, text, places: [], comments: [] });
const DAYS = '[day|days]';

/**
 * One folder serves for tables and glossaries: their names can't clash, as tables end in `.js` and
 * the glossary in `.json`. The folder is removed after the test, also when it fails.
 */
function setUp(code: string, keys: Key[]) {
  const folder = mkdtempSync(join(tmpdir(), 'texts-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const read = (name: string) => readFileSync(join(folder, name), 'utf8');
  const write = (name: string, content: string) => writeFileSync(join(folder, name), content);
  return { language: new Language(code, keys, { tables: folder, glossaries: folder }), read, write };
}

test('a key stands once, with all its places and notes; the gallery has none', () => {
  const texts = [
    ...collect('a.ts', `tr('Open', 'mail');\ntr('Open', 'mail', { t_comment: 'a verb' });`).texts,
    ...collect('app/web/gallery/a.ts', `tr('Demo');`).texts,
  ];
  // `[day|days]` comes from the table and `Later` from the list, so both lack a place. The two
  // calls for `Open` become one key, and `Demo` is left out because of its folder.
  expect(listKeys(texts, { calendar: { [DAYS]: '' } }, { mail: ['Open'], update: ['Later'] })).toEqual([
    key(DAYS),
    { ...key('Open', 'mail'), places: ['a.ts:1', 'a.ts:2'], comments: ['a verb'] },
    key('Later', 'update'),
  ]);
});

test.each([
  ['de', 'Save', 'Save', 'equals its key'],
  ['de', DAYS, 'Tage', 'needs three forms'],
  ['de', DAYS, ['a', 'b', 'c'], 't_dual must repeat'],
  ['de', DAYS, ['a', 'b'], 'needs exactly'],
  ['ja', DAYS, ['a', 'b', 'b'], 'the same in all three'],
  ['de', '<b>x</b>', '</b>y<b>', 'close its tags'],
  ['de', '%1Confirm it%2', '%2ja%1', 'enclose a link'],
  ['de', 'x', '"y"', 'quote with „“'],
  ['pl', 'x', '„y“', 'quote with „”'],
  ['sv', 'x', '”y”', 'straight marks'],
  ['it', 'x', "l'ora", 'apostrophe'],
  ['de', 'On', ' ', 'blanks'],
  ['ru', 'x', 'Пaпка', 'mixes Latin and Cyrillic'],
  ['zh', 'x', '郵件', '郵, outside GB 2312'],
  ['ja', 'x', '件名:', 'full-width'],
  ['fr', 'x', 'Objet :', 'no-break space'],
  ['fr', '<b>x</b>', '<b>Quoi?</b>', 'no-break space'],
  ['hu', 'x', '5\u00A0MB', 'no no-break space'],
])('%s refuses for %s the entry %j', (code, text, entry, fault) => {
  const { language } = setUp(code, [key(text)]);
  // The list must hold exactly one fault, so the entry of a new row may break one rule and no
  // other.
  expect(language.add({ calendar: { [text]: entry } }).refused).toEqual([expect.stringContaining(fault)]);
  expect(language.missing()).toHaveLength(1);
});

// Entries close to a rule that must still pass: placeholders may change their order, quotes inside
// a tag don't count as quotation marks, and the colon in `10:30` needs no space before it in
// French.
test.each([
  ['ru', DAYS, ['день', 'дня', 'дней']],
  ['de', '%1x%2', '%2 mal %1'],
  ['de', '<b>Now?<b>', '<b>Jetzt?</b>'],
  ['de', '<a class="a">x</a>', '<a class="a">„y“</a>'],
  ['de', '<not specified>', '<nicht angegeben>'],
  ['it', 'On', ' '],
  ['fr', 'x', 'À 10:30, d’accord\u00A0?'],
  ['zh', 'x', '邮件：“收件箱”'],
])('%s takes for %s the entry %j', (code, text, entry) => {
  const { language } = setUp(code, [key(text)]);
  expect(language.add({ calendar: { [text]: entry } })).toEqual({ added: 1, refused: [], dropped: [] });
});

test('a language grows batch by batch until it is whole', () => {
  const keys = [key('OK'), key(DAYS), key('Password', 'wlibLoginPage'), key('2FA Code', 'wlibLoginPage')];
  const { language, read, write } = setUp('cs', keys);
  // Two tables and the glossary. The four missing keys aren't listed while a table file is absent.
  expect(language.gaps()).toHaveLength(3);
  language.prepareGlossary();
  // In the written form, `style` comes before `sameAsEnglish`, so the first `[]` is the style and
  // the second the list of equal texts. The result is held back until the empty glossary has been
  // tested.
  const glossary = read('cs.json').replaceAll('""', '"slovo"').replace('[]', '["formal"]').replace('[]', '["OK"]');
  const first = language.add({ calendar: { [DAYS]: ['den', 'dny', 'dní'], Typo: 'x' } });
  expect(first.refused).toEqual(['calendar: "Typo" is no key']);
  expect(language.gaps()).toEqual(
    expect.arrayContaining(['cs: calendar: "OK" is missing', 'cs: the glossary has no word for "folder"']),
  );

  write('cs.json', glossary);
  // A second call must keep the words filled in by hand; otherwise the gaps of the glossary would
  // come back below.
  language.prepareGlossary();
  // `OK` equals its key and passes because the glossary now lists it.
  language.add({ calendar: { OK: 'OK' }, wlibLoginPage: { Password: 'Heslo', '2FA Code': 'Kód\u00A02FA' } });
  expect([...language.gaps(), ...language.faults(), ...checkTable('cs', read('cs.js'), [])]).toEqual([]);
  expect(read('cs.js')).toContain('\t\t"OK": "OK",\r\n\t\t"[day|days]": {\r\n\t\t\t"t_singular": "den",');
  expect(read('cs_login.js')).toBe(
    'dedov.lib.translation = {\r\n\t"wlibLoginPage":{\r\n\t\t"2FA Code":"Kód\\u00A02FA",\r\n\t\t"Password":"Heslo"\r\n\t}\r\n};',
  );

  // One replacement plants three things in the main table: another word for `Password`, a text
  // that belongs in the sign-in table alone, and a key that doesn't exist.
  write('cs.js', read('cs.js').replace('"Heslo"', '"Klíč", "2FA Code": "Kód\u00A02FA", "Gone": "Pryč"'));
  write('cs_login.js', read('cs_login.js').replace('{', '{"calendar":{"OK":"OK"},'));
  expect(language.faults()).toEqual(
    expect.arrayContaining([
      `cs: calendar: "OK" doesn't belong in the sign-in table`,
      'cs: wlibLoginPage: "Password" differs between the two tables',
      'cs: wlibLoginPage: "2FA Code" belongs in the sign-in table only',
    ]),
  );
  expect(language.gaps()).toEqual(['cs: wlibLoginPage: "Gone" is no key']);
  // Even an empty batch writes both tables anew. That drops `Gone`, puts misplaced entries where
  // they belong and settles `Password` by the sign-in table, so nothing is left to report.
  expect(language.add({}).dropped).toEqual([{ context: 'wlibLoginPage', text: 'Gone', entry: 'Pryč' }]);
  expect([...language.gaps(), ...language.faults()]).toEqual([]);
});

test('marked texts are longer and keep what the code fills in', () => {
  // The outer blanks stay outside the brackets.
  expect(mark(' Save draft ')).toBe(' [Šáṽé ďřáḟť~~] ');
  const keys = [key('<a class="x">%1</a> of {0}, $val$ at %s: '), key(`%1 ${DAYS}`)];
  const { main } = writeMarked('de', keys);
  expect(checkTable('de', main, [])).toEqual([]);
  expect(main).toContain('"t_plural": "[%1 ďáýš~]"');
});
