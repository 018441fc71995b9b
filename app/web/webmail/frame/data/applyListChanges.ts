import { isSameDeep } from './mapping.ts';

/**
 * Does to the server's `present` list what the user did to an older one: what was added, changed or taken out between
 * `before` and `after`. Everything else stays as others have left it. Entries with the same key are the same entry.
 */
export function applyListChanges<T>(
  present: readonly T[],
  before: readonly T[],
  after: readonly T[],
  keyOf: (entry: T) => unknown,
): T[] {
  if (isSameDeep(present, before)) return [...after]; // also in the user's order
  const byKey = (list: readonly T[]) => new Map(list.map((entry) => [keyOf(entry), entry]));
  const [former, edited, merged] = [byKey(before), byKey(after), byKey(present)];
  for (const key of former.keys()) if (!edited.has(key)) merged.delete(key);
  for (const [key, entry] of edited) if (!isSameDeep(entry, former.get(key))) merged.set(key, entry);
  return [...merged.values()];
}
