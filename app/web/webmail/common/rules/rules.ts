import type * as api from '../../api/api.ts';
import { groupBy } from '../../frame/utils/groupBy.ts';
import { plainAddresses } from '../addresses/typedAddresses.ts';

/** A rule with a key of the client's own: the server's ids change with every write. */
export interface KeyedRule {
  readonly key: string;
  readonly rule: api.FilterRule;
}

let keys = 0;

export const newRuleKey = (): string => `rule-${++keys}`;

/** Whether two rules are equal, ids apart. The list carries no scripts, so these aren't compared. */
export function isSameRule(one: api.FilterRule, other: api.FilterRule): boolean {
  return contentOf(one) === contentOf(other);
}

export function isSameList(known: readonly KeyedRule[], rules: readonly api.FilterRule[]): boolean {
  return known.length === rules.length && known.every(({ rule }, at) => isSameRule(rule, rules[at]));
}

/** Gives each rule the key of the first known one that equals it, or a new key. No key is given twice. */
export function withKeys(rules: readonly api.FilterRule[], known: readonly KeyedRule[]): KeyedRule[] {
  const equals = groupBy(known, ({ rule }) => contentOf(rule));
  const taken = new Set<string>();
  return rules.map((rule) => {
    const key = equals.get(contentOf(rule))?.find((one) => !taken.has(one.key))?.key ?? newRuleKey();
    taken.add(key);
    return { key, rule };
  });
}

/** Empty pieces stay. */
export function splitByCommaAndTrim(text: string): string[] {
  return text.split(',').map((piece) => piece.trim());
}

export function processEmailValue(text: string): string[] {
  return splitByCommaAndTrim(plainAddresses(text).replaceAll(';', ','));
}

/** A semicolon is part of a subject. */
export const processSubjectValue = splitByCommaAndTrim;

function contentOf(rule: api.FilterRule): string {
  const { actions = [], conditions = [], description = '', evaluationMode = 'EmAnyOf', isEnabled = false } = rule;
  const structure = rule.isIncomplete || [
    evaluationMode,
    conditions.map(({ comparator, parameters = [], testedTarget }) => [testedTarget, comparator, parameters]),
    actions.map(({ parameters = [], type }) => [type, parameters]),
  ];
  return JSON.stringify([description, isEnabled, structure]);
}
