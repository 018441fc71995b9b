/*
 * Checks the wording of one entry by the rules of its language: how many forms must differ, tags,
 * the order of link placeholders, and characters. Faults gather in a set, so one that occurs in
 * all three forms is reported once.
 */
import type { PluralText } from '../../app/web/webmail/locale/namespace.ts';
import { checkCharacters } from './characters.ts';

export type Entry = string | PluralText;

const withDual = ['cs', 'sk', 'pl', 'ru', 'hr'];
const withOneForm = ['hu', 'ja', 'zh'];
/** Placeholders without blanks inside are the two ends of a link. */
const enclosesLink = /%1\p{L}[^%]*\p{L}%2/u;

export const formsOf = (entry: Entry): string[] => (typeof entry === 'string' ? [entry] : Object.values(entry));

/** The rules of a language, for an entry whose form is sound. */
export function checkWording(code: string, source: string, entry: Entry, needsForms: boolean): string[] {
  const faults = new Set<string>();
  if (typeof entry === 'string') {
    if (needsForms) faults.add('needs three forms');
  } else if (withOneForm.includes(code)) {
    if (new Set(formsOf(entry)).size > 1) faults.add('must be the same in all three forms');
  } else if (!withDual.includes(code) && entry.t_dual !== entry.t_plural) faults.add('t_dual must repeat t_plural');
  for (const text of formsOf(entry)) {
    if (!closesTags(text)) faults.add('must close its tags in order');
    // A missing `%2` gives -1 and is a fault as well if `%1` is there.
    if (enclosesLink.test(source) && text.indexOf('%2') < text.indexOf('%1')) {
      faults.add('must keep %1 before %2: they enclose a link');
    }
    for (const fault of checkCharacters(code, text)) faults.add(fault);
  }
  return [...faults];
}

/**
 * Works as a stack: in "<b><i>x</b></i>" the first closing tag meets `i`, not `b`, and fails. Tags
 * not listed, such as `<br>`, are passed over.
 */
function closesTags(text: string): boolean {
  const open: (string | undefined)[] = [];
  for (const [, slash, name] of text.matchAll(/<(\/?)(a|b|div|em|i|li|p|small|span|strong|u|ul)(?:\s[^>]*)?>/g)) {
    if (!slash) open.push(name);
    else if (open.pop() !== name) return false;
  }
  return open.length === 0;
}
