/**
 * Whether the second record has every member of the first with the same value. Members that hold records or lists only
 * have to exist: a contact's entries carry an `extension` of their own, which doesn't count as a change.
 */
export function isObjectEqual(first: object, second: object | null | undefined): boolean {
  if (!second) return false;
  return Object.entries(first).every(([name, value]) => {
    const other: unknown = Reflect.get(second, name);
    if (other === undefined && !Object.hasOwn(second, name)) return false;
    return (typeof value === 'object' && value !== null) || value === other;
  });
}

/** Compares two lists entry by entry with `isObjectEqual`. */
export function isArrayEqual(first: readonly object[], second: readonly object[]): boolean {
  return first.length === second.length && first.every((entry, index) => isObjectEqual(entry, second[index]));
}

/** Whether the record holds anything beside functions. */
export function hasSomeProperty(object: object): boolean {
  for (const name in object) if (typeof Reflect.get(object, name) !== 'function') return true;
  return false;
}

export function getKeyByValue<T>(object: Readonly<Record<string, T>>, value: T): string | undefined {
  return Object.keys(object).find((name) => object[name] === value);
}
