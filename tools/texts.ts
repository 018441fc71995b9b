/*
 * Runs the translation tools from the command line. Past the check of the language code, a run
 * collects the texts of the code and turns them into keys, and the first argument then picks a
 * check, a listing or a step that writes files. Where a code is given, a `Language` joins those
 * keys with the tables and glossary of that language. Faults pass through `fail` to standard error
 * and set the exit code without ending the process, while results pass through `print` to standard
 * output.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { contexts } from '../app/web/webmail/locale/contexts.ts';
import { languages } from './texts/characters.ts';
import type { Collected } from './texts/collect.ts';
import { missingTerms } from './texts/glossary.ts';
import { idOf, type Key } from './texts/keys.ts';
import { Language } from './texts/Language.ts';
import { writeMarked } from './texts/marked.ts';
import { checkTables, collectProject, folders, projectKeys, translations } from './texts/project.ts';
import { readTable, writeEnglish } from './texts/tables.ts';
import { terms } from './texts/terms.ts';

const usage = `texts                            checks the code and all languages
texts check <code>               checks one language
texts glossary <code>            writes the glossary's form and prints the terms that have no word yet
texts missing <code> [context…]  prints the keys still to translate, each with its place and note
texts add <code> <file>          merges { "context": { "key": "text" or [singular, dual, plural] } } into the tables
texts marked [code]              writes tables of marked texts, for a browser to get in place of that language's
texts list                       prints each text of the code with its context and place
texts english                    adds new texts with several forms to the English table
<code>: ${languages.join(', ')}`;

const MARKED_FOLDER = '.cache/marked';

export default async function texts([command, code, ...rest]: string[]): Promise<void> {
  // Stands before the project is collected, so that a mistyped code ends here and no file name is
  // built from it.
  if (code !== undefined && !languages.includes(code)) return fail([usage]);
  const found = collectProject();
  const keys = projectKeys(found.texts);
  const language = code === undefined ? undefined : new Language(code, keys, folders);
  if (command === undefined) return checkAll(found, keys);
  if (command === 'list') {
    return print(found.texts.map(({ text, context, place }) => `${context}\t${JSON.stringify(text)}\t${place}`));
  }
  if (command === 'english') {
    const file = `${translations}/en.js`;
    writeFileSync(file, writeEnglish(readTable(readFileSync(file, 'utf8')), found.texts, contexts));
    return report(keys, [...found.faults, ...checkTables(found.texts)]);
  }
  if (command === 'marked') return marked(code ?? 'de', keys);
  if (language && command === 'check') return report(keys, checkLanguage(language, checkTables(found.texts)));
  if (language && command === 'glossary') return glossary(language);
  if (language && command === 'missing') return missing(language, rest);
  if (language && command === 'add' && rest.length === 1 && rest[0]) return add(language, rest[0]);
  // Also reached when a command that needs a language came without a code, as `language` is then
  // undefined, and when `add` got no file or more than one.
  fail([usage]);
}

function checkAll(found: Collected, keys: Key[]): void {
  const ofForm = checkTables(found.texts);
  const ofLanguages = languages.flatMap((code) => checkLanguage(new Language(code, keys, folders), ofForm));
  // A fault of form arrives twice, from `ofForm` and from the language it belongs to. The set
  // keeps one of them, so the printed count is right too.
  report(keys, [...new Set([...found.faults, ...found.tooEarly, ...ofForm, ...ofLanguages])]);
}

/** Faults of form come first and alone: such a table may not even parse. */
function checkLanguage(language: Language, ofForm: string[]): string[] {
  // Relies on a fault of form beginning with the code of its language.
  const own = ofForm.filter((fault) => fault.startsWith(language.code));
  return own.length > 0 ? own : [...language.faults(), ...language.gaps()];
}

function glossary(language: Language): void {
  language.prepareGlossary();
  // Reads the file that was just written, so terms added with an empty word count as open.
  const open = missingTerms(language.glossary());
  print([...open.map((term) => `${term}\t${terms[term]}`), `${open.length} terms to fill in ${language.glossaryFile}`]);
}

function missing(language: Language, wanted: string[]): void {
  const known: readonly string[] = contexts;
  const unknown = wanted.filter((context) => !known.includes(context));
  // One unknown context stops the command before any key is printed, and all unknown ones are
  // named together.
  if (unknown.length > 0) {
    fail(unknown.map((context) => `there is no context "${context}"`));
    return;
  }
  const all = language.missing();
  for (const context of wanted.length > 0 ? wanted : known) {
    const keys = all.filter((key) => key.context === context);
    if (keys.length === 0) continue;
    const lines = keys.map(({ text, places, comments }) =>
      [JSON.stringify(text), places[0] ?? 'not in the code', ...comments].join('\t'),
    );
    print([`# ${context} (${keys.length})`, ...lines]);
  }
  // Counts the whole language, even when some contexts were picked.
  print([`${all.length} keys to translate in all`]);
}

function add(language: Language, file: string): void {
  const { added, refused, dropped } = language.add(JSON.parse(readFileSync(file, 'utf8')));
  for (const old of dropped) print([`dropped, as it is no key any more: ${idOf(old)}: ${JSON.stringify(old.entry)}`]);
  // The accepted entries are already in the tables by now; refused ones make the exit code 1 but
  // undo nothing.
  fail(refused.map((fault) => `refused: ${fault}`));
  // `missing` reads the tables again, so the entries just added are no longer counted.
  print([`${added} added, ${language.missing().length} keys to translate`]);
}

function marked(code: string, keys: Key[]): void {
  const { main, login } = writeMarked(code, keys);
  mkdirSync(MARKED_FOLDER, { recursive: true });
  writeFileSync(`${MARKED_FOLDER}/${code}.js`, main);
  writeFileSync(`${MARKED_FOLDER}/${code}_login.js`, login);
  print([`${keys.length} keys in ${MARKED_FOLDER}/${code}.js and ${code}_login.js`]);
}

function report(keys: Key[], faults: string[]): void {
  fail(faults);
  print([`${keys.length} keys, ${faults.length} faults`]);
}

function fail(faults: string[]): void {
  for (const fault of faults) console.error(fault);
  // Setting `exitCode` instead of calling `process.exit` lets callers go on, as `report` does to
  // print its count. An empty list leaves the code as it was.
  if (faults.length > 0) process.exitCode = 1;
}

function print(lines: string[]): void {
  console.log(lines.join('\n'));
}
