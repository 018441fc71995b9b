import { findBeginning, searchFrom } from './findBeginning.ts';

/** The next entry that begins with the typed letters, else one that has them in its text. */
export function findTyped<T>(
  entries: readonly T[],
  textOf: (entry: T) => string,
  typed: string,
  at: T | undefined,
): T | undefined {
  const found = findBeginning(entries, textOf, typed, at);
  if (found) return found;
  const [word, following] = searchFrom(entries, typed, at);
  return withWords(following, textOf, word);
}

/** The first entry with a word that begins with the typed ones, else with these letters anywhere. */
function withWords<T>(entries: readonly T[], textOf: (entry: T) => string, typed: string): T | undefined {
  const words = wordsIn(typed);
  if (!words) return undefined;
  const having = (part: string) => entries.find((entry) => wordsIn(textOf(entry)).includes(part));
  // a single letter is in nearly every entry
  return having(words) ?? (typed.length > 1 ? having(words.trim()) : undefined);
}

/** In lower case, without accents and signs, and with a blank before each word. */
function wordsIn(text: string): string {
  const plain = text.toLowerCase().normalize('NFD').replace(/\p{M}/gu, '');
  return (plain.match(/[\p{L}\p{N}]+/gu) ?? []).map((word) => ` ${word}`).join('');
}
