// Texts and dates. `tr` gives an English text in the user's language, from the one table in `translations/` that
// `loadLanguage.ts` has fetched; without an entry it stays English. `formatDate.ts` writes dates in the user's formats and
// `parseDate.ts` reads those of the server in the user's time zone; `region.ts` holds both.

import type { TextContext } from './contexts.ts';
import { lib, type PluralText, type TranslationTable } from './namespace.ts';
import { _t_createEngPluralText, t_getGrammarCategory } from './plural.ts';
import { report } from './report.ts';

export interface TextOptions {
  /** Values of the placeholders `%1`, `%2` …; a text with a percent sign needs them, if only an empty list. */
  t_args?: readonly (string | number)[];
  /** The count that selects the form, as in "%1 [day|days]". */
  t_pluralityBy?: number;
  /** A note for translators. */
  t_comment?: string;
}

export interface MarkupOptions extends TextOptions {
  /** The values are markup and go in as they are: never for text from outside. */
  t_isSecure?: boolean;
}

declare const markup: unique symbol;
/** A translated text that holds markup; `asMarkup` takes it into a template. */
export type TranslatedMarkup = string & { readonly [markup]: true };

/**
 * An English text in the user's language, as plain text.
 *
 *     tr('Save', 'common')
 *     tr('%1 [day|days] left', 'calendar', { t_args: [days], t_pluralityBy: days })
 *
 * Text and context are written as literals, so that all texts can be collected from the code.
 */
export function tr(text: string, context: TextContext = 'common', options: TextOptions = {}): string {
  return translate(text, context, options, (value) => value, true);
}

/** The same as markup, for texts that hold tags; the values are encoded. Everything else is served by `tr`. */
export function t_tr(text: string, context: TextContext = 'common', options: MarkupOptions = {}): TranslatedMarkup {
  const encode = options.t_isSecure ? (value: string) => value : (lib.t_htmlEncode ?? t_htmlEncode);
  // the one place where a translated text becomes markup
  return translate(text, context, options, encode, false) as TranslatedMarkup;
}

/**
 * A text in a table of data, which is translated when it is shown.
 *
 *     const priorities = { low: trLater('Low', 'tasks', { t_comment: 'a priority' }) };
 *     priorities.low()
 */
export function trLater(
  text: string,
  context: TextContext = 'common',
  note: Pick<TextOptions, 't_comment'> = {},
): (options?: TextOptions) => string {
  return (options) => tr(text, context, { ...note, ...options });
}

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** Plain text as markup, for the inside of elements and of quoted attributes. */
export function t_htmlEncode(value: string): string {
  return value.replace(/[&<>"']/g, (character) => entities[character] ?? character);
}

function translate(
  source: string,
  context: string,
  options: TextOptions,
  encode: (value: string) => string,
  plain: boolean,
): string {
  if (source === '') return '';
  const fault = (reason: string) =>
    report(`Internal error: Translator error\nenMessage: ${source}\nContext: ${context}\n\n${reason}`, 'translator.js');

  let entry = lookUp(source, context);
  if (typeof entry !== 'string') {
    if (options.t_pluralityBy === undefined) {
      fault('No plurality parameters defined but required!');
      return chosenForm(entry, source, 't_singular');
    }
    const form = forms[t_getGrammarCategory(options.t_pluralityBy)];
    if (entry[form.member] === undefined) fault(form.missing);
    entry = chosenForm(entry, source, form.member);
  }
  if (plain) entry = entry.replaceAll('&nbsp;', '\u00A0');
  if (!entry.includes('%')) return entry;
  if (!options.t_args) {
    fault('No placeholder parameters defined but required!');
    return entry;
  }
  return fill(entry, options.t_args, encode);
}

const forms = {
  singular: { member: 't_singular', missing: 'Singular not defined!' },
  dual: { member: 't_dual', missing: 'Dual/Paucal not defined!' },
  plural: { member: 't_plural', missing: 'Plural not defined!' },
} as const;

function lookUp(source: string, context: string): string | PluralText {
  const table = lib.t_translation ?? lib.translation;
  if (!table) return source;
  // a context that the table lacks takes nothing from `common` either
  const found = own(table, context) && (entryOf(table, context, source) ?? entryOf(table, 'common', source));
  return found ?? _t_createEngPluralText(source);
}

function entryOf(table: TranslationTable, context: string, source: string): string | PluralText | undefined {
  const texts = own(table, context);
  return typeof texts === 'object' && texts ? own(texts, source) : undefined;
}

/** Own members only: a server's message may read "constructor". */
function own<T>(record: { readonly [name: string]: T }, name: string): T | undefined {
  return Object.hasOwn(record, name) ? record[name] : undefined;
}

function chosenForm(entry: PluralText, source: string, member: keyof PluralText): string {
  const english = _t_createEngPluralText(source);
  const forms = [
    entry[member],
    entry.t_plural,
    entry.t_singular,
    typeof english === 'string' ? english : english[member],
  ];
  return forms.find((form) => typeof form === 'string') ?? source;
}

/** Fills the first occurrence of each placeholder; values are never searched for placeholders themselves. */
function fill(text: string, values: readonly (string | number)[], encode: (value: string) => string): string {
  const filled = new Set<number>();
  return text.replace(/%([1-9]\d*)/g, (placeholder, digits: string) => {
    // "%15" with one value is the first value and a 5
    while (Number(digits) > values.length) digits = digits.slice(0, -1);
    const value = values[Number(digits) - 1];
    if (value === undefined || filled.has(Number(digits))) return placeholder;
    filled.add(Number(digits));
    return encode(String(value)) + placeholder.slice(digits.length + 1);
  });
}
