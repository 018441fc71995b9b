export const TYPED_AHEAD = 700; // a pause of so many milliseconds begins a new word

/**
 * The next entry that begins with the typed letters, and with `inWords` else one that has them in its text. People type
 * the name of a folder or a city, not its whole path; a repeated letter leads on from entry to entry.
 */
export function findTyped<T>(
  entries: readonly T[],
  textOf: (entry: T) => string,
  typed: string,
  at: T | undefined,
  inWords: boolean,
): T | undefined {
  const letters = typed.toLowerCase();
  const isRepeated = [...letters].every((one) => one === letters[0]);
  const word = isRepeated ? letters[0] : letters;
  const from = at ? entries.indexOf(at) + (isRepeated ? 1 : 0) : 0;
  const following = [...entries.slice(from), ...entries.slice(0, from)];
  const found = following.find((entry) => beginsWith(textOf(entry).toLowerCase(), word));
  return found ?? (inWords ? withWords(following, textOf, word) : undefined);
}

function beginsWith(text: string, word: string): boolean {
  return text.startsWith(word) || text.startsWith(word, text.lastIndexOf('/') + 1);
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
