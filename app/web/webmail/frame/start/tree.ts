/** Records of records, addressed by keys such as "webmail.im.enabled". */
export type Tree = Record<string, unknown>;

export function isTree(value: unknown): value is Tree {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value at a key; undefined as soon as a part of the path is missing. */
export function valueAt(tree: Tree, key: string): unknown {
  let node: unknown = tree;
  for (const part of key.split('.')) {
    if (!isTree(node) || !Object.hasOwn(node, part)) return undefined;
    node = node[part];
  }
  return node;
}

/** Replaces the value at a key, and makes the missing objects on its path. */
export function setAt(tree: Tree, key: string, value: unknown): void {
  const parts = key.split('.');
  const last = parts.pop() ?? '';
  let node = tree;
  for (const part of parts) {
    const next = Object.hasOwn(node, part) ? node[part] : undefined;
    node = isTree(next) ? next : (node[part] = {});
  }
  node[last] = value;
}

/** Merges records member by member; any other value, lists included, replaces the old one. */
export function merge(into: Tree, from: Tree): void {
  for (const [name, value] of Object.entries(from)) {
    const old = Object.hasOwn(into, name) ? into[name] : undefined;
    if (isTree(value) && isTree(old)) merge(old, value);
    else into[name] = value;
  }
}

export class MissingValues extends Error {
  override readonly name = 'MissingValues';
}

/** A tree with copies of the values at these keys; it is an error when none of them exists. */
export function pick(tree: Tree, keys: readonly string[]): Tree {
  const picked: Tree = {};
  for (const key of keys) {
    const value = valueAt(tree, key);
    if (value !== undefined) setAt(picked, key, structuredClone(value));
  }
  if (Object.keys(picked).length === 0) throw new MissingValues(`There is no ${keys.join(', ')}.`);
  return picked;
}
