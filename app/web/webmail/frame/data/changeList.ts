import { isSameDeep } from './mapping.ts';

/**
 * Does to the server's `present` list what the user has done to the one `before`: entries that he added, changed or took
 * out. Everything else stays as others have left it. Entries with the same key are the same one.
 */
export function changeList<T>(
  before: readonly T[],
  own: readonly T[],
  present: readonly T[],
  keyOf: (entry: T) => string,
): T[] {
  const [known, mine, now] = [before, own, present].map((list) => byKey(list, keyOf));
  const isTouched = (key: string) => !isSameDeep(mine.get(key), known.get(key));
  const kept = [...mine].flatMap(([key, entry]) => (isTouched(key) ? entry : (now.get(key) ?? [])));
  const news = [...now].flatMap(([key, entry]) => (known.has(key) || mine.has(key) ? [] : entry));
  return [...kept, ...news];
}

/** The same address may stand there twice, as that of a person's home and work. */
function byKey<T>(list: readonly T[], keyOf: (entry: T) => string): Map<string, T> {
  const entries = new Map<string, T>();
  for (const entry of list) {
    let key = keyOf(entry);
    while (entries.has(key)) key += '+';
    entries.set(key, entry);
  }
  return entries;
}
