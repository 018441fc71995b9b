/** A plain object as it travels. */
export type Plain = Record<string, unknown>;

/**
 * What happens to one member: a function gives its new value, a text names the member whose value it takes over, and
 * `undefined` removes it. The method form lets a function name the type it expects.
 */
export type Rule = string | undefined | { make(value: unknown): unknown }['make'];

/**
 * Rules by the path of the member, applied in their order. What follows a "#" only distinguishes several rules of one
 * member: `{ 'parentId#1': …, folder: 'parentId', 'parentId#2': undefined }`.
 */
export type Rules = { readonly [path: string]: Rule };

/** A function gives one object, several, or nothing for each object. */
export type Mapping = Rules | { map(item: Plain): Plain | readonly Plain[] | undefined }['map'];

/** Writes a member by its dotted path; an absent value removes it. */
export function setFieldValue(item: Plain, path: string, value: unknown): void {
  const names = path.split('.');
  const last = names.pop() ?? path;
  let target = item;
  for (const name of names) {
    let next = own(target, name);
    if (!isPlain(next)) {
      if (value === undefined) return;
      next = {};
      put(target, name, next);
    }
    target = next as Plain; // made or tested just above
  }
  if (value === undefined) delete target[last];
  else put(target, last, value);
}

export function getFieldValue(item: Plain, path: string): unknown {
  let value: unknown = item;
  for (const name of path.split('.')) {
    if (typeof value !== 'object' || value === null) return undefined;
    value = own(value as Plain, name);
  }
  return value;
}

/** Applies rules to an object in place. */
export function applyFieldMapping(rules: Rules | undefined, item: Plain): void {
  for (const [name, rule] of Object.entries(rules ?? {})) {
    const path = name.split('#', 1)[0] ?? name;
    if (typeof rule === 'function') setFieldValue(item, path, rule(getFieldValue(item, path)));
    else setFieldValue(item, path, rule === undefined ? undefined : getFieldValue(item, rule));
  }
}

/** Applies a mapping to a list of objects, which it may change unless they are cloned. */
export function applyMappingOnRecords(mapping: Mapping | undefined, records: Plain[], cloneItems = false): Plain[] {
  if (!mapping && !cloneItems) return records;
  return records.flatMap((record) => {
    const item = cloneItems ? cloneDeep(record) : record;
    if (typeof mapping === 'function') return mapping(item) ?? [];
    applyFieldMapping(mapping, item);
    return [item];
  });
}

/** Copies lists, plain objects and dates; everything else (a file, a function) is handed on. */
export function cloneDeep<T>(value: T): T;
export function cloneDeep(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((entry) => cloneDeep(entry));
  if (value instanceof Date) return new Date(value);
  if (!isPlain(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, entry]) => [name, cloneDeep(entry)]));
}

/** Equal in what a server would get: an absent member and an undefined one are the same. */
export function isSameDeep(first: unknown, second: unknown): boolean {
  if (first === second) return true;
  if (first instanceof Date && second instanceof Date) return first.getTime() === second.getTime();
  if (Array.isArray(first) && Array.isArray(second)) {
    return first.length === second.length && first.every((entry, place) => isSameDeep(entry, second[place]));
  }
  if (!isPlain(first) || !isPlain(second)) return false;
  const names = new Set([...Object.keys(first), ...Object.keys(second)]);
  return [...names].every((name) => isSameDeep(own(first, name), own(second, name)));
}

function isPlain(value: unknown): value is Plain {
  if (typeof value !== 'object' || value === null) return false;
  // every window has an `Object.prototype` of its own
  const prototype = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

// members of objects that came from outside: "constructor" and "__proto__" are names like any other

function own(item: Plain, name: string): unknown {
  return Object.hasOwn(item, name) ? item[name] : undefined;
}

function put(item: Plain, name: string, value: unknown): void {
  Object.defineProperty(item, name, { value, writable: true, enumerable: true, configurable: true });
}
