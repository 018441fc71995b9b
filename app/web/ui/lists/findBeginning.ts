export const TYPED_AHEAD = 700; // a pause of so many milliseconds begins a new word

/** The typed letters, and the entries in the order in which they are tried: a repeated letter leads on from one to the next. */
export function searchFrom<T>(entries: readonly T[], typed: string, at: T | undefined): [word: string, following: T[]] {
  const letters = typed.toLowerCase();
  const isRepeated = [...letters].every((one) => one === letters[0]);
  const from = at ? entries.indexOf(at) + (isRepeated ? 1 : 0) : 0;
  return [isRepeated ? letters[0] : letters, [...entries.slice(from), ...entries.slice(0, from)]];
}

/** The next entry that begins with the typed letters. People type the name of a folder or a city, not its whole path. */
export function findBeginning<T>(
  entries: readonly T[],
  textOf: (entry: T) => string,
  typed: string,
  at: T | undefined,
): T | undefined {
  const [word, following] = searchFrom(entries, typed, at);
  return following.find((entry) => {
    const text = textOf(entry).toLowerCase();
    return text.startsWith(word) || text.startsWith(word, text.lastIndexOf('/') + 1);
  });
}
