import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';

type Query = ApiRecord<'SearchQuery'>;
type Comparator = NonNullable<ApiRecord<'SubCondition'>['comparator']>;

/** What a list can be sorted and tested by: texts, numbers and yes or no. */
export type Value = string | number | boolean;

const collators = new Map<string, Intl.Collator>();

/** Compares texts as people of that language do; with or without regard to letter case. */
function collatorOf(language: string, caseSensitive = false): Intl.Collator {
  const key = `${language}:${caseSensitive}`;
  let collator = collators.get(key);
  if (!collator) {
    collator = new Intl.Collator(isLanguage(language) ? language : 'en', {
      sensitivity: caseSensitive ? 'variant' : 'accent',
      numeric: false,
    });
    collators.set(key, collator);
  }
  return collator;
}

/** Settings hold what clients have put there. */
function isLanguage(code: string): boolean {
  try {
    return Intl.getCanonicalLocales(code).length > 0;
  } catch {
    return false;
  }
}

/**
 * Sorts a copy of the items; equal ones keep the order in which they came. Each item's values are read once.
 * @param read gives an item's value of a column; nothing for a column that can't be sorted by
 */
export function sortBy<T>(
  items: readonly T[],
  orderBy: readonly ApiRecord<'SortOrder'>[],
  read: (item: T, column: string) => Value | undefined,
  language: string,
): T[] {
  if (orderBy.length === 0) return [...items];
  const keys = items.map((item) => ({ item, values: orderBy.map(({ columnName = '' }) => read(item, columnName)) }));
  const orders = orderBy.map(({ direction, caseSensitive }) => ({
    sign: direction === 'Desc' ? -1 : 1,
    collator: collatorOf(language, caseSensitive),
  }));
  keys.sort((a, b) => {
    for (let index = 0; index < orders.length; index++) {
      const { sign, collator } = orders[index];
      const difference = compare(a.values[index], b.values[index], collator);
      if (difference !== 0) return difference * sign;
    }
    return 0;
  });
  return keys.map(({ item }) => item);
}

/** Whether a value passes a condition. Both sides are of one kind; texts are compared without regard to case. */
export function passes(value: Value | undefined, comparator: Comparator, wanted: Value): boolean {
  if (value === undefined) return false;
  if (comparator === 'Like') return fold(String(value)).includes(fold(String(wanted)));
  const difference =
    typeof value === 'string'
      ? compare(fold(value), fold(String(wanted)), collatorOf('en'))
      : Number(value) - Number(wanted);
  switch (comparator) {
    case 'Eq':
      return difference === 0;
    case 'NotEq':
      return difference !== 0;
    case 'LessThan':
      return difference < 0;
    case 'GreaterThan':
      return difference > 0;
    case 'LessEq':
      return difference <= 0;
    case 'GreaterEq':
      return difference >= 0;
  }
}

/** The page of a list that a query asks for. */
export function pageOf<T>(list: readonly T[], { start = 0, limit = -1 }: Query): T[] {
  return limit < 0 ? list.slice(start) : list.slice(start, start + limit);
}

/** A text without accents and letter case, as searches compare it. */
export function fold(text: string): string {
  return text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
}

function compare(a: Value | undefined, b: Value | undefined, collator: Intl.Collator): number {
  if (typeof a === 'string' && typeof b === 'string') return collator.compare(a, b);
  return Number(a ?? 0) - Number(b ?? 0);
}
