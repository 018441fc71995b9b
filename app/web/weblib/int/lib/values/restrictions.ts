import { isContainer, isRecord, membersOf, own } from './tree.ts';

/**
 * A copy of a configuration without the items whose `t_restrictions` don't accept its `t_restrictBy`, such as the role
 * of the user. Without `t_restrictBy` it is the configuration itself; undefined where that is excluded as a whole.
 */
export function t_applyRestrictionToConfig<T>(config: T, restrictBy?: unknown): T | undefined {
  if (!isContainer(config)) return config;
  const by = restrictBy ?? config.t_restrictBy;
  if (by === undefined) return config;
  const fits = (item: unknown) => {
    const restrictions = Object(item).t_restrictions; // also of a widget that is already made
    return !restrictions || _t_isRestrictionMatched(by, restrictions);
  };
  const restrict = (value: unknown) => t_applyRestrictionToConfig(value, by);
  // the copy has the shape of its source
  if (Array.isArray(config)) return config.filter(fits).map(restrict) as T;
  if (!fits(config)) return undefined;
  return Object.fromEntries(membersOf(config).map(([name, value]) => [name, restrict(value)])) as T;
}

/** One value against a list; or named values against lists of those names, all of them unless `t_anyMatch` is set. */
export function _t_isRestrictionMatched(restrictBy: unknown, restrictions: unknown): boolean {
  if (!isRecord(restrictBy)) return Array.isArray(restrictions) && restrictions.includes(restrictBy);
  const lists = isRecord(restrictions) ? restrictions : {};
  const verdicts = membersOf(restrictBy).map(([name, value]) => {
    const accepted = own(lists, name);
    return !Array.isArray(accepted) || accepted.includes(value);
  });
  return lists.t_anyMatch === true ? verdicts.includes(true) : !verdicts.includes(false);
}
