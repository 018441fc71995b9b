/** A record or an array of a configuration, read by names and positions alike. */
export type Tree = Record<string, unknown>;

export type Kind =
  'none' | 'boolean' | 'number' | 'string' | 'function' | 'regexp' | 'date' | 'element' | 'array' | 'object';

export function kindOf(value: unknown): Kind {
  if (value === undefined || value === null) return 'none';
  const type = typeof value;
  if (type === 'boolean' || type === 'number' || type === 'string' || type === 'function') return type;
  if (Array.isArray(value)) return 'array';
  if (value instanceof RegExp) return 'regexp';
  if (value instanceof Date) return 'date';
  return typeof Node !== 'undefined' && (value instanceof Node || value instanceof NodeList) ? 'element' : 'object';
}

/** Arrays and records are containers. Everything else is a leaf, and shared by copies: widgets too. */
export function isContainer(value: unknown): value is Tree {
  const kind = kindOf(value);
  // either kind has members to read
  return kind === 'array' || (kind === 'object' && typeof (value as Tree).t_isInstanceOf !== 'function');
}

export function isRecord(value: unknown): value is Tree {
  return isContainer(value) && !Array.isArray(value);
}

export function emptyLike(container: Tree): Tree {
  return (Array.isArray(container) ? [] : {}) as Tree; // an array is a tree by its positions
}

/** Settings come as JSON, in which `__proto__` is a name like any other; assigning it would change a prototype. */
export function membersOf(tree: Tree): [name: string, value: unknown][] {
  return Object.entries(tree).filter(([name]) => name !== '__proto__');
}

/** Own members only: a name may read "constructor". */
export function own<T>(tree: Readonly<Record<string, T>>, name: string): T | undefined {
  return Object.hasOwn(tree, name) ? tree[name] : undefined;
}

/** Follows names from a value; undefined as soon as a step finds nothing. */
export function walk(start: unknown, names: readonly string[]): unknown {
  return names.reduce((value, name) => (value as Tree | null | undefined)?.[name], start); // any value can be asked
}
