import { _t_createEngPluralText } from '../../app/web/webmail/locale/plural.ts';
import type { Key } from './keys.ts';
import { writeTables } from './Language.ts';

const plain = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ';
const accented = 'áḃčďéḟğĥíĵķľṁñöṗɋřšťüṽŵẋýžÁḂČĎÉḞĞĤÍĴĶĽṀÑÖṖɊŘŠŤÜṼŴẊÝŽ';
/** Tags, entities and placeholders must go on working; the group is a letter outside them. */
const parts = /<\/?[a-z][^>]*>|&\w+;|%s|\$val\$|([a-z])/gi;

/** A text with accents, in brackets and 40 % longer, so that untranslated texts and cut labels are easy to see. */
export function mark(text: string): string {
  const core = text.trim();
  const words = core.replace(parts, (part, letter?: string) =>
    letter ? accented.charAt(plain.indexOf(letter)) : part,
  );
  const length = Math.max(0, Math.ceil(core.replace(/<[^>]*>/g, '').length * 0.4) - 2);
  // in pieces of a word's length, so that a long text can still wrap
  const padding = '~'.repeat(length).replace(/(~{8})~(?=~)/g, '$1 ');
  return text.replace(core, () => `[${words}${padding}]`);
}

/** Both tables of marked texts, posing as the language `code`. */
export function writeMarked(code: string, keys: readonly Key[]): { main: string; login: string } {
  const translations = keys.map(({ context, text }) => {
    const english = _t_createEngPluralText(text);
    if (typeof english === 'string') return { context, text, entry: mark(english) };
    const forms = Object.entries(english).map(([form, words]) => [form, mark(words)]);
    return { context, text, entry: Object.fromEntries(forms) };
  });
  return writeTables(code, translations);
}
