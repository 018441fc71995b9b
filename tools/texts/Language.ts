/*
 * Keeps the translations of one language in step with the keys of the code, in a main table, a
 * sign-in table and a glossary. The files are read anew on each call and only the keys stay in
 * memory, so edits made between two calls are seen. `flatten` turns the nested tables into single
 * translations, which are matched with the keys by the id from `idOf`, and `writeTables` nests
 * them again. `faults` and `add` judge entries by the same private check, while `gaps` compares
 * what exists with what is needed.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { contexts } from '../../app/web/webmail/locale/contexts.ts';
import { TABLE_START } from '../../app/web/webmail/locale/namespace.ts';
import { _t_createEngPluralText } from '../../app/web/webmail/locale/plural.ts';
import { repeatedLoginTexts } from './fixedKeys.ts';
import { emptyGlossary, type Glossary, isGlossary, missingTerms } from './glossary.ts';
import { idOf, type Key } from './keys.ts';
import { checkEntry, hasForms, isRecord, readTable } from './tables.ts';
import { checkWording, type Entry, formsOf } from './wording.ts';

export interface Folders {
  tables: string;
  glossaries: string;
}

/**
 * One entry with the context and text that make up its key. A text with several forms has an
 * object with `t_singular`, `t_dual` and `t_plural` as its entry.
 */
export interface Translation {
  context: string;
  text: string;
  entry: Entry;
}

const LOGIN = 'wlibLoginPage';
/**
 * Sign-in texts stand in the main table too if `repeatedLoginTexts` names them; texts of other
 * contexts stand there alone. Every translation thus has at least one table, and `missing`,
 * `faults` and `writeTables` must all go by these two tests to agree.
 */
const inMainTable = ({ context, text }: Key | Translation) => context !== LOGIN || repeatedLoginTexts.includes(text);
const inLoginTable = ({ context }: Key | Translation) => context === LOGIN;

/** The two tables and the glossary of one language. The tables must parse: `checkTable` says why one doesn't. */
export class Language {
  readonly #keys: Map<string, Key>;

  constructor(
    readonly code: string,
    keys: readonly Key[],
    private readonly folders: Folders,
  ) {
    this.#keys = new Map(keys.map((key) => [idOf(key), key]));
  }

  get glossaryFile(): string {
    return join(this.folders.glossaries, `${this.code}.json`);
  }

  /**
   * A missing file gives undefined, but a file of the wrong shape throws. `prepareGlossary`
   * therefore stops at a damaged glossary instead of writing over it.
   */
  glossary(): Glossary | undefined {
    if (!existsSync(this.glossaryFile)) return undefined;
    const glossary: unknown = JSON.parse(readFileSync(this.glossaryFile, 'utf8'));
    if (isGlossary(glossary)) return glossary;
    throw new Error(`${this.glossaryFile} needs the lists "style" and "sameAsEnglish", and the words in "terms"`);
  }

  /** Writes the glossary's form, or adds to a glossary the terms that it lacks. */
  prepareGlossary(): void {
    const empty = emptyGlossary();
    const old = this.glossary();
    // Later spreads win, so words already chosen replace the empty ones. `terms` is merged by
    // itself, because the old object would otherwise replace the whole form and new terms would
    // not show up. Terms added by the translator are kept.
    const glossary = { ...empty, ...old, terms: { ...empty.terms, ...old?.terms } };
    mkdirSync(this.folders.glossaries, { recursive: true });
    writeFileSync(this.glossaryFile, `${JSON.stringify(glossary, null, 2)}\n`);
  }

  missing(): Key[] {
    const { main, login } = this.#read();
    // A key that belongs in both tables is missing as soon as one of them lacks it, yet it is
    // listed once.
    return [...this.#keys]
      .filter(([id, key]) => (inMainTable(key) && !main.has(id)) || (inLoginTable(key) && !login.has(id)))
      .map(([, key]) => key);
  }

  /** What is wrong in the entries that exist. */
  faults(): string[] {
    const { main, login } = this.#read();
    const same = this.glossary()?.sameAsEnglish ?? [];
    const faults: string[] = [];
    // An id held by both tables is checked once, with the entry of the sign-in table, since the
    // later one wins in the map.
    for (const [id, translation] of new Map([...main, ...login])) {
      const found = this.#check(translation, same);
      if (login.has(id) && !inLoginTable(translation)) found.push("doesn't belong in the sign-in table");
      if (main.has(id) && !inMainTable(translation)) found.push('belongs in the sign-in table only');
      // Entries can be objects, so their JSON is compared. If the id is in the main table alone,
      // this compares the entry with itself and finds no difference.
      if (main.has(id) && JSON.stringify(main.get(id)) !== JSON.stringify(translation)) {
        found.push('differs between the two tables');
      }
      faults.push(...found.map((fault) => `${this.code}: ${id} ${fault}`));
    }
    return faults;
  }

  /** What is still to be written or removed. */
  gaps(): string[] {
    const files = [this.#file(this.code), this.#file(`${this.code}_login`)];
    const gaps = files.filter((file) => !existsSync(file)).map((file) => `${file} is missing`);
    // Without its files a language would list almost all its keys here, so the missing files are
    // named first and alone.
    if (gaps.length === 0) gaps.push(...this.missing().map((key) => `${idOf(key)} is missing`));
    const { main, login } = this.#read();
    for (const id of new Set([...main.keys(), ...login.keys()])) if (!this.#keys.has(id)) gaps.push(`${id} is no key`);
    const glossary = this.glossary();
    if (!glossary) gaps.push(`${this.glossaryFile} is missing`);
    else {
      if (glossary.style.length === 0) gaps.push('the glossary describes no style');
      gaps.push(...missingTerms(glossary).map((term) => `the glossary has no word for "${term}"`));
    }
    return gaps.map((gap) => `${this.code}: ${gap}`);
  }

  /**
   * Merges `{ context: { key: text or [singular, dual, plural] } }` into the tables. Faulty entries are refused one by
   * one, and old entries whose key has left the code are dropped.
   */
  add(input: unknown): { added: number; refused: string[]; dropped: Translation[] } {
    const { main, login } = this.#read();
    // The sign-in table wins where the two differ, so writing them again settles the difference in
    // its favour. Old entries are carried over without being checked.
    const all = new Map([...main, ...login]);
    const same = this.glossary()?.sameAsEnglish ?? [];
    const refused: string[] = [];
    let added = 0;
    for (const translation of flatten(input)) {
      const id = idOf(translation);
      // An unknown key gets this single fault, and its entry isn't looked at.
      const faults = this.#keys.has(id) ? this.#check(translation, same) : ['is no key'];
      refused.push(...faults.map((fault) => `${id} ${fault}`));
      if (faults.length > 0) continue;
      // Replaces an older entry of the same key, which counts as added too.
      all.set(id, translation);
      added++;
    }
    const isKey = (translation: Translation) => this.#keys.has(idOf(translation));
    // Both tables are written from the same list, even if no entry was accepted, so a repeated
    // sign-in text gets the same entry in both. `flatten` throws on a malformed batch before this
    // point, which leaves the files as they were.
    const tables = writeTables(this.code, [...all.values()].filter(isKey));
    writeFileSync(this.#file(this.code), tables.main);
    writeFileSync(this.#file(`${this.code}_login`), tables.login);
    return { added, refused, dropped: [...all.values()].filter((translation) => !isKey(translation)) };
  }

  #check({ context, text, entry }: Translation, sameAsEnglish: readonly string[]): string[] {
    // The shape comes first: `flatten` only casts the entry, and the checks below rely on a text
    // or a full set of forms.
    const unsound = checkEntry(this.code, context, text, entry);
    if (unsound.length > 0) return unsound;
    const faults = checkWording(this.code, text, entry, hasForms(text));
    // Compares all forms together, after the key has been expanded into its own. `Save` for `Save`
    // is refused unless the glossary lists it, and one listing covers that text in all contexts.
    const isEnglish = formsOf(entry).join() === formsOf(_t_createEngPluralText(text)).join();
    if (isEnglish && !sameAsEnglish.includes(text)) {
      faults.push('equals its key; if that is right, list it under "sameAsEnglish" in the glossary');
    }
    return faults;
  }

  #file(name: string): string {
    return join(this.folders.tables, `${name}.js`);
  }

  #read() {
    const read = (file: string) => {
      // A missing file counts as an empty table, so the first `add` for a language needs no
      // preparation.
      const translations = existsSync(file) ? flatten(readTable(readFileSync(file, 'utf8'))) : [];
      return new Map(translations.map((translation) => [idOf(translation), translation]));
    };
    return { main: read(this.#file(this.code)), login: read(this.#file(`${this.code}_login`)) };
  }
}

/** The contents of a language's two files. */
export function writeTables(code: string, translations: readonly Translation[]): { main: string; login: string } {
  // A nested block arrives as one finished string and isn't shifted again, so `indent` is its full
  // depth from the margin.
  const block = (lines: string[], indent: string) =>
    lines.length === 0 ? '{}' : `{\r\n${lines.map((line) => `${indent}\t${line}`).join(',\r\n')}\r\n${indent}}`;
  const write = (head: string[], names: readonly string[], held: Translation[], colon: string) => {
    const member = (name: string, value: string) => `${quote(name)}${colon}${value}`;
    const valueOfEntry = (entry: Entry) =>
      typeof entry === 'string'
        ? quote(entry)
        : block(
            Object.entries(entry).map(([form, text]) => member(form, quote(text))),
            '\t\t',
          );
    const members = names.map((name) => {
      // Compares code units and not by locale, so the order is the same on every machine: `OK`
      // comes before `[day|days]`, as O is 4F and [ is 5B.
      const entries = held.filter(({ context }) => context === name).sort((a, b) => (a.text < b.text ? -1 : 1));
      return member(
        name,
        block(
          entries.map(({ text, entry }) => member(text, valueOfEntry(entry))),
          '\t',
        ),
      );
    });
    return `${TABLE_START}${block([...head, ...members], '')};`;
  };
  return {
    main: write([`"t_currentLanguage": ${quote(code)}`], contexts, translations.filter(inMainTable), ': '),
    login: write([], [LOGIN], translations.filter(inLoginTable), ':'),
  };
}

/** Spaces that look like a blank are written as escapes, to be recognisable. */
function quote(text: string): string {
  const asEscape = (space: string) => `\\u${space.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}`;
  return JSON.stringify(text).replace(/[\u00A0\u2009\u3000]/g, asEscape);
}

function flatten(table: unknown): Translation[] {
  if (!isRecord(table)) throw new Error('Expected { "context": { "key": "translation" } }');
  return Object.entries(table).flatMap(([context, entries]) => {
    // The main table opens with this member, whose value is a plain text; without the skip the
    // next line would throw.
    if (context === 't_currentLanguage') return [];
    if (!isRecord(entries)) throw new Error(`"${context}" must be a context with its entries`);
    return Object.entries(entries).map(([text, value]) => {
      // A list of any other length stays a list, for `checkEntry` to refuse.
      const isList = Array.isArray(value) && value.length === 3;
      const entry = isList ? { t_singular: value[0], t_dual: value[1], t_plural: value[2] } : value;
      // `checkEntry` looks at its shape before anything relies on it
      return { context, text, entry: entry as Entry };
    });
  });
}
