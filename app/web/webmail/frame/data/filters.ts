import type { Model } from './Model.ts';

/** A comparison: the server gets it as a condition of the query. `cmp` is one of the signs of `comparators`. */
export interface Condition {
  cmp: string;
  value: unknown;
}

/**
 * One of three things: with a condition as its value, a condition of the query; with any other value, a parameter of
 * the call by the name `property`; with a function, a test of the loaded records.
 */
export interface Filter<R extends Model = Model> {
  /** A filter replaces the one with the same id. */
  id?: string;
  property?: string;
  value?: unknown;
  filterFn?(record: R): boolean;
  /** Goes to the server with the next load, and is never applied to loaded records. */
  remoteOnlyFilter?: boolean;
  /** The value may be anywhere in the field's text. */
  anyMatch?: boolean;
  caseSensitive?: boolean;
}

export type Comparator = 'Eq' | 'NotEq' | 'LessThan' | 'GreaterThan' | 'LessEq' | 'GreaterEq' | 'Like';

const signs: Readonly<Record<Comparator, readonly string[]>> = {
  Eq: ['==', '='],
  NotEq: ['!=', '<>'],
  LessThan: ['<'],
  GreaterThan: ['>'],
  LessEq: ['<='],
  GreaterEq: ['>='],
  Like: ['like', '~'],
};

const comparators = new Map(
  Object.entries(signs).flatMap(([name, own]) => [name, ...own].map((sign) => [sign, name as Comparator] as const)),
);

/** The server's name of a comparison sign. */
export function comparatorOf(sign: string): Comparator | undefined {
  return comparators.get(sign);
}

export function isCondition(value: unknown): value is Condition {
  return typeof value === 'object' && value !== null && 'cmp' in value && 'value' in value;
}

/** Whether a loaded record passes a filter. */
export function passes<R extends Model>(record: R, filter: Filter<R>): boolean {
  if (filter.filterFn) return filter.filterFn(record);
  if (filter.property === undefined) return true;
  const actual = record.value(filter.property);
  if (isCondition(filter.value)) return compare(actual, filter.value);
  return matches(actual, filter.value, filter.anyMatch, filter.caseSensitive);
}

/** Whole values unless `anyMatch`; texts without regard to case unless `caseSensitive`. */
export function matches(actual: unknown, value: unknown, anyMatch = false, caseSensitive = false): boolean {
  if (value instanceof RegExp) return value.test(String(actual ?? ''));
  if (typeof value !== 'string') return value instanceof Date ? Number(actual) === Number(value) : actual === value;
  const fold = (text: string) => (caseSensitive ? text : text.toLowerCase());
  const text = fold(String(actual ?? ''));
  return anyMatch ? text.includes(fold(value)) : text === fold(value);
}

function compare(actual: unknown, { cmp, value }: Condition): boolean {
  switch (comparatorOf(cmp)) {
    case 'Eq':
      return matches(actual, value);
    case 'NotEq':
      return !matches(actual, value);
    case 'Like':
      return matches(actual, String(value), true);
    case 'LessThan':
      return isLess(actual, value);
    case 'GreaterThan':
      return isLess(value, actual);
    case 'LessEq':
      return !isLess(value, actual);
    case 'GreaterEq':
      return !isLess(actual, value);
    default:
      return true;
  }
}

function isLess(first: unknown, second: unknown): boolean {
  // dates compare by their number, everything else as it is
  return (first as number) < (second as number);
}
