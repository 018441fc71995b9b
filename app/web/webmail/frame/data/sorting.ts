import type { Model } from './Model.ts';

/** With a capital first letter, comparing is case-sensitive; in small letters it isn't. */
export type Direction = 'ASC' | 'Asc' | 'asc' | 'DESC' | 'Desc' | 'desc';

export interface Sorter<R extends Model = Model> {
  id?: string;
  property?: string;
  direction?: Direction;
  /** Compares two records, in place of `property`. */
  sorterFn?(first: R, second: R): number;
  /** The server sorts by it. By default it follows the store's `remoteSort`. */
  remote?: boolean;
}

export interface Grouper<R extends Model = Model> extends Sorter<R> {
  /** The group's name, in place of the value of `property`. */
  getGroupString?(record: R): string;
}

// in the form of a method, so that a list of mails is also a list of records
export type Comparison<R> = { compare(first: R, second: R): number }['compare'];

const collators = {
  exact: new Intl.Collator(undefined, { sensitivity: 'variant' }),
  loose: new Intl.Collator(undefined, { sensitivity: 'accent' }),
};

/** One comparison of several sorters, the most significant first. */
export function comparisonOf<R extends Model>(sorters: readonly Sorter<R>[]): Comparison<R> {
  const comparisons = sorters.map(({ property, sorterFn, direction = 'ASC' }) => {
    const sign = direction.toLowerCase() === 'desc' ? -1 : 1;
    if (sorterFn) return (first: R, second: R) => sign * sorterFn(first, second);
    const collator = direction === direction.toLowerCase() ? collators.loose : collators.exact;
    return (first: R, second: R) =>
      property === undefined ? 0 : sign * compareValues(first.value(property), second.value(property), collator);
  });
  return (first, second) => {
    for (const compare of comparisons) {
      const order = compare(first, second);
      if (order !== 0) return order;
    }
    return 0;
  };
}

/** The place in a sorted list behind all entries that come before the sought one. */
export function placeIn<T>(sorted: readonly T[], isBefore: (entry: T) => boolean): number {
  let [low, high] = [0, sorted.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (isBefore(sorted[middle])) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** Missing values come first, texts in the order of the user's language. */
function compareValues(first: unknown, second: unknown, collator: Intl.Collator): number {
  if (first === second) return 0;
  if (typeof first === 'string' && typeof second === 'string') return collator.compare(first, second);
  if (first === undefined || first === null) return second === undefined || second === null ? 0 : -1;
  if (second === undefined || second === null) return 1;
  return Number(first) - Number(second) || 0;
}
