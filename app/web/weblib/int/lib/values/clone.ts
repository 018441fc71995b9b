import { lib, reportInternal } from '../namespace.ts';
import { emptyLike, isContainer, isRecord, kindOf, membersOf, own, type Tree } from './tree.ts';

export type CopyFlags = {
  t_removeUndefinedProperties?: boolean;
  /** False: members that the copy has keep their values, containers too. */
  t_replaceExisting?: boolean;
  /** False: members that the copy lacks aren't added. */
  t_addNonExisting?: boolean;
};

const COPY_FLAGS = { t_removeUndefinedProperties: false, t_replaceExisting: true, t_addNonExisting: true };

export { isContainer as _t_isEnumerable };

/** A deep copy, without the members of records that hold `undefined`. */
export function _t_cloneObject<T>(source: T): T {
  // the copy has the shape of its source
  if (Array.isArray(source)) return source.map(_t_cloneObject) as T;
  if (!isContainer(source)) return source;
  const members = membersOf(source).filter(([, value]) => value !== undefined);
  return Object.fromEntries(members.map(([name, value]) => [name, _t_cloneObject(value)])) as T;
}

/** A deep copy with further members merged in. */
export function t_cloneObject<T>(source: T, members?: object, flags: CopyFlags = {}): T {
  _t_applyDefaults(flags, COPY_FLAGS);
  const copy = _t_cloneObject(source);
  if (isContainer(copy) && isContainer(members)) _t_applyNewProperties(copy, members, flags);
  if (flags.t_removeUndefinedProperties === true) t_removeUndefinedProperties(copy);
  return copy;
}

/** Merges members into the target, which then shares no container with them. */
export function _t_applyNewProperties(target: Tree, members: Tree, flags: CopyFlags = {}): Tree {
  for (const [name, value] of membersOf(members)) {
    const old = own(target, name);
    if ((old === undefined ? flags.t_addNonExisting : flags.t_replaceExisting) === false) continue;
    target[name] = isContainer(value)
      ? _t_applyNewProperties(isContainer(old) ? old : emptyLike(value), value, flags)
      : value;
  }
  return target;
}

/** Removes members and elements in place, in one pass from the top. */
export function t_removePropertiesBy<T>(
  tree: T,
  isRemoved: (key: string | number, value: unknown) => boolean,
): T | undefined {
  if (!isContainer(tree)) return undefined;
  if (Array.isArray(tree)) {
    for (let at = 0; at < tree.length; ) {
      if (isRemoved(at, tree[at])) tree.splice(at, 1);
      else t_removePropertiesBy(tree[at++], isRemoved);
    }
    return tree;
  }
  for (const [name, value] of membersOf(tree)) {
    if (isRemoved(name, value)) delete tree[name];
    else t_removePropertiesBy(value, isRemoved);
  }
  return tree;
}

export function t_removeUndefinedProperties<T>(tree: T): T | undefined {
  return t_removePropertiesBy(tree, (_, value) => value === undefined);
}

export function _t_removeEmptyObjects<T>(tree: T): T | undefined {
  return t_removePropertiesBy(tree, (_, value) => isRecord(value) && Object.keys(value).length === 0);
}

/** Completes a configuration in place. In a default text, `%+` stands for the configuration's own: "panel %+". */
export function _t_applyDefaults(config: Tree | null | undefined, defaults: Tree): Tree {
  if (!config) return _t_cloneObject(defaults);
  for (const [name, fallback] of membersOf(defaults)) {
    const value = own(config, name);
    if (value !== undefined && !isOfKind(name, value, fallback)) {
      reportInternal(`Type mismatch in _t_applyDefaults: ${name}`);
    }
    if (isContainer(fallback)) {
      if (value === undefined) config[name] = _t_applyDefaults(emptyLike(fallback), fallback);
      else if (isContainer(value)) _t_applyDefaults(value, fallback);
    } else if (typeof fallback === 'string' && fallback.includes(lib._t_placeholder)) {
      const joined = fallback.replace(lib._t_placeholder, () => (value === undefined ? '' : String(value)));
      config[name] = joined.trim().replace('  ', ' ');
    } else if (value === undefined) config[name] = fallback;
  }
  return config;
}

/** Sizes are numbers or texts such as "auto" and "50%", and a field's value may be either. */
function isOfKind(name: string, value: unknown, fallback: unknown): boolean {
  if (kindOf(value) === kindOf(fallback)) return true;
  const [text, other] = typeof value === 'string' ? [value, fallback] : [fallback, value];
  return typeof text === 'string' && typeof other === 'number' && (name === 'value' || /^(?:auto)?$|%$/.test(text));
}
