import { isSameDeep } from './mapping.ts';

export interface EntryRules<T> {
  /** Whether an entry may be what has become of another one, whose key is gone. */
  isLike?(entry: T, former: T): boolean;
  /** What becomes of an entry that both sides have changed; by default it has the user's values. */
  merge?(before: T, own: T, present: T): readonly T[];
}

/**
 * Does to the server's `present` list what the user has done to the one `before`: entries that he added, changed or took
 * out. Everything else stays as others have left it. Entries with the same key are the same one.
 */
export function changeList<T>(
  before: readonly T[],
  own: readonly T[],
  present: readonly T[],
  keyOf: (entry: T) => string,
  { isLike = () => false, merge = (_, mine) => [mine] }: EntryRules<T> = {},
): T[] {
  const [mine, now] = [own, present].map((list) => placesOf(before, list, keyOf, isLike));
  const kept = own.flatMap((entry, index) => {
    const place = mine[index];
    if (place < 0) return entry;
    const [former, current] = [before[place], present[now.indexOf(place)]];
    if (isSameDeep(entry, former)) return current ?? [];
    return current === undefined || isSameDeep(current, former) ? entry : merge(former, entry, current);
  });
  const added = new Set(own.filter((_, index) => mine[index] < 0).map(keyOf));
  return [...kept, ...present.filter((entry, index) => now[index] < 0 && !added.has(keyOf(entry)))];
}

/** Where each entry of a list stood before; -1 for new ones. */
function placesOf<T>(
  before: readonly T[],
  list: readonly T[],
  keyOf: (entry: T) => string,
  isLike: (entry: T, former: T) => boolean,
): number[] {
  const left = new Map<string, number[]>();
  before.forEach((entry, place) => {
    const key = keyOf(entry);
    left.set(key, [...(left.get(key) ?? []), place]);
  });
  // the same address may stand there twice, as that of a person's home and work
  const places = list.map((entry) => left.get(keyOf(entry))?.shift() ?? -1);
  const gone = new Set([...left.values()].flat());
  return places.map((place, index) => {
    if (place >= 0) return place;
    const former = [...gone].find((one) => isLike(list[index], before[one])) ?? -1;
    gone.delete(former);
    return former;
  });
}
