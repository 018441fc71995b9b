import { type ESTree, parseSync } from 'vite';
import { contexts } from '../../app/web/webmail/locale/contexts.ts';
import { type PluralText, TABLE_START, type TranslationTable } from '../../app/web/webmail/locale/namespace.ts';
import { _t_createEngPluralText, pluralGroup } from '../../app/web/webmail/locale/plural.ts';
import type { FoundText } from './collect.ts';

/** Any at all: texts with tags go into the page as they are. */
const tag = /<[a-z/!][^>]*>?/gi;
/** As in "<not specified>", which is no tag and is translated. */
const wordsInBrackets = /^<(?!(?:script|style|iframe|textarea|plaintext)\b)\p{L}[\p{L} ]+>$/iu;
const known: readonly string[] = contexts;

/**
 * Checks one table. `name` is the file's name without its ending, "cs" or "cs_login"; `texts` are those of the code.
 * The shell reads a table by cutting off the first 24 characters and the last one, so a page may still run what the
 * shell refuses.
 */
export function checkTable(name: string, content: string, texts: readonly FoundText[]): string[] {
  if (!content.startsWith(TABLE_START)) return [`${name}: must begin with "${TABLE_START}", without a byte-order mark`];
  if (!content.endsWith(';')) return [`${name}: must end with a semicolon, without a line break`];
  const json = content.slice(TABLE_START.length, -1);
  let table: TranslationTable;
  try {
    table = JSON.parse(json);
  } catch (error) {
    return [`${name}: ${error}`];
  }
  if (!isRecord(table)) return [`${name}: is no table`];
  const faults = [...repeatedNames(json), ...checkHead(name, table)];
  for (const [context, entries] of Object.entries(table)) {
    if (context === 't_currentLanguage') continue;
    if (!isRecord(entries) || !known.includes(context)) faults.push(`${context}: is no context`);
    else {
      for (const [source, entry] of Object.entries(entries)) {
        faults.push(...checkEntry(name, context, source, entry).map((fault) => `${context}: "${source}" ${fault}`));
      }
    }
  }
  if (name === 'en') faults.push(...checkEnglish(table, texts));
  else if (!name.endsWith('_login')) {
    const missing = new Set(texts.map((text) => text.context).filter((context) => !Object.hasOwn(table, context)));
    // without the context its texts don't find those of `common` either
    for (const context of missing) faults.push(`${context}: is missing; add it, if only as {}`);
  }
  return faults.map((fault) => `${name}: ${fault}`);
}

/** The English table has only the plural forms. */
export function writeEnglish(old: TranslationTable, texts: readonly FoundText[], order: readonly string[]): string {
  const table: Record<string, string | Record<string, string | PluralText>> = { t_currentLanguage: 'en' };
  for (const context of order) {
    const entries = old[context];
    const sources = new Set(typeof entries === 'object' ? Object.keys(entries) : []);
    for (const found of texts) if (found.context === context && hasForms(found.text)) sources.add(found.text);
    if (sources.size === 0) continue;
    table[context] = Object.fromEntries([...sources].sort().map((source) => [source, _t_createEngPluralText(source)]));
  }
  return `${TABLE_START}${JSON.stringify(table, null, '\t')};`;
}

export function readTable(content: string): TranslationTable {
  return JSON.parse(content.slice(TABLE_START.length, -1));
}

export const hasForms = (source: string) => source.search(pluralGroup) >= 0;

function checkHead(name: string, table: TranslationTable): string[] {
  if (name.endsWith('_login')) return 't_currentLanguage' in table ? ['a login table names no language'] : [];
  if (Object.keys(table)[0] === 't_currentLanguage' && table.t_currentLanguage === name) return [];
  return [`must begin with t_currentLanguage "${name}"`];
}

function checkEnglish(table: TranslationTable, texts: readonly FoundText[]): string[] {
  const faults: string[] = [];
  for (const { text, context, place } of texts) {
    const entries = table[context];
    if (hasForms(text) && !(typeof entries === 'object' && Object.hasOwn(entries, text))) {
      faults.push(`${context}: "${text}" of ${place} is missing; "node tools/begin.js texts english" adds it`);
    }
  }
  return faults;
}

export function checkEntry(name: string, context: string, source: string, entry: unknown): string[] {
  // Italian needs no word before the days of a repeat rule, and an empty text would be taken for a gap
  if (name === 'it' && context === 'calendar' && source === 'On' && entry === ' ') return [];
  if (typeof entry === 'string') return checkText(source, entry);
  if (!hasForms(source)) return ['has no forms to choose from, so its translation is one text'];
  const forms = ['t_singular', 't_dual', 't_plural'];
  if (!isRecord(entry) || Object.keys(entry).join() !== forms.join()) return [`needs exactly ${forms.join(', ')}`];
  return forms.flatMap((form) => {
    const text = entry[form];
    return (typeof text === 'string' ? checkText(source, text) : ['is no text']).map((fault) => `${form} ${fault}`);
  });
}

function checkText(source: string, text: string): string[] {
  if (text === '') return ['is empty; leave the entry out instead'];
  const faults: string[] = [];
  if (hasForms(text)) faults.push('still holds forms in brackets');
  const isSame = (part: RegExp) => partsOf(source, part) === partsOf(text, part);
  if (!isSame(/%\d+(?:%(?!\d))?|%s?/g)) faults.push('must hold the same %1, %2 … as its source, each once');
  if (!isSame(/\{\d\}|\$val\$/g)) faults.push('must keep {0} and $val$');
  if (!isSame(tag) && !(wordsInBrackets.test(source) && wordsInBrackets.test(text))) faults.push('must keep the tags');
  // after an ideographic full stop no blank is written
  const end = text.endsWith('。') ? '' : /\s*$/.exec(source)?.[0];
  if (/^\s*/.exec(source)?.[0] !== /^\s*/.exec(text)?.[0] || end !== /\s*$/.exec(text)?.[0]) {
    faults.push('must keep the blanks at both ends');
  }
  return faults;
}

/**
 * Sorted, because languages differ in order; tags without slashes, because a source may forget to close one. Only ordinary
 * blanks are left out: another one becomes part of the tag's name.
 */
function partsOf(text: string, part: RegExp): string {
  return (text.match(part) ?? [])
    .map((found) => found.replace(/[/ ]/g, ''))
    .sort()
    .join();
}

/** `JSON.parse` lets the last of two members with one name win in silence. */
function repeatedNames(json: string): string[] {
  const { program } = parseSync('table.js', `(${json})`);
  const statement = program.body[0];
  const faults: string[] = [];
  const look = (node: ESTree.Expression, path: string) => {
    if (node.type === 'ParenthesizedExpression') look(node.expression, path);
    if (node.type !== 'ObjectExpression') return;
    const names = new Set<unknown>();
    for (const property of node.properties) {
      if (property.type !== 'Property' || property.key.type !== 'Literal') continue;
      const name = property.key.value;
      if (names.has(name)) faults.push(`${path}"${name}" stands there twice`);
      names.add(name);
      look(property.value, `${path}${name}: `);
    }
  };
  if (statement?.type === 'ExpressionStatement') look(statement.expression, '');
  return faults;
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
